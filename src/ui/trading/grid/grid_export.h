// What a trading grid shows, as an .xls file: the lines of money, an empty row, the titles, the rows as they are
// sorted. Amounts are numbers. Codes, accounts and order numbers are texts, and so is whatever a number would damage.
#pragma once

#include <QDateTime>
#include <optional>

#include "platform/base/callback.h"
#include "ui/trading/grid/trade_rows.h"

class QWidget;

struct ExportedGrid {
  QString menuTitle;
  QList<QStringList> lines;  // above the titles
  const TradeColumns& columns;
  const std::vector<int>& widths;  // of the columns, in points
  const TradeRows& rows;
};

// The decimals of a text that is to be a number cell; nothing for a text cell.
std::optional<int> GetDigLabelFlag(QStringView text);

// "持仓_20260105_093000.xls": one name, whatever the title holds.
QString exportFileName(const QString& menuTitle, const QDateTime& now);
// Nothing comes when the user cancels.
void askForExportPath(QWidget* window, const QString& menuTitle, const Callback<QString>& chosen);
// Gives what the user is told. A failure leaves a file of this name as it was.
QString exportGrid(const ExportedGrid& grid, const QString& path);
