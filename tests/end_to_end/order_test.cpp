// From the login to the fill through the trading pages as they ship, with keys and clicks, against the broker on
// loopback.
#include "support/order_fixture.h"
#include "trading/login_notices.h"
#include "trading/trading_core.h"
#include "ui/quotes/lists/list_messages.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/recent_stocks.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/trading/grid/trade_table.h"
#include "ui/trading/screens/collateral_unlock.h"
#include "ui/trading/ticket_notices.h"
#include "ui/widgets/windows/window_host.h"

namespace {

// GoogleTest makes a new object of this for each test, so contract numbers begin at 1 again and
// orders() starts from 0. Several tests rely on both.
struct Order : testing::Test, OrderFixture {
  // Every shown button with this caption is clicked, whatever blanks pad it. Finding none is no
  // failure here, so the caller has to check for the effect of the click.
  static void clickButtons(const QString& title) {
    for (QAbstractButton* button : allShown<QAbstractButton>())
      if (button->text().trimmed() == title) button->click();
  }
  // Gives an empty string as long as no security is stored under the key, because an invalid
  // QVariant turns into an empty map. That lets the tests poll it.
  QString onStockPage() const {
    return application->CentervalueForKey(kStockPageSecurity).toMap().value("ZQCODE").toString();
  }
};

}  // namespace

// Each step builds on the figures the one before has left: contract 1 is bought and filled, then
// contract 2 sells an older holding. A step added in between shifts the funds and contract numbers
// expected further down.
TEST_F(Order, FromTheLoginToTheFill) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  type("600000");  // the code field has the keys
  ASSERT_TRUE(comesTo(funds, "1000000.00"));
  EXPECT_EQ(user().ticket.field(code).name(), "蓝豆电子");
  EXPECT_EQ(user().text(shareholder), "沪A A100010001");
  // The ticket fills in a price from the market by itself, so anything from 15.45 to 19.05 will
  // do.
  EXPECT_NEAR(user().text(price).toDouble(), 17.25, 1.8);
  EXPECT_TRUE(user().hasFocus(quantity));

  user().type(price, "16.00");
  // The click has to be remembered until the maximum arrives. At 16.00 the funds would pay for
  // 62500 shares exactly, but the costs need room too, which leaves 62400 in lots of 100, and half
  // of that is 31200.
  user().click(half);  // before the maximum at that price is known
  EXPECT_TRUE(comesTo(maximum, "62400"));
  EXPECT_EQ(user().text(quantity), "31200");

  type("1000");  // in place of that figure
  press(Qt::Key_Return);
  // The first alert is the question with all the details, the second one the outcome. Both have to
  // be taken in this order before the request is looked at.
  EXPECT_TRUE(says(nextAlert(), {"买入", "600000 蓝豆电子", "16.00 元", "1000 股", "A100010001"}));
  EXPECT_TRUE(says(nextAlert(), {"委托已提交,合同号是1"}));
  // Lists the named fields of the request in the order asked for: flag (0 buys), code, price,
  // quantity, price type and shareholder account.
  EXPECT_EQ(sent(202, {130, 140, 145, 144, 166, 123}), "0 600000 16.00 1000 0 A100010001");
  // Joining the four texts checks at once that each of them is empty after a successful order.
  EXPECT_EQ(user().text(code) + user().text(price) + user().text(quantity) + user().text(maximum), "");
  EXPECT_TRUE(user().hasFocus(code));
  // An order also puts its security into the watch list.
  EXPECT_TRUE(VyrCore::sharedInstance().IsRealInZxg("600000", 1));

  ASSERT_TRUE(open({"普通交易", "买入", "当日委托"}));
  EXPECT_TRUE(rowWith("已报").contains("600000"));

  market.run("fill 1 1000");
  ASSERT_TRUE(open({"普通交易", "买入", "当日成交"}));
  EXPECT_TRUE(rowWith("600000").contains("1000"));
  ASSERT_TRUE(enter("600000"));
  // 1000 shares at 16.00 take 16000.00 and the costs 5.16, which leaves 983994.84 of 1000000.00.
  EXPECT_EQ(user().text(funds), "983994.84");
  ASSERT_TRUE(open({"普通交易", "卖出"}) && enter("600000"));
  EXPECT_TRUE(comesTo(maximum, "0")) << "bought today";

  // Picking a holding leads to a ticket for selling it, so the test waits for one instead of
  // opening the page itself.
  ASSERT_TRUE(open({"普通交易", "持仓"}) && pick("000001") && reaches(shown<OrderTicketBase>));
  ASSERT_TRUE(comesTo(maximum, "1000"));
  user().type(price, "44.00");
  // A step up from the empty field gives one lot, the 100 that is expected in the request. Flag 1
  // there means selling.
  user().step(quantity, true);
  EXPECT_TRUE(says(confirm(), {"卖出", "深A", "合同号是2"}));
  EXPECT_EQ(sent(202, {130, 140, 145, 144}), "1 000001 44.00 100");
  // Two orders were confirmed and no more than two may have arrived, so neither was sent twice.
  EXPECT_EQ(orders(), 2u);
}

