// The colours of the quote panel's figures: prices against the previous close, changes by their sign, everything else
// in the plain colour of the place where it stands.
#pragma once

#include <QColor>

#include "ui/quotes/quotepanel/quote_figures.h"

class ColourInfo;

// Rise, level or fall by the sign of `difference`.
QColor GetHqColor2(const ColourInfo& colours, float difference);  // of a price
QColor GetHqColor3(const ColourInfo& colours, float difference);  // of a change
QColor GetHqColor4(const ColourInfo& colours, float difference);  // in the industry block

// Beside the price and in the extra columns. The industry's name looks like a link unless it has a block of its own.
QColor GetTextColor(const ColourInfo& colours, QuoteColumn column, const EVyrSinHqInfo& quote, bool industryBlock);
// In the header and the grid.
QColor GetTextColor2(const ColourInfo& colours, QuoteColumn column, const EVyrSinHqInfo& quote, bool industryBlock);
// In the panel of the trade strip.
QColor GetTextColor3(const ColourInfo& colours, QuoteColumn column, const EVyrSinHqInfo& quote);
