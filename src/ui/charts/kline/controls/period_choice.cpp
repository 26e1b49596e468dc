/*
 * Builds the lists of periods that a chart can offer and finds the cell to mark for a given
 * period. A choice comes either from the built-in standard set or from the XML file of a kind of
 * security, and an owner's own periods may be appended to its list. Cells and list entries are
 * told apart by their command strings, which periodNamed turns into periods where they name one.
 * ResetZqSegment then derives titles and mark from a choice without changing it.
 */
#include "ui/charts/kline/controls/period_choice.h"

#include <algorithm>

#include "platform/base/xml_nodes.h"
#include "settings/home_paths.h"

namespace {

// An entry whose command names no period yields an empty optional, which equals no period, so such
// cells are passed over. The pointer leads into the given vector and is valid only while that
// stays unchanged.
const EVyrSegDict1* entryOf(const std::vector<EVyrSegDict1>& entries, KlinePeriod period) {
  const auto found =
      std::ranges::find(entries, period, [](const auto& entry) { return periodNamed(entry.html, entry.ncustomvalue); });
  return found == entries.end() ? nullptr : &*found;
}

bool isOfType(const XmlNode& item, QAnyStringView type) { return item.GetAttributeStringValue("Type") == type; }

EVyrSegDict1 commandOf(const XmlNode& item) {
  return {.name = item.GetAttributeStringValue("Title"), .html = item.GetAttributeStringValue("RunTag")};
}

void readCells(const XmlNode& bar, PeriodChoice& choice) {
  for (const XmlNode& item : bar.children("Item")) {
    if (isOfType(item, "Command")) choice.cells.push_back(commandOf(item));
    // Once the list has entries, a later "More" item is skipped, so it neither adds a second cell
    // nor mixes its commands into the list.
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
  // The first cell may hold a command that names no period, and then the given period stays.
  return periodNamed(cells.front().html).value_or(period);
}

PeriodChoice standardPeriods(const PeriodTabs& tabs) {
  const auto add = [](std::vector<EVyrSegDict1>& entries, const QString& name, const QString& command,
                      bool has = true) {
    if (has) entries.push_back({.name = name, .html = command});
  };
  // Months leave the cells only for an option without long periods. The list then offers them
  // under another title, so that they are not lost.
  const bool hasMonths = tabs.hasLongPeriods || !tabs.hasUnderlying;
  PeriodChoice choice;
  add(choice.cells, "分时", barCommand::trend);
  add(choice.cells, "五日", barCommand::fiveDays, tabs.hasFiveDays);
  for (const int minutes : {5, 15, 30, 60})
    add(choice.cells, QString::number(minutes) + (tabs.inChinese ? QString("分") : QString("M")),
        "LAB_FXT_" + QString::number(minutes));
  add(choice.cells, "日线", "LAB_FXT");
  add(choice.cells, "标的", barCommand::underlying, tabs.hasUnderlying);
  add(choice.cells, "周线", "LAB_FXT_Z");
  add(choice.cells, "月线", "LAB_FXT_Y", hasMonths);
  add(choice.cells, "季线", "LAB_FXT_3Y", tabs.hasLongPeriods);
  add(choice.cells, "年线", "LAB_FXT_12Y", tabs.hasLongPeriods);
  add(choice.cells, "周期", barCommand::more);
  add(choice.cells, "上一只", barCommand::previous);
  add(choice.cells, "下一只", barCommand::next);
  add(choice.further, "1分", "LAB_FXT_1");
  add(choice.further, "120分", "LAB_FXT_120");
  add(choice.further, "月K", "LAB_FXT_Y", !hasMonths);
  add(choice.further, "季K", "LAB_FXT_3Y");
  add(choice.further, "年K", "LAB_FXT_12Y");
  return choice;
}

std::vector<EVyrSegDict1> barPeriods(bool inChinese) {
  PeriodChoice choice = standardPeriods({.inChinese = inChinese});
  // Removes the cells that do something other than choose a period, "More" among them, since its
  // list is appended next.
  std::erase_if(choice.cells, [](const EVyrSegDict1& cell) { return !periodNamed(cell.html); });
  choice.cells.insert(choice.cells.end(), choice.further.begin(), choice.further.end());
  return choice.cells;
}

void addOwnersPeriods(PeriodChoice& choice, const QVariantMap& answer) {
  // An answer without this key, or with something else than a list under it, gives an empty list
  // and adds nothing.
  for (const QVariant& entry : answer.value("ZDZQDATA").toList()) {
    const QVariantMap period = entry.toMap();
    choice.further.push_back({.ncustomvalue = period.value("Value").toInt(),
                              .name = period.value("Name").toString(),
                              .html = period.value("Action").toString()});
  }
}

PeriodChoice periodsOfKind(const QString& kindWord) {
  // These three kinds share one file, the one for "ABGG".
  const QString kind = kindWord == "AGG" || kindWord == "BGG" || kindWord == "BZAG" ? QString("ABGG") : kindWord;
  const auto file = XmlDocument::read(homeFile("config/breedlable_" + kind + ".xml"));
  PeriodChoice choice;
  for (const XmlNode& bar : file.root().select("/Nodes/V2Mode/Item")) {
    if (bar.GetAttributeStringValue("ID") != "FXTBAR1") continue;
    // "1:6" gives 6 places. Without a colon there is one part only, and the number stays as it
    // was; a second part that is no number gives 0.
    if (const QStringList parts = bar.GetAttributeStringValue("RunParam").split(u':'); parts.size() > 1)
      choice.places = parts[1].toInt();
    readCells(bar, choice);
    // The first matching bar that has items ends the search, so the cells of two bars are not
    // joined.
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
    // The entry lies inside the vector of cells, so its distance from the start is its index.
    marks.current = int(cell - choice.cells.data());
  } else if (const EVyrSegDict1* entry = entryOf(choice.further, period)) {
    // With 120 minutes chosen from the standard list, the cell "周期" is marked and reads "120分". A
    // choice without a "More" cell gives -1, which must not be used to index the titles.
    marks.current = choice.GetZqIndex(barCommand::more);
    if (marks.current >= 0) marks.titles[marks.current] = entry->name;
  }
  return marks;
}
