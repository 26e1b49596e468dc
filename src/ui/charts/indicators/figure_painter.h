// The drawing functions that paint shapes: DRAWKLINE, STICKLINE, DRAWBAND, DRAWSL, DRAWRECTREL and the backgrounds.
#pragma once

#include "ui/charts/indicators/pane_look.h"

// Nothing for a line of another kind, and for backgrounds.
void paintFigures(const LinePaint& paint);

// DRAWGBK fills the pane once when its condition holds at one of the bars, DRAWGBK_DIV fills the columns of those bars.
void paintBackgroundLine(Canvas& canvas, const IndicatorLine& line, const PaneGrid& grid, BarSpan bars);
