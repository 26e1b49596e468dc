// From the login window to an order, its fill and the position, against the broker on loopback; and its failures.
#include <QDirIterator>

#include "crypto/hex.h"
#include "support/alerts.h"
#include "support/login_typing.h"
#include "support/program_fixture.h"
#include "trading/login_notices.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/quotes/selfselected/cloud_copy.h"
#include "ui/shell/groups/stock_groups.h"

namespace {

// The tests tell requests apart by function number: 100 is counted as a login, 202 carries an
// order and 1114 brings back the positions. The market outlives each launch() within a test, so
// its request counts and holdings add up over a restart of the program.
struct Login : testing::Test, ProgramFixture {
  Login() { market.run("quiet"); }

  static VyrJyCoreV2& trading() { return VyrJyCoreV2::sharedInstance(); }
  // Looked up afresh on each call, because a kick, a logout or a failed new login changes it. It
  // is null when no ordinary account is left, so the helpers that read sessionid from it need a
  // login first.
  static ClientInfoPtr active() { return trading().GetActiveClientInfo(HostType::ordinary); }
  LoginTyping user() { return {application->tradeLogin()}; }
  QString tradingMenu() { return menuText(*application->menuBar()->actions().at(1)->menu()); }
  std::size_t count(int function) { return market.seen({.function = function}).size(); }

  // Without a menu bar the login form is used as it stands; with one, the login window is first
  // opened for the given side. Success is read from the window going away, so a login that ends in
  // an alert must call user().logIn() directly and then read the alert.
  [[nodiscard]] bool logIn(const QString& account, const QString& way = "普通资金账号",
                           HostType side = HostType::both) {
    if (application->menuBar()) application->PopTradeLoginWindow2(side);
    user().logIn(account, "123456", way);
    return reaches([&] { return !application->tradeLogin().window().isVisible(); });
  }
  // Gives an empty text when no modal window appears in time, so a missing alert fails the
  // comparison instead of blocking the test.
  static QString nextAlert() { return reaches(QApplication::activeModalWidget) ? answerAlert() : QString(); }

  // Turns the callback into a plain return value by waiting until it has run. When no answer
  // comes, the expectation fails and the caller gets a default TradeResult. The screen is declared
  // after the result that the callback writes to, so it is destroyed first.
  static TradeResult ask(const TradeRequest& request, int function) {
    std::optional<TradeResult> result;
    QObject screen;
    request.send(function, {&screen, [&](const TradeResult& ended) { result = ended; }});
    EXPECT_TRUE(reaches([&] { return result.has_value(); }));
    return result.value_or(TradeResult());
  }
  static TradeResult buy() {
    auto order = trading().Create5XCommon6(active()->sessionid, HostType::ordinary, AccountCategory::shanghaiA);
    return ask(order->set(130, 0).set(140, "600000").set(145, "16.00").set(144, 1000).set(166, 0), 202);
  }
  // Buys, has the order filled, and gives the number of shares held afterwards.
  QString buyAndCount() {
    // A refused order gives its reason in place of the number, so the failing comparison prints
    // why. Otherwise the order number from field 146 goes into the market's fill command.
    const TradeResult order = buy();
    if (!order.isDone()) return order.reason;
    market.run("fill " + order.field(146).toStdString() + " 1000");
    const ParseRecv held =
        ask(trading().Create5XCommon(active()->sessionid, HostType::ordinary)->set(1207, "P"), 1114).table;
    // Holdings add up over calls: the first purchase gives "1000", the next one "2000". Without a
    // row for 600000 the result is empty, which differs from every expected count.
    for (int row = 0; row < held.nrownum(); ++row)
      if (held.getFieldData(row, 140) == "600000") return held.getFieldData(row, 200);
    return {};
  }
  // The connection breaks between an order and its answer, and is restored.
  [[nodiscard]] bool breakLineAndComeBack() {
    // The count is taken before the line breaks, since the new login may arrive while buy() is
    // still waiting. Both conditions are needed: the request shows that a login went out, the flag
    // that the session took it.
    const std::size_t logins = count(100);
    market.run("fault function=202 times=1 cut 0");
    EXPECT_EQ(buy().outcome, TradeOutcome::unknown);
    return reaches([&] { return count(100) > logins && active()->m_bconlogflag; });
  }
};

}  // namespace

