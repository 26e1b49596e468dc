// Which way a price has gone, for choosing its colour.
#pragma once

enum class Direction {
  rise,
  fall,
  level,
  panelFall,      // a fall in the panels of a single security
  landscapeRise,  // in the charts' full-width form
  landscapeFall,
};

constexpr Direction directionOf(double change) {
  return change > 0 ? Direction::rise : change < 0 ? Direction::fall : Direction::level;
}

// The same for the panels of a single security, whose green may differ.
constexpr Direction panelDirectionOf(double change) { return change < 0 ? Direction::panelFall : directionOf(change); }
