// The login and the trading pages.
#include "bad_servers/trial.h"
#include "trading/login_notices.h"
#include "ui/quotes/selfselected/cloud_copy.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/groups/stock_groups.h"
#include "ui/trading/account/password_view.h"
#include "ui/trading/bank/transfer_view.h"
#include "ui/trading/screens/collateral_unlock.h"

namespace {

// A deed and the kind with the same function number go together: only when the spoilt answer is
// the deed's own does Trial check what the user is told of it.
const std::string kCall = "role=trading command=4000 function=";

struct Trading : Trial {
  Trading() : Trial(market::Role::trading) {
    // Every fault plays the orders again, and a scene ends at once if its sound run isn't done, so
    // the accounts need money and bonds for many of them.
    market.run("account 10001 funds=900000000 123001=1000000");
    market.run("account 20001 funds=900000000");
  }

  Scene::Step opens(const QStringList& path) {
    return [=, this] { EXPECT_TRUE(open(path)) << path.join(' ').toStdString(); };
  }
  template <class Form, class Tag>
  static void fill(Tag tag, const QString& text) {
    // A tag that has no entry on this form is passed over, so that one list of tags serves pages
    // with fewer entries. The form itself has to be on screen.
    if (auto* entry = dynamic_cast<TicketEntry*>(shown<Form>()->viewWithTag(int(tag)))) entry->setText(text);
  }
  template <class Form, class Tag>
  static void push(Tag tag) {
    dynamic_cast<QAbstractButton&>(*shown<Form>()->viewWithTag(int(tag))).click();
  }
  static TradeGrid& grid() { return *visibleParts<TradeGrid>().front(); }
  static void pushInBar(BarButton button) { QTest::mouseClick(grid().barView()->button(button), Qt::LeftButton); }
  Scene::Step opensAfresh(const QStringList& path) {
    return [=, this] { opens(path)(), rest(), click("刷新"); };
  }

  // Every page below this item, as it opens and refreshes.
  void playPages(const VyrItemInfo& item, QStringList path, const QStringList& elsewhere) {
    // The path is taken by value, so that each branch adds its title to a copy of its own. Only
    // items without children are played; {"普通交易", "查询", "当日委托"} becomes the scene 普通交易-查询-当日委托.
    path << item.title;
    for (const VyrItemInfo& child : item.childItems) playPages(child, path, elsewhere);
    if (!item.childItems.empty()) return;
    // A form asks when it comes on screen.
    const auto refreshes = [=, this] {
      // Without a list, or with a ticket on the page, the page is left and opened again, which
      // asks. Where there is a list, its button then asks once more; 查询 is tried only if no 刷新 is
      // on screen. A list with neither button is left and opened again by the last line.
      if (visibleParts<TradeGrid>().empty() || shown<OrderTicketBase>()) opens(elsewhere)(), opens(path)(), rest();
      if (visibleParts<TradeGrid>().empty() || click("刷新") || click("查询")) return;
      opens(elsewhere)(), opens(path)();
    };
    play({.name = path.join('-').toStdString(),
          .prepare = opens(elsewhere),
          .act = opensAfresh(path),
          .askAgain = refreshes});
  }
  void playTab(const QString& id, const QStringList& elsewhere) {
    leaveOut(kCall + "908");  // asked once for a login
    playPages(*FrameConfigInfo::sharedInstance().GetFrameItem(id), {}, elsewhere);
  }

  void logInAnew() {
    EXPECT_TRUE(chooseFromMenu({"交易", "退出交易"}));
    rest();
    typeLogin();
  }
  void lookUp(const QString& security) {
    user().type(code, security);
    rest();
  }
  // What a ticket asks about a code, and then its order.
  void playTicket(const QStringList& path, const QString& security, const QString& count, int function) {
    const std::string name = (path.last() + ' ' + security).toStdString();
    opens(path)();
    const auto clears = [=, this] { opens(path)(), user().ticket.cleanscreen(); };
    play({.name = "look up " + name,
          .prepare = clears,
          .act = [=, this] { lookUp(security); },
          .askAgain = [=, this] { clears(), lookUp(security), click("刷新"); }});
    // Everything up to the click belongs to the preparation, so the fault can't fall on the
    // look-up, and the kinds gathered are those asked from the order on. The deed counts how often
    // the order is sent.
    play({.name = "order " + name,
          .prepare = [=, this] { clears(), lookUp(security), user().type(quantity, count); },
          .act = [] { user().click(order); },
          .deed = function});
  }
};

}  // namespace

