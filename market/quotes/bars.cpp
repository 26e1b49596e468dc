// The bars of a K-line chart: days as they were, longer periods folded from them, minutes of the last hundred days,
// seconds of today.
#include <algorithm>
#include <bit>
#include <cmath>
#include <span>

#include "market/quotes/handlers.h"
#include "market/quotes/quote_fields.h"
#include "market/world/calendar.h"

namespace market {

using marketdata::Bar;
using marketdata::BarPeriod;
using marketdata::BarsRequest;

namespace {

// Limits the past days in minute charts; today comes on top.
constexpr std::size_t minuteDays = 100;

// Seconds, minutes or days that a bar covers.
int lengthOf(const BarsRequest& request) {
  switch (request.period) {
    case BarPeriod::minutes5: return 5;
    case BarPeriod::minutes15: return 15;
    case BarPeriod::minutes30: return 30;
    case BarPeriod::minutes60: return 60;
    case BarPeriod::severalSeconds:
    case BarPeriod::severalMinutes:
    // At least 1, since the callers divide by the length.
    case BarPeriod::severalDays: return std::max(request.multiple, 1);
    default: return 1;
  }
}

bool isOfMinutes(BarPeriod period) {
  // The first comparison relies on the order of the enumerators: whatever is declared up to
  // minutes60 counts as minutes.
  return period <= BarPeriod::minutes60 || period == BarPeriod::minute || period == BarPeriod::severalMinutes;
}

// What the days of one week, month, quarter or year have in common.
int groupOf(BarPeriod period, int date) {
  const int month = date / 100;
  switch (period) {
    // Goes back to the day whose weekday is 1: that day stays where it is, and weekday 0 goes back
    // six days.
    case BarPeriod::week: return addDays(date, -(weekday(date) + 6) % 7);
    case BarPeriod::month: return month;
    // Numbers quarters without gaps across years: 202605 gives 2026 * 4 + 4 / 3 = 8105.
    case BarPeriod::quarter: return month / 100 * 4 + (month % 100 - 1) / 3;
    default: return month / 100;
  }
}

bool isFolded(BarPeriod period) {
  return period == BarPeriod::week || period == BarPeriod::month || period == BarPeriod::quarter ||
         period == BarPeriod::year;
}

// Collects bars of days or minutes, each already adjusted for dividends, then folds them into
// longer periods and scales the volumes last. It keeps references to the security and the request,
// so both have to outlive it.
class Bars {
 public:
  Bars(World& world, const Security& security, const BarsRequest& request)
      : world_(world), security_(security), request_(request), history_(world.history(security)) {}

