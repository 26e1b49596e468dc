// One security of every kind: list, quote panel, order book, trades and both charts tell the same of it.
#include <gtest/gtest.h>

#include "support/program_fixture.h"
#include "support/qt_printers.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/kline/bar_details.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/quotes/quotepanel/quote_figures.h"
#include "ui/quotes/quotepanel/quote_panel.h"
#include "ui/quotes/selfselected/group_view.h"
#include "ui/widgets/number_texts.h"

namespace {

// Writes a watch list with one security of every kind, takes each row's figures from the list,
// then opens each security and waits until the other places show the same. Each in… function turns
// one view into the same three texts, and agree compares two such sets. The list is read
// completely first, because opening a security leaves its page.
constexpr std::pair<int, const char*> kEveryKind[] = {
    {0, "000001"}, {0, "300001"}, {0, "200001"},   {0, "159901"},  {0, "123001"}, {0, "101901"},  {0, "131810"},
    {0, "399001"}, {0, "001205"}, {1, "688001"},   {1, "900901"},  {1, "588000"}, {1, "113001"},  {1, "204001"},
    {1, "999999"}, {1, "881303"}, {2, "920001"},   {2, "899050"},  {2, "830801"}, {44, "833001"}, {31, "00001"},
    {32, "13001"}, {27, "HSI"},   {8, "10000001"}, {28, "SR2609"}, {28, "SRL9"},  {47, "IF2609"}, {74, "MOON"}};

// Price, volume and turnover as texts, so that decimals and units count. What a part doesn't tell is empty.
using Figures = QStringList;

struct EveryKind : testing::Test, ProgramFixture {
  // Written before the program starts, so that the list is there when it loads. Markets above 1
  // get a '#' after their number: 1 and 688001 become "1688001", 44 and 833001 become "44#833001".
  // Row i of the list is entry i of the table, which the test relies on.
  EveryKind() {
    std::string list;
    for (const auto& [market, code] : kEveryKind)
      list += std::to_string(market) + (market > 1 ? "#" : "") + code + "\r\n";
    folders.write("data/user/user_guest/zxg.blk", list);
  }

  // Without a panel the figures come from a default quote; the test therefore asks for a price in
  // the panel separately.
  static Figures inPanel() {
    const EVyrSinHqInfo quote = shown<EVyrBaseInfoView>() ? shown<EVyrBaseInfoView>()->quote() : EVyrSinHqInfo();
    const auto text = [&](QuoteColumn column) { return showValue(column, quote, figureContextOf(quote)); };
    return {text(QuoteColumn::last), text(QuoteColumn::volume), text(QuoteColumn::amount)};
  }
  static Figures inList(const StockRow& row) {
    return {priceText(row.last, row.decimals), volumeText(row.volume), amountText(row.amount)};
  }
  // No trades give an empty price, which agrees with everything, so a security without trades
  // passes here.
  static Figures inTrades() {
    const TradeListView* trades = shown<TradeListView>();
    return {trades && !trades->rows().empty() ? trades->rows().back().price : QString(), {}, {}};
  }
  static Figures inTrend() {
    const EVyrZstView* chart = shown<EVyrZstView>();
    // This text equals no price, so a missing chart fails the comparison; an empty text would pass
    // it.
    if (!chart || chart->state().series.minutes.empty()) return {"no minutes", {}, {}};
    const TrendState& state = chart->state();
    double traded = 0;
    // The chart holds single minutes while the list shows the day's total, hence the sum.
    for (const Minute_Unit& minute : state.series.minutes) traded += state.tradedIn(minute);
    const QString price = priceText(state.series.minutes.back().now, state.series.quote->xsflag);
    // For an index the sum is compared as turnover, for other securities as volume.
    if (state.isIndex()) return {price, {}, amountText(traded)};
    const bool lacksLatestVolume = state.security.marketKind() == TrendMarket::foreignShares;
    return {price, lacksLatestVolume ? QString() : volumeText(traded), {}};
  }
  // Without a trade today its last bar is of another day.
  static Figures inBars() {
    const EVyrFxtView* chart = shown<EVyrFxtView>();
    if (!chart || chart->state().series.empty()) return {"no bars", {}, {}};
    // Rows 4, 5 and 6 stand for price, volume and turnover here, so this depends on the order in
    // which barDetails gives its rows.
    const std::vector<BarDetail> rows = barDetails(chart->state(), {});
    const bool isOfToday = chart->state().quote->volume > 0;
    return {rows[4].text, isOfToday ? rows[5].text : QString(), isOfToday ? rows[6].text : QString()};
  }
  // An empty text on either side counts as agreement: "10.00" with two empty texts agrees with
  // "10.00", "500" and "8000", but not with "10.01" and the same two.
  static bool agree(const Figures& a, const Figures& b) {
    return std::ranges::equal(a, b,
                              [](const QString& x, const QString& y) { return x == y || x.isEmpty() || y.isEmpty(); });
  }
};

TEST_F(EveryKind, ReadsAlikeInAllPlaces) {
  ASSERT_TRUE(start());
  StockGrid& list = shown<VyrZXGGroupView>()->currentTable().tableView();
  std::vector<StockRow> rows;
  for (int i = 0; i < int(std::size(kEveryKind)); ++i) {
    // Each row is brought into view before its quote is awaited.
    list.scrollToRow(i);
    ASSERT_TRUE(reaches([&] { return list.stockAt(i) && list.stockAt(i)->hasQuote; })) << kEveryKind[i].second;
    // A copy, since stockAt gives only a pointer and the next loop leaves this page.
    rows.push_back(*list.stockAt(i));
  }
  for (const StockRow& row : rows) {
    SCOPED_TRACE(row.stock.code.toStdString());
    const Figures figures = inList(row);
    // Takes the functions rather than their results, so that every poll of reaches reads the views
    // afresh.
    const auto figuresAgree = [&](auto... parts) {
      // An empty panel price would agree with any figure, so it has to be filled first. After that
      // every given part must match the list.
      return !inPanel()[0].isEmpty() && (agree(parts(), figures) && ...);
    };
    application->SWitchGgToZst(row.stock.code, row.stock.setcode, {});
    EXPECT_TRUE(reaches([&] { return figuresAgree(inPanel, inTrades, inTrend); }))
        << (figures + inPanel() + inTrades() + inTrend()).join(u' ').toStdString();
    if (const OrderBookView* book = shown<OrderBookView>()) EXPECT_EQ(book->security().decimals, row.decimals);
    // An order book is missing exactly when the quote is marked by zsflag.
    EXPECT_EQ(shown<OrderBookView>() == nullptr, shown<EVyrBaseInfoView>()->quote().zsflag);
    // From here the bar chart is compared in place of the minutes and trades; the panel is checked
    // once more beside it.
    press(Qt::Key_F5);
    EXPECT_TRUE(reaches([&] { return figuresAgree(inPanel, inBars); }))
        << (figures + inPanel() + inBars()).join(u' ').toStdString();
  }
}

}  // namespace