TEST_F(Order, ACancelFreesWhatTheTicketCanOrder) {
  // The list of orders to cancel is opened below the selling ticket, so both are on the page when
  // the cancel goes through.
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "卖出", "撤单"}) && enter("000001"));
  user().type(price, "44.00");
  user().type(quantity, "400");
  confirm();
  // The holding is 1000 shares and the open order ties up 400 of them, so 600 are left. The code
  // is entered again because the order has emptied the ticket.
  ASSERT_TRUE(enter("000001") && comesTo(maximum, "600"));
  ASSERT_TRUE(pick("000001"));
  EXPECT_TRUE(says(nextAlert(), {"撤单确认"}) && says(nextAlert(), {"撤单已提交"}));
  // Nothing is entered after the cancel: the ticket has to ask for the maximum again on its own,
  // and the 400 shares are back in it.
  EXPECT_TRUE(comesTo(maximum, "1000"));
}

TEST_F(Order, ARefreshedListBringsTheTicketsFundsAlong) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}) && enter("600000"));
  user().type(price, "16.00");
  user().type(quantity, "1000");
  confirm();
  ASSERT_TRUE(enter("600000"));
  EXPECT_EQ(user().text(funds), "983994.84");
  user().type(price, "16.00");
  user().type(quantity, "300");
  // 983994.84 at 16.00 is enough for 61499 shares, hence 61400 in whole lots.
  ASSERT_TRUE(comesTo(maximum, "61400"));

  // The rejection gives the money back at the broker. The ticket hears of it through the refreshed
  // list, and must take over the new funds and maximum without touching the price and quantity
  // already typed.
  market.run("reject 1 x");
  clickButtons("刷新");
  EXPECT_TRUE(comesTo(funds, "1000000.00") && comesTo(maximum, "62400"));
  EXPECT_EQ(user().text(price) + ' ' + user().text(quantity), "16.00 300");
}

