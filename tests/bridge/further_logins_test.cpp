// The logins that no screen begins, over the real core against the market on loopback.
#include <gmock/gmock.h>

#include <QTest>

#include "bridge/records/ix_common.h"
#include "bridge/session_bridge.h"
#include "market/market.h"
#include "platform/base/notifications.h"
#include "sessions/core/app_core.h"
#include "sessions/event_hook.h"
#include "settings/device_identity.h"
#include "support/test_folders.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

// The bridge is declared after the sessions and the market and so destroyed before them, and the
// screen with its callbacks goes before the bridge.
struct FurtherLogins : testing::Test {
  FurtherLogins() {
    folders.write("config/ulmex.xml", market.serverList());
    EXPECT_TRUE(bridge.Init("1.00"));
  }
  static QString record(const QString& structure, const QList<std::pair<QString, QString>>& items) {
    IXCommon written;
    written.WriteInit(structure, 4096);
    // A key that reads as a number other than zero is set by number, as "120"; one like
    // "MobileMachineInfo" gives 0 and is set by name.
    for (const auto& [key, value] : items)
      key.toInt() ? written.SetItemValue2(key.toInt(), value) : written.SetItemValue(key, value);
    written.AddEOL();
    written.SetEOR();
    return written.GetIXStr();
  }
  static QString customer(const QString& password) {
    return record("100", {{"120", "10001"}, {"134", password}, {"1292", "电脑;***wwipreplaceflag****"}});
  }
  // Counts what has come since the list was last emptied, not since the last wait, so a test
  // passes a growing total. Turns the event loop meanwhile, for at most 20 seconds.
  bool waitForAnswers(qsizetype count) {
    return QTest::qWaitFor([&] { return answers.size() >= count; }, 20000);
  }
  // The market resets the connection at the next CMS.1040, once, and this request provokes it. It
  // has no callback, so it adds nothing to the answers itself; what comes next is from the session
  // logging in again. A failed assertion here ends this helper but not the test.
  void breakConnection(int sessionType) {
    market.fault({.call = "CMS.1040", .times = 1}, {market::Fault::reset});
    ASSERT_TRUE(bridge.CallTQL("CMS.1040", "[{}]", sessionType, {}));
  }
  std::string check(std::size_t index) const { return market.seen({.call = "ACL.checkuser"}).at(index).body; }
  bool isLoggedIn(int sessionType) const {
    return sessions.session(sessionType) && sessions.session(sessionType)->IsLoggedIn();
  }

  TestFolders folders;
  market::Market market;
  SessionMgr sessions{std::make_unique<CAppCore>()};
  SessionMgrBridge bridge{sessions};
  QObject screen;
  QList<Answer> answers;
  const SessionCallParam keep{&screen, [this](const Answer& answer) { answers << answer; }};
  const QVariantMap options{{"TOKEN", "mine"}, {"LOGINTYPE", "1"}, {"SSOMODE", "3"}, {"QSID", "999"}};
};

}  // namespace

TEST_F(FurtherLogins, TheSecondSessionLogsInAsTheDeviceAndThenByItsToken) {
  int notices = 0;
  NotificationCenter::shared().observe(&screen, notice::kSecondServiceLoggedIn, [&] { ++notices; });
  const QString request = record("ACL.checkuser", {{"MobileMachineInfo", "machine"}});
  ASSERT_EQ(bridge.TPSer2Login(request, keep, "200"), SessionType::secondService);
  // The first login is still under way; a second one is refused with 0.
  EXPECT_EQ(bridge.TPSer2Login(request, keep, "200"), 0);
  ASSERT_TRUE(waitForAnswers(1));
  const std::string device = VyrKeychain::getVyrIDFV().toStdString();
  EXPECT_THAT(check(0), HasSubstr(device + "|0|machine|99|machine|-1||0|"));
  const std::string token = bridge.GetToken(SessionType::secondService).toStdString();
  EXPECT_FALSE(token.empty());

  breakConnection(SessionType::secondService);
  ASSERT_TRUE(waitForAnswers(2));
  EXPECT_THAT(check(1), HasSubstr(device + "|0|machine|" + token + "|2|machine|-1||0|1|"));
  EXPECT_EQ(notices, 2);
  bridge.TPSer2Quit();
  EXPECT_TRUE(bridge.GetToken(SessionType::secondService).isNull());
}

