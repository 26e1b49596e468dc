// Which formula each pane of a chart shows. A pane remembers its formula by name, so that it keeps it while others
// come and go.
#pragma once

#include <QStringList>
#include <array>

#include "ui/charts/indicators/indicator_series.h"
#include "ui/charts/indicators/security_facts.h"

class CMainCalcInterface;
class ZbxxInfo;
struct Notice;
struct tag_INDEXINFO;

namespace notice {
// The user has chosen a formula in one chart, and the others follow. See `PaneFormulas::takeChoice`.
inline constexpr QLatin1String kFormulaChosen("MSG_ZB_CHOSEN");
}  // namespace notice

constexpr int kPaneCount = 6;
constexpr int kPricePane = 0;
constexpr int kFirstLowerPane = 1;  // where the volume usually stands

// The group of securities for which the user's choices hold, such as "BREED_SZSH".
QString GetZBSys_BreedType(const ChartSecurity& security);

struct PaneKind {
  ChartKind chart = ChartKind::kline;
  int pane = kPricePane;
};

// What the user chose for such a pane; empty when nothing is stored. The setters are false when the file can't be
// written.
QString storedFormula(const ZbxxInfo& choices, PaneKind pane, const QString& breed);
bool storeFormula(ZbxxInfo& choices, PaneKind pane, const QString& breed, const QString& name);
// The price panes of both charts share one list, the lower panes of each chart another.
QStringList usualFormulas(const ZbxxInfo& choices, PaneKind pane);
bool setUsualFormulas(ZbxxInfo& choices, PaneKind pane, const QStringList& names);

class PaneFormulas {
 public:
  PaneFormulas(ChartKind chart, CMainCalcInterface& engine, ZbxxInfo& choices);

  // Every pane takes the formula that is stored for this breed. Does nothing when the breed hasn't changed.
  void setBreed(const QString& breed);

  QString name(int pane) const { return m_names.at(std::size_t(pane)); }
  // Null while no formula has the pane's name, or when that one doesn't suit the pane.
  tag_INDEXINFO* record(int pane) const { return suitable(name(pane), pane); }

  // For this chart only. A name that is unknown or doesn't suit the pane gives the pane's standard formula.
  void SetInitZb(const QString& name, int pane);
  // The user's choice, which is stored for the breed. False, and nothing changes, for a name that is unknown or doesn't
  // suit the pane.
  bool OnChangeZb(const QString& name, int pane);
  // The same choice in a chart that heard of it. False when it was made for another kind of chart, or another breed.
  bool takeChoice(const Notice& choice);
  // Chooses the next of the usual formulas. False when the pane's own isn't among them, or is the only one.
  bool OnSwitchNextCyzb(int pane);
  // After the user has edited formulas or lists: every pane takes what is stored for it now. With `keepsToUsual` a
  // formula that was taken off the usual list is replaced by the one that now has its position in that list.
  void DoAfterChangeZbParam(bool keepsToUsual);
  // A pane whose formula was deleted or renamed, or no longer suits it, takes what is stored for it.
  void replaceLostFormulas();

 private:
  tag_INDEXINFO* suitable(const QString& name, int pane) const;
  QStringList usualFor(int pane) const { return usualFormulas(m_choices, {m_chart, pane}); }
  QString GetNextCyzb(const QString& name, int pane) const;

  ChartKind m_chart;
  CMainCalcInterface& m_engine;
  ZbxxInfo& m_choices;
  QString m_breed;
  QStringList m_usualBefore;  // of the lower panes, when the panes last took their formulas
  std::array<QString, kPaneCount> m_names;
};
