// The interface of a tool that takes pointer events in the K-line chart, as the line studies do. The chart asks it
// before its own gestures: on the stock page, while the cross-hair is hidden, and not for a press on a label.
//
//   chart.m_pointerTaker = &studies;
//
// Points are the chart's own.
#pragma once

#include <QPointF>
#include <Qt>

struct PointerTaker {
  // The left button goes down. With true the moves and the release of this press come here and the chart does nothing.
  virtual bool takesPress(const QPointF& /*point*/) { return false; }
  virtual void onDrag(const QPointF& /*point*/) {}
  // Also when the release gets lost, with the last point.
  virtual void onRelease(const QPointF& /*point*/) {}
  // The pointer moves without a button; the result is its shape.
  virtual Qt::CursorShape onHover(const QPointF& /*point*/) { return Qt::ArrowCursor; }

 protected:
  ~PointerTaker() = default;
};
