// From the start of the process to the main window, and to the first price in it, with a market on loopback and a warm
// disk; and back to a function tab that was shown before. Wanted: below one second, below two, and below 16 ms.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QWindow>
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>

#include "app/application.h"
#include "market/market.h"
#include "platform/web/web_page.h"
#include "ui/shell/window/main_window.h"
#include "ui/trading/login/login_window.h"
#include "ui/widgets/windows/status_bar.h"

namespace {

using Milliseconds = std::chrono::duration<double, std::milli>;

// Measures the start of the program by running this same executable again as a child. Without
// --once, main() prepares the directory and the market, and Start() opens a pipe to one child per
// iteration and turns the lines it prints into counters. With --once, start() brings the program
// up a single time and prints each figure as milliseconds and a name. The parent's now() travels
// on the command line, which works because both processes read the same steady clock; VYR_ROOT
// reaches the child through the environment.
Milliseconds now() { return std::chrono::steady_clock::now().time_since_epoch(); }

void showTab(VyrAppMainWindowController& main, int index) {
  main.tabBar().setSelecteIndex(index);
  QCoreApplication::processEvents();
  // Paints before it returns, where update() would leave the work to a later turn and out of the
  // time.
  main.myWindow().repaint();
}

// Each tab is left to fill itself first.
Milliseconds slowestReturnToATab(VyrAppMainWindowController& main) {
  for (const VyrMacTabBarItem* tab : main.tabBar().items()) {
    showTab(main, tab->index());
    // At least 300 ms: the loop sleeps until the next event, so a quiet tab may take longer.
    for (const Milliseconds end = now() + Milliseconds(300); now() < end;)
      QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  }
  Milliseconds slowest{0};
  for (const VyrMacTabBarItem* tab : main.tabBar().items()) {
    const Milliseconds begin = now();
    showTab(main, tab->index());
    slowest = std::max(slowest, now() - begin);
  }
  return slowest;
}

// The program once: it prints what took how long, a line each.
int start(int argc, char** argv, Milliseconds begin) {
  const auto print = [](const char* what, Milliseconds time) { std::printf("%g %s\n", time.count(), what); };
  WebPage::registerSchemes();
  QApplication application(argc, argv);
  // begin was taken in the parent before popen(), so this includes the shell and the loading of
  // the process. The later figures from begin contain the earlier ones and can't be added up.
  print("libraries and Qt", now() - begin);
  VyrAppDelegate delegate({"1.0.0", 10000});
  if (!delegate.applicationDidFinishLaunching()) return 1;
  for (const StartSteps::Taken& step : delegate.steps().taken()) print(step.name, step.time);

  QCoreApplication::processEvents();
  print("login window", now() - begin);
  delegate.tradeLogin().leave();
  Calmoth& window = *delegate.GetMainWindow();
  while (!window.windowHandle()->isExposed()) QCoreApplication::processEvents();
  QCoreApplication::processEvents();  // paints
  print("window", now() - begin);
  while (!window.statusBar()->indexes()->quote(0)) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  print("price", now() - begin);
  print("back to a tab", slowestReturnToATab(*delegate.appMainWindowController()));
  const Milliseconds closed = now();
  delegate.applicationWillTerminate();
  print("end", now() - closed);
  return 0;
}

void Start(benchmark::State& state, const std::string& program) {
  for (auto _ : state) {
    // to_string() writes six decimals, so the milliseconds keep their nanoseconds.
    const std::string command = program + " --once " + std::to_string(now().count());
    FILE* output = popen(command.c_str(), "r");
    double time = 0;
    char what[64];
    // A line "812.5 price" gives 812.5 and "price". The limit of 63 leaves one of the 64
    // characters for the final null, and the end of the output ends the loop.
    while (std::fscanf(output, "%lf %63[^\n]", &time, what) == 2) {
      auto& counter = state.counters[std::string(what) + ", ms"];
      // The values are summed and the library divides by the iterations: ten runs of 800 ms add up
      // to 8000 and show as 800.
      counter.flags = benchmark::Counter::kAvgIterations;
      counter.value += time;
      // The library wants seconds here, so 812.5 ms become 0.8125. The tabs and the end come after
      // this line and are only counters.
      if (std::string_view(what) == "price") state.SetIterationTime(time / 1000);
    }
    // Waits for the child to exit, so two never run at once. A failed launch returns 1 and arrives
    // here.
    if (pclose(output) != 0) state.SkipWithError("the program didn't start");
  }
}

}  // namespace

int main(int argc, char** argv) {
  if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  // Has to come first: the child uses the parent's directory and market and must not make or
  // remove its own.
  if (argc == 3 && std::string_view(argv[1]) == "--once") return start(argc, argv, Milliseconds(std::stod(argv[2])));

  const std::string root =
      std::filesystem::temp_directory_path() / "vyr-bench-start";  // never the developer's own files
  qputenv("VYR_ROOT", root.c_str());
  std::filesystem::create_directories(root + "/config");
  const market::Market market({.speed = 1});
  std::ofstream(root + "/config/ulmex.xml") << market.serverList() << std::flush;
  benchmark::RegisterBenchmark("Start", Start, std::string(argv[0]))
      ->UseManualTime()
      ->Unit(benchmark::kMillisecond)
      ->Iterations(10);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
  std::filesystem::remove_all(root);
}
