// What the broker's functions do to its books.
#include "market/broker_fixture.h"

using namespace market;
using namespace market::test;

namespace {

// Calls the broker's numbered functions as a client would and checks the answers, the order states
// and the money in its books. Each test has a market and books of its own, and its steps build on
// one another: an order holds money or shares, a fill or cancel settles them, and queries read the
// result. Time moves only when a test moves it. These fixtures start at 09:35, in continuous
// trading, while tests on BrokerFixture set the clock themselves.
struct Broker : BrokerFixture {
  Broker() { goTo(9, 35); }
};

// The base has set the clock by then, so only the customer changes. A call that names its own
// customer in field 120 keeps it, since the fixture's insert does not overwrite.
struct CreditAccount : Broker {
  CreditAccount() { customer = "20001"; }
};

}  // namespace

TEST_F(Broker, BuysSellsAndCancels) {
  // The cash of 1,000,000.00 would pay for exactly 62,500 shares at 16.00, but the fees leave no
  // room for the last lot of 100.
  EXPECT_EQ(cell(110, 201, {{130, "0"}, {140, "600000"}, {949, "16.00"}}), "62400股");
  const std::string purchase = enter(0, "600000", "16.00", "1000");
  // The open order holds 16,000.00 for the shares and 5.16 for fees.
  EXPECT_EQ(cell(104, 161), "16005.16");
  fill(purchase, 300);
  EXPECT_EQ(stateOf(purchase), "部成");
  fill(purchase, 700);  // the least commission is paid once
  EXPECT_EQ(cell(104, 301), "983994.84");
  // Shares bought today cannot be sold today. Their cost is 16,005.16 / 1,000, cut to 16.005, so
  // fees are part of it.
  EXPECT_EQ(cellWhere(1114, 140, "600000", 201), "0");
  EXPECT_EQ(cellWhere(1114, 140, "600000", 202), "16.005");

  const std::string sale = enter(1, "000001", "44.00", "300");
  // The open sale holds 300 of 1,000 shares. Cancelling after 100 were sold gives 200 back, hence
  // the 900 below.
  EXPECT_EQ(cellWhere(1114, 140, "000001", 201), "700");
  fill(sale, 100);
  EXPECT_EQ(call(200, {{146, sale}}).code, 0);
  EXPECT_EQ(stateOf(sale), "部撤");
  EXPECT_EQ(call(200, {{146, sale}}).text, "该委托不可撤单");
  EXPECT_EQ(cellWhere(1114, 140, "000001", 201), "900");
  // The 100 shares bring 4,400.00 less 7.24 of fees, added to 983,994.84. The next line shows that
  // the proceeds do not yet raise field 302.
  EXPECT_EQ(cell(104, 301), "988387.60");
  EXPECT_EQ(cell(104, 302), "983994.84");
  EXPECT_EQ(call(1118).rows.back().at(300), "988387.60");

  const std::string open = enter(0, "600000", "16.00", "100");
  // Another customer's order is answered as if it did not exist.
  EXPECT_EQ(call(200, {{120, "40001"}, {146, open}}).text, "该委托不存在");
  EXPECT_EQ(broker::rejectOrder(books, open + " 测试"), std::nullopt);
  EXPECT_EQ(stateOf(open), "废单");
  // The rejection has to release what the order held.
  EXPECT_EQ(cell(104, 161), "0.00");
}

TEST_F(Broker, TheNextDayFreesWhatWasBoughtAndSold) {
  fill(enter(0, "600000", "16.00", "1000"), 1000);
  fill(enter(1, "000001", "44.00", "300"), 300);
  // Selling 1,000 of 204001 lends 100,000.00, which field 280 shows until the next day. The
  // application after it holds 1,000 x 8.50 = 8,500.00.
  fill(enter(1, "204001", "9.000", "1000"), 1000);
  enter(58, "920101", "8.50", "1000");
  EXPECT_LT(money(104, 302), money(104, 301));
  EXPECT_EQ(cell(104, 161) + " " + cell(104, 280), "8500.00 100000.00");
  // The day is run to its end first. Then the world turns to the new day before the books, which
  // work on that world.
  goTo(24, 0);
  world.beginNextDay();
  books.beginNextDay();
  EXPECT_EQ(cellWhere(1114, 140, "600000", 201), "1000");
  EXPECT_EQ(cellWhere(1114, 140, "600000", 1094), "0.00");
  EXPECT_EQ(cell(104, 302), cell(104, 301));
  EXPECT_EQ(cell(104, 161) + " " + cell(104, 280), "0.00 0.00");
  EXPECT_EQ(call(1120).rows.back().at(300), cell(104, 301));
}

