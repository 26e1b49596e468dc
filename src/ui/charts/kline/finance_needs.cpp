// Which figures of reports and statistics the formulas of a K-line chart read.
#include "formula/engine/storage/formula_record.h"
#include "ui/charts/kline/kline_chart.h"

std::vector<FinanceNeed> EVyrFxtView::NeedDownFin() {
  // Other kinds of security and longer periods need nothing, so their formulas aren't searched.
  if (!isMainlandShare(m_state.security.kind) || !IsMinutePeriod(m_state.period.unit)) return {};
  std::vector<FinanceNeed> needs;
  // A pane without output is skipped; the needs of the others gather in one list.
  for (int pane = 0; pane < kPaneCount; ++pane)
    if (const tag_INDEXINFO* formula = m_panes.output(pane) ? m_panes.formulas().record(pane) : nullptr)
      FindFinValueStr(formula->lpszDefTxt.ToUTF8(), needs);
  return needs;
}

std::vector<MissingFinance> EVyrFxtView::DownZbFinanceData() {
  const std::span<const Analyse_Unit> bars = m_state.series.bars();
  // The dates of the first and last bar bound the request, so an empty series has none to give.
  if (bars.empty() || !m_state.quote) return {};
  return m_finance.FilterFinanceItems(m_baseQuote.value_or(*m_state.quote), bars.front().date, bars.back().date,
                                      NeedDownFin());
}
