// The columns of the lists, as "config/domaincol2.xml" names them:
//
//   <Nodes>
//     <NodesCol ID="HQGG" SortColID="14" Scrollflag="1" Mask="0">
//       <Node Name="代码" Width="70" ColID="9999"/>
#pragma once

#include <QString>
#include <vector>

#include "marketdata/quote_columns.h"

namespace ColumnId = marketdata::ColumnId;

struct ZXGColumn {
  QString name{};
  int width = 0;  // the least one, in points
  int colid = 0;  // see ColumnId

  bool operator==(const ZXGColumn&) const = default;
};

struct ColumnSet {
  QString nodeName{};
  int sortColID = 0;
  bool scrollflag = false;
  quint32 ulMask = 0;
  std::vector<ZXGColumn> columns{};
};

// The sets of a file below "config/", in its order and with its own titles. None, and a line in the log, when it can't
// be read.
std::vector<ColumnSet> readColumnSets(const QString& fileName);
// The first with this name, or nullptr.
const ColumnSet* findColumnSet(const std::vector<ColumnSet>& sets, const QString& name);

// The column as a header shows it: the titles of percentages get their sign.
ZXGColumn withUnit(ZXGColumn column);

// A set for the lists, with such titles, or nullptr. The file is read once.
const ColumnSet* GetColumnSet(const QString& name);
// The set of the user's groups. The wide one has the date, price and return of each addition.
ColumnSet watchListColumns(bool isCompact);

// The widths of columns whose texts have these `needs`, in a table that is `room` wide. The columns that fit share the
// whole room, so that its edge cuts no figure; the others lie beyond it. With `fitsAll` all share it, however narrow.
std::vector<int> columnWidths(const std::vector<ZXGColumn>& columns, const std::vector<double>& needs, double room,
                              bool fitsAll);
