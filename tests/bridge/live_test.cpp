// The bridge over the real core and engine, against the market on loopback.
#include <gtest/gtest.h>

#include <QTest>
#include <functional>

#include "bridge/records/ix_common.h"
#include "bridge/session_bridge.h"
#include "market/market.h"
#include "marketdata/base_quote.h"
#include "sessions/core/app_core.h"
#include "support/test_folders.h"

namespace {

struct LiveTest : testing::Test {
  LiveTest() { folders.write("config/ulmex.xml", market.serverList()); }
  // Runs the event loop until the list has this many entries.
  bool waitFor(const QStringList& list, qsizetype count) {
    return QTest::qWaitFor([&] { return list.size() >= count; }, 20000);
  }
  // Asks for a quote and appends its price to `answers`, or the error.
  void askPrice() {
    const std::string record = marketdata::write(marketdata::BaseQuoteRequest{.securities = {{1, "600000"}}}).value();
    ASSERT_TRUE(bridge.CallRedirectJob(4651, 0, 0, QByteArray::fromStdString(record), SessionType::quotes,
                                       SessionCallParam(&screen, [this](const Answer& answer) {
                                         const auto quotes = marketdata::read<marketdata::BaseQuoteAnswer>(
                                             answer.keyData.toByteArray().toStdString());
                                         const bool isQuote = !answer.failed() && quotes && quotes->rows.size() == 1 &&
                                                              quotes->rows[0].price(marketdata::QuoteField::last) > 0;
                                         answers << (isQuote ? "price" : answer.errInfo + answer.keyData.toString());
                                       })));
  }

  TestFolders folders;
  market::Market market;
  SessionMgr sessions{std::make_unique<CAppCore>()};
  SessionMgrBridge bridge{sessions};
  QObject screen;
  QStringList connections, answers;
};

}  // namespace

TEST_F(LiveTest, QuotesComeAgainAfterTheConnectionBroke) {
  ASSERT_TRUE(bridge.Init("1.00"));
  ASSERT_TRUE(bridge.ConnectSession(SessionType::quotes, ConnectedCallback(&screen, [this](const QString& error) {
                                      connections << (error.isNull() ? QString("connected") : error);
                                    })));
  ASSERT_TRUE(waitFor(connections, 1));
  askPrice();
  ASSERT_TRUE(waitFor(answers, 1));
  EXPECT_EQ(bridge.GetGroupID(SessionType::quotes), 100);
  EXPECT_EQ(bridge.GetCurentConnectAddr(SessionType::quotes)->port, QString::number(market.ports().quotes));

  market.fault({.command = 9908, .times = 1}, {market::Fault::reset});
  askPrice();
  ASSERT_TRUE(waitFor(answers, 2) && waitFor(connections, 2));
  EXPECT_EQ(connections.last(), "connected");
  askPrice();
  ASSERT_TRUE(waitFor(answers, 3));
  EXPECT_EQ(answers.first(), "price");
  EXPECT_FALSE(answers[1].isEmpty() || answers[1].contains("600000"));  // why it failed, not what was asked
  EXPECT_EQ(answers.last(), "price");

  // Whoever still waits when the program ends hears nothing any more.
  askPrice();
  bridge.shutdown();
  QTest::qWait(0);
  EXPECT_EQ(answers.size(), 3);
}

// Answers come from the engine's threads all the while.
TEST_F(LiveTest, EveryRequestEndsOnceWhileSessionsCloseAndOpenInCallbacks) {
  constexpr int kBatch = 400, kSessions = 5;
  ASSERT_TRUE(bridge.Init("1.00"));
  const QByteArray record =
      QByteArray::fromStdString(marketdata::write(marketdata::BaseQuoteRequest{.securities = {{1, "600000"}}}).value());
  std::vector<int> ends;  // by request: how often it has ended
  int answered = 0, cancelled = 0, opened = 0;
  std::function<void()> open;

  const auto onAnswer = [&](std::size_t request, const Answer& answer) {
    ++ends[request];
    ++(answer.failed() ? cancelled : answered);
    // In the middle of a batch, with answers on their way.
    if (request % kBatch != kBatch / 2 || answer.failed()) return;
    bridge.HQQuit();
    if (opened < kSessions) open();
  };
  const auto onConnected = [&](const QString& error) {
    ASSERT_TRUE(error.isNull()) << error.toStdString();
    for (int i = 0; i < kBatch; ++i) {
      const std::size_t request = ends.size();
      ends.push_back(0);
      ASSERT_TRUE(bridge.CallRedirectJob(
          4651, 0, 0, record, SessionType::quotes,
          SessionCallParam(&screen, [&onAnswer, request](const Answer& answer) { onAnswer(request, answer); })));
    }
  };
  open = [&] {
    ++opened;
    ASSERT_TRUE(bridge.ConnectSession(SessionType::quotes, ConnectedCallback(&screen, onConnected)));
  };
  open();
  EXPECT_TRUE(QTest::qWaitFor([&] { return answered + cancelled >= kBatch * kSessions; }, 60000));
  QTest::qWait(0);
  EXPECT_EQ(ends, std::vector<int>(kBatch * kSessions, 1));
  EXPECT_GE(answered, kSessions);
  EXPECT_GE(cancelled, kSessions);
  EXPECT_EQ(sessions.replies().size(), 0u);
  bridge.shutdown();
}

TEST_F(LiveTest, NamedCallsAnswerWithRecords) {
  ASSERT_TRUE(bridge.Init("1.00"));
  ASSERT_TRUE(bridge.ConnectSession(SessionType::tql, ConnectedCallback(&screen, [this](const QString& error) {
                                      connections << (error.isNull() ? QString("connected") : error);
                                    })));
  ASSERT_TRUE(waitFor(connections, 1));
  EXPECT_EQ(connections.first(), "connected");

  const QString account = "東|誠\\a&b=c";  // whose bytes in GBK hold separators
  IXCommon request;
  ASSERT_TRUE(request.WriteInit("checkuser", 4096) && request.SetItemValue("InputZH", account) && request.AddEOL() &&
              request.SetEOR());
  ASSERT_TRUE(bridge.LoginTQLGBK(
      "ACL.checkuser", request.GetIXStr(), SessionType::tql, SessionCallParam(&screen, [this](const Answer& answer) {
        IXCommon record;
        const bool isRead = record.ReadInitIXStr("", answer.keyData.toString()) && record.MoveToFirst();
        answers << (isRead ? record.GetItemValue("ZH") : answer.errInfo);
      })));
  ASSERT_TRUE(waitFor(answers, 1));
  EXPECT_EQ(answers.first(), account);
}
