// What the pointer does in the K-line chart.
//
//                  cross-hair hidden                 cross-hair shown
//   hover          a hand over buttons and studies   it follows
//   drag           pans or zooms                     it follows
//   click          in the prices: shows it           hides it
//                  in a lower pane: the next of the usual formulas
//   double click   the pane takes the room of the others, or gives it back
//   wheel          the next or the previous security of the list
#include <QMouseEvent>
#include <QWheelEvent>

#include "platform/base/activity.h"
#include "settings/user_settings.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/parts/pane_maximising.h"
#include "ui/charts/parts/tile_press.h"
#include "ui/services/app_services.h"

namespace {

DragScroll::Time timeOf(const QInputEvent& event) { return DragScroll::Time(event.timestamp()); }

// Tiles and the bare charts beside lists only show.
bool takesGestures(const KlineState& state) {
  // Off the stock page a chart whose lower panes are hidden takes no gestures; on the stock page
  // hiding them makes no difference.
  return state.mode.dynamic && !state.mode.isTile && (state.mode.onStockPage || !state.panes.hidden);
}

// Needed beside `GetMidCursor2`, which turns a point right of the last bar into that bar: with 10
// bars, slot 12 is over none, yet it would become 9.
bool isOverBar(const KlineState& state, double x) {
  return slotAt(x - state.layout.prices().x(), state.pitch) < state.window.count;
}

}  // namespace

bool EVyrFxtView::isDrawingStudy() const { return m_state.mode.onStockPage && appServices().drawingTool() != 0; }

PointerTaker* EVyrFxtView::pointerTaker() const {
  return m_state.mode.onStockPage && !m_state.cross.shown ? m_pointerTaker.get() : nullptr;
}

// The chart's labels win over legend titles at the same point. The result stays valid only until
// `prepareLabels` or `prepareLegends` rebuilds the lists.
const ChartLabel* EVyrFxtView::clickableAt(const QPointF& point) const {
  if (const ChartLabel* label = labelAt(m_labels, point)) return label;
  for (const ChartLabels& legend : m_legends)
    if (const ChartLabel* title = labelAt(legend, point)) return title;
  return nullptr;
}

void EVyrFxtView::tellPage(const QString& messageType) {
  send(vcdelegate, &VyrVCProtocol::OnPushVC, PageMessage{{"MSGTYPE", messageType}});
}

// --- a press, from down to up ---

void EVyrFxtView::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  // Ends a press whose release got lost and stops a run, so that pressing catches a chart that
  // still glides.
  abandonPress();
  // The second press of a double click arrives as another event type and skips this, so that
  // `handleLongPressGestures` can still take back the formula that the first click chose.
  if (event->type() == QEvent::MouseButtonPress) m_formulaClick.keep();
  const QPointF point = locationOf(event);
  // Labels act on the press itself. No `m_press` is made, so the release is ignored.
  if (const ChartLabel* label = clickableAt(point)) return label->action();
  if (PointerTaker* taker = pointerTaker(); taker && taker->takesPress(point)) {
    m_press = {.start = point, .last = point, .isTaken = true};
    return setTouched(true);
  }
  if (m_state.mode.isTile) return postTilePress(*this, *event);
  if (m_state.mode.onStockPage) setFocus(Qt::MouseFocusReason);
  if (!takesGestures(m_state) || m_state.series.empty()) return;

  m_press = {.start = point, .last = point, .isSecond = event->type() == QEvent::MouseButtonDblClick};
  setTouched(true);
  // No drag begins with a second press, nor under a shown cross-hair, which follows the moves
  // instead.
  if (m_press->isSecond)
    handleLongPressGestures(point);
  else if (!m_state.cross.shown)
    m_scroll.begin(point, timeOf(*event));
  if (!m_state.mode.landscape) tellPage("DISABLE_GG_SCROLL");
}

