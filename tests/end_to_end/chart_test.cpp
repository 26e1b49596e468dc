// From the market's bars to the figures in the legends of the stock page's K-line chart.
#include <numeric>

#include "support/program_fixture.h"
#include "ui/charts/kline/kline_host.h"
#include "ui/charts/parts/period_tabs.h"

using market::Fault;

namespace {

// Each test starts with the K-line chart of 600000 on screen and its bars loaded. The helpers look
// the chart up anew at each call, so they follow it when the page changes.
struct LiveKlines : testing::Test, ProgramFixture {
  // 46860 seconds, which is 13:01 counted from midnight.
  LiveKlines() : ProgramFixture({.at = 13 * 3600 + 60}) {}

  void SetUp() override {
    ASSERT_TRUE(start());
    application->SWitchGg("600000", 1, "");
    settle();
    press(Qt::Key_F5);
    // The chart is tested for first, because hasBars dereferences it.
    ASSERT_TRUE(reaches([&] { return shown<EVyrFxtView>() && hasBars(); }));
  }

  static EVyrFxtView& chart() { return *shown<EVyrFxtView>(); }
  static const KlineState& state() { return chart().state(); }
  static const Analyse_Unit& lastBar() { return state().series.bars().back(); }
  // Bars alone are not enough: the tests also read labels, which have to be there.
  static bool hasBars() { return !state().series.empty() && !chart().labels().empty(); }

  static QStringList legend(int pane) {
    settle();
    QStringList texts;
    for (const ChartLabel& label : chart().legend(pane))
      if (!label.text.trimmed().isEmpty()) texts << label.text.trimmed();
    return texts;
  }
  // Takes what follows the last space: "MA5 : 16.02" gives 16.02. Text without a number there
  // gives 0.
  static double figureOf(const QString& text) { return text.section(u' ', -1).toDouble(); }

  static bool clickPeriod(const QString& title) {
    for (EFxtSegment* tabs : allShown<EFxtSegment>())
      for (int tab = 0; tab < tabs->GetSegNum(); ++tab)
        if (tabs->GetTitle(tab) == title) {
          tabs->SelSegment3(tab);  // scrolls it into view on a narrow screen
          QTest::mouseClick(tabs, Qt::LeftButton, {}, tabs->tabFrame(tab).center().toPoint());
          return true;
        }
    return false;
  }
};

// Needs at least `count` bars, as last() has no meaning beyond the span. The sum is a double, so
// that adding many floats loses nothing that matters.
double meanOfLast(std::span<const Analyse_Unit> bars, size_t count, float Analyse_Unit::*value) {
  double sum = 0;
  for (const Analyse_Unit& bar : bars.last(count)) sum += bar.*value;
  return sum / double(count);
}

}  // namespace

TEST_F(LiveKlines, LegendsShowWhatTheBarsGive) {
  chart().window()->resize(1366, 768);  // the screen of the tests is too narrow for four averages beside the labels
  settle();
  // A copy, because legend() lets events run and the live series may change meanwhile.
  const std::vector<Analyse_Unit> held(state().series.bars().begin(), state().series.bars().end());
  EXPECT_EQ(state().window.count, 80);
  EXPECT_EQ(held.back().date, 2026'03'02);
  EXPECT_EQ(held.back().closep, state().quote->nowP);

  const QStringList averages = legend(0);
  ASSERT_EQ(averages.size(), 4);
  for (int line = 0; const size_t days : {5, 10, 20, 60}) {
    EXPECT_TRUE(averages[line].startsWith(QString("MA%1 : ").arg(days)));
    // A figure rounded to two decimals is off by up to 0.005; the rest is slack for floats.
    EXPECT_NEAR(figureOf(averages[line++]), meanOfLast(held, days, &Analyse_Unit::closep), 0.0051);
  }

  const QStringList volumes = legend(1);
  ASSERT_EQ(volumes.size(), 4);
  ASSERT_TRUE(std::ranges::count(chart().labels(), QString("X10"), &ChartLabel::text));
  // The legend gives volume in hundreds and whole numbers: 123456 would read 1235 for 1234.56,
  // within 0.51.
  EXPECT_NEAR(figureOf(volumes[1]), held.back().volumn / 100, 0.51);
  EXPECT_NEAR(figureOf(volumes[2]), meanOfLast(held, 5, &Analyse_Unit::volumn) / 100, 0.51);

  // Both averages start from the first close, and the signal from 0. The weight is 2 / (n + 1), so
  // 12, 26 and 9 give 2/13, 2/27 and 2/10. What an average holds depends on where it began, so the
  // loop must run over all held bars, and the signal must follow the two averages of the same bar.
  double fast = held[0].closep, slow = fast, signal = 0;
  for (const Analyse_Unit& bar : held) {
    fast += (bar.closep - fast) * 2 / 13;
    slow += (bar.closep - slow) * 2 / 27;
    signal += (fast - slow - signal) * 2 / 10;
  }
  const QStringList macd = legend(2);
  ASSERT_EQ(macd.size(), 4);
  EXPECT_EQ(macd[0], "MACD(12,26,9)");
  EXPECT_NEAR(figureOf(macd[1]), fast - slow, 0.0051);
  EXPECT_NEAR(figureOf(macd[2]), signal, 0.0051);
  EXPECT_NEAR(figureOf(macd[3]), 2 * (fast - slow - signal), 0.0051);
}

