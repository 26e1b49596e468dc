/*
 * Checks how the chart's area is divided into panes and how the texts beside and below them are
 * written. The layout tests go through one helper that fixes the size at 800 by 600, so their
 * rectangles can be compared as plain numbers. A layout has six pane slots whatever the form; slot
 * 0 holds the prices and unused slots stay empty. The text tests call the formatting functions
 * directly, without a chart.
 */
#include <gtest/gtest.h>

#include "support/qt_printers.h"
#include "ui/charts/kline/layout/axis_texts.h"
#include "ui/charts/kline/layout/pane_layout.h"

namespace {

KlineLayout layoutAt800(KlineForm form, const KlinePaneChoice& choice, const KlineLayoutOptions& options = {}) {
  return klineLayout({800, 600}, withForm({}, form), choice, options);
}

}  // namespace

TEST(KlineLayout, StacksPanesOfTwoUnitsUnderPricesOfEight) {
  const KlineLayout layout = layoutAt800(KlineForm::stockPage, {.count = 2});
  // Eight units of 43.625 make 349 and two make 87.25. Between the prices and the first lower pane
  // lie the dates and a legend.
  EXPECT_EQ(layout.panes, (std::array<QRectF, 6>{{{1, 19, 753, 349}, {1, 404, 753, 87.25}, {1, 510.25, 753, 87.25}}}));
  EXPECT_EQ(layout.legends[1], QRectF(1, 386, 753, 17));
  EXPECT_EQ(layout.dates, QRectF(1, 368, 753, 15));
  EXPECT_EQ(layout.scales.x(), 757);
}

TEST(KlineLayout, AMaximisedPaneTakesTheRoomOfTheOthers) {
  using Panes = std::array<QRectF, 6>;
  // The lower pane gets both heights and the 19 points between them: 87.25 + 19 + 87.25 = 193.5.
  const QRectF prices(1, 19, 753, 349), lower(1, 404, 753, 193.5), all(1, 19, 753, 561.5);
  EXPECT_EQ(layoutAt800(KlineForm::stockPage, {.count = 2, .maximised = 2}).panes, (Panes{prices, {}, lower}));
  // Pane 4 is not among the two shown, so the first lower pane takes the room instead.
  EXPECT_EQ(layoutAt800(KlineForm::stockPage, {.count = 2, .maximised = 4}).panes, (Panes{prices, lower}));
  EXPECT_EQ(layoutAt800(KlineForm::stockPage, {.count = 2, .maximised = 0}).panes, Panes{all});
  EXPECT_EQ(layoutAt800(KlineForm::stockPage, {.count = 0}).panes, Panes{all});
}

TEST(KlineLayout, TheOtherFormsHavePricesAndOnePane) {
  // The room is shared ten to four, hence the fourteenths: 4635 / 14 is ten parts of 463.5 and
  // 1854 / 14 is four. The lower pane sits in slot 2, not 1.
  const std::tuple<KlineForm, QRectF, QRectF> cases[] = {
      {KlineForm::twoPanes, {4, 2, 728, 5830 / 14.}, {4, 2 + 5830 / 14., 728, 13 + 2332 / 14.}},
      {KlineForm::landscape, {6, 65, 788, 4635 / 14.}, {6, 99 + 4635 / 14., 788, 1854 / 14.}},
      {KlineForm::tradeAnalysis, {6, 65, 788, 4965 / 14.}, {6, 99 + 4965 / 14., 788, 1986 / 14.}}};
  for (const auto& [form, prices, pane] : cases)
    EXPECT_EQ(layoutAt800(form, {}).panes, (std::array<QRectF, 6>{prices, {}, pane})) << int(form);
}

TEST(KlineLayout, NoPaneIsTurnedInsideOutWhenThereIsNoRoom) {
  for (int form = 0; form <= 5; ++form)
    for (const QRectF& pane : klineLayout({10, 10}, withForm({}, KlineForm(form)), {.count = 5}).panes)
      EXPECT_GE(std::min(pane.width(), pane.height()), 0) << form;
}

TEST(KlineAxisTexts, VolumesCountInSteps) {
  // The step grows to keep the number short: 2e7 / 1000 = 20000. Just below ten million, rounding
  // still gives 100000 at X100.
  const std::pair<float, ScaleTexts> cases[] = {{99'999, {"99999", ""}},      {9'999'999, {"100000", "X100"}},
                                                {2e7f, {"20000", "X1000"}},   {1e8f, {"100000", "X1000"}},
                                                {1e10f, {"1000000", "X1万"}}, {2e13f, {"20000", "X10亿"}}};
  for (const auto& [units, texts] : cases) EXPECT_EQ(GetVolAxis(units), texts) << units;
}

TEST(KlineAxisTexts, FormulasHaveTheirOwnNumbers) {
  // The range is given with its minimum first, but the upper text comes first in the result.
  EXPECT_EQ(GetZbAxis("KDJ", {-1.5f, 100}, 2), (ScaleTexts{"100.00", "-1.50"}));
  EXPECT_EQ(GetZbAxis("MACD", {-0.0125f, 0.02f}, 4), (ScaleTexts{"0.020", "-0.013"}));
  EXPECT_EQ(GetZbAxis("OWN", {9.9996f, 43426.4f}, 3), (ScaleTexts{"43426.40", "10.000"}));
  EXPECT_EQ(GetZbAxis("OBV", {2'500'000, 150'000'000}, 2), (ScaleTexts{"150百万", "250.00万"}));
  EXPECT_EQ(GetZbAxis("OBV", {-3'000'000, 150'000'000}, 3), (ScaleTexts{"150.00百万", "-300万"}));
  EXPECT_EQ(GetZbAxis("AMO", {0, 1234.4f}, 2), (ScaleTexts{"1234", ""}));
  // A value that is not a number blanks both texts.
  EXPECT_EQ(GetZbAxis("KDJ", {0, NAN}, 2), ScaleTexts());
  EXPECT_EQ(GetMainAxis(6, 1.5f), "1.5000");
}

TEST(KlineAxisTexts, DatesAreAsLongAsThePeriodNeeds) {
  const std::tuple<BarPeriod, QString, QString> cases[] = {{BarPeriod::minutes5, "03/05", "03/05"},
                                                           {BarPeriod::day, "24/03/05", "2024/03/05"},
                                                           {BarPeriod::severalDays, "24/03/05", "2024/03/05"},
                                                           {BarPeriod::month, "24/03", "2024/03"},
                                                           {BarPeriod::year, "24/03", "24/03"}};
  for (const auto& [unit, first, last] : cases) {
    EXPECT_EQ(firstDateText(20240305, unit, false), first);
    EXPECT_EQ(lastDateText(20240305, unit, false), last);
    EXPECT_EQ(firstDateText(20240305, unit, true), "2024/03/05");
    EXPECT_EQ(lastDateText(20240305, unit, true), "2024/03/05");
  }
  EXPECT_EQ(dayAndTimeText(20240305, 9 * 3600 + 35 * 60), "03/05 09:35");
  // The first and second dates give Saturday and Thursday. The year 1599 and month 13 give empty
  // texts, so they add nothing to the sum.
  EXPECT_EQ(GetWeekStr(16000101) + GetWeekStr(20240229) + GetWeekStr(15991231) + GetWeekStr(20241301), "六四");
}
