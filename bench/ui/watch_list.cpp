// A full watch list on screen. Wanted: one refresh of 700 sorted securities costs the main thread less than 16 ms, from
// the requests to the painted table, and writes no file.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QDirIterator>
#include <QScrollBar>

#include "support/screen_fixture.h"
#include "ui/quotes/selfselected/stock_table.h"

namespace {

using marketdata::QuoteField;

// The answers to the requests so far, with prices that differ from those of another `turn`.
std::vector<std::string> answersFor(const ScreenFixture& screen, int turn) {
  // One answer for each recorded request, in the same order, with the fields and securities it
  // asked for.
  std::vector<std::string> answers;
  for (const auto& request : screen.requests<marketdata::BaseQuoteRequest>()) {
    marketdata::BaseQuoteAnswer answer{.fields = request.fields};
    for (const marketdata::SecurityKey& security : request.securities) {
      marketdata::QuoteRow& row = answer.rows.emplace_back();
      row.security = security;
      row.name = "测试股份";
      row.set(QuoteField::previousClose, 10);
      // Evaluated from the left, this gives 9 to 10.99, around the previous close of 10. Code
      // 600001 leaves 101: times 37 modulo 200 is 137, so 10.37 in turn 0; times 38 leaves 38, so
      // 9.38 in turn 1.
      const double price = 9 + std::stoi(security.code) % 700 * (37 + turn) % 200 * 0.01;
      for (const QuoteField field : {QuoteField::last, QuoteField::open, QuoteField::high, QuoteField::low})
        row.set(field, price);
      for (const QuoteField field : {QuoteField::volume, QuoteField::amount, QuoteField::totalValue})
        row.set(field, price * 1e6);
    }
    answers.push_back(marketdata::write(answer).value());
  }
  return answers;
}

// An empty folder gives an invalid time, which Qt orders before valid ones.
QDateTime latestWrite(const std::string& root) {
  QDateTime latest;
  for (QDirIterator files(QString::fromStdString(root), QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
    latest = std::max(latest, files.nextFileInfo().lastModified());
  return latest;
}

struct FullWatchList : ScreenFixture {
  FullWatchList() {
    QList<GroupStock> stocks;
    for (int i = 0; i < 700; ++i) stocks.append({1, QString::number(600000 + i)});
    VyrZXGManager::replaceStocks(kDefaultGroup, stocks);
    settings.bautoRefHq = false;
    list.view()->setFrame({0, 0, 1500, 950});
    showAndSettle(*list.view());
    list.source().SetSortColID(ColumnId::percent, SortType::descending);
    // Made from the requests that the list has sent, so it has to be shown first. Both rounds are
    // ready before the timed loop, which then doesn't pay for writing them.
    answers = {answersFor(*this, 0), answersFor(*this, 1)};
    answerRound(0);
  }
  // Even and odd turns alternate between the two sets of prices. Events run until the list has
  // taken in the answers.
  void answerRound(size_t turn) {
    for (const std::string& answer : answers[turn % 2]) quotes.answer(answer);
    while (list.source().isFetching()) QCoreApplication::processEvents();
    QCoreApplication::processEvents();  // paints
  }

  VyrZXGTableViewController list{{kDefaultGroup, kDefaultGroupName}, false, false};
  std::array<std::vector<std::string>, 2> answers;
};

void RefreshRound(benchmark::State& state) {
  FullWatchList screen;
  const bool paints = state.range(0);
  // With 0 nothing is painted, so the two runs differ by the cost of painting.
  screen.list.view()->setUpdatesEnabled(paints);
  const QDateTime written = latestWrite(screen.folders.root());
  size_t turn = 0;
  for (auto _ : state) {
    // Turn 1 comes first, because the constructor has already answered with round 0.
    screen.list.RefreshView();
    screen.answerRound(++turn);
  }
  state.SetItemsProcessed(state.iterations() * 700);
  state.counters["wrote a file"] = latestWrite(screen.folders.root()) != written;
}

void ScrollByOneRow(benchmark::State& state) {
  FullWatchList screen;
  QScrollBar* bar = screen.list.tableView().verticalScrollBar();
  for (auto _ : state) {
    // Goes back to 0 after the last value but one. The modulo needs a maximum above 0, so the rows
    // must not all fit into the view.
    bar->setValue((bar->value() + 1) % bar->maximum());
    QCoreApplication::processEvents();
  }
}

BENCHMARK(RefreshRound)->ArgName("painted")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ScrollByOneRow)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  // The last argument keeps a platform that is already set, so this can also run on a real screen.
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  QApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
