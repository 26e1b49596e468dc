// What painters and legends of a pane need beyond its lines and its grid.
#pragma once

#include <QColor>
#include <algorithm>

#include "ui/charts/indicators/formula_bars.h"
#include "ui/charts/indicators/indicator_series.h"
#include "ui/theme/chart_colour_keys.h"

class ColourInfo;
class CustomSetting;

struct PaneLook {
  const ChartColours& colours;
  const ColourInfo& titleColours;
  const CustomSetting& settings;
  const SecurityFacts& facts;
  const FormulaBars& bars;
  double lineWidth;  // of a plain line of thickness 1

  int decimals() const { return std::clamp(facts.quote().xsflag, 0, 6); }
  bool hasSolidCandles() const;
  bool hasBarsForCandles() const;  // upright lines with a tick for open and close
};

// The line's own colour, or else the next of the six that the lines without one take in turn.
QColor GetLineColor(const IndicatorOutput& output, int line, const ChartColours& colours);

// A value of the formula VOL as the trend chart writes it: 5000, 5.0万, 1.2亿.
QString formatVol(float value, const ChartSecurity& security);
