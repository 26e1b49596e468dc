// The real bridge, core and engine with one trading session to the broker on loopback. Its calls wait for their
// answers.
#pragma once

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <optional>
#include <stdexcept>

#include "bridge/session_bridge.h"
#include "market/market.h"
#include "sessions/core/app_core.h"
#include "support/test_folders.h"

namespace vyr::test {

struct CentreLogin {
  CentreLogin() {
    // The server list is written and the market runs before the bridge starts.
    folders.write("config/ulmex.xml", market.serverList());
    market.run("quiet");
    bridge.Init("1.00");
  }

  // The bridge's tick wakes the event loop each second.
  template <class Condition>
  static void waitUntil(Condition isMet) {
    // The condition is tested before the limit, so an answer that comes in the last turn still
    // counts. The limit itself is only looked at after an event.
    for (const QDeadlineTimer limit(30'000); !isMet(); QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents))
      if (limit.hasExpired()) throw std::runtime_error("the bridge has told nothing for 30 seconds");
  }
  void connect() {
    // Counted from before the call, so an earlier connection doesn't end the wait for this one.
    const int before = connections;
    // Only a null text means connected; an empty one that isn't null counts as a loss. A loss
    // doesn't end the wait in connect().
    const auto count = [this](const QString& error) { ++(error.isNull() ? connections : losses); };
    sessionId = bridge.TCJYConnectSession(CentreCallback(&screen, count), "102");
    waitUntil([&] { return connections > before; });
  }
  Answer logIn(const QString& account, const QString& password = "123456") {
    bridge.TCJYSetBranchID(1, sessionId);
    bridge.TCJYSetCliType(0, sessionId);
    const Answer answer = answerOf([&](const SessionCallParam& callback) {
      return bridge.TCJYCall5xHCheck(100, {{125, "8"}, {120, account}, {134, password}}, sessionId, callback);
    });
    // Success is reported only for an outcome of done. Any other answer goes back to the test as
    // it came.
    if (tradeOutcomeOf(answer) == TradeOutcome::done) bridge.TCJYLoginSuccess(account, account, "1", 999, sessionId);
    return answer;
  }
  Answer call(int functionNo, const RequestFields& fields) {
    return answerOf([&](const SessionCallParam& callback) {
      return bridge.TCJYCall5xHJob(functionNo, fields, sessionId, callback);
    });
  }
  // An order that stays open.
  Answer buy(const QString& shares = "1000") {
    return call(202, {{130, "0"}, {140, "600000"}, {145, "16.00"}, {144, shares}, {166, "0"}});
  }

  // The order matters: the bridge refers to the sessions and so comes after them. Destruction runs
  // backwards, from the screen to the folders.
  TestFolders folders;
  market::Market market{{.at = 10 * 3600}};
  SessionMgr sessions{std::make_unique<CAppCore>()};
  SessionMgrBridge bridge{sessions};
  QObject screen;
  int sessionId = 0, connections = 0, losses = 0;

 private:
  template <class Send>
  Answer answerOf(Send send) {
    std::optional<Answer> came;
    // For a call that was refused no answer is awaited: the caller gets a made-up one with errType
    // -1 at once.
    if (!send(SessionCallParam(&screen, [&](const Answer& answer) { came = answer; })))
      return {.errType = -1, .values = {{kTradeOutcomeKey, int(TradeOutcome::notSent)}}};
    waitUntil([&] { return came.has_value(); });
    return *came;
  }
};

}  // namespace vyr::test
