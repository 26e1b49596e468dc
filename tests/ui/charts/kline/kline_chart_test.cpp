// The chart with its host, against a quote session that the test answers.
#include <gtest/gtest.h>

#include "bar_fixtures.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "ui/charts/kline/kline_host.h"
#include "ui/charts/kline/kline_page.h"

using marketdata::BarsAnswer;
using marketdata::BarsRequest;

namespace {

BarsAnswer pageOfDays(int first, int end, marketdata::SecurityKey security = {1, "600000"}) {
  BarsAnswer page{.security = std::move(security), .trailer = marketdata::QuoteTrailer{.name = "测试股份"}};
  // The seventh value, 5e6, arrives as the amount for a stock but as the open interest for a
  // future.
  for (const Analyse_Unit& bar : dayBars(first, end))
    page.bars.push_back({bar.date, 0, bar.openp, bar.highp, bar.lowp, bar.closep, 5e6f, bar.volumn});
  return page;
}

struct KlineChart : testing::Test, ScreenFixture {
  KlineChart() {
    settings.bautoRefHq = false;
    settings.nfxt_autorefreshtime = -1;
    host.SetFxtMode(KlineForm::stockPage);
    host.InitWithGGInfos({.code = "600000", .setcode = 1});
    showAndSettle(host);
  }

  size_t asked() const { return requests<BarsRequest>().size(); }
  void refresh(const BarsAnswer& page) {
    host.OnRefFxt();
    answer(page);
  }
  int dateAt(int index) const { return state.series[index].date; }
  // The pointer leads into the chart's own list, so look the label up again after anything that
  // rebuilds the labels.
  const ChartLabel* label(const QString& text) const {
    const auto found = std::ranges::find(chart.labels(), text, &ChartLabel::text);
    return found == chart.labels().end() ? nullptr : &*found;
  }

  // The host must stay declared before the two references, which are bound to parts of it when the
  // fixture is constructed.
  VyrFxtView host{{0, 0, 800, 600}, true};
  EVyrFxtView& chart = host.chart();
  const KlineState& state = chart.state();
};

}  // namespace

TEST_F(KlineChart, AsksForItsFirstPageAndShowsEightyBars) {
  // The length is given because the literal contains a zero byte, where a plain C string would
  // end. The literal is split so that the digits of the code don't become part of the hex escape
  // before them.
  std::string bytes(
      "\x2e\x12\x01\x00"
      "600000",
      10);
  bytes +=
      std::string(16, '\0') + std::string("\x04\0\x01\0\0\0\0\0\xbc\x02\0\0\x01\x01\0\x01", 16) + std::string(6, '\0');
  EXPECT_EQ(vyr::textAt(quotes.submitted.at(0)->Get("Body"), 0), bytes);

  answer(pageOfDays(0, 700));
  // Eighty bars that end with the last of 700 begin at 620, which is 13 September 1991 when day 0
  // is 1 January 1990.
  EXPECT_EQ(std::pair(state.window.first, state.window.count), std::pair(620, 80));
  EXPECT_EQ(asked(), 1u);
  EXPECT_TRUE(label("1991/09/13") && label("1991/12/01"));
  EXPECT_TRUE(label(QString::number(state.extremes.prices.max, 'f', 2)));
  EXPECT_TRUE(label(QString::number(state.scale.range.min, 'f', 2)));
  EXPECT_EQ(state.quote->gpname, "测试股份");
}

TEST_F(KlineChart, KnowsTheCapitalWithoutAnyOtherPane) {
  answer(pageOfDays(0, 700));
  marketdata::QuoteRow row;
  row.security = {1, "600000"};
  row.set(marketdata::QuoteField::floatCapital, 5000);
  answer(marketdata::BaseQuoteAnswer{.fields = marketdata::BaseQuoteRequest::panelFields, .rows = {row}});
  EXPECT_EQ(state.floatCapital, 5000);
}

