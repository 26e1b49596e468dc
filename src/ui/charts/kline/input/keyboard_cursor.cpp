// The cross-hair of the K-line chart: showing it, stepping it from bar to bar, and the trend of its day.
#include "platform/base/notifications.h"
#include "settings/user_settings.h"
#include "ui/charts/kline/bar_details.h"
#include "ui/charts/kline/chips/chip_panel.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/number_texts.h"

void EVyrFxtView::observeKeys() {
  const auto onKey = [this](QLatin1String name, auto action) {
    NotificationCenter::shared().observe(this, name, [this, action](const Notice& key) {
      if (takesKey(key)) action();
    });
  };
  // Up asks for half as many bars, down for twice as many. Each handler keeps its own copy of
  // `way`, because it outlives the loop.
  for (const auto& [name, way] : {std::pair(notice::kKlineUp, ZoomWay::in), {notice::kKlineDown, ZoomWay::out}})
    onKey(name, [this, way = way] {
      CloseFxtCrosss();
      m_scroll.startZoom(way);
    });
  onKey(notice::kKlineLeft, [this] { stepCross(true); });
  onKey(notice::kKlineRight, [this] { stepCross(false); });
  onKey(notice::kKlineEnter, [this] { m_cross->OnHisZst2(); });
}

// A key that arrives during a press or a run is dropped, not queued, so holding an arrow key down
// starts the next zoom only after the running one has ended.
bool EVyrFxtView::takesKey(const Notice& key) const {
  return key.isFrom(this) && m_state.mode.onStockPage && !m_press && !m_scroll.isRunning() && !isDrawingStudy();
}

// The first key only shows the cross-hair. At the window's edge `MoveCursor` fails, so the window
// moves by one bar and the step is tried again: with the cursor and the first bar both at 40, the
// left key scrolls to 39, which leaves room for the step. If the window can't move, the second try
// fails as well.
void EVyrFxtView::stepCross(bool earlier) {
  if (!m_state.cross.shown) return showFxtCross();
  if (MoveCursor(earlier)) return;
  scrollTo(m_state.window.first + (earlier ? -1 : 1));
  MoveCursor(earlier);
}

void EVyrFxtView::showFxtCross(std::optional<double> y) {
  if (m_state.series.empty()) return;
  // While the cross-hair moves, the picture is repainted more often than it changes, so it is cached.
  if (!m_state.cross.shown) keepPicture(true);
  // Replaces the whole state, so a step by key, which passes no `y`, drops the pointer's height
  // and the line returns to the close.
  m_state.cross = {.shown = true, .y = y};
  onCursorMoved();
  send(m_delegate, &FxtDelegate::switchToHisZst, m_state.series[m_state.window.cursor].date);
}

// Counts from the window's first bar, so callers add `window.first`. A slot beyond the bars
// becomes the last one: with 60 bars, 63 gives 59. The inner limit keeps an empty window from
// giving -1.
int EVyrFxtView::GetMidCursor2(double x) const {
  return std::min(slotAt(x - m_state.layout.prices().x(), m_state.pitch), std::max(m_state.window.count - 1, 0));
}

void EVyrFxtView::OnMoveCursor(const QPointF& point) {
  if (!m_state.cross.shown) return;
  m_state.window.cursor = m_state.window.first + GetMidCursor2(point.x());
  showFxtCross(point.y());
}

bool EVyrFxtView::MoveCursor(bool earlier) {
  VisibleWindow& window = m_state.window;
  if (!m_state.cross.shown || window.cursor == (earlier ? window.first : window.last())) return false;
  window.cursor += earlier ? -1 : 1;
  showFxtCross();
  return true;
}

void EVyrFxtView::CloseFxtCrosss() {
  if (!m_state.cross.shown) return;
  m_state.cross = {};
  // While the cross-hair is hidden the cursor rests on the window's last bar. It must be there
  // before `onCursorMoved` rebuilds the legends from the state.
  m_state.window.cursor = m_state.window.last();
  keepPicture(false);
  onCursorMoved();
  OnHideHisZst();
}