TEST_F(Order, AllOfTheMaximumStaysAllWhenThatChanges) {
  const QStringList buying{"普通交易", "买入"};
  ASSERT_TRUE(logIn("10001") && open(buying) && enter("600000"));
  user().type(price, "16.00");
  // This choice stays in force: from here on the quantity follows the maximum until something else
  // is typed. A price of 16.10 therefore turns 62400 into 62000.
  user().click(all);
  ASSERT_TRUE(comesTo(maximum, "62400"));
  EXPECT_EQ(user().text(quantity), "62400");
  user().type(price, "16.10");
  ASSERT_TRUE(comesTo(maximum, "62000"));
  EXPECT_EQ(user().text(quantity), "62000");

  // Halves the funds behind the program's back. Leaving the page and coming back makes the ticket
  // ask again: 500000 at 16.10 is enough for 31055 shares, so 31000 in lots.
  market.run("account 10001 funds=500000");
  ASSERT_TRUE(open({"普通交易", "持仓"}) && open(buying) && comesTo(maximum, "31000"));
  EXPECT_EQ(user().text(quantity), "31000");

  user().click(order);
  // The question about 31000 shares stays open from here. The figure in the form must not move
  // under it, even when the maximum does.
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  market.run("account 10001 funds=1000000");
  // The notice is posted directly, since the modal question keeps the user from clicking anything
  // on the page.
  NotificationCenter::shared().post(notice::kListRefreshed);
  ASSERT_TRUE(comesTo(maximum, "62000"));
  EXPECT_EQ(user().text(quantity), "31000") << "the user is being asked about it";
  // Closing the question declines the order. Only then may the quantity catch up with the maximum
  // of 62000.
  QApplication::activeModalWidget()->close();
  EXPECT_TRUE(comesTo(quantity, "62000"));

  market.run("account 10001 funds=500000");
  // The form still goes by 1000000 here. The click itself has to fetch the new funds, or the
  // quantity would be 62000.
  user().click(all);
  EXPECT_TRUE(comesTo(quantity, "31000")) << "all there is now, though no list has been asked since";
}

// With a marked row, with hundreds of rows, and on a page that stands alone.
TEST_F(Order, WhoIsSentToAListFindsHisOrderThere) {
  market.run("account 10001 orders=300");
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入", "撤单"}));
  // ASSERT_TRUE can't be used in a lambda that returns a value, so the answer to the code is
  // handed back for the caller to assert. The form is filled in either way.
  const auto fillIn = [&](const QString& shares) {
    const bool isAnswered = enter("600000");
    user().type(price, "16.00");
    user().type(quantity, shares);
    return isAnswered;
  };
  ASSERT_TRUE(fillIn("300") && says(confirm(), {"委托已提交"}));
  // Picking the row marks it and asks about a cancel. The answer 取消 leaves the order alone but the
  // row marked, which is the state the first round below starts from.
  ASSERT_TRUE(pick("300"));
  EXPECT_TRUE(nextAlert("取消").startsWith("撤单确认"));

  const QStringList beside{"普通交易", "买入", "当日委托"}, alone{"普通交易", "查询", "当日委托"};
  // Each round orders a different number of shares, by which its row is told from the 300 others.
  // The first stays with the list that is open, the second has 当日委托 below the ticket, the third
  // goes to that list on a page without a ticket.
  for (const auto& [shares, list] :
       {std::pair<QString, QStringList>{"12300", {}}, {"12400", beside}, {"12500", alone}}) {
    SCOPED_TRACE(shares.toStdString());
    // Reads as "if this is the round, then open the list". Waiting for a row with 已撤 makes sure
    // that the list was loaded before the order exists, so it has to be asked for again to show
    // it.
    ASSERT_TRUE(list != beside || (open(beside) && !rowWith("已撤").isEmpty()));
    ASSERT_TRUE(fillIn(shares));
    // Both faults leave the outcome unknown. The timeout gives the third round time to change the
    // page before the report comes; garbage is reported soon.
    market.run(list == alone ? "order-timeout" : "fault function=202 times=1 garbage");
    user().click(order);
    // Answers the question whether to order.
    nextAlert();
    ASSERT_TRUE(list != alone || (open(alone) && !rowWith("已撤").isEmpty()));
    EXPECT_TRUE(says(nextAlert(), {kOutcomeUnknownText.toString()}));
    // The time runs from the answered report, and the row has to be there within three seconds in
    // spite of the hundreds above it.
    QElapsedTimer sinceReport;
    sinceReport.start();
    EXPECT_TRUE(rowWith(shares).contains("600000"));
    EXPECT_LT(sinceReport.elapsed(), 3000);
  }
}

