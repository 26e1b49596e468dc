/*
 * Gives each pane a title action that opens the shared picker for that pane; the picker's answer
 * comes back with the same pane number. Two notices, observed from construction on, can each lead
 * to a redraw of the chart.
 */
#include "ui/charts/formulas/pane_chooser.h"

#include "platform/base/notifications.h"
#include "ui/charts/formulas/formula_choices.h"
#include "ui/charts/formulas/indicator_picker.h"

PaneChooser::PaneChooser(ChartKind kind, PaneFormulas& formulas, View& chart)
    : m_kind(kind), m_formulas(formulas), m_chart(chart) {
  for (int pane = 0; pane < kPaneCount; ++pane) m_titleActions[std::size_t(pane)] = {this, &PaneChooser::OnSelZb, pane};
  NotificationCenter::shared().observe(this, notice::kFormulasChanged, &PaneChooser::DoAfterChangeZbParam);
  NotificationCenter::shared().observe(this, notice::kFormulaChosen, &PaneChooser::OnFormulaChosen);
}

void PaneChooser::OnSelZb(int pane) {
  EVyrSelFxtZb::sharedInstance().open({m_kind, pane}, m_formulas.name(pane), {this, &PaneChooser::OnChangeZb, pane},
                                      &m_chart);
}

void PaneChooser::OnFormulaChosen(const Notice& choice) {
  if (m_formulas.takeChoice(choice)) m_chart.redraw();
}

void PaneChooser::DoAfterChangeZbParam() {
  // Lost formulas are replaced before the redraw, which would otherwise still meet them.
  m_formulas.replaceLostFormulas();
  m_chart.redraw();
}
