// The mouse over a trend chart, and its cross-hair.
#include <QMouseEvent>

#include "platform/base/activity.h"
#include "platform/base/notifications.h"
#include "ui/charts/intraday/input/cursor_box.h"
#include "ui/charts/intraday/trend_chart.h"
#include "ui/charts/parts/crosshair.h"
#include "ui/charts/parts/pane_maximising.h"
#include "ui/charts/parts/tile_press.h"
#include "ui/shell/core/core_object.h"
#include "ui/widgets/number_texts.h"

namespace {

// The mouse often moves a little during a click.
constexpr double kTrendClickSlack = 3;

// The nearest minute with a price from `index` on, going in steps of `step`.
std::optional<int> minuteWithPrice(const TrendSeries& series, int index, int step) {
  // `step` must not be 0, or a minute without a price would hold the loop forever. A start outside
  // the list gives nothing at once.
  for (; index >= 0 && index < std::ssize(series.minutes); index += step)
    if (series.minutes[std::size_t(index)].now >= kLeastTrendPrice) return index;
  return std::nullopt;
}

}  // namespace

// --- the mouse ---

const ChartLabel* EVyrZstView::buttonAt(const QPointF& point) const {
  // Legends are searched before the other labels, so a legend title wins where the two overlap.
  for (const ChartLabels& legend : m_legends)
    if (const ChartLabel* title = labelAt(legend, point)) return title;
  return labelAt(m_labels, point);
}

// Qt's default handling of a double click calls this too, with its own event type. On a button it
// counts as a further press, so quick clicks there each work; elsewhere it leaves m_click empty,
// and the release that follows does nothing.
void EVyrZstView::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  const QPointF point = locationOf(event);
  const bool isSecond = event->type() == QEvent::MouseButtonDblClick && !buttonAt(point);
  if (!isSecond) m_formulaClick.keep();
  m_click = isSecond ? std::nullopt : std::optional(point);
  // The grid opens the tile on a double click, and may destroy it.
  if (mode().isTile) return postTilePress(*this, *event);
  if (mode().onStockPage) setFocus(Qt::MouseFocusReason);
  if (isSecond) handleLongPressGestures(point);
}

void EVyrZstView::mouseMoveEvent(QMouseEvent* event) {
  stampUserActivity();
  const QPointF point = locationOf(event);
  // Both directions add up: a move of (2, 1) still counts as a click, (2, 2) doesn't. Once
  // dropped, the click doesn't return when the mouse moves back.
  if (m_click && (point - *m_click).manhattanLength() > kTrendClickSlack) m_click.reset();
  setCursor(buttonAt(point) ? Qt::PointingHandCursor : Qt::ArrowCursor);
  // The cross-hair follows the mouse only after something has shown it.
  if (m_cursor) moveCursorTo(point);
}

void EVyrZstView::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return event->ignore();
  // m_click is emptied before the handler runs, so a press leads to one click at most. The click
  // is placed where the button went down, not where it was released.
  if (const std::optional<QPointF> click = std::exchange(m_click, std::nullopt)) onClick(*click);
}

// Goes from the most specific target to the least: a button, a lower pane, then the price pane.
// The single click sent to the delegate doesn't end the handling; a chart that follows the pointer
// goes on to the panes.
void EVyrZstView::onClick(const QPointF& point) {
  if (const ChartLabel* button = buttonAt(point)) return button->action();
  const bool isPlain = !mode().runsFormulas() && !mode().showsPastDay();
  if (isPlain && !mode().hidesLowerPanes && !mode().hidesTabs && !mode().ignoresClicks)
    send(m_delegate, &ZstDelegate::OnZstSingleClick);
  if (!mode().followsPointer() && !mode().showsMovesOnly) return;
  // A click outside the panes gives an empty value, which compares as less than any number and so
  // passes this test.
  if (const std::optional<int> pane = paneAt(m_geometry.panes, point); pane > kPricePane) {
    if (mode().runsFormulas() && m_formulaClick.chooseNext(m_panes.formulas(), *pane)) redraw();
    return;
  }
  if (mode().showsMovesOnly) return;
  // With a cross-hair on show, a click in the price pane just closes it. The pane is widened by
  // the auction here, though ShowZstCross opens nothing left of the first minute.
  if (!m_geometry.withAuction(m_geometry.pricePane()).contains(point) || CloseGgZstCross()) return;
  const CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  if (settings.m_bclick_zsfxswitchflag && mode().form == TrendForm::stockPage)
    send(m_delegate, &ZstDelegate::SwitchFxtView);
  else if (!settings.m_blp_showcross)
    ShowZstCross(point);
}

void EVyrZstView::wheelEvent(QWheelEvent* event) {
  if (mode().onStockPage) return m_wheel.turn(*event);
  // An ignored event goes on to the parent widget, which can then scroll.
  event->ignore();
}

// --- the cross-hair ---

void EVyrZstView::ShowZstCross(const QPointF& point) {
  // Opening needs a point within the minutes, while moveCursorTo clamps, so that a cross-hair
  // already open sticks to the edge.
  if (point.x() >= m_geometry.xOfMinute(0) && point.x() < m_geometry.right) moveCursorTo(point);
}

