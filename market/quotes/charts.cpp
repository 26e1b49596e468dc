// The minutes of one or several days, the points of the opening auction, and dividends.
#include <algorithm>
#include <span>

#include "market/quotes/handlers.h"
#include "market/quotes/quote_fields.h"

namespace market {
namespace {

constexpr int threeOClock = 15 * 60;  // minutes after midnight

// Minutes so far of a day, its volumes as differences of the totals.
std::vector<marketdata::TrendMinute> minutesOf(const Security& security, const TradingDay& day,
                                               const std::vector<TapeMinute>& tape) {
  // The tape holds running totals, and its positions alone tell the time: entry i must be the i-th
  // trading minute of the day, without gaps.
  std::vector<marketdata::TrendMinute> minutes;
  minutes.reserve(tape.size());
  // An index is compared with itself five minutes earlier, or with the first minute while there
  // are fewer: minute 20 with minute 15, minute 3 with minute 0. The first minute therefore shows
  // 0.
  constexpr std::size_t leadMinutes = 5;
  // A lead of 0 means there is none yet, and the previous close takes its place.
  const auto unweighted = [&](std::size_t i) {
    return security.money(tape[i].lead ? tape[i].lead : security.previousClose);
  };
  std::int64_t before = 0;
  double rates = 0;  // of a repurchase times their volumes; its money doesn't hold them
  for (std::size_t i = 0; i < tape.size(); ++i) {
    const TapeMinute& minute = tape[i];
    const std::int64_t volume = minuteVolumeOf(security, minute.totals);
    // Until the first trade there is no last price, so the line starts at the previous close.
    const double price = security.money(minute.last ? minute.last : security.previousClose);
    // Each minute's rate is weighted with that minute's volume: 100 at 1.5 and then 300 at 1.7
    // make 660, and divided by 400 an average of 1.65.
    rates += price * double(volume - before);
    // Three sources of the average line: the unweighted lead for an index, the weighted rate for a
    // repurchase, and money by volume for the rest. The lower bound of 1 avoids dividing by zero
    // before the first trade; the average is then 0 and gives way to the price below.
    const double average = isIndex(security.kind)              ? unweighted(i)
                           : security.kind == Kind::repurchase ? rates / double(std::max<std::int64_t>(volume, 1))
                                                               : averageOf(security, minute.totals);
    // Which way the members have gone of late; charts paint it as bars above and below the previous close.
    const double lead = isIndex(security.kind) ? unweighted(i) - unweighted(i - std::min(i, leadMinutes)) : 0;
    minutes.push_back(
        {.minute = day.wireMinute(i),
         .price = float(price),
         .average = float(average > 0 ? average : price),
         .volume = volume - before,
         .lead = float(lead),
         .openInterest = hasOpenInterest(security) ? previousOpenInterest(security) + openedBy(minute.netBought) : 0});
    // Totals of 300, 500 and 500 thus become volumes of 300, 200 and 0.
    before = volume;
  }
  return minutes;
}

std::vector<marketdata::TrendMinute> today(World& world, const Security& security) {
  const TradingDay& day = world.dayOf(security);
  return minutesOf(security, day, world.tape(security).minutes(day.begun(world.second())));
}

std::vector<marketdata::TrendMinute> pastDay(World& world, const Security& security, const DayBar& bar) {
  std::vector<TapeMinute> tape;
  Totals totals;
  // History has the figures of each minute by itself, while minutesOf takes differences of running
  // totals, so they are summed up first.
  for (const MinuteBar& minute : world.history(security).minutes(bar)) {
    totals.shares += minute.totals.shares;
    totals.amount += minute.totals.amount;
    // An index moves less than its members do when each counts alike.
    const Price unweighted = minute.close + (minute.close - bar.previousClose) / 4;
    // With a previous close of 1000 and a close of 1040 the lead is 1050. It is set for every kind
    // of security, but minutesOf reads it for an index alone.
    tape.push_back({.last = minute.close, .lead = unweighted, .totals = totals});
  }
  return minutesOf(security, world.dayOf(security), tape);
}

// The minutes of a past day come with the quote at its close.
void turnBackTo(marketdata::QuoteTrailer& trailer, const Security& security, const DayBar& bar, float average) {
  const auto money = [&](Price price) { return float(security.money(price)); };
  // The new value is complete before it is assigned, so name, decimals, index and industry can be
  // read from the old one. Fields not listed fall back to their defaults, so that no figure of
  // today stays beside those of the past day.
  trailer = {.name = trailer.name,
             .decimals = trailer.decimals,
             .index = trailer.index,
             .date = bar.date,
             .previousClose = money(bar.previousClose),
             .open = money(bar.open),
             .high = money(bar.high),
             .low = money(bar.low),
             .last = money(bar.close),
             .volume = lotsOf(security, bar.totals.shares),
             .amount = float(bar.totals.amount),
             .average = average,
             .industry = trailer.industry};
}

// Bonds trade on until 15:30, which not every chart has room for.
void endAtThree(const Security& security, std::vector<marketdata::TrendMinute>& minutes) {
  // The minute of 15:00 itself stays, as only later ones are erased. Other kinds keep their
  // minutes untouched.
  if (security.kind == Kind::bond || security.kind == Kind::repurchase)
    std::erase_if(minutes, [](const marketdata::TrendMinute& minute) { return minute.minute > threeOClock; });
}

}  // namespace

marketdata::TrendDayAnswer answer(World& world, const marketdata::TrendDayRequest& request) {
  marketdata::TrendDayAnswer answer{.security = request.security, .date = request.date ? request.date : world.date()};
  const Security* security = find(world, request.security);
  if (!security) return answer;
  // This is the quote of now; for a past day the loop below replaces its figures.
  if (request.trailer) answer.trailer = trailerOf(world, *security);
  if (answer.date == world.date()) {
    answer.previousClose = float(security->money(security->previousClose));
    answer.minutes = today(world, *security);
  }
  // Today needs no history and asks for 0 days. A past date that isn't found leaves the minutes
  // empty.
  for (const DayBar& bar : world.history(*security).days(answer.date == world.date() ? 0 : History::mostDays)) {
    if (bar.date != answer.date) continue;
    answer.previousClose = float(security->money(bar.previousClose));
    answer.minutes = pastDay(world, *security, bar);
    if (answer.trailer) turnBackTo(*answer.trailer, *security, bar, answer.minutes.back().average);
  }
  // Cutting comes after the trailer has taken its average from the last minute, so a bond's
  // average still covers the trading until 15:30.
  if (!request.untilHalfPastThree) endAtThree(*security, answer.minutes);
  return answer;
}

marketdata::TrendDaysAnswer answer(World& world, const marketdata::TrendDaysRequest& request) {
  marketdata::TrendDaysAnswer answer{.security = request.security};
  const Security* security = find(world, request.security);
  if (!security) return answer;
  // The limit is also the size of the answer's array of days, which keeps the index in add within
  // bounds.
  const auto wanted = std::size_t(std::clamp(request.days, 0, int(answer.days.size())));
  const auto add = [&](int date, Price previousClose, std::vector<marketdata::TrendMinute> minutes) {
    if (!request.untilHalfPastThree) endAtThree(*security, minutes);
    const bool fits = answer.minutes.size() + minutes.size() <= mostEntries(14);
    // A day goes in whole or not at all. An empty one, such as today before trading begins,
    // doesn't use up a place.
    if (minutes.empty() || std::size_t(answer.dayCount) >= wanted || !fits) return;
    answer.days[std::size_t(answer.dayCount++)] = {date, float(security->money(previousClose))};
    answer.minutes.insert(answer.minutes.end(), minutes.begin(), minutes.end());
  };
  add(world.date(), security->previousClose, today(world, *security));
  // Today may have been left out, so as many past days are asked for as are wanted in all; add
  // turns away the surplus one. The days follow each other from the newest back, each with its
  // minutes in rising order.
  for (const DayBar& bar : world.history(*security).days(wanted))
    add(bar.date, bar.previousClose, pastDay(world, *security, bar));

  const TradingDay& day = world.dayOf(*security);
  // A full day is laid out just to be counted. It gets the same cut at three as the days above, so
  // that the count agrees with the minutes sent for a finished day.
  std::vector<marketdata::TrendMinute> whole(day.minutes());
  for (std::size_t i = 0; i < whole.size(); ++i) whole[i].minute = day.wireMinute(i);
  if (!request.untilHalfPastThree) endAtThree(*security, whole);
  answer.minutesADay = int(whole.size());
  if (request.trailer) answer.trailer = trailerOf(world, *security);
  return answer;
}

marketdata::CallAuctionAnswer answer(World& world, const marketdata::CallAuctionRequest& request) {
  marketdata::CallAuctionAnswer answer{.security = request.security};
  const Security* security = find(world, request.security);
  if (!security) return answer;
  const std::vector<AuctionPoint> points = world.auction(*security);
  // The smallest of the three limits never exceeds the number of points, as last() requires. When
  // points are left out, they are the earliest.
  const std::size_t count = std::min({points.size(), std::size_t(std::max(request.wanted, 0)), mostEntries(16)});
  for (const AuctionPoint& point : std::span(points).last(count))
    answer.points.push_back({point.second, float(security->money(point.match.price)),
                             lotsOf(*security, point.match.matched), int(lotsOf(*security, point.match.unmatched))});
  return answer;
}

marketdata::CapitalChangesAnswer answer(World& world, const marketdata::CapitalChangesRequest& request) {
  marketdata::CapitalChangesAnswer answer{.security = request.security};
  const Security* security = find(world, request.security);
  if (!security) return answer;
  // Cash is kept in hundredths, so 250 is sent as 2.5; bonus shares go out unscaled.
  for (const Dividend& dividend : world.history(*security).dividends())
    answer.changes.push_back(
        {.date = dividend.date, .cash = float(dividend.cash / 100.0), .bonusShares = float(dividend.bonus)});
  return answer;
}

}  // namespace market
