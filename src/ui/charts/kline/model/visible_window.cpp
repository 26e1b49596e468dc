/*
 * Keeps a window of bars inside a series while it is scrolled, zoomed or restored, and works out
 * how wide its bars are. Changes of position end in fit(), which repairs count, first bar and
 * cursor in that order, as each limit uses the one before.
 */
#include "ui/charts/kline/model/visible_window.h"

#include <algorithm>

void VisibleWindow::fit(int held) {
  if (wanted < 1) wanted = kFewestVisibleBars;
  count = std::min(wanted, held);
  first = std::clamp(first, 0, held - count);
  // With no bars last() is -1, and the outer max still gives 0. std::clamp would be undefined with
  // such crossed limits.
  cursor = std::max(std::min(cursor, last()), first);
}

void VisibleWindow::scrollTo(int firstBar, int held) {
  first = firstBar;
  // One past the newest bar, so that fit() pulls it back to the last visible one.
  cursor = held;
  fit(held);
}

void VisibleWindow::zoomTo(int bars, int held) {
  wanted = std::max(std::min(bars, held), kFewestVisibleBars);
  offset = 0;
  // end() is still the old one: bars 100 to 179 zoomed to 40 become 140 to 179.
  scrollTo(end() - wanted, held);
}

BarPitch barPitch(double paneWidth, int bars) {
  constexpr float bodyShare = 0.55f, hairline = 0.1f;
  constexpr int mostBodies = 200;
  const float room = float(paneWidth - 5);
  const float widest = std::max(54.f, room / kFewestVisibleBars);  // the closest zoom fills a wide pane, too
  const float step = std::clamp(room / float(std::max(bars, 1)), 0.001f, widest);
  // A step of 10 gives a body of 5.5; one of 1.5 gives 0.5, which leaves a point between bodies.
  const float body = step * bodyShare < 1 ? step - 1 : step * bodyShare;
  return {step, bars > mostBodies || body < 0 ? hairline : body};
}

float Get5Rate(float value) {
  // 2.75 gives 27 tenths, raised to 30, so 3.0.
  const int tenths = int(value * 100) / 10;
  return float(tenths % 5 == 0 ? tenths : (tenths + 5) / 5 * 5) / 10;
}

int slotAt(double x, BarPitch pitch) { return int(std::clamp(x / pitch.step, 0.0, 1e9)); }

std::optional<int> zoomedCount(const VisibleWindow& window, const ZoomStep& step, int most) {
  const int count = window.count;
  const bool isOut = step.way == ZoomWay::out;
  if (isOut ? count == 0 || (most != -1 && count >= most) : count <= kFewestVisibleBars) return std::nullopt;

  int zoomed = isOut ? count + step.span : count - step.span;
  if (step.factor) {
    const int scaled = int(float(count) * std::clamp(*step.factor, *kZoomInButton.factor, *kZoomOutButton.factor));
    // Moves by at least one bar, even where rounding would leave the count as it was.
    zoomed = isOut ? std::max(scaled, count + 1) : std::min(scaled, count - 1);
  }
  if (isOut) return most == -1 ? zoomed : std::min(zoomed, most);
  return std::max(zoomed, kFewestVisibleBars);
}

BarBookmark::BarBookmark(const VisibleWindow& window, const BarSeries& series, bool holdsCursor) {
  if (series.empty()) return;
  if (window.end() < series.size()) m_first = momentOf(series[window.first]);
  if (holdsCursor) m_cursor = momentOf(series[window.cursor]);
}

void BarBookmark::restore(VisibleWindow& window, const BarSeries& series) const {
  window.scrollTo(m_first ? series.indexOf(*m_first) : series.size(), series.size());
  if (!m_cursor) return;
  // Set after scrollTo(), which moves the cursor itself.
  window.cursor = series.indexOf(*m_cursor);
  window.first = std::min(window.first, window.cursor);
  window.fit(series.size());
}
