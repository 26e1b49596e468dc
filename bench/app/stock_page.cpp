// The page of a security and the grid of charts, in the whole program with a running market. Wanted:
//
//   OpenSecurity   less than 100 ms from Return in the quick search to the complete page, painted
//   GridOf25       no turn of the event loop above 16 ms
//   AtRest         less than 3 % of one core
#include <benchmark/benchmark.h>

#include <QAbstractEventDispatcher>
#include <QEventLoop>
#include <QTimer>
#include <ctime>

#include "support/program_fixture.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/quotes/multichart/chart_grid_page.h"
#include "ui/quotes/panels/order_book_view.h"
#include "ui/quotes/panels/trade_list_view.h"
#include "ui/quotes/quotepanel/quote_panel.h"
#include "ui/shell/groups/stock_groups.h"

namespace {

double secondsOf(clockid_t clock) {
  timespec now{};
  clock_gettime(clock, &now);
  return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

void runFor(std::chrono::milliseconds time) {
  QEventLoop loop;
  QTimer::singleShot(time, &loop, &QEventLoop::quit);
  loop.exec();
}

struct LivingProgram : ProgramFixture {
  LivingProgram() : ProgramFixture({.at = 14 * 3600, .speed = 1}) {
    if (!start()) throw std::runtime_error("the program didn't start");
    window().setGeometry(0, 0, 1920, 1080);
    runFor(std::chrono::milliseconds(500));
  }

  static bool showsAllOf(const QString& code) {
    const auto charts = allShown<EVyrZstView>();
    const auto hasMinutes = [&](const EVyrZstView* chart) {
      return chart->state().security.code == code && !chart->state().series.minutes.empty();
    };
    return !charts.empty() && std::ranges::all_of(charts, hasMinutes) && shown<EVyrBaseInfoView>()->quote().nowP > 0 &&
           !shown<TradeListView>()->rows().empty() && shown<OrderBookView>()->rows().bidTotal > 0;
  }
};

// With 1, for the first time in a run: the page is built then.
void OpenSecurity(benchmark::State& state) {
  std::optional<LivingProgram> program;
  int opened = 0;
  for (auto _ : state) {
    if (!program || state.range(0) == 1) program.emplace();
    const QString code = QString::number(600000 + opened++ % 4);
    program->type(code.left(1));  // opens the quick search
    QLineEdit* search = program->shown<VyrZXGAddView>()->field();
    QTest::keyClicks(search, code.mid(1));
    runFor(std::chrono::milliseconds(300));
    const double begin = secondsOf(CLOCK_MONOTONIC);
    QTest::keyClick(search, Qt::Key_Return);
    while (!program->showsAllOf(code)) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    QCoreApplication::processEvents();
    program->window().repaint();
    state.SetIterationTime(secondsOf(CLOCK_MONOTONIC) - begin);
  }
}
BENCHMARK(OpenSecurity)
    ->ArgName("first")
    ->Arg(0)
    ->Arg(1)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(8);

// By the place of a period in the grid's bar: 0 the trend, 7 days. Turns are measured in time of the processor.
void GridOf25(benchmark::State& state) {
  LivingProgram program;
  QList<GroupStock> stocks;
  for (int i = 0; i < 25; ++i) stocks.append({1, QString::number(600000 + i)});
  VyrZXGManager::replaceStocks(kDefaultGroup, stocks);
  VyrDgtlControllerEx grid;
  program.window().hide();
  grid.view()->setFrame({0, 0, 1860, 1000});
  grid.view()->show();
  grid.ResetDgtlFace(5, 5);
  grid.choosePeriod(int(state.range(0)));
  runFor(std::chrono::seconds(2));

  double last = secondsOf(CLOCK_THREAD_CPUTIME_ID), longest = 0;
  const double begin = last;
  QObject listener;
  QObject::connect(QAbstractEventDispatcher::instance(), &QAbstractEventDispatcher::awake, &listener, [&] {
    const double now = secondsOf(CLOCK_THREAD_CPUTIME_ID);
    longest = std::max(longest, now - std::exchange(last, now));
  });
  for (auto _ : state) runFor(std::chrono::seconds(10));
  state.counters["longest turn, ms"] = longest * 1000;
  state.counters["main thread, %"] = (last - begin) * 10;
}
BENCHMARK(GridOf25)->ArgName("period")->Arg(0)->Arg(7)->Unit(benchmark::kSecond)->Iterations(1);

// With 1 it shows the K-lines. The market runs in this process, so the figure for all threads is too high.
void AtRest(benchmark::State& state) {
  LivingProgram program;
  program.application->SWitchGg("600000", 1, {});
  runFor(std::chrono::seconds(1));
  if (state.range(0) == 1) program.press(Qt::Key_F5);
  runFor(std::chrono::seconds(1));
  const double thread = secondsOf(CLOCK_THREAD_CPUTIME_ID), process = secondsOf(CLOCK_PROCESS_CPUTIME_ID);
  for (auto _ : state) runFor(std::chrono::seconds(10));
  state.counters["main thread, %"] = (secondsOf(CLOCK_THREAD_CPUTIME_ID) - thread) * 10;
  state.counters["all threads, %"] = (secondsOf(CLOCK_PROCESS_CPUTIME_ID) - process) * 10;
}
BENCHMARK(AtRest)->ArgName("bars")->Arg(0)->Arg(1)->Unit(benchmark::kSecond)->Iterations(1);

}  // namespace

int main(int argc, char** argv) {
  if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  const QApplication application(argc, argv);
  QApplication::setQuitOnLastWindowClosed(false);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