  // The earliest first; at least as many as the request needs, if there are.
  std::vector<Bar> make() {
    // Skipped bars have to be made as well, because the answer cuts its page from the latest end.
    const auto needed = std::size_t(std::max(request_.skip, 0)) + std::size_t(std::clamp(request_.wanted, 0, 10'000));
    if (request_.period == BarPeriod::severalSeconds) return secondsOfToday();
    std::vector<Bar> bars = isOfMinutes(request_.period) ? minutes(needed) : days(needed);
    if (request_.period == BarPeriod::severalDays) bars = foldByCount(bars);
    if (isFolded(request_.period)) bars = foldByDate(bars);
    // Bars count shares, but those of an index its members' lots.
    const std::int64_t unit = isIndex(security_.kind) ? security_.unit : 1;
    for (Bar& bar : bars) bar.volume /= float(unit * marketdata::volumeFactor(request_.period));
    return bars;
  }

 private:
  // Contracts carry their open interest and the price of settlement in place of money and capital.
  Bar barOf(int date, const MinuteBar& prices) const {
    const bool contract = hasOpenInterest(security_);
    // A level rather than a flow: the previous figure plus what net buying has opened since.
    const std::int64_t openInterest = previousOpenInterest(security_) + openedBy(prices.netBought);
    return {.date = date,
            .open = float(security_.money(prices.open)),
            .high = float(security_.money(prices.high)),
            .low = float(security_.money(prices.low)),
            .close = float(security_.money(prices.close)),
            .amount = float(contract ? double(openInterest) : prices.totals.amount),
            .volume = float(prices.totals.shares),
            .word = contract ? float(averageOf(security_, prices.totals)) : 0};
  }

  // The later one goes on where the earlier one ended.
  void append(Bar& bar, const Bar& later) const {
    // A folded bar carries the date and second of its last part, which still belongs to the same
    // group when foldByDate compares it with the next day.
    bar.date = later.date;
    bar.second = later.second;
    bar.high = std::max(bar.high, later.high);
    bar.low = std::min(bar.low, later.low);
    bar.close = later.close;
    // Open interest is a level, so the later value replaces the earlier one, while money adds up.
    bar.amount = hasOpenInterest(security_) ? later.amount : bar.amount + later.amount;
    bar.volume += later.volume;
    // A minus sign marks a dividend and has to survive folding: -500 followed by 600 gives -600.
    bar.word = bar.word < 0 ? -std::abs(later.word) : later.word;
  }

  std::vector<Bar> days(std::size_t needed) {
    // Weeks, months and years differ in trading days, so folding by date asks for as much history
    // as there is. Groups by count need exactly their length in days for each bar.
    const std::size_t wanted = isFolded(request_.period) ? History::mostDays : needed * std::size_t(lengthOf(request_));
    const std::span<const DayBar> past = history_.days(wanted);
    std::vector<Bar> bars;
    bars.reserve(past.size() + 1);
    // The history gives the latest day first, while bars run from the earliest.
    for (auto day = past.rbegin(); day != past.rend(); ++day) {
      bars.push_back(barOf(day->date, {0, day->open, day->high, day->low, day->close, day->totals}));
      if (isShare(security_.kind)) bars.back().word = capitalWord(day->floatShares, day->hasDividend);
      adjust(bars.back());
    }
    const Tape& tape = world_.tape(security_);
    // Without a trade today there is no bar for today, and the chart ends with the last past day.
    if (tape.open == 0) return bars;
    bars.push_back(barOf(
        world_.date(), {0, tape.open, tape.high, tape.low, tape.last, tape.totals, tape.boughtAtAsk - tape.soldAtBid}));
    const auto& dividends = history_.dividends();
    const bool hasDividend = !dividends.empty() && dividends.back().date == world_.date();
    if (isShare(security_.kind)) bars.back().word = capitalWord(security_.floatShares, hasDividend);
    adjust(bars.back());
    return bars;
  }

  // The float capital, negative on the day of a dividend.
  static float capitalWord(std::int64_t floatShares, bool hasDividend) {
    return float(double(floatShares) / 10'000) * (hasDividend ? -1.0f : 1.0f);
  }

  std::vector<Bar> minutes(std::size_t needed) {
    const TradingDay& day = world_.dayOf(security_);
    // Estimates how many past days to fetch. With 240 minutes a day and bars of 5, a day holds 48,
    // so 100 needed bars ask for 100 / 48 + 1 = 3 days. The minimum of 1 covers bars longer than a
    // day.
    const std::size_t perDay = std::max<std::size_t>(day.minutes() / std::size_t(lengthOf(request_)), 1);
    const std::span<const DayBar> past = history_.days(std::min(needed / perDay + 1, minuteDays));
    std::vector<Bar> bars;
    for (auto date = past.rbegin(); date != past.rend(); ++date) addMinutes(date->date, history_.minutes(*date), bars);
    addMinutes(world_.date(), minutesOfToday(), bars);
    return bars;
  }

  void addMinutes(int date, const std::vector<MinuteBar>& minutes, std::vector<Bar>& bars) const {
    const TradingDay& day = world_.dayOf(security_);
    const int length = lengthOf(request_);
    for (const MinuteBar& minute : minutes) {
      Bar bar = barOf(date, minute);
      // The last minute that the bar covers, cut off at the end of the day: minute 7 with a length
      // of 5 gives (1 + 1) * 5 - 1 = 9.
      const int last = std::min((minute.minute / length + 1) * length, int(day.minutes())) - 1;
      // Bars are stamped with their end, hence the 60. Adding a day before the remainder brings
      // negative seconds into the range from 0 to 86'399.
      bar.second = (day.beginOf(std::size_t(last)) + 60 + 86'400) % 86'400;
      adjust(bar);
      // The first minute of a day may lie inside a group when trading started late. It still has
      // to begin a bar, or it would be joined to the day before or to an empty list.
      const bool begins = minute.minute % length == 0 || &minute == &minutes.front();
      if (begins)
        bars.push_back(bar);
      else
        append(bars.back(), bar);
    }
  }

  std::vector<MinuteBar> minutesOfToday() const {
    const TradingDay& day = world_.dayOf(security_);
    const Tape& tape = world_.tape(security_);
    const std::vector<TapeMinute> totals = tape.minutes(day.begun(world_.second()));
    std::vector<MinuteBar> bars;
    // Runs along with the minutes instead of searching anew for each, so it relies on trades being
    // in order of time.
    auto trade = tape.trades().begin();
    Totals before;
    for (std::size_t i = 0; i < totals.size(); ++i) {
      if (totals[i].last == 0) continue;  // before the first trade
      // A minute without trades becomes a flat bar at the previous close.
      const Price open = bars.empty() ? tape.open : bars.back().close;
      MinuteBar bar{int(i), open, open, open, totals[i].last, {}};
      for (bool first = true; trade != tape.trades().end() && day.minuteOf(trade->second) == i;
           ++trade, first = false) {
        if (first) bar.open = bar.high = bar.low = trade->price;
        bar.high = std::max(bar.high, trade->price);
        bar.low = std::min(bar.low, trade->price);
      }
      // The tape's totals run through the day, so a minute's share is the difference from the
      // minute before.
      bar.totals = {totals[i].totals.shares - before.shares, totals[i].totals.amount - before.amount};
      before = totals[i].totals;
      bar.netBought = totals[i].netBought;
      bars.push_back(bar);
    }
    return bars;
  }

  // Seconds without a trade have no bar.
  std::vector<Bar> secondsOfToday() const {
    const int length = lengthOf(request_), begin = world_.dayOf(security_).begin();
    std::vector<Bar> bars;
    for (const Trade& trade : world_.tape(security_).trades()) {
      const Price price = trade.price;
      Bar bar = barOf(world_.date(),
                      {0, price, price, price, price, {trade.shares, security_.money(price) * double(trade.shares)}});
      // Stamped with the end of its interval: with a start at 34'200 and a length of 5, a trade at
      // 34'207 falls into the bar of 34'210.
      bar.second = (begin + ((trade.second - begin) / length + 1) * length + 86'400) % 86'400;
      adjust(bar);
      if (!bars.empty() && bars.back().second == bar.second)
        append(bars.back(), bar);
      else
        bars.push_back(bar);
    }
    return bars;
  }

  // Forward leaves the latest prices as they are, backward the earliest.
  void adjust(Bar& bar) const {
    const auto& dividends = history_.dividends();
    // The first dividend after the bar's date. One on that very date counts as already contained
    // in the prices, so forward leaves it out and backward includes it.
    const auto next = std::upper_bound(dividends.begin(), dividends.end(), bar.date,
                                       [](int date, const Dividend& d) { return date < d.date; });
    if (request_.adjustment == BarsRequest::forward)
      for (auto dividend = next; dividend != dividends.end(); ++dividend) apply(*dividend, false, bar);
    if (request_.adjustment == BarsRequest::backward)
      for (auto dividend = next; dividend != dividends.begin();) apply(*--dividend, true, bar);
  }

  // Takes a dividend out of the prices, or puts it back in.
  void apply(const Dividend& dividend, bool backIn, Bar& bar) const {
    // Cash is in thousandths and the bonus is per ten shares. Cash 500 and bonus 2 turn 12.5 into
    // (12.5 - 0.5) / 1.2 = 10, and backward 10 * 1.2 + 0.5 gives 12.5 again.
    const float cash = float(dividend.cash) / 1000, growth = 1 + float(dividend.bonus) / 10;
    for (float* price : {&bar.open, &bar.high, &bar.low, &bar.close})
      *price = backIn ? *price * growth + cash : (*price - cash) / growth;
    // Shares move against the price: forward with a growth of 1.2 makes 1200 out of 1000.
    if (request_.adjustVolumes) bar.volume *= backIn ? 1 / growth : growth;
  }

  std::vector<Bar> foldByDate(const std::vector<Bar>& days) const {
    std::vector<Bar> bars;
    for (const Bar& day : days) {
      // Only the last bar is compared, so the days have to come in order of date.
      const bool sameGroup =
          !bars.empty() && groupOf(request_.period, bars.back().date) == groupOf(request_.period, day.date);
      if (sameGroup)
        append(bars.back(), day);
      else
        bars.push_back(day);
    }
    return bars;
  }

  // Groups of days count from the latest one, so that they stay whole while older ones are fetched.
  std::vector<Bar> foldByCount(const std::vector<Bar>& days) const {
    const auto length = std::size_t(lengthOf(request_));
    std::vector<Bar> bars;
    // The incomplete group at the old end is dropped: of 11 days in groups of 5, day 0 goes, and 1
    // to 5 and 6 to 10 remain. Fewer days than one group give no bar.
    for (std::size_t i = days.size() % length; i < days.size(); ++i) {
      if ((i - days.size() % length) % length == 0)
        bars.push_back(days[i]);
      else
        append(bars.back(), days[i]);
    }
    return bars;
  }

  World& world_;
  const Security& security_;
  const BarsRequest& request_;
  History& history_;
};

// Market 33 gives the daily value of an exchange fund.
const Security* fundOf(const World& world, const std::string& code) {
  // A code may stand in both markets, so the one in market 1 counts only if it is a fund;
  // otherwise market 0 is asked.
  const Security* fund = world.find(1, code);
  return fund && fund->kind == Kind::fund ? fund : world.find(0, code);
}

}  // namespace

// An unknown security gets an answer without bars that still repeats the security, period and
// offset of the request.
marketdata::BarsAnswer answer(World& world, const BarsRequest& request) {
  constexpr int fundValues = 33;
  marketdata::BarsAnswer answer{.security = request.security, .period = request.period, .offset = request.skip};
  const bool values = request.security.market == fundValues;
  const Security* security = values ? fundOf(world, request.security.code) : find(world, request.security);
  if (!security) return answer;

  const std::vector<Bar> bars = Bars(world, *security, request).make();
  // The offset counts back from the latest bar: of 300 bars, skipping 50 and wanting 100 returns
  // 150 to 249. Skipping more than there are returns none.
  const std::size_t end = bars.size() - std::min(std::size_t(std::max(request.skip, 0)), bars.size());
  const std::size_t count = std::min({end, std::size_t(std::max(request.wanted, 0)), mostEntries(36)});
  answer.bars.assign(bars.begin() + std::ptrdiff_t(end - count), bars.begin() + std::ptrdiff_t(end));
  for (Bar& bar : answer.bars) {
    if (values) bar.open = bar.high = bar.low = bar.close;
    // The same four bytes then hold an integer instead of a float, so no arithmetic on the volume
    // may follow. The cap keeps the conversion within 32 bits, beyond which it would be undefined.
    if (!request.floatVolumes) bar.volume = std::bit_cast<float>(std::int32_t(std::min(bar.volume, 2e9f)));
    if (!request.floatCapital) bar.word = 0;
  }
  // Only the page with the latest bars carries it.
  if (request.trailer && request.skip == 0) answer.trailer = trailerOf(world, *security);
  return answer;
}

}  // namespace market
