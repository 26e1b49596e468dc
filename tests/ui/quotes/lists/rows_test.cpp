// Columns, cells, order and refresh of the lists, without a widget.
#include <gtest/gtest.h>

#include "list_quotes.h"
#include "support/screen_fixture.h"
#include "ui/quotes/lists/column_lookups.h"
#include "ui/quotes/lists/list_source.h"
#include "ui/quotes/lists/stock_cells.h"
#include "ui/theme/colour_set.h"

namespace {

struct ListRows : testing::Test, ScreenFixture, Receiver {
  static QStringList titles(const ColumnSet& set) {
    QStringList names;
    for (const ZXGColumn& column : set.columns) names << column.name;
    return names;
  }
  // A zone with its own securities asks for their quotes by code and has no server list to page
  // through.
  static Zone fixedZone(const QList<StkInfo>& securities) { return {.StkInfoList = securities}; }
  // Counts the rounds that ended through `counted`, so a test can tell one end from none or two.
  int ends = 0;
  const Callback<> counted{this, [this] { ++ends; }};
};

}  // namespace

// A set asked for by name goes before the zone's own list, the list before coltype, and an unknown
// coltype leaves the 21 default columns. The title 换手% shows that the list's own caption 换手 isn't
// used.
TEST_F(ListRows, TakeTheFirstColumnsThatExist) {
  Zone zone{.zoneID = "none", .nsortcolid = ColumnId::riseSpeed, .coltype = "HQBK", .ShowContList = {{70, 36, "换手"}}};
  EXPECT_EQ(titles(GetColumns(zone, "ZXGGG")), (QStringList{"名称", "现价", "涨幅"}));
  EXPECT_EQ(titles(GetColumns(zone)), QStringList{"换手%"});
  // Behind name and price comes the column by which the zone is sorted, here riseSpeed.
  EXPECT_EQ(titles(rankingColumns(zone)), (QStringList{"名称", "现价", "涨速%"}));
  zone.ShowContList.clear();
  EXPECT_EQ(GetColumns(zone).nodeName, "HQBK");
  zone.coltype = "unknown";
  EXPECT_EQ(GetColumns(zone).columns.size(), 21u);
  // The three columns that only a watch list has stand right behind the eighth column.
  EXPECT_EQ(titles(watchListColumns(false)).mid(7, 4), (QStringList{"换手%", "自选日", "自选价格", "自选收益%"}));
}

TEST_F(ListRows, EndWithAWholeColumn) {
  const std::vector<ZXGColumn> columns{{"", 40, 1}, {"", 40, 6}, {"", 70, 14}, {"", 1, ColumnId::spacer}};
  const std::vector<double> needs{30, 51, 30, 20};
  // The least widths are 40, 60 and 70. Only the first two fit into 150, so they are stretched by
  // 1.5 to 60 and 90, and the third starts exactly behind the edge.
  EXPECT_EQ(columnWidths(columns, needs, 150, false), (std::vector{60, 90, 70, 11}));
  // Now all three fit. The spacer's 11 come off first, and the 340 left are twice the sum of 170,
  // so each width doubles.
  EXPECT_EQ(columnWidths(columns, needs, 351, false), (std::vector{80, 120, 140, 11}));
  // Without room nothing shrinks below its least width. The second column has 60 and not its set
  // 40 because its text needs 51.
  EXPECT_EQ(columnWidths(columns, needs, 0, false), (std::vector{40, 60, 70, 11}));
  // With the flag all columns stay in sight: 35, 44 and 60 make 139, and the spacer's 11 complete
  // the 150.
  EXPECT_EQ(columnWidths(columns, needs, 150, true), (std::vector{35, 44, 60, 11}));
}

TEST_F(ListRows, ShareAScreenAmongTheirColumns) {
  const auto set = [](QList<int> widths, bool scrolls = false) {
    ColumnSet made{.scrollflag = scrolls};
    for (const int width : widths) made.columns.push_back({.width = width});
    return made;
  };
  // The first column is widened from 80 to 120. The two equal ones share the other 1320 as 655 and
  // 665, five to either side of the half; a width of 0 stays 0.
  EXPECT_EQ(columnWidthsOnScreen(set({80, 1, 1, 0}), 1440), (QList{120, 655, 665, 0}));
  // The later widths keep their proportions. Their factor is 1.36, which is 1440 less the given
  // 80, divided by their sum of 1000.
  EXPECT_EQ(columnWidthsOnScreen(set({80, 100, 300, 200, 400}), 1440), (QList{120, 136, 408, 272, 544}));
  // A set that scrolls keeps its widths as they are, the first one too.
  EXPECT_EQ(columnWidthsOnScreen(set({80, 100}, true), 1440), (QList{80, 100}));
  EXPECT_EQ(columnWidthsOnScreen(set({0, 0}), 1440), (QList{120, 0}));
  // Inside margins 1428 are shared out instead of 1440, and the last column gets nothing whatever
  // its width says.
  EXPECT_EQ(columnWidthsInMargins(set({100, 1, 1, 9}), 1440, true), (QList{120, 649, 659, 0}));
  EXPECT_EQ(GetMultiHqXmlUtil().getColSortIDArrayWithID2_2("HQPM", {.ZXGRows = 4}), (QList{14, 6}));
}

