// Keeps the place and the size of a window from one start to the next, in this machine's windows.ini:
//
//   [NAME]
//   Frame=x,y,width,height    while it doesn't fill the screen
//   Maximized=0
#pragma once

#include <QObject>

#include "platform/base/timers.h"

class QWidget;

class WindowPlace : public QObject {
 public:
  // Puts the window where it was; without a record it fills the main screen. If much of it would lie outside the
  // screens, it moves onto one of them: now, and when a screen has been unplugged or has become smaller.
  WindowPlace(QWidget& window, const QString& name);
  ~WindowPlace() override { save(); }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void OnScreensChanged();
  void OnRest();
  void save();

  QWidget& m_window;
  const QString m_name;
  Timer m_pending;  // runs from a change until it is saved
  bool m_mayBeOutOfSight = false;
};
