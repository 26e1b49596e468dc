/*
 * Checks the row of labels above a pane by joining their texts with bars and comparing them with
 * figures that can be worked out by hand. Each case makes panes of a few bars, lets the fixture
 * lay out one formula and reads the legend for one bar or for the latest. Settings and quotes are
 * changed between expectations and stay changed, so the order of lines within a test matters. The
 * later cases look at the labels themselves: their frames, colours, arrow and what a point hits.
 */
#include "ui/charts/indicators/pane_legend.h"

#include "pane_fixture.h"
#include "ui/charts/parts/chart_colour_sets.h"

namespace {

struct PaneLegends : PaneFixture {
  static constexpr QRectF kRow{25, 2, 900, 17};

  // The labels' texts, joined by "|".
  QString legendText(IndicatorPanes& panes, const QString& formula, int pane, int bar = -1,
                     const LegendPlace& place = {.row = kRow}) {
    // Four bars are laid out whatever the panes hold. The default bar of -1 reads the latest bar
    // of the data, even when it lies outside those four.
    show(panes, formula, 4, pane);
    QStringList texts;
    for (const ChartLabel& label : panes.legend(pane, bar, place, colours)) texts << label.text;
    return texts.join('|');
  }

  std::vector<Analyse_Unit> bars = barsClosingAt({10, 11, 12, 13});
};

TEST_F(PaneLegends, OfTheKlineChart) {
  const auto panes = panesWith(barsClosingAt({8, 9, 10, 11, 12, 13}));
  // Six closes give MA5 = (9+10+11+12+13)/5 = 11, the mean at the last bar and not at the fourth,
  // where the layout ends. The longer averages have too few bars and show a dash.
  EXPECT_EQ(legendText(*panes, "MA", kPricePane), "MA5 : 11.00|MA10 : -|MA20 : -|MA60 : -");
  EXPECT_EQ(legendText(*panes, "VOL", 1, 4), "VOL(5,10)| 100| 100| -");
  // At bar 3 the closes have gone 8, 9, 10, 11. The averages over 12 and 26 start at the first
  // close and reach 8.832 and 8.423, so DIF is 0.409; DEA is 0.127 and MACD is twice their
  // difference, 0.563.
  EXPECT_EQ(legendText(*panes, "MACD", 2, 3), "MACD(12,26,9)|DIF 0.41|DEA 0.13|MACD 0.56");
  EXPECT_EQ(legendText(*panes, "BOLL", 3), "BOLL(20,2)|MID -|UPPER -|LOWER -");
  EXPECT_EQ(legendText(*panes, "BOLLM", kPricePane), "BOLLM(20,2)");
  settings.m_nmamode = 0;
  // Bar 99 is past the end and reads as the latest one. In this mode the title carries the
  // parameters, and averages without a value are left out instead of dashed.
  EXPECT_EQ(legendText(*panes, "MA", kPricePane, 99), "MA(5,10,20,60)| 11.00");
  settings.bvobeflag = true;
  // The mode set above still holds, yet this flag alone decides the form.
  EXPECT_EQ(legendText(*panes, "MA", kPricePane), "MA5 : 11.00");
  settings.m_bzblaytx = true;
  EXPECT_EQ(legendText(*panes, "MACD", 2), "MACD");
}

TEST_F(PaneLegends, OfTheTrendChart) {
  // 1234500 shares become 12345 lots in the minute, which the label shortens to 1.2万.
  bars[3].volumn = 1234500;
  const auto panes = panesWith(bars, ChartKind::trend);
  EXPECT_EQ(legendText(*panes, "分时图", kPricePane, 1), "分时图|现价 11.00|均价 11.00");
  EXPECT_EQ(legendText(*panes, "VOL", 1), "分时成交量| 1.2万");
  EXPECT_EQ(legendText(*panes, "VOL", 1, 0), "分时成交量| 100");
  EXPECT_EQ(legendText(*panes, "BOLL", 2), "BOLL(20,2)");
  // A new quote replaces the old one, and its xsflag of 3 turns two decimals into three in prices
  // and formula values alike.
  panes->setQuote({.xsflag = 3, .faverage = 11.5f, .volume = 1000});
  EXPECT_EQ(legendText(*panes, "分时图", kPricePane), "分时图|现价 13.000|均价 13.000");
  EXPECT_EQ(legendText(*panes, "MACD", 2), "MACD(12,26,9)|DIF 0.409|DEA 0.127|MACD 0.563");
  settings.bvobeflag = true;
  // This form mixes its sources: 量 and 均价 come from the quote, 现手 from the last minute.
  EXPECT_EQ(legendText(*panes, "VOL", 1), "成交量|量:1000  现手:1.2万  均价:11.500");
}

TEST_F(PaneLegends, MinutesOfAnIndexTellTheirMoney) {
  // The minute holds a hundredth of this, 1772200. For an index the label multiplies it by 100
  // again and shows money: 177220000 is 1.8亿.
  bars[3].volumn = 177'220'000;
  for (const auto& [market, code] : {std::pair(1, "999999"), {27, "HSI"}}) {
    IndicatorPanes trend(ChartKind::trend);
    trend.setSecurity(market, QString::fromUtf8(code));
    trend.setMinutes(minutesOf(bars));
    EXPECT_EQ(legendText(trend, "VOL", 1), "分时成交额| 1.8亿") << code;
  }
}

TEST_F(PaneLegends, TheAverageOfAnIndexIsTheIndexWithoutWeights) {
  const auto panes = panesWith(bars, ChartKind::trend);
  panes->setQuote({.zsflag = true, .xsflag = 2});
  EXPECT_EQ(legendText(*panes, "分时图", kPricePane), "分时图|现价 13.00|不加权 13.00");
  settings.m_bxcssxsflag = true;
  EXPECT_EQ(legendText(*panes, "分时图", kPricePane), "不加权| 13.00");
  // Leaving zsflag out makes the security no index again, so the same value is called 均价.
  panes->setQuote({.xsflag = 2});
  EXPECT_EQ(legendText(*panes, "分时图", kPricePane), "均价| 13.00");
}

TEST_F(PaneLegends, VolumesCountAsTheQuoteDoes) {
  const std::tuple<int, const char*, const char*> cases[] = {
      {1, "600000", " 100"}, {1, "113050", " 1000"}, {31, "00012", " 10000"}};
  for (const auto& [market, code, ofTenThousandShares] : cases) {
    IndicatorPanes kline(ChartKind::kline), trend(ChartKind::trend);
    kline.setSecurity(market, QString::fromUtf8(code));
    kline.setBars(bars, kDay, 0);
    EXPECT_EQ(legendText(kline, "VOL", 1).section('|', 1, 1), QString::fromUtf8(ofTenThousandShares)) << code;
    trend.setSecurity(market, QString::fromUtf8(code));
    trend.setMinutes(minutesOf(bars));
    EXPECT_EQ(legendText(trend, "VOL", 1).section('|', 1), " 100") << code;
  }
}

TEST_F(PaneLegends, ScalesNeedValuesButNoTradesOfToday) {
  // The default facts stand for a security without trades and there are no bars, so the two labels
  // below can come from the range alone.
  const SecurityFacts suspended;
  const FormulaBars days;
  const PaneLook look{colours, chartTheme(false), settings, suspended, days, 1};
  const IndicatorOutput macd{.name = "MACD", .bars = 4};
  EXPECT_EQ(rangeLabelsOf(macd, {.rect = kPane, .range = {-0.1f, 0.1f}}, look).size(), 2);
  EXPECT_TRUE(rangeLabelsOf(macd, {.rect = kPane}, look).empty());
}

TEST_F(PaneLegends, OfAnOptionHaveItsDecimalsAndItsWholeVolume) {
  IndicatorPanes panes(ChartKind::kline);
  panes.setSecurity(8, "10000001");
  panes.setQuote({.xsflag = 4});
  // Five bars are needed here, since MA5 has no value with fewer.
  bars = barsClosingAt({0.0644f, 0.0644f, 0.0644f, 0.0644f, 0.0644f});
  bars.back().volumn = 356'000;
  panes.setBars(bars, kDay, 0);
  EXPECT_EQ(legendText(panes, "MA", kPricePane).section('|', 0, 0), "MA5 : 0.0644");
  EXPECT_EQ(legendText(panes, "VOL", 1).section('|', 1, 1), " 35.6万");
  addFormula("OWN", "X:43426.4;");
  // The option's four decimals do not reach a formula of the user's: the float nearest 43426.4 is
  // about 43426.398, which four decimals would bring to light.
  EXPECT_EQ(legendText(panes, "OWN", 2), "OWN|X 43426.40");
}

TEST_F(PaneLegends, AveragesOfAFundHaveThreeDecimalsWhenTheSettingSaysSo) {
  IndicatorPanes panes(ChartKind::kline);
  panes.setSecurity(1, "510050");
  panes.setQuote({.xsflag = 3});
  // The mean is (2+2+2+2+2.02)/5 = 2.004, so the third decimal tells the two settings apart.
  panes.setBars(barsClosingAt({2, 2, 2, 2, 2.02f}), kDay, 0);
  for (const bool isOn : {false, true}) {
    settings.m_bjjzq_maxsflag_3 = isOn;
    EXPECT_EQ(legendText(panes, "MA", kPricePane).section('|', 0, 0),
              isOn ? QString("MA5 : 2.004") : QString("MA5 : 2.00"));
  }
}

TEST_F(PaneLegends, WithoutBarsPanesStillNameTheirFormulas) {
  EXPECT_EQ(legendText(*panesWith({}), "MACD", 2), "MACD(12,26,9)");
  EXPECT_EQ(legendText(*panesWith({}, ChartKind::trend), "MACD", 2), "MACD(12,26,9)");
}

TEST_F(PaneLegends, FollowTheSavedParametersAtOnce) {
  const auto panes = panesWith(bars);
  show(*panes, "MACD", 4);
  // A copy is changed and stored back. The panes are told nothing; the next layout has to pick up
  // the new parameters by itself.
  Zbxxmx macd = *core.GetZbmx(engine.FindFormulaByName(0, "MACD")->nIndexNo);
  macd.nParamarr = {6, 13, 5};
  core.GetZbxxInfo().SetZbmx(macd);
  EXPECT_EQ(legendText(*panes, "MACD", 2), "MACD(6,13,5)|DIF 0.63|DEA 0.31|MACD 0.64");
}

TEST_F(PaneLegends, ShowWhatHasANameAValueAndRoom) {
  // Of these seven statements A, WIDE and B get a label beside the title. The stick has no value
  // to tell and the 4 has no name, while NODRAW hides the line but not its label.
  addFormula("MINE", "A:1,COLORRED;S:STICKLINE(1,1,2,0,0);LONGNAME:2;NOTEXT1:3;4;WIDE:123456789;B:5,NODRAW;");
  const auto panes = panesWith(bars);
  show(*panes, "MINE", 4);
  const ChartLabels all = panes->legend(2, 0, {.row = kRow}, colours);
  ASSERT_EQ(all.size(), 4u);
  EXPECT_EQ(all[0].frame, QRectF(25, 2, 48, 17));
  EXPECT_EQ(all[1].colour, Qt::red);
  EXPECT_EQ(all[2].text, "WIDE 1.23亿");
  // B is the seventh statement, index 6, yet takes palette entry 5, so colours do not simply
  // follow the statement's index.
  EXPECT_EQ(all[3].colour, colours.HQ_ZBCOLOR[5]);
  for (std::size_t i = 1; i < all.size(); ++i) EXPECT_EQ(all[i].frame.left(), all[i - 1].frame.right() + 5);

  // The row ends one pixel before WIDE does. WIDE is then skipped, but the shorter B after it
  // still gets its place.
  const QRectF narrow(kRow.topLeft(), QPointF(all[2].frame.right() - 1, kRow.bottom()));
  EXPECT_EQ(legendText(*panes, "MINE", 2, 0, {.row = narrow}), "MINE|A 1.00|B 5.00");
}

TEST_F(PaneLegends, TitleHasAnArrowOnlyWhenItLeadsSomewhere) {
  const auto panes = panesWith(bars);
  show(*panes, "MACD", 4);
  EXPECT_TRUE(panes->legend(2, 0, {.row = kRow}, colours).front().leftImage.isNull());
  const ChartLabels labels = panes->legend(2, 0, {.row = kRow, .onTitle = {&core, [] {}}}, colours);
  EXPECT_FALSE(labels.front().leftImage.isNull());
  // Both points lie in the row; the first is 3 pixels into the title, the second meets nothing
  // that can be clicked.
  EXPECT_EQ(labelAt(labels, {28, 10}), &labels.front());
  EXPECT_EQ(labelAt(labels, {70, 10}), nullptr);
}

}  // namespace
