// The page of one security in the whole program: charts, quote, order book and trades show one security at one moment.
#include <gtest/gtest.h>

#include "app/tool_windows.h"
#include "marketdata/trades.h"
#include "support/program_fixture.h"
#include "support/qt_printers.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/quotes/companyinfo/company_info_view.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/quotes/quotepanel/quote_panel.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/list_notices.h"
#include "ui/widgets/number_texts.h"

namespace {

struct StockPage : testing::Test, ProgramFixture {
  // The latest price as each part of the page has it; "" while a part has none.
  static QStringList prices() {
    QStringList found;
    for (const EVyrZstView* chart : allShown<EVyrZstView>()) {
      const TrendSeries& series = chart->state().series;
      found << (series.minutes.empty() ? QString() : priceText(series.minutes.back().now, series.quote->xsflag));
    }
    for (const EVyrFxtView* chart : allShown<EVyrFxtView>())
      found << (chart->state().quote ? priceText(chart->state().quote->nowP, chart->state().decimals()) : QString());
    for (const TradeListView* trades : allShown<TradeListView>())
      found << (trades->rows().empty() ? QString() : trades->rows().back().price);
    for (const EVyrBaseInfoView* panel : allShown<EVyrBaseInfoView>())
      found << (panel->quote().nowP > 0 ? priceText(panel->quote().nowP, panel->quote().xsflag) : QString());
    return found;
  }
  static bool allShow(const QString& price) { return prices() == QStringList(4, price); }
  static double bestBid() {
    for (const BookRow& row : shown<OrderBookView>()->rows().rows)
      if (row.kind == BookRow::Kind::bid) return row.price.toDouble();
    return 0;
  }

  // Opens the page of a security, waits until every part has its data, and gives the price.
  QString open(const QString& code, int setcode) {
    application->SWitchGg(code, setcode, {});
    EXPECT_TRUE(reaches([&] {
      return shown<OrderBookView>() && shown<OrderBookView>()->security().code == code && bestBid() > 0 &&
             !prices().front().isEmpty() && allShow(prices().front());
    })) << code.toStdString()
        << ": " << prices().join(' ').toStdString();
    return prices().value(0);
  }
  size_t asked(int function) const { return market.seen({.function = function}).size(); }
};

TEST_F(StockPage, LateAnswersLeaveNothingOfTheSecuritiesBefore) {
  ASSERT_TRUE(start());
  const QString price = open("510050", 1);
  const double bid = bestBid();
  ASSERT_EQ(price.section('.', 1).size(), 3);

  for (const bool showsBars : {false, true}) {
    if (showsBars) press(Qt::Key_F5);
    EXPECT_EQ(ToolWindows::canDraw(), showsBars);
    const market::FaultId slow = market.fault({}, {.kind = market::Fault::delay, .number = 700});
    for (const auto& [code, setcode] : {std::pair("600000", 1), {"999999", 1}, {"00001", 31}, {"830799", 2}}) {
      application->SWitchGg(QLatin1String(code), setcode, {});
      settle();
      EXPECT_FALSE(prices().contains(price)) << code;
    }
    market.clear(slow);
    application->SWitchGg("510050", 1, {});
    ASSERT_TRUE(reaches([&] { return allShow(price) && bestBid() == bid; }));
    // The answers for the others come now.
    EXPECT_FALSE(QTest::qWaitFor([&] { return !allShow(price) || bestBid() != bid; }, 1000));
  }
}

TEST_F(StockPage, ATypedCodeOpensItAndAllPartsFollowATrade) {
  ASSERT_TRUE(start());
  for (const QChar digit : QString("600000")) type(digit);
  ASSERT_TRUE(reaches([&] { return shown<VyrZXGAddView>() && !shown<VyrZXGAddView>()->results().empty(); }));
  press(Qt::Key_Return);
  ASSERT_TRUE(reaches([&] { return shown<OrderBookView>() && shown<OrderBookView>()->security().code == "600000"; }));
  const QString higher = priceText(open("600000", 1).toDouble() + 0.2, 2);
  ASSERT_TRUE(market.run("price 600000 " + higher.toStdString()).starts_with("ok"));
  EXPECT_TRUE(reaches([&] { return allShow(higher); })) << prices().join(' ').toStdString();
}

TEST_F(StockPage, TheCompanyTextsFoldThePanelAwayWhichThenAsksNothing) {
  ASSERT_TRUE(start());
  const QString price = open("600000", 1);
  press(Qt::Key_F10);
  ASSERT_TRUE(reaches([] { return shown<EUF10>() && shown<EUF10>()->textValue().contains("蓝豆电子"); }));
  EXPECT_EQ(shown<EUF10>()->tabCount(), 6);
  EXPECT_TRUE(prices().isEmpty());

  const size_t tradesAsked = asked(marketdata::TradesRequest::function);
  application->SWitchGg("999999", 1, {});
  ASSERT_TRUE(reaches([] { return shown<EUF10>()->textValue() == "暂无数据"; }));
  application->SWitchGg("600000", 1, {});
  ASSERT_TRUE(reaches([] { return shown<EUF10>()->tabCount() == 6; }));
  EXPECT_EQ(asked(marketdata::TradesRequest::function), tradesAsked);

  press(Qt::Key_F5);
  EXPECT_TRUE(reaches([&] { return allShow(price); }));
}

TEST_F(StockPage, TheFoldedListOfRecentSecuritiesFollowsTheArrows) {
  ASSERT_TRUE(start());
  const auto openAsUser = [&](const QString& code) {
    postSecurityOpened(code, 1);
    return open(code, 1);
  };
  const QString older = openAsUser("510050");
  openAsUser("600000");
  EXPECT_FALSE(shown<QTableView>());
  NotificationCenter::shared().post(notice::kListArrowDown);
  EXPECT_TRUE(reaches([&] { return allShow(older); }));
}

}  // namespace