TEST_F(KlineChart, AsksForOneOlderPageAtATimeUntilOneIsEmpty) {
  answer(pageOfDays(100, 800));
  EXPECT_TRUE(chart.zoom(kZoomOutButton));
  chart.scrollTo(500);
  ASSERT_EQ(asked(), 2u);
  EXPECT_EQ(lastRequest<BarsRequest>()->skip, 700);

  // Day 100 is in both pages and must be held once: 700 + 100 = 800. The older bars push every
  // index up by 100, so the window has to move from 500 to 600 to keep the same day at its left
  // edge.
  answer(pageOfDays(0, 101));
  EXPECT_EQ(state.series.size(), 800);
  EXPECT_EQ(dateAt(state.window.first), dateOfBar(600));
  EXPECT_EQ(lastRequest<BarsRequest>()->skip, 800);
  // An empty page marks the beginning of the past. The fourth request is therefore the refresh,
  // although the window stands at the first bar.
  answer(pageOfDays(0, 0));
  chart.scrollTo(0);
  refresh(pageOfDays(101, 801));
  EXPECT_EQ(asked(), 4u);
  EXPECT_EQ(std::pair(state.window.first, state.series.size()), std::pair(0, 801))
      << "a refresh leaves the past on screen";
}

TEST_F(KlineChart, AZoomRunEndsAtTheUsersLimitAndIsRemembered) {
  settings.nmaxknum = 100;
  answer(pageOfDays(0, 700));
  for (int step = 0; step < 5; ++step) chart.OnSubView4(false, 7);
  chart.OnAddView3(0.06f, false);
  chart.OnAddView3(0.06f, true);
  // With a limit of 100 the run stops at 99 bars, and 700 - 99 = 601. The count must also reach
  // both settings, from which other charts start.
  EXPECT_EQ(std::pair(state.window.first, state.window.count), std::pair(601, 99));
  EXPECT_EQ(std::pair(settings.m_nklinenum, settings.nklinedefdrawnum), std::pair(99, 99));
  EVyrFxtView beside;
  beside.ReInitInfo("600000", 1);
  EXPECT_EQ(beside.state().window.wanted, 80) << "a chart beside a list has a zoom of its own";

  // A remembered count of 5000 is not passed on as it is: the request asks for 1700 bars. "More"
  // is no period and leaves the one chosen before it.
  settings.m_nklinenum = 5000;
  chart.ResetPeriod("LAB_FXT_120");
  chart.ResetPeriod("More");
  EXPECT_TRUE(chart.IsRightPeriod("LAB_FXT_MINN_120"));
  EXPECT_EQ(lastRequest<BarsRequest>()->wanted, 1700);
}

TEST_F(KlineChart, TheCrossHairKeepsItsBarThroughARefresh) {
  answer(pageOfDays(0, 700));
  chart.showFxtCross();
  chart.OnMoveCursor({state.axis.centreOf(650), 100});
  const QString legend = chart.legend(2).at(1).text;
  // The page lacks day 0 and adds day 700. The held day 0 stays, so the series grows to 701 and
  // the window follows its new end, while the cross hair remains on its day and not on a place on
  // screen.
  refresh(pageOfDays(1, 701));
  EXPECT_EQ(dateAt(state.window.cursor), dateOfBar(650));
  EXPECT_EQ(state.window.end(), 701);
  EXPECT_EQ(chart.legend(2).at(1).text, legend);

  EXPECT_TRUE(chart.MoveCursor(true));
  EXPECT_NE(chart.legend(2).at(1).text, legend);
  // A point left of the pane puts the cursor on the first bar in view, from which there is no step
  // further towards the past.
  chart.OnMoveCursor({-50, 0});
  EXPECT_FALSE(chart.MoveCursor(true));
  EXPECT_TRUE(chart.CloseGgFxtCross());
  EXPECT_EQ(state.window.cursor, 700);
}

