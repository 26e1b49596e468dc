// The bars on screen. Zooming, dragging, keys and new pages only move this window over the series; pitch, ranges,
// texts and curves follow from it. `held` is the number of bars in the series.
#pragma once

#include <optional>

#include "ui/charts/kline/model/bar_series.h"

constexpr int kFewestVisibleBars = 15;  // zooming in ends here
constexpr int kUsualVisibleBars = 80;

struct VisibleWindow {
  int first = 0;
  int count = 0;                   // `wanted`, or all bars while there are fewer
  int wanted = kUsualVisibleBars;  // the zoom
  int cursor = 0;                  // the bar whose values the legends show
  double offset = 0;               // points by which a drag has moved the bars to the right, less than one bar

  int end() const { return first + count; }
  int last() const { return first + count - 1; }

  // Brings the window inside the series and the cursor inside the window.
  void fit(int held);
  // These put the cursor on the last bar of the window.
  void scrollTo(int firstBar, int held);
  void zoomTo(int bars, int held);  // the last bar stays, as far as there are older ones

  // Fewer than five screens lie to the left.
  bool nearsOldest() const { return first < 5 * count; }

  bool operator==(const VisibleWindow&) const = default;
};

// How far bars stand from each other in a pane, in points.
struct BarPitch {
  float step = 1;  // never 0
  float body = 0;  // width of a candle; almost 0 when many bars show
};

BarPitch barPitch(double paneWidth, int bars);
// Half the width of a body, raised to the next half point.
float Get5Rate(float value);

// The place in the window, from 0, of the bar at `x` points from the pane's left edge. It may lie beyond the window.
int slotAt(double x, BarPitch pitch);

enum class ZoomWay { in, out };  // to fewer bars, to more

// One step of zooming. It changes the count by `span` bars, or with a `factor` to so many times as much.
struct ZoomStep {
  ZoomWay way = ZoomWay::out;
  int span = 1;
  std::optional<float> factor{};
};
constexpr ZoomStep kZoomOutButton{.way = ZoomWay::out, .factor = 1.97f};
constexpr ZoomStep kZoomInButton{.way = ZoomWay::in, .factor = 0.5f};

// The count after that step; nothing when the window is at its limit or empty. `most` is -1 for no limit.
std::optional<int> zoomedCount(const VisibleWindow& window, const ZoomStep& step, int most);

// Finds the user's place again after the series has changed, by the dates of its bars.
class BarBookmark {
 public:
  // `holdsCursor`: the cross-hair stands on the cursor's bar.
  BarBookmark(const VisibleWindow& window, const BarSeries& series, bool holdsCursor);
  // A window that ended at the newest bar does so again, unless that would scroll the cross-hair's bar out of view.
  void restore(VisibleWindow& window, const BarSeries& series) const;

 private:
  std::optional<BarMoment> m_first, m_cursor;  // nothing for those that follow the newest bar
};