TEST_F(Broker, RefusesWithTheFirstReason) {
  // Several cases break more than one rule, and the code shows which check comes first: 600000 at
  // 19.00 for 150 shares is both outside the price limits and no whole lot, yet answers -203 and
  // not -205.
  const struct {
    int flag;
    std::string code, price, shares;
    Fields more;
    int refusal;
  } cases[] = {{0, "600005", "10.00", "100", {}, -201},
               {0, "999999", "10.00", "100", {}, -202},
               {0, "204001", near("204001"), "10", {}, -202},
               {0, "600000", "19.00", "150", {}, -203},
               {0, "600000", "15.52", "100", {}, -203},
               {0, "600000", "16.005", "100", {}, -203},
               {0, "600000", "18.98", "100", {}, -203},  // within the limits, but not the cage
               {1, "204001", "1.821", "10", {}, -203},
               {67, "688001", "", "200", {{166, "4"}}, -203},
               {67, "600000", "1.000", "100", {{166, "3"}}, -204},
               {102, "920001", near("920001"), "100", {}, -204},
               {91, "920001", near("920001"), "100", {}, -204},
               {0, "600000", "16.00", "150", {}, -205},
               {0, "600000", "16.00", "-100", {}, -205},
               {0, "688001", near("688001", -5), "199", {}, -205},
               {0, "300001", near("300001", -5), "300100", {}, -205},
               {1, "000001", "44.00", "150", {}, -205},
               {0, "600000", "16.00", "62500", {}, -206},
               {1, "000001", "44.00", "1100", {}, -206},
               {69, "600000", "16.00", "100", {}, -207},
               {0, "300006", near("300006", -5), "100", {}, -207},
               {0, "600000", "16.00", "100", {{125, "0"}}, -207},
               {0, "600000", "16.00", "100", {{123, "A100040001"}}, -207},
               {0, "600000", "16.00", "100", {{123, "0100010001"}, {125, "1"}}, -207},
               {0, "600000", "16.00", "100", {{121, "40001"}}, -207},
               {0, "400001", near("400001"), "100", {{123, "0900010001"}, {125, "60"}}, -207},
               {7, "600000", "16.00", "100", {}, -1}};
  for (const auto& one : cases) {
    const TradingAnswer answer = order(one.flag, one.code, one.price, one.shares, one.more);
    EXPECT_EQ(answer.code, one.refusal) << one.code << " " << one.price << " " << one.shares << " " << answer.text;
  }
  // A refused order leaves no trace in the day's orders.
  EXPECT_EQ(call(1102).total, 0);
  EXPECT_EQ(cell(110, 201, {{120, "40001"}, {130, "0"}, {140, "920001"}}), "0股");
  broker::changeAccount(books, "10001 rights=chinext 000001=150");
  // The account now has the right to chinext alone, so 688001 is refused for the missing right,
  // although 201 shares is a valid size there.
  EXPECT_EQ(order(0, "688001", near("688001", -5), "201").code, -207);
  // With 150 shares held, the odd 50 may be sold by themselves. The 150 of the table were refused
  // while the account held 1,000.
  enter(1, "000001", "44.00", "50");
}

TEST_F(Broker, OrdersStandInTheMarketsBook) {
  const Price bid = world.book(security("600000"))->best(Side::buy);
  const std::string waiting = enter(0, "600000", broker::priceText(security("600000"), bid), "700");
  // The order queues behind those already waiting at the same price.
  EXPECT_EQ(world.book(security("600000"))->level(Side::buy, 0).orders.back().shares, 700);
  // A price five steps below the old best bid means that the bids there were used up, so the
  // waiting order must be filled with them.
  world.post(security("600000")).movePrice(bid - 5);
  EXPECT_EQ(cellWhere(1102, 146, waiting, 163), "已成");

  // This is the lowest price the day allows, far enough from the market for the order to stay open
  // until the close.
  const std::string low = enter(0, "600000", "15.53", "100");
  goTo(14, 58);
  // No cancelling in the closing auction; at 15:00 the order lapses by itself and its money is
  // released.
  EXPECT_EQ(call(200, {{146, low}}).code, -201);
  goTo(15, 0);
  EXPECT_EQ(stateOf(low), "已撤");
  EXPECT_EQ(cell(104, 161), "0.00");
  EXPECT_EQ(order(0, "600000", "16.00", "100").code, -201);
}

