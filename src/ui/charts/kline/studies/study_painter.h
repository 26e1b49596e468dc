// Paints a line study: in its own colour, red while it is selected, and yellow and solid while it is placed.
#pragma once

#include "ui/charts/records/line_study.h"

class Canvas;
struct ChartColours;
struct KlineState;

void paintStudy(Canvas& canvas, const VyrDrawTool_Data& study, bool isSelected, const KlineState& state,
                const ChartColours& colours);
