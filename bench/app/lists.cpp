// The whole program with a market on loopback, from a key to the painted result. Wanted: below 50 ms for a key in the
// quick search, and as little for the next page of a list.
#include <benchmark/benchmark.h>

#include "support/program_fixture.h"
#include "ui/quotes/lists/quick_search.h"
#include "ui/quotes/lists/stock_grid.h"

namespace {

// Drives the whole program with key events and times each key until its result is painted. Both
// benchmarks press one key in an iteration and give waitAndPaint() a condition; it sleeps in the
// event loop until that holds, then turns the loop once more for the repaint that is still queued.
// Successive keys go back and forth between two states, so the iterations can go on without
// running out of text or pages.
template <class Condition>
void waitAndPaint(Condition isDone) {
  while (!isDone()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
  QCoreApplication::processEvents();
}

struct ListsOnScreen : ProgramFixture {
  StockGrid* showList() {
    // The order matters: the tab can be clicked only after the start, and the list counts as shown
    // once its first row has a stock. On failure the callers get a null pointer and skip.
    const bool isShown =
        start() && clickTab("行情") && reaches([] { return shown<StockGrid>()->stockAt(0) != nullptr; });
    return isShown ? shown<StockGrid>() : nullptr;
  }
};

void KeyInTheSearch(benchmark::State& state) {
  ListsOnScreen program;
  if (!program.showList()) return state.SkipWithError("no list");
  program.type("6");
  VyrZXGAddView* search = program.shown<VyrZXGAddView>();
  QTest::keyClick(search->field(), Qt::Key_0);
  for (auto _ : state) {
    // Two characters get a 0 and three lose one, so the text goes 60, 600, 60 and each key starts
    // a new search.
    QTest::keyClick(search->field(), search->field()->text().size() == 2 ? Qt::Key_0 : Qt::Key_Backspace);
    waitAndPaint([&] { return !search->isSearching(); });
  }
  state.counters["found"] = double(search->results().size());
}

void NextPageOfAList(benchmark::State& state) {
  ListsOnScreen program;
  StockGrid* table = program.showList();
  if (!table) return state.SkipWithError("no list");
  for (auto _ : state) {
    // Read before the key, as the wait ends only when this text changes. The list therefore needs
    // more than one page.
    const QString first = table->cellAt(0, 0).text;
    QTest::keyClick(table, first == "1" ? Qt::Key_PageDown : Qt::Key_PageUp);
    waitAndPaint([&] { return table->cellAt(0, 0).text != first; });
  }
}

BENCHMARK(KeyInTheSearch)->UseRealTime()->Iterations(200)->Unit(benchmark::kMillisecond);
BENCHMARK(NextPageOfAList)->UseRealTime()->Iterations(200)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