TEST_F(Trading, Login) {
  ASSERT_TRUE(begin("10001"));
  const auto logsIn = [this] {
    if (!application->tradeLogin().IsJyLogin()) typeLogin();
  };
  const auto logsOut = [this] {
    EXPECT_TRUE(!application->tradeLogin().IsJyLogin() || chooseFromMenu({"交易", "退出交易"}));
  };
  const auto looksUp = [=, this] {
    logsIn();
    // Without a login there is no ticket to fill; recovers() comes again with the next try.
    if (!isLoggedIn()) return;
    // As the user is told when they didn't come.
    if (VyrJyCoreV2::sharedInstance().GetAllClientInfo().first()->gdinfo.isEmpty())
      opensAfresh({"普通交易", "查询", "股东代码"})(), rest();
    opens({"普通交易", "买入"})(), user().ticket.cleanscreen(), lookUp("600000");
  };
  const auto canOrder = [] {
    return shown<OrderTicketBase>() && user().text(shareholder) == "沪A A100010001" && !user().text(funds).isEmpty();
  };
  const auto leavesPage = [=, this] { opens({"普通交易", "修改密码"})(), logsOut(); };
  // logsIn only types the login; the ticket that canOrder reads comes from askAgain, which the
  // sound run, too, calls before it looks.
  play({.name = "login", .prepare = leavesPage, .act = logsIn, .askAgain = looksUp, .isSound = canOrder});
  play({.name = "logout", .act = logsOut, .askAgain = logsOut, .isSound = [this] {
          return !application->tradeLogin().IsJyLogin();
        }});
}

TEST_F(Trading, LoginAfterABrokenLine) {
  ASSERT_TRUE(begin("10001") && open({"普通交易", "持仓"}));
  const auto breaks = [this] {
    // Cuts one answer of its own, apart from the fault under trial, so that the requests that
    // bring the line back are among the kinds to be spoilt. With times=1 it leaves the next answer
    // to 1114 alone.
    market.run("fault function=1114 times=1 cut 0");
    click("刷新");
    rest();
    // A list doesn't repeat by itself a query that broke the line twice in a row.
    if (application->tradeLogin().IsJyLogin() && comesBack()) rest(), click("刷新");
  };
  play({.name = "new connection", .act = breaks, .askAgain = [] { click("刷新"); }});
}

TEST_F(Trading, Heartbeat) {
  ASSERT_TRUE(begin("10001", "普通资金账号", 2) && open({"普通交易", "持仓"}));
  // There is no act, since heartbeats come by themselves. Their kinds have to be named because the
  // sound run doesn't gather them, and at 2 seconds one comes well within the 40 that actSpoilt()
  // waits.
  play({.name = "heartbeat",
        .askAgain = [] { click("刷新"); },
        .kinds = {"role=trading command=3001", "role=quotes command=9905"}});
}

TEST_F(Trading, OrdinaryPages) {
  ASSERT_TRUE(begin("10001"));
  playTab("PTJYCOMBO", {"普通交易", "修改密码"});
}

TEST_F(Trading, CreditPages) {
  ASSERT_TRUE(begin("20001", "信用资金账号"));
  playTab("XYJYCOMBO", {"信用交易", "账户业务", "修改密码"});
}

TEST_F(Trading, ConnectPages) {
  ASSERT_TRUE(begin("10001"));
  playTab("GGTJYCOMBO", {"普通交易", "修改密码"});
}

TEST_F(Trading, ASecondPageOfRows) {
  ASSERT_TRUE(begin("40001") && open({"普通交易", "查询", "当日委托"}));
  const auto refreshes = [] { click("刷新"); };
  // from=2 lets the first 1102 answer through and spoils the second, so that the list has some of
  // its rows when the fault comes.
  play({.name = "second page", .act = refreshes, .askAgain = refreshes, .kinds = {kCall + "1102"}, .from = 2});
}

TEST_F(Trading, Orders) {
  ASSERT_TRUE(begin("10001"));
  playTicket({"普通交易", "买入"}, "600000", "100", 202);
}

TEST_F(Trading, ACodeThatOnlyTheBrokerIsAskedAbout) {
  ASSERT_TRUE(begin("10001") && open({"普通交易", "买入"}));
  const auto asks = [this] { user().ticket.cleanscreen(), lookUp("654321"), click("刷新"); };
  play({.name = "unknown code", .act = asks, .askAgain = asks, .kinds = {kCall + "102"}});
}

