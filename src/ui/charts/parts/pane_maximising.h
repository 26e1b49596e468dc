// What a double click on a pane does, in both charts.
#pragma once

#include <QRectF>
#include <optional>
#include <span>

#include "ui/charts/indicators/pane_formula.h"

// The pane at a point; one that doesn't show is empty.
inline std::optional<int> paneAt(std::span<const QRectF> panes, const QPointF& point) {
  for (int pane = 0; pane < std::ssize(panes); ++pane)
    if (panes[std::size_t(pane)].contains(point)) return pane;
  return std::nullopt;
}

// The clicked pane is maximised or restored. The price pane stays in sight above a maximised lower pane, and takes
// over from it.
inline std::optional<int> maximisedAfterClick(std::optional<int> maximised, int clicked) {
  const bool restores = clicked == kPricePane ? maximised == kPricePane : maximised.has_value();
  return restores ? std::nullopt : std::optional(clicked);
}
