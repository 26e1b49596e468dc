/*
 * Invents a security's past backwards from its previous close, so that the latest invented day
 * ends where today begins. days lengthens days_, newest first, and addDay derives each bar from
 * the one that follows it in time, so no day may be skipped. minutes splits a bar into minutes
 * without storing them; dice seeded by the date make it repeat the same ones, and their prices and
 * shares add up to the bar. endDay puts a finished day in front and moves the date on. Dividends
 * are drawn up first, as they change closes and floats along the way.
 */
#include "market/world/history.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "market/world/calendar.h"
#include "market/world/contract_size.h"

namespace market {
namespace {

// Hundredths of the currency in units of the price.
Price inUnits(int hundredths, int decimals) {
  // With three decimals 120 hundredths become 1200; with two or fewer they stay 120.
  for (; decimals > 2; --decimals) hundredths *= 10;
  return hundredths;
}

// The close before a dividend that leads to this price.
Price withDividend(Price price, const Dividend& dividend, int decimals) {
  // Cash and bonus shares are both for ten shares held. A price of 1000 with a bonus of 3 and cash
  // of 300 comes from 1000 * 13 / 10 + 30 = 1330.
  return Price(std::lround(price * (10 + dividend.bonus) / 10.0)) + inUnits(dividend.cash, decimals) / 10;
}

// Of a day's change.
double deviationOf(const Security& security) {
  if (isIndex(security.kind)) return 0.007;
  switch (security.kind) {
    case Kind::fund:
    case Kind::future:
    case Kind::indexFuture: return 0.01;
    case Kind::bond: return 0.0006;
    case Kind::currency: return 0.002;
    case Kind::repurchase: return 0.06;
    case Kind::option:
    case Kind::warrant: return 0.1;
    default: return 0.018;
  }
}

// Prices of a day's minutes: through the highest and the lowest, to the close.
std::vector<Price> walk(const DayBar& bar, std::size_t count, Dice& dice) {
  // Keeps the four stations in rising order, which the loop below relies on: with 240 minutes the
  // first lies in 1 to 119 and the second in 120 to 238. This takes at least 4 minutes.
  const std::size_t first = 1 + dice.below(count / 2 - 1), second = count / 2 + dice.below(count / 2 - 1);
  const bool highFirst = dice.chance(0.5);
  const std::pair<std::size_t, Price> stations[] = {{0, bar.open},
                                                    {first, highFirst ? bar.high : bar.low},
                                                    {second, highFirst ? bar.low : bar.high},
                                                    {count - 1, bar.close}};
  std::vector<Price> prices(count);
  for (std::size_t i = 0; i + 1 < std::size(stations); ++i) {
    const auto [from, begin] = stations[i];
    const auto [to, end] = stations[i + 1];
    // A random walk that is pulled towards the next waypoint, and bounces off the day's high and low.
    double price = prices[from] = begin;
    for (std::size_t at = from + 1; at < to; ++at) {
      // The distance left is divided by the steps left, so the pull gets stronger near the
      // station; the noise scales with the day's range.
      price += (end - price) / double(to - at + 1) + dice.normal() * (bar.high - bar.low) * 0.035;
      // Mirrors a price at the bound it passed: with a high of 1050, 1056 becomes 1044. The clamp
      // on the next line catches a reflection that overshoots the other bound.
      price = std::clamp(price, double(bar.low), double(bar.high)) * 2 - price;
      prices[at] = std::clamp(Price(std::lround(price)), bar.low, bar.high);
    }
    // Set exactly, so that the minutes really reach the bar's high, low and close.
    prices[to] = end;
  }
  return prices;
}

// Parts of a day's volume in whole lots; much is traded at the open and towards the close.
std::vector<std::int64_t> shareOut(std::int64_t shares, std::size_t count, int lot, Dice& dice) {
  std::vector<double> weights(count);
  double all = 0;
  for (std::size_t i = 0; i < count; ++i) {
    // Runs from -1 to nearly 1, so before the random factor a weight is 1.5 at the open and 0.5 at
    // midday.
    const double place = double(i) / double(count) * 2 - 1;
    all += weights[i] = (0.5 + place * place) * dice.between(0.5, 1.5);
  }
  std::vector<std::int64_t> parts(count);
  double sum = 0;
  std::int64_t given = 0;
  for (std::size_t i = 0; i < count; ++i) {
    sum += weights[i];
    // Rounds the running total and not each part, so errors don't pile up, and the last part takes
    // the rest: 1,000 shares in lots of 100 over three equal weights give 300, 300 and 400.
    const std::int64_t until = i + 1 == count ? shares : std::int64_t(double(shares) * sum / all) / lot * lot;
    parts[i] = until - given;
    given = until;
  }
  return parts;
}

}  // namespace

// Reverses withDividend up to rounding: 1330 with cash of 300 and a bonus of 3 gives (1330 - 30) *
// 10 / 13 = 1000.
Price withoutDividend(Price close, const Dividend& dividend, int decimals) {
  return Price(std::lround((close - inUnits(dividend.cash, decimals) / 10) * 10.0 / (10 + dividend.bonus)));
}

History::History(const Security& security, const TradingDay& day, const Market& market, Usual usual)
    : security_(security),
      day_(day),
      market_(market),
      usual_(usual),
      subject_(subjectOf(security.market, security.code)) {
  if (isShare(security.kind) && !security.isFirstDay()) makeDividends();
}

void History::endDay(const Tape& today) {
  DayBar bar{.date = market_.date, .previousClose = security_.previousClose};
  // A day without trades keeps this flat bar at the previous close.
  bar.open = bar.high = bar.low = bar.close = bar.previousClose;
  if (today.open)
    std::tie(bar.open, bar.high, bar.low, bar.close) = std::tie(today.open, today.high, today.low, today.last);
  bar.totals = today.totals;
  bar.floatShares = security_.floatShares;
  bar.hasDividend = dividendOn(bar.date) != nullptr;
  days_.insert(days_.begin(), bar);
  market_.date = nextTradingDay(market_.date);
}

std::span<const DayBar> History::days(std::size_t count) {
  const std::vector<int>& dates = *market_.days;
  count = std::min({count, dates.size(), mostDays});
  // The past ends at the listing date, and a security on its first day gets none, so fewer days
  // than asked may come back. The span points into days_ and may dangle once a later call adds a
  // day.
  while (days_.size() < count && dates[days_.size()] >= security_.listingDate && !security_.isFirstDay())
    addDay(dates[days_.size()]);
  return std::span(days_).first(std::min(count, days_.size()));
}

std::vector<MinuteBar> History::minutes(const DayBar& bar) const {
  const std::size_t count = day_.minutes();
  Dice dice(market_.seed, Purpose::pastMinutes, subject_, std::uint64_t(bar.date));
  const std::vector<Price> prices = walk(bar, count, dice);
  const std::vector<std::int64_t> shares = shareOut(bar.totals.shares, count, security_.unit, dice);
  std::vector<MinuteBar> bars(count);
  for (std::size_t i = 0; i < count; ++i) {
    // Each minute opens where the one before closed, which leaves no gaps within a day.
    const Price before = i ? prices[i - 1] : bar.open;
    bars[i] = {int(i),
               before,
               std::max(before, prices[i]),
               std::min(before, prices[i]),
               prices[i],
               {shares[i], amountOf(security_.money(prices[i]), shares[i])}};
  }
  return bars;
}

void History::addDay(int date) {
  // What the following day starts from.
  const bool isLast = days_.empty();
  const Price next = isLast ? security_.previousClose : days_.back().previousClose;
  // Looks for a dividend on the following day: that day's previous close has it taken off already,
  // so this day's close has to have it put back.
  const Dividend* dividend = dividendOn(isLast ? market_.date : days_.back().date);
  std::int64_t floatShares = isLast ? security_.floatShares : days_.back().floatShares;
  // Going back in time the bonus shares don't exist yet: with 3 for ten, 1,300 shares were 1,000.
  if (dividend) floatShares = floatShares * 10 / (10 + dividend->bonus);

  Dice dice(market_.seed, Purpose::day, subject_, std::uint64_t(date));
  DayBar bar{.date = date, .floatShares = floatShares, .hasDividend = dividendOn(date) != nullptr};
  bar.close = dividend ? withDividend(next, *dividend, security_.decimals) : next;
  const double rise = change(date, dice);
  bar.previousClose = previousFor(bar.close, rise);

  const double width = deviationOf(security_) * 0.6;
  const PriceRange limits = limitsAround(security_, bar.previousClose, limitPercent(security_));
  // Moves a price by a logarithm, rounds it to a tick and keeps it within the day's limits.
  const auto near = [&](Price price, double move) {
    const Price moved = toTick(security_, price * std::exp(move));
    return limits.highest ? std::clamp(moved, limits.lowest, limits.highest) : moved;
  };
  bar.open = near(bar.previousClose, rise * 0.2 + width * 0.4 * dice.normal());
  // Open and close take part in the maximum because rounding to a tick could leave the moved price
  // below them; the low is guarded likewise.
  bar.high = std::max({bar.open, bar.close, near(std::max(bar.open, bar.close), width * std::abs(dice.normal()))});
  bar.low = std::min({bar.open, bar.close, near(std::min(bar.open, bar.close), -width * std::abs(dice.normal()))});

  // Larger moves bring more volume: a day that moves by its usual deviation has the factor 1, one
  // that doesn't move 0.7.
  const double shares = dice.lognormal(usual_.shares, 0.35) * (0.7 + 0.3 * std::abs(rise) / deviationOf(security_));
  bar.totals.shares = std::max<std::int64_t>(std::int64_t(shares) / security_.unit, 1) * security_.unit;
  // The day's amount is the sum of its minutes, so the two agree. Prices and shares have to be set
  // before, since minutes works from them.
  for (const MinuteBar& minute : minutes(bar)) bar.totals.amount += minute.totals.amount;
  days_.push_back(bar);
}

double History::amountOf(double price, std::int64_t shares) const {
  // A fixed amount per share takes precedence over the price. Otherwise two index futures at 4000
  // make 2 * 4000 * 300 = 2,400,000.
  return double(shares) * (usual_.moneyPerShare > 0 ? usual_.moneyPerShare : price * contractSize(security_));
}

void History::makeDividends() {
  const bool everyOtherYear = security_.code == "600009";
  const int thisYear = market_.date / 10'000;
  // Begins in the year after the listing and goes back ten years at most.
  for (int year = std::max(thisYear - 10, security_.listingDate / 10'000 + 1); year <= thisYear; ++year) {
    if (everyOtherYear && year % 2) continue;
    Dice dice(market_.seed, Purpose::dividends, subject_, std::uint64_t(year));
    // Falls between 1 May and 29 July, then moves to a trading day, because addDay only looks up
    // dividends on days that have bars.
    int date = addDays(year * 10'000 + 501, int(dice.below(90)));
    if (!isTradingDay(date)) date = nextTradingDay(date);
    if (date >= market_.date) continue;
    // Cash is 50 to 500 hundredths for ten shares; one year in four also brings 2 to 5 bonus
    // shares.
    dividends_.push_back({date, int(5 + dice.below(46)) * 10, dice.chance(0.25) ? int(2 + dice.below(4)) : 0});
  }
  if (security_.code == "600008") dividends_.push_back({market_.date, 300, 3});
}

const Dividend* History::dividendOn(int date) const {
  const auto found = std::ranges::find(dividends_, date, &Dividend::date);
  return found == dividends_.end() ? nullptr : &*found;
}

// The logarithm of a day's rise: its own, the market's and the industry's.
double History::change(int date, Dice& dice) const {
  // The own part comes from the caller's dice, so this draw shifts those that addDay makes
  // afterwards.
  const double own = deviationOf(security_) * dice.normal();
  const bool moves = isShare(security_.kind) || security_.kind == Kind::fund || security_.kind == Kind::hongKong ||
                     isIndex(security_.kind);
  if (!moves) return own;
  // These dice are seeded without the security's subject, so on a given date every security that
  // moves gets the same market part, and those of one industry the same second part.
  return own + 0.007 * Dice(market_.seed, Purpose::factor, 1, std::uint64_t(date)).normal() +
         0.005 *
             Dice(market_.seed, Purpose::factor, std::uint64_t(100 + security_.industry), std::uint64_t(date)).normal();
}

// The previous close from which the day could rise to `close`. Prices far from today's are pulled back towards it.
Price History::previousFor(Price close, double rise) const {
  const double home = 0.003 * std::log(double(close) / security_.previousClose);
  const int percent = limitPercent(security_);
  // The estimate may lie too far away for the day's limits. Under a limit of ten percent a close
  // of 1100 can't follow 995, so the loop raises the previous close unit by unit to 1000.
  Price previous = toTick(security_, close * std::exp(-rise - home));
  while (!limitsAround(security_, previous, percent).holds(close)) previous += close > previous ? 1 : -1;
  return previous;
}

}  // namespace market
