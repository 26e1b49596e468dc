/*
 * Puts a chart host into a test window, feeds it answers as a quote server would, and checks what
 * it then shows and what it asks for. A test usually opens a form with one security, hands over
 * answers one after another, and reads labels, single pixels or the chart's state. Recorded
 * requests add up over a whole test, so an expected count covers everything since the opening.
 * Answers meet requests in the order they are given, so one that comes late or names another
 * security must leave the chart unchanged.
 */
#include "ui/charts/intraday/trend_host.h"
#include "ui/shell/shell_notices.h"

#include <gmock/gmock.h>

#include <QImage>

#include "marketdata/after_hours_trades.h"
#include "marketdata/order_book.h"
#include "support/screen_fixture.h"
#include "trend_samples.h"
#include "ui/charts/intraday/after_hours_chart.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/intraday/trend_page.h"
#include "ui/widgets/windows/window_host.h"

namespace {

using marketdata::CallAuctionAnswer;
using marketdata::CallAuctionRequest;
using marketdata::TrendDayRequest;
using marketdata::TrendDaysRequest;

// Leaves out empty labels and keeps the others in order, so one string comparison checks both the
// texts and their sequence.
std::string joinedTextsOf(const ChartLabels& labels) {
  QStringList texts;
  for (const ChartLabel& label : labels)
    if (!label.text.isEmpty()) texts << label.text;
  return texts.join(u'|').toStdString();
}

// The comparison adds 0 or 1, and returning false lets the chart go on to handle the event itself.
struct TrendPaintCounter : QObject {
  int paints = 0;
  bool eventFilter(QObject*, QEvent* event) override {
    paints += event->type() == QEvent::Paint;
    return false;
  }
};

struct TrendHost : testing::Test, ScreenFixture {
  // Long intervals keep timed refreshes out of the request counts; the tests call OnRefZst or
  // OnTime instead.
  TrendHost() { settings.nGGReflushTime = settings.nHQReflushTime = 3600; }

  // The auction switch and the form are set before the security is given and the host shown,
  // because the first requests depend on both: a past day asks for nothing yet, and an auction is
  // asked for before the minutes.
  void open(TrendForm form, bool withAuction = false, const SecurityInfo& security = {"600000", 1, "测试股份"}) {
    settings.bJhjj_gnflag_vert = withAuction;
    host.SetZstMode(form);
    host.InitWithGGInfos(security);
    showAndSettle(host);
  }
  void click(const QString& text) {
    const auto label = std::ranges::find(chart.labels(), text, &ChartLabel::text);
    // A missing label ends only this helper, since ASSERT returns from the function it stands in;
    // the calling test goes on.
    ASSERT_NE(label, chart.labels().end());
    QTest::mouseMove(&chart, label->frame.center().toPoint());
    EXPECT_EQ(chart.cursor().shape(), Qt::PointingHandCursor);
    QTest::mouseClick(&chart, Qt::LeftButton, {}, label->frame.center().toPoint());
    settle();
  }
  // Whether the colour is painted at the point or right beside it.
  bool isPainted(const QColor& colour, int x, int y) {
    // Three by three pixels forgive a line that lands one pixel off. On a dense screen the image
    // is larger, so the loop below takes its bounds from the image.
    const QImage image = chart.grab({x - 1, y - 1, 3, 3}).toImage();
    // Distance in RGB space. A pixel counts when it is nearer than 0.45 of the way from the colour
    // to the background, so an antialiased blend with 60% of the colour (0.4 away) matches and one
    // with 50% doesn't.
    const auto distanceOf = [&](const QColor& other) {
      return std::hypot(other.red() - colour.red(), other.green() - colour.green(), other.blue() - colour.blue());
    };
    for (int pixel = 0; pixel < image.width() * image.height(); ++pixel)
      if (distanceOf(image.pixelColor(pixel % image.width(), pixel / image.width())) <
          0.45 * distanceOf(colours.HQ_BACKCOLOR))
        return true;
    return false;
  }

