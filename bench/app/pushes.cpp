// A flood of pushes from the market through the whole program to a window that repaints with each of them. Wanted:
// 20,000 a second without a turn of the event loop above 16 ms.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include "app/application.h"
#include "bridge/session_bridge.h"
#include "market/market.h"
#include "ui/trading/login/login_window.h"
#include "ui/widgets/windows/status_bar.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

using std::chrono::steady_clock;
using Milliseconds = std::chrono::duration<double, std::milli>;

// Measures whether the main thread keeps up with pushes that a market in the same process sends
// from several threads. In each iteration the senders share out the commands, while the main
// thread turns the event loop until Screen has counted them all. Each turn is timed by the clock
// and by the thread's own processor time, which tells a turn that worked long from one that was
// held up. main() starts the market before the program, and both live through all iterations.
constexpr int kSenders = 8;  // one alone waits for the market too often

// What this thread has worked, without the time that the machine gave to others.
Milliseconds ownWork() {
  timespec time{};
  // This clock counts the calling thread alone, so the work of the senders and the market's
  // threads stays out, though they share the process.
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

struct Screen final : Receiver, PushNotifyProtocol {
  explicit Screen(IndexStrip& strip) : strip(strip) {}
  // The count has no lock, so pushes have to arrive on the thread that reads it, the one that
  // turns the event loop.
  void OnPushNotify(const Push&, const QVariant&) override { ++pushes, strip.redraw(); }
  IndexStrip& strip;
  std::int64_t pushes = 0;
};

void FloodOfPushes(benchmark::State& state, market::Market& market, VyrAppDelegate& application) {
  Screen screen(*application.GetMainWindow()->statusBar()->indexes());
  application.GetSessionMgr()->SetHQNotify({.notify = &screen});
  while (!screen.strip.quote(0)) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);

  const std::string command = "push 103 " + std::string(200, 'x');
  // The division drops a remainder: 20,000 gives 2,500 for each of 8 senders. A rate that 8
  // doesn't divide would send fewer pushes than SetItemsProcessed() counts.
  const std::int64_t rate = state.range(0), share = rate / kSenders;
  Milliseconds longest{0}, longestWork{0};
  for (auto _ : state) {
    const auto send = [&, begin = steady_clock::now()] {
      for (std::int64_t i = 0; i < share; ++i) {
        if (i % 20 == 0) std::this_thread::sleep_until(begin + std::chrono::seconds(1) * i / share);
        market.run(command);
      }
    };
    // The threads are joined when the vector goes at the end of the iteration, so the next one
    // starts with no sender at work.
    std::vector<std::jthread> senders;
    for (int i = 0; i < kSenders; ++i) senders.emplace_back(send);
    // The count runs on over the iterations, so the goal is relative: the second goes from 20,000
    // to 40,000.
    for (const std::int64_t all = screen.pushes + share * kSenders; screen.pushes < all;) {
      const Milliseconds start = steady_clock::now().time_since_epoch(), work = ownWork();
      // Returns at once when nothing is queued, so time spent idle is not taken for a long turn.
      QCoreApplication::processEvents();
      longest = std::max<Milliseconds>(longest, steady_clock::now().time_since_epoch() - start);
      longestWork = std::max(longestWork, ownWork() - work);
    }
  }
  state.SetItemsProcessed(state.iterations() * rate);
  state.counters["longest turn, ms"] = longest.count();
  state.counters["longest turn without other programs, ms"] = longestWork.count();
}

}  // namespace

int main(int argc, char** argv) {
  if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  const std::string root =
      std::filesystem::temp_directory_path() / "vyr-bench-pushes";  // never the developer's own files
  qputenv("VYR_ROOT", root.c_str());
  std::filesystem::create_directories(root + "/config");
  market::Market market({.speed = 1});
  std::ofstream(root + "/config/ulmex.xml") << market.serverList() << std::flush;
  {
    // The inner block ends the program and Qt before their directory is removed, and while the
    // market is still there.
    QApplication qt(argc, argv);
    VyrAppDelegate application({"1.0.0", 10000});
    if (!application.applicationDidFinishLaunching()) return 1;
    application.tradeLogin().leave();
    benchmark::RegisterBenchmark("FloodOfPushes",
                                 [&](benchmark::State& state) { FloodOfPushes(state, market, application); })
        ->Arg(20'000)
        ->Iterations(3)
        ->UseRealTime()
        ->Unit(benchmark::kMillisecond);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
  }
  std::filesystem::remove_all(root);
}