TEST_F(FurtherLogins, FurtherServicesHaveANumberEach) {
  const QString request = record("ACL.checkuser", {{"InputZH", "demo"}, {"Token", "mine"}});
  EXPECT_EQ(bridge.TPSerMultiLogin("ACL.checkuser", request, keep, "200"), 4000);
  ASSERT_TRUE(waitForAnswers(1));
  EXPECT_EQ(sessions.core().FindClientBySessionName("TPSerMultiSession0")->GetUserID(), "demo");
  breakConnection(4000);
  ASSERT_TRUE(waitForAnswers(2));
  EXPECT_THAT(check(1), AllOf(HasSubstr("demo|mine|"), Not(HasSubstr("Reconnect"))));

  EXPECT_EQ(bridge.TPSer2MultiLogin({}, keep, "200"), 3000);
  ASSERT_TRUE(waitForAnswers(3));
  EXPECT_EQ(bridge.TPSer2MultiLogin({}, keep, "200"), 3001);
  ASSERT_TRUE(waitForAnswers(4));
  // As the logins share one callback, the answer itself says which session it belongs to.
  EXPECT_EQ(answers[3].values["KEY_SESSIONID"], 3001);
  bridge.TPSerMultiQuit(3001);  // of the other family
  bridge.TPSer2MultiQuit(3000);
  EXPECT_EQ(bridge.GetTPSer2MultiSessionTyppe(), 3000);
  // 3001 outlives the call made for it with the other family's function; 3000 is gone by its own.
  EXPECT_TRUE(isLoggedIn(3001) && isLoggedIn(4000) && !sessions.session(3000));
}

TEST_F(FurtherLogins, CallersLogTheSingleSessionsInThemselves) {
  int connections = 0;
  const ConnectedCallback count(&screen, [&](const QString& error) { connections += error.isNull(); });
  for (const int type : {SessionType::information, SessionType::unifiedTrading}) bridge.ConnectSession(type, count);
  ASSERT_TRUE(QTest::qWaitFor([&] { return connections == 2; }, 20000));
  ASSERT_TRUE(bridge.TPZxLogin(keep) && bridge.TPJYLogin("X:100", customer("123456"), keep) && waitForAnswers(2));
  EXPECT_THAT(check(0), HasSubstr("guest|99|2|2|"));
  EXPECT_FALSE(bridge.CallTQCheck("CMS.1040", "[{}]", keep));

  bridge.JYLoginSuccess("id", "user", "1", 999, SessionType::unifiedTrading);
  // The answer to the login doesn't make this session a logged-in one, and neither does
  // JYLoginSuccess; the caller has to use the function below.
  EXPECT_FALSE(isLoggedIn(SessionType::unifiedTrading));
  bridge.TPJYSerLoginSuccess("id", "user", "1", 999);
  EXPECT_TRUE(isLoggedIn(SessionType::unifiedTrading));

  // Kept over the reset to tell the old data from the new: unifiedTrading gets a fresh object,
  // information has none.
  const auto cache = bridge.GetTPJYCData(SessionType::unifiedTrading);
  for (const int type : {SessionType::information, SessionType::unifiedTrading}) bridge.ResetTPJYCData(type);
  EXPECT_TRUE(cache && cache != bridge.GetTPJYCData(SessionType::unifiedTrading));
  EXPECT_FALSE(bridge.GetTPJYCData(SessionType::information));
  bridge.TPJYQuit();
  EXPECT_FALSE(sessions.session(SessionType::unifiedTrading));
}

TEST_F(FurtherLogins, TheOlderSessionsTakeAnIdentityAndQuitEachByItsOwnCall) {
  int connections = 0;
  const ConnectedCallback count(&screen, [&](const QString& error) { connections += error.isNull(); });
  const int types[] = {SessionType::tql, SessionType::tradingCentre, SessionType::creditCentre};
  for (const int type : types) bridge.ConnectSession(type, count);
  ASSERT_TRUE(QTest::qWaitFor([&] { return connections == 3; }, 20000));
  ASSERT_TRUE(bridge.CallTQCheck("ACL.checkuser", record("ACL.checkuser", {}), keep) && waitForAnswers(1));

  bridge.TQLoginSuccess("id", "user", "1", 999);
  bridge.JYLoginSuccess("id", "user", "1", 999, SessionType::creditCentre);
  for (const int type : types) EXPECT_EQ(isLoggedIn(type), type != SessionType::tradingCentre) << type;

  // JYQuit leaves tql open even when called with its number; TQQuit below closes it.
  for (const int type : types) bridge.JYQuit(type);
  for (const int type : types) EXPECT_EQ(bool(sessions.session(type)), type == SessionType::tql) << type;
  bridge.TQQuit();
  EXPECT_FALSE(sessions.session(SessionType::tql));
}