  const ChartColours& colours = core.GetFxtColorData().colorcfg();
  VyrZstView host{{0, 0, 800, 600}, true};
  // Must stay below host, because members are initialised in the order of their declaration and
  // this one calls into it.
  EVyrZstView& chart = host.chart();
};

TEST_F(TrendHost, TheStockPageShowsScalesAndIndicators) {
  open(TrendForm::stockPage);
  answer(wholeTrendDay());
  // Times come first, then prices with their change against the previous close of 10: 11.00 is (11
  // - 10) / 10 = 10%. The quarter lines at 10.50 and 9.50 follow the top, middle and bottom.
  EXPECT_EQ(joinedTextsOf(chart.labels()),
            "09:30|10:30|11:30|14:00|15:00|11.00|10.00%|10.00|0.00%|9.00|-10.00%|10.50|5.00%|9.50|-5.00%");
  ASSERT_TRUE(chart.panes().output(1) && chart.panes().output(2));
  EXPECT_EQ(chart.panes().output(1)->name, "VOL");
  EXPECT_EQ(chart.panes().output(2)->name, "MACD");
}

TEST_F(TrendHost, TheSmallFormPaintsItsOwnVolumeAndRunsNoFormula) {
  host.resize(360, 213);
  open(TrendForm::small, true);
  answer(wholeTrendDay());
  EXPECT_TRUE(isPainted(colours.HQ_NOWLINECOLOR, 92, 43));
  EXPECT_TRUE(isPainted(colours.HQ_NOWLINECOLOR, 180, 6));
  EXPECT_TRUE(isPainted(colours.HQ_JUNXIANCOLOR, 100, 81));
  EXPECT_TRUE(isPainted(colours.HQ_KPCOLOR, 100, 168));
  // Together with the line above this pins the height of the volume bar: its colour is found
  // around y = 168 but no longer around 163.
  EXPECT_FALSE(isPainted(colours.HQ_KPCOLOR, 100, 163));
  EXPECT_TRUE(isPainted(colours.HQ_KNCOLOR2, 300, 168));
  EXPECT_THAT(joinedTextsOf(chart.labels()), testing::EndsWith("|220"));
  EXPECT_FALSE(chart.panes().output(1));
}

TEST_F(TrendHost, PaintsOnceForAnAnswerAndThenRests) {
  host.resize(801, 600);
  open(TrendForm::stockPage);
  TrendPaintCounter counter;
  // Installed after the opening, so the first paints don't count. The counter is destroyed before
  // the host, and Qt then drops the filter by itself.
  chart.installEventFilter(&counter);
  answer(wholeTrendDay());
  // Gives a paint that schedules another one the time to show itself as a second count.
  settle();
  EXPECT_EQ(counter.paints, 1);
}

TEST_F(TrendHost, AsksForTheAuctionFirstAndAgainWhenItIsSwitchedOn) {
  open(TrendForm::stockPage, true);
  EXPECT_TRUE(requests<TrendDayRequest>().empty());
  // The seconds count from midnight: 33300 is 09:15:00 and 33899 is 09:24:59, the first and last
  // second of the auction. With the last one there the auction is complete, and a refresh asks
  // only for the minutes.
  answer(CallAuctionAnswer{.security = {1, "600000"}, .points = {{33300, 10.5f, 100, 50}, {33899, 10.5f, 200, -20}}});
  answer(wholeTrendDay());
  EXPECT_TRUE(isPainted(colours.HQ_NOWLINECOLOR, 60, 105));
  host.OnRefZst();
  answer(wholeTrendDay());
  EXPECT_EQ(requests<CallAuctionRequest>().size(), 1);

  click("竞价");
  EXPECT_EQ(chart.paneGeometry().auctionWidth, 0);
  EXPECT_FALSE(CustomSetting().bJhjj_showflag) << "on disk, too";
  EXPECT_EQ(requests<CallAuctionRequest>().size(), 1);
  click("竞价");
  // 98.75 is an eighth of the 790 pixels between the margins at 5 and 795.
  EXPECT_EQ(chart.paneGeometry().auctionWidth, 98.75);
  EXPECT_EQ(requests<CallAuctionRequest>().size(), 2);

  answer(CallAuctionAnswer{});
  // Even an empty auction answer releases the waiting request for minutes. That is the third: one
  // after the first auction, one from the refresh, one now.
  EXPECT_EQ(requests<TrendDayRequest>().size(), 3);
}

TEST_F(TrendHost, AsksAgainForAnAuctionThatWasCutShort) {
  open(TrendForm::stockPage, true);
  const CallAuctionAnswer whole{.security = {1, "600000"}, .points = {{33300, 10.5f, 100, 50}, {33899, 10.5f, 200, 0}}};
  // Only the first 60 characters arrive, so the auction can't be complete and the next refresh
  // must ask for it again, while the minutes are still asked for in between.
  quotes.answer(marketdata::write(whole)->substr(0, 60));
  settle();
  answer(wholeTrendDay());
  host.OnRefZst();
  EXPECT_EQ(requests<CallAuctionRequest>().size(), 2);
}

TEST_F(TrendHost, AsksForTheWholeDayOfBondsWhichIsLonger) {
  settings.m_bzqhg_plustime = true;
  // All three codes are asked with the longer day switched on, so the false case shows that the
  // code decides as well as the setting.
  for (const auto& [code, isLonger] : {std::pair("101901", true), {"131810", true}, {"123001", false}}) {
    open(TrendForm::stockPage, false, {QLatin1String(code), 0});
    EXPECT_EQ(lastRequest<TrendDayRequest>()->untilHalfPastThree, isLonger) << code;
  }
}

TEST_F(TrendHost, AsksThreeTimesForAnAuctionThatFails) {
  open(TrendForm::stockPage, true);
  for (int round = 0; round < 3; ++round) {
    quotes.answer("no record");
    settle();
    answer(wholeTrendDay());
    host.OnRefZst();
  }
  // Each of the three rounds uses up one auction request and then asks for minutes. The refresh of
  // the last round skips the auction and goes straight to the minutes, which makes three and four.
  EXPECT_EQ(requests<CallAuctionRequest>().size(), 3);
  EXPECT_EQ(requests<TrendDayRequest>().size(), 4);

  NotificationCenter::shared().post(notice::kQuotesConnected);
  answer(wholeTrendDay());
  host.OnRefZst();
  EXPECT_EQ(requests<CallAuctionRequest>().size(), 4) << "and again on a new connection";
}

TEST_F(TrendHost, NothingOfAnotherSecurityOrOtherDaysIsShown) {
  open(TrendForm::stockPage);
  answer(wholeTrendDay());
  host.OnRefZst();
  host.InitWithGGInfos({"600001", 1, "其它股份"});
  answer(wholeTrendDay());  // late
  answer(wholeTrendDay());  // names the wrong security
  // Only the time axis is left: it needs the trading hours but no prices. The indicator likewise
  // keeps its name and parameters without values.
  EXPECT_EQ(joinedTextsOf(chart.labels()), "09:30|10:30|11:30|14:00|15:00");
  EXPECT_TRUE(chart.state().series.minutes.empty());
  EXPECT_EQ(joinedTextsOf(chart.legend(2)), "MACD(12,26,9)");

  host.InitWithGGInfos({"600000", 1, "测试股份"});
  host.SwitchZst_day(3);
  EXPECT_EQ(lastRequest<TrendDaysRequest>().value().days, 3);
  // Answers the one-day request made before the switch, so its minutes don't belong to the three
  // days now wanted.
  answer(wholeTrendDay());
  EXPECT_TRUE(chart.state().series.minutes.empty());
  answer(trendDaysOf(3, 10));
  EXPECT_THAT(joinedTextsOf(chart.labels()), testing::StartsWith("03-06|03-07|03-08|8.04|"));
  const std::string whole = joinedTextsOf(chart.labels());
  host.OnRefZst();
  // Cut after 71 + 350 = 421 characters. A refresh that brings less than was asked for must not
  // replace the complete picture.
  quotes.answer(marketdata::write(trendDaysOf(3, 20))->substr(0, 71 + 25 * 14));  // the older days are lost
  settle();
  EXPECT_EQ(joinedTextsOf(chart.labels()), whole);
  host.SwitchZst_day(7);
  // Seven days is not a choice the chart takes, and it falls back to a single day.
  EXPECT_EQ(chart.mode().days, 1);
}

TEST_F(TrendHost, AsksOnlyWhileItIsShownAndOneRequestAtATime) {
  open(TrendForm::small);
  // The request from the opening is still unanswered, so the timer must not add another.
  host.life().OnTime();
  EXPECT_EQ(requests<TrendDayRequest>().size(), 1);
  answer(wholeTrendDay());
  host.hide();
  host.life().OnTime();
  host.OnRefZst();
  EXPECT_EQ(requests<TrendDayRequest>().size(), 1);
  host.show();
  // Showing the host asks at once, without waiting for the timer.
  EXPECT_EQ(requests<TrendDayRequest>().size(), 2);
}

TEST_F(TrendHost, LooksUpAMissingMarketBeforeItAsksForMinutes) {
  open(TrendForm::small, false, {"600000", -1});
  EXPECT_TRUE(requests<TrendDayRequest>().empty());
  answer(marketdata::OrderBookAnswer{.security = {1, "600000"}, .name = "测试股份", .quote = marketdata::Quote{}});
  EXPECT_EQ(lastRequest<TrendDayRequest>().value().security.market, 1);
  EXPECT_EQ(chart.state().security.name, "测试股份");
}

TEST_F(TrendHost, AClickTakesItsOverlayAway) {
  open(TrendForm::stockPage);
  // Spread over the whole host, the overlay is what childAt finds in the middle until the click
  // removes it.
  host.overlay().setFrame(host.bounds());
  settle();
  ASSERT_EQ(host.childAt(400, 300), &host.overlay());
  QTest::mouseClick(&host.overlay(), Qt::LeftButton);
  EXPECT_NE(host.childAt(400, 300), &host.overlay());
}

TEST_F(TrendHost, APastDayFollowsItsDate) {
  open(TrendForm::pastDay, true);
  EXPECT_TRUE(requests<TrendDayRequest>().empty() && requests<CallAuctionRequest>().empty());
  for (const int date : {20240301, 20240304}) {
    host.SetHisDate(date);
    host.callfunc({{"MSGTYPE", "REFHQ"}});
    EXPECT_EQ(lastRequest<TrendDayRequest>().value().date, date);
  }
  // Two requests are under way, and this answers the one for the first date, which is no longer
  // wanted.
  answer(wholeTrendDay());
  EXPECT_TRUE(chart.state().series.minutes.empty());
  marketdata::TrendDayAnswer day = trendDayOf({10.2f});
  // If this high entered the scale, the top label would read 15.00 and 50.00% instead of 10.20 and
  // 2.00%.
  day.trailer->high = 15;  // today's
  answer(day);
  EXPECT_THAT(joinedTextsOf(chart.labels()),
              testing::EndsWith("|10.20|2.00%|10.00|0.00%|9.80|-2.00%|10.10|1.00%|9.90|-1.00%|成交量   现手 200"));

  host.SetHisDate(20240305);
  EXPECT_TRUE(chart.state().series.minutes.empty()) << "those are the former day's";
  host.OnRefZst();
  answer(marketdata::TrendDayAnswer{});
  host.life().OnTime();
  const auto asked = requests<TrendDayRequest>().size();
  // One for each of the first two dates and two for the third, since an empty answer is asked for
  // again. Once the day has arrived, the timer asks no more.
  EXPECT_EQ(asked, 4);
  answer(day);
  host.life().OnTime();
  EXPECT_EQ(requests<TrendDayRequest>().size(), asked);
}

TEST_F(TrendHost, ColoursItsScaleByTheChangeAndNotByThePlace) {
  open(TrendForm::stockPage);
  answer(wholeTrendDay());
  host.SwitchZst_day(3);
  marketdata::TrendDaysAnswer fallen = trendDaysOf(3, 10);
  // With the close at 9 the whole scale, whose top is 8.04, lies below it, so even the labels in
  // the upper half must be negative and coloured as falling.
  fallen.trailer->previousClose = 9;
  answer(fallen);
  // Without this count the test would pass if there were no percentage labels at all.
  int changes = 0;
  for (const ChartLabel& label : chart.labels()) {
    if (!label.text.endsWith(u'%')) continue;
    ++changes;
    EXPECT_TRUE(label.text.startsWith(u'-') && label.colour == colours.HQ_KNCOLOR) << label.text.toStdString();
  }
  EXPECT_EQ(changes, 5);
}

TEST_F(TrendHost, ItsPageSwitchesDaysByTabs) {
  VyrZstViewController page;
  page.InitWithGGInfos({"999999", 1, "上证指数"});
  showAndSettle(*page.view());
  QWidget* tabs = page.host().chart().childAt(page.host().chart().paneGeometry().tabRow.center().toPoint());
  auto* segment = dynamic_cast<EFxtSegment*>(tabs);
  ASSERT_TRUE(segment);
  QTest::mouseClick(segment, Qt::LeftButton, {}, segment->tabFrame(1).center().toPoint());
  EXPECT_EQ(lastRequest<TrendDaysRequest>().value().days, 5);
}

TEST_F(TrendHost, OffersTheTradesAfterTheCloseOfAStarShare) {
  open(TrendForm::stockPage, false, {"688001", 1, "测试航空"});
  answer(wholeTrendDay());
  EXPECT_THAT(joinedTextsOf(chart.labels()), testing::Not(testing::HasSubstr("盘后")));
  marketdata::QuoteRow row;
  row.security = {1, "688001"};
  // The button depends on this phase and not on the code alone: the check above found no such
  // label before the quote came.
  row.set(marketdata::QuoteField::phase, 7);
  answer(marketdata::BaseQuoteAnswer{.fields = marketdata::BaseQuoteRequest::panelFields, .rows = {row}});
  click("盘后");
  answer(marketdata::AfterHoursAnswer{
      .security = {1, "688001"},
      .trades = {{.second = 54300, .nowPrice = 50, .nowVol = 3}, {.second = 54480, .nowPrice = 50.5f, .nowVol = 23}}});
  VyrKcbPhZst* afterHours = nullptr;
  // Searches the window and not the host, and keeps the first match. The trades at 54300 and 54480
  // seconds are 15:05 and 15:08, and the later one gives the time and price in the chart's
  // heading.
  for (QWidget* child : VyrWindowController::sharedInstance().myWindow().findChildren<QWidget*>())
    if (!afterHours) afterHours = dynamic_cast<VyrKcbPhZst*>(child);
  ASSERT_TRUE(afterHours);
  EXPECT_EQ(joinedTextsOf(afterHours->labels()), "15:04|15:07|30|24|18|12|6|15:08 成交价: 50.50|分笔数: 2");
  host.InitWithGGInfos({"688002", 1, "测试器械"});
  EXPECT_FALSE(afterHours->isVisible()) << "it shows the security before";
}

TEST_F(TrendHost, SurvivesDamagedAnswersAtAnySize) {
  open(TrendForm::stockPage);
  marketdata::TrendDayAnswer day = wholeTrendDay();
  // Adds copies of one bad minute up to 3000, where a day has 240. The price and average are so
  // far apart that their difference, 6e38, exceeds the range of a float, and the volume exceeds a
  // signed 32-bit integer.
  day.minutes.resize(3000, {.minute = -7, .price = 3e38f, .average = -3e38f, .volume = 3'999'999'999, .lead = NAN});
  day.trailer->decimals = -3;
  day.trailer->open = NAN;
  answer(day);
  for (const TrendForm form : {TrendForm::stockPage, TrendForm::landscape, TrendForm::small})
    for (const QSize size : {QSize(800, 600), QSize(40, 30), QSize(3, 400)}) {
      host.SetZstMode(form);
      host.resize(size);
      // grab paints at once, so each form is really drawn at each size. The pixmap is measured in
      // device pixels, hence the ratio.
      EXPECT_EQ(chart.grab().size(), size * chart.devicePixelRatio());
    }
  EXPECT_EQ(chart.state().series.minutes.size(), 3000);
}

}  // namespace
