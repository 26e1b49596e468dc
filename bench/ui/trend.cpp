// What a new price costs the trend chart at 1920 x 1080, from the answer to the picture; for scale 2 run it with
// QT_SCALE_FACTOR=2. Wanted: one day below 3 ms, and a move of the cross-hair with six legends below 2 ms.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QMouseEvent>
#include <random>

#include "paint_pending.h"
#include "support/test_folders.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/shell/core/core_object.h"

namespace {

// The fixed seed gives the same walk in each run. Minutes start again after 240 of them: index 239
// is minute 809, index 240 is 570 again, so 1200 make five days, while the average runs on across
// them.
std::vector<marketdata::TrendMinute> wanderingMinutes(int count) {
  std::mt19937 random(1);
  std::normal_distribution<float> change(0, 0.02f);
  std::vector<marketdata::TrendMinute> minutes;
  float price = 20, sum = 0;
  for (int index = 0; index < count; ++index) {
    // Evaluated from the right: the price moves first and the sum takes the new one, so the first
    // average equals the first price.
    sum += price += change(random);
    minutes.push_back({.minute = 570 + index % 240,
                       .price = price,
                       .average = sum / float(index + 1),
                       .volume = 100 + int(1e5f * std::abs(change(random)))});
  }
  return minutes;
}

struct Chart : EVyrZstView {
  Chart(int days, int lowerPanes) : EVyrZstView({0, 0, 1920, 1080}, true) {
    // Written before the mode and the security are set. It lies in the shared core, so it outlasts
    // this chart until the next one overwrites it.
    VyrCore::sharedInstance().GetCustomSetting().nftnum_ggzst = lowerPanes;
    setMode({.form = TrendForm::stockPage, .days = days, .onStockPage = true});
    ReInitInfo("600000", "测试股份", 1);
    show();
    QCoreApplication::processEvents();
  }
};

const marketdata::QuoteTrailer kQuote{.date = 20240308, .previousClose = 20, .open = 20, .last = 20};

void OneDay(benchmark::State& state) {
  Chart chart(1, int(state.range(0)));
  marketdata::CallAuctionAnswer auction;
  // Minutes 570 to 769 become the times 33300 to 33897, three apart.
  for (const marketdata::TrendMinute& minute : wanderingMinutes(200))
    auction.points.push_back(
        {33300 + 3 * (minute.minute - 570), minute.price, minute.volume, int(minute.volume) - 1500});
  chart.showJhjj(auction);
  marketdata::TrendDayAnswer day{.minutes = wanderingMinutes(240), .trailer = kQuote};
  float change = 0.01f;
  for (auto _ : state) {
    // The sign flips first: 0.01 down, then up again. Each answer differs from the one before, yet
    // the price doesn't drift over many iterations.
    day.minutes.back().price += change = -change;
    chart.showMinute(day);
    paintPending(chart);
  }
}
BENCHMARK(OneDay)->ArgName("lowerPanes")->Arg(0)->Arg(2)->Arg(5)->Unit(benchmark::kMillisecond);

void FiveDays(benchmark::State& state) {
  Chart chart(5, 2);
  marketdata::TrendDaysAnswer days{.minutesADay = 240, .minutes = wanderingMinutes(1200), .trailer = kQuote};
  days.days.fill({20240308, 20});
  float change = 0.01f;
  for (auto _ : state) {
    // The last minute of the first of the five days.
    days.minutes[239].price += change = -change;
    chart.show5Minute(days);
    paintPending(chart);
  }
}
BENCHMARK(FiveDays)->Unit(benchmark::kMillisecond);

void CrossHairMove(benchmark::State& state) {
  Chart chart(1, 5);
  chart.showMinute({.minutes = wanderingMinutes(240), .trailer = kQuote});
  paintPending(chart);
  chart.stepCursor(-1);
  int step = 0;
  for (auto _ : state) {
    ++step;
    // x stays within 500 to 1893 and y within 50 to 347, inside the chart. The path repeats after
    // 200 steps, and two moves in a row differ.
    const QPointF at(500 + step * 7 % 1400, 50 + step * 3 % 300);
    QMouseEvent move(QEvent::MouseMove, at, at, Qt::NoButton, {}, {});
    QCoreApplication::sendEvent(&chart, &move);
    paintPending(chart);
  }
}
BENCHMARK(CrossHairMove)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  // Qt chooses its platform while the application is built, so this has to come before.
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  const TestFolders folders;
  VyrCore core;
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
