// The newer ticket on its screen: its rows, its keys, its sub-forms, and what other screens hand to it.
#include <gtest/gtest.h>

#include "platform/alert.h"
#include "support/fakes/fake_login.h"
#include "support/screen_fixture.h"
#include "support/ticket_typing.h"
#include "trading/login_notices.h"
#include "ui/charts/records/quote_snapshot.h"
#include "ui/quotes/panels/panel_messages.h"
#include "ui/shell/shell_notices.h"
#include "ui/trading/forms/subscription.h"
#include "ui/trading/screens/order_screen.h"
#include "ui/trading/suitability/ticket_prompts.h"
#include "ui/trading/ticket/ticket_rows.h"
#include "ui/trading/ticket_notices.h"
#include "ui/widgets/windows/window_host.h"

namespace {

// Plays the list of contracts for the ticket of extensions. The days are noted only when the
// returned action is run, so a question that is cancelled or refused leaves nothing in extensions.
struct ListBesideTicket : View, WtTradeDelegate {
  PreparedExtension prepareExtension(int days) override {
    return {marked, {this, [this, days] { extensions << days; }}, isSubmitting};
  }

  int marked = 0;
  bool isSubmitting = false;
  QList<int> extensions;
};

// One ticket in an active window, with an ordinary and a margin account logged in. Members are
// destroyed in reverse order, so the screen goes before the window that shows its view and the
// list it was given as its delegate.
struct Ticket : testing::Test, ScreenFixture {
  using enum TicketItem;

  // Opening again destroys the former screen, so a TicketTyping got earlier in the test must not
  // be used after that.
  TicketTyping open(const QString& runTag, const QString& id = "ComboJY_Buy2022", double width = 280) {
    screen = std::make_unique<VyrTradeController2022>(VyrItemInfo{.itemID = id, .runTag = runTag});
    window.setFrame({0, 0, 700, 400});
    screen->view()->setFrame({0, 0, width, 400});
    window.addSubview(screen->view());
    screen->SetQueryDelegate(&list);
    showAndSettle(window);
    // The keys and the checks of the focus need an active window, and settle lets the activation
    // arrive before the test goes on.
    window.activateWindow();
    settle();
    return {screen->ticket()};
  }
  static void post(QLatin1String name, const QVariantMap& info = {}) {
    NotificationCenter::shared().post(name, nullptr, info);
  }

  FakeLogin ordinary{fake, trading, "10001"}, margin{fake, trading, "20001", HostType::credit};
  ListBesideTicket list;
  View window;
  std::unique_ptr<OrderScreen> screen;
};

}  // namespace

TEST_F(Ticket, AnAlertThatIsOpenAtTheEndLeavesNoOrderBehind) {
  auto ticket = std::make_unique<View>();
  showAndSettle(*ticket);
  // The pointer is wrapped in another one, so that alive watches the handle which the alerts hold
  // and not the services inside it.
  auto order = std::make_shared<std::shared_ptr<TicketServices>>(makeTicketServices(ticket.get()));
  const std::weak_ptr alive = order;
  // The first alert opens and the second has to wait behind it; each keeps order alive through
  // what it was given.
  for (const QString& text : QStringList{"open", "waiting"}) (*order)->tell(text, {order, [] {}});
  order.reset();
  ticket.reset();
  // A call that is still queued would keep whatever it captured. Removing the events destroys
  // them, so what expires afterwards does not depend on the loop running once more.
  QCoreApplication::removePostedEvents(qApp, QEvent::MetaCall);  // the event loop turns no more
  EXPECT_TRUE(alive.expired());
}

TEST_F(Ticket, RowsByKindAndBroker) {
  // The wording has the rows from top to bottom with their units. An empty part of a run tag keeps
  // the later ones in place: in 24,24,0,,,1 it is the sixth that turns the issue into a bond.
  const struct {
    const char *runTag, *broker, *wording;
  } cases[] = {
      {"0,0,0", "VYR", "股东代码 证券代码 报价方式 买入价格 元 可用资金 元 最大可买 股 买入数量 股 买入下单"},
      {"2,2,1", "VYR", "股东代码 证券代码 报价方式 买入价格 元 最大可融 股 买入数量 股 买入下单"},
      {"21,21,1", "VUKA", "股东代码 证券代码 报价方式 买入价格 元 最大可买 股 买入数量 股 买入下单"},
      {"20,20,1", "VOLK",
       "股东代码 证券代码 报价方式 需还款额 元 逾期息费 元 卖出价格 元 最大可卖 股 卖出数量 股 卖出下单"},
      {"61,61,0", "VYR", "股东代码 债券代码 卖出价格 元 最大可卖 张 卖出数量 张 卖出下单"},
      {"40,40,0", "VYR", "股东代码 转股代码 最大可转 张 转股数量 张 转股下单"},
      {"32,32,0", "VETU", "股东代码 证券代码 报价方式 卖出价格 港元 参考汇率 最大可卖 股 卖出数量 股 卖出下单"},
      {"38,38,0", "VYR", "股东代码 证券代码 分层信息 交易类型 报价方式 卖出价格 元 最大可卖 股 卖出数量 股 卖出下单"},
      {"48,48,0", "VUMO",
       "股东代码 证券代码 交易类型 卖出价格 元 最大可卖 股 卖出数量 股 对方股东 对方席位 约定序号 本方席位 卖出下单"},
      {"8,8,1", "VOLK", "股东代码 划转方向 证券代码 最大可划 股 划转数量 股 划转下单"},
      {"23,23,1", "VYR", "股东代码 证券代码 最大可还 股 还券数量 股 还券下单"},
      {"43,43,1", "VYR", "币    种 应还费用 元 应还利息 元 息费总额 元 还款金额 元 还款下单"},
      {"24,24,0,,,1", "VYR", "股东代码 新债代码 申购价格 元 申购下限 张 申购上限 张 可用资金 元 申购数量 张 申购下单"},
      {"29,29,1", "VUGE", "申请展期"}};
  for (const auto& each : cases) {
    // The broker has to be set before the ticket is opened, as its rows are chosen by it.
    settings.m_qsjc = QString::fromUtf8(each.broker);
    EXPECT_EQ(open(QString::fromUtf8(each.runTag)).wording(), QString::fromUtf8(each.wording));
  }
}

