// A click that opens or closes a window, or changes the page, must not act on what appears below the pointer. Who
// clicks twice presses that, too: the question whether to send his order, or the next window's ×.
#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPointF>
#include <QPointer>
#include <QWidget>

class QMouseEvent;

// An event filter for the whole application.
class DoubleClickFilter : public QObject {
 public:
  using QObject::QObject;
  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  bool isRepeated(const QMouseEvent& press) const;
  bool isMeantFor(const QWidget& window) const;

  // What got the last press. A widget that was deleted by its press may have been made anew in the same place, as lists
  // do with their buttons, and then the next press is meant.
  QPointer<QWidget> m_pressed, m_window;
  QPointF m_place;
  quint64 m_time = 0;
  QElapsedTimer m_sinceOpened;  // the latest window
  bool m_isWithheld = false;    // the last press, and so its release
};
