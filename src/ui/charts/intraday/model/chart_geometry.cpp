/*
 * Lays out a trend chart: from its state and size it derives the rectangles of panes, time row,
 * tabs, caption and side panel, and converts between minutes and x. trendGeometryOf first settles
 * the width, then takes the fixed heights of the form from spacingOf and shares the rest among the
 * rows. The conversions use the left edge, auction width and minute step stored there, so a result
 * is valid only for the state and size it was made from.
 */
#include "ui/charts/intraday/model/chart_geometry.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kSideMargin = 5, kNarrowGap = 5, kTimeRowHeight = 13, kTabRowHeight = 33;
constexpr double kLegendHeight = TrendGeometry::kLegendHeight;
constexpr int kPriceRows = 4;

// What a form leaves free around its rows.
struct FormSpacing {
  double top = 0;  // of the price pane
  double gap = 0;  // below it
  double tabs = 0;
  double spare = 0;  // height not available to the rows, besides tabs, time row and the legends between lower panes
  double caption = 0;
};

// 0 is the price pane and higher numbers are lower panes. Hidden lower panes count as a maximised
// price pane, and a number beyond the present panes is ignored.
std::optional<int> maximisedPaneOf(const TrendState& state) {
  if (state.hidesLowerPanes()) return 0;
  const std::optional<int> pane = state.mode.maximisedPane;
  const bool exists =
      pane && state.mode.form == TrendForm::stockPage && *pane >= 0 && *pane <= state.options.lowerPanes;
  return exists ? pane : std::nullopt;
}

FormSpacing spacingOf(const TrendState& state) {
  const TrendOptions& options = state.options;
  // With the price pane alone no legend follows below it, so a narrow gap will do.
  const auto gapOf = [&](double usual) { return maximisedPaneOf(state) == 0 ? kNarrowGap : usual; };
  // The larger gap has room for the time row, which timeRowTop puts right under the price pane
  // when the times aren't at the bottom.
  const double tallGap = gapOf(options.brokerEdition || options.timesAtBottom ? kLegendHeight : 31);
  const double tabs = state.mode.hasDayTabs() ? kTabRowHeight : 0;
  switch (state.mode.form) {
    case TrendForm::small: {
      const double caption = state.mode.hasSmallCaption ? 35 : 0;
      const double gap = state.mode.isCompact ? 10 : kNarrowGap;
      return {.top = caption + kNarrowGap, .gap = gap, .spare = caption + kNarrowGap + gap, .caption = caption};
    }
    case TrendForm::trendPage: return {.top = kNarrowGap, .gap = kNarrowGap, .tabs = tabs, .spare = 14.5};
    case TrendForm::stockPage: {
      const double top =
          (options.brokerEdition && !state.offersAuction() && !options.offersOverlay ? 0 : 14) + kNarrowGap;
      return {.top = top, .gap = tallGap, .spare = top + tallGap};
    }
    case TrendForm::pastDay: {
      const double caption = options.hasPastDayCaption ? 30 : 0;
      return {.top = caption + kNarrowGap, .gap = tallGap, .spare = caption + tallGap, .caption = caption};
    }
    case TrendForm::landscape: {
      const double caption = (options.brokerEdition ? 47 : 35) + (options.isLightSkin ? 5 : 0);
      const bool needsSwitchRow = state.offersAuction() || options.offersOverlay || !options.brokerEdition;
      const double top = needsSwitchRow ? 67 : caption + kNarrowGap, gap = gapOf(kLegendHeight);
      return {.top = top, .gap = gap, .tabs = tabs, .spare = top + gap, .caption = caption};
    }
    case TrendForm::classic: {
      const double strip = state.mode.hasKlineButton ? 20 : 16;
      return {.top = strip, .gap = strip, .spare = 2 * strip, .caption = strip};
    }
  }
  return {};
}

double timeRowHeight(const TrendState& state) {
  if (state.mode.hidesTimes) return 2;
  if (state.mode.showsMovesOnly) return state.options.moveHeights.times;
  return state.mode.isCompact ? 18 : kTimeRowHeight;
}

double timeRowTop(const TrendState& state, const TrendGeometry& geometry, double height) {
  // Upright forms have the times either under the price pane or at the foot of the view; the
  // others have them under the first lower pane. Adding 0.5 before trunc rounds to whole pixels.
  const bool isUpright = state.mode.form == TrendForm::stockPage || state.mode.showsPastDay();
  if (state.hidesLowerPanes() || (isUpright && !state.options.timesAtBottom))
    return std::trunc(geometry.pricePane().bottom() + 0.5);
  return isUpright ? height - timeRowHeight(state) : std::trunc(geometry.panes[1].bottom() + 0.5);
}

}  // namespace

QRectF TrendGeometry::volumePane() const {
  // Panes that aren't shown stay empty, so with a lower pane maximised this finds that one.
  const auto pane = std::find_if(panes.begin() + 1, panes.end(), [](const QRectF& rect) { return !rect.isEmpty(); });
  return pane == panes.end() ? QRectF() : *pane;
}