TEST_F(Ticket, NoRowCoversAnotherOrLeavesTheTicket) {
  for (const char* broker : {"VYR", "VETU", "VUKA", "VUMO", "VOLK"})
    for (int type = 0; type <= 61; ++type)
      for (int issue = 0; issue <= (type == 24 ? 5 : 0); ++issue) {
        TicketKind kind = TicketKind::of(type, type, 1, issue);
        kind.broker = QString::fromUtf8(broker);
        // The kind is asked at the full 690 how many columns it has, and is then laid out in the
        // width that fits the answer: 280 for one column, 690 for type 24 and 560 for the rest.
        const double width = ticketShape(kind, 690).columns == TicketShape::Columns::one ? 280 : type == 24 ? 690 : 560;
        const TicketArrangement all = layOutTicket(ticketRows(kind, {}, 0, true), ticketShape(kind, width),
                                                   [](TicketItem, double) { return 16; });
        std::vector<QRectF> frames;
        for (const auto& control : all.controls) frames.push_back(control.frame);
        for (const auto& text : all.texts) frames.push_back(text.frame);
        for (const QRectF& frame : frames) {
          const auto covers = [&](const QRectF& other) { return other.intersects(frame); };
          // Each frame has to meet exactly one, namely itself. Frames that merely touch do not
          // intersect, and one without width or height meets not even itself, so an empty frame
          // fails as well.
          ASSERT_TRUE(frame.right() <= width && std::ranges::count_if(frames, covers) == 1) << broker << ' ' << type;
        }
      }
  TicketKind quick = TicketKind::of(31, 31, 0);
  quick.isFlash = true;
  // How much of the given width the ticket takes depends on its kind: a flash order has 280 of
  // 400, while type 24 has 510 of 600 but only 145 with issue 3.
  EXPECT_EQ(ticketShape(quick, 400).GetWtWidth(), 280);
  EXPECT_EQ(ticketShape(TicketKind::of(49, 49, 0), 600).GetWtWidth(), 210);
  EXPECT_EQ(ticketShape(TicketKind::of(24, 24, 0, 3), 600).GetWtWidth(), 145);
  EXPECT_EQ(ticketShape(TicketKind::of(24, 24, 0), 600).GetWtWidth(), 510);
}

TEST_F(Ticket, AnIncompleteCodeNeverOrdersThePreviousSecurity) {
  const TicketTyping user = open("0,0,0");
  user.type(code, "60000");
  // Five digits are not a code yet, so no quote is asked for.
  EXPECT_TRUE(quotes.submitted.empty());
  user.type(code, "600000");
  user.type(price, "16.005");
  user.type(quantity, "100");
  // The third decimal is not taken, and the price is not rounded up to 16.01 either.
  EXPECT_EQ(user.text(price), "16.00");

  // The code is incomplete now, while price and quantity still belong to 600000. They must stay as
  // long as the user is in the field and be gone before an order can be made of them.
  user.type(code, "6000");
  showAlert({.text = "另一个窗口"});
  answerAlert();
  // Characters 1 and 2 of 6000 are selected, to see that neither the alert nor the resize touches
  // the selection.
  user.ticket.field(code).setSelection(1, 2);
  screen->view()->setFrame({0, 0, 320, 380});
  EXPECT_EQ(user.ticket.field(code).selectedText(), "00");
  EXPECT_TRUE(user.hasFocus(code));
  EXPECT_EQ(user.text(price), "16.00") << "neither an alert nor a resize leaves the field";

  window.activateWindow();
  settle();
  // The click leaves the field for good: the price and the quantity of 600000 are dropped, the
  // order is refused, and the focus returns to the code.
  user.click(order);
  EXPECT_TRUE(answerAlert().contains("输入完整的股票代码!"));
  EXPECT_EQ(user.text(code) + user.text(price) + user.text(quantity), "6000");
  EXPECT_TRUE(user.hasFocus(code));
}

