// Showing a screen in a test and waiting until it is at rest.
#pragma once

#include <QCoreApplication>
#include <QTest>
#include <QWidget>

// Handles pending events, and waits until changed widgets are repainted.
inline void settle() {
  for (int turn = 0; turn < 5; ++turn) {
    QCoreApplication::processEvents();
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    QTest::qWait(6);  // the platform gathers updates for 5 ms
  }
}

inline void showAndSettle(QWidget& widget) {
  widget.show();
  (void)QTest::qWaitForWindowExposed(widget.window());
  settle();
}