TEST_F(Order, ARefusedOrDeclinedOrderKeepsTheInput) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}) && enter("600000"));
  user().type(price, "19.00");
  user().type(quantity, "100");
  user().click(order);
  // The warning is a question. Declining it must send nothing, which the count of 0 proves before
  // the same order is confirmed and refused by the broker.
  EXPECT_TRUE(says(nextAlert("取消"), {"买入价格高于涨停价"}));
  EXPECT_EQ(orders(), 0u);
  EXPECT_TRUE(says(confirm(), {"失败", "证券系统返回的原因:"}));
  // Code 600000, price 19.00 and quantity 100 in one string: after a refusal nothing has to be
  // typed again.
  EXPECT_EQ(user().text(code) + user().text(price) + user().text(quantity), "60000019.00100");
}

TEST_F(Order, ALateOutcomeIsToldAndLeavesTheNextEntryAlone) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}) && enter("600000"));
  user().type(price, "16.00");
  user().type(quantity, "100");
  // The answer is held back for 1500 ms, the time in which the second click and the next entry
  // have to happen.
  market.run("fault function=202 times=1 delay 1500");
  user().click(order);
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  static_cast<QMessageBox*>(QApplication::activeModalWidget())->defaultButton()->click();
  // The order has to be at the broker before the second click, so that the click meets a request
  // under way. The final count of 1 shows that it sent nothing.
  ASSERT_TRUE(reaches([&] { return orders() == 1; }));
  user().click(order);
  user().type(code, "000001");
  user().type(price, "40.50");
  user().type(quantity, "300");
  // The report names 600000 although the form holds 000001 by now, so it has to come from the
  // order and not from the fields.
  EXPECT_TRUE(says(nextAlert(), {"600000", "合同号是1"}));
  EXPECT_EQ(user().text(code) + user().text(price), "00000140.50");
  EXPECT_EQ(orders(), 1u);
}

// Without the broker's word on the security, a bond counts in the unit of the branch.
TEST_F(Order, AQuantityTypedInAnotherUnitIsAskedForAgain) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}));
  // With both functions failing, the unit can't come from the broker.
  market.run("fault function=178 code -1 x");
  market.run("fault function=1124 code -1 x");
  user().type(code, "113001");
  user().type(quantity, "1");
  // The 1 was typed before the unit was known. Only when 手 is shown does the next key continue a
  // figure begun in another unit, and that 10 must not be sent.
  ASSERT_TRUE(reaches([] { return user().wording().contains("手") && !user().text(price).isEmpty(); }));
  user().press(quantity, Qt::Key_0);
  user().click(order);
  EXPECT_TRUE(says(nextAlert(), {"交易单位已变为手"}));

  user().type(quantity, "1");
  EXPECT_TRUE(says(confirm(), {"1 手", "已提交"}));
  // One 手 of this bond is ten pieces, and the request carries the pieces.
  EXPECT_EQ(sent(202, {144}), "10");
}

TEST_F(Order, AKickThatMeetsAListIsToldOnce) {
  for (const QString& list : QStringList{"当日委托", "撤单"}) {
    ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入", list}));
    ASSERT_TRUE(enter("600000"));
    market.run("kick 10001 别处登录");
    clickButtons("刷新");
    // Alerts read as title, a bar and the text. The refresh runs into the ended session as well,
    // so the empty answer that follows checks that there is no second alert.
    EXPECT_EQ(nextAlert(), "提示|别处登录");
    EXPECT_EQ(answerAlert(), "");
  }
}

TEST_F(Order, ALogoutOnTheOtherSideLeavesTheQuotes) {
  ASSERT_TRUE(logIn("20001", "信用资金账号") && open({"普通交易", "买入"}));
  user().type(code, "600000");
  const auto isQuoted = [] { return shown<OrderBookView>() && shown<OrderBookView>()->security().code == "600000"; };
  ASSERT_TRUE(reaches(isQuoted));
  // The notice for the credit account is posted by hand, without a real logout, so what is tested
  // is how the ordinary page takes it.
  NotificationCenter::shared().post(notice::kTradeLoggedOut, QString("20001 (信用)"), {{"SessionID", 1}});
  EXPECT_TRUE(isQuoted());
}

