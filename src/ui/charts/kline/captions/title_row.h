// The figures above a K-line chart that isn't a stack of panes. The landscape forms have the caption of
// parts/quote_caption.h, the fixed ones two plain rows:
//
//   开 10.02   高 10.50   低 9.98   收 10.35
//   日线  MA5 10.21  MA10 10.08
//
// They tell of the bar under the cursor; a dynamic chart that the user leaves alone tells of today's quote.
#pragma once

#include "ui/charts/parts/chart_labels.h"

class ColourInfo;
class CustomSetting;
class IndicatorPanes;
struct ChartColours;
struct EVyrSinHqInfo;
struct KlineState;

struct KlineTitleSources {
  const KlineState& state;
  const IndicatorPanes& panes;
  const CustomSetting& settings;
  const ChartColours& colours;
  const ColourInfo& theme;
  const EVyrSinHqInfo* baseQuote;  // knows the badges; nullptr until it has come
};

// With the date that follows the cross-hair. The plain rows end at `rowEnd`.
ChartLabels klineTitleLabels(const KlineTitleSources& sources, double rowEnd);
