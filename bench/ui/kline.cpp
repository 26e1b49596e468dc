// What a frame of the K-line chart costs at 1920 x 1080; for scale 2 run it with QT_SCALE_FACTOR=2.
// Wanted: 10,000 candles with volume and six lines below 5 ms (scale 2: 8 ms), 240 bars below 3 ms however many are
// held, a new price with six panes over 5,000 bars below 8 ms; with 10,000 bars and six panes a step of panning or
// zooming below 16 ms, and a move of the cross-hair below 2 ms; chips over 5,000 bars below 5 ms.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QDate>
#include <QMouseEvent>
#include <random>

#include "paint_pending.h"
#include "support/test_folders.h"
#include "ui/charts/kline/chips/chip_panel.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/shell/core/core_object.h"

namespace {

std::vector<Analyse_Unit> randomWalk(int count) {
  std::mt19937 random(1);
  std::normal_distribution<float> change(0, 0.01f);
  std::vector<Analyse_Unit> bars;
  float close = 20;
  for (QDate day(1700, 1, 1); std::ssize(bars) < count; day = day.addDays(1)) {
    const float open = close;
    close *= 1 + change(random);
    bars.push_back({.date = day.year() * 10000 + day.month() * 100 + day.day(),
                    .openp = open,
                    .highp = std::max(open, close) * (1 + std::abs(change(random))),
                    .lowp = std::min(open, close) * (1 - std::abs(change(random))),
                    .closep = close,
                    .volumn = 1e6f + 1e8f * std::abs(change(random))});
  }
  return bars;
}

// The averages over the prices, and the volume with its two.
struct Chart : EVyrFxtView {
  Chart(int held, int visible, int lowerPanes) : EVyrFxtView({0, 0, 1920, 1080}, true), bars(randomWalk(held)) {
    setMode(withForm(state().mode, KlineForm::stockPage));
    setPanes({.count = lowerPanes});
    ReInitInfo("600000", 1);
    showAnalyse(bars, quote);
    setVisibleCount(visible);
    show();
    QCoreApplication::processEvents();
  }

  void pointer(QEvent::Type type, double x, double y, Qt::MouseButtons held) {
    QMouseEvent event(type, {x, y}, mapToGlobal(QPointF(x, y)),
                      type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, held, {});
    QCoreApplication::sendEvent(this, &event);
    paintPending(*this);
  }

  std::vector<Analyse_Unit> bars;
  EVyrSinHqInfo quote{.setcode = 1, .gpcode = "600000", .dataPreMac = 2};
};

// A drag, bar by bar.
void Frame(benchmark::State& state) {
  Chart chart(int(state.range(1)), int(state.range(0)), 1);
  const int newest = chart.state().window.first;
  int step = 0;
  for (auto _ : state) {
    chart.scrollTo(newest - ++step % 500);
    paintPending(chart);
  }
}
BENCHMARK(Frame)
    ->ArgNames({"visible", "held"})
    ->Args({80, 2'400})
    ->Args({240, 2'400})
    ->Args({240, 24'000})
    ->Args({800, 24'000})
    ->Args({1'700, 24'000})
    ->Args({10'000, 24'000})
    ->Unit(benchmark::kMillisecond);

void NewPrice(benchmark::State& state) {
  Chart chart(5'000, 80, 5);
  float change = 0.01f;
  for (auto _ : state) {
    chart.bars.back().closep += change = -change;
    chart.quote.volume += 100;
    chart.showAnalyse(std::span(chart.bars).last(700), chart.quote);
    paintPending(chart);
  }
}
BENCHMARK(NewPrice)->Unit(benchmark::kMillisecond);

// The pointer goes to and fro: sideways it pans, up and down it zooms.
void Drag(benchmark::State& state, QPointF stride) {
  Chart chart(24'000, 10'000, 5);
  chart.pointer(QEvent::MouseButtonPress, 500, 100, Qt::LeftButton);
  int step = 0;
  for (auto _ : state) {
    const QPointF point = QPointF(500, 100) + stride * (1 + std::abs(++step % 40 - 20));
    chart.pointer(QEvent::MouseMove, point.x(), point.y(), Qt::LeftButton);
  }
}
BENCHMARK_CAPTURE(Drag, pan, QPointF(10, 0))->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Drag, zoom, QPointF(0, 10))->Unit(benchmark::kMillisecond);

void CrossHair(benchmark::State& state) {
  Chart chart(24'000, 10'000, 5);
  chart.showFxtCross();
  int step = 0;
  for (auto _ : state) {
    ++step;
    chart.pointer(QEvent::MouseMove, step * 7 % 1800, 30 + step * 3 % 300, Qt::NoButton);
  }
}
BENCHMARK(CrossHair)->Unit(benchmark::kMillisecond);

// So little is traded that every bar still counts. With 3 decimals each one has its most levels.
void Chips(benchmark::State& state) {
  const std::vector<Analyse_Unit> bars = randomWalk(5000);
  const ChipOptions options{.decimals = int(state.range(0)), .capital = 1e6};
  for (auto _ : state) benchmark::DoNotOptimize(CalcChip(bars, options));
}
BENCHMARK(Chips)->Arg(2)->Arg(3)->Unit(benchmark::kMillisecond);

// From the move of the cross-hair to the picture of that bar's chips.
void ChipPanel(benchmark::State& state) {
  Chart chart(6000, 240, 2);
  chart.OnChipClick();
  paintPending(chart);
  chart.chipPanel()->setChipType(ChipType(state.range(0)));
  chart.showFxtCross();
  int step = 0;
  for (auto _ : state) {
    chart.pointer(QEvent::MouseMove, ++step * 7 % 1200, 300, Qt::NoButton);
    while (chart.chipPanel()->isBusy()) QCoreApplication::processEvents();
    paintPending(chart);
  }
}
BENCHMARK(ChipPanel)->Arg(int(ChipType::whole))->Arg(int(ChipType::older))->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  const TestFolders folders;
  VyrCore core;
  core.GetCustomSetting().nfxt_autorefreshtime = -1;
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