TEST_F(Order, F5OpensTheHoldingThatWasClicked) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}) && enter("600000"));
  // The buying ticket was given 600000, so F5 would go there if it looked at the ticket and not at
  // the clicked row.
  for (const auto& [page, held] : {std::pair(QString("持仓"), QString("510300")), {"买入", "000001"}}) {
    ASSERT_TRUE(open({"普通交易", page}) && !rowWith(held).isEmpty());
    const QTableView* list = shown<myTableView2>();
    // Searches the first column for the code. Without a hit value(0) is an invalid index, so the
    // row is awaited before.
    const QModelIndex cell = list->model()->match(list->model()->index(0, 0), Qt::DisplayRole, held).value(0);
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(cell).center());
    press(Qt::Key_F5);
    EXPECT_TRUE(reaches([&] { return onStockPage() == held; })) << onStockPage().toStdString();
    const QVariantList viewedLast = VyrCore::sharedInstance().GetLastReviewProtocol().GetReviews();
    // The list of viewed securities has the latest one first.
    EXPECT_EQ(viewedLast.value(0).toMap()["ZQCODE"].toString(), held);
  }
}

TEST_F(Order, TheHoldingInTheTicketIsMarkedBelowIt) {
  // Column 0 of the first selected row. Without a selection the index is invalid and the text
  // empty, which is how a missing mark is recognised.
  const auto marked = [] { return shown<myTableView2>()->selectionModel()->selectedRows().value(0).data().toString(); };
  ASSERT_TRUE(logIn("10001"));
  for (const QString& held : QStringList{"000001", "510300"}) {  // the first one comes before the list below
    ASSERT_TRUE(open({"普通交易", "持仓"}) && pick(held) && reaches(shown<OrderTicketBase>));
    EXPECT_EQ(user().text(code), held);
    EXPECT_TRUE(reaches([&] { return marked() == held; }));
  }
  ASSERT_TRUE(enter("600000"));
  EXPECT_EQ(marked(), "") << "it is no holding";

  // The pick in the list below opens the selling ticket with 510300. The buying ticket must keep
  // its own code and mark for the return.
  ASSERT_TRUE(open({"普通交易", "买入"}) && enter("000001") && pick("510300") && comesTo(code, "510300"));
  ASSERT_TRUE(open({"普通交易", "买入"}));
  EXPECT_EQ(user().text(code) + ' ' + marked(), "000001 000001") << "what was picked below it went to 卖出";
}

TEST_F(Order, TheFormFollowsTheSecurity) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}) && enter("600000"));
  EXPECT_EQ(user().ticket.choice(priceType).titles().size(), 3);
  ASSERT_TRUE(enter("300001") && user().choose(priceType, "五档即成剩撤"));
  // This price type needs no price, so the field gives way to a fixed text. Field 166 then carries
  // 4, where a limit order has 0.
  EXPECT_EQ(user().text(marketOrder), "市价委托");
  EXPECT_FALSE(user().ticket.shows(price));
  user().type(quantity, "100");
  EXPECT_TRUE(says(confirm(), {"五档即成剩撤", "合同号是"}));
  EXPECT_EQ(sent(202, {140, 166}), "300001 4");
  EXPECT_EQ(user().text(priceType), "限价委托");

  ASSERT_TRUE(enter("688001"));
  user().step(quantity, true);
  // The least order for this security is 200 shares, so the first step goes there and not to 100.
  EXPECT_EQ(user().text(quantity), "200");
  ASSERT_TRUE(user().choose(priceType, "对方最优价格"));
  EXPECT_TRUE(says(user().wording(), {"保护限价"}));

  window().activateWindow();
  ASSERT_TRUE(enter("600036") && reaches([&] { return window().isActiveWindow(); }));
  // No row was clicked on this page, so F5 takes the security in the ticket.
  press(Qt::Key_F5);
  EXPECT_TRUE(reaches([&] { return onStockPage() == "600036"; }));
  ASSERT_TRUE(open({"普通交易", "买入"}));

  user().ticket.cleanscreen();
  ASSERT_TRUE(enter("510300"));
  user().type(price, "3.1234");
  // This fund is priced in three decimals, so the fourth digit is not accepted.
  EXPECT_EQ(user().text(price), "3.123");

  user().type(code, "163901");
  // Several securities share this code. The answer is the caption of one of them, and shareholder
  // account and name have to follow that choice.
  EXPECT_TRUE(says(nextAlert("沪市  示范公司债"), {"对应多只股票"}));
  EXPECT_TRUE(comesTo(shareholder, "沪A A100010001"));
  EXPECT_EQ(user().ticket.field(code).name(), "示范公司债");

  ASSERT_TRUE(open({"普通交易", "卖出"}) && enter("204001"));
  EXPECT_TRUE(says(user().wording(), {"融券价格", "融券下单"}));
  EXPECT_TRUE(says(user().text(repoDays), {"实际占款天数"}));
}

