/*
 * Checks which rows an order book shows and what the trade list writes, by calling bookRows(),
 * computedCage() and tradeTexts() on states made by hand, without a widget. bookOf() builds a book
 * around a price of 10, and rowsAsText() turns the laid-out rows into one line from top to bottom,
 * which most book tests compare. The kind of security follows from market and code, so a test
 * chooses its rules through these two. The cage is computed first and put into the state, because
 * bookRows() shows the cage it finds there.
 */
#include "ui/quotes/panels/order_book_rows.h"

#include <gtest/gtest.h>

#include <QStringList>

#include "ui/quotes/panels/trade_texts.h"

namespace {

ShownSecurity shownWithClose(int market, const char* code, float close = 10, int decimals = 2) {
  return {market, QString::fromLatin1(code), {}, securities::kindOf(market, code), decimals, close};
}

// Level k has a bid of 9.99 less k cents and an ask of 10.00 plus k cents, so k = 0 is the best.
// The volumes of 300 and 100 differ so that mixed-up sides would be noticed.
BookState bookOf(BookLayout layout, const ShownSecurity& security, int levels) {
  BookState book{.layout = layout, .security = security, .last = 10, .limitUp = 11, .limitDown = 9};
  for (int k = 0; k < levels; ++k)
    book.levels.push_back({.buyp = float(999 - k) / 100, .buyv = 300, .sellp = float(1000 + k) / 100, .sellv = 100});
  return book;
}

// From top to bottom; a price that can't go into an order stands in brackets.
QString rowsAsText(const BookState& book, const QSizeF& size = {180, 210}) {
  std::vector<BookRow> rows = bookRows(book, size).rows;
  // The order in which bookRows() returns its rows is left open; only their place on screen
  // counts.
  std::ranges::sort(rows, {}, [](const BookRow& row) { return row.frame.y(); });
  QStringList lines;
  for (const BookRow& row : rows) {
    // A row without a price gets no brackets, or a caption would be followed by an empty pair.
    const QString price = row.offersPrice || row.price.isEmpty() ? row.price : QString("(" + row.price + ")");
    lines << (row.label + " " + price + " " + row.volume).simplified();
  }
  return lines.join(", ");
}

TEST(OrderBookRows, StandByKindOfSecurity) {
  const BookState thin = bookOf(BookLayout::plain, shownWithClose(1, "600000"), 2);
  EXPECT_EQ(rowsAsText(thin), "卖二 10.01 100, 卖一 10.00 100, 买一 9.99 300, 买二 9.98 300");
  const BookRows rows = bookRows(thin, {180, 210});
  EXPECT_EQ(rows.rowAt({90, 50}), nullptr) << "missing levels leave the top empty";
  EXPECT_EQ(rows.rowAt({90, 95})->label, "卖一");
  EXPECT_EQ(rows.bidTotal, 600u);
  EXPECT_EQ(rows.askTotal, 200u);

  // Five levels are given, but these two markets show one. The labels differ as well: 卖出 and 买入
  // for the first, numbered ones for the second.
  EXPECT_EQ(rowsAsText(bookOf(BookLayout::plain, shownWithClose(28, "SR2609"), 5)), "卖出 10.00 100, 买入 9.99 300");
  EXPECT_EQ(rowsAsText(bookOf(BookLayout::plain, shownWithClose(74, "MOON"), 5)), "卖一 10.00 100, 买一 9.99 300");
  // A height of 40 has room for the best level alone, and the figures give way to it.
  EXPECT_EQ(rowsAsText(bookOf(BookLayout::withFigures, thin.security, 5), {180, 40}), "卖一 10.00 100, 买一 9.99 300");
  EXPECT_EQ(rowsAsText(bookOf(BookLayout::withComputedCage, thin.security, 0)), "");
}

TEST(OrderBookRows, AmountsCountTheUnitOfTheSecurity) {
  const auto askAmount = [](int market, const char* code, float price) {
    // 5000 lots of 100 shares at 10 make 500万. In market 31 the volume already counts shares,
    // which gives 5.00万. A bond lot is ten pieces at 100 each. For 204001 each unit counts 1000
    // whatever the price, as that is a rate.
    BookState book{.security = shownWithClose(market, code), .levels = {{.sellp = price, .sellv = 5000}}};
    book.showsVolumes = false;
    return bookRows(book, {180, 210}).rows.front().volume;
  };
  EXPECT_EQ(askAmount(1, "600000", 10), "500万");
  EXPECT_EQ(askAmount(31, "00001", 10), "5.00万");
  EXPECT_EQ(askAmount(1, "019701", 100), "500万") << "ten bonds a lot";
  EXPECT_EQ(askAmount(1, "204001", 1.8f), "500万") << "whatever the rate";
  EXPECT_EQ(askAmount(28, "SR2609", 5664), "5000") << "contracts, whose size isn't known";
  EXPECT_EQ(askAmount(1, "600000", 0), "");
}

TEST(OrderBookRows, FiguresForAnOrderTicket) {
  BookState book = bookOf(BookLayout::withFigures, shownWithClose(1, "688001"), 1);
  // The price limit is shown for 688001 only. 600000 below keeps the same cage in its state, yet
  // its figures end with 跌停.
  book.cage = {.side = CageSide::buy, .own = 10.2};
  EXPECT_TRUE(rowsAsText(book).endsWith("昨收 10.00, 现价 10.00, 涨停 11.00, 跌停 9.00, 限价 10.20"));
  book.security = shownWithClose(1, "600000");
  EXPECT_TRUE(rowsAsText(book).endsWith("跌停 9.00"));
  // A limit of 0 means that there is none: the row stays, with dashes, and offers no price for an
  // order.
  book.limitUp = book.limitDown = 0;
  EXPECT_TRUE(rowsAsText(book).endsWith("涨停 (--), 跌停 (--)"));

  book.security = shownWithClose(1, "019701", 101, 3);
  // The full price is the last price plus the interest: 101.5 + 1.2 = 102.7.
  book.isBond = true, book.last = 101.5f, book.interest = 1.2f;
  EXPECT_TRUE(rowsAsText(book).endsWith("全价 (102.700), 利息 (1.200)"));
  book.security = shownWithClose(1, "204007", 3, 3);
  // Here `interest` is a number of days. 3.65 percent over 7 of 365 days is 0.07, which is added
  // to 100.
  book.last = 3.65f, book.interest = 7;
  EXPECT_TRUE(rowsAsText(book).endsWith("全价 (100.070), 利息 (0.070)"));
}

TEST(OrderBookRows, TheCageFollowsBoardAndPhase) {
  const auto cage = [](int market, const char* code, int phase, bool hasLimits) {
    BookState book = bookOf(BookLayout::cageOnly, shownWithClose(market, code), 5);
    book.phase = phase, book.cage.side = CageSide::sell;
    if (!hasLimits) book.limitUp = book.limitDown = 0;
    // Layout, phase, side and limits must be set before this, since the result replaces the whole
    // cage.
    book.cage = computedCage(book);
    return rowsAsText(book, {180, 60});
  };
  // The limit for buying is 2 percent above the best ask of 10.00; the one for selling is 2
  // percent below the best bid of 9.99, which is 9.7902 and shows as 9.79.
  EXPECT_EQ(cage(1, "600000", 3, true), "笼子价格2%(随基准价调整), 参考买上限 10.20, 参考卖下限 9.79");
  EXPECT_EQ(cage(2, "830799", 3, true), "笼子价格5%(随基准价调整), 参考买上限 10.50, 参考卖下限 9.50");
  // In phase 4 the rule is still named, but no price is offered.
  EXPECT_EQ(cage(1, "600000", 4, true), "笼子价格2%(随基准价调整), 参考买上限 (--), 参考卖下限 (--)");
  // Without price limits the auction has a range around the close of 10: nine times as the top and
  // half as the bottom. Market 0 has no lower percentage, so the smallest price, 0.01, takes its
  // place.
  EXPECT_EQ(cage(1, "600000", 2, false), "开盘集合竞价价格区间(参考), 区间上限900% 90.00, 区间下限50% 5.00");
  EXPECT_EQ(cage(0, "000001", 2, false), "开盘集合竞价价格区间(参考), 区间上限900% 90.00, 区间下限--% 0.01");
  EXPECT_EQ(cage(0, "000001", 8, false), "盘中临停竞价价格区间(参考), 区间上限110% 11.00, 区间下限90% 9.00");
  EXPECT_EQ(cage(1, "510050", 3, true), "");
}

TEST(TradeTexts, ByMarketAndSide) {
  struct Case {
    int market;
    const char* code;
    TickInfo trade;
    const char* text;
    Direction markTone = Direction::level;
    bool isLarge = false;
  };
  // `opened` is compared with the volume of 10: 10 means that both sides opened, -10 that both
  // closed, 0 that contracts changed hands, and 4 or -4 that one side outweighed the other.
  const auto futures = [](int opened, int direction) {
    return TickInfo{.nowVol = 10, .inOutFlag = direction, .volinstock_dif = opened};
  };
  // For an index a volume of 200 reads 200万, as its unit is ten thousand. Market 31 takes its side
  // from hkinoutflag and not from inOutFlag. A text that ends in a space has no mark.
  const Case cases[] = {
      {1, "600000", {.nowVol = 499}, "499 B", Direction::rise},
      {0, "000001", {.nowVol = 12'345, .inOutFlag = 1}, "1.2万 S", Direction::fall, true},
      {2, "830799", {.nowVol = 5, .inOutFlag = 1}, "5 S", Direction::fall},
      {1, "688001", {.nowVol = 5, .inOutFlag = 2}, "5 "},
      {1, "688001", {.nowVol = 5, .inOutFlag = 2, .nphflag = 1}, "5 P"},
      {1, "999999", {.nowVol = 200}, "200万 "},
      {0, "399001", {.nowVol = 25'000}, "2.5亿 "},
      {2, "899050", {.nowVol = 200}, "200万 "},
      {27, "HSI", {.nowVol = 200}, "200万 "},
      {31, "00001", {.nowVol = 150'000'000, .hkinoutflag = 1}, "1.5亿 S", Direction::fall},
      {31, "00001", {.nowVol = 600, .hkinoutflag = 3}, "600 "},
      {74, "MOON", {.nowVol = 600}, "600 "},
      {28, "SR2609", futures(10, 0), "10 双开", Direction::rise},
      {28, "SR2609", futures(-10, 10'000), "10 双平", Direction::fall},
      {16, "GC12", futures(0, 5), "10 多换", Direction::rise},
      {8, "10000001", futures(4, 15'000), "10 空开", Direction::fall},
      {47, "IF2609", futures(-4, 3), "10 空平", Direction::rise},
      {47, "IF2609", futures(-4, -10'000), "10 平仓"},
  };
  for (const Case& c : cases) {
    const TradeTexts texts = tradeTexts(c.trade, shownWithClose(c.market, c.code));
    EXPECT_EQ((texts.volume + " " + texts.mark).toStdString(), c.text);
    EXPECT_EQ(texts.markTone, c.markTone) << c.text;
    EXPECT_EQ(texts.isLarge, c.isLarge) << c.text;
  }
  // 34205 seconds after midnight are 09:30:05, and the seconds are left out.
  const TickInfo trade{.second = 34'205, .nowPrice = 10.1f};
  EXPECT_EQ(tradeTexts(trade, shownWithClose(1, "600000")).time, "09:30");
  EXPECT_EQ(tradeTexts(trade, shownWithClose(1, "600000", 10.1f)).priceTone, Direction::level);
  // A close of 0 is no price to compare with; otherwise every first trade would count as a rise.
  EXPECT_EQ(tradeTexts(trade, shownWithClose(1, "600000", 0)).priceTone, Direction::level) << "no close yet";
}

}  // namespace
