// A click that closes a window, or changes the page, must not act on what appears there. Of a double click the second
// press comes to it, and the widgets take it for a double click of their own.
#pragma once

#include <QObject>
#include <QPointer>
#include <QWidget>

// An event filter for the whole application.
class DoubleClickFilter : public QObject {
 public:
  using QObject::QObject;
  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  // What got the last press. A widget that was deleted by its press may have been made anew in the same place, as lists
  // do with their buttons, and then the second press is meant.
  QPointer<QWidget> m_pressed, m_window;
  bool m_isWithheld = false;  // the second press, and so its release
};
