/*
 * Places icons and boxes above or below a point of the pane, clear of the points in `m_lines` and,
 * where possible, of what was placed before. `place` and `placeBeside` try both directions with
 * `slideToFreePlace` and add what fits to `m_placed`, so the order of calls decides who gets the
 * nearer spot.
 */
#include "ui/charts/indicators/label_placement.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace {

constexpr double kIconGap = 5, kIconInset = 2, kLineClearance = 4;

}  // namespace

bool IsRectCross(const QRectF& one, const QRectF& other) {
  // Rectangles a few pixels apart still count as crossing: one that ends at 10.9 meets one that
  // starts at 14.2, since 14 <= 14.5, but not one that starts at 15.
  const auto meets = [](double start, double end) { return std::trunc(start) <= std::trunc(end) + 4.5; };
  return meets(std::max(one.left(), other.left()), std::min(one.right(), other.right())) &&
         meets(std::max(one.top(), other.top()), std::min(one.bottom(), other.bottom()));
}

QRectF keptInsidePane(QRectF icon, const QRectF& pane) {
  icon.moveLeft(std::min(std::max(icon.left(), pane.left() + kIconInset), pane.right() - kIconInset - icon.width()));
  icon.moveTop(std::min(std::max(icon.top(), pane.top() + kIconInset), pane.bottom() - kIconInset - icon.height()));
  return icon;
}

QRectF LabelPlacer::place(const QPointF& point, const QSizeF& size, bool wantsBelow) {
  const double top = wantsBelow ? point.y() + 2 * kIconGap : point.y() - 2 * kIconGap - size.height();
  const QRectF wanted = keptInsidePane({{point.x() - size.width() / 2, top}, size}, m_pane);
  // Keeping clear of other icons is given up before keeping clear of the line. The fallback
  // `wanted` may cover both and isn't added to `m_placed`.
  for (const bool avoidsIcons : {true, false})
    for (const bool downwards : {wantsBelow, !wantsBelow})
      if (QRectF icon = wanted; slideToFreePlace(icon, point.y(), downwards, avoidsIcons))
        return m_placed.emplace_back(icon);
  return wanted;
}

QRectF LabelPlacer::placeBeside(const QPointF& point, const QSizeF& size, bool wantsBelow) {
  for (const bool downwards : {wantsBelow, !wantsBelow})
    for (const double left : {point.x(), point.x() - size.width()})
      if (QRectF box({left, 0}, size);
          left >= m_pane.left() && box.right() <= m_pane.right() && slideToFreePlace(box, point.y(), downwards, true))
        return m_placed.emplace_back(box);
  return {};
}

// Every round moves the icon by at least one gap, so the loop ends at the pane's edge.
bool LabelPlacer::slideToFreePlace(QRectF& icon, double y, bool downwards, bool avoidsIcons) const {
  // The search needs `m_lines` sorted by x. Slides are vertical, so the first point stays the same
  // for all rounds.
  const auto firstPoint = std::ranges::lower_bound(m_lines, icon.left() - kLineClearance, {}, &QPointF::x);
  const auto obstacle = [&]() -> std::optional<QRectF> {
    if (avoidsIcons)
      for (const QRectF& placed : m_placed)
        if (IsRectCross(icon, placed)) return placed;
    for (auto point = firstPoint; point != m_lines.end() && point->x() <= icon.right() + kLineClearance; ++point) {
      const QRectF around = QRectF(*point, *point) + QMarginsF(1, 1, 1, 1) * kLineClearance;
      if (IsRectCross(icon, around)) return around;
    }
    return std::nullopt;
  };
  downwards ? icon.moveTop(y + kIconGap) : icon.moveBottom(y - kIconGap);
  while (icon.top() >= m_pane.top() + kIconInset && icon.bottom() <= m_pane.bottom() - kIconInset) {
    const std::optional<QRectF> hit = obstacle();
    if (!hit) return true;
    // A crossing obstacle may end short of the icon: with the icon's top at 55 and the obstacle's
    // bottom at 52, `max` gives 60 rather than 57, a full gap.
    downwards ? icon.moveTop(std::max(icon.top(), hit->bottom()) + kIconGap)
              : icon.moveBottom(std::min(icon.bottom(), hit->top()) - kIconGap);
  }
  return false;
}
