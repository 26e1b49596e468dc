// The prices that the visible bars need room for.
#pragma once

#include <optional>
#include <span>

#include "ui/charts/indicators/value_range.h"
#include "ui/charts/records/kline_bar.h"

struct BarExtremes {
  int highest = -1, lowest = -1;  // the first bars that have the highest high and the lowest low; -1 without bars
  ValueRange prices{};            // those two
  float volume = 0;               // the largest
};

BarExtremes extremesOf(std::span<const Analyse_Unit> bars, BarSpan visible);

// What makes prices of the security out of those of an overlaid index: it begins at the first visible open, and goes on
// by its own changes. Nothing when it has no bar with an open there.
std::optional<float> overlayFactor(std::span<const Analyse_Unit> bars, BarSpan visible,
                                   std::span<const Analyse_Unit> overlay);

// The scale of the price pane before its formula has a say: the extremes, those of the overlay, and a margin.
ValueRange priceRangeOf(const BarExtremes& extremes, std::span<const Analyse_Unit> bars, BarSpan visible,
                        std::span<const Analyse_Unit> overlay = {});
