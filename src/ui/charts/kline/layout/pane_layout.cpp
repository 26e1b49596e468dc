/*
 * Divides the chart's area among the price pane, lower panes, dates, legends, title, period bar,
 * arrows and scale column. One of three arrangements is chosen by the mode: fixed panes, a
 * vertical stack, or the horizontal form. Each subtracts its fixed rows from the height and shares
 * the rest in units, so that panes keep their proportions at any size. Panes are placed first,
 * because legends, scales and arrows derive their places from them. Rectangles that aren't set
 * stay null, which tells the reader that the part isn't shown.
 */
#include "ui/charts/kline/layout/pane_layout.h"

#include <algorithm>

namespace {

constexpr double kTitleRow = 19, kLegendHeight = 17, kPriceUnits = 8, kLowerUnits = 2;

double spaceBelowPanes(const KlineLayoutOptions& options) { return options.brokerProfile ? 1 : 4.5; }

// Outside, a legend begins 18 points above its pane and so fits the 19-point title row; inside, it
// begins one point below the pane's top. Hidden panes keep null legends.
void putLegendsAbovePanes(KlineLayout& layout, bool inside) {
  for (size_t pane = 0; pane < kPaneCount; ++pane)
    if (const QRectF& rect = layout.panes[pane]; !rect.isNull())
      layout.legends[pane] = {rect.x(), inside ? rect.y() + 1 : rect.y() - kLegendHeight - 1, rect.width(),
                              kLegendHeight};
}

// Needs the price pane in place. Just x and width are filled in, as the height of a scale text
// comes from its pane. Without a column the scale starts exactly at the pane's left edge, and
// besideExtreme() compares the two to detect this.
void putScales(KlineLayout& layout, double columnWidth, bool inside) {
  constexpr double room = 150;
  const QRectF& prices = layout.prices();
  layout.scalesAlignRight = inside;
  if (inside)
    layout.scales = {prices.right() - room - 1, 0, room, 0};
  else if (columnWidth > 0)
    layout.scales = {prices.right() + 3, 0, columnWidth - 4, 0};
  else
    layout.scales = {prices.x(), 0, room, 0};
}

// They stand in the corners under the prices; the dates and the first legend give way.
void putSideArrows(KlineLayout& layout, bool narrow) {
  const QSizeF size = narrow ? QSizeF(8, 30) : QSizeF(12, 31);
  // Without a period bar its bottom is 0, so the price pane decides.
  const double top = std::max(layout.prices().bottom(), layout.periodBar.bottom());
  layout.leftArrow = {QPointF(0, top), size};
  layout.rightArrow = {QPointF(layout.prices().right() + 1 - size.width(), top), size};
  const auto giveWay = [&](QRectF& row) {
    // A null row never intersects, so absent dates and legends stay null. Rows elsewhere keep
    // their full width.
    if (!row.intersects(layout.leftArrow)) return;
    row.setLeft(layout.leftArrow.right() + 10);
    row.setRight(layout.rightArrow.left() - 5);
  };
  giveWay(layout.dates);
  std::ranges::for_each(layout.legends, giveWay);
}

// The price pane over a stack of lower ones.
KlineLayout verticalLayout(const QSizeF& size, const KlineMode& mode, const KlinePaneChoice& choice,
                           const KlineLayoutOptions& options) {
  // Legends inside the panes need no rows of their own.
  const double title = mode.hasTitles && !options.legendsInside ? kTitleRow : 0;
  const double dateRow = options.brokerProfile ? 20 : 15;
  const bool datesAtBottom = options.brokerProfile || options.datesAtBottom;
  const double scaleColumn = mode.scaleAtRight ? 45 : 0;
  const double width = std::max(0.0, size.width() - 2 - scaleColumn - choice.sidePanel);
  // The count is capped at the number of places below the prices.
  const int count = choice.showsPricesAlone() ? 0 : std::min(choice.count, kPaneCount - 1);
  const double periodBar = options.hasMiddleBar && !mode.isTile ? 22 : 0;
  const double room = size.height() - (count + 1) * title - dateRow - periodBar - spaceBelowPanes(options);
  // With two lower panes, titles and no period bar, a height of 508.5 loses 57 for titles, 15 for
  // dates and 4.5 below. The remaining 432 make 12 units of 36: prices get 288, the lower panes 72
  // each. A chart too small for its fixed rows gets units of 0 instead of negative heights.
  const double unit = std::max(0.0, room / (kPriceUnits + kLowerUnits * count));

  KlineLayout layout;
  layout.panes[kPricePane] = {1, title, width, kPriceUnits * unit};
  if (periodBar > 0) layout.periodBar = {0, layout.prices().bottom() + 1, size.width(), periodBar};
  const double belowPrices = layout.prices().bottom() + periodBar;
  // The extra 2 points come out of the space reserved below the panes.
  const double top = belowPrices + (datesAtBottom ? 0 : dateRow) + 2 + title;
  const double step = kLowerUnits * unit + title;
  if (count > 0 && choice.maximised) {
    // The price pane can't arrive here, since showsPricesAlone() has already set the count to 0. A
    // number beyond the shown panes falls back to pane 1.
    const int pane = *choice.maximised >= 1 && *choice.maximised <= count ? *choice.maximised : 1;
    // Spans all lower panes and the title rows between them: two steps of 91 less one title of 19
    // give 163, which ends where the second pane would have ended.
    layout.panes[size_t(pane)] = {1, top, width, count * step - title};
  } else {
    for (int pane = 1; pane <= count; ++pane)
      layout.panes[size_t(pane)] = {1, top + (pane - 1) * step, width, step - title};
  }
  // bottom() is right only once the lower panes are placed. Without any, the dates go directly
  // under the prices.
  layout.dates = {1, datesAtBottom && count > 0 ? layout.bottom() : belowPrices, width, dateRow};
  if (mode.hasTitles) putLegendsAbovePanes(layout, options.legendsInside);
  // Must follow the legends, which the arrows may shorten.
  if (mode.hasSideArrows && options.allowsArrows) putSideArrows(layout, options.brokerProfile);
  putScales(layout, scaleColumn, options.legendsInside);
  return layout;
}

// The price pane and pane 2, under two title rows and over a period bar.
KlineLayout horizontalLayout(const QSizeF& size, const KlineMode& mode, const KlinePaneChoice& choice,
                             const KlineLayoutOptions& options) {
  const double title = mode.hasTitles ? kTitleRow : 0;
  const double dateRow = options.brokerProfile ? 20 : title + 15;
  const double periodBar = mode.tradeAnalysis ? 0 : 33;
  const bool hasBrokersRows = options.brokerProfile && !mode.tradeAnalysis;
  const double top = 10 + (hasBrokersRows ? 3 * title : kLegendHeight + 2 * title);
  // The lower pane's legend needs this gap: with titles the usual 34 points hold 15 of dates and
  // 19 of title.
  const double gap = hasBrokersRows ? title : dateRow;
  const double room = size.height() - top - gap - (hasBrokersRows ? dateRow : 0) - periodBar - spaceBelowPanes(options);
  // 10 units for the prices and 4 for pane 2.
  const double unit = std::max(0.0, room / 14);
  const double width = std::max(0.0, size.width() - 7 - (choice.sidePanel > 0 ? choice.sidePanel : 5));

  KlineLayout layout;
  layout.panes[kPricePane] = {6, top, width, 10 * unit};
  // Pane 1 stays null. The user's count and maximised pane play no part in this arrangement; of
  // the choice it reads the side panel alone.
  layout.panes[2] = {6, layout.prices().bottom() + gap, width, 4 * unit};
  layout.dates = {6, hasBrokersRows ? layout.bottom() : layout.prices().bottom(), width, 15};
  if (periodBar > 0) layout.periodBar = {5, size.height() - periodBar, std::max(0.0, size.width() - 10), periodBar};
  layout.frameOverhang = 3;
  if (mode.hasTitles) putLegendsAbovePanes(layout, false);
  // Reaches down to the first legend, so the legends must be placed before it.
  if (mode.hasTitles) layout.title = {0, 0, size.width(), layout.legends[kPricePane].top()};
  putScales(layout, 0, options.legendsInside && !mode.landscape);
  return layout;
}

// Two or three panes that touch each other; the lower ones hold their own title row.
KlineLayout fixedLayout(const QSizeF& size, const KlineMode& mode) {
  constexpr double title = 13;
  const bool fillsWidth = mode.twoPanes && mode.fillsWidth;
  const double left = fillsWidth ? 0 : 3, scaleColumn = fillsWidth ? 0 : 60;
  const double width = std::max(0.0, size.width() - (fillsWidth ? 2 : scaleColumn + 2 * left + 6));
  const int count = mode.twoPanes ? 1 : 2;
  const bool isBare = mode.twoPanes && !mode.hasTitles;
  const double top = isBare ? 2 : 2 * title, below = mode.hasTitles ? 12 : isBare ? 2 : 0;
  // The titles of the lower panes are taken off here and added back to their heights below. One
  // lower pane makes 14 units in all, two make 18.
  const double unit = std::max(0.0, (size.height() - top - count * title - below) / (10 + 4 * count));

  KlineLayout layout;
  layout.panes[kPricePane] = {left + 1, top, width, 10 * unit};
  // Starts at pane 2 when there is one lower pane, else at pane 1.
  for (int pane = 3 - count; pane <= 2; ++pane) {
    // bottom() moves down with every pane added, which stacks them without gaps.
    layout.panes[size_t(pane)] = {left + 1, layout.bottom(), width, title + 4 * unit};
    if (mode.hasTitles) layout.legends[size_t(pane)] = {layout.panes[size_t(pane)].topLeft(), QSizeF(width, title)};
  }
  if (mode.hasTitles) layout.dates = {left, layout.bottom(), width, below};
  if (mode.hasTitles) layout.title = {left + 1, 0, width, top};
  layout.frameOverhang = 3;
  putScales(layout, scaleColumn, false);
  return layout;
}

}  // namespace

// Null panes have a bottom of 0 and so don't raise the maximum.
double KlineLayout::bottom() const { return std::ranges::max(panes, {}, &QRectF::bottom).bottom(); }

KlineLayout klineLayout(const QSizeF& size, const KlineMode& mode, const KlinePaneChoice& choice,
                        const KlineLayoutOptions& options) {
  // Fixed panes go first, whatever the mode says about vertical.
  KlineLayout layout = mode.hasFixedPanes() ? fixedLayout(size, mode)
                       : mode.vertical      ? verticalLayout(size, mode, choice, options)
                                            : horizontalLayout(size, mode, choice, options);
  layout.size = size;
  return layout;
}
