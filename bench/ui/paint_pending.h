#pragma once

#include <QCoreApplication>
#include <QWidget>

// Sends what is pending and paints, as the event loop does at the end of a turn.
inline void paintPending(QWidget& window) {
  QCoreApplication::sendPostedEvents();
  QEvent update(QEvent::UpdateRequest);
  QCoreApplication::sendEvent(&window, &update);
}