TEST_F(BrokerFixture, OrdersWaitForTheAuction) {
  goTo(9, 10);
  EXPECT_EQ(order(0, "600000", "18.98", "100").code, -201);
  goTo(9, 21);
  // The same order is refused at 09:35 for the price cage, which does not apply in the opening
  // auction.
  const std::string number = enter(0, "600000", "18.98", "100");
  EXPECT_EQ(order(67, "600000", "", "100", {{166, "4"}}).code, -204);
  // From 09:20 until the opening auction ends, orders can be entered but not cancelled.
  EXPECT_EQ(call(200, {{146, number}}).code, -201);
  goTo(9, 26);
  // The fill is at the opening price, not at the 18.98 that was bid, and bears the auction's time
  // although the clock has gone on to 09:26.
  EXPECT_EQ(cell(1108, 153), broker::priceText(security("600000"), world.tape(security("600000")).open));
  EXPECT_EQ(cell(1108, 143), "09:25:00");
}

TEST_F(BrokerFixture, MarketOrdersGoAsFarAsTheirType) {
  // The expected fills count only the orders laid out below, so the world's own trading must not
  // disturb them.
  world.quiet();
  goTo(9, 35);
  const struct {
    std::string code, type, shares, state;
    int filled;
  } cases[] = {{"000003", "1", "200", "部成", 100}, {"000005", "2", "100", "已报", 0},
               {"000006", "3", "700", "部撤", 600}, {"000007", "4", "700", "部撤", 500},
               {"000008", "5", "700", "已撤", 0},   {"000009", "5", "600", "已成", 600},
               {"600001", "6", "700", "部成", 500}};
  for (const auto& one : cases) {
    const Price close = security(one.code).previousClose;
    TradingPost& post = world.post(security(one.code));
    post.place(Side::buy, {.price = close - 1, .shares = 100});
    // Six levels hold 100 shares each, 600 in all. An order for 700 thus gets 600 with type 3, 500
    // from the best five levels with type 4, and nothing with type 5, which fills whole or not at
    // all.
    for (int level = 0; level < 6; ++level) post.place(Side::sell, {.price = close + level, .shares = 100});
    const std::string number = enter(67, one.code, "1.000", one.shares, {{166, one.type}});
    EXPECT_EQ(stateOf(number), one.state) << one.type;
    EXPECT_EQ(books.order(std::stoi(number))->filled, one.filled) << one.type;
    if (one.type == "6") {
      // The 200 shares left over rest as a bid at the last price paid, the fifth level.
      EXPECT_EQ(post.book().best(Side::buy), close + 4);
    }
    // Takes away whatever still rests. For orders that are already finished the refusal is
    // ignored, and the bid laid out at the start must be the best again.
    call(200, {{146, number}});
    EXPECT_EQ(post.book().best(Side::buy), close - 1) << one.type;
  }
  EXPECT_EQ(cell(104, 161), "0.00");
}

