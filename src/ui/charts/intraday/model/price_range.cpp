/*
 * Finds the top and bottom of each scale of a trend chart and fills gaps in its minutes.
 * trendRangesOf only reads the state: it gathers volumes and open interest itself and leaves
 * prices to priceSpanOf, which starts from the drawn lines and then centres, widens and corrects
 * the span, each step building on the last. mendMinutes changes the minutes in place and uses the
 * same traded range to judge averages. Both return early without a quote, which the helpers rely
 * on.
 */
#include "ui/charts/intraday/model/price_range.h"

#include <algorithm>
#include <cmath>

namespace {

// Also used for open interest. The first value included sets the low, since 0 stands for unset.
struct PriceSpan {
  double low = 0, high = 0;  // a low of 0 isn't set

  void include(double price) {
    // Skipping missing prices keeps a gap from pulling the low down to 0.
    if (!std::isfinite(price) || price < kLeastTrendPrice) return;
    high = std::max(high, price);
    low = low > 0 ? std::min(low, price) : price;
  }
};

bool hasTraded(const Minute_Unit& minute) { return minute.nowvol != 0 && minute.now >= kLeastTrendPrice; }

// The range of the quote and of the minutes with trades. It includes the price limits when the chart scales to them.
PriceSpan tradedSpan(const TrendState& state) {
  const EVyrSinHqInfo& quote = *state.series.quote;
  const EVyrSinHqInfo& limits = state.baseQuote ? *state.baseQuote : quote;
  // Takes the limit if the chart scales to limits and there is a real one, else the day's extreme,
  // else the previous close. Limits come from the base quote when there is one, extremes from the
  // series' own quote.
  const auto edge = [&](float limit, float extreme) -> double {
    constexpr float noLimit = 99999.99f;  // as servers write it for a new share
    if (state.options.scalesToLimits && limit >= 0.0001f && limit < noLimit) return limit;
    return extreme > kLeastTrendPrice ? extreme : quote.closeP;
  };
  PriceSpan span{.low = edge(limits.fdtj, quote.minP), .high = edge(limits.fztj, quote.maxP)};
  for (const Minute_Unit& minute : state.series.minutes)
    if (hasTraded(minute)) span.include(minute.now);
  return span;
}

// How far from the previous close an average may lie.
double averageTolerance(const TrendState& state) {
  // With a close of 10, a high of 10.3 and a low of 9.9, a share gets 1.5 + 0.3 = 1.8, so averages
  // from 8.2 to 11.8 pass.
  const double close = state.previousClose();
  const PriceSpan span = tradedSpan(state);
  double leastShare = state.isIndex() ? 0.01 : 0.002;
  if (state.security.marketKind() == TrendMarket::currencies) {
    // The least share follows the size of the day's move in steps: a move of 0.02 gives 0.0015.
    // The test of the low guards the division.
    const double move = span.low > 0.01 ? (span.high - span.low) / span.low : 0.01;
    leastShare = move >= 0.1 ? 0.01 : move >= 0.01 ? 0.0015 : move >= 0.0001 ? 0.00015 : move;
  }
  return 0.15 * close + std::max({std::abs(span.high - close), std::abs(span.low - close), leastShare * close});
}

PriceSpan spanOfLines(const TrendState& state) {
  // A scale to the limits leaves the average line out of account, as does a day without minutes.
  if (state.series.minutes.empty() || state.options.scalesToLimits) return tradedSpan(state);
  PriceSpan span;
  for (const Minute_Unit& minute : state.series.minutes) {
    span.include(minute.now);
    span.include(minute.average);
  }
  return span;
}

void centreOnClose(PriceSpan& span, const TrendState& state) {
  const EVyrSinHqInfo& quote = *state.series.quote;
  const double close = quote.closeP;
  // With the close included, neither difference below is negative. A close of 10, a high of 10.5
  // and a low of 9.8 give a half of 0.5, so the scale runs from 9.5 to 10.5.
  span.include(close);
  span.include(quote.maxP);
  span.include(quote.minP);
  const bool hasOpened = quote.maxP >= kLeastTrendPrice || quote.minP >= kLeastTrendPrice;
  // Before the first trade the best known price is the first entry of the base quote's bids.
  if (!hasOpened && state.baseQuote && !state.baseQuote->buyP.empty()) span.include(state.baseQuote->buyP.front());
  const double half = std::max(span.high - close, close - span.low);
  span = {.low = close - half, .high = close + half};
}

// The smallest change of a price; 0 for unusual decimals.
double tickOfDecimals(int decimals) { return decimals >= 2 && decimals <= 4 ? std::pow(10.0, -decimals) : 0; }

// Small moves must not look large: a row of the grid stands for at least one tick.
void widenQuietDay(PriceSpan& span, const EVyrSinHqInfo& quote) {
  const double rowStep = (span.high - span.low) / 4, tick = tickOfDecimals(quote.dataPreMac);
  // At a close of 10.00 with a range of 9.99 to 10.01, a row is 0.005, below the tick of 0.01, so
  // the scale becomes 9.98 to 10.02. With zsflag set, the least row is 1% of the high but at most
  // 1.
  const double leastStep = quote.zsflag && rowStep < 1 ? std::min(1.0, span.high * 0.01) : rowStep < tick ? tick : 0;
  if (leastStep == 0) return;
  span.high = std::max(span.high, quote.closeP + 2 * leastStep);
  span.low = std::min(span.low, quote.closeP - 2 * leastStep);
}

// Neither half of the scale may be empty.
void keepBothHalves(PriceSpan& span, double close) {
  // A flat day at 10 gets 9.95 to 10.05. If only one side is empty, it mirrors the other: a low of
  // 9.6 gives a high of 10.4.
  const double above = std::abs(span.high - close), below = std::abs(close - span.low);
  if (above < kLeastTrendPrice && below < kLeastTrendPrice) {
    span = {.low = close * 0.995, .high = close * 1.005};
  } else if (close > kLeastTrendPrice) {
    if (above < kLeastTrendPrice) span.high = close + below;
    if (below < kLeastTrendPrice) span.low = close - above;
  }
}

PriceSpan priceSpanOf(const TrendState& state) {
  const EVyrSinHqInfo& quote = *state.series.quote;
  if (quote.closeP < kLeastTrendPrice && quote.nowP < kLeastTrendPrice) return {};
  PriceSpan span = spanOfLines(state);
  // A new share may have no previous close to centre on.
  if (state.mode.showsSeveralDays() || quote.closeP < kLeastTrendPrice)
    return {.low = span.low * 0.995, .high = span.high * 1.005};

  // Auction prices join before the centring, so they widen both halves alike.
  if (state.showsAuction())
    for (const Jhjj_Unit& point : state.series.auction) span.include(point.fPrice);
  centreOnClose(span, state);
  if (state.security.marketKind() != TrendMarket::currencies && !state.options.scalesToLimits)
    widenQuietDay(span, quote);
  // Overlay prices join after the centring and may move the close off the middle.
  if (state.IsRightLay())
    for (const Minute_Unit& minute : state.series.overlay->minutes) span.include(state.overlaidPrice(minute.now));
  // Centring can push the low below zero: a close of 0.05 and a high of 0.12 give -0.02, which
  // becomes 0.01 at two decimals.
  if (const double tick = tickOfDecimals(quote.xsflag); span.low < kLeastTrendPrice && tick > 0) span.low = tick;
  keepBothHalves(span, quote.closeP);
  return span;
}

}  // namespace

