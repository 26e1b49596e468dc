// The indicator picker with 500 formulas of the user. Wanted: from the click to its picture in less than 50 ms.
#include <benchmark/benchmark.h>

#include <QApplication>

#include "formula/engine/storage/formula_store.h"
#include "support/screen_fixture.h"
#include "ui/charts/formulas/indicator_picker.h"

namespace {

// With 1 the picker is made anew each time, as for the first click of a run.
void OpenPicker(benchmark::State& state) {
  ScreenFixture screen;
  for (int number = 0; number < CMainCalcInterface::kMostUserFormulas; ++number) {
    tag_INDEXINFO record;
    record.acCode = TClibStr::FromUTF8("MINE" + std::to_string(number));
    record.acName = TClibStr::FromUTF8("自编的均线");
    record.lpszDefTxt = "X:MA(C,5);";
    if (!screen.core.GetKRumb().AddUserFormula(&record)) return state.SkipWithError("a formula was refused");
  }
  std::unique_ptr<EVyrSelFxtZb> picker;
  for (auto _ : state) {
    if (!picker || state.range(0)) picker = std::make_unique<EVyrSelFxtZb>();
    picker->open({ChartKind::kline, 2}, "MACD", {});
    QCoreApplication::processEvents();
    benchmark::DoNotOptimize(picker->window()->grab());
    VyrWindowController::sharedInstance().CloseWindow();
  }
  state.counters["rows"] = double(picker->list().rows().size());
}

BENCHMARK(OpenPicker)->ArgName("anew")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  QApplication application(argc, argv);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