TEST_F(Ticket, AnswersUnderAnOpenConfirmationDoNotChangeTheOrder) {
  // The second holder has to be there before the ticket opens, so that an answer can switch to it.
  ordinary.session->gdinfo << GDInfo{.gddm = "A2", .zhlb = AccountCategory::shanghaiA};
  const TicketTyping user = open("1,1,0");
  user.type(code, "113001");
  user.type(price, "100");
  user.type(quantity, "10");
  quotes.answer("");
  settle();
  // The question stays open from here on, and the answers of the loop change the ticket behind it.
  user.click(order);
  // One row answers every question of the lookup: another holder, unit and price.
  for (; ordinary.centre.unanswered() > 0; settle())
    ordinary.centre.answer({100, 123, 133, 140, 145, 201}, {{"1", "A2", "手", "113001", "99", "500"}});
  // Without these two checks the test would also pass if the answers had never reached the ticket.
  ASSERT_EQ(user.text(shareholder), "沪A A2");
  ASSERT_TRUE(user.wording().contains("手"));

  const QString question = answerAlert();
  EXPECT_TRUE(question.contains("10 张") && question.contains("A10001")) << qPrintable(question);
  const auto sent = ordinary.centre.last();
  // Quantity, price and holder are sent as they were when the order was clicked, not as 500, 99 or
  // A2 from the answers.
  EXPECT_EQ((QStringList{sent.value(144), sent.value(145), sent.value(123)}), (QStringList{"10", "100", "A10001"}));
  // The order gets its number and its report is read, so that nothing is left open at the end.
  ordinary.centre.answer({146}, {{"1"}});
  nextAlert();
}

TEST_F(Ticket, AsksAnewWhenItsOwnQuoteHasGotLost) {
  const TicketTyping user = open("0,0,0");
  user.type(code, "688001");
  quotes.answer("");
  settle();
  const std::size_t asked = quotes.submitted.size();
  // The ticket's own question was answered with nothing. A quote of the same security posted by
  // someone else is the sign to ask again, and to do so once.
  postBaseQuote({.setcode = 1, .gpcode = "688001", .closeP = 10, .ksszt = 7});
  EXPECT_EQ(quotes.submitted.size(), asked + 1);
}

TEST_F(Ticket, BSharesArePricedAndPaidInTheirCurrency) {
  const TicketTyping user = open("0,0,0");
  // The ordinary share comes last, so the ticket also has to find its way back from a foreign
  // currency to yuan.
  for (const auto& [typed, words] : {std::pair<QString, QString>{"900901", "买入价格 美元 可用资金 美元"},
                                     {"200002", "买入价格 港元 可用资金 港元"},
                                     {"600000", "买入价格 元 可用资金 元"}}) {
    user.type(code, typed);
    EXPECT_TRUE(user.wording().contains(words)) << qPrintable(user.wording());
  }
}

TEST_F(Ticket, TypingReplacesAPriceThatCameWhileTheFieldHadTheFocus) {
  const TicketTyping user = open("0,0,0");
  user.type(code, "600000");
  user.ticket.focus(price);
  user.ticket.lookup().ChangeWtPrice("17.25");
  // The keys go to the field as it is, without clearing it first; if the 17.25 were not replaced,
  // the digits would mix with it.
  QTest::keyClicks(user.widget(price), "16.5");
  EXPECT_EQ(user.text(price), "16.5");
}

TEST_F(Ticket, OnlyAWholeReturnInTheQuantityAsks) {
  const TicketTyping user = open("0,0,0");
  user.type(code, "600000");
  // Completing the code has not yet put the user into the quantity on purpose, so this Return
  // leads to the price instead of asking.
  user.press(quantity, Qt::Key_Return);
  ASSERT_TRUE(user.hasFocus(price)) << "the code was just completed";
  user.type(price, "16");
  user.press(price, Qt::Key_Down);
  settle();
  ASSERT_TRUE(user.hasFocus(quantity));
  user.press(quantity, Qt::Key_Return);
  user.type(quantity, "0100");
  // A release whose press went elsewhere, for instance to an alert that it closed, must not ask
  // for an order.
  QTest::keyRelease(user.widget(quantity), Qt::Key_Return);
  user.press(quantity, Qt::Key_Down);
  EXPECT_EQ(answerAlert(), "") << "an empty quantity, a release alone, the down arrow";
  user.press(order, Qt::Key_Down);
  EXPECT_TRUE(user.hasFocus(order)) << "the last control of its column";

  user.ticket.focus(quantity);
  user.press(quantity, Qt::Key_Return);
  // The space before 100 matters: it shows that the leading zero typed above is gone. The next
  // line makes sure that one Return asks only once.
  EXPECT_TRUE(answerAlert("取消").contains(" 100 股"));
  EXPECT_EQ(answerAlert(), "");
}

