// Flash orders from the order book and the quick search, and batch orders: the older ticket against the broker on
// loopback.
#include <QContextMenuEvent>

#include "support/order_fixture.h"
#include "trading/login_notices.h"
#include "trading/trading_core.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/quotes/lists/search_commands.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/widgets/windows/window_host.h"

namespace {

// Opens the older order ticket by the order book's menu or a search command, fills it in and
// compares its texts, the alerts and the broker's record of requests. user() works on the ticket
// now shown, so tests that go on after it has closed keep their own hold on it beforehand.
// isFilled comes before typing wherever a late maximum could disturb the result. Faults that delay
// an answer are set before the order goes out.
struct FlashOrder : testing::Test, OrderFixture {
  // Gives null until the book shows this security and its third offer has a price. The pointer
  // leads into the book's own rows, so it is good only until they change.
  static const BookRow* thirdOffer(OrderBookView* book, const QString& security) {
    if (!book || book->security().code != security) return nullptr;
    const auto row = std::ranges::find(book->rows().rows, QString("卖三"), &BookRow::label);
    return row == book->rows().rows.end() || row->price.isEmpty() ? nullptr : &*row;
  }
  // A book in another window, such as one beside a ticket, is passed over.
  OrderBookView* pageBook() {
    for (OrderBookView* book : allShown<OrderBookView>())
      if (book->window() == &window()) return book;
    return nullptr;
  }
  // Opens a flash order from the menu of the third offer in the order book, and gives that offer's price.
  QString flash(const QString& entry, const QString& security, int setcode) {
    application->SWitchGg(security, setcode, "");
    if (!reaches([&] { return thirdOffer(pageBook(), security) != nullptr; })) return {};
    // Copied because the offers can change while the menu opens; the price returned is the one
    // that stood under the click. An empty text means that the offer or the menu entry never came.
    const BookRow offer = *thirdOffer(pageBook(), security);
    QContextMenuEvent click(QContextMenuEvent::Mouse, offer.frame.center().toPoint(), {});
    QApplication::sendEvent(pageBook(), &click);
    return chooseEntry(openMenu(), {entry}) ? offer.price : QString();
  }
  // Runs the first command found, so the text must match at least one.
  static void search(const QString& command) {
    searchCommandsFor(command).at(0).run();
    settle();
  }
  static QString title() {
    // Asks for a shown ticket first, as user() needs one.
    return shown<OrderTicketBase>() ? user().ticket.window()->windowTitle() : QString("(closed)");
  }
  QString loginWay() {
    return LoginTyping{application->tradeLogin()}.field<CustonComboBox>(LoginForm::modeTag)->currentText();
  }
  [[nodiscard]] static bool isFilled() {
    // A text alone isn't enough: the maximum may be an old one while a new lookup is still due.
    return reaches([] { return !user().text(maximum).isEmpty() && !user().ticket.lookup().isMaximumDue(); });
  }
};

}  // namespace

TEST_F(FlashOrder, TheClickedPriceIsOrderedAndTheWindowCloses) {
  ASSERT_TRUE(logIn("10001"));
  const QString clicked = flash("闪电买入", "600000", 1);
  ASSERT_EQ(title(), "闪电买入");
  EXPECT_TRUE(user().hasFocus(quantity));
  ASSERT_TRUE(isFilled());
  EXPECT_EQ(user().text(price), clicked);

  user().click(half);
  EXPECT_TRUE(user().ticket.button(half).isLit());
  user().type(quantity, "200");
  // One step up makes 300 of 200, the number the confirmation and the request must carry. Changing
  // the quantity by hand also puts out the button for half.
  user().step(quantity, true);
  EXPECT_FALSE(user().ticket.button(half).isLit());
  user().press(quantity, Qt::Key_Return);
  EXPECT_TRUE(says(nextAlert(), {"买入", "600000 蓝豆电子", clicked + " 元", "300 股"}));
  EXPECT_TRUE(says(nextAlert(), {"合同号是1"}));
  EXPECT_EQ(sent(202, {130, 140, 145, 144, 123}), "0 600000 " + clicked.toStdString() + " 300 A100010001");
  EXPECT_TRUE(reaches([] { return title() == "(closed)"; }));
  // Return pressed once must send one order, not two.
  EXPECT_EQ(orders(), 1u);
}

