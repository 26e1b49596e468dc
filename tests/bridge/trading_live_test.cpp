// Trading through the bridge, the real core and engine, against the broker on loopback.
#include <gtest/gtest.h>

#include <filesystem>

#include "bridge/records/ix_common.h"
#include "platform/notifications.h"
#include "support/centre_login.h"
#include "tradecentre/disk_cache.h"

using market::Fault;

namespace {

struct TradingLive : testing::Test, vyr::test::CentreLogin {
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
    for (bool more = table.ReadInitHttp5XStr("0", answer.keyData.toString()); more; more = table.MoveNext())
      values << table.GetItemValue2(fieldId);
    return values;
  }
  QStringList orders() { return column(call(1102, {{1207, "P"}}), 146); }
};

}  // namespace

TEST_F(TradingLive, LoginOrderFillAndPosition) {
  market.run("account 10001 password=a&F1=%41|b");
  connect();
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::notSent);
  const Answer wrong = logIn("10001");
  EXPECT_EQ(tradeOutcomeOf(wrong), TradeOutcome::refused);
  EXPECT_TRUE(wrong.errInfo.startsWith("客户号或密码错误")) << wrong.errInfo.toStdString();

  open("10001", "a&F1=%41|b");
  EXPECT_TRUE(tradecentre::readBranchConfigs(999, 1).starts_with("[TOTAL]"));
  const Answer order = buy();
  ASSERT_EQ(tradeOutcomeOf(order), TradeOutcome::done) << order.keyData.toString().toStdString();
  market.run("fill " + column(order, 146).at(0).toStdString() + " 1000");
  market.run("account 10001 600006=100 600007=100");
  const Answer positions = call(1114, {{1207, "P"}});
  EXPECT_TRUE(column(positions, 140).contains("600000"));
  EXPECT_TRUE(column(positions, 141).contains("雨東食品") && column(positions, 141).contains("柚誠药业"));

  const Answer odd = buy("150");
  EXPECT_EQ(tradeOutcomeOf(odd), TradeOutcome::refused);
  EXPECT_TRUE(odd.keyData.toString().startsWith("-205|0|"));
  call(204, {{110, "E"}, {120, "40001"}});
  const market::Seen conversion = market.waitFor({.function = 204});
  EXPECT_EQ(conversion.fields.at(110) + conversion.fields.at(120), "E10001");

  for (const auto& file : std::filesystem::recursive_directory_iterator(folders.root()))
    if (file.is_regular_file())
      EXPECT_EQ(TestFolders::read(file.path()).find("a&F1"), std::string::npos) << file.path();
}

TEST_F(TradingLive, AllPagesComeAsOneOrNone) {
  open("40001");
  QStringList numbers = orders();
  EXPECT_EQ(numbers.size(), 60);
  EXPECT_EQ(numbers.removeDuplicates(), 0);
  EXPECT_EQ(market.seen({.function = 1102}).size(), 3u);

  market.fault({.function = 1102, .from = 2, .times = 1}, {Fault::garbage});
  const Answer broken = call(1102, {{1207, "P"}});
  EXPECT_EQ(tradeOutcomeOf(broken), TradeOutcome::unknown);
  EXPECT_FALSE(broken.keyData.isValid());
}

TEST_F(TradingLive, AnOrderOnABrokenLineIsUnknownAndIsNotRepeated) {
  open("10001");
  const qsizetype before = orders().size();
  market.fault({.function = 202, .times = 1}, {Fault::cut});
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::unknown);
  waitUntil([&] { return connections == 2; });
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::notSent) << "connected, but not logged in";

  ASSERT_EQ(tradeOutcomeOf(logIn("10001")), TradeOutcome::done);
  EXPECT_EQ(orders().size(), before + 1);
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::done);
  EXPECT_EQ(market.seen({.function = 202}).size(), 2u);
}

TEST_F(TradingLive, NoDamagedAnswerReadsAsDoneOrRefused) {
  open("10001");
  for (const Fault& fault : {Fault{Fault::garbage},
                             {Fault::other, 0, "function"},
                             {Fault::length, 9, "plain"},
                             {Fault::length, 9999, "text"}}) {
    market.fault({.function = 202, .times = 1}, fault);
    EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::unknown) << fault.part;
  }
  market.fault({.function = 202, .times = 1}, {Fault::twice});
  EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::done);
  market.fault({.function = 202, .times = 1}, {Fault::code, -1, "no"});
  EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::refused);
}

TEST_F(TradingLive, ALoginOnALineThatBreaksIsTriedAgainOnTheNext) {
  open("10001");
  market.fault({.function = 1102, .times = 1}, {Fault::reset});
  orders();
  waitUntil([&] { return connections == 2; });
  market.fault({.command = 3007, .times = 1}, {Fault::reset});
  const int lossesBefore = losses;
  EXPECT_EQ(tradeOutcomeOf(logIn("10001")), TradeOutcome::unknown);
  waitUntil([&] { return losses > lossesBefore; });
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::notSent) << "but the session connects at once";
  waitUntil([&] { return connections == 3; });
  EXPECT_EQ(tradeOutcomeOf(logIn("10001")), TradeOutcome::done);
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::done);
}

TEST_F(TradingLive, AKickIsPostedAfterItsAnswer) {
  open("10001");
  QVariantMap kick;
  NotificationCenter::shared().observe(&screen, notice::kTradeKickedOut,
                                       [&](const Notice& notice) { kick = notice.userInfo; });
  bridge.TCJYSetCheckAnsIXErrorType(true);
  for (const char* command : {"push 4300", "push 4302", "push 4305", "kick 10001 别处登录"}) market.run(command);
  EXPECT_EQ(tradeOutcomeOf(buy()), TradeOutcome::refused);
  EXPECT_EQ(kick, (QVariantMap{{notice::kKickedOutSessionKey, 2000}, {"ERR_INFO", "别处登录"}}));
}

TEST_F(TradingLive, OrdersFollowAChangedDictionaryAndPassword) {
  for (const char* change :
       {"time", "time", "dictionary changed", "dictionary download", "dictionary changed", "time"}) {
    SCOPED_TRACE(change);
    ASSERT_TRUE(market.run(change).starts_with("ok"));
    open("10001");
    EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::done);
    EXPECT_EQ(market.seen({.function = 202}).back().fields.at(144), "100");
    EXPECT_EQ(column(call(1102, {{1207, "P"}}), 140).last(), "600000");
  }
  EXPECT_FALSE(market.seen({.command = 3014}).empty());
  EXPECT_EQ(tradeOutcomeOf(call(106, {{136, "654321"}})), TradeOutcome::done);
  EXPECT_EQ(tradeOutcomeOf(buy("100")), TradeOutcome::done);
}
