// Where the panes of a K-line chart lie. On the stock page:
//
//   legend 0                          adjustment      19 points
//   +--------------------------------+ 12.80
//   | prices                         |                8 units
//   +--------------------------------+ 10.10
//   first date              last date                 15 points, and 2
//   legend 1
//   +--------------------------------+
//   | pane 1                         |                2 units; as many as the user wants
//   +--------------------------------+
#pragma once

#include <QRectF>
#include <array>
#include <optional>

#include "ui/charts/indicators/pane_formula.h"
#include "ui/charts/kline/chart_mode.h"

// Which panes the user wants.
struct KlinePaneChoice {
  int count = 1;                   // below the prices, 0 to 5
  bool hidden = false;             // the owner or the user has taken them all away
  std::optional<int> maximised{};  // the price pane fills the chart, any other one the room of the lower panes
  std::array<bool, kPaneCount> switchedOff{};  // such a pane keeps its place, and shows no formula
  double sidePanel = 0;                        // width kept free at the right, for chips

  bool showsPricesAlone() const { return hidden || count < 1 || maximised == kPricePane; }
};

struct KlineLayoutOptions {
  bool brokerProfile = false;  // see CustomSetting::bvobeflag
  bool legendsInside = false;  // legends and scales lie in the panes
  bool datesAtBottom = false;
  bool allowsArrows = true;   // see KlineMode::hasSideArrows
  bool hasMiddleBar = false;  // of periods, under the prices
};

struct KlineLayout {
  QSizeF size{};
  std::array<QRectF, kPaneCount> panes{};         // null for those that aren't shown
  std::array<QRectF, kPaneCount> legends{};       // as wide as their panes; null without titles
  QRectF dates{};                                 // null when there are none
  QRectF title{};                                 // likewise; two rows of figures above the panes
  QRectF periodBar{}, leftArrow{}, rightArrow{};  // likewise
  QRectF scales{};                                // left edge and width of the column of scale texts
  bool scalesAlignRight = false;
  double frameOverhang = 0;  // frames begin that much left of their panes

  const QRectF& prices() const { return panes[kPricePane]; }
  double bottom() const;  // of the lowest pane
};

KlineLayout klineLayout(const QSizeF& size, const KlineMode& mode, const KlinePaneChoice& choice,
                        const KlineLayoutOptions& options = {});