TEST_F(Ticket, WhatIsTypedInFrontOfAnAlertTakesNoAskedOrderAlong) {
  const TicketTyping user = open("0,0,0");
  user.type(code, "600000");
  user.type(price, "16");
  user.click(order);
  // The notice comes between the click and the alert. The ticket is emptied, but the alert still
  // speaks of the order as it was clicked.
  post(kTypingLost);
  EXPECT_TRUE(answerAlert().contains("请输入委托数量!"));
  EXPECT_TRUE(user.text(code).isEmpty() && user.hasFocus(code)) << "the next order begins there";

  // With this setting a notice about the security comes before the question, so the fields are
  // emptied while the order is still being checked.
  ordinary.session->m_sdxarr["Stock.Buy"] = "2";
  user.type(code, "600000");
  user.type(price, "16");
  user.type(quantity, "200");
  user.click(order);
  post(kTypingLost);  // a notice of the code has opened first
  EXPECT_EQ(user.text(code), "");
  // An answer may lead to the next question, hence the loop. The confirmation names 200 shares
  // although the ticket no longer holds them.
  for (; ordinary.centre.unanswered() > 0; settle()) ordinary.centre.answer({1223}, {{"0"}});
  EXPECT_TRUE(answerAlert("取消").contains(" 200 股"));
}

TEST_F(Ticket, AKeyGoesWhereTheUserExpectsIt) {
  // Digits after a complete code go to the quantity, but a point makes them a price: in 60000016.5
  // the 16 ends up in front of the .5 in the price. The backspace takes the last digit of 600001,
  // the 0 completes the code again, and 300 is the quantity. On type 31 five digits complete a
  // code.
  const struct {
    const char *runTag, *typed, *shown;  // code, price and quantity
  } cases[] = {{"0,0,0", "600000200", "600000//200"},
               {"0,0,0", "600000\r16.5\r200", "600000/16.5/200"},
               {"0,0,0", "600000\t16.5\t200", "600000/16.5/200"},
               {"0,0,0", "60000016.5\r200", "600000/16.5/200"},
               {"0,0,0", "600001\b0300", "600000//300"},
               {"31,31,0", "00001400", "00001//400"}};
  for (const auto& [runTag, typed, shown] : cases) {
    const TicketTyping user = open(QString::fromUtf8(runTag));
    for (const char each : QByteArray(typed)) {
      const std::map<char, Qt::Key> keys{{'\r', Qt::Key_Return}, {'\t', Qt::Key_Tab}, {'\b', Qt::Key_Backspace}};
      const auto key = keys.find(each);
      // The focus is looked up for each key, as the key before may have moved it to another field.
      key == keys.end() ? QTest::keyClick(window.focusWidget(), each)
                        : QTest::keyClick(window.focusWidget(), key->second);
    }
    QStringList texts;
    // An empty price leaves two slashes in a row, as in 600000//200.
    for (const TicketItem item : {code, price, quantity}) texts << user.text(item);
    EXPECT_EQ(texts.join(u'/'), QString::fromUtf8(shown)) << typed;
  }
}

TEST_F(Ticket, ADoubleClickSelectsTheWholePrice) {
  const TicketTyping user = open("0,0,0");
  user.type(price, "17.31");
  // The following keys replace the whole of 17.31; with only a part selected the rest would stay
  // beside them.
  QTest::mouseDClick(user.widget(price), Qt::LeftButton);
  QTest::keyClicks(user.widget(price), "16.00");
  EXPECT_EQ(user.text(price), "16.00");
  QTest::mouseClick(user.widget(price), Qt::MiddleButton, {}, {12, 12});  // while turning the wheel
  QTest::keyClicks(user.widget(price), "17.00");
  EXPECT_EQ(user.text(price), "17.00");
}

TEST_F(Ticket, TheUnlockPanelKeepsNoPasswordOffScreen) {
  open("8,8,1");
  const auto fields = screen->view()->findChildren<QLineEdit*>();
  const auto password = std::ranges::find(fields, QLineEdit::Password, &QLineEdit::echoMode);
  // The iterator is followed below, so the test has to stop here if there is no password field.
  ASSERT_NE(password, fields.end());
  QTest::keyClicks(*password, "123456");
  screen->view()->hide();
  EXPECT_EQ((*password)->text(), "");
}

TEST_F(Ticket, AnotherAccountEmptiesIt) {
  const TicketTyping user = open("0,0,0");
  user.type(code, "600000");
  user.type(quantity, "100");
  // The same account is announced again, which must not cost the user what has been typed.
  post(notice::kTradeLoggedIn);
  EXPECT_EQ(user.text(quantity), "100");

  // The new login becomes the current account, but the ticket learns of it only by the notice that
  // follows.
  const FakeLogin other(fake, trading, "40001");
  post(notice::kTradeLoggedIn);
  EXPECT_EQ(user.text(code) + user.text(quantity), "");
  EXPECT_TRUE(user.text(shareholder).endsWith("40001"));
  trading.QuitAllClient();
  // Posted directly, because the helper post has no place for the object, which tells here that
  // all accounts have quit.
  NotificationCenter::shared().post(notice::kTradeLoggedOut, notice::kAllAccountsQuit.toString());
  EXPECT_EQ(user.text(shareholder), "");
  user.click(order);
  EXPECT_EQ(answerAlert(), "提示|请登录交易系统!") << "at once, as no outcome of an order";
}

