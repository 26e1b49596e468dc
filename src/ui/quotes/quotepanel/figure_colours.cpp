/*
 * Chooses a colour for a figure in three places of the quote panels. Two shared tables answer for
 * the columns that look alike in several places and return nothing for the rest; each GetTextColor
 * function asks the tables it needs, adds its own cases and ends with its own plain colour. Signed
 * figures are reduced to a difference, and GetHqColor2, 3 and 4 differ only in the palette entry
 * they look up.
 */
#include "ui/quotes/quotepanel/figure_colours.h"

#include <optional>

#include "ui/theme/ui_colours.h"

namespace {

// Only the sign matters, for figures whose direction is fixed.
constexpr float kRising = 1, kFalling = -1;

QColor againstClose(const ColourInfo& colours, float price, const EVyrSinHqInfo& quote) {
  // Without both prices the difference is 0, hence level; otherwise a missing close would make any
  // price look risen. 10.5 against 10 gives 0.5, a rise.
  return GetHqColor2(colours, isPrice(price) && isPrice(quote.closeP) ? price - quote.closeP : 0);
}

// What has the same colour beside the price and in the grid.
std::optional<QColor> fullPanelColour(const ColourInfo& colours, QuoteColumn column, const EVyrSinHqInfo& quote,
                                      bool industryBlock) {
  using enum QuoteColumn;
  switch (column) {
    case last: return againstClose(colours, shownPriceOf(quote), quote);
    case fundPrice:
    case fundYield:
    case fundWeeklyYield: return againstClose(colours, quote.nowP, quote);
    case change:
    case percent: return GetHqColor3(colours, changeOf(quote));
    // Compared with fiopv instead of the close, and level unless both are prices.
    case premium: return GetHqColor3(colours, isPrice(quote.fjj) && isPrice(quote.fiopv) ? quote.fjj - quote.fiopv : 0);
    case industryChange: return GetHqColor3(colours, quote.hyzaf);
    case industry: return industryBlock ? colours.GGHQ22_NameColor : colours.GGHQ1_BtnItemTxtColor;
    case bid:
    case ask: return colours.Default_Level;
    case orderImbalance:
    case previousValue:
    case trailingPriceToBook: return colours.GGHQ2_NumColor;
    // Empty rather than a plain colour, because the callers go on to other tables and end with
    // different plain colours.
    default: return std::nullopt;
  }
}

// What has the same colour in the grids of both panels.
std::optional<QColor> gridColour(const ColourInfo& colours, QuoteColumn column, const EVyrSinHqInfo& quote) {
  using enum QuoteColumn;
  switch (column) {
    case open: return againstClose(colours, quote.openP, quote);
    case high: return againstClose(colours, quote.maxP, quote);
    case low: return againstClose(colours, quote.minP, quote);
    case soldAtBid: return GetHqColor2(colours, kFalling);
    case boughtAtAsk: return GetHqColor2(colours, kRising);
    // A security without a limit yields nothing here, so that each panel decides how its
    // placeholder looks: plain in GetTextColor2, level in GetTextColor3.
    case limitUp: return hasLimitUp(quote) ? std::optional(GetHqColor2(colours, kRising)) : std::nullopt;
    case limitDown: return hasLimitDown(quote) ? std::optional(GetHqColor2(colours, kFalling)) : std::nullopt;
    default: return std::nullopt;
  }
}

}  // namespace

QColor GetHqColor2(const ColourInfo& colours, float difference) {
  return colours.GetUpDownColor("GGHQ1_PriceColor", panelDirectionOf(difference));
}

QColor GetHqColor3(const ColourInfo& colours, float difference) {
  return colours.GetUpDownColor("GGHQ1_UpDownColor", panelDirectionOf(difference));
}

QColor GetHqColor4(const ColourInfo& colours, float difference) {
  return colours.GetUpDownColor("GGHQ22_UpDownColor", panelDirectionOf(difference));
}

QColor GetTextColor(const ColourInfo& colours, QuoteColumn column, const EVyrSinHqInfo& quote, bool industryBlock) {
  return fullPanelColour(colours, column, quote, industryBlock).value_or(colours.GGHQ2_NumColor);
}

QColor GetTextColor2(const ColourInfo& colours, QuoteColumn column, const EVyrSinHqInfo& quote, bool industryBlock) {
  // The shared columns come first; a column listed there never reaches the cases below.
  if (const auto colour = fullPanelColour(colours, column, quote, industryBlock)) return *colour;
  switch (column) {
    case QuoteColumn::average: return againstClose(colours, quote.fjj, quote);
    case QuoteColumn::risingMembers: return GetHqColor4(colours, kRising);
    case QuoteColumn::fallingMembers: return GetHqColor4(colours, kFalling);
    // The grid table is asked last, and what it doesn't know either gets the plain colour.
    default: return gridColour(colours, column, quote).value_or(colours.GGHQ3_NumColor);
  }
}

QColor GetTextColor3(const ColourInfo& colours, QuoteColumn column, const EVyrSinHqInfo& quote) {
  if (const auto colour = gridColour(colours, column, quote)) return *colour;
  switch (column) {
    // The ratio is measured against 1: 1.3 is drawn as a rise, 0.8 as a fall. Zero or less counts
    // as unknown and is level, not a fall.
    case QuoteColumn::volumeRatio: return GetHqColor2(colours, quote.liangbi > 0 ? quote.liangbi - 1 : 0);
    // Reached only without a limit, since gridColour has already answered for the others.
    case QuoteColumn::limitUp:
    case QuoteColumn::limitDown: return GetHqColor2(colours, 0);
    default: return colours.GGHQ3_NumColor;
  }
}