TEST_F(FlashOrder, NothingOfThePreviousOneStays) {
  ASSERT_TRUE(logIn("10001"));
  flash("闪电买入", "600000", 1);
  ASSERT_TRUE(title() == "闪电买入" && isFilled());
  user().type(quantity, "500");
  // Leaves the limit order, so that the next opening has something to put back.
  ASSERT_TRUE(user().choose(priceType, user().ticket.choice(priceType).titles().at(1)));
  search("SDMR");
  ASSERT_TRUE(isFilled());
  // The quantity is joined on as well, so the text is equal only if the 500 typed before is gone.
  EXPECT_EQ(user().text(code) + user().text(priceType) + user().text(quantity), "600000限价委托");
  user().click(reset);
  EXPECT_EQ(user().text(code) + user().text(price) + user().text(maximum), "");
  EXPECT_TRUE(user().hasFocus(code));

  user().press(code, Qt::Key_S);
  ASSERT_TRUE(reaches([] { return shown<VyrZXGAddView>(); })) << "for the other side";
  application->CloseKeyGuy();
  ASSERT_TRUE(enter("600000"));
  user().ticket.activateWindow();
  ASSERT_TRUE(reaches([] { return user().ticket.isActiveWindow(); }));
  // Holds back the answer to this function, so that Escape closes the ticket while the question is
  // still out.
  market.run("fault function=198 delay 300");
  user().type(quantity, "100");
  user().press(quantity, Qt::Key_Return);
  // Kept because user() finds only a shown ticket, and the fields are read after closing.
  const TicketTyping closed = user();
  closed.press(code, Qt::Key_Escape);
  EXPECT_EQ(title(), "(closed)");
  EXPECT_TRUE(reaches([&] { return closed.text(code).isEmpty(); })) << "a late answer would still ask about it";

  search("SDMR");
  ASSERT_TRUE(isFilled());
  View another;
  // The window passes to another pane without the ticket being closed, a second way in which it
  // must drop its security.
  VyrWindowController::sharedInstance().setM_delegate({});
  VyrWindowController::sharedInstance().RunFeModal(&another);
  EXPECT_EQ(closed.text(code), "") << "another pane has taken its window";
  VyrWindowController::sharedInstance().CloseWindow();
}

TEST_F(FlashOrder, TicketAndAccountFollowTheMarketAndTheEntry) {
  ASSERT_TRUE(logIn("20001", "信用资金账号"));
  search("SDMC");
  // With just the credit account logged in, the plain sell command opens the credit ticket.
  ASSERT_EQ(title(), "闪电信用卖出") << "the only account, and no security on screen";
  EXPECT_EQ(user().text(code), "");

  application->SWitchGg("400001", securities::kEquitiesExchange, "");
  settle();
  search("SDMR");
  // The credit account can't serve this security, so the login window comes up, set to an ordinary
  // account, in place of a ticket.
  ASSERT_TRUE(reaches([&] { return application->tradeLogin().window().isVisible(); }));
  EXPECT_EQ(loginWay(), "普通资金账号") << "there is no credit in the NEEQ";

  ASSERT_TRUE(logIn("10001"));
  flash("闪电卖出", "000001", 0);
  ASSERT_EQ(title(), "闪电卖出");
  EXPECT_TRUE(comesTo(maximum, "1000"));

  flash("闪电买入", "920001", 2);
  // This market gets a newer kind of ticket from the same menu entry.
  EXPECT_TRUE(user().ticket.kind().is(TradeType::beijingBuy) && !user().ticket.kind().isOlder());
  EXPECT_EQ(user().text(code), "920001");

  application->SWitchGg("600036", 1, "");
  QTest::keyClick(window().windowHandle(), Qt::Key_Shift);
  // Nothing settles between the change of security and the command, so the ticket must take the
  // new code at once.
  search("SDMR");
  EXPECT_EQ(user().text(code), "600036") << "typed at once";

  application->SWitchGg("399001", 0, "");
  settle();
  search("SDMR");
  // The code is joined to the title, so an equal text means that the ticket opened with an empty
  // code.
  EXPECT_EQ(title() + user().text(code), "闪电买入") << "an index";

  flash("闪电信用买入", "600000", 1);
  ASSERT_TRUE(title() == "闪电信用买入" && isFilled());
  user().type(quantity, "100");
  EXPECT_TRUE(says(confirm(), {"合同号是"}));
  // Field 123 read A100010001 for account 10001 in the first test; with 20001 in it, the order
  // went out for the credit account although both are logged in.
  EXPECT_TRUE(says(QString::fromStdString(sent(202, {123})), {"20001"}));
}

