// Trading through the bridge, the real core and engine, against the broker on loopback.
#include <gtest/gtest.h>

#include <filesystem>
#include <iostream>

#include "access/engine/request_log.h"
#include "bridge/records/ix_common.h"
#include "platform/base/notifications.h"
#include "sessions/session.h"
#include "support/centre_login.h"
#include "tradecentre/disk_cache.h"

using market::Fault;

namespace {

// Adds to the shared login what these tests repeat: opening an account afresh and reading columns
// from an answer.
struct TradingLive : testing::Test, vyr::test::CentreLogin {
  // Quits whatever session is there, so it can be called again within a test. A failed ASSERT
  // leaves only this function; the test itself goes on.
  void open(const QString& account, const QString& password = "123456") {
    bridge.TCJYSessionQuit(sessionId);
    connect();
    const Answer answer = logIn(account, password);
    ASSERT_EQ(tradeOutcomeOf(answer), TradeOutcome::done) << answer.errInfo.toStdString();
  }
  // One field of every row.
  static QStringList column(const Answer& answer, int fieldId) {
    QStringList values;
    IXCommon table;
    // Reading the table puts it on its first row, so the loop moves on only after taking a value.
    // An answer without a table gives an empty list.
    for (bool more = table.ReadInitHttp5XStr("0", answer.keyData.toString()); more; more = table.MoveNext())
      values << table.GetItemValue2(fieldId);
    return values;
  }
  QStringList orders() { return column(call(1102, {{1207, "P"}}), 146); }
};

}  // namespace

TEST_F(TradingLive, LoginOrderFillAndPosition) {
  // The password holds the characters that part and encode fields, so the login succeeds only if
  // it arrives unchanged.
  market.run("account 10001 password=a&F1=%41|b");
  connect();
  // There is a connection but no login yet, so the order is held back here and the broker never
  // sees it.
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::notSent);
  const Answer wrong = logIn("10001");
  EXPECT_EQ(tradeOutcomeOf(wrong), TradeOutcome::refused);
  EXPECT_TRUE(wrong.errInfo.startsWith("客户号或密码错误")) << wrong.errInfo.toStdString();

  open("10001", "a&F1=%41|b");
  EXPECT_TRUE(tradecentre::readBranchConfigs(999, 1).starts_with("[TOTAL]"));
  const Answer order = buy();
  ASSERT_EQ(tradeOutcomeOf(order), TradeOutcome::done) << order.keyData.toString().toStdString();
  // The market fills the order by the number it gave in field 146, which ties the position below
  // to this very order.
  market.run("fill " + column(order, 146).at(0).toStdString() + " 1000");
  market.run("account 10001 600006=100 600007=100");
  const Answer positions = call(1114, {{1207, "P"}});
  EXPECT_TRUE(column(positions, 140).contains("600000"));
  // The names contain characters that are easily lost when GBK is converted.
  EXPECT_TRUE(column(positions, 141).contains("雨東食品") && column(positions, 141).contains("柚誠药业"));

  const Answer odd = buy("150");
  EXPECT_EQ(tradeOutcomeOf(odd), TradeOutcome::refused);
  EXPECT_TRUE(odd.keyData.toString().startsWith("-205|0|"));
  // The call names account 40001, but the broker receives E10001: field 120 is always that of the
  // account logged in, whatever the screen passes.
  call(204, {{110, "E"}, {120, "40001"}});
  const market::Seen conversion = market.waitFor({.function = 204});
  EXPECT_EQ(conversion.fields.at(110) + conversion.fields.at(120), "E10001");
}

// In a process of its own: the engine's log stays in the folder of the first engine.
TEST(TradingSecrets, NoPasswordReachesAFileOrTheFullestLog) {
  // Sends passwords along several paths with the log at its fullest, then searches the files under
  // the test folder. Returns the path of the first file with a secret, or one of two words for the
  // end of the search.
  const auto findLeak = []() -> std::string {
    vyr::test::CentreLogin centre;
    UlmexLogOpen({}, 5);
    // The wrong password comes first, so that a failed login is covered as well as a good one.
    for (const char* password : {"secret-wrong", "123456"}) {
      centre.bridge.TCJYSessionQuit(centre.sessionId);
      centre.connect();
      centre.logIn("10001", QString::fromLatin1(password));
    }
    centre.call(900, {{135, "secret-funds"}, {1104, "secret-bank"}});
    if (tradeOutcomeOf(centre.call(106, {{1227, "123456"}, {136, "secret-new"}})) != TradeOutcome::done)
      return "the password isn't changed";
    // A garbled answer adds the log entries of a failed read.
    centre.market.fault({.function = 202}, {Fault::garbage});
    centre.buy();

    bool isLogged = false;
    for (const auto& file : std::filesystem::recursive_directory_iterator(centre.folders.root())) {
      const std::string content = file.is_regular_file() ? TestFolders::read(file.path()) : "";
      // The log has to mention the password change. Without this, a log that was never written
      // would pass for one without secrets.
      isLogged |= content.find("FuncID=106") != content.npos;
      for (const char* secret : {"secret-", "9sVGGFcNDCg"})  // the latter is 123456 as a secure field
        if (content.find(secret) != content.npos) return file.path();
    }
    return isLogged ? "no leak" : "no log";
  };
  // In this style the child starts the program anew, so the engine in it is the first one and logs
  // into this folder.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  // The result goes to stderr, where it is matched and, on failure, shows the file concerned.
  // _Exit ends the child at once, without the clean-up of global objects.
  EXPECT_EXIT((std::cerr << findLeak(), std::_Exit(0)), testing::ExitedWithCode(0), "no leak");
}