TEST_F(Login, TheStartLeadsThroughTheLoginOrPastIt) {
  ASSERT_TRUE(launch());
  showAndSettle(application->tradeLogin().window());
  EXPECT_FALSE(application->GetMainWindow());
  // The texts go to whatever has the focus, and Return leads from the account to the password to
  // the code, where it sends the form. 654321 differs from the 123456 that logIn() uses, so one
  // login is counted and refused.
  for (const QString& text : {QString("10001"), QString("654321"), user().code()}) {
    type(text);
    press(Qt::Key_Return);
  }
  EXPECT_TRUE(nextAlert().contains("客户号或密码错误"));
  EXPECT_EQ(count(100), 1u);

  ASSERT_TRUE(user().click("独立行情"));
  EXPECT_TRUE(window().isVisible() && !application->tradeLogin().window().isVisible());
  EXPECT_EQ(tradingMenu(), "登录账户");
  ASSERT_TRUE(chooseFromMenu({"交易", "登录账户"}));
  EXPECT_TRUE(user().click("取消"));
}

TEST_F(Login, LeadsToTheTradingPageUnlessHongKongAskedForIt) {
  // The page that is open at the login decides: the Hong Kong page stays, while the quotes page
  // gives way to ordinary trading.
  ASSERT_TRUE(start() && clickTab("港股通") && logIn("10001"));
  EXPECT_EQ(mainWindow().currentPage()->GetItem().title, "港股通");
  ASSERT_TRUE(clickTab("行情") && logIn("40001"));
  EXPECT_EQ(mainWindow().currentPage()->GetItem().title, "普通交易");
}

TEST_F(Login, OrderFillAndPositionAlsoAfterARestart) {
  // The characters & = and % separate or escape fields in common text encodings, so the login
  // succeeds only if the password arrives unchanged.
  market.run("account 10001 password=a&b=c%d");
  for (const QString& shares : QStringList{"1000", "2000"}) {
    ASSERT_TRUE(launch());
    // The first run finds no account in the form; the second finds the one remembered from the
    // first.
    EXPECT_EQ(user().field(LoginForm::accountTag)->text(), shares == "1000" ? QString() : "10001");
    user().logIn("10001", "a&b=c%d");
    ASSERT_TRUE(reaches([&] { return application->GetMainWindow(); }));
    EXPECT_EQ(buyAndCount(), shares);
    EXPECT_FALSE(active()->m_sdxarr.isEmpty());
  }
  ASSERT_TRUE(chooseFromMenu({"系统", "系统状态"}));
  EXPECT_TRUE(readMessages().contains("普通交易中心"));

  // The program is ended before its files are read, so that whatever it writes on the way out is
  // searched too.
  application.reset();
  for (QDirIterator file(QString::fromStdString(folders.root()), QDir::Files, QDirIterator::Subdirectories);
       file.hasNext();) {
    const std::string path = file.next().toStdString(), content = TestFolders::read(path);
    EXPECT_EQ(content.find("b=c%d"), std::string::npos) << path;
    // The account number is ruled out only in the logs, because the form has to remember it
    // somewhere else. The end of the password may stand in no file at all.
    if (path.find("/log/") != std::string::npos) EXPECT_EQ(content.find("10001"), std::string::npos) << path;
  }
}

TEST_F(Login, TradingGoesOnAfterABrokenLineAndAChangedDictionary) {
  ASSERT_TRUE(launch() && logIn("10001"));
  // Kept to show at the end that the new logins renewed this very object instead of putting
  // another in its place.
  const ClientInfoPtr session = active();
  ASSERT_TRUE(breakLineAndComeBack());
  EXPECT_EQ(buyAndCount(), "1000");
  market.run("dictionary changed");
  ASSERT_TRUE(breakLineAndComeBack());
  EXPECT_EQ(buyAndCount(), "2000");
  // Two orders were cut off and two were filled. A fifth would mean that an order was sent again
  // after the line came back.
  EXPECT_EQ(count(202), 4u);
  EXPECT_EQ(active(), session);

  // The program still holds the old password, so the login that follows the next break is refused.
  // That makes four in all: the first, two that restored the session and this one, which isn't
  // repeated.
  market.run("account 10001 password=elsewhere");
  market.run("fault function=202 times=1 cut 0");
  buy();
  EXPECT_TRUE(nextAlert().contains("账户10001重新登录失败:"));
  EXPECT_EQ(count(100), 4u);
  EXPECT_EQ(tradingMenu(), "登录账户");
}

