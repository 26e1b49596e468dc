/*
 * Runs formulas on bars and minutes and compares their lines with figures worked out by hand. Data
 * enters through IndicatorPanes, or directly through a runner, together with quotes that supply
 * figures such as share capital; show() yields the output and valueOf() reads one line at one bar.
 * Security, bars and quotes are set before a formula is shown, except where a test is about data
 * that comes late. The last test goes a level deeper and reads the binary records handed to the
 * engine.
 */
#include "ui/charts/indicators/indicator_runner.h"

#include "formula/functions/frame/host_records.h"
#include "pane_fixture.h"

namespace {

struct IndicatorRuns : PaneFixture {};

TEST_F(IndicatorRuns, BothChartsComputeMacd) {
  // The rows are DIF, DEA and the histogram, for averages of 12, 26 and 9. At the second bar the
  // averages are 10 + 2/13 and 10 + 2/27, so DIF is 0.079772; DEA is a fifth of that, 0.015954,
  // and the histogram twice their difference, 0.127635.
  const float expected[3][4] = {
      {0, 0.079772f, 0.221135f, 0.409141f}, {0, 0.015954f, 0.056990f, 0.127420f}, {0, 0.127635f, 0.328288f, 0.563440f}};
  for (const ChartKind chart : {ChartKind::kline, ChartKind::trend}) {
    const auto panes = panesWith(barsClosingAt({10, 11, 12, 13}), chart);
    const IndicatorOutput& macd = show(*panes, "MACD", 4);
    for (int line = 0; line < 3; ++line)
      for (int bar = 0; bar < 4; ++bar) EXPECT_NEAR(valueOf(macd, line, bar), expected[line][bar], 1e-5);
  }
}

// Uses the runner directly to tell a kept result from a new one. Equal bars or a quote MACD
// doesn't read must leave the result alone, while new parameters, bars or source text must each
// show up.
TEST_F(IndicatorRuns, RunsAgainOnlyWhenSomethingChangedThatCounts) {
  IndicatorRunner runner(ChartKind::kline, engine);
  runner.setSecurity({.market = 1, .code = "600000"});
  const auto giveBars = [&](float last) {
    runner.setBars(formulaBarsOf(barsClosingAt({10, 11, last}), kDay, 0, runner.facts()));
  };
  const auto run = [&](const char* name) { return runner.calZBFromKrumb(*engine.FindFormulaByName(0, name)); };
  // READER has no parameters of its own but reads MACD, so it has to notice when those of MACD
  // change.
  addFormula("READER", "X:MACD.DIF;");
  const auto useMacd = [&](std::vector<float> parameters) {
    engine.useParameters(*engine.FindFormulaByName(0, "MACD"), parameters);
  };
  giveBars(12);
  const auto first = run("MACD");
  giveBars(12);
  runner.facts().setQuote({.nowP = 12.5f, .volume = 7});
  EXPECT_EQ(run("MACD"), first);
  EXPECT_EQ(valueOf(*run("READER"), 0, 2), valueOf(*first, 0, 2));
  // An average of 6 follows the rising closes more closely than one of 12, so DIF grows.
  useMacd({6, 26, 9});
  EXPECT_GT(valueOf(*run("MACD"), 0, 2), valueOf(*first, 0, 2));
  EXPECT_EQ(valueOf(*run("READER"), 0, 2), valueOf(*run("MACD"), 0, 2));
  // Goes back to the first parameters, so that the higher last close is the one difference from
  // the first run.
  useMacd({12, 26, 9});
  giveBars(13);
  EXPECT_GT(valueOf(*run("MACD"), 0, 2), valueOf(*first, 0, 2));

  addFormula("MINE", "X:CLOSE;");
  EXPECT_EQ(valueOf(*run("MINE"), 0, 2), 13);
  // A copy is edited, as the engine has to learn of the new text through ChangeUserFormula. The
  // result doubles from 13 to 26 although the bars are the same.
  tag_INDEXINFO changed = *engine.FindFormulaByName(0, "MINE");
  changed.lpszDefTxt = "X:CLOSE*2;";
  ASSERT_EQ(engine.ChangeUserFormula(changed), 1);
  EXPECT_EQ(valueOf(*run("MINE"), 0, 2), 26);
}

TEST_F(IndicatorRuns, EachChartHasItsOwnShareCapitalAlsoWhenItComesLate) {
  addFormula("HELD", "X:COST(50);");
  const std::vector<Analyse_Unit> bars = wanderingBars(60);
  const auto one = panesWith(bars), other = panesWith(bars);
  // Taken before a quote has come, to show afterwards that the late share capital leads to a new
  // run.
  const float without = valueOf(show(*one, "HELD", 60), 0, 59);

  one->setBaseQuote({.setcode = 1, .gpcode = "600000", .ActiveCapital = 1000});
  other->setBaseQuote({.setcode = 1, .gpcode = "600000", .ActiveCapital = 90000});
  // The same code in the other market is another security, so its capital of 1000 must not replace
  // the 90000.
  other->setBaseQuote({.setcode = 0, .gpcode = "600000", .ActiveCapital = 1000});
  const float quick = valueOf(show(*one, "HELD", 60), 0, 59), slow = valueOf(show(*other, "HELD", 60), 0, 59);
  EXPECT_NE(quick, without);
  EXPECT_NE(quick, slow);
  // This quote carries no share capital, and the one known before must survive it.
  one->setQuote({.setcode = 1, .gpcode = "600000", .nowP = 12});
  EXPECT_EQ(valueOf(show(*one, "HELD", 60), 0, 59), quick);
}

TEST_F(IndicatorRuns, QuoteFunctionsAndSignalsReachThePanesOfBothCharts) {
  // The closes fall from 11 to 9 and then jump to 12, so the close crosses the one before it at
  // the last bar alone. The mark stands at the low, which is 12 there, and the bar before has
  // none.
  addFormula("FACTS", "X:DYNAINFO(7);Y:FINANCE(7);BUY(CROSS(C,REF(C,1)),L);DRAWTEXT(ISLASTBAR,H,STKNAME);");
  for (const ChartKind chart : {ChartKind::kline, ChartKind::trend}) {
    const auto panes = panesWith(barsClosingAt({11, 10, 9, 12}), chart);
    EVyrSinHqInfo quote{.setcode = 1, .gpcode = "600000"};
    quote.gpname = "蓝豆电子", quote.nowP = 12.5f, quote.ActiveCapital = 300;
    panes->setBaseQuote(quote);
    const IndicatorOutput& output = show(*panes, "FACTS", 4);
    // The quote gives capital in units of ten thousand shares: 300 becomes 3e6.
    EXPECT_EQ(std::pair(valueOf(output, 0, 3), valueOf(output, 1, 3)), std::pair(12.5f, 3e6f));
    EXPECT_EQ(output.lines[2].drawing, Drawing::buy);
    EXPECT_EQ(zb_Unit(output.lines[2], 2).markValue(), std::nullopt);
    EXPECT_EQ(zb_Unit(output.lines[2], 3).markValue(), 12);
    EXPECT_EQ(zb_Unit(output.lines[3], 3).GetTextString(), "蓝豆电子");
  }
}

TEST_F(IndicatorRuns, AQuoteTellsTheseFigures) {
  const std::pair<const char*, float> figures[] = {
      {"FINANCE(1)", 3e8f},    {"FINANCE(7)", 2e8f},   {"FINANCE(19)", 1.2e9f},  {"FINANCE(30)", 1.5e8f},
      {"FINANCE(34)", 4},      {"FINANCE(38)", 0.5f},  {"FINANCE(39)", 3.15e9f}, {"FINANCE(40)", 2.1e9f},
      {"DYNAINFO(3)", 10},     {"DYNAINFO(7)", 10.5f}, {"DYNAINFO(8)", 30000},   {"DYNAINFO(14)", 0.05f},
      {"DYNAINFO(20)", 10.5f}, {"DYNAINFO(58)", 12},   {"CAPITAL", 2e6f}};
  QString text;
  // Every entry becomes one line of a single formula, so the place in the table is also the number
  // of the output line.
  for (const auto& [function, value] : figures) text += QLatin1String(function) + u';';
  addFormula("FIGURES", text);
  const auto panes = panesWith(barsClosingAt({10, 10.5f}));
  panes->setBaseQuote({.setcode = 1,
                       .gpcode = "600000",
                       .closeP = 10,
                       .nowP = 10.5f,
                       .volume = 30000,
                       .buyP = {10.5f},
                       .buyV = {12},
                       .J_zgb = 30000,
                       .ActiveCapital = 20000,
                       .J_jly = 0.5f,
                       .J_jzc = 4});
  const IndicatorOutput& output = show(*panes, "FIGURES", 2);
  for (int line = 0; const auto& [function, value] : figures)
    EXPECT_FLOAT_EQ(valueOf(output, line++, 1), value) << function;
}

TEST_F(IndicatorRuns, ThePriceCageIsThatOfTheOrderBook) {
  addFormula("CAGE", "X:DYNAINFO(28);Y:DYNAINFO(29);");
  const auto panes = panesWith(barsClosingAt({23.94f, 23.49f}));
  EVyrSinHqInfo quote{
      .setcode = 1, .gpcode = "600000", .closeP = 23.94f, .nowP = 23.49f, .fztj = 26.33f, .fdtj = 21.55f};
  quote.buyP = {23.49f}, quote.sellP = {23.51f};
  const auto bounds = [&] {
    panes->setBaseQuote(quote);
    const IndicatorOutput& output = show(*panes, "CAGE", 2);
    return std::pair(valueOf(output, 0, 1), valueOf(output, 1, 1));
  };
  // The upper bound is 2% over the best ask, 23.51 * 1.02 = 23.98, and the lower 2% under the best
  // bid, 23.49 * 0.98 = 23.02.
  EXPECT_EQ(bounds(), std::pair(23.98f, 23.02f));
  // In this state the bounds widen to the day's price limits given in the quote.
  quote.ksszt = 4;
  EXPECT_EQ(bounds(), std::pair(26.33f, 21.55f)) << "the closing auction has none";
}

TEST_F(IndicatorRuns, MinutesKeepTheirPlacesDatesAndTurnover) {
  addFormula("MINE", "A:MA(CLOSE,2);D:DATE;T:AMOUNT;V:VOL;");
  std::vector<Minute_Unit> minutes = minutesOf(barsClosingAt({10, 11, 12, 13}));
  minutes[0].nowvol = 0;
  const auto panes = panesWith({}, ChartKind::trend);
  // Two dates with two minutes to each day, so minutes 0 and 1 belong to the first date and 2 and
  // 3 to the second.
  panes->setMinutes(minutes, std::vector{20240228, 20240229}, 2);
  const IndicatorOutput& output = show(*panes, "MINE", 4);
  // A minute without volume has no turnover, and that is told as invalid and not as 0.
  EXPECT_EQ(valueOf(output, 2, 0), formula::kInvalid);
  EXPECT_EQ(valueOf(output, 0, 3), 12.5f);
  // Dates count their years from 1900: 20240228 - 19000000 = 1240228.
  EXPECT_EQ(valueOf(output, 1, 1), 1240228);
  EXPECT_EQ(valueOf(output, 1, 2), 1240229);
  // Minutes carry no turnover here, so it is price times lots times 100 shares: 13 * 100 * 100.
  EXPECT_EQ(valueOf(output, 2, 3), 13 * 100 * 100);
  EXPECT_EQ(valueOf(output, 3, 3), 100) << "lots, as in the other chart";
}

TEST_F(IndicatorRuns, BothChartsTellTheMoneyOfAHongKongIndex) {
  addFormula("MINE", "T:AMOUNT;");
  std::vector<Analyse_Unit> bars = barsClosingAt({20000});
  bars[0].amount = 1e6f;
  IndicatorPanes kline(ChartKind::kline), trend(ChartKind::trend);
  kline.setSecurity(27, "HSI");
  kline.setBars(bars, kDay, 0);
  trend.setSecurity(27, "HSI");
  // For this index the minute's volume is money in hundreds: 10000 * 100 gives the 1e6 that the
  // bar states outright. Multiplying by the price of 20000 would be wrong.
  trend.setMinutes(std::vector<Minute_Unit>{{.minute = 571, .now = 20000, .nowvol = 10000}});
  EXPECT_FLOAT_EQ(valueOf(show(kline, "MINE", 1), 0, 0), 1e6f);
  EXPECT_FLOAT_EQ(valueOf(show(trend, "MINE", 1), 0, 0), 1e6f);
}

TEST_F(IndicatorRuns, AThirdBoardShareTradesInLots) {
  addFormula("MINE", "T:AMOUNT;");
  IndicatorPanes trend(ChartKind::trend);
  trend.setSecurity(44, "400001");
  trend.setMinutes(std::vector<Minute_Unit>{{.minute = 571, .now = 5, .nowvol = 20}});
  EXPECT_EQ(valueOf(show(trend, "MINE", 1), 0, 0), 5 * 20 * 100);
}

TEST_F(IndicatorRuns, FuturesCarryTheirOpenInterest) {
  // One field of a bar serves two purposes. For futures fSettle is the settlement price, so
  // WINNER, which needs share capital, must not take 4990 for it.
  addFormula("MINE", "X:VOLINSTK;S:QHJSJ;W:WINNER(CLOSE);");
  std::vector<Analyse_Unit> bars = barsClosingAt({5000});
  bars[0].fVolInStock = 123456;
  bars[0].fSettle = 4990;
  IndicatorPanes panes(ChartKind::kline);
  panes.setSecurity(28, "SR2609");
  panes.setBars(bars, kDay, 0);
  const IndicatorOutput& output = show(panes, "MINE", 1);
  EXPECT_EQ(valueOf(output, 0, 0), 123456);
  EXPECT_EQ(valueOf(output, 1, 0), 4990);
  EXPECT_EQ(valueOf(output, 2, 0), formula::kInvalid) << "the settlement price is no share capital";
}

TEST_F(IndicatorRuns, OnlyTodaysBarOfAnIndexCountsRisesAndFalls) {
  addFormula("MINE", "A:ADVANCE;D:DECLINE;");
  // Gives the rises at both bars and the falls at the last. The quote carries the two counts as
  // the first bid and ask volumes, and the bar's fSettle of 500 is a decoy that must not turn up.
  const auto counts = [&](ChartKind chart, const QString& code, int date) {
    IndicatorPanes panes(chart);
    panes.setSecurity(1, code);
    panes.setBaseQuote({.setcode = 1, .gpcode = code, .zsflag = 1, .hqdate = date, .buyV = {3000}, .sellV = {1800}});
    std::vector<Analyse_Unit> bars = barsClosingAt({3000, 3010});
    bars[1].fSettle = 500;
    chart == ChartKind::kline ? panes.setBars(bars, kDay, 0) : panes.setMinutes(minutesOf(bars));
    const IndicatorOutput& output = show(panes, "MINE", 2);
    return std::vector{valueOf(output, 0, 0), valueOf(output, 0, 1), valueOf(output, 1, 1)};
  };
  // The comparisons rely on this value being equal to itself, which NaN would not be.
  const float none = formula::kInvalid;
  EXPECT_EQ(counts(ChartKind::kline, "999999", 20240102), (std::vector{none, 3000.f, 1800.f}));
  // The quote is a day later than the last bar, so the counts don't belong to it.
  EXPECT_EQ(counts(ChartKind::kline, "999999", 20240103), std::vector(3, none));
  // The code decides here: the quote still has its index flag set, yet a share gets no counts.
  EXPECT_EQ(counts(ChartKind::kline, "600000", 20240102), std::vector(3, none));
  EXPECT_EQ(counts(ChartKind::trend, "999999", 20240102), std::vector(3, none));
}

TEST_F(IndicatorRuns, BarsOfSecondsKeepTheirSeconds) {
  addFormula("MINE", "T:TIME2;H:DHIGH;");
  std::vector<Analyse_Unit> bars = barsClosingAt({10, 11, 10});
  // Times are seconds since midnight: 34205 is 09:30:05, and the second bar, at 34210, reads as
  // 93010.
  for (int second = 34205; Analyse_Unit & bar : bars) bar.date = 20240102, bar.time = second, second += 5;
  IndicatorPanes panes(ChartKind::kline);
  panes.setSecurity(1, "600000");
  panes.setBars(bars, formula::period::seconds5, 0);
  const IndicatorOutput& output = show(panes, "MINE", 3);
  EXPECT_EQ(valueOf(output, 0, 1), 93010);
  // The third bar has its own 10 and not the 11 of the bar before.
  EXPECT_EQ(std::pair(valueOf(output, 1, 1), valueOf(output, 1, 2)), std::pair(11.f, 10.f));
}

TEST_F(IndicatorRuns, AnotherSecurityLeavesNothingBehind) {
  const auto panes = panesWith(barsClosingAt({10, 11}));
  show(*panes, "MACD", 2);
  panes->setSecurity(1, "600010");
  EXPECT_EQ(panes->output(2), nullptr);
  // Showing MACD again after the change finds no bars, so the result is invalid and not that of
  // 600000.
  EXPECT_EQ(valueOf(show(*panes, "MACD", 2), 0, 1), formula::kInvalid);
}

TEST_F(IndicatorRuns, PanesKeepTheirFormulasByNameAndBreed) {
  addFormula("FIRST", "X:1;");
  addFormula("SECOND", "X:2;");
  const auto panes = panesWith(barsClosingAt({10}));
  PaneFormulas& formulas = panes->formulas();
  // MA belongs to the price pane and KDJ to the lower ones, so both are refused in the other's
  // place.
  EXPECT_FALSE(formulas.OnChangeZb("MA", 2));
  EXPECT_FALSE(formulas.OnChangeZb("KDJ", kPricePane));
  EXPECT_TRUE(formulas.OnChangeZb("SECOND", 2));
  // Removing an earlier formula can shift those after it; the pane still finds SECOND because it
  // goes by name.
  engine.DeleteFormulaByName(0, "FIRST");
  EXPECT_EQ(formulas.record(2)->acCode.view(), "SECOND");
  // SECOND isn't among the usual formulas, so there is no next one to go to.
  EXPECT_FALSE(formulas.OnSwitchNextCyzb(2));

  // A security of another breed has choices of its own. The round starts after MACD and is back
  // there at the seventh click, and returning to the first breed brings SECOND back.
  panes->setSecurity(31, "00001");
  QStringList round;
  for (int click = 0; click < 7 && formulas.OnSwitchNextCyzb(2); ++click) round << formulas.name(2);
  EXPECT_EQ(round.join(','), "KDJ,RSI,WR,OBV,BOLL,VOL,MACD");
  panes->setSecurity(0, "000001");
  EXPECT_EQ(formulas.name(2), "SECOND");
  // An unsuitable formula is passed over here too, and the pane has KDJ.
  formulas.SetInitZb("MA", 3);
  EXPECT_EQ(formulas.name(3), "KDJ");
}

TEST_F(IndicatorRuns, PanesCanFollowAnEditedListOfUsualFormulas) {
  PaneFormulas formulas(ChartKind::kline, engine, core.GetZbxxInfo());
  // The edited list fills the panes below the price pane in its order and is also stored as the
  // choice for BREED_SZSH.
  core.GetZbxxInfo().SetFxtFtCyZb("VOL,CCI,KDJ");
  formulas.DoAfterChangeZbParam(true);
  EXPECT_EQ((QStringList{formulas.name(0), formulas.name(1), formulas.name(2), formulas.name(4)}).join(','),
            "MA,VOL,CCI,KDJ");
  EXPECT_EQ(core.GetZbxxInfo().GetFxtFt2Zb_Def("BREED_SZSH"), "CCI");
}

// Asks for one record by the type's own data number and hands it back only if exactly one was
// written, so a refusal can be told from a record of zeros.
template <class Record>
std::optional<Record> factsFor(const SecurityFacts& facts, std::string_view code = "600000") {
  Record record;
  const int count = facts.answer({.code = code, .setcode = 1, .dataType = Record::type, .count = 1}, record.bytes());
  return count == 1 ? std::optional(record) : std::nullopt;
}

// The engine reads these records by byte offset, so the test does the same: a field that moved
// would fail here although its name was still right.
TEST_F(IndicatorRuns, FactsStandWhereTheEngineReadsThem) {
  SecurityFacts facts({.market = 1, .code = "600000", .volumeUnit = 100, .hours = core.hoursOf(1, "600000")});
  facts.setBaseQuote({.setcode = 1,
                      .gpcode = "600000",
                      .gpname = "*蓝豆电子",
                      .closeP = 10,
                      .nowP = 11,
                      .fztj = 12,
                      .volume = 3'000'000'000,
                      .buyP = {10.5f, 10.25f},
                      .sellV = {7},
                      .J_zgb = 300,
                      .ActiveCapital = 200,
                      .J_jly = 0.5f,
                      .J_jzc = 4});
  const auto finance = factsFor<formula::FinanceRecord>(facts).value();
  // The name takes nine bytes, one for the asterisk and two for each character, but the field has
  // eight. The last character is dropped whole and not cut in half.
  EXPECT_EQ(TClibStr(finance.text(0, 8)).ToUTF8(), "*蓝豆电");
  // Minutes since midnight: 9:30 to 11:30 and 13:00 to 15:00. The places of sessions that don't
  // exist repeat the last close.
  const int sessions[] = {570, 690, 780, 900, 900, 900, 900, 900};
  for (std::size_t i = 0; i < 8; ++i) EXPECT_EQ(finance.i16(15 + 2 * i), sessions[i]);
  EXPECT_EQ(finance.f32(49), 2e6f);
  EXPECT_EQ(std::tuple(finance.f32(121), finance.f32(165), finance.f32(193)), std::tuple(1.2e7f, 1.5e6f, 4.f))
      << "equity, profit, and equity per share";
  // The volume of three billion is more than a signed 32-bit field can hold, so it stops at the
  // largest value and doesn't turn negative.
  const auto book = factsFor<formula::FiveLevelRecord>(facts).value();
  EXPECT_EQ(std::tuple(book.f32(4), book.f32(20), book.f32(65), book.u32(121), book.i32(28)),
            std::tuple(10.f, 11.f, 10.25f, 7u, std::numeric_limits<int>::max()));
  EXPECT_TRUE(std::isnan(book.f32(69)) && std::isnan(finance.f32(89))) << "the third bid and all assets aren't known";
  EXPECT_EQ(factsFor<formula::QuoteRecord>(facts)->u32(91), 7u);
  // Price times shares in circulation: 11 * 2e6.
  EXPECT_EQ(factsFor<formula::ProfileRecord>(facts)->f32(147), 2.2e7f);
  // There is no ask price in this quote, so the bound comes from the best bid: 10.5 * 1.02 =
  // 10.71.
  EXPECT_EQ(factsFor<formula::PriceCageRecord>(facts)->f32(4), 10.71f);
  EXPECT_FALSE(factsFor<formula::FinanceRecord>(facts, "600001"));
  EXPECT_FALSE(factsFor<formula::ExtrasRecord>(facts));

  // The second bar has no share count of its own and falls back on the 200 of the quote, which
  // gives 2e6. The first keeps its 150, or 1.5e6.
  facts.setBarShares({{20240228, 150}, {20240229, 0}});
  // Room for three rows of three numbers. Two bars are known, so two rows are written and the last
  // stays at zero.
  std::array<float, 9> capital{};
  EXPECT_EQ(facts.answer({.code = "600000", .setcode = 1, .dataType = formula::data::capital, .count = 3},
                         std::as_writable_bytes(std::span(capital))),
            2);
  EXPECT_EQ(capital, (std::array<float, 9>{0, 3e6f, 1.5e6f, 0, 3e6f, 2e6f}));
}

}  // namespace