TEST_F(TradingLive, AllPagesComeAsOneOrNone) {
  open("40001");
  QStringList numbers = orders();
  EXPECT_EQ(numbers.size(), 60);
  EXPECT_EQ(numbers.removeDuplicates(), 0);
  // The 60 orders came in three requests, which the caller sees as a single table.
  EXPECT_EQ(market.seen({.function = 1102}).size(), 3u);

  market.fault({.function = 1102, .from = 2, .times = 1}, {Fault::garbage});
  const Answer broken = call(1102, {{1207, "P"}});
  EXPECT_EQ(tradeOutcomeOf(broken), TradeOutcome::unknown);
  // One page is damaged, and the good ones aren't handed over either. A partial list would read as
  // if the remaining orders didn't exist.
  EXPECT_FALSE(broken.keyData.isValid());

  market.fault({.function = 1102, .from = 2, .times = 1}, {Fault::code, -1, "no"});
  const Answer refused = call(1102, {{1207, "P"}});
  EXPECT_EQ(tradeOutcomeOf(refused), TradeOutcome::refused);
  EXPECT_FALSE(refused.keyData.isValid());
}

TEST_F(TradingLive, AnOrderOnABrokenLineIsUnknownAndIsNotRepeated) {
  open("10001");
  const qsizetype before = orders().size();
  // The order gets to the broker, but its answer is lost.
  market.fault({.function = 202, .times = 1}, {Fault::cut});
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::unknown);
  waitUntil([&] { return connections == 2; });
  // The line comes back by itself, the login doesn't. The order is refused locally until there is
  // a new login.
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::notSent) << "connected, but not logged in";

  ASSERT_EQ(tradeOutcomeOf(logIn("10001")), TradeOutcome::done);
  // Exactly one more order: the cut one was carried out and wasn't sent again after the reconnect.
  EXPECT_EQ(orders().size(), before + 1);
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::done);
  // The cut order and the last one. The one marked as not sent has never left.
  EXPECT_EQ(market.seen({.function = 202}).size(), 2u);
}

TEST_F(TradingLive, NoDamagedAnswerReadsAsDoneOrRefused) {
  open("10001");
  // Garbage, an answer for another function and two wrong lengths. None of them proves what became
  // of the order, so done and refused would both be false.
  for (const Fault& fault : {Fault{Fault::garbage},
                             {Fault::other, 0, "function"},
                             {Fault::length, 9, "plain"},
                             {Fault::length, 9999, "text"}}) {
    market.fault({.function = 202, .times = 1}, fault);
    EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::unknown) << fault.part;
  }
  // The second copy must not be taken for the answer to the next order, which is expected to be
  // refused just below.
  market.fault({.function = 202, .times = 1}, {Fault::twice});
  EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::done);
  market.fault({.function = 202, .times = 1}, {Fault::code, -1, "no"});
  EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::refused);
}

TEST_F(TradingLive, ALoginOnALineThatBreaksIsTriedAgainOnTheNext) {
  open("10001");
  // Breaks the line with a harmless query, so that the login below runs on a connection the bridge
  // has made by itself.
  market.fault({.function = 1102, .times = 1}, {Fault::reset});
  orders();
  waitUntil([&] { return connections == 2; });
  market.fault({.command = 3007, .times = 1}, {Fault::reset});
  // Taken before the login, so that the wait below is for the loss which the login causes and not
  // for the earlier one.
  const int lossesBefore = losses;
  EXPECT_EQ(tradeOutcomeOf(logIn("10001")), TradeOutcome::unknown);
  waitUntil([&] { return losses > lossesBefore; });
  // Starts once the loss is known, and thus measures just the time to the next connection.
  const QDeadlineTimer soon(15'000);
  waitUntil([&] { return connections == 3; });
  EXPECT_FALSE(soon.hasExpired()) << "nobody has to ask for the next connection";
  EXPECT_EQ(tradeOutcomeOf(logIn("10001")), TradeOutcome::done);
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::done);
}

