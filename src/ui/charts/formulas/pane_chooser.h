// Joins a chart to the indicator picker: the titles of its panes open it, and the chart is redrawn for a choice, also
// one in another chart of its kind, and whenever formulas or their parameters have changed.
#pragma once

#include <array>

#include "platform/base/callback.h"
#include "ui/charts/indicators/pane_formula.h"

class View;

class PaneChooser : public Receiver {
 public:
  // Create it as a member of that chart.
  PaneChooser(ChartKind kind, PaneFormulas& formulas, View& chart);

  // For `LegendPlace::onTitle`, by pane.
  const std::array<Callback<>, kPaneCount>& titleActions() const { return m_titleActions; }

 private:
  void OnSelZb(int pane);
  void OnChangeZb(const QString& name, int pane) { m_formulas.OnChangeZb(name, pane); }
  void OnFormulaChosen(const Notice& choice);
  void DoAfterChangeZbParam();

  const ChartKind m_kind;
  PaneFormulas& m_formulas;
  View& m_chart;
  std::array<Callback<>, kPaneCount> m_titleActions;
};
