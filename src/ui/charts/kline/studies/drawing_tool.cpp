/*
 * Turns pointer events and palette notices into studies. placeAt starts m_current, moveAnchor then
 * rewrites its latest entry as the pointer moves, and complete hands it to the store and posts the
 * notice that ends the mode. Without a tool, presses go to selectAt, which keeps an index into the
 * store's list. The store's onChanged clears that index, since a removal or a reload can shift the
 * entries.
 */
#include "ui/charts/kline/studies/drawing_tool.h"

#include "platform/alert.h"
#include "platform/base/notifications.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/kline/studies/study_painter.h"
#include "ui/charts/kline/studies/study_picker.h"
#include "ui/services/app_services.h"
#include "ui/shell/shell_notices.h"

namespace {

constexpr int kMostBarsForStudies = 20'000;  // an old study must not make a minute chart fetch years of bars

// Studies of these kinds store an extra entry after their anchor, which only records the progress of placing.
bool hasPlacingMarker(StudyKind kind) { return anchorCount(kind) == 1 && kind != StudyKind::timeLines; }

}  // namespace

DrawingTool::DrawingTool(EVyrFxtView& chart) : m_chart(chart), m_state(chart.state()) {
  m_store.onChanged = {this, &DrawingTool::OnStudiesChanged};
  NotificationCenter& notices = NotificationCenter::shared();
  notices.observe(this, notice::kStartDrawing, &DrawingTool::OnStartDrawToolMode);
  notices.observe(this, notice::kEndDrawing, &DrawingTool::OnEndDrawToolMode);
  notices.observe(this, notice::kDeleteDrawings, &DrawingTool::OnDelDrawToolMode);
}

void DrawingTool::restart() {
  m_current.reset();
  m_selected.reset();
  const std::pair security(m_state.security.market, m_state.security.code);
  // m_security is exchanged only on the stock page, because the left operand is tested first.
  // Elsewhere it keeps naming what the store holds, and a mere change of period or adjustment
  // doesn't read the file again.
  if (m_state.mode.onStockPage && std::exchange(m_security, security) != security)
    m_store.LoadDrawToolData(security.first, security.second);
}

bool DrawingTool::needsOlderBars() const {
  return m_state.series.size() < kMostBarsForStudies &&
         std::ranges::any_of(studies(),
                             [&](const VyrDrawTool_Data& study) { return ::needsOlderBars(study, m_state); });
}

void DrawingTool::DrawLineTool(Canvas& canvas, const ChartColours& colours) const {
  for (size_t index = 0; index < studies().size(); ++index)
    if (isInPeriod(studies()[index], m_state.period))
      paintStudy(canvas, studies()[index], index == m_selected, m_state, colours);
  if (m_current) paintStudy(canvas, *m_current, false, m_state, colours);
}

// --- the pointer ---

bool DrawingTool::takesPress(const QPointF& point) {
  if (!m_chart.isDrawingStudy()) return selectAt(point);
  if (showsStudies(m_state)) placeAt(point);
  return true;
}

void DrawingTool::onDrag(const QPointF& point) {
  if (m_current) moveAnchor(point, kAnchorMoving);
}

void DrawingTool::onRelease(const QPointF& point) {
  if (!m_current) {
    // A press that placed nothing, for instance while the chart shows no studies, still ends the
    // mode when it is released.
    if (m_chart.isDrawingStudy()) NotificationCenter::shared().post(notice::kEndDrawing);
    return;
  }
  // This release belongs to a click for the third anchor, which only a press can close.
  if (awaitsThirdAnchor()) return;
  moveAnchor(point, kAnchorReleased);
  if (kindOf(*m_current) != StudyKind::parallels) complete();
}

Qt::CursorShape DrawingTool::onHover(const QPointF& point) {
  if (!m_chart.isDrawingStudy())
    return GetPtInLineIndex(studies(), m_state, point) ? Qt::PointingHandCursor : Qt::ArrowCursor;
  if (awaitsThirdAnchor()) moveAnchor(point, kAnchorMoving);
  return Qt::CrossCursor;
}

// A click beside all studies only ends the selection.
bool DrawingTool::selectAt(const QPointF& point) {
  const std::optional<size_t> before = std::exchange(m_selected, GetPtInLineIndex(studies(), m_state, point));
  if (before != m_selected) m_chart.redraw();
  return before || m_selected;
}

