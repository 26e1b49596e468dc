// Own trades, the cost line, signals and ex-rights marks.
#include <gtest/gtest.h>

#include <QStandardItemModel>

#include "kline/bar_fixtures.h"
#include "platform/base/notifications.h"
#include "support/fakes/fake_login.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "trading/login_notices.h"
#include "trend_samples.h"
#include "ui/charts/indicators/label_placement.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/widgets/windows/window_host.h"

namespace {

// The helpers settle after what they set off, so a test can read the chart's marks straight after
// calling them.
struct Marks : testing::Test, ScreenFixture {
  // Each fill: date, time, flag, business, price; 100 shares of 600000.
  void tell(FakeLogin& account, const QString& cost, QList<QStringList> fills) {
    // Settling first lets the two requests go out before they are counted. A failing ASSERT leaves
    // just this helper, so the calling test still runs on.
    settle();
    ASSERT_EQ(account.centre.unanswered(), 2);
    EXPECT_EQ(account.centre.last().functionNo, 1108);
    // The second row has the same code but a 0 in field 125 and a cost of 1.00. A chart that
    // matched on the code alone could take its cost line from there.
    account.centre.answer({140, 125, 200, 202}, {{"600000", "1", "100", cost}, {"600000", "0", "100", "1.00"}});
    // The three cells belong to fields 140, 125 and 152, which end the field list below, so their
    // order is tied to that list. The rows were passed by value, so the caller's own stay as they
    // were.
    for (QStringList& fill : fills)
      fill << "600000"
           << "1"
           << "100";
    account.centre.answer({142, 143, 130, 131, 153, 140, 125, 152}, fills);
    settle();
  }
  void showTrend(EVyrZstView& chart) {
    chart.setMode({.form = TrendForm::stockPage, .onStockPage = true});
    chart.ReInitInfo("600000", "测试股份", 1);
    chart.showMinute(wholeTrendDay());
    showAndSettle(chart);
  }
  void showBars(EVyrFxtView& chart, const std::vector<Analyse_Unit>& bars, const QString& code = "600000") {
    chart.setMode(withForm(chart.state().mode, KlineForm::stockPage));
    chart.ReInitInfo(code, 1);
    chart.showAnalyse(bars, {.gpname = "测试股份"});
    showAndSettle(chart);
  }

