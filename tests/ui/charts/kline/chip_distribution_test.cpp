// The arithmetic of chips, and the worker that does it.
#include "ui/charts/kline/chips/chip_distribution.h"

#include <gtest/gtest.h>

#include <QImage>
#include <QPainter>
#include <QTest>

#include "bar_fixtures.h"
#include "platform/canvas.h"
#include "ui/charts/kline/chips/chip_memo.h"
#include "ui/charts/kline/chips/chip_painter.h"
#include "ui/theme/chart_colours.h"

namespace {

// `capital` in 10,000 shares.
Analyse_Unit tradedBar(float low, float high, float volume, float capital = 1) {
  return {.highp = high, .lowp = low, .closep = high, .volumn = volume, .fSettle = capital};
}

// A price outside the levels makes at() throw, so a wrong level fails the test instead of reading
// past the end.
double chipsAt(const ChipDistribution& chips, double price) { return chips.volumes.at(size_t(chips.levelOf(price))); }

}  // namespace

TEST(ChipDistribution, LaterTurnoverTakesFromEarlierBars) {
  const std::vector bars{tradedBar(10, 10, 1000), tradedBar(10.1f, 10.1f, 500, 0.5),
                         tradedBar(10.2f, 10.2f, 200, -0.1f)};
  const ChipDistribution chips = CalcChip(bars, {});
  EXPECT_NEAR(chipsAt(chips, 10), 720, 0.01);
  EXPECT_NEAR(chipsAt(chips, 10.1), 400, 0.01);
  EXPECT_NEAR(chipsAt(chips, 10.2), 200, 0.01);
  EXPECT_EQ(chips.shareAtOrBelow(chips.close), 1);
  EXPECT_NEAR(chips.shareAtOrBelow(10.1f), 0.848, 0.001);
  EXPECT_EQ(chips.shareAtOrBelow(9.99), 0);
  EXPECT_DOUBLE_EQ(chips.middleCost.value(), 10);
  EXPECT_DOUBLE_EQ(chips.range90->low, 10);
  EXPECT_DOUBLE_EQ(chips.range90->high, 10.2);
  EXPECT_NEAR(chipsAt(CalcChip(bars, {.decay = 0.5}), 10), 855, 0.01);
}

