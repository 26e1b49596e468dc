// With the broker on loopback: from 登录 to a session that the screens can use, wanted below 200 ms; an order from
// `TradeRequest::send` to its answer, below 2 ms; an answer of 2,000 rows up to parsed rows, below 20 ms; from the
// last digit of a code to a lookup that has name, price, funds and maximum, below 50 ms; from 确定 in the confirmation
// until the broker has read the order, below 5 ms.
#include <benchmark/benchmark.h>

#include <QCoreApplication>

#include "bridge/session_bridge.h"
#include "market/market.h"
#include "sessions/core/app_core.h"
#include "settings/user_settings.h"
#include "support/fakes/fake_ticket.h"
#include "support/test_folders.h"
#include "trading/ordering/lookup/security_lookup.h"
#include "ui/trading/login/login_chain.h"

namespace {

// Runs the trading client against a simulated market in the same program and times logins, orders,
// large answers and lookups. `Trader` holds both sides; a benchmark starts an operation and then
// calls `wait`, which turns the event loop until a callback clears `isWaiting`. The members depend
// on their order: the market exists before its address is written to the settings folder, and the
// bridge, core, keeper and chain each refer to members declared before them. Destruction goes the
// other way round.
struct Trader final : LoginChainDelegate, Receiver {
  Trader() {
    folders.write("config/ulmex.xml", market.serverList());
    market.run("quiet");
    bridge.Init("1.00");
  }

  // The flag is raised here, after the operation was started, so the callback has to come out of
  // the event loop. One that ran inside the starting call would be forgotten, and this would go on
  // waiting.
  void wait() {
    for (isWaiting = true; isWaiting;) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  }
  ClientInfoPtr logIn(const QString& account) {
    chain.StartLogin({.broker = *core.GetCurrentQSInfo(), .account = account, .password = Password("123456")});
    wait();
    return core.GetActiveClientInfo(HostType::ordinary);
  }
  TradeResult ask(const TradeRequest& request, int function) {
    TradeResult result;
    // The callback writes to a local of this method by reference; that holds because `wait`
    // doesn't return before the callback has run.
    request.send(function, {this, [&](const TradeResult& ended) { result = ended, isWaiting = false; }});
    wait();
    return result;
  }

  void OnLoginProgress(const QString&) override {}
  // Ends the program, since after a failure nothing would clear the flag and `wait` would go on.
  void OnLoginFailed(const QString& text) override { qFatal("%s", qPrintable(text)); }
  void OnLoginSucceeded(const VyrTC50ClientInfo&) override { isWaiting = false; }

