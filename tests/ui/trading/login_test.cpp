/*
 * Plays a user at the login window and the trade centre behind it, and checks what is sent, what
 * the user is told and which sessions remain. A test opens the window, types through `user`,
 * attaches a fake centre to the number of the coming session and answers its requests by hand,
 * with `settle` between the steps. A full login takes two answers, one to the login itself and one
 * to the query of the shareholder codes. What the window wants from the application is written to
 * `asked`, so an empty list there also proves that nothing was started or ended.
 */
#include <QAbstractItemView>
#include <QCheckBox>
#include <QToolButton>

#include "support/alerts.h"
#include "support/fakes/fake_trading.h"
#include "support/login_typing.h"
#include "support/screen_fixture.h"
#include "trading/login_notices.h"
#include "ui/trading/login/account_menu.h"

using vyr::test::FakeCentre;
using Mode = VyrTradeLoginWindowController::Mode;

namespace {

// `asked` has to stand before `login`, whose callbacks write into it, and `user` after it, as it
// works on that window. Members are destroyed in reverse order, so neither is left with something
// that is gone.
struct Login : testing::Test, ScreenFixture {
  QStringList asked;  // the calls to the application
  VyrTradeLoginWindowController login{
      trading,
      {.showMainWindow = [this] { asked << "main window"; },
       .endProgram = [this](bool restarts) { asked << (restarts ? QString("restart") : "end"); },
       .quitAccount = [this](int id) { asked << "quit " + QString::number(id); }}};
  const LoginTyping user{login};

  void open(Mode mode = Mode::later) {
    login.present(mode);
    settle();
  }
  // Fills in the form, presses 登录 and reports the connection as established.
  FakeCentre begin(const QString& account, const QString& way = "普通资金账号") {
    // The number has to be read before the login, which uses it up; it is the one the new session
    // will get. The first session of a test has 2000.
    const int id = fake.bridge.GetTCMultiSessionType();
    open();
    user.logIn(account, "123456", way);
    FakeCentre centre(fake, id);
    centre.connect();
    settle();
    // On return the login request is out and unanswered, so the caller decides whether it is
    // answered, refused, timed out or lost.
    return centre;
  }
  FakeCentre logIn(const QString& account) {
    FakeCentre centre = begin(account);
    // The first answer gives the account and the name of its owner, the second a shareholder code
    // with its market. The login is complete only after both.
    centre.answer({120, 122}, {{account, "张三"}});
    settle();
    centre.answer({123, 125}, {{"A1", "1"}});
    settle();
    return centre;
  }
  void useTwoBrokers() {
    // The first broker asks for one password. The second also wants a 通讯密码, has two branches and
    // another `PtjySite`, so the tests can see from the requests which broker is in use.
    folders.write("data/updates/jycfg/eTrade.xml", R"(<ProfileOfSystem><Classification>
      <ITEM QsId="1" Name="甲" Qsjc="VYR" PtjySite="102"/>
      <ITEM QsId="2" Name="乙" Qsjc="VUKA" JyFlag="3" PtjySite="202" TxPwdName="通讯密码"><Branch>
        <ITEM ID="5" Name="东" HostType="8"/><ITEM ID="6" Name="西" HostType="0"/></Branch></ITEM>
      </Classification></ProfileOfSystem>)");
    trading.LoadTradeXML();
  }
  static void chooseBroker(int row) {
    // Works on whichever dialog is modal, so one must be open. With two brokers in the list, Home
    // and End reach them both; a row other than 0 means the last one.
    QApplication::activeModalWidget()->findChild<QAbstractItemView*>()->setFocus();
    QTest::keyClick(QApplication::activeModalWidget()->focusWidget(), row == 0 ? Qt::Key_Home : Qt::Key_End);
    answerAlert();
  }
};

}  // namespace

