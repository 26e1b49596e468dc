// The figures of the quote panel as texts. Which of them a kind of security shows, and where, stands in
// config/breedhq.xml by the numbers of `QuoteColumn`.
#pragma once

#include <QString>

#include "ui/charts/records/quote_snapshot.h"

enum class QuoteColumn : int {
  // clang-format off
  name = 1, previousClose = 2, open = 3, high = 4, low = 5, last = 6, volume = 9, amount = 10, lastVolume = 11,
  change = 12, changePercent = 14, amplitude = 15, average = 16,
  priceEarnings = 17,  // of futures and options: open interest
  orderImbalance = 18, soldAtBid = 19, boughtAtAsk = 20, bidVolume = 23, askVolume = 24, bid = 25, ask = 26,
  volumeRatio = 35, turnoverRate = 36, floatCapital = 37, floatValue = 38, totalValue = 39, riseSpeed = 46,
  totalCapital = 52, limitUp = 53, limitDown = 54, repurchaseDays = 55, repurchaseValue = 56,
  indicativeValue = 57, premium = 58, afterHoursVolume = 61, afterHoursAmount = 62,
  earningsPerShare = 83, netAssetsPerShare = 85, settlement = 89, boardLot = 92, previousSettlement = 100,
  optionKind = 102, exerciseStyle = 103, expiry = 106, openInterestChange = 107, priceToBook = 110,
  fundPrice = 168, fundNetValue = 169, fundTotalValue = 170, fundYield = 171, fundWeeklyYield = 172,
  previousValue = 173, date = 174,
  bondReference = 1000, risingMembers = 1001, fallingMembers = 1002, industry = 1003, industryChange = 1004,
  staticPriceEarnings = 1006, trailingPriceEarnings = 1007,
  strike = 1011, leverage = 1013, intrinsicValue = 1014, timeValue = 1015, breakEven = 1016,
  trailingPriceToBook = 1019, fullPrice = 1033, accruedInterest = 1034,
  // clang-format on
};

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