TEST_F(Ticket, AnEmptiedTicketComesBackWithTheUsualPriceType) {
  const TicketTyping user = open("0,0,0");
  user.type(code, "688001");
  // The choice is asserted, for otherwise the usual price type at the end would prove nothing.
  ASSERT_TRUE(user.choose(priceType, "盘后定价委托"));
  user.type(code, {});
  screen->view()->hide();
  settle();
  screen->view()->show();
  settle();
  EXPECT_EQ(user.text(priceType), "限价委托");
}

TEST_F(Ticket, PositionsReachOnlyTheirSellingPage) {
  // Every case picks the same holding of an ordinary account. It is taken only where the run tag
  // names a sale of that account in full and both flags fit: the two together belong to type 32,
  // and HGTFLAG alone fits none of the pages tried here.
  const struct {
    const char* runTag;
    QVariantMap more;
    bool takes;
  } cases[] = {{"1,1,0", {}, true},
               {"1,1", {}, false},
               {"1,1,1", {}, false},
               {"61,61,0", {}, false},
               {"1,1,0", {{"HGTFLAG", "1"}}, false},
               {"35,35,0", {{"HGTFLAG", "1"}, {"SGTFLAG", "1"}}, false},
               {"32,32,0", {{"HGTFLAG", "1"}, {"SGTFLAG", "1"}}, true}};
  for (const auto& each : cases) {
    const TicketTyping user = open(QString::fromUtf8(each.runTag), "ComboJY_Sell2022");
    // The window is hidden to tell the two notices apart: a security picked in some list concerns
    // only a ticket on screen, while a holding also reaches the selling page that is about to be
    // shown.
    window.hide();
    QVariantMap holding{{"ZQCODE", "600036"}, {"ZQSETCODE", "1"}, {"hosttype", "0"}};
    holding.insert(each.more);
    post(notice::kSecurityPicked, holding);
    EXPECT_EQ(user.text(code), "") << "it is off screen";
    post(notice::kHoldingPicked, holding);
    EXPECT_EQ(user.text(code) == "600036", each.takes) << each.runTag;
  }
}

TEST_F(Ticket, AFlashOrderTakesPricesOfItsOwnSecurity) {
  const TicketTyping user = open("0,0,0", "VYR_SDMR");
  screen->InitWithGGInfos({"600000", 1, "蓝豆电子", {{"SDPRICEFLAG", "1"}, {"SDPRICE", "17.33"}}});
  EXPECT_EQ(user.text(price) + user.ticket.field(code).name(), "17.33蓝豆电子");
  const auto clickPrice = [&](const QString& security, const QString& text) {
    screen->OnPushVC({{"MSGTYPE", QString(MessageType::chosenPrice)},
                      {"ZQCODE", security},
                      {"ZQSETCODE", QString("1")},
                      {"WTJG", text}});
  };
  // A clicked price is rounded, 12.3456 to 12.35, unlike a typed one, which is cut. The 0 and the
  // price of another security come afterwards and have to leave it alone.
  clickPrice("600000", "12.3456");
  clickPrice("600000", "0");
  clickPrice("000001", "44.00");
  EXPECT_EQ(user.text(price), "12.35");
  EXPECT_TRUE(user.hasFocus(quantity));
  post(notice::kSecurityPicked, {{"ZQCODE", "000001"}, {"ZQSETCODE", "0"}});
  EXPECT_EQ(user.text(code), "600000") << "what is picked in a list goes to the ticket of its page";
  user.type(code, {});
  // With its code emptied the ticket has no security to compare with; after this price it has the
  // market of the message again.
  clickPrice("600000", "12.00");
  EXPECT_EQ(user.ticket.lookup().security().market, securities::kShanghai);
}

