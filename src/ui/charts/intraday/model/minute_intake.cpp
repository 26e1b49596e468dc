/*
 * Turns server answers into the quote, days, minutes and auction points held in `state.series`.
 * Each taker of an answer first checks the chart's mode and leaves the state alone when it
 * refuses. The minute takers then set the quote before anything else, because finishIntake reads
 * it without a check while it closes gaps and settles the average. An overlay runs through
 * takeTrendDay on a state of its own. A live quote takes a shorter path: it rewrites the last
 * minute or appends one, then mends the whole row.
 */
#include "ui/charts/intraday/model/minute_intake.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "securities/index_codes.h"
#include "securities/market_numbers.h"
#include "ui/charts/intraday/model/price_range.h"

namespace {

using marketdata::QuoteTrailer;
using marketdata::TrendMinute;

// The 0 for NaN or infinity makes an average count as missing in mendMinutes, which then fills it
// in.
float finiteOrZero(float value) { return std::isfinite(value) ? value : 0; }

// The clamp comes before the narrowing: a negative count becomes 0, and one above 2147483647 stays
// there instead of wrapping.
int countAsInt(std::int64_t count) { return int(std::clamp<std::int64_t>(count, 0, std::numeric_limits<int>::max())); }

// Appends without clearing, so that takeTrendDays can call it once for each day.
void appendMinutes(std::vector<Minute_Unit>& minutes, std::span<const TrendMinute> sent) {
  for (const TrendMinute& minute : sent) {
    Minute_Unit& point = minutes.emplace_back();
    point.minute = std::int16_t(minute.minute);
    point.now = finiteOrZero(minute.price);
    point.average = finiteOrZero(minute.average);
    point.nowvol = minuteVolume(minute.volume);
    point.volinstock = countAsInt(minute.openInterest);
    point.lead = finiteOrZero(minute.lead);
  }
}

// A truncated answer has lost its quote. Its minutes are still shown, on the scale of the earlier quote or of the
// previous close in its header.
EVyrSinHqInfo quoteOfAnswer(const TrendState& state, const std::optional<QuoteTrailer>& trailer, float previousClose) {
  const TrendSecurity& security = state.security;
  if (!trailer && state.series.quote) return *state.series.quote;
  const QuoteTrailer standIn{.decimals = state.baseQuote ? state.baseQuote->xsflag : 2,
                             .index = securities::isIndex(security.kind),
                             .previousClose = previousClose};
  EVyrSinHqInfo quote = snapshotOf(trailer.value_or(standIn), security.market, security.code, security.name);
  // centreOnClose computes with closeP directly, where a NaN would spread to both ends of the
  // scale.
  for (float* price : {&quote.closeP, &quote.openP, &quote.maxP, &quote.minP, &quote.nowP, &quote.faverage})
    *price = finiteOrZero(*price);
  return quote;
}

// Needs `series.quote` to be set. The minutes may be empty.
void finishIntake(TrendState& state) {
  TrendSeries& series = state.series;
  // Drop a base quote of an earlier day: without a quote panel nothing would refresh its limits and bid.
  if (state.baseQuote && state.baseQuote->hqdate > 0 && state.baseQuote->hqdate < series.quote->hqdate)
    state.baseQuote.reset();
  if (series.minutes.empty()) return;
  // These markets show no volume for their latest minute.
  if (state.security.marketKind() == TrendMarket::foreignShares) series.minutes.back().nowvol = 0;
  // Mending comes first, for the next line may fall back on the last minute's average, which can
  // still be 0 here.
  mendMinutes(state);
  series.quote->fjj = series.quote->faverage > 0 ? series.quote->faverage : series.minutes.back().average;
}

// Replaces the quote's extremes with those of the minutes. A low of 0 means none yet, so prices 0,
// 10.2 and 9.8 give 10.2 and 9.8; without any price both become 0.
void takeExtremesOfMinutes(TrendSeries& series) {
  float high = 0, low = 0;
  for (const Minute_Unit& minute : series.minutes) {
    if (minute.now <= 0.001f) continue;
    high = std::max(high, minute.now);
    low = low > 0 ? std::min(low, minute.now) : minute.now;
  }
  series.quote->maxP = high;
  series.quote->minP = low;
}

// A new day is recognised by its opening time. Time going backwards isn't enough: night sessions precede the morning.
int lengthOfFirstDay(std::span<const TrendMinute> minutes) {
  // Opening times 570, 571, 570 give 2. If the opening doesn't come again, all minutes belong to
  // the first day.
  return int(std::ranges::find(minutes.subspan(1), minutes.front().minute, &TrendMinute::minute) - minutes.begin());
}

}  // namespace

bool takeTrendDay(TrendState& state, const marketdata::TrendDayAnswer& answer, int pastDate) {
  // A `pastDate` and a chart in past-day mode must come together; either one alone is refused.
  if (state.mode.showsSeveralDays() || state.mode.showsPastDay() != (pastDate != 0)) return false;
  TrendSeries& series = state.series;
  series.quote = quoteOfAnswer(state, answer.trailer, answer.previousClose);
  const int date = pastDate != 0 ? pastDate : series.quote->hqdate;
  // A chart that stays open overnight starts the next day with a new auction.
  const bool isNextDay = !series.days.empty() && series.days.front().date != 0 && series.days.front().date != date;
  if (isNextDay) series.auction.clear();
  series.auctionIsOver = !answer.minutes.empty() && !isNextDay;
  series.days = {{date, series.quote->closeP}};
  series.minutes.clear();
  appendMinutes(series.minutes, answer.minutes);
  // Runs before finishIntake, because mending may fill a gap with the previous close, which isn't
  // a price of that day.
  if (pastDate != 0) takeExtremesOfMinutes(series);
  finishIntake(state);
  return true;
}

