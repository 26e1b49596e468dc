// A click that closes a window must not act on what lies below. Of a double click the second press comes there, and
// the widgets take it for a double click of their own.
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
  QPointer<QWidget> m_pressed;  // the window that got the last press
};