TrendRanges trendRangesOf(const TrendState& state) {
  if (!state.series.quote) return {};
  double volume = 0, auctionVolume = 0;
  PriceSpan interest;
  for (const Minute_Unit& minute : state.series.minutes) {
    // A minute without trades would otherwise bring its open interest into the range.
    if (!hasTraded(minute)) continue;
    volume = std::max(volume, double(minute.nowvol));
    interest.include(minute.volinstock);
  }
  // 300 matched and -200 unmatched count as 500, and the margin below makes that 600.
  for (const Jhjj_Unit& point : state.series.auction)
    auctionVolume = std::max(auctionVolume, double(point.dwVolume) + std::abs(double(point.dwLeaveQty)));
  const PriceSpan prices = priceSpanOf(state);
  return {.highestPrice = prices.high,
          .lowestPrice = prices.low,
          .volume = volume * 1.1,
          .auctionVolume = auctionVolume * 1.2,
          .highestInterest = interest.high * 1.01,
          .lowestInterest = interest.low * 0.98};
}

void mendMinutes(TrendState& state) {
  if (!state.series.quote || state.options.scalesToLimits) return;
  const float close = state.previousClose();
  // Computed before the loop, because it reads the same minutes that the loop changes.
  const double tolerance = averageTolerance(state);
  // Both values are carried along the whole row and not reset at a new day, so a gap at a later
  // day's opening takes the last price before it. Prices 10.1, 0, 10.2 become 10.1, 10.1, 10.2.
  float price = state.dayOfMinute(0).previousClose, average = price;
  for (Minute_Unit& minute : state.series.minutes) {
    const bool hasPrice = minute.now >= kLeastTrendPrice, isFirst = &minute == state.series.minutes.data();
    if (hasPrice) price = minute.now;
    // In a first minute without a price even a plausible average is ignored, and both values start
    // from the previous close.
    if (minute.average >= 0.001f && std::abs(minute.average - close) <= tolerance && (hasPrice || !isFirst))
      average = minute.average;
    minute.now = price;
    minute.average = average;
  }
}
