// Straight lines between two bars of a series.
#pragma once

#include "formula/functions/frame/series.h"

namespace formula {

struct Point {
  std::size_t bar = 0;
  float value = 0;
};

// From `start` to `end`, which lies at a later bar. It goes on after it.
struct StraightLine {
  Point start, end;

  float at(std::size_t bar) const {
    if (bar == end.bar) return validOrNothing(end.value);
    const double length = double(end.bar - start.bar), step = double(bar - start.bar);
    return validOrNothing(float(start.value + step * (double(end.value) - start.value) / length));
  }
};

}  // namespace formula
