/*
 * Loads and saves the two lists of chart periods, one for candlesticks and one for the trend
 * chart. Loading takes the first source that has rows: the user's file, then the shipped one, then
 * the rows built in here. Saving writes the user's file and then posts a notice, so whoever loads
 * the list on that notice gets the new rows.
 */
#include "ui/shell/core/period_list.h"

#include "platform/base/notifications.h"
#include "platform/base/values.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"

namespace {

// One source is taken as a whole, never mixed with the other. A saved list without rows therefore
// comes back as the default one.
QList<PeriodRow> periodRowsOr(const QVariant& file, const QList<PeriodRow>& otherwise) {
  QList<PeriodRow> rows;
  for (const QVariant& element : file.toList()) {
    const QVariantMap row = element.toMap();
    // An element that isn't a map turns into an empty one and is skipped here.
    if (row.isEmpty()) continue;
    rows.append({textOf(row["ZQNAME"]), intOf(row["PERIODINDEX"]), intOf(row["MULNUM"]), intOf(row["SYSFLAG"]) != 0});
  }
  return rows.isEmpty() ? otherwise : rows;
}

bool savePeriodRows(const QString& file, const QList<PeriodRow>& rows, bool withCodes, const QString& notice) {
  QVariantList list;
  for (const PeriodRow& row : rows) {
    QVariantMap record{{"ZQNAME", row.name}, {"MULNUM", row.multiple}, {"SYSFLAG", int(row.isSystem)}};
    // The code is stored as text, 7 as "7", unlike the two numbers above; `intOf` turns it back
    // when loading.
    if (withCodes) record["PERIODINDEX"] = QString::number(row.period);
    list << record;
  }
  // When the writing fails no notice goes out, and the caller learns of it by the false.
  if (!writeStateFile(userFile(file), list)) return false;
  NotificationCenter::shared().post(notice);
  return true;
}

}  // namespace

bool SaveHqZqlb(const QList<PeriodRow>& rows) {
  return savePeriodRows("hqzqlb.plist", rows, true, kKlinePeriodsChanged);
}
bool SaveZstZqlb(const QList<PeriodRow>& rows) {
  return savePeriodRows("zstzqlb.plist", rows, false, kTrendPeriodsChanged);
}

// The default list is an argument, so the shipped file is read even when the user's own has rows.
QList<PeriodRow> LoadFxtZq() { return periodRowsOr(readStateFile(userFile("hqzqlb.plist")), LoadDefHqzqlb()); }
QList<PeriodRow> LoadZstZq() { return periodRowsOr(readStateFile(userFile("zstzqlb.plist")), LoadDefZstzqlb()); }

QList<PeriodRow> LoadDefHqzqlb() {
  // The second value is the period's code, not its rank: the codes don't follow the length of the
  // periods, so the order of the rows matters.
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
  // These rows differ by their multiple and set no period code, which is why `SaveZstZqlb` leaves
  // the codes out.
  return periodRowsOr(readShippedFile(homeFile("user/zstzqlb.plist")),
                      {{.name = "分时", .multiple = 1}, {.name = "5日", .multiple = 5}});
}
