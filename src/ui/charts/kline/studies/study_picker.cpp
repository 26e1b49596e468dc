/*
 * Tests a point against studies by building the same shape that is painted and measuring the
 * distance to its pieces. The studies are tried in the order of the list, so of two that overlap
 * the earlier entry is picked.
 */
#include "ui/charts/kline/studies/study_picker.h"
#include "ui/charts/kline/chart_state.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kStudyReach = 2, kSlopeReach = 5;

bool isBetweenEnds(double value, double end, double otherEnd) {
  return value >= std::min(end, otherEnd) && value <= std::max(end, otherEnd);
}

// Measured vertically, and for the sake of steep lines sideways too.
bool isNearSlope(const QLineF& line, const QPointF& point) {
  const QPointF from = point - line.p1();
  if (line.isNull()) return from.manhattanLength() < kSlopeReach;
  // This is the vertical distance times dx, and also the sideways distance times dy, so nothing is
  // divided by zero. For a line from (0, 0) to (10, 5) and the point (4, 6) it is 40, less than 5
  // * 10, so the point, 4 below the line, is a hit.
  const double across = std::abs(from.x() * line.dy() - from.y() * line.dx());
  return (isBetweenEnds(point.x(), line.x1(), line.x2()) && across < kSlopeReach * std::abs(line.dx())) ||
         (isBetweenEnds(point.y(), line.y1(), line.y2()) && across < kStudyReach * std::abs(line.dy()));
}

// A line covers the point after its coordinate, so its hit area reaches one point further on that side.
bool isNearRuled(const QLineF& line, const QPointF& point) {
  const bool isLevel = line.dy() == 0;
  // A level line at y 100 takes points from y 98 to 103, and an upright one at x 100 those from x
  // 98 to 103.
  return QRectF(line.p1(), line.p2())
      .normalized()
      .adjusted(-kStudyReach, -kStudyReach, kStudyReach + !isLevel, kStudyReach + isLevel)
      .contains(point);
}

}  // namespace

bool isOnStudy(const StudyShape& shape, const QPointF& point) {
  if (shape.area && shape.area->contains(point)) return true;
  return std::ranges::any_of(shape.pieces, [&](const StudyPiece& piece) {
    using Role = StudyPiece::Role;
    if (piece.role == Role::guide) return false;
    const bool isSloped = piece.role == Role::sloped || piece.role == Role::tip;
    return isSloped ? isNearSlope(piece.line, point) : isNearRuled(piece.line, point);
  });
}

std::optional<size_t> GetPtInLineIndex(std::span<const VyrDrawTool_Data> studies, const KlineState& state,
                                       const QPointF& point) {
  for (size_t index = 0; index < studies.size(); ++index)
    if (isInPeriod(studies[index], state.period) && isOnStudy(studyShape(studies[index], state), point)) return index;
  return std::nullopt;
}
