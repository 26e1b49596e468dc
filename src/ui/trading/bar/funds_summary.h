// The money of an account as the function bar words it: a line for each currency, and the same as columns for a sheet.
#pragma once

#include <QStringList>
#include <array>

#include "trading/answer_rows.h"
#include "ui/trading/bar/bar_plan.h"

struct FundsSummary {
  st_zjgfinfo stzjgf{};
  st_zjgfinfoex stzjgfex{};
  std::array<QString, 3> m_strzjye_info{};  // by currency: what one broker has at the end of its lines
  QString failure{};                        // of the last query: the figures are those of an earlier one, if any
  bool lacksPositions = false;              // the figures are of money only; what counts holdings has dashes

  bool hasFigures() const { return stzjgf != st_zjgfinfo{}; }  // until then the line has dashes
  bool IsBzHasValue(int currency) const;
  // Those that get a line; never none.
  QList<int> shownCurrencies(const BarKind& kind) const;
  // "人民币: 余额:100.00  可用:…"; empty for an unknown currency.
  QString FormatZjgf(const BarKind& kind, int currency) const;
  // A row of figures for each currency, below a row of titles wherever these change.
  QList<QStringList> FormatZjgfArr(const BarKind& kind) const;

 private:
  QString figureText(const QString& word, int currency, int decimals) const;
};