TEST_F(FlashOrder, NeedsAnAccountThatIsNotLocked) {
  ASSERT_TRUE(start());
  search("SDMR");
  EXPECT_TRUE(reaches([&] { return application->tradeLogin().window().isVisible(); }));
  EXPECT_EQ(loginWay(), "普通资金账号");
  EXPECT_EQ(title(), "(closed)");

  ASSERT_TRUE(logIn("10001"));
  flash("闪电买入", "600000", 1);
  ASSERT_TRUE(title() == "闪电买入" && isFilled());
  user().type(quantity, "100");
  user().click(order);
  ASSERT_TRUE(reaches(QApplication::activeModalWidget));
  // Locks while the confirmation waits for an answer. Ticket and confirmation must both go, and
  // the count at the end shows that nothing was sent.
  VyrJyCoreV2::sharedInstance().LockTrade();
  settle();
  EXPECT_EQ(title(), "(closed)");
  EXPECT_EQ(QApplication::activeModalWidget(), nullptr) << "the confirmation";

  search("SDMR");
  EXPECT_TRUE(says(nextAlert(), {"交易已锁定，请先解锁交易!"}));
  EXPECT_EQ(title(), "(closed)");
  EXPECT_EQ(orders(), 0u);
}

TEST_F(FlashOrder, ClosesWithItsAccountAndStillReportsWhenItIsClosed) {
  ASSERT_TRUE(logIn("10001"));
  flash("闪电买入", "600000", 1);
  ASSERT_TRUE(title() == "闪电买入" && isFilled());
  market.run("fault function=202 times=1 delay 1000");
  user().type(quantity, "100");
  // Taken before the order, as the window is to be closed while the answer is outstanding.
  QWidget* flashWindow = user().ticket.window();
  user().click(order);
  nextAlert();
  flashWindow->close();
  // The order must have reached the broker before its clock moves on, or the second would pass
  // before the delay begins.
  ASSERT_TRUE(reaches([&] { return orders() == 1; }));
  market.advance(std::chrono::seconds(1));
  EXPECT_TRUE(says(nextAlert(), {"买入 600000 蓝豆电子", "合同号是1"}));

  search("SDMR");
  ASSERT_EQ(title(), "闪电买入");
  ASSERT_TRUE(chooseFromMenu({"交易", "退出交易"}));
  nextAlert();
  EXPECT_TRUE(reaches([] { return title() == "(closed)"; }));
}

TEST_F(FlashOrder, ALateAcceptanceLeavesTheNextOrderForTheSameSecurityAlone) {
  ASSERT_TRUE(logIn("10001"));
  const QString clicked = flash("闪电买入", "600000", 1);
  ASSERT_TRUE(title() == "闪电买入" && isFilled());
  market.run("fault function=202 times=1 delay 1000");
  user().type(quantity, "100");
  user().click(order);
  nextAlert();
  ASSERT_TRUE(reaches([&] { return orders() == 1; }));
  // Opens the ticket again for the same security while the first order is unanswered, so the
  // security alone can't tell the two orders apart.
  search("SDMR");
  user().type(quantity, "200");
  user().click(code);
  market.advance(std::chrono::seconds(1));
  QObject listener;
  bool isRead = false;
  // Registered before the alert is answered, to catch the notice. Only once it has gone round
  // could the ticket have wiped the quantity, so checking earlier would prove nothing.
  NotificationCenter::shared().observe(&listener, notice::kOrderSent, [&] { isRead = true; });
  EXPECT_TRUE(says(nextAlert(), {"买入 600000 蓝豆电子 100股 价格" + clicked, "合同号是1"}));
  ASSERT_TRUE(reaches([&] { return isRead; }));
  ASSERT_EQ(title(), "闪电买入");
  EXPECT_EQ(user().text(quantity), "200");
}

TEST_F(FlashOrder, APickedSecurityIsNoMarketOrder) {
  ASSERT_TRUE(logIn("10001"));
  flash("闪电买入", "600000", 1);
  ASSERT_TRUE(title() == "闪电买入" && isFilled());
  ASSERT_TRUE(user().choose(priceType, user().ticket.choice(priceType).titles().at(1)));
  user().ticket.SetZqInfo({.code = "600006", .setcode = 1});
  ASSERT_TRUE(isFilled());
  // The new security brings back the limit order, although another price type was chosen for the
  // one before.
  EXPECT_EQ(user().text(code) + user().text(priceType), "600006限价委托");
}

TEST_F(FlashOrder, ABatchGoesOutInItsParts) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "更多业务", "批量委托", "批量买入"}) && enter("600000"));
  user().type(price, "16.00");
  user().press(price, Qt::Key_Return);
  EXPECT_TRUE(user().hasFocus(partQuantity));
  user().type(partQuantity, "300");
  user().type(quantity, "1000");
  // 1000 in parts of 300 makes three full parts and a rest of 100, four orders in this sequence.
  EXPECT_TRUE(says(confirm(), {"提交4次,成功4次"}));
  std::string parts;
  for (market::Seen& each : market.seen({.function = 202})) parts += each.fields[144] + ' ';
  EXPECT_EQ(parts, "300 300 300 100 ");
}
