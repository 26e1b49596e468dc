/*
 * Turns a drag on the prices into scrolling or zooming, and a quick one into an animation that
 * runs on after the release. The first clear movement fixes the axis: sideways pans, upright
 * zooms. One timer serves both kinds of run, and step advances whichever m_run holds until it
 * reports its end. A new drag or run first calls stop, so that two never move the window at once.
 */
#include "ui/charts/kline/input/drag_scroll.h"

#include <cmath>

#include "settings/user_settings.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/shell/core/core_object.h"

namespace {

constexpr DragScroll::Time kLongestFlick{300};
constexpr int kMostStepsOfFlick = 4;  // a zooming drag that short counts as a flick however slow it was
constexpr double kRunInterval = 0.021;
constexpr int kStepsOfZoomRun = 10;
constexpr double kGlideDecay = 0.75, kLeastGlideBars = 3;
constexpr float kZoomRate = 0.06f;

}  // namespace

// --- dragging ---

void DragScroll::begin(const QPointF& point, Time time) {
  // A press also halts a running animation, even where no drag may start.
  stop();
  const KlineState& state = m_chart.state();
  if (state.mode.drags && !state.series.empty() && state.layout.prices().contains(point))
    m_drag = {.start = point, .last = point, .time = time};
}

void DragScroll::moveTo(const QPointF& point) {
  if (!m_drag) return;
  const KlineState& state = m_chart.state();
  const QPointF way = point - m_drag->start;
  // Decided once and then kept, so a slanting drag doesn't change between panning and zooming.
  // Below the slack nothing moves yet.
  if (m_drag->axis == Axis::undecided) {
    const bool mayZoom = !state.options.layout.brokerProfile;
    if (mayZoom && std::abs(way.y()) > std::max(kSlack, std::abs(way.x())))
      m_drag->axis = Axis::upright;
    else if (std::abs(way.x()) > kSlack)
      m_drag->axis = Axis::sideways;
  }
  const QRectF& pane = state.layout.prices();
  if (m_drag->axis == Axis::sideways) pan(*m_drag, std::clamp(point.x(), pane.left(), pane.right()));
  if (m_drag->axis == Axis::upright) zoom(*m_drag, point.y());
}

// The bars stay under the pointer: whole bars scroll the window, and the remainder becomes its offset.
void DragScroll::pan(Drag& drag, double x) {
  if (x == drag.last.x()) return;
  const KlineState& state = m_chart.state();
  const double pitch = state.pitch.step;
  // With first 100, offset 0 and a pitch of 8, a move of 20 to the right wants place 97.5. The
  // window then starts at bar 98 with an offset of 4, and the next move counts on from there.
  const double wanted = state.window.first - (state.window.offset + x - drag.last.x()) / pitch;
  const double place = std::clamp(wanted, 0.0, double(state.series.size() - state.window.count));
  const int first = int(std::lround(place));
  const bool isOtherBar = first != state.window.first;
  drag.wentOn = x > drag.last.x();
  drag.last.setX(x);
  m_chart.scrollTo(first, (first - place) * pitch);
  if (isOtherBar) report();
}

void DragScroll::zoom(Drag& drag, double y) {
  // The fraction is cut off, and last advances by whole steps only, so slow movement adds up
  // instead of being lost.
  const int steps = int((y - drag.last.y()) / kSlack);
  if (steps == 0) return;
  drag.wentOn = steps > 0;
  drag.steps += std::abs(steps);
  drag.last.ry() += steps * kSlack;
  for (int step = 0; step < std::abs(steps); ++step)
    drag.wentOn ? m_chart.OnSubView3(kZoomRate, false) : m_chart.OnAddView3(kZoomRate, false);
  report();
}

