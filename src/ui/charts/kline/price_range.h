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

// The factor that scales an overlaid index to the security's prices, so that both start at the first visible open.
// Nothing when the index has no bar with an open there.
std::optional<float> overlayFactor(std::span<const Analyse_Unit> bars, BarSpan visible,
                                   std::span<const Analyse_Unit> overlay);

// The scale of the price pane before its formula is applied: the extremes, those of the overlay, and a margin.
ValueRange priceRangeOf(const BarExtremes& extremes, std::span<const Analyse_Unit> bars, BarSpan visible,
                        std::span<const Analyse_Unit> overlay = {});
