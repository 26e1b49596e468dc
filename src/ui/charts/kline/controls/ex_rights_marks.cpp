/*
 * Decides which marks the bars in sight get and handles clicks on them. prepareMarks gathers the
 * settings, the user's holding and the signals, and candleMarksOf turns them into icons, a cost
 * line and click areas without touching the chart. The icons are then kept for painting, while the
 * click areas join the chart's other labels. A click comes back with the bar's date rather than
 * its index, and the handlers look up what they need from that.
 */
#include "ui/charts/kline/controls/ex_rights_marks.h"

#include <QCoreApplication>
#include <map>

#include "securities/market_numbers.h"
#include "ui/charts/indicators/label_placement.h"
#include "ui/charts/kline/kline_chart.h"
#include "ui/charts/parts/ex_rights_table.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/skin_images.h"

namespace {

ChartMark tradeMarkOfBar(const KlineState& state, int index, const TradeSums& sums, const UiColours& theme) {
  constexpr double reach = 20, clearance = 4;
  const Analyse_Unit& bar = state.series[index];
  const double x = state.axis.centreOf(index), high = state.scale.yOf(bar.highp), low = state.scale.yOf(bar.lowp);
  // The first bar has no predecessor and is compared with itself.
  const bool isBelow = sums.belongsBelow(bar.closep, state.series[std::max(index - 1, 0)].closep);
  ChartMark mark = sums.mark(theme);
  // The mark stands 20 below the low or 20 above the high; y grows downwards.
  mark.frame.moveTo(x - mark.frame.width() / 2, isBelow ? low + reach : high - reach - mark.frame.height());
  mark.frame = keptInsidePane(mark.frame, state.layout.prices());
  // Keeping the mark inside the pane may have moved it, so the dot's side follows from where the
  // frame ended up, not from isBelow. With the low at y 300, a mark whose top is at 320 has its
  // dot at 304; a mark pushed up to 300 or less has it above the high.
  mark.dot = QPointF(x, mark.frame.top() > low ? low + clearance : high - clearance);
  return mark;
}

std::optional<ChartMark> signalMarkOfBar(const KlineState& state, int index, const KlineSignals& advice) {
  const int date = state.series[index].date;
  const bool buys = advice.buys.contains(date), sells = advice.sales.contains(date),
             isSelected = advice.selected == date;
  if (!buys && !sells) return std::nullopt;
  // A day with both kinds has a single image, so there only the size shows that it is selected.
  const char* name = buys && sells ? "Jy_T"
                     : buys        ? (isSelected ? "Jy_B_p" : "Jy_B")
                                   : (isSelected ? "Jy_S_p" : "Jy_S");
  // Follows the bar's pitch: 12 gives 11, or 14.3 if selected. A pitch of 8 or less gives 8.
  const double side = (state.axis.pitch > 8 ? state.axis.pitch - 1 : 8) * (isSelected ? 1.3 : 1);
  return ChartMark{
      .image = VyrUtil::GetVyrSkinImg2("VyrCore", name),
      .frame = {state.axis.centreOf(index) - side / 2, state.layout.prices().bottom() - 2 - side, side, side}};
}

// The area is passed separately because it may be larger than the icon, as for the ex-rights mark.
// The action is copied into the closure along with the date, since the reference may not last
// until the click.
void addClickableMark(CandleMarks& marks, const ChartMark& mark, const QRectF& area, const Callback<int>& action,
                      int date) {
  marks.marks.icons.push_back(mark);
  marks.clickAreas.push_back(
      {.frame = area, .action = {QCoreApplication::instance(), [action, date] { action(date); }}});
}

}  // namespace

bool IsCqcxPeriod(const KlineState& state) {
  const BarPeriod unit = state.period.unit;
  return securities::isMainland(state.security.market) && !state.isIndex() &&
         (unit == BarPeriod::day || unit == BarPeriod::week || unit == BarPeriod::month);
}

