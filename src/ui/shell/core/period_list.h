// The periods that the K-line chart and the trend chart offer on their tabs.
//
// Each list is the user's own ("hqzqlb.plist", "zstzqlb.plist"), else the one of that name that ships in "user/", else
// built in; it is never empty, and read anew by every call. The files are property lists, a dictionary for each row.
#pragma once

#include <QList>
#include <QString>

struct PeriodRow {
  QString name{};        // "ZQNAME"
  int period = 0;        // "PERIODINDEX": the K-line chart's code of the period; trend rows have none
  int multiple = 0;      // "MULNUM": days of a trend; minutes, days or seconds of a period that the user made; else 0
  bool isSystem = true;  // "SYSFLAG"

  bool operator==(const PeriodRow&) const = default;
};

QList<PeriodRow> LoadFxtZq();  // K-line
QList<PeriodRow> LoadZstZq();  // trend
// The same without the user's own.
QList<PeriodRow> LoadDefHqzqlb();
QList<PeriodRow> LoadDefZstzqlb();

// Write the user's list, and post its notice. False, and nothing changes, when it can't be written.
bool SaveHqZqlb(const QList<PeriodRow>& rows);
bool SaveZstZqlb(const QList<PeriodRow>& rows);

// Posted when the user has changed a list.
inline const QString kKlinePeriodsChanged = QStringLiteral("ACTION_HQZQCHANGE");
inline const QString kTrendPeriodsChanged = QStringLiteral("ACTION_ZSTZQCHANGE");