TEST_F(Broker, EachBoardHasItsListsAndItsCancel) {
  const struct {
    int function, flag;
    std::string code, shares;
    Fields more;
    int list;
    Fields asked, cancel;
  } boards[] = {
      {202, 0, "920001", "101", {{125, "60"}}, 1412, {{125, "12"}, {362, "PC.Stock.XSBWTCD_bjs"}}, {}},
      {202, 0, "400001", "100", {{125, "12"}}, 1412, {{362, "PC.Stock.XSBWTCD"}}, {}},
      {1384, 102, "688001", "201", {{166, "10"}}, 1544, {{362, "PC.Stock.KCB_wtcd"}}, {{130, "102"}}},
      {202, 102, "300001", "100", {{166, "10"}}, 1560, {{362, "PC.Stock.cdcx_cybph"}}, {}},
      {1450, 0, "00001", "200", {{125, "40"}, {166, "3"}, {397, "8"}}, 1460, {{397, "8"}}, {{1227, "CANCEL"}}},
      {1450, 0, "00001", "200", {{125, "41"}, {166, "2"}, {397, "8"}}, 1460, {{397, "12"}}, {{1227, "CANCEL"}}}};
  // Nine ticks below the last price, so that the purchases rest and can be listed and cancelled.
  for (const auto& board : boards)
    enter(board.flag, board.code, near(board.code, -9), board.shares, board.more, board.function);
  // Six orders were entered, but the two of function 1450 are missing from this list.
  EXPECT_EQ(call(1100).total, 4);
  // A copy, because the cancel fields are completed with the number the list gives.
  for (auto board : boards) {
    const TradingAnswer list = call(board.list, board.asked);
    ASSERT_EQ(list.total, 1) << board.code;
    EXPECT_EQ(list.rows[0].at(140), board.code);
    if (board.function == 1450)
      EXPECT_EQ(list.rows[0].at(234), board.more.at(166) == "3" ? "增强限价盘" : "竞价限价盘");
    board.cancel.insert({{146, list.rows[0].at(146)}, {140, board.code}});
    // Function 200 cancels what 202 entered; the others cancel through the function that took the
    // order.
    EXPECT_EQ(call(board.function == 202 ? 200 : board.function, board.cancel).text, "");
    EXPECT_EQ(call(board.list, board.asked).total, 0) << board.code;
  }
  // Cancels use up no order numbers.
  EXPECT_EQ(books.lastOrderNumber(), 6);
}

