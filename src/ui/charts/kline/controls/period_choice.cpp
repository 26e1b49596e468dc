#include "ui/charts/kline/controls/period_choice.h"

#include <algorithm>

#include "platform/xml_nodes.h"
#include "settings/home_paths.h"

namespace {

const EVyrSegDict1* entryOf(const std::vector<EVyrSegDict1>& entries, KlinePeriod period) {
  const auto found = std::ranges::find(entries, period, [](const auto& entry) { return periodNamed(entry.html); });
  return found == entries.end() ? nullptr : &*found;
}

bool isOfType(const XmlNode& item, QAnyStringView type) { return item.GetAttributeStringValue("Type") == type; }

EVyrSegDict1 commandOf(const XmlNode& item) {
  return {.name = item.GetAttributeStringValue("Title"), .html = item.GetAttributeStringValue("RunTag")};
}

void readCells(const XmlNode& bar, PeriodChoice& choice) {
  for (const XmlNode& item : bar.children("Item")) {
    if (isOfType(item, "Command")) choice.cells.push_back(commandOf(item));
    if (!isOfType(item, "More") || !choice.further.empty()) continue;
    choice.cells.push_back({.name = item.GetAttributeStringValue("Title"), .html = barCommand::more});
    for (const XmlNode& entry : item.children("Item"))
      if (isOfType(entry, "Command")) choice.further.push_back(commandOf(entry));
  }
}

}  // namespace

int PeriodChoice::GetZqIndex(const QString& command) const {
  const auto found = std::ranges::find(cells, command, &EVyrSegDict1::html);
  return found == cells.end() ? -1 : int(found - cells.begin());
}

KlinePeriod PeriodChoice::nearest(KlinePeriod period) const {
  if (cells.empty() || entryOf(cells, period) || entryOf(further, period)) return period;
  return periodNamed(cells.front().html).value_or(period);
}

PeriodChoice standardPeriods(bool inChinese) {
  const auto entry = [](const QString& name, const QString& command) {
    return EVyrSegDict1{.name = name, .html = command};
  };
  PeriodChoice choice{.cells = {entry("分时", barCommand::trend), entry("五日", barCommand::fiveDays)},
                      .further = {entry("1分", "LAB_FXT_1"), entry("120分", "LAB_FXT_120"), entry("季K", "LAB_FXT_3Y"),
                                  entry("年K", "LAB_FXT_12Y")}};
  for (const int minutes : {5, 15, 30, 60})
    choice.cells.push_back(entry(QString::number(minutes) + (inChinese ? QString("分") : QString("M")),
                                 "LAB_FXT_" + QString::number(minutes)));
  choice.cells.insert(choice.cells.end(), {entry("日线", "LAB_FXT"), entry("周线", "LAB_FXT_Z"),
                                           entry("月线", "LAB_FXT_Y"), entry("周期", barCommand::more),
                                           entry("上一只", barCommand::previous), entry("下一只", barCommand::next)});
  return choice;
}

PeriodChoice GetBreedsArr(const QString& kindWord) {
  const QString kind = kindWord == "AGG" || kindWord == "BGG" || kindWord == "BZAG" ? QString("ABGG") : kindWord;
  const auto file = XmlDocument::read(homeFile("config/breedlable_" + kind + ".xml"));
  PeriodChoice choice;
  for (const XmlNode& bar : file.root().select("/Nodes/V2Mode/Item")) {
    if (bar.GetAttributeStringValue("ID") != "FXTBAR1") continue;
    if (const QStringList parts = bar.GetAttributeStringValue("RunParam").split(u':'); parts.size() > 1)
      choice.places = parts[1].toInt();
    readCells(bar, choice);
    if (!bar.children("Item").empty()) break;
  }
  return choice;
}

PeriodMarks ResetZqSegment(const PeriodChoice& choice, KlinePeriod period) {
  PeriodMarks marks;
  for (const EVyrSegDict1& cell : choice.cells)
    marks.titles << (cell.html == barCommand::zoomIn    ? QString("+")
                     : cell.html == barCommand::zoomOut ? QString("−")
                                                        : cell.name);
  if (const EVyrSegDict1* cell = entryOf(choice.cells, period)) {
    marks.current = int(cell - choice.cells.data());
  } else if (const EVyrSegDict1* entry = entryOf(choice.further, period)) {
    marks.current = choice.GetZqIndex(barCommand::more);
    if (marks.current >= 0) marks.titles[marks.current] = entry->name;
  }
  return marks;
}