void EVyrFxtView::mouseMoveEvent(QMouseEvent* event) {
  stampUserActivity();
  const QPointF point = locationOf(event);
  if (m_press && !(event->buttons() & Qt::LeftButton)) abandonPress();  // a menu or a dialog has swallowed the release
  if (m_press) {
    m_press->last = point;
    // Once set it stays, so a drag that returns to its start isn't a click. The length is the sum
    // of both directions: 3 points right and 3 down make 6, more than the slack of 5.
    m_press->hasMoved |= (point - m_press->start).manhattanLength() > DragScroll::kSlack;
    if (m_press->isTaken) return send(m_pointerTaker, &PointerTaker::onDrag, point);
    m_scroll.moveTo(point);
  } else {
    PointerTaker* taker = pointerTaker();
    const Qt::CursorShape shape = clickableAt(point) ? Qt::PointingHandCursor
                                  : taker            ? taker->onHover(point)
                                                     : Qt::ArrowCursor;
    if (shape != cursor().shape()) setCursor(shape);
  }
  if (!m_state.cross.shown) return;
  // Counts like a refresh, so new pages are held back for a while and the bars don't change under
  // a moving cross-hair.
  m_lastRefresh = Clock::now();
  if (isOverBar(m_state, point.x())) OnMoveCursor(point);
}

void EVyrFxtView::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || !m_press) return event->ignore();
  // A copy, because `endPress` empties `m_press` while the choice of click below still needs its
  // flags and start.
  const Press press = *m_press;
  m_press->last = locationOf(event);
  m_scroll.end(m_press->last, timeOf(*event));
  endPress();
  if (press.isTaken || press.hasMoved) return;
  if (!press.isSecond)
    onClick(press.start);
  else if (m_state.mode.vertical && m_custom.bvobeflag)
    OnFullScreen();
}

void EVyrFxtView::endPress() {
  // Emptied before the calls below, so that a nested call finds no press and can't report its end
  // twice.
  const std::optional<Press> press = std::exchange(m_press, std::nullopt);
  if (!press) return;
  setTouched(false);
  if (press->isTaken)
    send(m_pointerTaker, &PointerTaker::onRelease, press->last);
  else if (!m_state.mode.landscape)
    tellPage("ENABLE_GG_SCROLL");
}

void EVyrFxtView::abandonPress() {
  m_scroll.stop();
  endPress();
}

// --- clicks ---

void EVyrFxtView::onClick(const QPointF& point) {
  const std::optional<int> pane = paneAt(m_state.layout.panes, point);
  // An empty optional compares less than any pane, so a click outside the panes passes on: it can
  // close the cross-hair but not show it.
  if (pane > kPricePane) {
    if ((m_state.mode.vertical || m_state.mode.landscape) && m_formulaClick.chooseNext(m_panes.formulas(), *pane))
      redraw();
    return;
  }
  if (m_state.cross.shown) return CloseFxtCrosss();
  const bool isInPrices = m_state.layout.prices().adjusted(2, 0, -2, 0).contains(point);
  if (!isInPrices || !isOverBar(m_state, point.x()) || m_state.mode.tradeAnalysis) return;
  m_state.window.cursor = m_state.window.first + GetMidCursor2(point.x());
  showFxtCross(point.y());
}

void EVyrFxtView::handleLongPressGestures(const QPointF& point) {
  KlinePaneChoice panes = m_state.panes;
  const std::optional<int> pane = paneAt(m_state.layout.panes, point);
  if (!pane || panes.hidden || m_state.mode.isTile || !m_state.mode.vertical || !m_custom.b3zstfxtflag) return;
  m_formulaClick.takeBack(m_panes.formulas());
  CloseFxtCrosss();  // the first of the two clicks may have shown it
  panes.maximised = maximisedAfterClick(panes.maximised, *pane);
  setPanes(panes);
}

// --- the wheel ---

void EVyrFxtView::wheelEvent(QWheelEvent* event) {
  // An ignored event goes on to the parent widget.
  if (m_press || !m_state.mode.onStockPage) return event->ignore();
  m_wheel.turn(*event);
}