  TestFolders folders;
  market::Market market;
  SessionMgr sessions{std::make_unique<CAppCore>()};
  SessionMgrBridge bridge{sessions};
  CustomSetting settings;
  VyrJyCoreV2 core{settings, bridge};
  SessionKeeper keeper{core, {}};
  LoginChain chain{core, keeper, *this};
  bool isWaiting = false;
};

void ColdLogin(benchmark::State& state) {
  for (auto _ : state) {
    // Starting the market and the client, and taking them down below, stay out of the time; only
    // the login counts.
    state.PauseTiming();
    auto trader = std::make_unique<Trader>();
    state.ResumeTiming();
    trader->logIn("10001");
    state.PauseTiming();
    trader.reset();
    state.ResumeTiming();
  }
}

void LaterLogin(benchmark::State& state) {
  Trader trader;
  // The first login of this client is done before the loop. Each timed turn is then a login
  // together with its logout.
  trader.core.QuitClient(trader.logIn("10001"));
  for (auto _ : state) trader.core.QuitClient(trader.logIn("10001"));
}

void Order(benchmark::State& state) {
  Trader trader;
  // Enough for the whole run: 2000 orders of 100 at 16.00 come to 3,200,000.
  trader.market.run("account 10001 funds=100000000");
  const int session = trader.logIn("10001")->sessionid;
  for (auto _ : state) {
    auto order = trader.core.Create5XCommon6(session, HostType::ordinary, AccountCategory::shanghaiA);
    order->set(130, 0).set(140, "600000").set(145, "16.00").set(144, 100).set(166, 0);
    if (!trader.ask(*order, 202).isDone()) state.SkipWithError("the order wasn't taken");
  }
}

void ConfirmationToWire(benchmark::State& state) {
  Trader trader;
  const ClientInfoPtr session = trader.logIn("10001");
  const OrderDraft draft{.session = session,
                         .security = {.code = "600000", .market = securities::kShanghai},
                         .typedCode = "600000",
                         .shareholder = session->GetGddm2(AccountCategory::shanghaiA, HostType::ordinary),
                         .price = "16.00",
                         .quantity = "100"};
  FakeTicket ticket;
  // Used twice in a turn, for the confirmation and then for the message with the result.
  const auto awaitQuestion = [&] {
    while (ticket.user->open.empty()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  };
  int orders = 0;
  for (auto _ : state) {
    state.PauseTiming();
    ticket.order(draft);
    awaitQuestion();
    state.ResumeTiming();
    ticket.user->answer();
    // Each turn sends one order, so `from` runs 1, 2, 3 in step with the turns.
    trader.market.waitFor({.function = 202, .from = ++orders});
    state.PauseTiming();
    // The broker's answer is awaited outside the time, and its message has to be answered before
    // the next turn orders again.
    awaitQuestion();
    if (!ticket.user->answer().contains("合同号")) state.SkipWithError("the order wasn't taken");
    state.ResumeTiming();
  }
}

// With the time that the broker takes to write the rows.
void TwoThousandRows(benchmark::State& state) {
  Trader trader;
  trader.market.run("account 40001 orders=1940");
  trader.market.run("page 2000");
  // The request is built once, with the login, and sent again on each turn, so neither is timed.
  const TradeRequest orders =
      trader.core.Create5XCommon(trader.logIn("40001")->sessionid, HostType::ordinary)->set(1207, "P");
  for (auto _ : state)
    if (trader.ask(orders, 1102).table.nrownum() != 2000) state.SkipWithError("rows are missing");
}

// Filled when the maximum has come that was asked for with the funds.
struct FilledTicket final : LookupDelegate {
  // Called for changes on the way as well, so it has to look whether all parts are there. A
  // maximum alone isn't enough: while another is still due, the one at hand will be replaced.
  void OnLookupChanged() override {
    if (!lookup.funds().isEmpty() && lookup.maximum() && !lookup.isMaximumDue()) trader.isWaiting = false;
  }

  explicit FilledTicket(Trader& trader) : trader(trader) {}
  // Declared before `lookup`, so the reference is bound by the time the lookup gets this object as
  // its delegate.
  Trader& trader;
  SecurityLookup lookup{TicketKind(), *this};
};

void CodeToFilledTicket(benchmark::State& state) {
  Trader trader;
  // The quote session has to be connected before the loop; otherwise the first turn would include
  // the connecting.
  trader.bridge.ConnectSession(SessionType::quotes, ConnectedCallback(&trader, [&] { trader.isWaiting = false; }));
  trader.wait();
  trader.logIn("10001");
  FilledTicket ticket(trader);
  const QStringList codes{"600000", "000002", "300001", "688001", "510300", "920001"};
  for (int turn = 0; auto _ : state) {
    // Six codes in turn, so two turns in a row never look up the same one; 120 turns take each
    // code 20 times.
    ticket.lookup.start({.code = codes[turn++ % codes.size()]});
    trader.wait();
  }
}

}  // namespace

// With a fixed number of turns the library doesn't try out growing counts, which would repeat the
// setup. Real time is needed because much of each turn is spent waiting for the other side, which
// the processor time of this thread wouldn't show.
BENCHMARK(ColdLogin)->Iterations(10)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(LaterLogin)->Iterations(20)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(CodeToFilledTicket)->Iterations(120)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Order)->Iterations(2000)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ConfirmationToWire)->Iterations(200)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(TwoThousandRows)->Iterations(50)->UseRealTime()->Unit(benchmark::kMillisecond);

int main(int argc, char** argv) {
  QCoreApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
