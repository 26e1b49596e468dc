// Notices between the lists and the charts beside them.
#pragma once

#include <QLatin1String>
#include <QString>
#include <QVariantMap>

namespace notice {

// A list has a security for the chart beside it: "ZQCODE", "ZQSETCODE".
inline constexpr QLatin1String kPickedForWindow("MSG_HQ_DWKP");
// The stock page shows another security: "ZQCODE", "ZQSETCODE".
inline constexpr QLatin1String kStockPageSwitched("MSG_HQ_GGZJLLINFO");

}  // namespace notice

// The application's object centre has the dictionary of the stock page's security under this key, for lists that come
// on screen later.
inline constexpr QLatin1String kStockPageSecurity("StockPageSecurity");

inline QVariantMap pickedForWindow(const QString& code, int setcode) {
  return {{"MSGTYPE", "MSG_DWKP"}, {"ZQCODE", code}, {"ZQSETCODE", QString::number(setcode)}, {"DWKPFLAG", "1"}};
}
