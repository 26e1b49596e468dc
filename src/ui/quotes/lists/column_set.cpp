/*
 * Reads column sets from XML, finds them by name and works out how wide their columns become in a
 * table. GetColumnSet keeps one file in memory with its titles completed by withUnit, and
 * watchListColumns builds on a copy of a set from there. columnWidths stands apart: it needs just
 * the columns, the widths of their texts and the room.
 */
#include "ui/quotes/lists/column_set.h"

#include <algorithm>

#include "platform/base/values.h"
#include "platform/base/xml_nodes.h"
#include "platform/geometry.h"
#include "settings/home_paths.h"

std::vector<ColumnSet> readColumnSets(const QString& fileName) {
  const XmlDocument file = XmlDocument::read(homeFile("config/" + fileName));
  if (!file.root()) qWarning("No columns in %s: %s", qUtf8Printable(fileName), qUtf8Printable(file.error()));
  std::vector<ColumnSet> sets;
  for (const XmlNode& node : file.root().select("//NodesCol")) {
    // The reference holds only until the next emplace_back, so the columns are filled in within
    // the same pass.
    ColumnSet& set = sets.emplace_back(ColumnSet{.nodeName = node.GetAttributeStringValue("ID"),
                                                 .sortColID = node.GetAttrbuteIntValue("SortColID"),
                                                 .scrollflag = node.GetAttrbuteBoolValue("Scrollflag"),
                                                 .ulMask = quint32(longOf(node.GetAttributeStringValue("Mask")))});
    for (const XmlNode& column : node.children("Node"))
      set.columns.push_back({column.GetAttributeStringValue("Name"), column.GetAttrbuteIntValue("Width"),
                             column.GetAttrbuteIntValue("ColID")});
  }
  return sets;
}

// The pointer leads into `sets` and is valid as long as that vector lives unchanged.
const ColumnSet* findColumnSet(const std::vector<ColumnSet>& sets, const QString& name) {
  const auto found = std::ranges::find(sets, name, &ColumnSet::nodeName);
  return found == sets.end() ? nullptr : &*found;
}

ZXGColumn withUnit(ZXGColumn column) {
  const QString& title = column.name;
  // The title "涨幅" stays bare for changeAndPercent, whose column isn't a percentage alone. The
  // reference to the name is last used here, before the sign is appended.
  if (title == "涨速" || title == "换手" || title == "振幅" ||
      (title == "涨幅" && column.colid != ColumnId::changeAndPercent))
    column.name += u'%';
  return column;
}

const ColumnSet* GetColumnSet(const QString& name) {
  // The static vector is filled at the first call and not changed afterwards, so pointers to its
  // sets stay valid while the program runs.
  static const std::vector<ColumnSet> sets = [] {
    std::vector<ColumnSet> read = readColumnSets("domaincol2.xml");
    for (ColumnSet& set : read) std::ranges::transform(set.columns, set.columns.begin(), withUnit);
    return read;
  }();
  return findColumnSet(sets, name);
}

ColumnSet watchListColumns(bool isCompact) {
  const ColumnSet* found = isCompact ? GetColumnSet("ZXGGG") : GetColumnSet("ZXG");
  // The copy keeps the added columns out of the shared set.
  ColumnSet set = found ? *found : ColumnSet{};
  const auto before = std::ranges::find(set.columns, ColumnId::turnoverRate, &ZXGColumn::colid);
  // The three columns follow the turnover rate; a set without that column gets none of them. They
  // skip withUnit, so the return has its sign written out.
  if (!isCompact && before != set.columns.end())
    set.columns.insert(before + 1, {{"自选日", 100, ColumnId::addedDate},
                                    {"自选价格", 84, ColumnId::addedPrice},
                                    {"自选收益%", 84, ColumnId::addedReturn}});
  return set;
}

// `needs` must have an entry for each column, in the same order.
std::vector<int> columnWidths(const std::vector<ZXGColumn>& columns, const std::vector<double>& needs, double room,
                              bool fitsAll) {
  constexpr double kSpacer = 11;
  std::vector<double> least;
  size_t inSight = 0;
  double sum = 0, spacers = 0, shared = 0;
  for (size_t i = 0; i < columns.size(); ++i) {
    const bool isSpacer = columns[i].colid == ColumnId::spacer;
    // Steps of ten leave room for a figure to grow.
    const double need = fitsAll ? needs[i] : std::ceil(needs[i] / 10) * 10;
    sum += least.emplace_back(isSpacer ? kSpacer : std::max(need, double(columns[i].width)));
    // The sum goes on growing past the room, so the columns in sight are the leading ones, and a
    // narrow one after the first that doesn't fit isn't counted.
    if (sum > room && !fitsAll) continue;
    ++inSight;
    (isSpacer ? spacers : shared) += least[i];
  }
  // Least widths of 100, 100 and 150 in a room of 250 leave two columns in sight; the scale is 250
  // / 200 = 1.25, and they get 125 each. Spacers aren't stretched. With `fitsAll` the scale can
  // fall below 1.
  const double scale = shared > 0 && room > spacers ? (room - spacers) / shared : 1;
  std::vector<int> widths;
  double edge = 0;
  for (size_t i = 0; i < columns.size(); ++i) {
    const int left = pixelOf(edge);
    edge += i < inSight && columns[i].colid != ColumnId::spacer ? least[i] * scale : least[i];
    // A width is the distance between two edges already turned into pixels, so fractions don't add
    // up along the row.
    widths.push_back(pixelOf(edge) - left);
  }
  return widths;
}
