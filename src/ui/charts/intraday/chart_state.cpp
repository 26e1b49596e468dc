/*
 * Answers what a trend chart may offer or show, and converts volumes and index values for it. Each
 * answer is computed afresh from the mode, options, security, series and today's quote, so it
 * follows any change of these at once. Missing data mostly leads to a plain no or to zeros, but
 * `overlaidPrice` relies on its caller to have checked `IsRightLay`.
 */
#include "ui/charts/intraday/chart_state.h"

#include <algorithm>

#include "platform/base/one_of.h"
#include "securities/index_codes.h"
#include "securities/market_numbers.h"
#include "ui/charts/parts/exchange_index.h"

using securities::Kind;

Kind TrendSecurity::bondKind() const { return securities::bondKindOf(market, code.toStdString()); }

double TrendState::tradedIn(const Minute_Unit& minute) const {
  return double(minute.nowvol) * securities::minuteVolumeUnit(security.kind);
}

TrendDate TrendState::dayOfMinute(int index) const {
  if (series.days.empty()) return {};
  // At 240 minutes a day, index 500 belongs to day 2, counted from 0. The clamp keeps minutes
  // beyond the last full day in that day, as when a single day is longer than `minutesADay`.
  return series.days[std::size_t(std::clamp(index / series.minutesADay, 0, int(series.days.size()) - 1))];
}

bool TrendState::offersAuction() const {
  return options.offersAuction && isOneOf(security.market, {securities::kShenzhen, securities::kShanghai}) &&
         isOneOf(security.kind,
                 {Kind::ABGG, Kind::AGG, Kind::BZAG, Kind::BGG, Kind::KCB, Kind::CYB, Kind::BKZS, Kind::HYBKZS});
}

bool TrendState::needsAuctionPoints() const {
  if (!showsAuction()) return false;
  if (baseQuote && (baseQuote->has(QuoteFlag::suspended) || baseQuote->has(QuoteFlag::halted))) return false;
  // Retry a few times: one lost answer must not leave the area empty all day, but some servers never send the auction.
  constexpr int attempts = 3;
  // After one or two failures it asks again even if the auction counts as over; from the third on,
  // the rule below decides alone.
  if (series.auctionFailures > 0 && series.auctionFailures < attempts) return true;
  return !series.auctionIsOver || (options.keepsAskingAuction && security.market == securities::kShenzhen);
}

bool TrendState::IsRightLay2() const {
  // The exchange's own index is excluded, as it would be laid over itself.
  const SecurityInfo index = exchangeIndexOf(security.market);
  return !security.is(index.setcode, index.code) &&
         isOneOf(security.market, {securities::kShenzhen, securities::kShanghai}) &&
         isOneOf(security.kind, {Kind::ABGG, Kind::AGG, Kind::BZAG, Kind::BGG, Kind::KCB, Kind::CYB, Kind::BKZS,
                                 Kind::HYBKZS, Kind::JYSZS});
}

bool TrendState::IsRightLay() const {
  // Both previous closes must be known, because `overlaidPrice` multiplies by one and divides by
  // the other.
  if (!options.showsOverlay || !series.overlay || previousClose() < kLeastTrendPrice) return false;
  const EVyrSinHqInfo& index = series.overlay->quote;
  const auto isHome = [](int market) { return isOneOf(market, {securities::kShenzhen, securities::kShanghai}); };
  return isHome(security.market) && isHome(index.setcode) && !security.is(index.setcode, index.gpcode) &&
         index.closeP >= kLeastTrendPrice;
}

float TrendState::overlaidPrice(float indexValue) const {
  // With closes of 10 and 3000, an index at 3030 is drawn at 10.1, both up 1%.
  return previousClose() * indexValue / series.overlay->quote.closeP;
}

bool TrendState::offersAfterHours() const {
  constexpr int closed = 5, afterHoursTrading = 7, haltedAfterHours = 11;
  // Until today's quote has come the phase is unknown, and nothing is offered.
  return mode.showsIndicators() && isOneOf(security.kind, {Kind::KCB, Kind::CYB}) && baseQuote &&
         isOneOf(baseQuote->ksszt, {closed, afterHoursTrading, haltedAfterHours});
}

bool TrendState::tradesLonger() const {
  // Goes by the bond kind looked up from market and code, not by the stored `kind`.
  return options.bondsTradeLonger && isOneOf(security.bondKind(), {Kind::ZQHG, Kind::ZQOTHER});
}