TEST_F(Ticket, AnIssueGivesItsTermsAndTheQuota) {
  DateSave row{.xgsg_ed_sh = "8000", .xgsg_ed_sz = "9000", .xgsg_ed_shkcb = "1500", .xgsg_ed_szcyb = "3000"};
  // The indices say in which cell of arrayData the name, the price, the lower and upper limits and
  // the market are, so each row below has to keep this order.
  row.m_nxgsg_nameindex = 0, row.m_nxgsg_sgjgindex = 1, row.m_nxgsg_sgxxindex = 2, row.m_nxgsg_sgsxindex = 3;
  row.m_nxgsg_sclbindex = 4;
  // The quota is the smaller one of the row's upper limit of 5000 and the quota of the board: 3000
  // for ChiNext, 1500 for 688225, but 5000 where the board allows 8000 or 9000. Without a market
  // in the row the code has to tell the board.
  const struct {
    const char *security, *market;
    bool hasChiNextQuota;
    qint64 quota;
  } cases[] = {{"301211", "深圳创业板", true, 3000},
               {"301211", "深圳A股", false, 5000},
               {"732216", "", true, 5000},
               {"688225", "上海A股", true, 1500}};
  for (const auto& each : cases) {
    row.arrayData = {"新股", "18.60", "100", "5000", QString::fromUtf8(each.market)};
    row.m_bcybedflag = each.hasChiNextQuota;
    EnteredSecurity security{.code = QString::fromUtf8(each.security)};
    // The least quantity is 500 although the row says 100. The call also fills in security.quota,
    // so it has to come before the next check.
    EXPECT_EQ(readIssue(TicketKind::of(24, 24, 0), row, security).leastQuantity, "500");
    EXPECT_EQ(security.quota, each.quota) << each.security;
  }

  for (const auto& [market, least] : {std::pair<QString, QString>{"上海A股", "1"}, {"深圳A股", "10"}}) {
    row.arrayData = {"新债", "100.00", "1", "1000", market};
    EnteredSecurity bond{.code = "783001"};
    // Both rows have a 1 as their lower limit, and only Shenzhen's becomes 10.
    EXPECT_EQ(readIssue(TicketKind::of(24, 24, 0, 1), row, bond).leastQuantity, least) << "Shanghai counts in 手";
  }
  row.arrayData = {"新债", "100.00", "10", "10000", "深圳A股", "张"};
  row.m_nxgsg_msgsindex = 5;
  EnteredSecurity bond{.code = "371226"};
  EXPECT_EQ(readIssue(TicketKind::of(24, 24, 0), row, bond).leastQuantity, "10") << "among the shares";
  // The bond keeps the upper limit of its row; the quota of 9000 for Shenzhen's shares does not
  // cut it.
  EXPECT_EQ(bond.quota, 10000);
  // The next row has only five cells, so the index of the sixth has to be withdrawn before it is
  // used.
  row.m_nxgsg_msgsindex = DateSave::kNoColumn;
  row.arrayData = {"新股", "18.60", "100", "5000", "上海A股"};

  const TicketTyping user = open("24,24,0");
  post(notice::kSecurityPicked, {{"ZQCODE", "688225"}, {"ZQSETCODE", "1"}, {"saveDate", QVariant::fromValue(row)}});
  user.click(all);
  EXPECT_EQ(user.text(issuePrice) + ' ' + user.text(quantity), "18.60 1500");
  row.arrayData = {"新债", "100.00", "10", "10000", "深圳A股", "张"};
  row.m_nxgsg_msgsindex = 5;
  post(notice::kSecurityPicked, {{"ZQCODE", "371226"}, {"ZQSETCODE", "0"}, {"saveDate", QVariant::fromValue(row)}});
  const auto question = [&] {
    user.type(quantity, "200");
    user.click(order);
    return answerAlert("取消");
  };
  EXPECT_TRUE(question().contains("200 张")) << "before the broker has answered";
  // Two securities were picked, and the quotes of both are answered, with nothing.
  for (int issue = 0; issue < 2; ++issue) quotes.answer("");
  for (settle(); ordinary.centre.unanswered() > 0; settle()) ordinary.centre.answer({}, {});
  EXPECT_TRUE(question().contains("200 张")) << "when it knows nothing of the bond";
  user.type(code, "732216");
  // The terms of the bond before must not remain beside a code that the list did not bring.
  EXPECT_EQ(user.text(issuePrice) + user.text(maximum), "") << "no list has that one";
  user.type(quantity, "500");
  user.click(order);
  EXPECT_TRUE(answerAlert().contains("不在今日可申购的列表中"));
}

TEST_F(Ticket, FeesAreAddedUpAndPaidInTheChosenCurrency) {
  const TicketTyping user = open("43,43,1");
  EXPECT_EQ(margin.centre.last().value(130), "66");
  margin.centre.answer({1171, 1170}, {{"12.5", "3.25"}});
  settle();
  // All that is owed is 12.5 + 3.25 = 15.75, and the step adds 0.01. The same 15.76 has to appear
  // in the question, the request and the report.
  user.click(allAmount);
  user.step(amount, true);
  ASSERT_TRUE(user.choose(currency, "港币"));
  user.click(order);
  EXPECT_TRUE(answerAlert().contains("15.76 港元"));
  EXPECT_EQ(margin.centre.last().value(144) + ' ' + margin.centre.last().value(132), "15.76 2");
  margin.centre.answer({149}, {{""}});
  EXPECT_EQ(nextAlert(), "提示|资金账号20001:\n归还融券费用 15.76港元\n还款操作请求已提交");
  EXPECT_EQ(margin.centre.unanswered(), 1u) << "the debt is asked for again";
}

TEST_F(Ticket, ExtensionsGoToTheList) {
  const TicketTyping user = open("29,29,1");
  const auto ask = [&](const QString& days, int marked, const QString& button = "确定") {
    list.marked = marked;
    user.type(quantity, days);
    user.click(order);
    // Only what follows the first bar is returned, so the title of the alert is left out.
    return answerAlert(button).section(u'|', 1);
  };
  EXPECT_EQ(ask("366", 1), "请输入正确的展期天数!");
  EXPECT_EQ(ask("30", 0), "请在右侧的列表中选择要展期的合约!");
  // Cancelled, so these 30 days are missing from the extensions at the end.
  EXPECT_EQ(ask("30", 3, "取消"), "共有3笔合约需要申请延期,请确认!\n展期天数: 30天");
  ask("60", 2);
  // 365 is the longest extension that is accepted; 366 was refused above.
  EXPECT_TRUE(ask("365", 1).contains("共有1笔"));
  list.isSubmitting = true;
  EXPECT_TRUE(ask("90", 1).contains("没有发出")) << "or the former one's report would seem to be of these days";
  EXPECT_EQ(list.extensions, (QList{60, 365}));
}