void EVyrZstView::moveCursorTo(const QPointF& point) {
  const QRectF& pane = m_geometry.pricePane();
  if (pane.isEmpty()) return;
  const double x = std::clamp(point.x(), pane.left(), pane.right());
  // The position is stored relative to the pane and so survives a change of size. With the pane's
  // left at 5 and a step of 2, x = 26 becomes minute 10.5; a point 50 down in a pane of 200 has
  // depth 0.25.
  setTrendCursor(TrendCursor{.minute = (x - pane.left()) / m_geometry.minuteStep,
                             .depth = std::clamp((point.y() - pane.top()) / pane.height(), 0.0, 1.0)});
}

void EVyrZstView::stepCursor(int step) {
  const TrendSeries& series = m_state.series;
  const std::optional<int> from = cursorMinute();
  // Without a cross-hair either direction starts at the last minute that has a price. When no
  // priced minute lies further on, the cursor stays where it is.
  const std::optional<int> minute =
      from ? minuteWithPrice(series, *from + step, step) : minuteWithPrice(series, int(series.minutes.size()) - 1, -1);
  // No depth is given, which makes placeCross put the cross-hair on the minute's price.
  if (minute) setTrendCursor(TrendCursor{.minute = double(*minute)});
}

void EVyrZstView::OnArrowKey(const Notice& notice, int step) {
  if (notice.isFrom(this)) stepCursor(step);
}

// The result tells whether there was a cross-hair to close; onClick uses it to end the click
// there.
bool EVyrZstView::CloseGgZstCross() {
  if (!m_cursor) return false;
  setTrendCursor(std::nullopt);
  return true;
}

// The chart's picture is kept while the cross-hair moves over it.
void EVyrZstView::setTrendCursor(const std::optional<TrendCursor>& cursor) {
  if (cursor && m_state.series.minutes.empty()) return;
  if (cursor.has_value() != m_cursor.has_value()) keepPicture(cursor.has_value());
  // Has to be read before m_cursor changes, since cursorMinute works from it. The legends are then
  // rewritten only when the minute differs.
  const std::optional<int> minuteBefore = cursorMinute();
  m_keepsArrow = m_cursor && !cursor;
  m_cursor = cursor;
  // Both messages below read what placeCross writes into m_cross and m_box, so it must come first.
  placeCross();
  if (cursorMinute() != minuteBefore) writeLegends();
  send(m_zstfsviewDelegate, &VyrZstFsViewDelegate::UpdateCrossInfo, m_cross->showFlag, m_cross->xPos);
  if (m_cross->showFlag) send(m_zstfsviewDelegate, &VyrZstFsViewDelegate::UpdateInfo, m_box->details());
}

std::optional<int> EVyrZstView::cursorMinute() const {
  // Worked out from the present geometry on every call, so it holds no index that new data or a
  // new size could outdate.
  return m_cursor ? heldMinuteAt(m_state, m_geometry, m_geometry.xOfOffset(m_cursor->minute)) : std::nullopt;
}

void EVyrZstView::placeCross() {
  const std::optional<int> minute = cursorMinute();
  const QRectF& pane = m_geometry.pricePane();
  m_cross->showFlag = minute && !pane.isEmpty();
  if (!m_cross->showFlag) return m_cross->refreshShow();

  const float price = m_state.series.minutes[std::size_t(*minute)].now;
  const double x = m_geometry.xOfOffset(m_cursor->minute);
  const bool hasCome = m_geometry.minuteAt(x) == *minute;  // false when the cursor is right of the last minute
  // With a depth the cross-hair stands at the pointer and its price is read back from the height.
  // Without one, after an arrow key, it snaps to the minute and its price.
  m_cross->xPos = m_cursor->depth ? x : m_geometry.xOfMinute(*minute);
  m_cross->yPos = m_cursor->depth ? pane.top() + *m_cursor->depth * pane.height() : m_scales.yOfPrice(price);
  m_cross->m_fyprice = m_cursor->depth ? m_scales.priceAt(m_cross->yPos) : price;
  m_cross->nxsflag = m_state.series.quote->xsflag;
  m_cross->typeFlag = mode().form == TrendForm::classic ? CrossLayout::classicTrend : CrossLayout::trend;
  m_cross->topRect = m_geometry.withAuction(pane);
  m_cross->lowerRects.assign(m_geometry.panes.begin() + 1, m_geometry.panes.end());
  m_cross->timeRowTop = m_geometry.timeRow.top();
  m_cross->m_strtime = hasCome ? cursorTimeText(m_state, *minute) : QString();
  m_cross->SetVol(hasCome && mode().form != TrendForm::stockPage ? cursorVolumeText(m_state, *minute) : QString());
  const ChartColours& colours = picture().colours;
  m_cross->setvolColor(colours.bhqtextcolorflag ? colours.Default_HqTextColor : colours.HQ_VOLCOLOR);
  m_cross->SetHeriflag(mode().form == TrendForm::landscape);
  m_cross->refreshShow();

  // The details must be set before the frame, whose height depends on their number.
  m_box->showDetail(minuteDetails(m_state, m_panes.security(), *minute));
  // The highest price stands in for the tag's text, so the box doesn't shift sideways as the price
  // under the cursor changes.
  const double widestTag = labelWidth(priceText(m_scales.ranges().highestPrice, m_cross->nxsflag)) + 5;
  m_box->setFrame(cursorBoxFrame(m_geometry, m_cross->xPos, int(m_box->details().size()), widestTag));
}