TEST_F(LiveKlines, EveryPeriodHasItsOwnBarsAndFollowsThePrice) {
  const std::pair<QString, BarPeriod> periods[] = {{"1分钟", BarPeriod::minute},     {"5分钟", BarPeriod::minutes5},
                                                   {"15分钟", BarPeriod::minutes15}, {"30分钟", BarPeriod::minutes30},
                                                   {"60分钟", BarPeriod::minutes60}, {"日线", BarPeriod::day},
                                                   {"周线", BarPeriod::week},        {"月线", BarPeriod::month},
                                                   {"季线", BarPeriod::quarter},     {"年线", BarPeriod::year}};
  // Later than any real date, so the first period passes the comparison.
  int firstDate = 9999'99'99;
  for (const auto& [title, unit] : periods) {
    SCOPED_TRACE(title.toStdString());
    ASSERT_TRUE(clickPeriod(title));
    ASSERT_TRUE(reaches([&] { return state().period.unit == unit && hasBars(); }));
    const int date = state().series[state().window.first].date;
    if (unit != BarPeriod::year) EXPECT_LT(date, firstDate) << "longer bars reach further back";
    firstDate = date;

    const auto volume = state().quote->volume;
    // Time moves on and the chart is told to refresh. Waiting for a larger volume makes sure that
    // the last bar is compared with the new quote and not with the one before.
    market.advance(std::chrono::seconds(40));
    shown<VyrFxtView>()->OnRefFxt();
    ASSERT_TRUE(reaches([&] { return state().quote->volume > volume; }));
    EXPECT_EQ(lastBar().closep, state().quote->nowP);
    EXPECT_EQ(state().window.end(), state().series.size());
  }

  shown<VyrFxtView>()->SwitchFxt(int(BarPeriod::severalSeconds), 15);
  ASSERT_TRUE(reaches(hasBars));
  EXPECT_EQ(lastBar().closep, state().quote->nowP);
  // The remainder allows for a gap: bars 30 apart pass as well as bars 15 apart, but 20 would
  // fail.
  EXPECT_EQ((lastBar().time - state().series[state().series.size() - 2].time) % 15, 0);
}

TEST_F(LiveKlines, ScrollsBackToTheFirstBarAndStaysThere) {
  // The scroll is repeated at each poll, as reaching the first bar held so far need not be the end
  // while older ones are still to come.
  ASSERT_TRUE(reaches([&] {
    chart().scrollTo(0);
    return state().series.isComplete();
  }));
  EXPECT_EQ(state().series.size(), 2501);
  // Looks for a bar whose date is not before the next one's. Finding none means that the pages
  // were joined without overlap or disorder.
  EXPECT_EQ(std::ranges::adjacent_find(state().series.bars(), std::greater_equal(), &Analyse_Unit::date),
            state().series.bars().end());

  const float volume = lastBar().volumn;
  market.advance(std::chrono::seconds(60));
  ASSERT_TRUE(reaches([&] { return lastBar().volumn > volume; }));
  // The price moved today's bar without adding one, and the window stayed at the oldest bar
  // instead of jumping to the newest.
  EXPECT_EQ(std::pair(state().window.first, state().series.size()), std::pair(0, 2501));
  const auto isOlderPage = [](const market::Seen& seen) {
    return marketdata::read<marketdata::BarsRequest>(seen.body).value().skip > 0;
  };
  // Only requests that skip bars ask for older pages. Exactly four shows that the repeated
  // scrolling didn't ask again for the same page.
  EXPECT_EQ(std::ranges::count_if(market.seen({.function = 4654}), isOlderPage), 4);
}

TEST_F(LiveKlines, NothingOfTheSecurityBeforeStays) {
  const struct {
    QString code;
    int market, decimals;
  } securities[] = {{"001205", 0, 2}, {"600005", 1, 2},  {"510050", 1, 3},
                    {"830799", 2, 2}, {"SR2609", 28, 0}, {"999999", 1, 2}};
  // Holds back the answers with bars, so that those for 000001 are still due when the next
  // security is chosen.
  market.fault({.function = 4654}, {.kind = Fault::delay, .number = 50});
  for (const auto& security : securities) {
    application->SWitchGg("000001", 0, "");  // its answer is still under way
    application->SWitchGg(security.code, security.market, "");
    ASSERT_TRUE(reaches([&] { return state().security.code == security.code && hasBars(); }));
    settle();
    const EVyrSinHqInfo& quote = *state().quote;
    EXPECT_EQ(state().decimals(), security.decimals);
    EXPECT_EQ(lastBar().closep, quote.nowP > 0 ? quote.nowP : quote.closeP) << security.code.toStdString();
    // Works both ways: 001205 must have a single bar, and the others must not.
    EXPECT_EQ(state().series.size() == 1, security.code == "001205");
    // A scale left over from another security would not enclose this bar.
    EXPECT_TRUE(state().scale.range.min < lastBar().lowp && lastBar().highp < state().scale.range.max);
  }
}

TEST_F(LiveKlines, KeysZoomStepTheCrossHairAndOpenItsDay) {
  QTest::mouseClick(&chart(), Qt::LeftButton, {}, {200, 100});
  press(Qt::Key_Down);
  ASSERT_TRUE(reaches([&] { return !chart().scroller().isRunning(); }));
  // Down doubles the 80 bars of the start and leaves the cross hair hidden.
  EXPECT_EQ(std::pair(state().window.count, state().cross.shown), std::pair(160, false));

  // The first Left puts the cross hair on the newest bar, 2 March; the second steps over the
  // weekend to 27 February, the day that Return opens.
  press(Qt::Key_Left), press(Qt::Key_Left), press(Qt::Key_Return);
  const QWidget& history = VyrWindowController::sharedInstance().myWindow();
  EXPECT_TRUE(history.isVisible());
  EXPECT_EQ(history.windowTitle(), "蓝豆电子 600000   历史走势图(2026年2月27日)");
  press(Qt::Key_Escape);
  // One Escape has to close the window and take the cross hair away.
  EXPECT_TRUE(reaches([&] { return !history.isVisible() && !state().cross.shown; }));
}