TEST_F(KlineChart, DropsAnswersThatAreNoLongerWanted) {
  host.SwitchFxt(8, 3);
  host.SwitchFxt(8, 10);
  EXPECT_EQ(lastRequest<BarsRequest>()->multiple, 10);
  // The multiple of 10 belongs to period 8 and must not be carried into period 5, which asks with
  // 1.
  host.SwitchFxt(5, 10);
  EXPECT_EQ(lastRequest<BarsRequest>()->multiple, 1);
  // Four requests are open by now, and the first three have been overtaken, so their answers must
  // be dropped even though the security is right. The fourth answer is refused because it is for
  // another security.
  for (int late = 0; late < 3; ++late) answer(pageOfDays(0, 700));
  answer(pageOfDays(0, 700, {0, "000001"}));
  EXPECT_TRUE(state.series.empty());

  refresh(pageOfDays(0, 300));
  // Volumes of this stock arrive in hundreds and are held in single shares.
  EXPECT_EQ(state.series[0].volumn, 100 * dayBars(0, 1)[0].volumn);
  host.InitWithGGInfos({.code = "000001", .setcode = 0});
  settle();
  EXPECT_TRUE(state.series.empty() && !state.quote && chart.labels().empty());
  ASSERT_EQ(chart.legend(2).size(), 1u) << "a formula can be chosen while there are no bars";
  EXPECT_TRUE(chart.legend(2)[0].text == "MACD(12,26,9)" && chart.legend(2)[0].action);
}

TEST_F(KlineChart, ACutAnswerHasLostTheLatestBars) {
  // Bars run from old to new, so a cut at the end loses the newest ones. A first page without them
  // would show an old day as the latest, and an older page without them would leave a gap before
  // the bars already held; both are refused whole.
  quotes.answer(marketdata::write(pageOfDays(700, 1400))->substr(0, 33 + 56 * 36 + 20));
  settle();
  EXPECT_TRUE(state.series.empty());
  refresh(pageOfDays(700, 1400));
  host.getMoreFXTData();
  quotes.answer(marketdata::write(pageOfDays(0, 700))->substr(0, 33 + 30 * 36));
  settle();
  EXPECT_EQ(state.series.size(), 700);
  // A refused page must not be mistaken for an empty one, or the chart would stop asking for the
  // past.
  EXPECT_FALSE(state.series.isComplete());
}

TEST_F(KlineChart, WhatIsNoDateInOrderIsNoBar) {
  BarsAnswer page = pageOfDays(0, 700);
  // Bar 300 now has a date earlier than its predecessor's and is dropped. The two bars added at
  // the end have no calendar date, so 699 remain and day 699 is still the last.
  page.bars[300].date = page.bars[100].date;
  page.bars.push_back({.date = 0x7fff0000});
  page.bars.push_back({});
  answer(page);
  EXPECT_EQ(state.series.size(), 699);
  EXPECT_EQ(dateAt(state.window.last()), dateOfBar(699));
}

TEST_F(KlineChart, RefreshesWaitForGesturesAndTheirTurn) {
  using namespace std::chrono_literals;
  settings.nfxt_autorefreshtime = 0;
  // The time is handed in with each call, so the ten seconds between refreshes pass without
  // waiting. At 5 s the new bars are refused, at 10 s they are taken, and while the chart is
  // touched even 60 s isn't enough.
  const auto start = EVyrFxtView::Clock::now();
  const auto heldAfter = [&](int days, auto time) {
    chart.showAnalyse(dayBars(0, days), {}, start + time);
    return state.series.size();
  };
  EXPECT_EQ(heldAfter(700, 0s), 700);
  EXPECT_EQ(heldAfter(701, 5s), 700);
  EXPECT_EQ(heldAfter(701, 10s), 701);
  chart.setTouched(true, start + 11s);
  EXPECT_EQ(heldAfter(702, 60s), 701);
}

