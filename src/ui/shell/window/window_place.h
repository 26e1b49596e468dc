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
  // Puts the window where it was. Without a record, or with one outside all screens, it fills the main screen.
  WindowPlace(QWidget& window, const QString& name);
  ~WindowPlace() override { save(); }

 private:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void save();

  QWidget& m_window;
  const QString m_name;
  Timer m_pending;  // runs from a change until it is saved
};
