#include "ui/shell/core/period_list.h"

#include "platform/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

namespace {

QList<PeriodRow> periodRowsOr(const QVariant& file, const QList<PeriodRow>& otherwise) {
  QList<PeriodRow> rows;
  for (const QVariant& element : file.toList()) {
    const QVariantMap row = element.toMap();
    if (row.isEmpty()) continue;
    rows.append({textOf(row["ZQNAME"]), intOf(row["PERIODINDEX"]), intOf(row["MULNUM"]), intOf(row["SYSFLAG"]) != 0});
  }
  return rows.isEmpty() ? otherwise : rows;
}

}  // namespace

QList<PeriodRow> LoadFxtZq() { return periodRowsOr(readStateFile(userFile("hqzqlb.plist")), LoadDefHqzqlb()); }
QList<PeriodRow> LoadZstZq() { return periodRowsOr(readStateFile(userFile("zstzqlb.plist")), LoadDefZstzqlb()); }

QList<PeriodRow> LoadDefHqzqlb() {
  return periodRowsOr(readShippedFile(homeFile("user/hqzqlb.plist")), {{"1分钟", 7},
                                                                       {"5分钟", 0},
                                                                       {"15分钟", 1},
                                                                       {"30分钟", 2},
                                                                       {"60分钟", 3},
                                                                       {"日线", 4},
                                                                       {"周线", 5},
                                                                       {"月线", 6},
                                                                       {"季线", 10},
                                                                       {"年线", 11}});
}

QList<PeriodRow> LoadDefZstzqlb() {
  return periodRowsOr(readShippedFile(homeFile("user/zstzqlb.plist")),
                      {{.name = "分时", .multiple = 1}, {.name = "5日", .multiple = 5}});
}
