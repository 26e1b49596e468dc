#include "ui/quotes/stockpage/side_panel_layout.h"

#include <algorithm>
#include <utility>

namespace {

constexpr double kBookWidth = 180, kBookHeight = 210, kDeepBookHeight = 330, kChartHeight = 350,
                 kSmallChartHeight = 213, kCaptionHeight = 24;
constexpr double kStripQuoteWidth = 320;

// The chart takes exactly the remaining room when that is too small for its usual height but still readable, or when
// only a thin strip would be left below it.
double chartHeight(double room) {
  constexpr double sliver = 30;
  return room >= kSmallChartHeight && room < kChartHeight + sliver ? room : kChartHeight;
}

// In a narrow row the chart is dropped first, and then the trades.
SidePanelFrames rowFrames(const QSizeF& visible) {
  constexpr double narrowestChart = 220;
  const double width = visible.width(), height = visible.height();
  SidePanelFrames frames{.content = visible, .book = {0, 0, kBookWidth, height}};
  if (width >= 2 * kBookWidth + kStripQuoteWidth) frames.trades = {kBookWidth, 0, kBookWidth, height};
  const double quoteLeft = kBookWidth + frames.trades.width(), chartLeft = quoteLeft + kStripQuoteWidth;
  if (width >= chartLeft + narrowestChart) frames.chart = {chartLeft, 0, width - chartLeft, height};
  frames.quote = {quoteLeft, 0, std::max(kStripQuoteWidth, width - quoteLeft - frames.chart.width()), height};
  return frames;
}

SidePanelFrames columnFrames(const SidePanelNeeds& needs, double width, double visibleHeight) {
  SidePanelFrames frames;
  double top = 0;
  const auto row = [&](double height) { return QRectF(0, std::exchange(top, top + height), width, height); };
  const auto divider = [&] { frames.dividers.push_back(row(1)); };
  const auto bookAndTrades = [&] {
    frames.trades = row(needs.hasDeepBook ? kDeepBookHeight : kBookHeight);
    frames.book = QRectF(0, frames.trades.top(), kBookWidth, frames.trades.height());
    if (!needs.isIndex) frames.trades.setLeft(kBookWidth);
  };

  frames.quote = row(needs.quoteHeight);
  if (needs.mode == SidePanelMode::smallCharts) {
    divider();
    frames.smallTrend = row(kSmallChartHeight);
    divider();
    frames.chart = row(kSmallChartHeight);
    divider();
  } else if (needs.mode == SidePanelMode::stockPage) {
    divider();
    frames.caption = row(kCaptionHeight);
    divider();
    bookAndTrades();
    divider();
  } else {
    bookAndTrades();
    if (needs.mode == SidePanelMode::withChart) frames.chart = row(chartHeight(visibleHeight - top));
  }
  frames.tabs = row(std::max(needs.tabsHeight, visibleHeight - top));
  frames.content = {width, top};
  return frames;
}

}  // namespace

SidePanelMode sidePanelMode(int number) {
  return number >= 0 && number <= int(SidePanelMode::stockPage) ? SidePanelMode(number) : SidePanelMode::plain;
}

double firstQuoteHeight(SidePanelMode mode) {
  return mode == SidePanelMode::smallCharts || mode == SidePanelMode::stockPage ? 114 : 230;
}

SidePanelFrames sidePanelFrames(const SidePanelNeeds& needs, const QSizeF& visible) {
  return needs.mode == SidePanelMode::strip ? rowFrames(visible)
                                            : columnFrames(needs, visible.width(), visible.height());
}

SidePanelFrames tradeStripFrames(const QSizeF& visible) {
  const double height = visible.height();
  SidePanelFrames frames{.content = visible, .quote = {1, 0, 400, 46}};
  frames.book = {1, frames.quote.bottom() + 1, 220, 205};
  frames.figures = {1, frames.book.bottom() + 1, 220, std::max(0.0, height - frames.book.bottom() - 1)};
  frames.trades =
      QRectF(QPointF(frames.book.right() + 1, frames.book.top() + 1), QPointF(frames.quote.right(), height));
  frames.chart = {frames.quote.right() + 1, 0, std::max(0.0, visible.width() - frames.quote.right() - 1), height};
  frames.dividers = {{0, 0, 1, height},
                     {frames.book.right(), 0, 1, height},
                     {frames.quote.right(), 0, 1, height},
                     {1, frames.quote.bottom(), frames.quote.width(), 1},
                     {1, frames.book.bottom(), frames.book.width(), 1}};
  return frames;
}