TEST_F(FurtherLogins, AnAccountLogsInInTwoStepsAndComesBack) {
  // A session needs a name, and a name has one login at a time: the empty one here and the
  // repeated one below give 0.
  EXPECT_EQ(bridge.TPJYLogin_M("X", customer("123456"), keep, "202", ""), 0);
  ASSERT_EQ(bridge.TPJYLogin_M("X", customer("123456"), keep, "202", "mine", {{"1300", "a"}}), 1000);
  EXPECT_EQ(bridge.TPJYLogin_M("X", customer("123456"), keep, "202", "mine"), 0);
  ASSERT_TRUE(waitForAnswers(1));
  EXPECT_EQ(market.seen({.call = "X:112"}).size(), 1u);  // which tests the password again
  EXPECT_TRUE(answers[0].keyData.toString().contains("10001"));
  EXPECT_EQ(answers[0].values["KEY_SESSIONNAME"], "mine");
  EXPECT_EQ(bridge.GetZJZH_M("mine"), "10001");

  // Coming back replaces the account's data, so whoever kept the old object no longer has the
  // current one.
  const auto cache = bridge.GetTPJYCData2("mine");
  breakConnection(1000);
  ASSERT_TRUE(waitForAnswers(2));
  EXPECT_TRUE(isLoggedIn(1000));
  EXPECT_NE(bridge.GetTPJYCData2("mine"), cache);
  EXPECT_FALSE(bridge.CallTQL_M("CMS.1040", "[{}]", "other", keep));
  ASSERT_TRUE(bridge.CallTQL_M("CMS.1040", "[{}]", "mine", keep) && waitForAnswers(3));
  EXPECT_TRUE(answers[2].usable());

  // The fault hits the login that follows the break. The session keeps its name and number but
  // loses the account, and stays until it is quit.
  market.fault({.call = "X:100"}, {market::Fault::code, -1, "refused"});
  breakConnection(1000);
  ASSERT_TRUE(waitForAnswers(4));
  EXPECT_EQ(bridge.GetSessionID_M("mine"), 1000);
  EXPECT_TRUE(bridge.GetZJZH_M("mine").isNull());
  bridge.TPJYQuit_M("mine");
  EXPECT_FALSE(sessions.session(1000));
}

// The market keeps no request that holds a password, so these are read as they leave.
TEST_F(FurtherLogins, AnAccountsLaterRequestsRepeatTheFirstOne) {
  // Copies the requests whose names start with X: before they are submitted, converted to UTF-8
  // for the comparison, and lets them go on.
  struct Tap : vyr::mobile::CEventHookBase {
    using CEventHookBase::CEventHookBase;
    vyr::mobile::HookResult OnBeforeSubmit(vyr::mobile::ISession&, const vyr::mobile::SessionMessage& sent) override {
      if (sent.job->name().starts_with("X:")) bodies.push_back(clibMultiByteToUtf8(sent.job->body()));
      return vyr::mobile::HookResult::pass;
    }
    std::vector<std::string> bodies;
  };
  const auto tap = std::make_shared<Tap>("Tap", 0);
  // The bar separates the fields of a record, so the one inside a|b has to travel as a\sb.
  const QString request =
      record("100", {{"120", "10001"}, {"134", "123456"}, {"1210", "a|b"}, {"1292", "电脑***wwipreplaceflag****"}});
  ASSERT_EQ(bridge.TPJYLogin_M("X", request, keep, "202", "mine", {{"1300", "more"}}), 1000);
  // The login has begun, but its first request hasn't left yet, so a hook that is set here still
  // sees it.
  sessions.session(1000)->AddEventHook(tap);
  ASSERT_TRUE(waitForAnswers(1));
  breakConnection(1000);
  ASSERT_TRUE(waitForAnswers(2));
  // Two steps for the first login and two after the break: entries 0 and 1, then 2 and 3.
  ASSERT_EQ(tap->bodies.size(), 4u);
  // The placeholder in field 1292 is replaced by the address that the bridge reports for the
  // session.
  const std::string terminal = "电脑" + bridge.GetInternetIP(1000).toStdString();
  EXPECT_THAT(tap->bodies[1], AllOf(HasSubstr("120|125|134|1292|1210|1300|"),
                                    HasSubstr("10001|9|123456|" + terminal + "|a\\sb|more|")));
  EXPECT_THAT(tap->bodies[2], AllOf(HasSubstr("120|134|1210|1214|1248|1292|"), HasSubstr("10001|123456|a\\sb|1|"),
                                    HasSubstr(terminal + '|')));
}

