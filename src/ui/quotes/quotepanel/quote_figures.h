// The figures of the quote panel as texts. Which of them a kind of security shows, and where, stands in
// config/breedhq.xml by the numbers of `QuoteColumn`.
#pragma once

#include <QString>

#include "marketdata/quote_columns.h"
#include "ui/charts/records/quote_snapshot.h"

using marketdata::ColumnId::QuoteColumn;

// What a figure depends on beside the quote.
struct FigureContext {
  securities::Kind kind = securities::Kind::NONE;
  securities::Kind bondKind = securities::Kind::NONE;
  float underlyingPrice = 0;  // of an option; 0 until it is known
};
FigureContext figureContextOf(const EVyrSinHqInfo& quote);

inline constexpr QLatin1String kUnknownFigure("--");

// Empty before the first quote, for an unknown column and where the column doesn't apply; "--" for a figure that the
// quote doesn't give.
QString showValue(QuoteColumn column, const EVyrSinHqInfo& quote, const FigureContext& context);

// The figures of an option that need the price of its underlying.
constexpr bool IsQqIndex(QuoteColumn column) {
  return column >= QuoteColumn::leverage && column <= QuoteColumn::breakEven;
}

// Whether a price is valid: above zero and not NaN.
constexpr bool isPrice(double price) { return price > 0.00001; }
bool hasLimitUp(const EVyrSinHqInfo& quote);
bool hasLimitDown(const EVyrSinHqInfo& quote);

// The last price. Before the first trade: the price at which the opening auction would match, else the previous close.
float shownPriceOf(const EVyrSinHqInfo& quote);
// Of that price against the previous close; 0 without them.
float changeOf(const EVyrSinHqInfo& quote);

// What 100 yuan come to when they are lent for `days` at `rate` percent a year.
constexpr double repurchaseValue(float rate, float days) { return rate / 365 * days + 100.0; }