TEST_F(Login, ChecksTheFormBeforeAnythingIsSent) {
  // The text of the authorisation must be there before the window opens, or no consent would be
  // asked for.
  folders.write("data/updates/jycfg/sqs.html", "<p>授权</p>");
  open();
  // `fill` also enters the right code, which `hasCode` = false then overwrites. `mid(3)` takes off
  // the leading "提示|", and an answer without an alert gives an empty text.
  const auto complaint = [&](const QString& account, const QString& password, bool hasCode = true) {
    user.fill(account, password);
    if (!hasCode) user.field(LoginForm::codeTag)->setText("x");
    user.click("登录");
    return answerAlert().mid(3);
  };
  // The order of the complaints is checked as well: account, password, code and then consent. Two
  // blanks count as no account.
  EXPECT_EQ(complaint("  ", ""), "请输入账号!");
  EXPECT_EQ(complaint("1", ""), "请输入交易密码!");
  EXPECT_EQ(complaint("1", "p", false), "验证码错误,请重新输入!");
  EXPECT_EQ(login.window().focusWidget(), user.field(LoginForm::codeTag));
  EXPECT_EQ(complaint("1", "p"), "请先阅读并同意《授权书》!");
  ASSERT_TRUE(user.click("我已阅读并同意"));
  EXPECT_EQ(CustomSetting().m_ndlxydate_sqs, DateSave::today());
  for (const QString& password : {QString(32, u'密'), QString("😀")})
    EXPECT_EQ(complaint("1", password), "账号或密码含有不支持的字符或过长!");
  // The next number is still 2000, so no attempt has opened a session.
  EXPECT_EQ(fake.bridge.GetTCMultiSessionType(), 2000);
}

TEST_F(Login, ReturnGoesBackToAFieldThatWasLeftEmpty) {
  open();
  user.fill("1", "");
  // Return is pressed once in the field of the code and once on a check box. In both places the
  // empty password gets the focus without an alert.
  QWidget* const controls[] = {user.field(LoginForm::codeTag), login.window().findChild<QCheckBox*>()};
  for (QWidget* control : controls) {
    control->setFocus();
    QTest::keyClick(control, Qt::Key_Return);
    EXPECT_EQ(answerAlert(), "");
    EXPECT_EQ(login.window().focusWidget(), user.field(LoginForm::passwordTag));
  }
}

TEST_F(Login, WhatIsTypedOnTheListOfWaysGoesIntoTheFields) {
  open();
  user.field<CustonComboBox>(LoginForm::modeTag)->setFocus();
  // The keys go to whatever has the focus at that moment, because the focus moves: from the list
  // of ways to the account with the first digit, and to the password with Return.
  for (const char key : {'2', '1', '\r', 'p', '1'}) QTest::keyClick(login.window().focusWidget(), key);
  EXPECT_EQ(user.field(LoginForm::accountTag)->text() + ' ' + user.field(LoginForm::passwordTag)->text(), "21 p1");
}

TEST_F(Login, APasswordTypedWhereTheCodeBelongsCannotBeRead) {
  open();
  user.fill("1", "p");  // with the right code
  CustonTextField* code = user.field(LoginForm::codeTag);
  QString text = code->text();
  EXPECT_EQ(code->displayText(), text);
  // Only the first character is changed, so the code is wrong while the rest of the text stays.
  // The fourth character must then no longer appear in what is displayed.
  text[0] = text[0] == '1' ? '2' : '1';
  code->setText(text);
  EXPECT_EQ(code->displayText().count(text[3]), 0);
}