TEST_F(Ticket, TheContractBoxIsTickedOnlyWithAContract) {
  Page* picker = nullptr;
  // The ticket opens its picker by the name of this class. The page belongs to the window that
  // shows it, so picker is valid only until that closes and is set anew at each opening.
  pages.addClass("VyrQueryController", [&](const VyrItemInfo& item, const QVariantMap&) {
    auto page = std::make_unique<Page>(item);
    picker = page.get();
    return page;
  });
  settings.m_bhkqyzdhy = true;
  const TicketTyping user = open("22,22,1");
  user.click(useContract);
  EXPECT_EQ(picker->GetItem().runTag, "2,195,1,0,0,22");
  VyrWindowController::sharedInstance().CloseWindow();
  settle();
  EXPECT_FALSE(user.ticket.checkBox(useContract).isChecked());

  const auto choose = [&](const QString& number) {
    // A ticked box is unticked first, because only the click that ticks it opens the list.
    if (user.ticket.checkBox(useContract).isChecked()) user.click(useContract);
    user.click(useContract);
    send(picker->vcdelegate, &VyrVCProtocol::OnPushVC,
         PageMessage{{"MSGTYPE", QString(MessageType::chosenContract)}, {"WTBH", number}, {"KCRQ", "20260105"}});
    settle();
  };
  const auto repay = [&] {
    user.type(amount, "100");
    user.click(order);
    // The confirmation has to name the very contract shown on the ticket, together with its
    // opening date.
    EXPECT_TRUE(
        answerAlert().endsWith("流水号 " + user.text(chosenContract).section(' ', 1, 1) + "，开仓日期 20260105"));
  };
  const auto readReport = [&] {
    while (margin.centre.unanswered() > 0) margin.centre.answer({146}, {{"7"}});
    nextAlert();
  };
  user.type(amount, "500");
  user.step(amount, true);
  choose("9001");
  EXPECT_EQ(user.text(amount), "500.01") << "only that of 全部 was another debt";
  repay();
  EXPECT_EQ(margin.centre.last().value(146) + ' ' + margin.centre.last().value(142), "9001 20260105");
  // The second contract is chosen while the report on the first is still to come. That report must
  // not untick a choice made after its order.
  choose("9002");
  readReport();
  EXPECT_TRUE(user.text(chosenContract).contains("9002")) << "it was chosen for the next one";
  screen->view()->hide();
  screen->view()->show();
  settle();
  EXPECT_TRUE(user.text(chosenContract).contains("9002")) << "it stays, as the amount does";
  user.type(amount, "300");
  screen->view()->hide();
  // An order sent from elsewhere while the ticket is hidden. The contract and the amount may be
  // out of date when it comes back, so both are dropped.
  NotificationCenter::shared().post(notice::kOrderSent);
  screen->view()->show();
  settle();
  EXPECT_EQ(user.text(chosenContract) + user.text(amount), "(none)") << "the order may have settled it";
  choose("9002");
  // As long as this handle lives, an outcome is awaited. It is released only after the ticket is
  // shown again, so the pending order is there at that moment.
  auto unanswered = trading.awaitOutcome();
  screen->view()->hide();
  screen->view()->show();
  unanswered.reset();
  settle();
  EXPECT_EQ(user.text(chosenContract), "(none)") << "and so may one that is still unanswered";
  choose("9002");
  repay();
  readReport();
  EXPECT_FALSE(user.ticket.checkBox(useContract).isChecked());
  choose("9003");
  repay();
  while (margin.centre.unanswered() > 0) margin.centre.timeOut();
  EXPECT_TRUE(nextAlert().endsWith(kOutcomeUnknownText));
  EXPECT_FALSE(user.ticket.checkBox(useContract).isChecked()) << "or the next repayment would go there, too";

  const TicketTyping selling = open("20,20,1");
  // The picker is opened from either field and closed without a choice; the focus has to return to
  // where it was, even though an alert has opened in between.
  for (const TicketItem item : {code, quantity}) {
    selling.ticket.focus(item);
    selling.click(useContract);
    NotificationCenter::shared().post(kAlertOpens);  // the list's question
    VyrWindowController::sharedInstance().CloseWindow();
    settle();
    EXPECT_TRUE(selling.hasFocus(item)) << "what is typed next belongs there";
  }
  selling.ticket.checkBox(useContract).setFocus();
  EXPECT_EQ(selling.ticket.fieldForDigit(), selling.widget(code)) << "it is still empty";
  selling.click(useContract);
  // This message has neither a security nor a date, so the contract comes before there is any code
  // to compare it with.
  send(picker->vcdelegate, &VyrVCProtocol::OnPushVC,
       PageMessage{{"MSGTYPE", QString(MessageType::chosenContract)}, {"WTBH", "9004"}});
  screen->view()->hide();
  screen->view()->show();
  settle();
  EXPECT_TRUE(selling.text(chosenContract).contains("9004")) << "chosen before the code";
  selling.type(code, "600000");
  // Three digits are no code, but no other share either, so the contract need not be given up.
  selling.type(code, "200");
  selling.ticket.focus(quantity);
  EXPECT_TRUE(selling.text(chosenContract).contains("9004")) << "a number in the code loses the share only";
  QWidget flashOrder;
  showAndSettle(flashOrder);
  // Another window is active when the alert opens, and the ticket behind it moves its focus from
  // the quantity to the code.
  flashOrder.activateWindow();
  NotificationCenter::shared().post(kAlertOpens);
  EXPECT_TRUE(selling.hasFocus(code)) << "Return on its report would ask for the order behind it";
  selling.ticket.cleanscreen();
  EXPECT_FALSE(selling.ticket.checkBox(useContract).isChecked()) << "the ticket is emptied as a whole";

  const TicketTyping returning = open("21,21,1");
  returning.click(useContract);
  PageMessage chosen = SecurityInfo{.code = "000001", .setcode = 0}.toMap();
  chosen["MSGTYPE"] = QString(MessageType::chosenContract);
  // The contract owes 230 shares. Rounded up to whole lots of 100 that is 300, and it is below the
  // 800 which the broker allows.
  chosen["OWED"] = "230";
  send(picker->vcdelegate, &VyrVCProtocol::OnPushVC, chosen);
  settle();
  EXPECT_EQ(returning.text(code), "000001");
  EXPECT_TRUE(returning.ticket.checkBox(useContract).isChecked());
  const auto takeAll = [&] {
    returning.type(price, "10");
    returning.click(all);
    while (margin.centre.unanswered() > 0) margin.centre.answer({100, 201}, {{"1", "800"}});
    settle();
    return returning.text(quantity);
  };
  EXPECT_EQ(takeAll(), "300") << "not what all contracts over it owe, but in whole lots";
  returning.click(useContract);
  EXPECT_EQ(returning.text(quantity), "") << "or it would become that of all";
  returning.click(useContract);
  returning.ticket.focus(code);
  // A 0 is an answer and gives the quantity 0; a missing OWED, tried next, says nothing and leaves
  // the broker's 800.
  chosen["OWED"] = "0";
  send(picker->vcdelegate, &VyrVCProtocol::OnPushVC, chosen);
  EXPECT_EQ(takeAll(), "0") << "only interest is left";
  returning.ticket.focus(code);
  chosen.remove("OWED");
  send(picker->vcdelegate, &VyrVCProtocol::OnPushVC, chosen);
  EXPECT_TRUE(returning.hasFocus(quantity)) << "also for the share that is there already";
  EXPECT_EQ(takeAll(), "800") << "its list doesn't tell what it owes";
  // Leaving the code incomplete keeps the contract, and typing the same share again finds it still
  // ticked.
  returning.type(code, "200");
  returning.ticket.focus(quantity);
  EXPECT_TRUE(returning.ticket.checkBox(useContract).isChecked());
  returning.type(code, "000001");
  EXPECT_EQ(takeAll(), "800");
  returning.click(order);
  answerAlert();
  // The share is changed after the order was sent but before its report. The late report must not
  // disturb the new entry, and takeAll answers that order along with the new questions.
  returning.type(code, "600000");
  EXPECT_FALSE(returning.ticket.checkBox(useContract).isChecked()) << "the contract is over another share";
  EXPECT_EQ(takeAll(), "800") << "the order before is reported, and had a contract";
  nextAlert();
}

