// At which prices the shares in circulation were last bought ("chips"), as seen from the last of some bars.
//
// Each bar's volume is spread over its range of prices, and every later bar takes away the share that its turnover
// says. Walking back from the last bar with one running factor makes that linear. Pure, and for any thread.
#pragma once

#include <array>
#include <optional>
#include <span>
#include <vector>

#include "ui/charts/records/kline_bar.h"

// The settings know the numbers; with any other one there are no chips.
enum class ChipSpread { uniform = 0, triangular = 1 };

struct ChipOptions {
  int decimals = 2;
  bool isIndex = false;
  float capital = 0;         // today's float, in 10,000 shares; for bars that name none
  bool alwaysToday = false;  // volumes are adjusted, so today's float holds for all bars
  int mostLevels = 85;       // that one bar is spread over, 1 to 999
  ChipSpread spread = ChipSpread::triangular;
  double decay = 1;  // weight of the turnover

  bool operator==(const ChipOptions&) const = default;
};

// In bars.
constexpr std::array kChipAges{5, 10, 20, 30, 60, 100};
constexpr double kLeastChips = 0.00001;  // less than this is none

struct CostRange {
  double low = 0, high = 0;
};

// Levels are evenly spaced prices: the security's price step, or a multiple of it where they would be too many.
struct ChipDistribution {
  double step = 0.01;
  long long lowest = 0;                                        // the price of level 0, in steps
  std::vector<double> volumes{};                               // by level
  std::vector<double> atOrBelow{};                             // their running sum
  std::array<std::vector<double>, kChipAges.size()> recent{};  // of the last 5, 10 … bars alone
  std::array<double, kChipAges.size()> recentTotals{};
  std::optional<double> middleCost{};  // half of the chips were bought cheaper
  std::optional<CostRange> range90{}, range70{};
  float highest = 0;  // price of all the bars
  float close = 0;    // of the last one
  int date = 0;       // of the last one

  double total() const { return atOrBelow.empty() ? 0 : atOrBelow.back(); }
  double priceOf(double level) const { return (double(lowest) + level) * step; }
  double levelOf(double price) const;  // the nearest, which needn't exist
  // Of all chips, 0 to 1.
  double shareAtOrBelow(double price) const;
  double shareOf(double volume) const;
};

// Bars without positive prices hold no chips.
ChipDistribution CalcChip(std::span<const Analyse_Unit> bars, const ChipOptions& options);
