/*
 * Pins down which values a chart pane spans and how a value becomes a height in that pane. Small
 * outputs, mostly of one line, go through the range functions, and the results are compared with
 * ranges worked out by hand. The last test takes a range as given and checks the mapping to pixels
 * and back.
 */
#include "ui/charts/indicators/value_range.h"

#include <gtest/gtest.h>

#include "ui/charts/indicators/pane_grid.h"

namespace {

constexpr float kNoValue = formula::kInvalid;

IndicatorOutput outputOfOneLine(const QString& name, const std::vector<float>& values,
                                FormulaPlace place = FormulaPlace::ownPane) {
  return {.name = name, .place = place, .lines = {{.columns = {values}}}, .bars = int(values.size())};
}

void expectRange(ValueRange range, ValueRange expected, const QString& name = {}) {
  EXPECT_NEAR(range.min, expected.min, 1e-4) << name.toStdString();
  EXPECT_NEAR(range.max, expected.max, 1e-4) << name.toStdString();
}

// Invalid values and NaN are skipped. MACD {-3, 1} has its top raised to 3, but {-1, 4} keeps its
// bottom at -1. BOLL is joined with the prices {9, 13}, so {10, 14} gives {9, 14}.
TEST(PaneRange, FollowsTheRulesOfItsFormula) {
  const struct {
    QString name;
    std::vector<float> values;
    ValueRange kline, trend;
  } cases[] = {
      {"KDJ", {20, kNoValue, 80, NAN}, {20, 80}, {20, 80}},
      {"MACD", {-3, 1}, {-3, 3}, {-3, 3}},
      {"MACD", {-1, 4}, {-1, 4}, {-1, 4}},
      {"VOL", {30, 50}, {0, 50}, {0, 50}},
      {"BOLL", {10, 14}, {9, 14}, {9, 14}},
      {"BOLL", {kNoValue}, {9, 13}, {9, 13}},
      {"SAR", {8}, {8, 13}, {0, 0}},
      {"FLAT", {5, 5}, {0.4f, 5.1f}, {5, 5}},
      {"BELOW", {-5, -5}, {-5.1f, -0.4f}, {-5, -5}},
      {"EMPTY", {kNoValue}, {0, 0.0102f}, {0, 0}},
  };
  // The window {-1, 9} begins before the first value and reaches past the last, so each case also
  // checks that it is cut to the data.
  for (const auto& [name, values, kline, trend] : cases) {
    expectRange(CalcMaxMin_unit(ChartKind::kline, outputOfOneLine(name, values), {-1, 9}, {9, 13}), kline, name);
    expectRange(CalcMaxMin_unit(ChartKind::trend, outputOfOneLine(name, values), {-1, 9}, {9, 13}), trend, name);
  }
}

TEST(PaneRange, CountsWhatIsDrawnOnScreen) {
  IndicatorOutput output = outputOfOneLine("X", {100, 5, 6, -100});
  output.lines.push_back({.style = LineStyle::hidden, .columns = {{50, 50, 50, 50}}});
  // The first column is a condition: the 70 of bar 1 is ignored because its condition is 0, while
  // bar 2 adds 8 and 4.
  output.lines.push_back({.drawing = Drawing::stick, .columns = {{1, 0, 1, 1}, {0, 70, 8, 0}, {0, 0, 4, 0}}});
  output.lines.push_back({.drawing = Drawing::stripes, .columns = {{1, 0, 1, 0}}});
  output.lines.push_back({.drawing = Drawing::text, .columns = {{0, 0, 1, 0}, {99, 99, 6, 99}, {0, 0, 0, 0}}});
  expectRange(drawnRange(output, {1, 2}).value(), {4, 8});
  output.lines.front().style = LineStyle::volumeSticks;
  expectRange(drawnRange(output, {1, 2}).value(), {0, 8});
  EXPECT_FALSE(drawnRange(output, {4, 2}));
}

TEST(PaneRange, FormulaOfThePricePaneWidensOrReplacesThePrices) {
  const auto under = [](ChartKind chart, FormulaPlace place, const std::vector<float>& values, bool keeps = false) {
    return pricesUnder(chart, outputOfOneLine("X", values, place), {0, 2}, {9, 13}, keeps);
  };
  expectRange(withPriceMargin({10, 10.5f}), {9.985f, 10.51575f});
  expectRange(under(ChartKind::kline, FormulaPlace::overPrices, {10, 12}), {9, 13});
  // The prices are joined to {9, 14} first; 8.91 is 9 * 0.99 and 14.2814 is 14 * 1.01 * 1.01.
  expectRange(under(ChartKind::kline, FormulaPlace::overPrices, {10, 14}), {8.91f, 14.2814f});
  expectRange(under(ChartKind::kline, FormulaPlace::overPrices, {10, 14}, true), {9, 13});
  expectRange(under(ChartKind::kline, FormulaPlace::inPlaceOfPrices, {10, 12}), {9.9f, 12.12f});
  expectRange(under(ChartKind::kline, FormulaPlace::inPlaceOfPrices, {-2, -1}), {-2.0003f, -0.99985f});
  expectRange(under(ChartKind::trend, FormulaPlace::overPrices, {10, 14}), {9, 14});
  expectRange(under(ChartKind::trend, FormulaPlace::overPrices, {0, 0}), {9, 13});
  expectRange(under(ChartKind::trend, FormulaPlace::inPlaceOfPrices, {kNoValue}), {9, 13});
}

TEST(PaneGridScale, MapsValuesToHeightsAndBack) {
  const struct {
    PaneScale scale;
    std::optional<float> middle;
    float value;
    double height;
  } cases[] = {{PaneScale::centred, {}, 0, 50},     {PaneScale::centred, {}, 10, 96}, {PaneScale::centred, {}, -10, 4},
               {PaneScale::fromBottom, {}, 10, 92}, {PaneScale::volumes, {}, 5, 50},  {PaneScale::prices, {}, 5, 75},
               {PaneScale::prices, 6, 8, 75},       {PaneScale::prices, 6, -2, 25}};
  for (const auto& [scale, middle, value, height] : cases) {
    const PaneGrid grid{.rect = {0, 20, 300, 100}, .range = {-10, 10}, .scale = scale, .middlePrice = middle};
    EXPECT_NEAR(grid.yOf(value), 120 - height, 1e-9) << value;
    EXPECT_NEAR(grid.valueAt(120 - height), value, 1e-5);
  }
  PaneGrid grid{.rect = {0, 20, 300, 100}, .range = {3, 3}};
  EXPECT_EQ(grid.yOf(3), 28);
  grid.range = {0, 1};
  // A value far above the range is held half a point below the top edge at 20, unless dropsOutside
  // turns it into NaN.
  EXPECT_EQ(grid.yOf(1e30f), 20.5);
  EXPECT_TRUE(std::isnan(grid.yOf(kNoValue)));
  grid.dropsOutside = true;
  EXPECT_TRUE(std::isnan(grid.yOf(2)));
}

}  // namespace