CandleMarks candleMarksOf(const KlineState& state, const CandleMarkInputs& inputs, const UiColours& theme) {
  CandleMarks marks;
  const QRectF& pane = state.layout.prices();
  if (state.series.empty() || pane.isEmpty()) return marks;
  // A cost of 0 means that there is none, and one outside the range has no place in the pane.
  if (const double cost = inputs.holding.cost;
      cost > 0 && cost >= state.scale.range.min && cost <= state.scale.range.max)
    marks.marks.costLine =
        QLineF(pane.left() + 1, state.scale.yOf(float(cost)), pane.right() - 2, state.scale.yOf(float(cost)));
  // The cost line is set before this, so a dot line still has it but gets no marks on its bars.
  if (state.isDotLine()) return marks;

  std::map<int, TradeSums> byDate;
  // Trades of one date are summed, so a bar has one mark however many there were.
  for (const OwnTrade& trade : inputs.holding.trades) byDate[trade.date].add(trade);
  for (int index = state.axis.bars.first; index < state.axis.bars.end(); ++index) {
    const Analyse_Unit& bar = state.series[index];
    const double x = state.axis.centreOf(index);
    // A bar at the edge may have its centre outside the pane, where its marks would be too.
    if (x < pane.left() || x > pane.right()) continue;
    if (const auto sums = byDate.find(bar.date); sums != byDate.end()) {
      marks.marks.icons.push_back(tradeMarkOfBar(state, index, sums->second, theme));
    } else if (const auto signal = signalMarkOfBar(state, index, inputs.advice)) {
      addClickableMark(marks, *signal, signal->frame, inputs.onSignal, bar.date);
      continue;
    }
    if (inputs.marksExRights && bar.fSettle < 0)
      addClickableMark(
          marks, {.image = VyrUtil::GetVyrSkinImg2("VyrCore", "cqcx_s"), .frame = {x - 5, pane.bottom() - 12, 10, 10}},
          {x - 9, pane.bottom() - 20, 18, 20}, inputs.onExRights, bar.date);
  }
  return marks;
}

// --- the chart's members for these marks ---

void EVyrFxtView::prepareMarks() {
  const KlineMode& mode = m_state.mode;
  const bool marksTrades = m_custom.m_bjymm_bst && m_state.period.unit == BarPeriod::day;
  // The inputs refer to m_signals instead of copying it, so they must not outlive this call.
  CandleMarkInputs inputs{
      .advice = m_signals,
      .marksExRights = m_custom.bfxt_cqcx && (mode.vertical || mode.landscape) && !mode.isTile && IsCqcxPeriod(m_state),
      .onSignal = {this, &EVyrFxtView::OnJyClick},
      .onExRights = {this, &EVyrFxtView::PopUpCqcx}};
  if (!m_state.series.empty() && (marksTrades || m_custom.m_bjymm_cbx))
    inputs.holding = ownHoldingOf(m_state.security.market, m_state.security.code);
  // Trades are matched by exact date, while a longer bar bears only its last day's; outside the
  // daily chart most would find no bar.
  if (!marksTrades) inputs.holding.trades.clear();
  // Prices that are adjusted backwards aren't those that the user paid.
  if (!m_custom.m_bjymm_cbx || m_state.shownAdjustment() == PriceAdjustment::backward) inputs.holding.cost = 0;

  CandleMarks marks = candleMarksOf(m_state, inputs, uiColours());
  m_marks = std::move(marks.marks);
  std::ranges::move(marks.clickAreas, std::back_inserter(m_labels));
}

void EVyrFxtView::setSignals(KlineSignals advice) {
  m_signals = std::move(advice);
  redraw();
}

void EVyrFxtView::OnJyClick(int date) {
  // A second click on the selected signal clears the selection.
  m_signals.selected = m_signals.selected == date ? std::nullopt : std::optional(date);
  redraw();
}

// A bar of a week or a month bears the date of its last day.
void EVyrFxtView::PopUpCqcx(int date) {
  const int index = m_state.series.indexOf({.date = date});
  if (!m_state.quote || index < 0) return;
  if (!m_cqcxview) m_cqcxview.reset(new EVyrCqcxView);
  // The span starts after the previous bar, so it covers the whole week or month: bars of 20240308
  // and 20240315 give 20240309 to 20240315. The first bar has no predecessor and covers only its
  // own date.
  m_cqcxview->PopUpCqcx({m_state.security.code, m_state.security.market, m_state.quote->gpname},
                        {.first = index > 0 ? m_state.series[index - 1].date + 1 : date, .last = date}, this);
}
