/*
 * Turns column sets into the widths, titles and numbers that a host asks for. The lookups by id
 * find a set in one of the two loaded files, then either scale its widths to the main screen or
 * pass its columns through picked, which filters and orders them. Titles and numbers both come
 * from picked, so for the same arguments their entries match by position. An unknown id gives
 * empty lists.
 */
#include "ui/quotes/lists/column_lookups.h"

#include <QGuiApplication>
#include <QScreen>
#include <algorithm>

#include "ui/shell/core/core_object.h"

namespace {

int mainScreenWidth() {
  const QScreen* screen = QGuiApplication::primaryScreen();
  return screen ? screen->size().width() : 0;
}

// The first column gets the width `first`. With three columns the other two get about half of `halved` each; with more,
// they share `rest` in proportion to their own widths.
QList<int> sharedWidths(const ColumnSet& set, bool isThree, int first, int halved, int rest) {
  if (isThree) {
    halved = std::max(halved, 10);
    // The two widths always add up to `halved`: 255 gives 122 and 133. In a set of four, resize
    // then adds a fourth width of 0.
    QList<int> widths{first, halved / 2 - 5, halved - halved / 2 + 5};
    widths.resize(qsizetype(set.columns.size()));
    return widths;
  }
  QList<int> widths;
  qint64 sum = 0;
  for (const ZXGColumn& column : set.columns) {
    // The list is still empty at the first column, which therefore doesn't count in the sum.
    if (!widths.isEmpty()) sum += column.width;
    widths.append(column.width);
  }
  // A set that scrolls keeps its own widths, that of the first column included.
  if (set.scrollflag) return widths;
  // With a sum of 200 and a rest of 300, a width of 80 becomes 120. The product is made in 64
  // bits, and a sum of 0 leaves the widths alone instead of dividing. The first column is scaled
  // too, but replaced below.
  for (int& width : widths) width = sum == 0 ? width : int(qint64(width) * std::max(0, rest) / sum);
  widths[0] = first;
  return widths;
}

bool countsAsThree(const ColumnSet& set, bool hidesFourth) {
  return set.columns.size() == 3 || (set.columns.size() == 4 && (hidesFourth || set.columns[3].width == 0));
}

}  // namespace

QList<int> columnWidthsOnScreen(const ColumnSet& set, int screenWidth) {
  if (set.columns.empty()) return {};
  return sharedWidths(set, countsAsThree(set, false), 120, screenWidth - 120, screenWidth - set.columns[0].width);
}

QList<int> columnWidthsInMargins(const ColumnSet& set, int screenWidth, bool hasThreeColumns) {
  // An empty set must leave here, because the next line reads its first column.
  if (set.columns.empty()) return {};
  const int first = set.columns[0].width, rest = screenWidth - 32 - first;
  return sharedWidths(set, countsAsThree(set, hasThreeColumns), first + 20, rest, rest);
}

QList<int> MultiHqXmlUtil::getColWidthArrayWithID(const QString& id) const {
  const ColumnSet* set = getMultiHQInfoWithID(id);
  return set ? columnWidthsOnScreen(*set, mainScreenWidth()) : QList<int>();
}

QList<int> MultiHqXmlUtil::getColWidthArrayWithID3(const QString& id, bool col3flag) const {
  // The flag does two things: it chooses the file, and it hides the fourth column of a set of
  // four.
  const ColumnSet* set = findColumnSet(col3flag ? m_first : m_second, id);
  return set ? columnWidthsInMargins(*set, mainScreenWidth(), col3flag) : QList<int>();
}

std::vector<ZXGColumn> MultiHqXmlUtil::picked(const QString& id, ColumnHost host, Pick pick) const {
  constexpr int kLongName = 1011;
  const ColumnSet* set = getMultiHQInfoWithID2(id, host);
  // This is a copy, so erasing and reversing leave the loaded sets as they are.
  std::vector<ZXGColumn> columns = set ? set->columns : std::vector<ZXGColumn>();
  if (pick != Pick::all)
    std::erase_if(columns, [](const ZXGColumn& c) { return c.colid == ColumnId::name || c.colid == kLongName; });
  if (pick == Pick::backwards) std::ranges::reverse(columns);
  return columns;
}

QStringList MultiHqXmlUtil::titles(const QString& id, ColumnHost host, Pick pick) const {
  QStringList result;
  for (const ZXGColumn& column : picked(id, host, pick)) result.append(column.name);
  return result;
}

QList<int> MultiHqXmlUtil::ids(const QString& id, ColumnHost host, Pick pick) const {
  QList<int> result;
  for (const ZXGColumn& column : picked(id, host, pick)) result.append(column.colid);
  return result;
}

MultiHqXmlUtil& GetMultiHqXmlUtil() { return VyrCore::sharedInstance().part<MultiHqXmlUtil>(); }
