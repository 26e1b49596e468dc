// A list of 5,000 orders with 16 columns. Wanted: from the answer to the painted table below 100 ms, a sort below
// 20 ms, the export below 200 ms.
#include <benchmark/benchmark.h>

#include <QApplication>

#include "paint_pending.h"
#include "support/screen_fixture.h"
#include "support/trade_tables.h"
#include "ui/trading/cancel/cancel_grid.h"
#include "ui/trading/grid/grid_export.h"

namespace {

// Measures showing, sorting and exporting a grid of 5,000 made-up orders. The fixture writes the
// rows as text once, and `parsed` turns them into a table anew on each call. The constructor gives
// the grid its size and a first answer and lets it settle, so the benchmarks start from a table
// that is already on the screen. Each of them builds its own fixture outside the timed loop.
struct ManyOrders : ScreenFixture {
  ManyOrders() {
    for (int n = 0; n < 5000; ++n)
      texts << QString("%1|示范股份%2|09:%3:00|买入|%4|%5|%6|0|0.00|%7|已报|A123456789|限价|沪A|20260105|0")
                   .arg(600000 + n * 7 % 900)
                   .arg(n % 90)
                   .arg(30 + n % 30)
                   .arg(n * 7919 % 10000 / 100.0, 0, 'f', 2)
                   .arg(n % 50 * 100)
                   .arg(90000000 + n)
                   .arg(n * 104729LL % 99999999 / 100.0, 0, 'f', 2);
    grid.setFrame({0, 0, 1366, 700});
    grid.viewDidAppear();
    grid.showAnswer(parsed());
    showAndSettle(grid);
  }
  // The 16 field numbers stand in the order of the 16 parts of each row: 141 is the name and 154
  // the amount that `SortFiveThousandRows` uses. A part added to the text needs its number at the
  // same place here.
  ParseRecv parsed() const { return tableOf("140 141 143 131 145 144 146 152 153 154 163 123 194 101 142 130", texts); }

  QStringList texts;
  ETradeWTCancelView grid{{}};
};

// With the parsing of the answer's text.
void ShowFiveThousandRows(benchmark::State& state) {
  ManyOrders orders;
  for (auto _ : state) {
    orders.grid.showAnswer(orders.parsed());
    paintPending(orders.grid);
  }
  // Checked once after the loop, so that a fast time for a table with lost rows isn't reported as
  // a result.
  if (orders.grid.showDataArray().size() != 5000) state.SkipWithError("rows are missing");
}

// Amounts and names in turn, so that no turn is the unsorted one.
void SortFiveThousandRows(benchmark::State& state) {
  ManyOrders orders;
  const TradeColumns columns = orders.grid.columns();
  int field = 141;
  for (auto _ : state) {
    // It starts at 141, so the first turn sorts by 154. Names repeat after 90 rows, and amounts
    // rise up to row 954 and start low again at 955, so neither column comes in sorted order.
    field = field == 141 ? 154 : 141;
    // `sortBy` gets the place of the column in the grid, not its field number.
    orders.grid.sortBy(int(std::ranges::find(columns, field, &TradeColumn::ncolid) - columns.begin()));
    paintPending(orders.grid);
  }
}

void ExportFiveThousandRows(benchmark::State& state) {
  ManyOrders orders;
  const std::vector<int> widths(orders.grid.columns().size(), 80);
  // Built before the loop, so a turn covers only the writing, to the same file each time.
  const ExportedGrid sheet{"委托", {}, orders.grid.columns(), widths, orders.grid.showDataArray()};
  for (auto _ : state)
    if (!exportGrid(sheet, QString::fromStdString(orders.folders.root()) + "/orders.xls").endsWith("成功!"))
      state.SkipWithError("not written");
}

BENCHMARK(ShowFiveThousandRows)->Unit(benchmark::kMillisecond);
BENCHMARK(SortFiveThousandRows)->Unit(benchmark::kMillisecond);
BENCHMARK(ExportFiveThousandRows)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace

int main(int argc, char** argv) {
  // The 0 keeps a value that is already set, so a run can choose another platform from outside.
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  QApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
