// Paints the lines of a formula into its pane: plain lines and the line styles here, the drawing functions through
// figure_painter.h and mark_painter.h. Nothing leaves the pane, and "no value" is a gap.
#pragma once

#include "ui/charts/indicators/pane_grid.h"
#include "ui/charts/indicators/pane_look.h"

class Canvas;

// The lines that fill the pane or parts of it. They come before everything else, so that they hide nothing.
void drawZbBackground(Canvas& canvas, const IndicatorOutput& output, const PaneGrid& grid, const PaneLook& look);

// All other lines, later ones over earlier ones. `withAverages` is false where VOL shows only its sticks.
void drawZb(Canvas& canvas, const IndicatorOutput& output, const PaneGrid& grid, const PaneLook& look,
            bool withAverages = true);