TEST_F(KlineChart, BearsEverythingWithFewBarsOrNone) {
  for (const int bars : {0, 1, 14, 16}) {
    chart.cleanDataAndZb();
    chart.showAnalyse(dayBars(0, bars), {});
    chart.zoom(kZoomOutButton);
    if (bars < 16) chart.zoom(kZoomInButton);
    // A window of 2 bars is asked for from a negative start. Fifteen is the least it shrinks to,
    // so 16 bars show 15, while 14 show all they have.
    chart.scrollTo(-5, 2);
    chart.showFxtCross();
    chart.MoveCursor(true), chart.MoveCursor(false), chart.OnMoveCursor({700, 700});
    chart.CenterDate(dateOfBar(2));
    // A chart of 3 by 3 points leaves no room for panes or labels, and painting it must still
    // work.
    for (const QSizeF size : {QSizeF(3, 3), QSizeF(800, 600)}) {
      host.setFrame({{}, size});
      host.grab();
    }
    EXPECT_EQ(state.window.count, std::min(bars, 15));
    // The few bars available narrow the window but must not overwrite the user's remembered zoom.
    EXPECT_EQ(settings.m_nklinenum, 80) << bars;
    if (bars == 0) {
      EXPECT_EQ(asked(), 1u);
    }
  }
}

TEST_F(KlineChart, FlatAndNegativePricesStayInThePane) {
  // With no spread the range has no height of its own, and a margin taken as a share of the price
  // is nothing at 0 and points the wrong way at -3. Heights grow downwards, hence the low is
  // compared with the bottom edge.
  for (const float price : {10.0f, 0.0f, -3.0f}) {
    for (const float spread : {0.0f, 1.0f}) {
      chart.cleanDataAndZb();
      const Analyse_Unit bar{.date = 20240229, .openp = price, .highp = price + spread, .lowp = price, .closep = price};
      chart.showAnalyse({&bar, 1}, {});
      host.grab();
      EXPECT_LE(state.scale.yOf(bar.lowp), state.layout.prices().bottom()) << price;
      EXPECT_GE(state.scale.yOf(bar.highp), state.layout.prices().top()) << price;
      EXPECT_GT(state.scale.pointsPerPrice(), 0) << price;
    }
  }
}

TEST_F(KlineChart, CandlesHaveTheColourOfTheirDirection) {
  answer(pageOfDays(0, 700));
  chart.setPanes({.count = 2, .switchedOff = {true}});
  const ChartColours& colours = core.GetFxtColorData().colorcfg();
  for (const int style : {0, 1}) {
    settings.nklinetype = style;
    NotificationCenter::shared().post(notice::kRedrawKline, nullptr, {{"PARA", "KLINETYPE"}});
    // Points are used directly as pixel positions below, which holds at a device pixel ratio of 1.
    const QImage picture = chart.grab().toImage();
    for (int index = 630; index < 690; ++index) {
      const Analyse_Unit& bar = state.series[index];
      // Bodies this thin are skipped because the sample from their middle could hit the outline.
      if (std::abs(bar.closep - bar.openp) < 0.1f) continue;
      const auto colourAt = [&](float price) {
        return picture.pixelColor(int(state.axis.centreOf(index)), int(state.scale.yOf(price)));
      };
      const bool rises = bar.closep > bar.openp;
      const QColor own = rises ? colours.HQ_KPCOLOR : colours.HQ_KNCOLOR2;
      // The wick reaches 0.1 beyond the body, so 0.05 below the high is on the wick alone. In
      // style 0 a rising body is hollow and shows the background.
      EXPECT_EQ(colourAt(bar.highp - 0.05f), own) << index;
      EXPECT_EQ(colourAt((bar.openp + bar.closep) / 2), rises && style == 0 ? colours.HQ_BACKCOLOR : own) << index;
    }
  }
}