TEST_F(ListRows, ShowEachFigureInItsFormAndColour) {
  using Field = marketdata::QuoteField;
  // Each case changes one field of a quote whose last price and previous close are both 10, so
  // 10.5 gives 5.00 percent. The colour follows the rounded figure: 10.0004 shows 0.00 and is
  // level. A float capital of 20000 counts in ten thousands of shares, which at 10 makes 20.0亿.
  const struct {
    Field field;
    double value;
    int colid;
    QString text, color;
  } cases[] = {
      {Field::last, 10.5, ColumnId::percent, "5.00", "Up"},
      {Field::last, 9.5, ColumnId::change, "-0.50", "Down"},
      {Field::last, 0, ColumnId::last, "10.00", "Level"},  // no trade yet
      {Field::last, 10.0004, ColumnId::percent, "0.00", "Level"},
      {Field::last, NAN, ColumnId::percent, "0.00", "Level"},
      {Field::decimals, 3, ColumnId::previousClose, "10.000", "OtherColor"},
      {Field::flags, 0x1000, ColumnId::percent, "停牌", "Level"},
      {Field::high, 10.2, ColumnId::high, "10.20", "Up"},
      {Field::open, 0, ColumnId::open, "--", "OtherColor"},
      {Field::high, 0, ColumnId::amplitude, "--", "OtherColor"},
      {Field::volume, 12345, ColumnId::volume, "1.2万", "OtherColor"},
      {Field::amount, 2.5e9, ColumnId::amount, "25.00亿", "OtherColor"},
      {Field::priceEarnings, -3, ColumnId::priceEarnings, "--", "OtherColor"},
      {Field::netAssetsPerShare, 4, ColumnId::priceToBook, "2.50", "OtherColor"},
      {Field::floatCapital, 20000, ColumnId::floatValue, "20.0亿", "OtherColor"},
      {Field::riseSpeed, -0.3, ColumnId::riseSpeed, "-0.30", "Down"},
  };
  const StockCells cells("SCGrid");
  for (const auto& [field, value, colid, text, color] : cases) {
    marketdata::QuoteRow quote = listQuote("600000", 10);
    quote.set(field, value);
    StockRow row = StockRow::of({1, "600000"});
    // A row that has taken no quote yet shows dashes in all these columns, also where a quote
    // without a trade would show the close.
    EXPECT_EQ(cells.getValueForeColID(colid, row).text, "--");
    row.takeQuote(quote);
    const GridCell cell = cells.getValueForeColID(colid, row);
    EXPECT_EQ(cell.text, text);
    EXPECT_EQ(cell.color, VyrColorSet::sharedInstance().GetColor("SCGrid", color)) << text.toStdString();
  }
}

TEST_F(ListRows, ShowTheMatchPriceOfTheOpeningAuction) {
  using Field = marketdata::QuoteField;
  // Before the first trade equal bid and ask are the match price: 10.3 against the close of 10
  // gives 3.00 percent. If they differ the close is shown, and after a trade the last price counts
  // whatever the book says.
  const struct {
    double last, bid, ask;
    QString price, percent;
  } cases[] = {{0, 10.3, 10.3, "10.30", "3.00"}, {0, 10.3, 10.4, "10.00", "0.00"}, {10.1, 10.3, 10.3, "10.10", "1.00"}};
  const StockCells cells("SCGrid");
  for (const auto& [last, bid, ask, price, percent] : cases) {
    marketdata::QuoteRow quote = listQuote("600000", last);
    quote.set(Field::bid, bid);
    quote.set(Field::ask, ask);
    StockRow row = StockRow::of({1, "600000"});
    row.takeQuote(quote);
    EXPECT_EQ(cells.getValueForeColID(ColumnId::last, row).text, price);
    EXPECT_EQ(cells.getValueForeColID(ColumnId::percent, row).text, percent);
  }
}