TEST_F(Order, OnTheOtherBoards) {
  ASSERT_TRUE(logIn("10001"));
  // The function is part of each case because the page alone doesn't decide it: on 盘后买入 the share
  // 688001 goes out with 1384, the fund 510300 with 202, both under flag 102.
  const struct {
    QStringList path;
    QString security, count;
    int function;
    std::string fields;  // flag, code and quantity
  } cases[] = {{{"普通交易", "更多业务", "债券", "债券买入"}, "113001", "10", 202, "0 113001 10"},
               {{"普通交易", "更多业务", "债券", "转股"}, "123001", "10", 204, "0 123001 10"},
               {{"普通交易", "更多业务", "北交所", "买入"}, "920001", "100", 202, "0 920001 100"},
               {{"普通交易", "更多业务", "股转系统", "买入"}, "400001", "100", 202, "0 400001 100"},
               {{"普通交易", "更多业务", "盘后定价", "盘后买入"}, "688001", "200", 1384, "102 688001 200"},
               {{"普通交易", "更多业务", "盘后定价", "盘后买入"}, "510300", "100", 202, "102 510300 100"},
               {{"港股通", "沪港通买入"}, "00001", "400", 1450, "0 00001 400"}};
  for (const auto& each : cases) {
    ASSERT_TRUE(open(each.path) && enter(each.security)) << each.fields;
    ASSERT_TRUE(reaches([] { return !user().text(price).isEmpty(); })) << each.fields;
    user().type(quantity, each.count);
    EXPECT_TRUE(says(confirm(), {each.security, "已提交"}));
    EXPECT_EQ(sent(each.function, {130, 140, 144}), each.fields);
  }

  // The code must be stored under market 31 and not 71, or the watch list would hold the same
  // share in two ways.
  const QList<GroupStock> watched = VyrZXGManager::stocksOf(kDefaultGroup);
  EXPECT_TRUE(watched.contains(GroupStock{31, "00001"}) && !watched.contains(GroupStock{71, "00001"}))
      << "as its own page adds it";

  ASSERT_TRUE(open({"普通交易", "更多业务", "债券", "回售"}) && enter("123001"));
  EXPECT_TRUE(says(user().text(information), {"不能撤回"}));

  ASSERT_TRUE(open({"普通交易", "更多业务", "北交所", "大宗买入"}) && enter("920001"));
  user().type(quantity, "100000");
  user().click(order);
  EXPECT_TRUE(says(nextAlert(), {"请输入约定序号!"}));
  // The missing number stops the order, and the keys go where it has to be typed.
  EXPECT_TRUE(user().hasFocus(agreement));
  user().type(price, "9.00");
  user().type(counterShareholder, "A12345");
  user().type(agreement, "77");
  EXPECT_TRUE(says(confirm(), {"已提交"}));
  // The flag of a block trade, the agreed number and the counterparty's shareholder account.
  EXPECT_EQ(sent(202, {130, 241, 244}), "91 77 A12345");
  EXPECT_EQ(user().text(agreement) + user().text(counterShareholder), "A12345") << "the next one may be with him, too";
}

