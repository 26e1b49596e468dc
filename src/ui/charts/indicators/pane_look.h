// What painters and legends of a pane need beyond its lines and its grid.
#pragma once

#include <QColor>
#include <algorithm>

#include "ui/charts/indicators/bar_shapes.h"
#include "ui/charts/indicators/formula_bars.h"
#include "ui/theme/chart_colour_keys.h"

class ColourInfo;

struct PaneLook {
  const ChartColours& colours;
  const ColourInfo& titleColours;
  const CustomSetting& settings;
  const SecurityFacts& facts;
  const FormulaBars& bars;
  double lineWidth;       // of a plain line of thickness 1
  float closeBefore = 0;  // the close before the first minute; 0: not known
  bool isTrendOfStockPage = false;

  int decimals() const { return std::clamp(facts.quote().xsflag, 0, 6); }
  // Of scales and legends: with two, the MACD of a fund would read 0.00 all day.
  int valueDecimals() const { return std::clamp(decimals(), 2, 4); }
};

// One output line on its way to the screen.
struct LinePaint {
  Canvas& canvas;
  const PaneGrid& grid;
  const PaneLook& look;
  const IndicatorLine& line;
  QColor colour;
  BarSpan bars;  // the visible bars that the line has
  ValueMapping mapping = grid.mapping();

  double width() const { return line.thickness * BarShapes::kThinLine; }
  BarShapes shapes() const {
    return {canvas, grid.axis, candleStyleOf(look.settings, look.isTrendOfStockPage), look.colours.HQ_BACKCOLOR,
            width()};
  }
  zb_Unit at(int bar) const { return {line, bar}; }
  double yOf(float value) const { return mapping.yOf(value); }
  // Of a plain line, at one of `bars`; the y is NaN where it has no value.
  QPointF pointAt(int bar) const { return {grid.xOf(bar), yOf(line.columns.front()[std::size_t(bar)])}; }
};

// The line's own colour, or else the next of the six that the lines without one take in turn.
QColor GetLineColor(const IndicatorOutput& output, int line, const ChartColours& colours);

// A value of the formula VOL as the trend chart writes it: 5000, 5.0万, 1.2亿. Of an index it is the money.
QString formatVol(float value, const ChartSecurity& security);