TEST_F(Login, BuildsASessionThatServesBothSides) {
  QVariantMap told;
  QObject screen;
  // `screen` is the observer and stands after `told`, so the observer is destroyed before the map
  // that it fills.
  NotificationCenter::shared().observe(&screen, notice::kTradeLoggedIn, [&](const Notice& it) { told = it.userInfo; });
  FakeCentre centre = begin(" 30001 ", "客户号");
  // The blanks around the account are gone, and the way 客户号 is sent as "9" in field 125. The third
  // member marks the password as the one value to be enciphered.
  EXPECT_EQ(centre.last().fields, (RequestFields{{125, "9"}, {120, "30001"}, {134, "123456", true}}));
  // While a login is out the button can't be pressed, so it can't be sent twice.
  EXPECT_FALSE(user.click("登录"));
  // The first row describes the customer, the next ones the accounts: 31 with "0" in field 281 is
  // the ordinary one, 32 with "1" the credit one. 32 comes twice and must be listed once.
  centre.answer(
      {120, 121, 122, 125, 281},
      {{"30001", "", "王五", "9", ""}, {"31", "", "", "", "0"}, {"", "32", "", "", "1"}, {"", "32", "", "", "1"}});
  settle();
  EXPECT_EQ(centre.last().value(1207), "P");
  // Without an answer to the second query the login still counts; the user is just told that the
  // shareholder codes are missing.
  centre.timeOut();
  EXPECT_TRUE(answerAlert().contains("未能取得股东代码"));

  const ClientInfoPtr session = trading.GetActiveClientInfo(HostType::credit);
  // One session serves both sides, so both calls must give the same object.
  ASSERT_TRUE(session && session == trading.GetActiveClientInfo(HostType::ordinary));
  EXPECT_EQ(session->curptzjzh + session->curxyzjzh + session->subzjzh.first().accountname, "3132王五");
  EXPECT_EQ(told["ZJZH"].toStringList(), (QStringList{"31", "32"}));
  EXPECT_EQ(told["KHH"].toString() + told["HostType"].toString() + told["BranchID"].toString(), "3000181");
  EXPECT_FALSE(login.window().isVisible());
}

TEST_F(Login, ARefusalAndAClosedWindowFreeTheSession) {
  FakeCentre refusing = begin("1");
  refusing.refuse(-1, "还剩4次");
  // The connection is lost right after the refusal. The user must hear of the refusal alone, hence
  // the empty second alert.
  refusing.lose();
  EXPECT_EQ(answerAlert(), "提示|还剩4次");
  EXPECT_EQ(answerAlert(), "");
  // Joined, the two fields read "1": the account is kept and the password is cleared, and the
  // focus goes there for the next try.
  EXPECT_EQ(user.field(LoginForm::accountTag)->text() + user.field(LoginForm::passwordTag)->text(), "1");
  EXPECT_EQ(login.window().focusWidget(), user.field(LoginForm::passwordTag));

  begin("1").timeOut();
  EXPECT_EQ(answerAlert(), "提示|登录失败,与交易服务器的通讯中断!\n请求超时");

  FakeCentre left = begin("1");
  // Closing the window in this mode gives up the login under way. Its answer comes after the next
  // login has begun and must neither complete a session nor show an alert.
  login.window().close();
  const FakeCentre next = begin("2");
  left.answer({120}, {{"1"}});
  EXPECT_EQ(answerAlert(), "");
  EXPECT_TRUE(refusing.isQuit() && left.isQuit() && !next.isQuit());
  EXPECT_EQ(next.count(), 1u);
  EXPECT_FALSE(login.IsJyLogin());
  EXPECT_EQ(asked, QStringList());
}

TEST_F(Login, AnAccountLogsInOnceAndIsRememberedOnlyIfWanted) {
  logIn("1");
  logIn("2");
  open();
  EXPECT_EQ(user.field(LoginForm::accountTag)->text(), "") << "both are logged in";
  // A wrong password for an account that is already logged in is refused with a hint. The later
  // try with the right one is accepted without a third session.
  user.logIn("1", "other");
  EXPECT_EQ(answerAlert(), "提示|该账户已经登录,如需重新登录请先退出该账户!");
  // The click takes the tick away, so the login of 1 that follows removes it from the remembered
  // accounts. The menu then shows just 2.
  user.click("保存账号");
  user.logIn("1");
  settle();
  EXPECT_EQ(trading.GetAllClientInfo().size(), 2);
  EXPECT_EQ(trading.GetAllClientInfo().first()->khh.account, "1");

  open();
  // The one remembered account is logged in and therefore not proposed, though the menu still
  // offers it.
  EXPECT_EQ(user.field(LoginForm::accountTag)->text(), "");
  login.window().findChild<QToolButton*>()->click();
  auto* history = dynamic_cast<AccountMenu*>(openMenu());
  ASSERT_TRUE(history);
  EXPECT_EQ(menuText(*history).trimmed(), "2  普通资金账号");
  // The click is aimed at the mark at the side of the entry, which deletes it instead of choosing
  // it.
  QTest::mouseClick(history, Qt::LeftButton, {}, history->deleteMark(history->actions().first()).center());
  EXPECT_TRUE(trading.GetHistAccounts(999).isEmpty());
}

