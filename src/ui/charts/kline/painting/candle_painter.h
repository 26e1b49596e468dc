// The bars of the price pane: candles, bars with ticks, or a line of dots; and those of an overlaid index.
#pragma once

class Canvas;
class QColor;
struct ChartColours;
struct KlineState;

void paintCandles(Canvas& canvas, const KlineState& state, const ChartColours& colours);
void paintOverlayCandles(Canvas& canvas, const KlineState& state, const QColor& colour, const QColor& background);
// For securities that have one value a day.
void paintDotLine(Canvas& canvas, const KlineState& state, const QColor& colour);
