// The six indicator panes of a chart: pane 0 lies over the prices, panes 1 to 5 below them. This is all that a chart
// needs to know of indicators.
//
//   panes.setSecurity(market, code);                        // when it changes
//   panes.setQuote(quote);                                  // with each answer
//   panes.setBars(bars, period, adjustment);                // or setMinutes
//
//   const ValueRange prices = panes.layOut(frames);         // in prepare(): computes what is stale
//   m_legend = panes.legend(2, cursor, {.row = row}, colours);
//
//   panes.paintBackground(canvas, 0, colours);              // in draw(): the price pane before its prices
//   panes.paint(canvas, pane, colours);                     // every pane, 0 after the prices
//   paintLabels(canvas, m_legend);
#pragma once

#include <QRectF>
#include <QString>
#include <array>
#include <memory>
#include <optional>
#include <span>

#include "ui/charts/indicators/indicator_runner.h"
#include "ui/charts/indicators/pane_formula.h"
#include "ui/charts/indicators/pane_grid.h"
#include "ui/charts/indicators/pane_legend.h"

class Canvas;
struct PaneLook;

// What a chart shows at the moment.
struct PaneFrames {
  std::array<QRectF, kPaneCount> rects{};  // a pane without height is neither computed nor painted
  BarAxis axis{};
  ValueRange prices{};                 // of the bars on screen, with the chart's margins
  std::optional<float> middlePrice{};  // the previous close in the trend chart of one day
};

class IndicatorPanes {
 public:
  // Works with the formulas, the user's choices and the settings of the application's core.
  explicit IndicatorPanes(ChartKind chart);

  // --- data; handing over the same again costs a comparison and no computation ---

  // Drops bars, quotes and lines. A security of another breed gets the formulas that the user chose for that breed.
  void setSecurity(int market, const QString& code);
  // The quote that came with the bars or minutes. Call it before `setBars` or `setMinutes`.
  void setQuote(const EVyrSinHqInfo& quote);
  // The full quote of "MSG_BASEHQ", with share capital and order book. That of another security is ignored.
  void setBaseQuote(const EVyrSinHqInfo& quote);
  // All bars that the chart holds. `period` is the period's code (4 is a day), `adjustment` 0, 1 or 2.
  void setBars(std::span<const Analyse_Unit> bars, int period, int adjustment);
  // `dates` are those of the days, oldest first, each `minutesPerDay` long; without any the quote's date counts.
  void setMinutes(std::span<const Minute_Unit> minutes, std::span<const int> dates = {}, int minutesPerDay = 0);

  const ChartSecurity& security() const { return m_runner.facts().security(); }

  // Which formula each pane shows; a change counts from the next `layOut` on.
  PaneFormulas& formulas() { return m_formulas; }

  bool isLandscape = false;  // the chart's form, which has colours of its own
  bool writesRanges = true;  // into the lower panes of a trend chart
  bool isTrendOfStockPage = false;
  float closeBefore = 0;  // of a trend chart: the close before its first minute

  // --- prepare ---

  // Runs the formulas that are stale and finds the scales. Gives the range of the price pane, which its formula may
  // widen or replace.
  ValueRange layOut(const PaneFrames& frames);

  // As of the last `layOut`. Null for a pane that is hidden or has no formula.
  const IndicatorOutput* output(int pane) const;
  const PaneGrid& grid(int pane) const;
  // Whether the price pane's formula stands in place of candles or price line.
  bool replacesPrices() const;

  // Title and values at a bar; at the last one for -1. Cheap enough for every move of the pointer.
  ChartLabels legend(int pane, int bar, const LegendPlace& place, const ChartColours& colours) const;

  // --- draw ---

  // What the formula fills its pane with. `paint` does this too, but not in the price pane.
  void paintBackground(Canvas& canvas, int pane, const ChartColours& colours) const;
  // Lines, volume bars and figures; in the trend chart also the largest and smallest value of the pane.
  void paint(Canvas& canvas, int pane, const ChartColours& colours) const;

 private:
  struct Pane {
    std::shared_ptr<const IndicatorOutput> output;
    PaneGrid grid;
  };

  std::shared_ptr<const IndicatorOutput> compute(int pane);
  PaneLook lookIn(const ChartColours& colours) const;

  ChartKind m_chart;
  PaneFormulas m_formulas;
  IndicatorRunner m_runner;
  std::array<Pane, kPaneCount> m_panes;
};