TEST_F(KlineChart, AButtonLaysTheIndexOfTheExchangeOverTheBars) {
  settings.blayzs_gnflag = true;
  answer(pageOfDays(0, 300));
  // The label is looked up at each click because its text changes with the state. A failed
  // assertion leaves just this lambda, in time to keep a null label from being used.
  const auto click = [&](const QString& text) {
    ASSERT_TRUE(label(text)) << text.toStdString();
    QTest::mouseClick(&chart, Qt::LeftButton, {}, label(text)->frame.center().toPoint());
    settle();
  };
  click("叠加");
  EXPECT_EQ(lastRequest<BarsRequest>()->security, (marketdata::SecurityKey{1, "999999"}));
  answer(pageOfDays(0, 300, {1, "999999"}));
  EXPECT_TRUE(state.showsOverlay);
  EXPECT_EQ(state.overlay.size(), 300u);
  click("X 上证指数");
  EXPECT_FALSE(state.showsOverlay);
}

TEST_F(KlineChart, AllFollowTheUsersAdjustmentAndTheStockPagesHisNumberOfPanes) {
  // Neither view is touched after the change, so both must learn of it by themselves. The small
  // form takes up neither the adjustment nor the number of panes.
  VyrFxtView other({}, true), small;
  small.SetFxtMode(KlineForm::small);
  chart.OnFqClick();
  chart.ResetFtNum(4);
  EXPECT_EQ(other.chart().state().shownAdjustment(), PriceAdjustment::forward);
  EXPECT_EQ(other.chart().state().panes.count, 4);
  EXPECT_EQ(small.chart().state().shownAdjustment(), PriceAdjustment::none);
  EXPECT_EQ(small.chart().state().panes.count, 1);
}

TEST_F(KlineChart, AClickOnTheAdjustmentAsksForTheNextOne) {
  answer(pageOfDays(0, 700));
  chart.zoom(kZoomInButton);
  QTest::mouseClick(&chart, Qt::LeftButton, {}, label("不复权")->frame.center().toPoint());
  EXPECT_EQ(lastRequest<BarsRequest>()->adjustment, BarsRequest::forward);
  settle();
  EXPECT_TRUE(label("前复权")) << "a second click needn't wait for the bars";
  answer(pageOfDays(0, 700));
  EXPECT_TRUE(label("前复权"));
  EXPECT_EQ(state.window.count, 40) << "the zoom holds";
  // A newly made CustomSetting shows that the choice was stored and isn't merely held by this
  // chart.
  EXPECT_EQ(CustomSetting().m_nfqflag, 1);

  host.SwitchFxt(9, 5);
  EXPECT_EQ(lastRequest<BarsRequest>()->adjustment, BarsRequest::forward) << "five days";
  host.SwitchFxt(7);
  EXPECT_EQ(lastRequest<BarsRequest>()->adjustment, BarsRequest::forward) << "a bonus issue would read as a crash";
  answer(pageOfDays(0, 700));
  // This period hides the label although its bars were requested with the adjustment, and the
  // user's choice is still there for the next period.
  EXPECT_FALSE(label("前复权"));
  host.SwitchFxt(4);
  EXPECT_EQ(lastRequest<BarsRequest>()->adjustment, BarsRequest::forward);
}

TEST_F(KlineChart, FuturesCarryTheirOpenInterestAndFundsNoVolume) {
  answer(pageOfDays(0, 700));
  host.InitWithGGInfos({.code = "SR2609", .setcode = 28});
  BarsAnswer page = pageOfDays(0, 700, {28, "SR2609"});
  // A low above the close is pulled down to the close and the bar is kept, but a high that is NaN
  // costs the whole bar, which leaves 699.
  page.bars[0].low = page.bars[0].close + 1;
  page.bars[1].high = NAN;
  answer(page);
  ASSERT_EQ(state.series.size(), 699);
  EXPECT_EQ(std::tuple(state.series[0].amount, state.series[0].fVolInStock, state.series[0].lowp),
            std::tuple(0.0f, 5e6f, page.bars[0].close));

  // Until the user chooses a formula, the second pane picks one by security: MACD for 880005 and
  // the volume for 999999. Once RSI is chosen, changing the security must not bring the default
  // back.
  for (const auto& [code, formula] : {std::pair("880005", "MACD"), {"999999", "VOL"}}) {
    host.InitWithGGInfos({.code = QString::fromLatin1(code), .setcode = 1});
    answer(pageOfDays(0, 700, {1, code}));
    EXPECT_EQ(chart.panes().output(1)->name, QString::fromLatin1(formula));
  }

  host.InitWithGGInfos({.code = "880005", .setcode = 1});
  answer(pageOfDays(0, 700, {1, "880005"}));
  host.ChangeZb(1, "RSI");
  host.InitWithGGInfos({.code = "999999", .setcode = 1});
  answer(pageOfDays(0, 700, {1, "999999"}));
  EXPECT_EQ(chart.panes().output(1)->name, "RSI") << "the volume doesn't come back over the user's choice";
}

