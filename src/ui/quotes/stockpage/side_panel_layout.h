// Where the parts of the side panel stand: a pure function of its mode, its size and what the parts ask for.
#pragma once

#include <QRectF>
#include <vector>

// The numbers are those of run tags in the frame configuration.
enum class SidePanelMode {
  withChart = 0,    // quote; order book and trades; a chart; tabs
  plain = 1,        // the same without the chart
  strip = 2,        // order book, trades, quote and chart in a row, for the trading screens
  smallCharts = 3,  // the head of the quote; a trend and a K-line chart; tabs
  stockPage = 4,    // the head of the quote; a caption; order book and trades; tabs
};
// Numbers without a meaning give the plain mode.
SidePanelMode sidePanelMode(int number);

struct SidePanelNeeds {
  SidePanelMode mode = SidePanelMode::withChart;
  double quoteHeight = 0;
  double tabsHeight = 0;  // at least; they take what is left of a higher panel
  bool isIndex = false;   // it has no order book: the trades take its place
  bool hasDeepBook = false;
};

// A part that the mode lacks has an empty frame.
struct SidePanelFrames {
  QSizeF content{};  // what scrolls
  QRectF quote{}, caption{}, book{}, trades{}, chart{}, smallTrend{}, tabs{};
  QRectF figures{};  // of the trade strip
  std::vector<QRectF> dividers{};
};

// The height of the quote until it asks for another.
double firstQuoteHeight(SidePanelMode mode);
// A column that scrolls is as wide as one that doesn't: the scroller lies over its margin.
SidePanelFrames sidePanelFrames(const SidePanelNeeds& needs, const QSizeF& visible);

// The flat form beside the order tickets: a line with the quote over book, figures and trades, and then the chart.
SidePanelFrames tradeStripFrames(const QSizeF& visible);
