// Which way a drag clearly goes, for an owner that turns pages by swipes over a chart. For plug-ins and editions;
// nothing here uses it.
#pragma once

#include <QPointF>
#include <cmath>

enum class DragDirection { undecided, up, down, right, left };

// A direction that is already `known` is kept. Otherwise the drag must go more than 20 points along one axis, and less
// than a fifth of that along the other.
inline DragDirection determineCameraDirectionIfNeeded(const QPointF& way,
                                                      DragDirection known = DragDirection::undecided) {
  using enum DragDirection;
  constexpr double least = 20, dominance = 5;
  const double across = std::abs(way.x()), upright = std::abs(way.y());
  if (known != undecided) return known;
  if (across > least) return across <= dominance * upright ? undecided : way.x() > 0 ? right : left;
  return upright <= least || upright <= dominance * across ? undecided : way.y() > 0 ? down : up;
}
