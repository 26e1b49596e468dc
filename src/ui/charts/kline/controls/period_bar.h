// The K-line chart's own strip of periods, with the list of further ones and the cells that zoom.
#pragma once

#include <functional>

#include "ui/charts/kline/controls/period_choice.h"
#include "ui/charts/parts/period_tabs.h"

class EVyrFxtView;

// A menu at a point of `view`, which outlives it.
void popUpPeriods(View& view, const QPoint& at, const std::vector<EVyrSegDict1>& entries,
                  const std::function<void(const EVyrSegDict1&)>& choose);

class KlinePeriodBar : public EFxtSegment, public CheckViewDelegate {
 public:
  explicit KlinePeriodBar(EVyrFxtView& chart);

  // Shows these cells in the place that the chart's layout has for them, and marks the chart's period.
  void ResetZqTitle(PeriodChoice choice);

  void OnClick(int tag, int index) override;
  void OnSelFz(int position);  // an entry of the list

 private:
  void markPeriod();
  void OnZqClick(int cell);
  void run(EVyrSegDict1 entry);

  EVyrFxtView& m_chart;
  PeriodChoice m_choice;
};
