// A grid of charts frames the tile that the user has pressed, and opens it on a double click.
#pragma once

#include <QMouseEvent>
#include <QWidget>

#include "platform/base/notifications.h"

namespace notice {

// The pressed view is the sender; "CLICKCOUNT" is "1" or "2".
inline constexpr QLatin1String kTilePressed("NOTIFY_DGTL_SELVIEW");

}  // namespace notice

inline void postTilePress(const QWidget& view, const QMouseEvent& press) {
  const int clicks = press.type() == QEvent::MouseButtonDblClick ? 2 : 1;
  NotificationCenter::shared().post(notice::kTilePressed, &view, {{"CLICKCOUNT", QString::number(clicks)}});
}