// The bar's own capital goes before that of the options, unless alwaysToday is set: 3,000 of
// 10,000 shares leave 700, of 20,000 leave 850. With no capital known, 1% is taken. Turnover is
// capped at 1 before the decay, so 15,000 of 10,000 shares at 0.5 leave 500, not 250, and the
// product is capped again.
TEST(ChipDistribution, TurnoverByTheCapitalThatIsKnown) {
  const struct {
    float volume, capital;
    ChipOptions options;
    double left;
  } cases[] = {{3000, 1, {.capital = 2}, 700},
               {3000, 1, {.capital = 2, .alwaysToday = true}, 850},
               {3000, 0, {.capital = 2}, 850},
               {3000, 0, {}, 990},
               {1e11f, 0, {.isIndex = true, .capital = 2}, 900},
               {15'000, 1, {}, 0},
               {15'000, 1, {.decay = 0.5}, 500},
               {5000, 1, {.decay = 10}, 0}};
  for (const auto& [volume, capital, options, left] : cases)
    EXPECT_NEAR(chipsAt(CalcChip(std::vector{tradedBar(9, 9, 1000), tradedBar(10, 10, volume, capital)}, options), 9),
                left, 0.01);
}

TEST(ChipDistribution, ABarFillsItsRangeWithoutHolesOrSurplus) {
  const ChipDistribution even = CalcChip(std::vector{tradedBar(7.31f, 7.91f, 6100)}, {.spread = ChipSpread::uniform});
  EXPECT_EQ(even.volumes, std::vector(61, 100.0));
  // Each tail may hold 5% of 6100, which is 305. Three levels of 100 fit in that, so the range
  // runs from the third level, 7.33, to the third from the top, 7.89. For 70% the tail is 915,
  // which makes nine levels.
  EXPECT_NEAR(even.range90->low, 7.33, 1e-9);
  EXPECT_NEAR(even.range90->high, 7.89, 1e-9);
  EXPECT_NEAR(even.range70->low, 7.39, 1e-9);
  EXPECT_NEAR(even.range70->high, 7.83, 1e-9);

  // Hundredths have no exact float, so a range can easily gain or lose a level by rounding; trying
  // 200 widths catches that in the total.
  for (int steps = 0; steps < 200; ++steps) {
    const ChipDistribution chips = CalcChip(std::vector{tradedBar(10, 10 + float(steps) / 100, 1000)}, {});
    EXPECT_NEAR(chips.total(), 1000, 1e-6) << steps;
    EXPECT_NEAR(chips.middleCost.value(), 10 + steps / 200.0, 0.03) << steps;
  }
}

TEST(ChipDistribution, KnowsTheAgeOfChips) {
  // The huge capital makes turnover negligible, so all eight bars keep practically equal shares
  // and the first age, five bars, holds 5/8.
  const ChipDistribution chips = CalcChip(std::vector(8, tradedBar(10, 10, 100, 1e9)), {});
  EXPECT_NEAR(chips.shareOf(chips.recentTotals[0]), 5.0 / 8, 1e-6);
  for (size_t age = 1; age < kChipAges.size(); ++age) EXPECT_EQ(chips.shareOf(chips.recentTotals[age]), 1);
}

TEST(ChipDistribution, SurvivesAbsurdBars) {
  EXPECT_TRUE(CalcChip({}, {}).volumes.empty());
  const ChipDistribution none = CalcChip(std::vector{tradedBar(-1, 2, 100), tradedBar(3, 3, 0)}, {});
  EXPECT_FALSE(none.middleCost || none.range90 || none.shareAtOrBelow(3) > 0);
  const ChipDistribution wide =
      CalcChip(std::vector{tradedBar(0.001f, 9e8, 100, 1e9), tradedBar(5, 1e30f, 100, 1e9), tradedBar(5, 4, 1, 1e9)},
               {.decimals = 5, .mostLevels = -3});
  // At five decimals these prices would need trillions of levels, so the number of levels must be
  // bounded whatever the options say. The total of 100 shows that one of the two wide bars counts,
  // and that the bar whose low is above its high adds nothing.
  EXPECT_LT(wide.volumes.size(), 70'000u);
  EXPECT_NEAR(wide.total(), 100, 1e-3);
}

TEST(ChipPainter, NoGapCutsThroughChipsAtEveryPrice) {
  const ChipDistribution chips{.lowest = 1000, .volumes = std::vector<double>(2000, 100.0), .close = 15};
  ChartColours colours;
  colours.CMFB_ZBColor1 = colours.CMFB_ZBColor2 = Qt::white;
  QImage image(20, 1200, QImage::Format_RGB32);
  image.setDevicePixelRatio(2);
  // The pane has 1200 device pixels for about 1000 to 1200 price levels, so a level is barely more
  // than a pixel high. Changing the top price shifts the rounding, and a gap between two levels
  // would show as a black row.
  for (int cents = 0; cents < 200; ++cents) {
    image.fill(Qt::black);
    QPainter painter(&image);
    Canvas canvas(painter, {10, 600}, Origin::topLeft);
    const PriceScale scale{.pane = {0, 0, 10, 600}, .range = {.min = 12, .max = 22 + float(cents) / 100}};
    DrawChip(canvas, chips, ChipType::whole, scale, colours);
    for (int y = 4; y < image.height() - 4; ++y)
      ASSERT_EQ(image.pixelColor(5, y), Qt::white) << "at " << y << " with prices up to " << scale.range.max;
  }
}

TEST(ChipMemo, ServesTheNewestRequestAndDropsWhatIsForgotten) {
  const std::vector<Analyse_Unit> bars = dayBars(0, 300);
  const auto upTo = [&](size_t end) { return std::span(bars).first(end); };
  ChipMemo memo;
  const auto rests = [&] { return QTest::qWaitFor([&] { return !memo.isBusy(); }, 20'000); };
  std::vector<float> closes;
  memo.onResult = {&memo, [&] { closes.push_back(memo.result().close); }};

  // The loop doesn't return to the event loop, so the first request is at work while each later
  // one replaces the one waiting. Just the first and the last are delivered.
  for (size_t end = 100; end <= 300; ++end) memo.ask(upTo(end), {});
  ASSERT_TRUE(rests());
  EXPECT_EQ(closes, (std::vector{bars[99].closep, bars[299].closep}));
  memo.ask(upTo(300), {});
  EXPECT_FALSE(memo.isBusy());

  memo.ask(upTo(200), {});
  // Forgetting while the worker is busy must also discard the answer still to come, or old chips
  // would reappear.
  memo.forget();
  ASSERT_TRUE(rests());
  EXPECT_TRUE(memo.result().volumes.empty());
}