TEST_F(Broker, PaysEachSecurityInItsMoney) {
  // Paid from the dollar account, while the yuan balance stays untouched.
  fill(enter(0, "900901", near("900901", -20), "100"), 100);
  EXPECT_EQ(cellWhere(104, 132, "0", 301), "1000000.00");
  EXPECT_LT(std::stod(cellWhere(104, 132, "1", 301)), 10'000);

  fill(enter(0, "00001", "1.000", "200", {{125, "40"}}, 1450), 200);
  // The other 5.00 of the 187.00 paid are fees.
  EXPECT_EQ(cell(1456, 301), "999813.00");  // 200 Hong Kong dollars are 182 yuan
  EXPECT_EQ(cell(1458, 201, {{397, "8"}}), "200");
  const Fields lastWeek{{126, "20260223"}, {127, "20260301"}};
  EXPECT_EQ(cell(1498, 142, lastWeek), "20260227");
  // These two days are a weekend, so there is nothing to list.
  EXPECT_EQ(call(1498, {{126, "20260228"}, {127, "20260301"}}).total, 0);

  fill(enter(1, "204001", "9.000", "1000"), 1000);
  EXPECT_EQ(cell(104, 280), "100000.00");
  // From 999,813.00 go the 100,000.00 lent and a fee of 1.00.
  EXPECT_EQ(cell(104, 301), "899812.00");
  EXPECT_EQ(cell(1124, 1092, {{140, "204007"}}), "7");
  // Money counts in hundredths: the cash of 899,812.00, the 100,000.00 lent and the value in field
  // 205 make up the total in field 310.
  EXPECT_EQ(cell(104, 300) + " " + cell(104, 310),
            "899812.00 " + broker::moneyText(89'981'200 + 10'000'000 + money(104, 205)));
  // At 100.00 apiece the cash would reach for 8,998, which is rounded down to a multiple of ten.
  EXPECT_EQ(cell(110, 201, {{130, "0"}, {140, "204001"}, {362, "MAC.Stock.Sell"}}), "8990张");
  EXPECT_EQ(cell(110, 201, {{130, "0"}, {140, "204001"}, {362, "MAC.Stock.Buy"}}), "0张") << "borrowing takes a pledge";

  fill(enter(0, "019701", "100.000", "10"), 10);
  EXPECT_EQ(cell(104, 301), "898794.49") << "with the bond's interest of 1.25 and the fees";
}

TEST_F(Broker, SellsOddLotsOfHongKongApart) {
  customer = "30001";
  const Fields odd{{125, "40"}, {234, "1"}}, whole{{125, "40"}};
  const auto most = [&](Fields asked) {
    asked.insert({{130, "1"}, {140, "00001"}, {397, "8"}});
    return cell(1452, 201, asked);
  };
  EXPECT_EQ(most(whole) + " " + most(odd), "450股 50股");
  // 450 is the most that may be sold, but not a whole number of lots. The next order asks for
  // whole lots as odd ones, and 51 is one more than the odd shares held.
  EXPECT_EQ(order(1, "00001", near("00001"), "450", whole, 1450).code, -205);
  EXPECT_EQ(order(1, "00001", near("00001"), "200", odd, 1450).code, -205);
  EXPECT_EQ(order(1, "00001", near("00001"), "51", odd, 1450).code, -206);
  enter(1, "00001", near("00001", 9), "50", odd, 1450);
  EXPECT_EQ(cell(1462, 234), "限价盘");
}

TEST_F(Broker, TheCategoryChoosesBetweenSecuritiesOfOneCode) {
  const TradingAnswer rules = call(178, {{140, "163901"}});
  ASSERT_EQ(rules.total, 2);
  EXPECT_EQ(rules.rows[0].at(133) + rules.rows[1].at(133), "份张");
  // Category 1 picks the second of the two securities, the bond, whose name the order list then
  // has to show.
  enter(0, "163901", "99.000", "10", {{125, "1"}});
  EXPECT_EQ(cell(1102, 141, {{125, "0"}, {123, "0100010001"}}), "示范公司债");
  EXPECT_EQ(cell(1102, 144), "10");
  // Type 3 is missing here, which is why the table of refusals has 600000 turning it down with
  // -204.
  EXPECT_EQ(cell(178, 166, {{140, "600000"}}), "0,4,6,");
}

TEST_F(Broker, TradesOutsideTheBook) {
  // The 1,500 shares cover the three sales of 500 below; the one under number 8 finds no partner
  // and keeps its shares held.
  broker::changeAccount(books, "30011 920001=1500");
  books.account("30011")->holders.push_back({broker::Category::beijing, "0900030011"});
  const std::string price = near("920001"), block = enter(91, "920001", price, "500", {{241, "7"}});
  enter(92, "920001", price, "500", {{120, "30011"}, {241, "8"}});
  EXPECT_EQ(stateOf(block), "已报");
  // Both sides must give the same number in field 241; 8 did not meet 7, but this sale does.
  enter(92, "920001", price, "500", {{120, "30011"}, {241, "7"}});
  EXPECT_EQ(stateOf(block), "已成");
  const std::string agreed = near("920001", 9), late = enter(94, "920001", agreed, "500", {{241, "9"}});

  const PriceRange limits = dayLimits(security("688001"));
  // One bid at the top of the day's range and one at the bottom. At 15:05 the first is filled at
  // the closing price, not at its own, and the second is void because it bids less than the close.
  const std::string high = enter(102, "688001", broker::priceText(security("688001"), limits.highest), "200");
  const std::string low = enter(102, "688001", broker::priceText(security("688001"), limits.lowest), "200");
  goTo(15, 4);
  EXPECT_EQ(stateOf(high), "已报");
  goTo(15, 5);
  EXPECT_EQ(cell(1548, 153), near("688001"));
  EXPECT_EQ(stateOf(low), "废单");
  EXPECT_EQ(stateOf(late), "已报") << "a late block trade waits for its partner, too";
  enter(95, "920001", agreed, "500", {{120, "30011"}, {241, "9"}});
  EXPECT_EQ(cellWhere(1416, 146, late, 153), agreed);
}

TEST_F(Broker, ConvertsAndPutsBackBonds) {
  const Security& share = security(security("123001").shareCode);
  enter(0, "123001", "", "60", {}, 204);
  // 60 bonds of 100.00 are 600,000 hundredths. The division drops the fraction of a share, which
  // is paid out in cash and appears as the remainder below.
  EXPECT_EQ(cellWhere(1114, 140, share.code, 200), std::to_string(600'000 / share.previousClose));
  // Of 100 bonds only 40 are left after the conversion.
  EXPECT_EQ(order(1, "123001", "98.000", "50", {}, 204).code, -206);
  EXPECT_EQ(order(1, "123001", "100.010", "40", {}, 204).text, "回售价格不能高于100元");
  enter(1, "123001", "98.000", "40", {}, 204);
  // The 40 bonds bring 4,000.00, that is 100.00 each, although 98.000 was entered.
  EXPECT_EQ(money(104, 301), 100'000'000 + 400'000 + 600'000 % share.previousClose);
  EXPECT_EQ(cellWhere(1114, 140, "123001", 200), "no row");
  EXPECT_EQ(cell(1102, 130) + call(1102).rows.back().at(130), "51") << "both are sales";
}

TEST_F(Broker, TakesApplicationsWithinTheQuota) {
  const TradingAnswer issues = call(1380);
  ASSERT_EQ(issues.total, 4);
  // Applies for each issue at its own price with the largest number it allows.
  for (const Fields& issue : issues.rows) enter(0, issue.at(140), issue.at(418), issue.at(131), {{125, issue.at(125)}});
  EXPECT_EQ(call(1102, {{1227, "1"}}).total, 4);
  EXPECT_EQ(call(1100).total, 0) << "nobody leaves a lottery";
  EXPECT_EQ(cell(1102, 131), "新股配售");
  // A lottery application holds no money, unlike the application with flag 58 further down, which
  // holds the full 8,500.00.
  EXPECT_EQ(cell(104, 161), "0.00");
  EXPECT_EQ(order(0, "301211", "18.60", "500").text, "该新股今日已申购");
  EXPECT_EQ(order(0, "301211", "18.60", "10000", {{120, "20002"}}).code, -206);

  const std::string code = cell(1396, 140, {{362, "PC.Stock.NewGZIPO_bjs"}});
  enter(58, code, "8.50", "1000");
  EXPECT_EQ(cell(104, 161), "8500.00");
  EXPECT_EQ(order(62, cell(1394, 140, {{362, "PC.Stock.NewGZXJWT"}}), "9.00", "100").code, -203);
}

TEST_F(Broker, MovesMoneyWithItsBanks) {
  const std::vector<Fields> links = call(908).rows;
  ASSERT_EQ(links.size(), 3u);
  const auto transfer = [&](std::size_t link, int direction, std::string sum, Fields more = {}) {
    more.insert(
        {{1103, links[link].at(1103)}, {132, links[link].at(132)}, {1108, std::to_string(direction)}, {1107, sum}});
    // Direction 0 brings money from the bank to the broker and 1 sends it back, as the balances
    // below show.
    return call(900, more).text;
  };
  const auto balanceAt = [&](std::size_t link) {
    return cell(904, 1109, {{1103, links[link].at(1103)}, {113, "1"}, {135, "123456"}, {1104, "123456"}});
  };
  EXPECT_EQ(transfer(1, 0, "100.05"), "");
  EXPECT_EQ(transfer(2, 1, "10"), "");
  EXPECT_EQ(transfer(1, 1, "2000000"), "可取资金不足");
  // Less than a hundredth cannot be booked.
  EXPECT_EQ(transfer(1, 0, "0.001"), "转账金额无效");
  EXPECT_EQ(transfer(0, 0, "1", {{135, "123456"}, {1104, "1"}}), "银行密码错误");
  EXPECT_EQ(transfer(0, 1, "1", {{1104, "123456"}}), "资金密码错误");
  EXPECT_EQ(cellWhere(104, 132, "0", 301) + " " + cellWhere(104, 132, "1", 301), "1000100.05 9990.00");
  EXPECT_EQ(balanceAt(0) + " " + balanceAt(1) + " " + balanceAt(2), "500000.00 499899.95 500010.00");
  // Only the two transfers that went through are recorded.
  EXPECT_EQ(call(902, {{126, "20260302"}, {127, "20260302"}}).total, 2);
  EXPECT_EQ(call(132, {{228, links[2].at(1103)}}).code, -1);
  EXPECT_EQ(call(132, {{228, links[1].at(1103)}, {229, links[0].at(1103)}}).code, 0);
  // The 500,000.00 at the first bank have moved to the second, on top of its 499,899.95.
  EXPECT_EQ(balanceAt(0) + " " + balanceAt(1), "0.00 999899.95");
}

TEST_F(Broker, KnowsItsCustomers) {
  const std::vector<Fields> combined = call(100, {{120, "30001"}}).rows;
  ASSERT_EQ(combined.size(), 2u);
  EXPECT_EQ(combined[0].at(125) + combined[0].at(281) + combined[1].at(281), "901");
  EXPECT_EQ(call(1122, {{120, "30001"}}).total, 7);
  EXPECT_EQ(call(1122, {{120, "30001"}, {121, "30012"}, {125, "0"}}).total, 2);
  EXPECT_EQ(call(1114, {{120, "40001"}}).total, 45);
  EXPECT_EQ(call(1114, {{120, "50001"}}).total, 0);
  EXPECT_EQ(call(1110).total, 5);
  EXPECT_EQ(call(1104, {{126, "20260223"}, {127, "20260227"}}).total, 2);

  const std::string token = cell(100, 1248);
  // The empty password stops the fixture from adding its usual one, and empty fields are not sent,
  // so the token alone has to log in. Changing the password makes both the old one and the token
  // useless.
  EXPECT_EQ(call(100, {{134, ""}, {1248, token}}).code, 0);
  EXPECT_EQ(call(106, {{136, "654321"}}).code, 0);
  EXPECT_EQ(call(104).code, -1);
  EXPECT_EQ(call(100, {{134, ""}, {1248, token}}).code, -1);
  EXPECT_EQ(call(108, {{134, "654321"}, {135, "123456"}, {137, "111111"}}).code, 0);
  EXPECT_EQ(call(346, {{134, "654321"}, {1228, "自选股"}, {1227, "eJw="}}).code, 0);
  EXPECT_EQ(cell(348, 1227, {{134, "654321"}, {1228, "自选股"}}), "eJw=");
}

TEST_F(Broker, NoticesHaveARowForEachButton) {
  const auto flagsFor = [&](Fields fields) {
    std::string flags;
    // One character for each row, so "12" means two rows and so two buttons.
    for (const Fields& row : call(198, fields).rows) flags += row.at(1223);
    return flags;
  };
  EXPECT_EQ(flagsFor({{391, "600000"}}), "0");
  EXPECT_EQ(flagsFor({{391, "300004"}}), "12");
  EXPECT_EQ(flagsFor({{391, "300006"}}), "2");
  EXPECT_TRUE(cell(198, 149, {{391, "300004"}}).ends_with("{T}2{T}同意,不同意{T}风险揭示书{T}"));
  // Sending back the 1284 value of the notice counts as consent: the answer is then the same as
  // for a security without a notice.
  EXPECT_EQ(flagsFor({{391, "300004"}, {1284, cell(198, 1284, {{391, "300004"}})}}), "0");
}

TEST_F(CreditAccount, BorrowsAndRepaysMoney) {
  EXPECT_EQ(call(3318).total, 3);
  EXPECT_EQ(call(3200).rows.at(0).size(), 18u);
  EXPECT_EQ(cell(3200, 301), "1000000.00");
  const broker::Money debt = money(3200, 1163), margin = money(3200, 1173);
  const std::string number = enter(69, "600000", "16.00", "1000");
  // The order takes 16,005.16 of margin on entry, fees included. Only the fill turns it into debt,
  // and the customer's own cash stays untouched.
  EXPECT_EQ(money(3200, 1173), margin - 1'600'516);
  fill(number, 1000);
  EXPECT_EQ(money(3200, 1163), debt + 1'600'516);
  EXPECT_EQ(cell(3200, 301), "1000000.00");
  EXPECT_EQ(order(69, "600000", "16.00", "62000").code, -206);

  enter(75, "", "", "1000", {{146, number}});
  // Repaying 1,000.00 towards this one order leaves 15,005.16 of it.
  EXPECT_EQ(cellWhere(3204, 146, number, 5670), "15005.16");
  EXPECT_EQ(call(170, {{113, "13"}, {1285, "0;1"}}).code, -1);
  // Puts the debt for 600000 first, so that the next repayment, which names no order, settles
  // exactly that one.
  EXPECT_EQ(call(170, {{113, "13"}, {1285, cellWhere(3286, 140, "600000", 1227) + "1"}}).code, 0);
  enter(75, "", "", "15005.16");
  EXPECT_EQ(cellWhere(3204, 146, number, 5670), "no row");
  EXPECT_EQ(cell(3200, 301), "983994.84");
  // The cash would cover this sum; the refusal concerns the amount itself.
  EXPECT_EQ(order(75, "", "", "900000").code, -205);

  fill(enter(76, "601398", near("601398", 5), "100"), 100);
  // The proceeds of this sale go to the debt and leave the cash as it was.
  EXPECT_LT(money(3200, 1163), debt);
  EXPECT_EQ(cell(3200, 301), "983994.84");

  const int due = std::stoi(cell(3318, 127));
  EXPECT_EQ(call(202, {{130, "93"}, {146, cell(3318, 759)}, {144, "20"}}).code, 0);
  EXPECT_EQ(std::stoi(cell(3318, 127)), addDays(due, 20));
  const broker::Money interest = money(3200, 1150);
  goTo(15, 0);
  EXPECT_EQ(money(3200, 1150), interest + money(3258, 1310));
  // A day costs 6% a year over 360 days; the tolerance of two hundredths allows for rounding.
  EXPECT_NEAR(double(money(3258, 1310)), double(money(3200, 1163)) * 0.06 / 360, 2);
}

TEST_F(CreditAccount, BorrowsAndReturnsShares) {
  fill(enter(70, "600000", "18.00", "1000"), 1000);
  EXPECT_EQ(cell(3200, 301), "1000000.00");  // the proceeds only buy the shares back
  EXPECT_EQ(order(71, "600000", "16.00", "1100").code, -206);
  fill(enter(71, "600000", "16.00", "1000"), 1000);
  EXPECT_EQ(cellWhere(3204, 140, "600000", 5669), "no row");
  // Selling at 18.00 and buying back at 16.00 gains 2,000.00, less 19.34 of fees for both trades.
  EXPECT_EQ(cell(3200, 301), "1001980.66");
  fill(enter(70, "688001", near("688001", 5), "583"), 583);
  EXPECT_EQ(order(71, "688001", near("688001", 5), "584").code, -206) << "no more than closes the debt";

  EXPECT_EQ(order(73, "000001", "", "400").code, -206);
  enter(73, "000001", "", "300");
  // Shares can be handed back without a trade: 300 of the 1,000 owed are gone.
  EXPECT_EQ(cellWhere(3204, 140, "000001", 5669), "700");
  EXPECT_EQ(money(104, 301) + money(104, 161) + money(104, 205), money(3200, 310)) << "as clients add it up";
  EXPECT_GT(money(104, 1197), 0);
  EXPECT_EQ(cell(110, 1171, {{130, "66"}}), "0.00") << "all that is owed for the loan is interest";
  EXPECT_EQ(order(66, "", "", "1", {{132, "1"}}).code, -206) << "nothing is owed in dollars";
  // Pays exactly the interest reported as owed, so nothing may remain.
  enter(66, "", "", cell(110, 1170, {{130, "66"}}));
  EXPECT_EQ(cell(3200, 1170), "0.00");
}

TEST_F(CreditAccount, TakesCollateralFromItsOrdinaryAccount) {
  const Fields ordinary{{298, "20002"}, {158, "123456"}};
  EXPECT_EQ(call(1122, {{113, "1"}, {298, "20002"}, {158, "1"}}).code, -1);
  EXPECT_EQ(cell(1122, 121, ordinary), "20002");
  EXPECT_EQ(cell(110, 201, {{130, "74"}, {140, "000002"}, {121, "20002"}, {166, "0"}}), "1000股");
  EXPECT_EQ(cell(110, 201, {{120, "30001"}, {130, "74"}, {140, "600000"}, {123, "A100030011"}, {166, "0"}}), "2000股");
  // The password is right, but the account is not this customer's own ordinary one.
  EXPECT_EQ(order(74, "000002", "0.00", "100", {{298, "10001"}, {158, "123456"}}).code, -1);
  enter(74, "000002", "0.00", "100", ordinary);
  // The 100 shares move between the two accounts: 1,000 becomes 1,100 here and 900 there, with no
  // trade.
  EXPECT_EQ(cellWhere(1114, 140, "000002", 200), "1100");
  EXPECT_EQ(cellWhere(3240, 140, "000002", 200), "900");
  EXPECT_EQ(call(3260).total, 1);
}
