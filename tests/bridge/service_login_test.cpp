// The login to the user's services over the real core, against the market on loopback.
#include <gmock/gmock.h>

#include <QTest>

#include "bridge/notices/local_notices.h"
#include "bridge/session_bridge.h"
#include "market/market.h"
#include "platform/base/notifications.h"
#include "sessions/core/app_core.h"
#include "support/test_folders.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;

// Runs the bridge on a real core against a market in the same process. The list with the market's
// addresses has to be written before Init, and the login notice is counted apart from the answers,
// because a reconnect gives a notice but no answer.
struct ServiceLoginTest : testing::Test {
  ServiceLoginTest() {
    folders.write("config/ulmex.xml", market.serverList());
    EXPECT_TRUE(bridge.Init("1.00"));
    NotificationCenter::shared().observe(&screen, notice::kServiceLoggedIn, [this] { ++logins; });
  }
  // Returns the session number when a login has been started, and 0 when it hasn't. The result of
  // the login comes later through keep.
  int logIn(const QString& machine = "machine") {
    return bridge.TPSerLoginWithDict({{"TOKEN", "mine"}, {"MMINFO", machine}}, keep, "200");
  }
  // Waiting runs the event loop, which is what lets posted answers arrive. It ends at count or
  // more, so a test that needs an exact number has to compare it afterwards.
  bool waitForAnswers(qsizetype count) {
    return QTest::qWaitFor([&] { return answers.size() >= count; }, 20000);
  }
  bool waitForLogins(int count) {
    return QTest::qWaitFor([&] { return logins >= count; }, 20000);
  }
  // Resets the line at the call that coming to the foreground sets off. The fault applies once, so
  // the reconnect that follows gets through.
  void breakConnection() {
    market.fault({.call = "NsSvc:ChangeUserState", .times = 1}, {market::Fault::reset});
    bridge.EnterForeground();
  }

  TestFolders folders;
  market::Market market;
  SessionMgr sessions{std::make_unique<CAppCore>()};
  SessionMgrBridge bridge{sessions};
  QObject screen;
  QList<Answer> answers;
  int logins = 0;
  const SessionCallParam keep{&screen, [this](const Answer& answer) { answers << answer; }};
};

}  // namespace

TEST_F(ServiceLoginTest, ComesBackByItsTokenUntilThatIsRefused) {
  const std::string padding(3000, 'x');
  ASSERT_EQ(logIn("***wwipreplaceflag****;" + QString::fromStdString(padding)), SessionType::service);
  // A second login while the first is under way is turned down and gets no answer of its own.
  EXPECT_EQ(logIn(), 0);
  // The token isn't given out until the login has succeeded.
  EXPECT_TRUE(bridge.GetToken(SessionType::service).isNull());
  ASSERT_TRUE(waitForLogins(1));
  EXPECT_EQ(bridge.GetToken(SessionType::service), "mine");
  // The placeholder in the machine text has been replaced by the local address, and the 3000
  // characters behind it arrive uncut.
  EXPECT_THAT(market.seen({.call = "ACL.checkuser"})[0].body, HasSubstr("2|mine|127.0.0.1;" + padding + "||-1||2|"));

  breakConnection();
  ASSERT_TRUE(waitForLogins(2));
  // Still one answer after two logins: the reconnect is the bridge's own doing, and the caller
  // doesn't hear of it.
  EXPECT_EQ(answers.size(), 1);
  EXPECT_THAT(market.seen({.call = "ACL.checkuser"})[1].body,
              AllOf(HasSubstr("Reconnect"), HasSubstr("|mine||2|2|1|127.0.0.1;" + padding + "|-1||2|1|")));

  market.run("revoke token");
  breakConnection();
  ASSERT_TRUE(waitForAnswers(2));
  // With the token revoked, the reconnect can't succeed. Now the caller does get a second answer,
  // and the session is removed instead of trying on.
  EXPECT_TRUE(answers[1].keyData.toString().contains("登录已失效"));
  EXPECT_FALSE(sessions.session(SessionType::service));
  EXPECT_EQ(logins, 2);
}

TEST_F(ServiceLoginTest, AFailedOrQuitLoginLeavesRoomForTheNext) {
  const std::string port = std::to_string(market.ports().services);
  market.run("refuse " + port);
  logIn();
  ASSERT_TRUE(waitForAnswers(1));
  EXPECT_EQ(answers[0].values["CON_ERR"], SessionType::service);
  market.run("accept " + port);

  // The silent server keeps the login pending, so that the quit falls in the middle of it.
  market.fault({.call = "ACL.checkuser", .times = 1}, {market::Fault::silence});
  ASSERT_EQ(logIn(), SessionType::service);
  ASSERT_TRUE(QTest::qWaitFor([&] { return !market.seen({.call = "ACL.checkuser"}).empty(); }, 20000));
  bridge.TPSerQuit();
  ASSERT_EQ(logIn(), SessionType::service);
  ASSERT_TRUE(waitForLogins(1));
  // One answer is from the refused connection and one from the last login. The login that was quit
  // gives none.
  ASSERT_EQ(answers.size(), 2);
  EXPECT_TRUE(answers[1].usable());
}

TEST_F(ServiceLoginTest, OpensTheWayToTheCloudAndTheFiles) {
  // The stock is added before the login, so the upload has to pick it up from the local list. It
  // shows up as market 1 directly followed by 600000.
  bridge.OperateZXG({{"MSGTYPE", "AddZXG"}, {"GroupName", "zxg"}, {"ZQCODE", "600000"}, {"ZQSETCODE", 1}});
  bridge.SetCloudSyncType(1);
  logIn();
  ASSERT_TRUE(waitForLogins(1));
  bool isSynchronised = false;
  NotificationCenter::shared().observe(&screen, notice::kWatchListSynchronised, [&] { isSynchronised = true; });
  bridge.UpDownAllCloud(true, 1);
  ASSERT_TRUE(QTest::qWaitFor([&] { return isSynchronised; }, 20000));
  EXPECT_THAT(market.seen({.call = "ZXG:UpSelfStock"}).at(0).body, HasSubstr("1600000"));

  const QString source = QString::fromStdString(folders.write("jörg的报告.txt", "content")), target = source + ".copy";
  ASSERT_TRUE(bridge.UpLoadFile(source, "资料/a", true, SessionType::service, keep) && waitForAnswers(2));
  // The answer names the remote path with a bar in place of the slash.
  EXPECT_EQ(answers[1].keyData.toString(), "资料|a");
  ASSERT_TRUE(bridge.DownLoadFile(target, "资料/a", SessionType::service, keep) && waitForAnswers(3));
  EXPECT_EQ(TestFolders::read(target.toStdString()), "content");

  // The program ends with a download in flight.
  market.fault({.call = "VYRDFS.DownLoadEX"}, {market::Fault::silence});
  ASSERT_TRUE(bridge.DownLoadFile(target, "资料/a", SessionType::service, keep));
  // The request must have reached the market before the shutdown, or no download would be in
  // flight.
  market.waitFor({.call = "VYRDFS.DownLoadEX", .from = 2});
  bridge.shutdown();
  // The unfinished download hasn't emptied or damaged the file that the earlier one wrote.
  EXPECT_EQ(TestFolders::read(target.toStdString()), "content");
}