TEST_F(Login, LogsInAgainOnceForEachConnection) {
  FakeCentre centre = logIn("1");
  const ClientInfoPtr session = trading.GetClientInfo(2000);
  // The password kept in the session differs from the typed one, so the check of field 134 proves
  // that a new login takes it from the session.
  session->inputsave.password = Password("654321");
  // Two connections in quick succession leave one request open, not two.
  centre.connect();
  centre.connect();
  settle();
  EXPECT_EQ(centre.unanswered(), 1u);
  centre.answer({120}, {{"1"}});  // of the connection before
  settle();
  // That answer belonged to the former connection. The session counts as logged in only when the
  // login for the present connection has been answered.
  EXPECT_FALSE(session->m_bconlogflag);
  EXPECT_EQ(centre.last().value(134), "654321");
  centre.answer({120}, {{"1"}});
  settle();
  EXPECT_TRUE(session->m_bconlogflag);

  centre.connect();
  settle();
  // A timeout isn't final: the next connection tries again. A refusal is: no login follows the
  // connection after it, and the application is asked to quit the account.
  centre.timeOut();
  centre.connect();
  settle();
  centre.refuse(-1, "密码错误");
  centre.connect();
  EXPECT_EQ(answerAlert(), "提示|账户1重新登录失败:密码错误");
  EXPECT_EQ(centre.unanswered(), 0u);
  EXPECT_EQ(asked, QStringList{"quit 2000"});
}

TEST_F(Login, AKickDuringTheLoginLeavesNobodyLoggedIn) {
  FakeCentre centre = begin("1");
  centre.answer({120}, {{"1"}});
  settle();
  // The kick arrives between the two answers, when the account is accepted but its login isn't
  // complete. One alert is shown and no session is left.
  centre.kickOut({});
  EXPECT_EQ(answerAlert(), "提示|您的账户已在别处登录,交易连接已断开!");
  EXPECT_EQ(answerAlert(), "");
  EXPECT_FALSE(login.IsJyLogin());
  EXPECT_TRUE(centre.isQuit());
}

TEST_F(Login, ProposesNoAccountThatIsLoggedIn) {
  logIn("10001");
  // 10001 is logged out again while 40001 stays logged in. The later login of 40001 must not make
  // it the proposal.
  trading.QuitAllClient();
  logIn("40001");
  open();
  EXPECT_EQ(user.field(LoginForm::accountTag)->text(), "10001");
}

TEST_F(Login, WayAndAccountFitTogether) {
  // The window is asked for with the credit side, so its way is chosen although no account is
  // known yet.
  login.present(Mode::later, nullptr, HostType::credit);
  settle();
  auto* way = user.field<CustonComboBox>(LoginForm::modeTag);
  CustonTextField* account = user.field(LoginForm::accountTag);
  EXPECT_EQ(way->currentText(), "信用资金账号");
  login.leave();

  trading.AddHistAccount({999, "10001", HostType::ordinary, 8, {}});
  // The account added last is proposed first, together with the way that fits it.
  trading.AddHistAccount({999, "20001", HostType::credit, 8, {}});
  open();
  // Both pointers are fetched again because the window was left and presented once more.
  way = user.field<CustonComboBox>(LoginForm::modeTag);
  account = user.field(LoginForm::accountTag);
  EXPECT_EQ(way->currentText() + account->text(), "信用资金账号20001");
  const auto choose = [&](Qt::Key key) {
    way->setFocus();
    QTest::keyClick(way, key);
    return account->text();
  };
  EXPECT_EQ(choose(Qt::Key_Up), "10001");
  EXPECT_EQ(choose(Qt::Key_Down), "20001");
  // An account that was typed isn't from the history, so a change of the way must leave it alone.
  account->setText("30001");
  EXPECT_EQ(choose(Qt::Key_Up), "30001") << "typed before its way was chosen";
  login.leave();

  for (const auto& [side, proposed] :
       {std::pair<HostType, QString>{HostType::ordinary, "10001"}, {HostType::credit, "20001"}}) {
    login.present(Mode::later, nullptr, side);
    settle();
    EXPECT_EQ(user.field(LoginForm::accountTag)->text(), proposed);
    login.leave();
  }
}