TEST_F(ListRows, OfAnIndexHaveNoFiguresOfACompany) {
  StockRow row = StockRow::of({1, "999999"});
  row.takeQuote(listQuote("999999", 10));
  const StockCells cells("SCGrid");
  row.lastVolume = 142;
  // Volumes of an index count in units of ten thousand, so 142 reads 142.0万.
  EXPECT_EQ(cells.getValueForeColID(ColumnId::lastVolume, row).text, "142.0万");
  // The row does have a quote here. The dashes come from its being an index, not from missing
  // data.
  for (const int colid : {ColumnId::totalCapital, ColumnId::totalValue, ColumnId::earningsPerShare})
    EXPECT_EQ(cells.getValueForeColID(colid, row).text, "--") << colid;
}

TEST_F(ListRows, MayHaveAMarkerAndABareName) {
  StockRow row = StockRow::of({1, "688001"});
  row.name = "蓝豆";
  row.marks = "K";
  const StockCells cells("ZXGrid");
  EXPECT_EQ(cells.getValueForeColID(ColumnId::marker, row, 13).text, "912");
  const GridCell name = cells.getValueForeColID(ColumnId::plainName, row);
  // Text and mark are joined so that the row's "K" would be noticed in either of them.
  EXPECT_EQ(name.text + name.mark, "蓝豆");
}

TEST_F(ListRows, ChangeOnceWhenAllAnswersAreThere) {
  VyrMultiStockDataSource list(fixedZone({{1, 0, "600001"}, {31, 1, "00700"}, {1, 0, "600002"}}), GetColumns({}));
  list.SetSortColID(ColumnId::percent, SortType::descending);
  list.FetchInfo(counted);
  ASSERT_EQ(quotes.submitted.size(), 2u);  // one for each target
  answer(marketdata::BaseQuoteAnswer{kListFields, {listQuote("600001", 9), listQuote("600002", 10.9)}});
  // Half of the round is answered, yet neither order nor figures change; otherwise the rows would
  // jump once for each target.
  EXPECT_EQ(shownCodes(list), (QStringList{"600001", "00700", "600002"}));
  EXPECT_FALSE(list.array()[0].hasQuote);
  // A failed request ends its part of the round too. The quotes that did come are then shown:
  // 600002 with plus 9 percent at the top, 600001 with minus 10 at the bottom, and 00700 without a
  // quote between them.
  quotes.answer("", {1, 1, "broken"});
  settle();
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(shownCodes(list), (QStringList{"600002", "00700", "600001"}));

  // Sorting works on the rows at hand and needs no new fetch.
  list.SetSortColID(ColumnId::code, SortType::ascending);
  EXPECT_EQ(shownCodes(list), (QStringList{"00700", "600001", "600002"}));
  // Without a sort column the list returns to its own order, which is the one that moveStock()
  // changes. Places count from 1, so moving the first to 1 changes nothing and gives false, while
  // 3 is the end.
  list.SetSortColID(ColumnId::code, SortType::none);
  EXPECT_FALSE(list.moveStock({1, "600001"}, 1));
  EXPECT_TRUE(list.moveStock({1, "600001"}, 3));
  EXPECT_EQ(shownCodes(list), (QStringList{"00700", "600002", "600001"}));
  // The quote moves along with its row.
  EXPECT_EQ(list.array()[2].last, 9);
}

TEST_F(ListRows, EndEveryRoundOnce) {
  QList<bool> results;
  const Callback<bool> ended(this, [&](bool isWhole) { results << isWhole; });
  // At most 20 keys go into a request, so these 46 need three.
  const auto requests =
      QuoteRound::requestsFor(QList<StockKey>(45, {1, "600000"}) << StockKey{1, "😀"}, kListFields, 20);
  ASSERT_EQ(requests.size(), 3u);
  // A round that may take no time ends as incomplete as soon as events are handled.
  QuoteRound round(0);
  round.start({}, {}, ended);
  round.start(requests, {}, ended);  // no answer in time
  settle();
  // These answers come after their round has ended and must not report a second end.
  for (int i = 0; i < 3; ++i) answer(listPage(0, 1));
  quotes.submitResult = vyr::mobile::SubmitResult::refused;
  round.start(requests, {}, ended);
  // A round without requests is whole, one that timed out is not, and neither is one whose
  // requests were refused.
  EXPECT_EQ(results, (QList{true, false, false}));
  EXPECT_FALSE(round.isRunning());
}