  const ColourInfo& theme = core.GetColorInfo();
};

// Seven fills make four marks. 09:25 falls on minute 0, before trading starts, and 10:00:30 on
// minute 30. The buy and the sale within 10:30 share one mark at minute 60 in the T colour. 14:00
// is minute 180, as the lunch break takes no room: 120 minutes before it and 60 after. The fill
// with flag 5 and the one of the day before give none.
TEST_F(Marks, TheTrendShowsTheActiveAccountsTradesAndCostUnlessLocked) {
  FakeLogin account(fake, trading, "10001");
  EVyrZstView chart({0, 0, 800, 600}, true);
  showTrend(chart);
  tell(account, "10.50",
       {{"20240305", "09:25:00", "0", "买入", "10.00"},
        {"20240305", "10:00:30", "69", "融资买入", "10.10"},
        {"20240305", "103000", "0", "买入", "10.40"},
        {"20240305", "103059", "1", "卖出", "10.60"},
        {"20240305", "14:00:00", "1", "卖出", "10.90"},
        {"20240305", "14:10:00", "5", "配股", "10.00"},
        {"20240304", "14:30:00", "0", "买入", "10.00"}});
  // This refers to the chart's own list, so the checks further down see it change as the account
  // is locked, replaced and logged out.
  const std::vector<ChartMark>& icons = chart.marks().icons;
  ASSERT_EQ(icons.size(), 4);
  const std::tuple<int, QColor, bool> wanted[] = {{0, theme.GGKEX_BColor, false},
                                                  {30, theme.GGKEX_BColor, true},
                                                  {60, theme.GGKEX_TColor, true},
                                                  {180, theme.GGKEX_SColor, false}};
  // The pointer walks the marks in step with the table, which is why the size is asserted first.
  // Heights grow downwards, so a frame whose top is greater than the dot's y lies below it.
  for (const ChartMark* icon = icons.data(); const auto& [minute, colour, isBelow] : wanted) {
    EXPECT_EQ(icon->dot->x(), chart.paneGeometry().xOfMinute(minute));
    EXPECT_EQ(icon->colour, colour) << minute;
    EXPECT_EQ(icon->frame.top() > icon->dot->y(), isBelow) << minute;
    ++icon;
  }
  // The line is kept as a height on the screen; turning that back into a price loses a little,
  // hence the tolerance.
  EXPECT_NEAR(chart.scales().priceAt(chart.marks().costLine.value().y1()), 10.5, 1e-3);
  EXPECT_EQ(account.centre.count(), 2) << "a redraw doesn't ask again";

  trading.LockTrade();
  settle();
  EXPECT_TRUE(icons.empty() && !chart.marks().costLine);
  // The notice makes the chart ask anew: the tell() for the first account further down again finds
  // two unanswered requests.
  NotificationCenter::shared().post(notice::kTradeUnlocked);
  settle();
  FakeLogin other(fake, trading, "20001", HostType::credit);
  NotificationCenter::shared().post(notice::kTradeLoggedIn);
  // The credit login is now the active one. Its single sale gives the one mark, and its cost of
  // 12.00 lies outside the scale. The first account's later answer, with a cost of 10.50 that
  // would fit, must not bring a line back.
  tell(other, "12.00", {{"20240305", "14:00:00", "1", "卖出", "10.90"}});
  tell(account, "10.50", {});
  EXPECT_EQ(other.centre.request(0).functionNo, 1114);
  EXPECT_EQ(icons.size(), 1);
  EXPECT_FALSE(chart.marks().costLine) << "it lies above the scale";

  trading.QuitAllClient();
  NotificationCenter::shared().post(notice::kTradeLoggedOut);
  settle();
  EXPECT_TRUE(icons.empty());
}

// Sixty icons of 16 pixels belong to points that span about 194 pixels, where some twelve fit side
// by side. The placer therefore has to move icons away from their points, yet may neither leave
// the pane nor cover the line. Icons may touch, since QRectF counts shared edges as no
// intersection.
TEST(LabelPlacer, KeepsIconsApartAndInsideThePaneAsLongAsThereIsRoom) {
  const QRectF pane(5, 19, 790, 345);
  std::vector<QPointF> line;
  for (int minute = 0; minute < 240; ++minute) line.emplace_back(6 + minute * 3.29, 200 - minute / 2);
  LabelPlacer placer(pane, line);
  std::vector<QRectF> icons;
  for (int minute = 0; minute < 60; ++minute) {
    const QRectF icon = placer.place(line[std::size_t(minute)], {16, 16}, minute % 3 == 0);
    EXPECT_TRUE(pane.contains(icon)) << minute;
    EXPECT_FALSE(std::ranges::any_of(icons, [&](const QRectF& other) { return other.intersects(icon); })) << minute;
    EXPECT_FALSE(std::ranges::any_of(line, [&](const QPointF& point) { return icon.contains(point); })) << minute;
    icons.push_back(icon);
  }
  // With 11 pixels on either side of the point, a 16 pixel icon fits on neither. It then covers
  // the point: centred at 50 - 8 = 42, and from 4 to 20 in a pane that ends at 22.
  EXPECT_EQ(LabelPlacer({0, 0, 100, 22}, {{50, 11}}).place({50, 11}, {16, 16}, true), QRectF(42, 4, 16, 16));
}

// One mark to a bar, by rank: bar 20 has an ex-rights mark alone, bar 30 an ex-rights mark and a
// signal, and bar 40 a signal and a sale. Three icons remain, with the sale shown on bar 40.
TEST_F(Marks, ABarHasItsTradesOrASignalAndASignalDisplacesTheExRightsMark) {
  FakeLogin account(fake, trading, "10001");
  std::vector<Analyse_Unit> bars = dayBars(950, 1000);
  // A settlement of -1 is what gives a bar its ex-rights mark here.
  bars[20].fSettle = bars[30].fSettle = -1;
  EVyrFxtView chart({0, 0, 692, 600}, true);
  showBars(chart, bars);
  chart.setSignals({.buys = {bars[30].date, bars[40].date}});
  // The cost is a close from among the bars, so that the line falls within the scale.
  tell(account, QString::number(bars[25].closep), {{QString::number(bars[40].date), "10:00:00", "1", "卖出", "1.00"}});
  const std::vector<ChartMark>& icons = chart.marks().icons;
  ASSERT_EQ(icons.size(), 3);
  EXPECT_EQ(icons[2].colour, theme.GGKEX_SColor);
  EXPECT_GT(icons[2].frame.top(), chart.state().scale.yOf(bars[40].closep));
  EXPECT_TRUE(chart.marks().costLine);

  // A copy is needed, as the mark's own frame grows when it is selected. The first click makes it
  // 1.3 times as wide, the second restores it.
  const QRectF signal = icons[1].frame;
  for (const double factor : {1.3, 1.0}) {
    QTest::mouseClick(&chart, Qt::LeftButton, {}, signal.center().toPoint());
    settle();
    EXPECT_DOUBLE_EQ(icons[1].frame.width(), signal.width() * factor);
  }
  // Centring on a date selects its mark as a click does. The marks are indexed anew, so that of
  // bar 30 has moved from place 1 to place 0.
  chart.CenterDate(bars[30].date);
  settle();
  EXPECT_DOUBLE_EQ(icons[0].frame.width(), (chart.state().axis.pitch - 1) * 1.3) << "it is the selected one";
}

TEST_F(Marks, AnExRightsMarkListsTheDividendsOfItsOwnSecurity) {
  using marketdata::CapitalChange;
  std::vector<Analyse_Unit> bars = dayBars(950, 1000);
  bars[20].fSettle = -1;
  EVyrFxtView chart({0, 0, 692, 600}, true);
  // Clicks the first mark and returns the rows of the table that opens in the shared window. The
  // lambda returns a reference, so a fatal ASSERT can't be used in it; the exception fails the
  // test instead.
  const auto open = [&](const QString& code) -> const QStandardItemModel& {
    showBars(chart, bars, code);
    QTest::mouseClick(&chart, Qt::LeftButton, {}, chart.marks().icons.at(0).frame.center().toPoint());
    settle();
    for (QWidget* child : VyrWindowController::sharedInstance().myWindow().findChildren<QWidget*>())
      if (auto* table = dynamic_cast<EVyrCqcxView*>(child)) return table->rows();
    throw std::logic_error("no table");
  };
  // The table opens before its data is there, and the answer fills the same model.
  const QStandardItemModel& rows = open("600000");
  answer(marketdata::CapitalChangesAnswer{.security = {1, "600000"},
                                          .changes = {{20100601, CapitalChange::dividend, 1.5f, 4, 3, 2},
                                                      {20110601, CapitalChange::capital, 9},
                                                      {bars[20].date, CapitalChange::dividend, 0.8f}}});
  QStringList cells;
  for (int cell = 0; cell < 5 * rows.rowCount(); ++cell) cells << rows.item(cell / 5, cell % 5)->text();
  // The newest dividend comes first, the capital change is left out and a zero shows as an empty
  // cell. The values 1.5, 4, 3, 2 appear as 3.00, 1.50, 2.00, 4.00, so the columns don't follow
  // the order of the record.
  EXPECT_EQ(cells.join(u'|'), QString::number(bars[20].date) + "||0.80|||20100601|3.00|1.50|2.00|4.00");
  EXPECT_EQ(rows.item(0)->foreground().color(), theme.GGCQCZ_TxtColor2);
  EXPECT_EQ(rows.item(1)->foreground().color(), theme.GGCQCZ_TxtColor);
  // A click that hits a mark must not bring up the crosshair as well.
  EXPECT_FALSE(chart.state().cross.shown);

  // Opening the same security again uses the answer already there, so the number of requests stays
  // at one.
  EXPECT_EQ(open("600000").rowCount(), 2);
  EXPECT_EQ(requests<marketdata::CapitalChangesRequest>().size(), 1);
  // Changing the security closes the window. The next table starts empty, not with the rows of
  // 600000, until its own answer comes.
  chart.ReInitInfo("600001", 1);
  EXPECT_FALSE(VyrWindowController::sharedInstance().myWindow().isVisible());
  EXPECT_EQ(open("600001").rowCount(), 0);
  EXPECT_EQ(lastRequest<marketdata::CapitalChangesRequest>().value().security.code, "600001");

  const marketdata::CapitalChangesAnswer two{
      .security = {1, "600001"},
      .changes = {{20100601, CapitalChange::dividend, 1}, {20110601, CapitalChange::dividend, 2}}};
  // Cut at 90 bytes, the answer still holds its first change whole but not the second. The full
  // answer then replaces that row: two rows, not three.
  quotes.answer(marketdata::write(two)->substr(0, 90));
  EXPECT_EQ(open("600001").rowCount(), 1) << "what is whole of an answer that was cut short";
  answer(two);
  EXPECT_EQ(open("600001").rowCount(), 2);
}

}  // namespace
