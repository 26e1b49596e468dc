// What a turn of quotes costs in a panel of 600 labels, and a change of the scheme with 2 000 widgets on screen.
#include <benchmark/benchmark.h>

#include <QApplication>

#include "paint_pending.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/field_label.h"
#include "ui/widgets/number_texts.h"
#include "ui/widgets/scheme_palette.h"

namespace {

struct Panel : View {
  explicit Panel(int count) {
    setFrame({0, 0, 1800, 1000});
    setBackground(Qt::black);
    for (int i = 0; i < count; ++i) {
      // Twenty-five labels to a row: number 27 is in column 2 of row 1, at x 140 and y 20.
      auto* label = new NSLabelEx({i % 25 * 70.0, i / 25 * 20.0, 68, 18});
      label->setTextColor(Qt::red);
      label->setText(priceText(10 + i * 0.01, 2));
      addSubview(label);
      labels.push_back(label);
    }
    show();
    // Keeps the events of showing the panel out of the timing.
    for (int i = 0; i < 50; ++i) QCoreApplication::processEvents();
  }
  std::vector<NSLabelEx*> labels;
};

void PaintChangedLabels(benchmark::State& state) {
  Panel panel(600);
  double price = 10;
  for (auto _ : state) {
    price += 0.01;
    // Fifty of the 600 labels get a new price. The others are given the text they already have, so
    // setting an unchanged text counts as well.
    for (size_t i = 0; i < 600; ++i)
      panel.labels[i]->setText(i % 12 == 0 ? priceText(price + double(i), 2) : panel.labels[i]->text());
    paintPending(panel);
  }
}
BENCHMARK(PaintChangedLabels)->Unit(benchmark::kMillisecond);

void ChangeScheme(benchmark::State& state) {
  Panel panel(1900);
  // With the 1900 labels these make 2000 widgets.
  for (int i = 0; i < 50; ++i) {
    panel.addSubview(new NSLabel({i * 30.0, 900, 28, 20}));
    panel.addSubview(new CustonTextField({i * 30.0, 950, 28, 20}));
  }
  int scheme = 0;
  for (auto _ : state) {
    // The first iteration goes to 1, as the labels start in the red of scheme 0; so it changes
    // them, too.
    scheme = 1 - scheme;
    VyrUtil::SetSkinScheme(scheme);
    applySchemePalette();
    for (NSLabelEx* label : panel.labels) label->setTextColor(scheme ? Qt::blue : Qt::red);
    paintPending(panel);
  }
}
BENCHMARK(ChangeScheme)->Unit(benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(argc, argv);
  // The numbers 0 and 1 are those that ChangeScheme switches between. Skins, colours and palette
  // are set up before a benchmark makes its widgets.
  VyrUtil::SetSkinCfg({{"black", "", "black", 0}, {"white", "", "white", 1}});
  VyrColorSet::sharedInstance().initialize();
  applySchemePalette();
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