TEST_F(Login, NobodyLogsInPastTheLock) {
  logIn("10001");
  // The lock holds for an account that is new and for one that is logged in already; even the
  // existing session isn't reached through the window.
  trading.LockTrade();
  for (const char* account : {"50001", "10001"}) {
    open();
    user.logIn(QLatin1String(account), "654321");
    EXPECT_EQ(answerAlert(), "提示|交易已锁定，请先解锁交易!");
  }
  EXPECT_EQ(trading.GetAllClientInfo().size(), 1);
}

TEST_F(Login, TheOnlyBrokerOfTheListDecidesWhatIsEnciphered) {
  // No broker is ever chosen here: the single entry has to be taken as it stands, with its
  // `JyFlag`.
  folders.write("data/updates/jycfg/eTrade.xml",
                "<ProfileOfSystem><Classification><ITEM QsId='2' Qsjc='VUKA' JyFlag='3' PtjySite='102'/>"
                "</Classification></ProfileOfSystem>");
  trading.LoadTradeXML();
  const int id = fake.bridge.GetTCMultiSessionType();
  const FakeCentre centre = logIn("7");
  trading.Create5XCommon2(id, HostType::ordinary)->set(229, "8").send(134, {});
  // The value of field 229 must go out in the clear, as the false in the third member says.
  EXPECT_TRUE(centre.last().fields.contains(RequestField{229, "8", false}));
}

TEST_F(Login, AnotherBrokerNeedsARestartOnlyOnceTheScreensExist) {
  useTwoBrokers();
  open(Mode::atStart);
  // At the start no main window exists yet, so the choice takes effect at once and no restart is
  // asked for.
  chooseBroker(1);
  EXPECT_EQ(CustomSetting().m_qsjc, "VUKA");
  auto* branches = user.field<CustonComboBox>(LoginForm::branchTag);
  branches->setCurrentText("西");
  // The first try lacks the second password and stops at the form. It uses up no number, so the
  // session after it is still 2000.
  user.logIn("7");
  EXPECT_EQ(answerAlert(), "提示|请输入通讯密码!");
  user.field(LoginForm::secondPasswordTag)->setText("x");
  user.click("登录");
  FakeCentre centre(fake, 2000);
  centre.connect();
  settle();
  // The site of the chosen broker's entry, 202, reaches the connection. Field 138 carries the
  // second password.
  EXPECT_EQ(fake.session(2000).Get("ClusterID"), "202");
  EXPECT_EQ(centre.last().value(138), "x");
  centre.answer({120}, {{"7"}});
  settle();
  // An answer without a single row also ends the second step; the account simply has no
  // shareholder codes.
  centre.answer({}, {});
  settle();
  EXPECT_EQ(trading.GetHistAccounts(2).value(0).branchid, "6");
  trading.Create5XCommon2(2000, HostType::ordinary)->set(229, "8").send(134, {});
  EXPECT_TRUE(centre.last().fields.contains(RequestField{229, "8", false})) << "this broker takes it in the clear";

  open();
  // 取消 comes first, and the check at the head of the second pass proves that it changed nothing.
  // 确定 then logs out, switches to broker 1 and asks for the restart.
  for (const QString& button : QStringList{"取消", "确定"}) {
    EXPECT_TRUE(login.IsJyLogin() && settings.m_ncurqsid == 2);
    user.click("更换");
    chooseBroker(0);
    EXPECT_EQ(answerAlert(button), "提示|更换券商需要退出交易并重新启动程序,是否继续?");
  }
  EXPECT_TRUE(!login.IsJyLogin() && settings.m_ncurqsid == 1);
  EXPECT_EQ(asked, (QStringList{"main window", "restart"}));
}

TEST_F(Login, ClosingTheFirstWindowEndsTheProgram) {
  open(Mode::atStart);
  // In this mode nothing stands behind the window, so closing it ends the program. In the mode
  // `later` the same action asks the application for nothing.
  login.window().close();
  EXPECT_EQ(asked, QStringList{"end"});
}