TEST_F(Trading, OrdersOfOtherBoards) {
  ASSERT_TRUE(begin("10001"));
  // The number is the function by which the order is sent: 1384 here, 1450 and 204 below, against
  // 202 for 600000. With a wrong one the sound run counts no deed and fails. On the STAR market,
  // to which 688001 belongs, 200 shares are the least.
  playTicket({"普通交易", "买入"}, "688001", "200", 1384);
  playTicket({"港股通", "沪港通买入"}, "00001", "400", 1450);
  playTicket({"普通交易", "更多业务", "债券", "转股"}, "123001", "10", 204);
}

TEST_F(Trading, CreditOrders) {
  ASSERT_TRUE(begin("20001", "信用资金账号"));
  playTicket({"信用交易", "融资买入"}, "600000", "100", 202);
}

TEST_F(Trading, OwnTradesInAChart) {
  ASSERT_TRUE(begin("20001", "信用资金账号"));
  application->SWitchGg("601398", 1, {});
  const auto asks = [] { NotificationCenter::shared().post(notice::kTradeUnlocked), settle(); };
  play({.name = "own trades", .act = asks, .askAgain = asks});
}

TEST_F(Trading, Runs) {
  ASSERT_TRUE(begin("10001"));
  const auto fillsBatch = [this] {
    opens({"普通交易", "更多业务", "批量委托", "批量买入"})();
    user().ticket.cleanscreen();
    lookUp("600000");
    // 300 in parts of 100 make three orders, so from=2 below falls on the second: one is done
    // before the fault and one is still to come.
    user().type(price, "16.00"), user().type(quantity, "300"), user().type(partQuantity, "100");
  };
  const auto cancelsAll = [this] { grid().OnSelAll(), pushInBar(BarButton::cancel), rest(); };
  play({.name = "cancel",
        .prepare =
            [=, this] {
              opensAfresh({"普通交易", "撤单"})(), rest();
              // Orders left from a try before are cancelled first, so that the list holds only the
              // new batch and the number of cancellations can be compared with the sound run.
              if (!grid().showDataArray().empty()) cancelsAll();
              fillsBatch(), user().click(order), rest();
              opensAfresh({"普通交易", "撤单"})();
            },
        .act = cancelsAll,
        .deed = 200,
        .kinds = {kCall + "200"},
        .from = 2});
  play({.name = "batch",
        .prepare = fillsBatch,
        .act = [] { user().click(order); },
        .deed = 202,
        .kinds = {kCall + "202"},
        .from = 2});
}

TEST_F(Trading, Bank) {
  ASSERT_TRUE(begin("10001"));
  const struct {
    QString page;
    TransferTag button;
    int function;
  } forms[] = {{"银行转证券", TransferTag::done, 900},
               {"资金调拨", TransferTag::done, 134},
               {"资金调拨", TransferTag::sweep, 132}};
  for (const auto& form : forms) {
    const auto fills = [&] {
      opens({"普通交易", "银证转账", form.page})(), rest();
      dynamic_cast<TicketChoice&>(*shown<ETradeBankView>()->viewWithTag(int(TransferTag::target))).onChoice(1);
      fill<ETradeBankView>(TransferTag::amount, "1");
      for (const TransferTag tag : {TransferTag::fundsPassword, TransferTag::bankPassword})
        fill<ETradeBankView>(tag, "123456");
    };
    const auto prepares = [&] {
      // A sweep needs money to collect, so a transfer is made first, before any fault is set. The
      // form is then filled once more, as for the others.
      if (form.button == TransferTag::sweep)
        fills(), push<ETradeBankView>(TransferTag::done), rest();  // money to sweep
      fills();
    };
    play({.name = form.page.toStdString(),
          .prepare = prepares,
          .act = [&] { push<ETradeBankView>(form.button); },
          .deed = form.function,
          .kinds = {kCall + std::to_string(form.function)}});
  }
}

TEST_F(Trading, BankLinksAndBalance) {
  ASSERT_TRUE(begin("10001"));
  const Scene::Step leaves = opens({"普通交易", "修改密码"});
  const auto asks = [=, this] {
    leaves(), opens({"普通交易", "银证转账", "银行余额"})(), rest();
    for (const TransferTag tag : {TransferTag::fundsPassword, TransferTag::bankPassword})
      fill<ETradeBankView>(tag, "123456");
    push<ETradeBankView>(TransferTag::done);
  };
  // The links are kept until the logout, also when the broker listed too few of them, or each twice.
  const auto again = [=, this] {
    asks(), rest();
    const auto& bank = dynamic_cast<TicketChoice&>(*shown<ETradeBankView>()->viewWithTag(int(TransferTag::bank)));
    // A name without its currency at the end shows that the links came wrong. Asking again
    // wouldn't mend them, so a new login fetches them.
    if (!bank.text().endsWith("人民币")) leaves(), logInAnew(), asks();
  };
  Scene balance{.name = "balance",
                .prepare = [=, this] { leaves(), logInAnew(); },
                .act = asks,
                .askAgain = again,
                .kinds = {kCall + "904"}};
  play(balance);
  balance.kinds = {kCall + "908"};
  balance.passesFigures = true;  // a bank with one link stands without its currency
  play(balance);
}