TEST_F(TradingLive, ALoginThatFailsAtAnyStepLetsNoOrderOut) {
  // Makes the login fetch the dictionary, so that step 3014 takes place and can fail.
  market.run("dictionary download");
  for (const int step : {3002, 3005, 3006, 3007, 3014, 4000})
    for (const Fault& fault : {Fault{Fault::cut, 20}, {Fault::garbage}, {Fault::code, -5, "no"}}) {
      SCOPED_TRACE(std::to_string(step) + " fault " + std::to_string(fault.kind));
      // Each of the 18 pairs of step and fault starts with a new session, and nothing of the last
      // failure helps or hinders it.
      bridge.TCJYSessionQuit(sessionId);
      connect();
      market.fault({.command = step, .times = 1}, fault);
      // Only a proper error code is a refusal. A cut or garbled step says nothing about the
      // password.
      EXPECT_EQ(tradeOutcomeOf(logIn("10001")),
                fault.kind == Fault::code ? TradeOutcome::refused : TradeOutcome::unknown);
      EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::notSent);
    }
  // Checked at the broker too: none of the orders above has come through.
  EXPECT_TRUE(market.seen({.function = 202}).empty());
  open("10001");  // nothing of the noise has stayed in the cache
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::done);
}

TEST_F(TradingLive, AnAnswerAfterItsTimeoutGoesToNoOtherOrder) {
  open("10001");
  const auto session = sessions.session(sessionId);
  int next = 1;
  for (const Fault& fault : {Fault{Fault::late}, {Fault::silence}}) {
    market.fault({.function = 202, .times = 1}, fault);
    // One second is short enough for the fault to outlast it. The next order gets 15 seconds, so a
    // slow machine doesn't make it time out.
    session->Set("JobTimeOut", {1000});
    EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::unknown);
    // The broker must have the first order before the next is sent, as the numbers below depend on
    // it.
    market.waitFor({.function = 202, .from = next});
    session->Set("JobTimeOut", {15'000});
    // The number shows whose answer it is. In the first round order 1 times out and the next must
    // read 2; in the second these are 3 and 4.
    EXPECT_EQ(column(buy(), 146), QStringList{QString::number(next + 1)});
    next += 2;
  }
  EXPECT_EQ(column(buy(), 146), QStringList{"5"});
  EXPECT_EQ(market.seen({.function = 202}).size(), 5u);
  // The timeouts haven't cost the connection, so a late answer really did come in on the line that
  // the later orders use.
  EXPECT_EQ(connections, 1);
}

TEST_F(TradingLive, AKickIsPostedAfterItsAnswer) {
  open("10001");
  QVariantMap kick;
  NotificationCenter::shared().observe(&screen, notice::kTradeKickedOut,
                                       [&](const Notice& notice) { kick = notice.userInfo; });
  bridge.TCJYSetCheckAnsIXErrorType(true);
  // The other pushes come before the kick and must not disturb it.
  for (const char* command : {"push 4300", "push 4302", "push 4305", "kick 10001 别处登录"}) market.run(command);
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::refused);
  // The notice carries the session and the broker's text, and nothing more.
  EXPECT_EQ(kick, (QVariantMap{{notice::kKickedOutSessionKey, 2000}, {"ERR_INFO", "别处登录"}}));
}

TEST_F(TradingLive, OrdersFollowAChangedDictionaryAndPassword) {
  // The login is repeated with the same state, with a changed dictionary and with the download on,
  // in orders that use the stored dictionary and replace it.
  for (const char* change :
       {"time", "time", "dictionary changed", "dictionary download", "dictionary changed", "time"}) {
    SCOPED_TRACE(change);
    ASSERT_TRUE(market.run(change).starts_with("ok"));
    open("10001");
    EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::done);
    // Read at the broker's end: an outdated dictionary could put the amount into another field
    // while the order still seemed to succeed.
    EXPECT_EQ(market.seen({.function = 202}).back().fields.at(144), "100");
    EXPECT_EQ(column(call(1102, {{1207, "P"}}), 140).last(), "600000");
  }
  EXPECT_FALSE(market.seen({.command = 3014}).empty());
  EXPECT_EQ(tradeOutcomeOf(call(106, {{136, "654321"}})), TradeOutcome::done);
  // The order goes out after the change without a new login, so the session has taken over the new
  // password.
  EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::done);
}