bool takeTrendDays(TrendState& state, const marketdata::TrendDaysAnswer& answer) {
  if (!state.mode.showsSeveralDays() || state.mode.showsPastDay()) return false;
  const auto days = answer.shownDays();
  if (days.empty()) return false;
  TrendSeries& series = state.series;
  series.quote = quoteOfAnswer(state, answer.trailer, days.front().previousClose);
  // Never 0, since it is a divisor below.
  const int length = series.minutesADay = answer.minutesADay > 0 ? answer.minutesADay : 240;
  series.days.clear();
  series.minutes.clear();

  // The latest day comes first; its length is the total less the full days. In a truncated answer that sum doesn't
  // work, so its minutes are counted.
  const std::span<const TrendMinute> sent = answer.minutes;
  // With 5 days of 240 minutes and 1000 sent, the latest has 1000 - 4 * 240 = 40.
  const int latest = answer.cut ? lengthOfFirstDay(sent) : int(sent.size()) - length * (int(days.size()) - 1);
  // Counts only complete older days. A cut answer with 300 minutes and 40 for the latest day gives
  // 1 + 260 / 240 = 2, and the remaining 20 are dropped.
  const int wholeDays = 1 + (int(sent.size()) - latest) / length;
  // Runs backwards, so that days and minutes are stored oldest first. With 40 minutes in the
  // latest day, day 1 starts at 40 and day 2 at 280.
  for (int day = std::min({int(days.size()), wholeDays, state.mode.days}) - 1; day >= 0; --day) {
    series.days.push_back({days[std::size_t(day)].date, days[std::size_t(day)].previousClose});
    appendMinutes(series.minutes, day == 0
                                      ? sent.first(std::size_t(std::min(latest, length)))
                                      : sent.subspan(std::size_t(latest + length * (day - 1)), std::size_t(length)));
  }
  finishIntake(state);
  return true;
}

bool takeTrendAuction(TrendState& state, const marketdata::CallAuctionAnswer& answer) {
  if (state.mode.showsSeveralDays() || state.mode.showsPastDay()) return false;
  state.series.auction.clear();
  state.series.auctionFailures = 0;
  for (const marketdata::AuctionPoint& sent : answer.points) {
    Jhjj_Unit& point = state.series.auction.emplace_back();
    point.Second = sent.second;
    point.fPrice = finiteOrZero(sent.price);
    point.dwVolume = countAsInt(sent.matched);
    // Not clamped like the matched volume; trendRangesOf takes its absolute value.
    point.dwLeaveQty = sent.unmatched;
  }
  return true;
}

bool takeTrendOverlay(TrendState& state, const marketdata::TrendDayAnswer& answer, const QString& name) {
  TrendState index{
      .mode = state.mode,
      .security = {
          .market = answer.security.market, .code = QString::fromStdString(answer.security.code), .name = name}};
  if (!takeTrendDay(index, answer) || !index.series.quote) return false;
  state.series.overlay = TrendOverlay{*index.series.quote, std::move(index.series.minutes)};
  return true;
}

bool takeQuoteAsMinute(TrendState& state, const EVyrSinHqInfo& quote, int timeOfDay, int minutesLate) {
  if (state.mode.showsPastDay() || state.mode.showsSeveralDays()) return false;
  std::vector<Minute_Unit>& minutes = state.series.minutes;
  const int held = int(minutes.size());
  int number = state.security.hours.minuteOf(timeOfDay);
  // The quote is renewed even when no minute can be, and also when the function goes on to return
  // false.
  state.series.quote = quote;
  if (held == 0 || number < held) return true;
  // With 10 minutes held and a lag of 2, number 13 becomes 11 and is appended, while 14 becomes 12
  // and leaves a gap.
  if (number > held + 1) number -= minutesLate;
  if (number < held || number > held + 1) return false;
  // A minute begins where the last one ends, or after the break, and is named by its own end.
  if (number > held) minutes.push_back({.minute = std::int16_t(state.security.hours.endOfPeriod(number - 2, 1) + 1)});

  // The mainland counts shares in lots.
  const bool isMainland = securities::isMainland(state.security.market);
  const securities::Kind kind = state.security.kind;
  double volume = securities::isIndex(kind) ? quote.amount / securities::minuteVolumeUnit(kind) : double(quote.volume);
  // The quote counts the whole day, so the earlier minutes are taken off: a total of 1000 less 940
  // leaves 60 for this one.
  for (const Minute_Unit& earlier : std::span(minutes).first(minutes.size() - 1)) volume -= earlier.nowvol;
  const double shares = double(quote.volume) * (isMainland ? 100 : 1);
  Minute_Unit& minute = minutes.back();
  minute.now = finiteOrZero(quote.nowP);
  // 4e9 lies below the limit of 32 bits, so the conversion can't overflow. A negative rest becomes
  // 0.
  minute.nowvol = volume > 0 && volume < 4e9 ? std::uint32_t(volume) : 0;
  // 5000 lots are 500000 shares; an amount of 5250000 then gives 10.5. Without volume the 0 avoids
  // a division by zero.
  minute.average = finiteOrZero(quote.zsflag ? quote.faverage : shares > 0 ? float(quote.amount / shares) : 0);
  if (!isMainland) minute.volinstock = countAsInt(quote.volInstock);
  mendMinutes(state);
  return true;
}