TEST_F(FurtherLogins, AProtectedFileEndsAtItsPadding) {
  folders.write("data/updates/safe/a.js", std::string("text\0\0\0\0", 8));
  // Makes the folder a protected one; the four zero bytes behind the text must then be missing
  // from the result.
  sessions.core().GetSystemCfg()->SetString("Public", "FileSecurityList", "safe/");
  EXPECT_EQ(bridge.GetFileFromDataService(QString::fromStdString(sessions.core().GetHomePath()) + "safe/a.js"), "text");
}

TEST_F(FurtherLogins, ARefusedAccountMayTryAgainInsideItsCallback) {
  const QString byUser = record("0", {{"120", "10001"}, {"134", "123456"}, {"user_id", "u7"}});
  const SessionCallParam retry(&screen, [&](const Answer& answer) {
    answers << answer;
    // The refused login has already given up its name and number, so the same ones can be taken
    // inside its callback. The new attempt answers to keep, so this runs once.
    EXPECT_EQ(bridge.TPJYLogin_M("X:login", byUser, keep, "202", "mine"), 1000);
  });
  bridge.TPJYLogin_M("X:100", customer("wrong"), retry, "202", "mine");
  ASSERT_TRUE(waitForAnswers(2));
  EXPECT_TRUE(answers[0].keyData.toString().contains("密码错误"));
  // The request holds both 10001 and u7, and here the latter counts as the account.
  EXPECT_EQ(bridge.GetZJZH_M2(1000), "u7");
  // Neither the refused login nor X:login leads to the second step.
  EXPECT_TRUE(market.seen({.call = "X:112"}).empty());
}

TEST_F(FurtherLogins, ACheckedUserComesBackUntilAnAnswerDeniesTheRights) {
  ASSERT_EQ(bridge.VyrMultiSessionLogin(options, keep, "200"), 5000);
  EXPECT_EQ(bridge.VyrMultiSessionLogin2(options, keep, "200", 5000), 5000);
  ASSERT_TRUE(waitForAnswers(1));
  EXPECT_THAT(check(0), HasSubstr("1|mine||3|999||-1||2|"));
  breakConnection(5000);
  // Waits for a usable answer and not for a count, so failed ones on the way don't end the wait.
  ASSERT_TRUE(QTest::qWaitFor([&] { return answers.size() > 1 && answers.last().usable(); }, 20000));
  EXPECT_THAT(check(1), HasSubstr("2|mine||999|1|-1||2|1|1|"));

  answers.clear();
  market.fault({.call = "CMS.1040"}, {market::Fault::code, -1, "用户没有权限"});
  // Two answers come: the one to this request, and then one to the login's callback, which says
  // why the session has ended.
  ASSERT_TRUE(bridge.CallTQL("CMS.1040", "[{}]", 5000, keep) && waitForAnswers(2));
  EXPECT_EQ(answers[1].errCode, CheckedUserError::noRights);
  EXPECT_EQ(answers[1].values["KEY_SESSIONID"], 5000);
  EXPECT_FALSE(sessions.session(5000));
}

TEST_F(FurtherLogins, Level2NeedsRightsAndEndsWhenItIsSentAway) {
  market.run("rights A");
  // The login begins even without the rights; the refusal comes in the answer, with the reason in
  // errType, while the kick below has it in errCode.
  ASSERT_TRUE(bridge.HQL2Login(options, keep, "400"));
  EXPECT_FALSE(bridge.HQL2Login(options, keep, "400"));
  ASSERT_TRUE(waitForAnswers(1));
  EXPECT_EQ(answers[0].errType, CheckedUserError::noRights);
  EXPECT_FALSE(bridge.HasHQ2Session());

  market.run("rights AG");
  ASSERT_TRUE(bridge.HQL2Login(options, keep, "400") && waitForAnswers(2));
  EXPECT_TRUE(answers[1].usable() && answers[1].values.isEmpty());
  // The login's callback is still in use after its sound answer and hears of the end too.
  market.run("kick 1000001 elsewhere");
  ASSERT_TRUE(waitForAnswers(3));
  EXPECT_EQ(answers[2].errCode, CheckedUserError::kickedOut);

  // An open quotes session keeps level 2 from starting; connecting is enough for that.
  bridge.ConnectSession(SessionType::quotes, {});
  EXPECT_FALSE(bridge.HQL2Login(options, keep, "400"));
}
