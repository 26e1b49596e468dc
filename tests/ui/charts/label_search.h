#pragma once

#include <algorithm>

#include "ui/charts/parts/image_buttons.h"

// The first with this text, or with the image of this name; null when there is none.
inline const ChartLabel* labelNamed(const ChartLabels& labels, const QString& name, bool isLandscape = false) {
  auto found = std::ranges::find(labels, name, &ChartLabel::text);
  if (found != labels.end()) return &*found;
  const QPixmap image = chartImage(name, isLandscape);
  found = std::ranges::find(labels, image.cacheKey(), [](const ChartLabel& each) { return each.leftImage.cacheKey(); });
  return found == labels.end() || image.isNull() ? nullptr : &*found;
}