TEST_F(ListRows, TurnThePagesOfTheServer) {
  VyrMultiStockDataSource list(*GetZone("hs_gg_zfb"), GetColumns({}));
  list.SetShowRows(100);
  list.FetchInfo();
  const auto asked = requests<marketdata::QuoteListRequest>();
  // The server gives at most 80 rows at a time, so 100 are asked for as 80 from 0 and 20 from 80.
  ASSERT_EQ(asked.size(), 2u);
  EXPECT_EQ(std::tuple(asked[1].domain, asked[1].start, asked[1].wanted, asked[1].sortColumn, asked[1].order,
                       asked[1].withBeijing),
            std::tuple(6, 80, 20, 14, 1, true));
  answer(listPage(0, 80));
  EXPECT_TRUE(list.array().empty());
  // Both parts contain row 79. It is kept once, which makes 99 rows of the 100 received.
  answer(listPage(79, 20));  // one has moved across the border meanwhile
  EXPECT_EQ(list.array().size(), 99u);

  // An empty page is not shown: the list stays at its old start with its old rows, but the caller
  // still hears that the fetch has ended.
  list.PageDown(counted);  // the page was full, but the last one
  answer(listPage(0, 0));
  answer(listPage(0, 0));
  EXPECT_EQ(std::tuple(ends, list.GetStart(), list.array().size()), std::tuple(1, 0, 99u));

  list.SetShowRows(30);
  list.PageDown();
  // Five rows where 30 were asked for mark the last page, so the next turn sends nothing at all.
  answer(listPage(30, 5));
  EXPECT_EQ(list.GetStart(), 30);
  const size_t sent = quotes.submitted.size();
  list.PageDown();
  EXPECT_EQ(quotes.submitted.size(), sent);
}

TEST_F(ListRows, EndOnTheLastPageWhenTurnsOutrunTheAnswers) {
  VyrMultiStockDataSource list(*GetZone("hs_gg_zfb"), GetColumns({}));
  list.SetShowRows(10);
  list.FetchInfo();
  answer(listPage(0, 10));
  // None of these turns waits for an answer, so the list may overshoot its end and has to find its
  // way back.
  for (int turn = 0; turn < 50; ++turn) list.PageDown();
  const auto asked = [&] { return requests<marketdata::QuoteListRequest>(); };
  // The requests are counted anew on each pass, since an answer can lead to another one. Request 0
  // has been answered above. The market has 25 rows: start 20 gets 5 and start 30 gets none.
  for (size_t next = 1; next < asked().size(); ++next)
    answer(listPage(asked()[next].start, std::clamp(25 - asked()[next].start, 0, 10)));
  EXPECT_EQ(std::tuple(list.GetStart(), list.array().size()), std::tuple(20, 5u));
  // Turns made while a request is open must not each send one of their own.
  EXPECT_LT(asked().size(), 10u);
}

TEST_F(ListRows, BeginANewOrderAtItsTopAlsoAfterAFailure) {
  VyrMultiStockDataSource list(*GetZone("hs_gg_zfb"), GetColumns({}));
  list.SetShowRows(10);
  list.FetchInfo();
  answer(listPage(0, 10));
  list.PageDown();
  answer(listPage(10, 10));
  // The list stands at row 10 by now. A new order starts at 0, and the failed fetch must not bring
  // the 10 back.
  list.SetSortColID(ColumnId::last, SortType::descending);
  list.FetchInfo();
  quotes.answer("short");
  settle();
  list.FetchInfo();
  EXPECT_EQ(lastRequest<marketdata::QuoteListRequest>()->start, 0);
}

TEST_F(ListRows, DropTheAnswerForAnOrderThatWasGivenUp) {
  VyrMultiStockDataSource list(*GetZone("cyb_gg_zfb"), GetColumns({}));
  list.FetchInfo(counted);
  list.SetSortColID(ColumnId::amount, SortType::none);
  list.FetchInfo(counted);
  // Without a sort type the column goes out as 0, although amount was named.
  EXPECT_EQ(lastRequest<marketdata::QuoteListRequest>()->sortColumn, 0);
  // This answers the first request, whose order is no longer wanted. Its rows would stand in the
  // wrong order, so they are dropped.
  answer(listPage(0, 3));
  EXPECT_TRUE(list.array().empty());
  answer(listPage(7, 1));
  EXPECT_EQ(shownCodes(list), QStringList{"600007"});
  // The fetch that was given up reports its end as well, so nobody waits for it forever.
  EXPECT_EQ(ends, 2);

  list.FetchInfo();
  // An answer that can't be read leaves the rows of the last good one in place.
  quotes.answer("short");
  settle();
  EXPECT_EQ(shownCodes(list), QStringList{"600007"});
}