TEST_F(Trading, Passwords) {
  ASSERT_TRUE(begin("10001"));
  // There and back, since the next login has the first one.
  for (const int function : {106, 108}) {
    const auto change = [&](const QString& from, const QString& to) {
      dynamic_cast<TicketChoice&>(*shown<ETradePasswordView>()->viewWithTag(ETradePasswordView::kindTag))
          .onChoice(function == 108);
      fill<ETradePasswordView>(ETradePasswordView::oldTag, from);
      for (const auto tag : {ETradePasswordView::newTag, ETradePasswordView::repeatTag})
        fill<ETradePasswordView>(tag, to);
      push<ETradePasswordView>(ETradePasswordView::doneTag);
    };
    // The preparation sets 654321 while no fault is set, and the act goes back to 123456 under the
    // fault. Since the broker acts before its answer is spoilt, 123456 is valid again after each
    // run, and it is what typeLogin() types and the next preparation gives as the old one.
    play({.name = "password",
          .prepare =
              [&] {
                opens({"普通交易", "修改密码"})(), change("123456", "654321");
              },
          .act = [&] { change("654321", "123456"); },
          .deed = function,
          .kinds = {kCall + std::to_string(function)}});
  }
}

TEST_F(Trading, RowsAndLists) {
  ASSERT_TRUE(begin("30001", "客户号"));
  // Goes up with every change, 9.11, 9.12 and so on, so that no try enters the price that is there
  // already.
  int cents = 10;
  const auto changesCost = [&] {
    if (grid().showDataArray().empty()) return;
    grid().selectRow(grid().showDataArray().front());
    ASSERT_TRUE(click("修改成本价") || click("修改成本"));
    QLineEdit* editor = visibleParts<QLineEdit>().back();
    editor->setText(QString("9.%1").arg(++cents));
    QTest::keyClick(editor, Qt::Key_Return);
  };
  play({.name = "cost price",
        .prepare = opensAfresh({"普通交易", "持仓"}),
        .act = changesCost,
        .deed = 1128,
        .kinds = {kCall + "1128"}});
  play({.name = "priorities",
        .prepare = opensAfresh({"信用交易", "直接还款还券", "还款优先级"}),
        .act = [] { pushInBar(BarButton::first); },
        .deed = 170,
        .kinds = {kCall + "170"}});

  CloudCopy copy;
  VyrZXGManager::AddZXG("600000", 1, "蓝豆电子", kDefaultGroup);
  // The upload comes first, so that there is a list to download.
  play({.name = "upload", .act = [&] { copy.OnZxgUpLoad(); }, .deed = 346, .kinds = {kCall + "346"}});
  // A download changes nothing at the broker, so a message that it failed is true and allowed.
  play({.name = "download",
        .act = [&] { copy.OnZxgDownLoad(); },
        .deed = 348,
        .kinds = {kCall + "348"},
        .mayFail = true});
}

TEST_F(Trading, Collateral) {
  ASSERT_TRUE(begin("20001", "信用资金账号"));
  const auto unlocks = [this] {
    opens({"信用交易", "账户业务", "担保品划转"})();
    // The lock is on screen only until the account has been unlocked; on a later try the ticket is
    // there at once.
    if (shown<DBPHZLockScreen>()) {
      fill<DBPHZLockScreen>(DBPHZLockScreen::accountTag, "20002");
      fill<DBPHZLockScreen>(DBPHZLockScreen::passwordTag, "123456");
      shown<DBPHZLockScreen>()->doneButtonClick();
      rest();
    }
    if (shown<OrderTicketBase>()) click("刷新"), user().ticket.cleanscreen(), lookUp("600036");
  };
  // The ordinary account's codes are kept until the logout, also when some of them were missing.
  const auto again = [=, this] {
    unlocks();
    if (shown<OrderTicketBase>() && !user().text(ordinaryShareholder).startsWith("沪A")) logInAnew(), unlocks();
  };
  play({.name = "collateral",
        .prepare = [this] { logInAnew(); },
        .act = unlocks,
        .askAgain = again,
        .passesFigures = true});  // the typed account
}