TEST_F(Login, AKickEndsOneAccountAndTheOthersTradeOn) {
  ASSERT_TRUE(launch() && logIn("40001") && logIn("10001"));
  market.run("kick 10001 别处登录");
  const TradeRequest funds = *trading().Create5XCommon(active()->sessionid, HostType::ordinary);
  // Three requests meet the ended session, yet the user is told once: the second answerAlert()
  // finds nothing. 10001 logged in last and was the active account, so the alert also names the
  // one that takes over.
  for (int call = 0; call < 3; ++call) funds.send(104, {});
  EXPECT_EQ(nextAlert(), "提示|账户10001:别处登录\n\n之后的普通委托属于资金账号40001!");
  EXPECT_EQ(answerAlert(), "");
  ASSERT_EQ(trading().GetAllClientInfo().size(), 1);
  EXPECT_EQ(active()->khh.account, "40001");
  EXPECT_EQ(buy().reason, "");
  ASSERT_TRUE(logIn("10001"));
  EXPECT_EQ(buyAndCount(), "1000");
}

TEST_F(Login, TheLastAccountThatEndsAlsoEndsTheLock) {
  ASSERT_TRUE(launch() && logIn("10001"));
  market.run("kick 10001 别处登录");
  trading().Create5XCommon(active()->sessionid, HostType::ordinary)->send(104, {});
  // The lock follows the request without a wait between them, so the news of the kick arrives
  // while trading is locked. It must still be shown, and the lock must go with the last account,
  // or the next login would lead into a locked program.
  trading().LockTrade();
  EXPECT_TRUE(nextAlert().contains("别处登录"));
  ASSERT_TRUE(reaches([] { return trading().GetAllClientInfo().isEmpty(); }));
  EXPECT_FALSE(trading().isLocked());
  ASSERT_TRUE(logIn("10001"));
  EXPECT_EQ(buyAndCount(), "1000");
}

TEST_F(Login, AnAnswerThatEndsInsideARowIsNoAnswer) {
  ASSERT_TRUE(start() && logIn("10001"));
  market.run("fault function=1114 shorten record -40");
  EXPECT_EQ(ask(*trading().Create5XCommon(active()->sessionid, HostType::ordinary), 1114).outcome,
            TradeOutcome::unknown);
}

TEST_F(Login, ShareholderCodesThatDidNotComeAreToldOf) {
  // Set before the launch, because the codes are asked for in the course of the login. Their loss
  // is reported but doesn't undo the login.
  market.run("fault function=1122 times=1 shorten body 3");
  ASSERT_TRUE(launch() && logIn("10001"));
  EXPECT_TRUE(nextAlert().contains("未能取得股东代码"));
  EXPECT_TRUE(active());
}

TEST_F(Login, ForOnePageLeavesTheOtherItsAccount) {
  // Customer 30001 has an ordinary account, 30011, and a credit account, 30012. Asked for on the
  // credit side, the login takes over only that side.
  ASSERT_TRUE(launch() && logIn("10001") && logIn("30001", "客户号", HostType::credit));
  EXPECT_EQ(trading().GetActiveClientInfo(HostType::ordinary)->curptzjzh, "10001");
  EXPECT_EQ(trading().GetActiveClientInfo(HostType::credit)->curxyzjzh, "30012");
}

TEST_F(Login, AccountsLeaveOneByOneOrAllAtOnce) {
  ASSERT_TRUE(launch() && logIn("20001", "信用资金账号") && logIn("30001", "客户号") && logIn("10001"));
  EXPECT_EQ(trading().GetActiveClientInfo(HostType::credit)->curxyzjzh, "20001");
  const ClientInfoPtr leaving = active();
  const QString entry = leaving->GetFormatComboZjzh("VYR", leaving->mainzjzh);
  QStringList told;
  QObject screen;
  for (const QLatin1String name : {notice::kTradeLoggedOut, notice::kTradeLoggedIn})
    NotificationCenter::shared().observe(&screen, name, [&](const Notice& it) {
      // Each entry ends with the number of accounts listed at that moment: 3 while the leaving one
      // is still among them, 2 once it is gone, and 0 after the exit from all. The cancelled exit
      // adds no entry.
      told << it.object.toString() + it.userInfo["CURFLAG"].toString() +
                  QString::number(trading().GetAllClientInfo().size());
    });

  ASSERT_TRUE(chooseFromMenu({"交易", "退出账户", entry}));
  EXPECT_EQ(answerAlert(), "提示|你确定要退出账户 " + entry + " 吗?\n\n之后的普通委托属于资金账号30011!");
  EXPECT_TRUE(leaving->hasEnded && !tradingMenu().contains(entry) && tradingMenu().contains("(信用)"));
  // The cancelled round must leave the accounts in place, or the menu would not offer the same
  // question again.
  for (const QString& button : QStringList{"取消", "确定"}) {
    ASSERT_TRUE(chooseFromMenu({"交易", "退出交易"}));
    EXPECT_EQ(answerAlert(button), "提示|你确定要退出交易系统吗？");
  }
  EXPECT_EQ(told, (QStringList{entry + "13", "2", "退出所有账户0"}));
  EXPECT_EQ(tradingMenu(), "登录账户");
  EXPECT_EQ(mainWindow().currentPage()->GetItem().title, "行情");
}

