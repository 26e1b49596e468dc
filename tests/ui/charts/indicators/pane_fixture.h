// The panes of a chart without a chart: the shipped formulas, made-up bars, and a picture to paint on.
#pragma once

#include <gtest/gtest.h>

#include <QDate>
#include <QImage>
#include <QPainter>
#include <random>

#include "formula/engine/storage/formula_store.h"
#include "platform/canvas.h"
#include "settings/default_indicators.h"
#include "support/painted_images.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "ui/charts/indicators/indicator_panes.h"

// Feeds invented prices through the real formula engine and lays out one pane at a fixed place, so
// that a test can compare labels, values or pixels. The bars come from barsClosingAt or
// wanderingBars, panesWith hands them over as days or as minutes, and show sets a formula, lays
// the pane out and returns what was computed. The engine is a reference into core, so a formula
// from addFormula is there for panes made before or after it. Panes have to get their formula
// through show before a legend or a picture is asked of them.
struct PaneFixture : testing::Test, ScreenFixture {
  static constexpr int kDay = formula::period::day;
  static constexpr QRectF kPane{20, 20, 400, 120};

  PaneFixture() { usePaintedImages(folders); }

  CMainCalcInterface& engine = core.GetKRumb();
  const ChartColours& colours = core.GetFxtColorData().colorcfg();

  // Daily bars of one price each, with a volume of 100 lots.
  static std::vector<Analyse_Unit> barsClosingAt(const std::vector<float>& closes) {
    std::vector<Analyse_Unit> bars;
    for (const float close : closes) {
      // Dates run by calendar day, weekends included: the first bar is 20240101 and the sixtieth
      // is 20240229, the quote's date in panesWith.
      const int date = QDate(2024, 1, 1).addDays(std::ssize(bars)).toString("yyyyMMdd").toInt();
      bars.push_back({.date = date, .openp = close, .highp = close, .lowp = close, .closep = close, .volumn = 10000});
    }
    return bars;
  }

  static std::vector<Analyse_Unit> wanderingBars(int count) {
    std::vector<Analyse_Unit> bars = barsClosingAt(std::vector<float>(std::size_t(count)));
    // The fixed seed gives the same bars on each run, and taking a remainder instead of a standard
    // distribution keeps them equal between libraries too.
    std::mt19937 random(7);
    const auto share = [&] { return float(random() % 1000) / 1000; };
    float price = 12;
    for (Analyse_Unit& bar : bars) {
      bar.openp = price * (0.995f + share() * 0.01f);
      // The right side still reads the old close, as the open above did; from here on price is
      // this bar's close, which the high and low must enclose.
      price = bar.closep = price * (0.97f + share() * 0.06f);
      bar.highp = std::max(bar.openp, price) * (1 + share() * 0.01f);
      bar.lowp = std::min(bar.openp, price) * (1 - share() * 0.01f);
      bar.volumn = 1e6f + 4e6f * share();
      bar.amount = bar.volumn * price;
    }
    return bars;
  }

  // A minute keeps just the close and the volume in hundreds, so its open, high and low are lost.
  // Minute numbers run from 571 to 810 and start again after 240 bars.
  static std::vector<Minute_Unit> minutesOf(const std::vector<Analyse_Unit>& bars) {
    std::vector<Minute_Unit> minutes;
    for (const Analyse_Unit& bar : bars)
      minutes.push_back({.minute = std::int16_t(571 + minutes.size() % 240),
                         .now = bar.closep,
                         .average = bar.closep,
                         .nowvol = std::uint32_t(bar.volumn / 100)});
    return minutes;
  }

  // Panes of Shanghai's 600000 with these bars, or with minutes made of them.
  static std::unique_ptr<IndicatorPanes> panesWith(const std::vector<Analyse_Unit>& bars,
                                                   ChartKind chart = ChartKind::kline) {
    auto panes = std::make_unique<IndicatorPanes>(chart);
    panes->setSecurity(1, "600000");
    panes->setQuote({.setcode = 1, .gpcode = "600000", .hqdate = 20240229, .volume = 1000});
    if (chart == ChartKind::kline)
      panes->setBars(bars, kDay, 0);
    else
      panes->setMinutes(minutesOf(bars));
    return panes;
  }

  // One of the user's formulas; a second one of the same name takes its place.
  void addFormula(const QString& name, const QString& source, int drawMode = 2) {
    tag_INDEXINFO record;
    record.acCode = TClibStr::FromUTF8(name.toStdString());
    record.nDrawMode = std::int16_t(drawMode);
    record.lpszDefTxt = TClibStr::FromUTF8(source.toStdString());
    // Without this a second formula of the same name would stand beside the first.
    engine.DeleteFormulaByName(0, record.acCode);
    ASSERT_EQ(engine.AddUserFormula(&record), 1) << source.toStdString();
  }

  // Lays out one pane with this formula over the first bars, and gives what it computed.
  static const IndicatorOutput& show(IndicatorPanes& panes, const QString& formula, int bars, int pane = 2,
                                     ValueRange prices = {9, 14}) {
    panes.formulas().SetInitZb(formula, pane);
    // Four bars over 400 pixels are 100 apart, with the first centre at x 70. At least one bar is
    // assumed, so zero bars do not divide by zero.
    const double pitch = kPane.width() / std::max(bars, 1);
    PaneFrames frames{.axis = {{0, bars}, kPane.left() + pitch / 2, pitch, pitch * 0.7, pitch * 0.35},
                      .prices = prices};
    // The other panes keep an empty rectangle.
    frames.rects[std::size_t(pane)] = kPane;
    panes.layOut(frames);
    return *panes.output(pane);
  }

  static float valueOf(const IndicatorOutput& output, int line, int bar) {
    return zb_Unit(output.lines.at(std::size_t(line)), bar).GetValue();
  }
};