TEST_F(Order, NewSharesComeFromTheirLists) {
  ASSERT_TRUE(logIn("10001"));
  const struct {
    QStringList path;
    QString security, count;
    std::string fields;  // flag, code, price and quantity
  } cases[] = {{{"普通交易", "新股申购", "单只申购"}, "732216", "500", "0 732216 9.80 500"},
               {{"普通交易", "新股申购", "新债申购"}, "371226", "10", "0 371226 100.00 10"},
               {{"普通交易", "更多业务", "北交所", "发行申购"}, "920101", "100", "58 920101 8.50 100"},
               {{"普通交易", "更多业务", "股转系统", "询价委托"}, "400102", "100", "62 400102 6.00 100"}};
  for (const auto& each : cases) {
    ASSERT_TRUE(open(each.path) && pick(each.security)) << each.fields;
    // The page for new bonds has no maximum to wait for, so there the funds alone tell that the
    // answers have come.
    const bool showsMaximum = each.path.last() != "新债申购";
    ASSERT_TRUE(reaches([&] {
      return (!showsMaximum || user().text(maximum).toInt() > 0) && !user().text(funds).isEmpty();
    })) << each.fields;
    EXPECT_EQ(user().text(leastQuantity), each.count);
    // One step from the empty field gives the least quantity, which is why count is both the
    // expected label and the expected field of the request.
    user().step(quantity, true);
    EXPECT_TRUE(says(confirm(), {each.security, "已提交"}));
    EXPECT_EQ(sent(202, {130, 140, 145, 144}), each.fields);
    EXPECT_EQ(user().text(issuePrice), "");
  }
  const auto isWatched = [](const QString& security, int market) {
    return VyrCore::sharedInstance().IsRealInZxg(security, market);
  };
  EXPECT_FALSE(isWatched("732216", 1) || isWatched("371226", 0)) << "they will trade under another code";
  EXPECT_TRUE(isWatched("920101", 2));
}

TEST_F(Order, OnCredit) {
  ASSERT_TRUE(logIn("20001", "信用资金账号") && open({"信用交易", "融资买入"}) && enter("600000"));
  EXPECT_TRUE(reaches([] { return user().text(information).contains("维持担保比例"); }));
  user().type(price, "16.00");
  user().type(quantity, "1000");
  EXPECT_TRUE(says(confirm(), {"融资买入", "合同号是1"}));
  EXPECT_EQ(sent(202, {130}), "69");

  const auto ratio = [] { return user().text(information); };
  ASSERT_TRUE(open({"信用交易", "融资买入", "当日委托"}));
  // Kept for comparison: the ratio has to change once the refreshed list shows the fill.
  const QString beforeTheFill = ratio();
  market.run("fill 1 1000");
  clickButtons("刷新");
  EXPECT_TRUE(reaches([&] { return ratio() != beforeTheFill; }));

  ASSERT_TRUE(open({"信用交易", "直接还款还券"}));  // begins with 现金还款
  ASSERT_TRUE(reaches([] { return user().text(due).toDouble() > 1000; }));
  const double owed = user().text(due).toDouble();
  EXPECT_TRUE(user().hasFocus(amount));
  user().type(amount, "1000");
  EXPECT_TRUE(says(confirm(), {"现金还款", "1000 元", "已提交"}));
  // The debt falls by just the 1000 paid, written with two decimals as the form does.
  EXPECT_TRUE(comesTo(due, QString::number(owed - 1000, 'f', 2)));
  EXPECT_EQ(user().text(amount), "");

  // Fills in the debt of all contracts first, so that choosing a single one has something to
  // clear.
  user().click(allAmount);
  user().click(useContract);
  ASSERT_TRUE(pick("600036", &VyrWindowController::sharedInstance().myWindow()));
  // The number of the contract is taken from the text of the question, to be compared with the
  // form and with field 146 of the request.
  const QString question = nextAlert(), contract = question.section("流水号:", 1).trimmed();
  EXPECT_TRUE(says(user().text(chosenContract), {contract}));
  EXPECT_EQ(user().text(amount), "") << "it was that of all contracts";
  user().click(allAmount);
  const double debt = question.section("负债金额:", 1).simplified().section(' ', 0, 0).toDouble();
  // This name hides the button all for the rest of the test. For a debt of 1000.00 it has to lie
  // between 1000.00 and 1010.00.
  const double all = user().text(amount).toDouble();
  EXPECT_TRUE(debt < all && all < 1.01 * debt) << "it is paid with its interest";
  user().type(amount, "500");
  EXPECT_TRUE(says(confirm(), {"已提交"}));
  // Field 144 holds money here, not a number of shares.
  EXPECT_EQ(sent(202, {130, 144, 146}), "75 500 " + contract.toStdString());
}