TEST_F(Login, AnOrderUnderWayAtTheLogoutEndsAsUnknown) {
  ASSERT_TRUE(launch() && logIn("10001"));
  market.run("order-timeout");
  QObject moment;
  // Waits until the order has reached the market, so the logout falls between the order and its
  // answer. The count doesn't go down, so later ticks call the logout again while buy() waits.
  const Timer quits = every(0.01, &moment, [&] {
    if (count(202) > 0) trading().QuitAllClient();
  });
  EXPECT_EQ(buy().outcome, TradeOutcome::unknown);
}

TEST_F(Login, AServerThatIsAwayFreesTheForm) {
  const std::string port = std::to_string(market.ports().trading);
  market.run("refuse " + port);
  ASSERT_TRUE(launch());
  user().logIn("10001");
  EXPECT_TRUE(nextAlert().startsWith("提示|无法连接交易服务器!"));
  market.run("accept " + port);
  // This time the connection is accepted and breaks during the login, which has a message of its
  // own. After either failure the same form must take another attempt, as the last login shows.
  market.run("fault role=trading command=3006 times=1 cut 0");
  user().logIn("10001");
  EXPECT_TRUE(nextAlert().startsWith("提示|登录失败,与交易服务器的通讯中断!"));
  EXPECT_TRUE(logIn("10001"));
}

TEST_F(Login, AServerThatTheBrokersCertificateHasNotSignedGetsNoLogin) {
  ASSERT_TRUE(launch());
  // The market answers with three characters ahead of the certificate's hex digits, and substr(3)
  // skips them.
  const auto root = crypto::bytesFromHex(market.run("signature on").substr(3));
  folders.write("data/home/syscfg/cert/999.pfx", root.value_or(""));
  // Started again so that the program finds the certificate in its folder.
  ASSERT_TRUE(launch() && logIn("10001"));

  market.run("signature off");
  market.run("fault function=202 times=1 cut 0");
  EXPECT_EQ(buy().outcome, TradeOutcome::unknown);
  const QString why = "无法确认交易服务器的身份,账号和密码没有发送!";
  EXPECT_EQ(nextAlert(), "提示|账户10001重新登录失败:" + why);
  EXPECT_FALSE(active());
  application->PopTradeLoginWindow2();
  user().logIn("10001");
  EXPECT_EQ(nextAlert(), "提示|" + why);
  // Still the one login from before the signature was turned off: neither the automatic attempt
  // nor the one by hand got as far as sending account and password.
  EXPECT_EQ(count(100), 1u);
}

TEST_F(Login, TheBrokerKeepsACopyOfTheWatchList) {
  ASSERT_TRUE(launch() && logIn("20001", "信用资金账号"));
  ASSERT_TRUE(VyrZXGManager::replaceStocks(kDefaultGroup, {{1, "600000"}, {2, "830799"}}));
  CloudCopy copy;
  copy.OnZxgUpLoad();
  answerAlert();
  EXPECT_FALSE(nextAlert().contains("失败"));
  // The list is emptied between upload and download, so the two shares counted at the end can only
  // come from the broker's copy.
  ASSERT_TRUE(VyrZXGManager::replaceStocks(kDefaultGroup, {}));
  copy.OnZxgDownLoad();
  answerAlert();
  EXPECT_EQ(nextAlert(), "自选股下载提示|下载自选股数据成功");
  EXPECT_EQ(VyrZXGManager::stockCountOf(kDefaultGroup), 2);
}

TEST_F(Login, AFillIsMarkedInTheTrendOfItsShare) {
  ASSERT_TRUE(launch());
  ASSERT_TRUE(logIn("10001"));
  buyAndCount();
  application->SWitchGgToZst("600000", 1, "");
  const auto isMarked = [](const EVyrZstView* chart) { return chart->marks().icons.size() == 1; };
  // Waits, because the mark appears only after the program has learned of the fill. Exactly one
  // shown chart may carry it, and the lock below must take it away again.
  ASSERT_TRUE(reaches([&] { return std::ranges::count_if(allShown<EVyrZstView>(), isMarked) == 1; }));
  trading().LockTrade();
  settle();
  EXPECT_EQ(std::ranges::count_if(allShown<EVyrZstView>(), isMarked), 0);
}
