// What the K-line chart's own period bar offers. The stock page has its own bar above the chart; this one stands at the
// foot of the landscape form, and under the prices of securities whose kind has a file config/breedlable_<kind>.xml:
//
//   <Nodes><V2Mode><Item ID="FXTBAR1" RunParam="1:6">           at least 6 places
//     <Item Type="Command" Title="日线" RunTag="LAB_FXT"/>
//     <Item Type="More" Title="更多"> commands </Item>           opens a list
//   </Item></V2Mode></Nodes>
#pragma once

#include <QStringList>
#include <QVariantMap>
#include <vector>

#include "ui/charts/kline/model/period.h"
#include "ui/charts/records/period_tab.h"

// Commands of cells other than the identifiers of periods.
namespace barCommand {

inline constexpr QLatin1String more("More"), zoomIn("BTN_FXT_FD"), zoomOut("BTN_FXT_SX");
inline constexpr QLatin1String trend("LAB_ZST"), fiveDays("LAB_ZST_5"), previous("BTN_PRE"), next("BTN_NEXT");
inline constexpr QLatin1String underlying("LAB_FXT_BD");

}  // namespace barCommand

struct PeriodChoice {
  std::vector<EVyrSegDict1> cells{}, further{};  // `further` is the list behind "More"
  int places = 0;                                // the bar is cut into so many, when there are fewer cells

  int GetZqIndex(const QString& command) const;  // of the first cell; -1 when none has it
  // Returns the given period when a cell or the list has it, else the period of the first cell.
  KlinePeriod nearest(KlinePeriod period) const;
};

struct PeriodTabs {
  bool inChinese = false;  // "5分" in place of "5M"
  bool hasFiveDays = true;
  bool hasUnderlying = false;   // of an option
  bool hasLongPeriods = false;  // else quarters and years are in the list only, and months give way to the underlying
};

// Of the landscape forms of both charts.
PeriodChoice standardPeriods(const PeriodTabs& tabs);
// All periods of these, as one list.
std::vector<EVyrSegDict1> barPeriods(bool inChinese);
// Appends the "ZDZQDATA" of an owner's answer to the list.
void addOwnersPeriods(PeriodChoice& choice, const QVariantMap& answer);
// Empty when the kind has no file or a damaged one.
PeriodChoice periodsOfKind(const QString& kindWord);

struct PeriodMarks {
  QStringList titles{};
  int current = -1;
};
// Marks the cell of the period as current. For a period from the list, the cell "More" is marked and takes its name.
PeriodMarks ResetZqSegment(const PeriodChoice& choice, KlinePeriod period);
