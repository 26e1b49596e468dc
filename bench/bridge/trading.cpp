// Trading through the bridge against the broker on loopback, whose own work is in the times. Wanted: a login within
// 200 ms, an order within 2 ms, 2,000 rows read and parsed within 20 ms.
#include <benchmark/benchmark.h>

#include "support/centre_login.h"
#include "trading/answer_parser.h"

using vyr::test::CentreLogin;

namespace {

// Times the calls of a trading session: a login with its connection, an order, and a long list.
// CentreLogin holds the market, the bridge and the session; accounts are set up by commands to the
// market before connect() and logIn(). Only this first benchmark connects within the timed loop,
// the others log in once and keep the session. A timed call that fails ends its benchmark with an
// error.
void ConnectAndLogIn(benchmark::State& state) {
  CentreLogin trading;
  for (auto _ : state) {
    trading.connect();
    if (tradeOutcomeOf(trading.logIn("10001")) != TradeOutcome::done) return state.SkipWithError("no login");
    trading.bridge.TCJYSessionQuit(trading.sessionId);
  }
}

void OrderToItsAnswer(benchmark::State& state) {
  CentreLogin trading;
  // One account pays for all 1000 orders of the run, so the funds have to last that long.
  trading.market.run("account 10001 funds=100000000");
  trading.connect();
  trading.logIn("10001");
  for (auto _ : state)
    if (tradeOutcomeOf(trading.buy("100")) != TradeOutcome::done) return state.SkipWithError("no order");
}

void TwoThousandRows(benchmark::State& state) {
  CentreLogin trading;
  // The check in the loop wants exactly 2000 rows from these 1940 orders, so a change to either
  // number has to keep the difference of 60.
  trading.market.run("account 40001 orders=1940");
  trading.market.run("page 2000");
  trading.connect();
  trading.logIn("40001");
  ParseRecv rows;
  for (auto _ : state)
    if (!rows.parseit(trading.call(1102, {{1207, "P"}})) || rows.nrownum() != 2000)
      return state.SkipWithError("rows are missing");
  state.counters["columns"] = rows.ncolnum();
}

// Registered first and run once, so it alone pays for what is set up a single time in the process.
BENCHMARK(ConnectAndLogIn)->Name("FirstLogin")->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ConnectAndLogIn)->Iterations(50)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(OrderToItsAnswer)->Iterations(1000)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(TwoThousandRows)->Iterations(50)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  benchmark::Initialize(&argc, argv);
  const QCoreApplication application(argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