TEST_F(Ticket, SomeBrokersUnlockTransfersByThemselves) {
  settings.m_qsjc = "VOBE";
  const TicketTyping user = open("8,8,1");
  EXPECT_TRUE(user.ticket.isVisible());
  EXPECT_EQ(margin.centre.last().functionNo, 140);
  // The answer holds more than the account number; the part before the comma is what the next
  // request sends in 298.
  margin.centre.answer({149}, {{"20002,其他"}});
  settle();
  EXPECT_EQ(margin.centre.last().value(298), "20002");

  QVariantMap told;
  NotificationCenter::shared().observe(&window, notice::kTransferDirection,
                                       [&](const Notice& notice) { told = notice.userInfo; });
  margin.centre.answer({123, 125, 281}, {{"B1", "3", "0"}, {"E1", "1", "1"}, {"A1", "1", "0"}});
  settle();
  // Of the three holders only A1 is offered: E1 has a 1 in 281, and B1 is of category 3.
  EXPECT_EQ(user.ticket.choice(ordinaryShareholder).titles(), QStringList{"沪A A1"});
  user.type(code, "600036");
  ASSERT_TRUE(user.choose(direction, "划出信用账户"));
  // A code chosen for one direction does not carry over to the other. The list beside the ticket
  // is told the new direction together with the ordinary holder and the account found above.
  EXPECT_EQ(user.text(code), "");
  EXPECT_EQ(told, (QVariantMap{{"HZFX", 1}, {"PTGDDM", "A1"}, {"PTZHLB", "1"}, {"PTZJZH", "20002"}}));
}