void DragScroll::end(const QPointF& point, Time time) {
  moveTo(point);
  // Copied, because stop clears m_drag before the decision below is made.
  const std::optional<Drag> drag = m_drag;
  if (!drag) return;
  stop();
  const bool isQuick = time - drag->time <= kLongestFlick;
  if (drag->axis == Axis::upright && (isQuick || drag->steps <= kMostStepsOfFlick))
    startZoom(drag->wentOn ? ZoomWay::out : ZoomWay::in);
  else if (drag->axis == Axis::sideways && isQuick)
    startRun(Glide{.toOlder = drag->wentOn, .speed = std::abs(point.x() - drag->start.x())});
  else if (drag->axis != Axis::undecided)
    finish(drag->axis == Axis::upright);
}

void DragScroll::stop() {
  m_drag.reset();
  m_timer.reset();
  // Leaves the window on a whole bar, without the part of a bar that a pan had as its offset.
  if (const VisibleWindow& window = m_chart.state().window; window.offset != 0) m_chart.scrollTo(window.first);
}

// --- runs ---

void DragScroll::startZoom(ZoomWay way) {
  const VisibleWindow& window = m_chart.state().window;
  const int most = VyrCore::sharedInstance().GetCustomSetting().nmaxknum;
  // Zooming out asks for as many bars again as are visible, while zooming in takes the same step
  // as the button.
  const ZoomStep whole = way == ZoomWay::out ? ZoomStep{.way = way, .span = window.count} : kZoomInButton;
  // Going from 100 bars to 200 takes spans of 10.
  if (const auto target = zoomedCount(window, whole, most))
    startRun(Zoom{.way = way, .target = *target, .span = std::abs(*target - window.count) / kStepsOfZoomRun});
}

void DragScroll::startRun(std::variant<Glide, Zoom> run) {
  stop();
  m_run = run;
  m_timer = every(kRunInterval, this, &DragScroll::step);
  // The first step is taken at once and doesn't wait for the timer.
  step();
}

void DragScroll::step() {
  if (!isRunning()) return;
  // A run also ends when the user begins to draw a study, which would otherwise move under the
  // pointer.
  if (!m_chart.isDrawingStudy() && std::visit([this](auto& run) { return advance(run); }, m_run)) return;
  stop();
  // stop clears the drag and the timer but not m_run, so its kind can still be asked here.
  finish(std::holds_alternative<Zoom>(m_run));
}

bool DragScroll::advance(Glide& glide) {
  // A speed of 200 falls to 150, then 112.5, and the glide ends below 1. At a pitch of 10 the
  // first step is 15 bars; later ones never fall under 3.
  glide.speed *= kGlideDecay;
  if (glide.speed < 1) return false;
  const KlineState& state = m_chart.state();
  const double bars = std::max(kLeastGlideBars, glide.speed / state.pitch.step);
  m_chart.scrollTo(int(state.window.first + (glide.toOlder ? -bars : bars)));
  // The state is a reference and already shows the window after the scroll, so the glide ends at
  // either end of the series.
  return glide.toOlder ? state.window.first > 0 : state.window.end() < state.series.size();
}

bool DragScroll::advance(const Zoom& zoom) {
  const int& count = m_chart.state().window.count;
  const int before = count;
  const bool isOut = zoom.way == ZoomWay::out;
  // The last step is shortened to what is left, so the zoom doesn't pass its target.
  const int span = std::min(zoom.span, std::abs(zoom.target - count));
  isOut ? m_chart.OnSubView4(false, span) : m_chart.OnAddView4(false, span);
  // A count that didn't change means the chart can go no further, and the run ends there too.
  return count != before && (isOut ? count < zoom.target : count > zoom.target);
}

// The zoom is saved once for a whole drag or animation, not at each of its steps.
void DragScroll::finish(bool hasZoomed) {
  if (hasZoomed) VyrCore::sharedInstance().GetCustomSetting().flush();
  report();
}

void DragScroll::report() {
  if (m_chart.state().mode.reportsDrags) m_chart.tellPage("DRAG_KLINE");
}
