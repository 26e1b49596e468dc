// What painting asks for by name: colours, sizes, images. Wanted: no allocation, and well below a microsecond.
#include <benchmark/benchmark.h>

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>
#include <cstdlib>
#include <new>

#include "foundation/system/directories.h"
#include "settings/user_settings.h"
#include "ui/theme/chart_colours.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/layout_metrics.h"
#include "ui/theme/size_set.h"
#include "ui/theme/skin_images.h"
#include "ui/theme/ui_colours.h"

// Times lookups of colours, sizes and images, and the building and switching of the objects behind
// them. The global `operator new` is replaced by one that counts, and `measure` reports how far
// the count rose during its loop. `main` lays out a temporary folder with links to the resources
// and sets the skins before a benchmark runs. The scheme is shared by the whole process, so a
// benchmark that changes it has to put it back.
static std::size_t allocations = 0;

// The standard `new[]` and the nothrow forms end up here too, so they are counted; direct calls of
// `malloc` are not.
void* operator new(std::size_t size) {
  ++allocations;
  if (void* memory = std::malloc(size)) return memory;
  throw std::bad_alloc();
}
// Memory from the `new` above comes from `malloc`, so both forms of `delete` have to be replaced
// with it and use `free`.
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace {

template <class Look>
void measure(benchmark::State& state, Look look) {
  // One lookup ahead of the count, so that what is loaded or cached on first use isn't charged to
  // the loop.
  benchmark::DoNotOptimize(look());
  const std::size_t before = allocations;
  for (auto _ : state) benchmark::DoNotOptimize(look());
  // The sum over the whole loop, not per lookup: one allocation in each of 1000 turns shows as
  // 1000.
  state.counters["allocations"] = double(allocations - before);
}

void Colour(benchmark::State& state) {
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  measure(state, [&] { return colours.GetColor("TOPBAR", "BackColor"); });
}
void ColourOfDefault(benchmark::State& state) {
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  measure(state, [&] { return colours.GetColor("TOPBAR", "CrossColor"); });
}
void PriceColour(benchmark::State& state) {
  const ColourInfo colours("black");
  measure(state, [&] { return colours.GetUpDownColor("SCGrid_UpDownColor", Direction::fall); });
}
void Size(benchmark::State& state) {
  const VyrSizeSet& sizes = VyrSizeSet::sharedInstance();
  measure(state, [&] { return sizes.GetSize("GGBAR", "Height"); });
}
void Image(benchmark::State& state) {
  measure(state, [] { return VyrUtil::GetVyrSkinImg2("VyrController_Resource", "refbut"); });
}
void ChangeScheme(benchmark::State& state) {
  ColourInfo colours("black");
  EVyrGetData charts("black");
  bool light = false;
  for (auto _ : state) {
    // The scheme flips on each turn, white first, so no turn asks for the one already set.
    light = !light;
    VyrUtil::SetSkinScheme(light);
    colours.changeScheme(light ? QStringLiteral("white") : QStringLiteral("black"));
    charts.changeScheme(light ? QStringLiteral("white") : QStringLiteral("black"));
  }
  // Back to the scheme that `main` chose, for the benchmarks that run after this one.
  VyrUtil::SetSkinScheme(0);
}
void StartOfTheme(benchmark::State& state) {
  for (auto _ : state) {
    // Fresh objects on each turn instead of the shared instances, which would be built only once.
    // Their destruction is timed as well.
    VyrSizeSet sizes;
    PositionInfo metrics;
    ColourInfo colours("black");
    EVyrGetData charts("black");
    benchmark::DoNotOptimize(metrics.GGBAR_Height + charts.m_nstyle);
  }
}

void StartOfSettings(benchmark::State& state) {
  for (auto _ : state) {
    const CustomSetting settings;
    benchmark::DoNotOptimize(settings.m_nscheme);
  }
}

BENCHMARK(Colour);
BENCHMARK(ColourOfDefault);
BENCHMARK(PriceColour);
BENCHMARK(Size);
BENCHMARK(Image);
BENCHMARK(ChangeScheme)->Unit(benchmark::kMillisecond);
BENCHMARK(StartOfTheme)->Unit(benchmark::kMillisecond);
BENCHMARK(StartOfSettings)->Unit(benchmark::kMillisecond);

}  // namespace

// With the shipped tree: bench_ui_theme, started in the checkout.
int main(int count, char** arguments) {
  qputenv("QT_QPA_PLATFORM", "offscreen");
  QApplication application(count, arguments);
  const QTemporaryDir folder;
  const std::string root = folder.path().toStdString();
  // Making a link doesn't create its parent folder, so `data` has to be there first.
  QDir().mkpath(QString::fromStdString(root + "/data"));
  QFile::link(QDir::current().filePath("resources/home"), QString::fromStdString(root + "/data/home"));
  QFile::link(QDir::current().filePath("build/bench/resources/home"), QString::fromStdString(root + "/data/updates"));
  foundation::setAppDirectories(foundation::AppDirectories::below(root));
  VyrUtil::SetSkinCfg({{"black", "", "", 0}, {"white", "", "", 1}});
  VyrUtil::SetSkinScheme(0);
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
}
