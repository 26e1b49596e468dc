// The marks on the candles. A bar has the user's own trades or else a signal, and an ex-rights mark unless a signal has
// taken its place at the foot of the pane.
#pragma once

#include <set>

#include "ui/charts/indicators/trade_marks.h"
#include "ui/charts/parts/chart_labels.h"

struct KlineState;

// Days on which the chart's owner advises to buy or to sell.
struct KlineSignals {
  std::set<int> buys{}, sales{};
  std::optional<int> selected{};
};

struct CandleMarkInputs {
  OwnHolding holding{};
  const KlineSignals& advice;
  bool marksExRights = false;
  Callback<int> onSignal{}, onExRights{};  // a click, with the date of the bar
};

struct CandleMarks {
  ChartMarks marks{};
  ChartLabels clickAreas{};  // nothing of them is painted
};

// Days, weeks and months of the mainland's shares.
bool IsCqcxPeriod(const KlineState& state);

CandleMarks candleMarksOf(const KlineState& state, const CandleMarkInputs& inputs, const UiColours& theme);
