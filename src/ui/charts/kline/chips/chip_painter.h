// The three pictures of the chip panel: a histogram beside the prices, and six rows of figures below it.
#pragma once

#include "ui/charts/kline/chips/chip_distribution.h"
#include "ui/charts/kline/painting/price_scale.h"
#include "ui/charts/parts/chart_labels.h"

struct ChartColours;

enum class ChipType {
  whole,   // in profit and at a loss, with the costs
  older,   // bought more than 5, 10 … bars ago
  recent,  // bought within them
};

constexpr int kChipRows = 6, kChipSelectorRow = 3;

// What the figures depend on besides the chips.
struct ChipReading {
  ChipType type = ChipType::whole;
  bool shows70 = false;  // the range of 70 % in place of that of 90 %
  int decimals = 2;
  std::optional<double> crossPrice{};  // without it the close
  float highestInSight = 0;
  bool namesDate = false;  // of the bar, before the middle cost

  bool operator==(const ChipReading&) const = default;
};

// `scale` has the chart's prices and the panel's width; the widest level in sight fills it.
void DrawChip(Canvas& canvas, const ChipDistribution& chips, ChipType type, const PriceScale& scale,
              const ChartColours& colours);

QRectF chipRow(const QRectF& rows, int index);
ChartLabels chipFigures(const ChipDistribution& chips, const ChipReading& reading, const QRectF& rows,
                        const ChartColours& colours);
