// Notices between the lists, the quick search and the charts beside them.
#pragma once

#include <QLatin1String>
#include <QString>
#include <QVariantMap>

namespace notice {

// A security for the chart beside a list, or for one of many small charts: "ZQCODE", "ZQSETCODE". From the quick search
// over a chart they also have "TITLEVIEW", the QWidget* that it lay in.
inline constexpr QLatin1String kPickedForWindow("MSG_HQ_DWKP");
inline constexpr QLatin1String kPickedForTile("MSG_HQ_DGTL");
// The stock page shows another security: "ZQCODE", "ZQSETCODE".
inline constexpr QLatin1String kStockPageSwitched("MSG_HQ_GGZJLLINFO");

}  // namespace notice

inline QVariantMap pickedForWindow(const QString& code, int setcode) {
  return {{"MSGTYPE", "MSG_DWKP"}, {"ZQCODE", code}, {"ZQSETCODE", QString::number(setcode)}, {"DWKPFLAG", "1"}};
}