TEST_F(KlineChart, ShowsTheTrendOfTheDayUnderTheCrossHair) {
  answer(pageOfDays(0, 700));
  CalmothEx& window = VyrWindowController::sharedInstance().myWindow();
  chart.setPanes({.count = 2, .maximised = 2});
  EXPECT_FALSE(chart.IsFtMaxFlag()) << "the link stays in the row of dates";
  chart.showFxtCross();
  chart.OnHisZst();
  EXPECT_TRUE(window.isVisible());
  // The step goes from the last bar, 1 December, to the one before, and the open window has to
  // follow it.
  chart.MoveCursor(true);
  EXPECT_EQ(window.windowTitle(), "测试股份 600000   历史走势图(1991年11月30日)");
  // Closing the window also takes away the cross hair. The window is shared by the whole program,
  // so a test that left it open would affect the next.
  window.close();
  settle();
  EXPECT_FALSE(state.cross.shown);

  chart.showFxtCross();
  chart.OnHisZst();
  host.hide();
  EXPECT_FALSE(window.isVisible());
}

TEST(HistoryTrendWindow, LeavesTheBarFree) {
  struct Case {
    double barX, left;
  };
  const QRectF screen(1000, 0, 1600, 900);
  // The window is 776 wide and centred at 1412 if that leaves the bar free. For a bar at 1700 it
  // moves 20 to the right of it; at 1900 that would end at 2696, beyond the screen's 2600, so it
  // goes to the left: 1900 - 20 - 776 = 1104.
  for (const auto& [barX, left] : {Case{1100, 1412}, {1700, 1720}, {1900, 1104}, {2100, 1304}, {2500, 1412}})
    EXPECT_EQ(historyFrame(screen, barX), QRectF(left, 210, 776, 480)) << barX;
  // The right side offers 1366 - 621 = 745 and the left 581, so the wider side is taken and the
  // window shrinks to fit.
  EXPECT_EQ(historyFrame({0, 0, 1366, 768}, 601), QRectF(621, 78, 745, 480)) << "narrower where that helps";
  // Neither side offers 600 here, so the window keeps that width at the screen's edge and covers
  // the bar.
  EXPECT_EQ(historyFrame({0, 0, 800, 600}, 420), QRectF(0, 0, 600, 480)) << "it stays on a small screen";
}

TEST_F(KlineChart, ItsPageAsksOnlyOnScreen) {
  VyrFxtViewController page;
  page.m_bgggnflag = page.m_bdgtlflag = true;
  page.InitWithGGInfos({.code = "000001", .setcode = 0});
  EXPECT_FALSE(page.host().chart().state().mode.onStockPage);
  // The one request is from the fixture's own chart; the page must stay silent until it is shown,
  // and again once it is hidden.
  EXPECT_EQ(asked(), 1u);
  showAndSettle(*page.view());
  EXPECT_EQ(lastRequest<BarsRequest>()->security.code, "000001");
  page.view()->hide();
  page.host().SwitchFxt(5);
  EXPECT_EQ(asked(), 2u);
}
