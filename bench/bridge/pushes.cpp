// A flood of pushes on its way to a screen. Wanted: far more than 20,000 a second, and no turn of the event loop above
// 16 ms while it lasts.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <algorithm>
#include <chrono>
#include <cstdlib>

#include "support/fakes/fake_core.h"

namespace {

struct Counter final : Receiver, PushNotifyProtocol {
  void OnPushNotify(const Push& push, const QVariant&) override { bytes += push.data.toString().size(), ++pushes; }
  qint64 pushes = 0, bytes = 0;
};

void DeliverPushes(benchmark::State& state) {
  vyr::test::FakeBridge fake(std::chrono::steady_clock::now);
  Counter counter;
  fake.bridge.SetHQNotify({.notify = &counter});
  auto& session = fake.connect(SessionType::quotes);
  const std::string body(200, 'x');
  std::chrono::duration<double, std::milli> longest{0};
  for (auto _ : state) {
    state.PauseTiming();
    for (int i = 0; i < state.range(0); ++i) session.push(5, body);
    state.ResumeTiming();
    for (const qint64 all = counter.pushes + state.range(0); counter.pushes < all;) {
      const auto start = std::chrono::steady_clock::now();
      QCoreApplication::processEvents();
      longest = std::max<decltype(longest)>(longest, std::chrono::steady_clock::now() - start);
    }
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
  state.counters["longest turn, ms"] = longest.count();
}

BENCHMARK(DeliverPushes)->Arg(20000)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  setenv("VYR_ROOT", "/tmp/vyr-bench", 0);  // never the developer's own files
  QCoreApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