double TrendGeometry::xOfMinute(int index) const {
  // The first minute stands one pixel inside the edge, and nothing passes the right one. With left
  // 5, no auction and a step of 2, minute 0 is at 6 and minute 10 at 25.
  return std::min(right, left + auctionWidth + std::max(1.0, index * minuteStep));
}

int TrendGeometry::minuteAt(double x) const {
  const double index = (x - left - auctionWidth) / minuteStep;
  // Rounds to the nearest minute, and the cap keeps the conversion to int in range. The result may
  // lie beyond the last minute held, so callers must check it.
  return index > 0 ? int(std::min(index + 0.5, 1e6)) : 0;
}

double TrendGeometry::xOfAuctionSecond(int secondOfDay) const {
  // The auction runs from 9:15 for 600 seconds, and times outside are clamped. 9:20:00 lands at
  // 301/600 of the width, and the last second exactly at its end.
  constexpr int first = 9 * 3600 + 15 * 60, length = 600;
  return left + (std::clamp(secondOfDay, first, first + length - 1) - first + 1) * auctionWidth / length;
}

int minutesAcross(const TrendState& state) {
  if (state.mode.showsSeveralDays()) return state.series.minutesADay * state.mode.days;
  const int minutes = state.security.hours.minutes();
  // Without trading hours the minutes held fill the width; at least 1, because the result divides
  // the width.
  if (minutes == 0) return std::max(int(state.series.minutes.size()), 1);
  return minutes + (state.tradesLonger() ? 30 : 0);
}

TrendGeometry trendGeometryOf(const TrendState& state, const QSizeF& viewSize, double scaleWidth) {
  const double width = std::trunc(viewSize.width()), height = std::trunc(viewSize.height());
  const TrendMode& mode = state.mode;
  const bool isClassic = mode.form == TrendForm::classic;
  const bool showsPanel = state.hasSidePanel && !isClassic && mode.form != TrendForm::small &&
                          !mode.showsSeveralDays() && !mode.showsPastDay();
  const double margin = isClassic ? scaleWidth : showsPanel ? width * state.options.sidePanelShare : kSideMargin;
  // The right edge stays at least one pixel from the left one, however narrow the view.
  TrendGeometry geometry{.left = isClassic ? 3 : kSideMargin, .right = std::max(width - margin, kSideMargin + 1)};
  // The auction is cut from the left of the chart's width before the minute step is worked out, so
  // the minutes share what remains.
  if (state.showsAuction()) geometry.auctionWidth = (geometry.right - geometry.left) / state.options.auctionShare;
  const double x = geometry.left + geometry.auctionWidth, paneWidth = geometry.right - x;
  geometry.minuteStep = paneWidth / minutesAcross(state);

  FormSpacing spacing = spacingOf(state);
  const MoveChartHeights& fixed = state.options.moveHeights;
  if (mode.showsMovesOnly && !mode.showsIndicators()) {  // legends keep their rows
    spacing.top = spacing.caption + fixed.above;
    spacing.gap = fixed.gap;
  }
  const std::optional<int> maximised = maximisedPaneOf(state);
  const int lowerPanes = maximised == 0 ? 0 : state.options.lowerPanes;
  // Legends are counted between lower panes only; the one above the first has its place in the
  // gap.
  const double legends = kLegendHeight * std::max(lowerPanes - 1, 0);
  const double rows = std::max(height - spacing.spare - spacing.tabs - timeRowHeight(state) - legends, 0.0);
  // The price pane takes four rows and a lower pane one: 360 with two lower panes gives rows of
  // 60, so 240 for the prices. With the price pane maximised it gets them all.
  const double row = geometry.rowHeight = mode.showsMovesOnly ? fixed.lowerPane : rows / (kPriceRows + lowerPanes);

  geometry.panes[0] = {x, spacing.top, paneWidth, mode.showsMovesOnly ? fixed.prices : kPriceRows * row};
  const double lowerTop = geometry.pricePane().bottom() + spacing.gap;
  for (int pane = 1; pane <= lowerPanes; ++pane) {
    QRectF& rect = geometry.panes[std::size_t(pane)];
    if (!maximised) rect = {x, lowerTop + (pane - 1) * (row + kLegendHeight), paneWidth, row};
    // A maximised lower pane takes the room of all lower panes and the legends between them, the
    // others stay empty, and the price pane keeps its four rows.
    if (maximised == pane) rect = {x, lowerTop, paneWidth, lowerPanes * row + legends};
  }
  // The panes must be placed before this, since timeRowTop reads their lower edges.
  geometry.timeRow = {x, timeRowTop(state, geometry, height), paneWidth, timeRowHeight(state)};
  if (spacing.tabs > 0)
    geometry.tabRow = {kSideMargin, height - spacing.tabs, std::max(width - 2 * kSideMargin, 1.0), spacing.tabs};
  geometry.caption = {0, 0, width, spacing.caption};
  if (showsPanel)
    geometry.sidePanel = {QPointF(geometry.right + kSideMargin, spacing.caption),
                          QPointF(width, height - spacing.tabs - 10)};
  return geometry;
}
