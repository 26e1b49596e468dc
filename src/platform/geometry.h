// Numbers that place things: from which corner a view counts, and whole pixels out of fractions.
#pragma once

#include <QRect>
#include <QRectF>
#include <algorithm>
#include <cmath>

enum class Origin { topLeft, bottomLeft };

// The whole pixel at an edge. Edges are rounded, not sizes, so that neighbours that share one leave no gap.
inline int pixelOf(double edge) {
  if (!std::isfinite(edge)) return 0;
  return int(std::clamp(std::floor(edge + 0.5), -1e6, 1e6));
}

// The pixels of `frame`, which counts from the `origin` of a parent that is `height` pixels high.
inline QRect pixelsOf(const QRectF& frame, Origin origin, int height) {
  const int left = pixelOf(frame.left()), right = pixelOf(frame.right());
  int top = pixelOf(frame.top()), bottom = pixelOf(frame.bottom());
  if (origin == Origin::bottomLeft) {
    std::swap(top, bottom);
    top = height - top;
    bottom = height - bottom;
  }
  return QRect(left, top, std::max(0, right - left), std::max(0, bottom - top));
}

// A rectangle counted from the other corner: top-left becomes bottom-left and back.
inline QRectF turnedOver(const QRectF& frame, double height) {
  return QRectF(frame.x(), height - frame.y() - frame.height(), frame.width(), frame.height());
}