void DrawingTool::moveSelectionTo(const QPointF& point) {
  if (m_selected && GetPtInLineIndex(studies(), m_state, point)) selectAt(point);
}

void DrawingTool::placeAt(const QPointF& point) {
  const int tool = appServices().drawingTool();
  if (anchorCount(StudyKind(tool)) == 0) return;
  if (!awaitsThirdAnchor()) {
    // A multiple of 1 or less is stored as 0, which isInPeriod takes as fitting any multiple of
    // the unit.
    m_current = {.ndrawtype = tool,
                 .nperiodIndex = int(m_state.period.unit),
                 .nmulnum = m_state.period.multiple > 1 ? m_state.period.multiple : 0,
                 .pointsarr = {anchorAt(point, kAnchorPressed, m_state)}};
    return m_chart.redraw();
  }
  // The third entry exists only after a hover, a drag or an earlier press has added it. With two
  // entries this press sets it provisionally; with three it closes the study.
  const bool closes = m_current->pointsarr.size() == anchorCount(StudyKind::parallels);
  moveAnchor(point, closes ? kAnchorClosing : kAnchorPressed);
  if (closes) complete();
}

void DrawingTool::moveAnchor(const QPointF& point, AnchorState placed) {
  const StudyKind kind = kindOf(*m_current);
  // Time lines move their single anchor, entry 0. Other kinds write entry 1, and parallels entry 2
  // once entry 1 is marked as released. For kinds with a placing marker entry 1 carries only a
  // state, so their anchor stays where the press put it.
  const size_t index = kind == StudyKind::timeLines ? 0 : awaitsThirdAnchor() ? 2 : 1;
  m_current->pointsarr.resize(index + 1);
  m_current->pointsarr[index] =
      hasPlacingMarker(kind) ? StudyAnchor{.state = placed} : anchorAt(point, placed, m_state);
  m_chart.redraw();
}

bool DrawingTool::awaitsThirdAnchor() const {
  return m_current && m_current->pointsarr.size() > 1 && m_current->pointsarr[1].state == kAnchorReleased;
}

void DrawingTool::complete() {
  // m_current is emptied before the store calls onChanged, so a redraw can't show the study twice,
  // and kEndDrawing finds nothing left to drop here.
  m_store.add(*std::exchange(m_current, std::nullopt));
  NotificationCenter::shared().post(notice::kEndDrawing);
}

// --- the palette and the menu; hidden charts hear the palette too ---

void DrawingTool::OnStartDrawToolMode() {
  // Comes before the test, so that a chart that fails it loses its half-placed study too.
  dropUnfinished();
  if (!m_chart.IsNowFxtGn()) return;
  m_chart.CloseFxtCrosss();
  takeFocus();
}

void DrawingTool::OnEndDrawToolMode() {
  dropUnfinished();
  m_chart.unsetCursor();
  if (m_chart.IsNowFxtGn()) takeFocus();
}

void DrawingTool::OnDelDrawToolMode() {
  const KlinePeriod period = m_state.period;
  const auto isShown = [&](const VyrDrawTool_Data& study) { return isInPeriod(study, period); };
  if (!m_chart.IsNowFxtGn() || std::ranges::none_of(studies(), isShown)) return;
  showAlert({.text = "提示",
             .detail = "你要删除当前品种当前周期的所有画线吗？",
             .buttons = {"是", "否"},
             .window = m_chart.window()},
            this, [this, period, security = m_security](int button) {
              // Button 0 is the first one, the yes. The period and security are copies from when
              // the question was put, so an answer after a switch to another security deletes
              // nothing.
              if (button == 0 && security == m_security) m_store.DelAllDrawLine(period);
            });
}

void DrawingTool::OnDelDTLine() {
  if (m_selected) m_store.remove(*m_selected);
}

void DrawingTool::OnStudiesChanged() {
  m_selected.reset();
  m_chart.redraw();
}

void DrawingTool::dropUnfinished() {
  if (std::exchange(m_current, std::nullopt)) m_chart.redraw();
}

// From the palette, which is a window of its own.
void DrawingTool::takeFocus() {
  m_chart.activateWindow();
  m_chart.setFocus(Qt::MouseFocusReason);
}