TEST_F(Order, CollateralMovesBehindTheOrdinaryPassword) {
  const QStringList page{"信用交易", "账户业务", "担保品划转"};
  // Expects the lock screen to be shown. The password goes in as keys, the account as text, and
  // the result is left to the caller.
  const auto unlock = [&](const QString& password) {
    auto* account = dynamic_cast<TicketEntry*>(shown<DBPHZLockScreen>()->viewWithTag(DBPHZLockScreen::accountTag));
    account->setText("20002");
    QTest::keyClicks(shown<DBPHZLockScreen>()->viewWithTag(DBPHZLockScreen::passwordTag)->widget(), password);
    shown<DBPHZLockScreen>()->doneButtonClick();
  };
  ASSERT_TRUE(logIn("20001", "信用资金账号") && open(page));
  ASSERT_TRUE(shown<DBPHZLockScreen>() && !shown<OrderTicketBase>());
  for (const QString& wanted : QStringList{"请输入普通资金账号和密码!", "请输入普通资金账号!"}) {
    shown<DBPHZLockScreen>()->doneButtonClick();
    EXPECT_TRUE(says(nextAlert(), {wanted})) << "this broker can't do without them";
    EXPECT_EQ(window().focusWidget(), shown<DBPHZLockScreen>()->viewWithTag(DBPHZLockScreen::accountTag)->widget());
  }
  unlock("654321");
  EXPECT_TRUE(says(nextAlert(), {"密码"}));
  // Works on the same screen again, so a wrong password must not have closed it.
  unlock("123456");
  ASSERT_TRUE(reaches(shown<OrderTicketBase>));

  user().type(code, "600036");
  ASSERT_TRUE(comesTo(maximum, "2000"));
  EXPECT_EQ(user().text(ordinaryShareholder), "沪A A100020002");
  user().type(quantity, "100");
  EXPECT_TRUE(says(confirm(), {"担保品划入", "已提交"}));
  // Field 244 is the ordinary shareholder account and 298 the ordinary account just unlocked.
  // Field 158 reads as asterisks here, not as the password.
  EXPECT_EQ(sent(202, {130, 166, 144, 244, 298, 158}), "74 0 100 A100020002 20002 ***");
  user().type(code, "600036");
  EXPECT_TRUE(comesTo(maximum, "1900"));

  ASSERT_TRUE(chooseFromMenu({"交易", "退出交易"}));
  answerAlert();
  // Unlocking lasts for one login: the same account has to meet the lock screen again.
  ASSERT_TRUE(logIn("20001", "信用资金账号") && open(page));
  EXPECT_TRUE(shown<DBPHZLockScreen>() && !shown<OrderTicketBase>());
}

TEST_F(Order, ACombinedLoginTransfersWithoutASecondPassword) {
  ASSERT_TRUE(logIn("30001") && open({"信用交易", "账户业务", "担保品划转"}));
  // Nothing is typed. The lock screen still appears, but this login already covers the ordinary
  // account.
  shown<DBPHZLockScreen>()->doneButtonClick();
  ASSERT_TRUE(reaches(shown<OrderTicketBase>) && pick("000002") && comesTo(maximum, "1000"));
  user().click(half);
  EXPECT_TRUE(says(confirm(), {"担保品划入", "已提交"}));
  EXPECT_EQ(sent(202, {140, 144, 244}), "000002 500 0100030011");
}