bool EVyrFxtView::CloseGgFxtCross() {
  const bool wasShown = m_state.cross.shown;
  CloseFxtCrosss();
  return wasShown;
}

void EVyrFxtView::onCursorMoved() {
  // `prepareLegends` replaces the legends, so a copy is needed to find the rows whose text has
  // changed; only these are repainted.
  const auto before = m_legends;
  prepareLegends();
  for (size_t pane = 0; pane < kPaneCount; ++pane) {
    // The last value of a row may stand beside the scale.
    const QRectF& row = m_state.layout.legends[pane];
    if (!std::ranges::equal(before[pane], m_legends[pane], {}, &ChartLabel::text, &ChartLabel::text))
      update(QRectF(0, row.y() - 1, width(), row.height() + 2).toAlignedRect());
  }
  if (!m_title.empty())
    for (const QRectF& rows : {m_state.layout.title, m_state.layout.dates})
      update(rows.toAlignedRect().adjusted(0, 0, 2, 2));
  if (m_chips && IsChipFlag()) m_chips->ShowChipInfo();
  placeCross();
}

void EVyrFxtView::placeCross() {
  const KlineState& state = m_state;
  // Goes on once more after hiding: the state is already hidden but the view's flag isn't, and the
  // view must still be refreshed.
  if (!state.cross.shown && !m_cross->showFlag) return;
  m_cross->showFlag = state.cross.shown;
  if (state.cross.shown) {
    const Analyse_Unit& bar = state.series[state.window.cursor];
    m_cross->typeFlag = state.mode.hasFixedPanes() ? CrossLayout::fixedKLine : CrossLayout::kline;
    m_cross->topRect = state.layout.prices();
    m_cross->lowerRects.assign(state.layout.panes.begin() + 1, state.layout.panes.end());
    m_cross->xPos = state.axis.centreOf(state.window.cursor) - 0.5;  // centres the line, which is 1 point wide
    m_cross->yPos = state.scale.within(state.cross.y.value_or(state.scale.yOf(bar.closep)));
    m_cross->m_fyprice = state.cross.y ? state.scale.priceAt(*state.cross.y) : bar.closep;
    m_cross->nxsflag = state.isIndex() ? 0 : state.decimals();
    m_cross->nhisdate = bar.date;
    m_cross->SetHeriflag(state.mode.landscape);

    const double tagWidth = std::max(labelWidth(priceText(state.scale.range.max, m_cross->nxsflag)),
                                     labelWidth(priceText(state.scale.range.min, m_cross->nxsflag)));
    std::vector<BarDetail> rows = barDetails(state, {.today = state.floatCapital, .alwaysToday = m_custom.bvolTQ});
    // Rows without text must go before the frame is computed, because `detailFrame` takes the
    // number of rows.
    std::erase_if(rows, [](const BarDetail& row) { return row.text.isEmpty(); });
    m_details->setFrame(detailFrame(state, std::ceil(tagWidth) + 8, int(rows.size())));
    m_details->showDetail(std::move(rows));
  }
  m_cross->refreshShow();
}

HistoryLink EVyrFxtView::GetPeriod() const {
  const bool isDay = m_state.period.unit == BarPeriod::day, brokerProfile = m_state.options.layout.brokerProfile;
  // Vertical charts, and landscape ones in the broker's profile, pass this branch. There a day
  // toggles, and other periods give the date alone in the broker's profile and nothing otherwise.
  if (!m_state.mode.vertical && !(m_state.mode.landscape && brokerProfile))
    return isDay ? HistoryLink::opens : HistoryLink::none;
  return isDay ? HistoryLink::toggles : brokerProfile ? HistoryLink::dateOnly : HistoryLink::none;
}

void EVyrFxtView::OnHisZst() {
  if (m_state.cross.shown) send(m_delegate, &FxtDelegate::switchToHisZst2, m_state.series[m_state.window.cursor].date);
}

void EVyrFxtView::OnHistoryClosed() {
  // Cleared first, because closing a shown cross-hair refreshes its view through `placeCross`.
  m_cross->m_bhiszstflag = false;
  CloseFxtCrosss();
}
