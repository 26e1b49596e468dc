/*
 * Turns the chart's records into the engine's bars, one for one for candles, but with gaps for
 * minutes that have nothing to show. `places` then links each bar to its minute, and `at` searches
 * it. The fields `amount` and `extra` change their meaning with the security: they may hold
 * integers as raw bits, which must be read back as bits and never calculated with.
 */
#include "ui/charts/indicators/formula_bars.h"

#include <QDate>
#include <algorithm>
#include <cstring>

#include "formula/engine/dates_and_periods.h"
#include "formula/functions/frame/security_class.h"
#include "formula/functions/frame/series.h"
#include "securities/index_codes.h"
#include "ui/charts/kline/model/breed.h"

namespace {

// The digits of `date` are year, month and day. Second 34260 of the day becomes 9:31:00.
tag_BarInfo barAtMoment(int date, int secondOfDay) {
  return {.year = std::uint16_t(date / 10000),
          .month = std::uint8_t(date / 100 % 100),
          .day = std::uint8_t(date % 100),
          .hour = std::uint8_t(secondOfDay / 3600),
          .minute = std::uint8_t(secondOfDay / 60 % 60),
          .second = std::uint8_t(secondOfDay % 60)};
}

// Keeps the bits of the integer, not its value as a float. Negative counts become 0.
float openInterestField(double contracts) { return std::bit_cast<float>(std::max(formula::truncated(contracts), 0)); }

float risingAndFallingField(const EVyrSinHqInfo& quote) {
  const auto count = [](const std::vector<std::uint32_t>& side) { return side.empty() ? 0 : side.front() & 0xFFFF; };
  // Buyers' count in the lower 16 bits, sellers' in the upper: 3 and 2 give 3 + 2 * 65536 =
  // 131075.
  return std::bit_cast<float>(count(quote.buyV) | count(quote.sellV) << 16);
}

int dateOfQuote(const EVyrSinHqInfo& quote) {
  return quote.hqdate > 0 ? quote.hqdate : QDate::currentDate().toString("yyyyMMdd").toInt();
}

}  // namespace

float turnoverOfMinute(const Minute_Unit& minute, const ChartSecurity& security) {
  // These kinds have a fixed amount of money per piece, so the price doesn't enter.
  if (const int money = securities::minuteVolumeUnit(security.kind); money > 1)
    return float(minute.nowvol) * float(money);
  // A repurchase lends 100 yuan a piece whatever its rate.
  const bool isRepurchase =
      security.volumeUnit == 10 &&
      securities::bondKindOf(security.market, security.code.toStdString()) == securities::Kind::ZQHG;
  if (isRepurchase) return float(minute.nowvol) * 1000;
  // A price of 10.5, a volume of 20 and a unit of 100 make 21000. Units below 1 count as 1.
  return minute.now * float(minute.nowvol) * std::max(security.volumeUnit, 1.0f);
}

const tag_BarInfo* FormulaBars::at(int place) const {
  // A negative place becomes a huge unsigned number and so fails the test as well.
  if (places.empty()) return std::size_t(place) < bars.size() ? &bars[std::size_t(place)] : nullptr;
  // `places` ascends, since the minutes are walked in order. With places 0, 3 and 4, minute 3
  // gives the second bar and minute 2 gives null.
  const auto found = std::ranges::lower_bound(places, place);
  return found != places.end() && *found == place ? &bars[std::size_t(found - places.begin())] : nullptr;
}

bool operator==(const FormulaBars& a, const FormulaBars& b) {
  // Compared as bytes, because raw bits in a float field can form a NaN, which never equals
  // itself.
  return a.length == b.length && a.period == b.period && a.adjustment == b.adjustment && a.places == b.places &&
         std::ranges::equal(std::as_bytes(std::span(a.bars)), std::as_bytes(std::span(b.bars)));
}

FormulaBars formulaBarsOf(std::span<const Analyse_Unit> bars, int period, int adjustment, const SecurityFacts& facts) {
  const ChartSecurity& security = facts.security();
  const bool hasOpenInterest = IsVolInStock(security.kind);
  const bool isIndex = formula::IsIndexCode(security.code.toStdString(), security.market);
  const float moneyUnit = formula::amountDivisorOf(security.market);
  FormulaBars result{.length = int(bars.size()), .period = period, .adjustment = adjustment};
  result.bars.reserve(bars.size());
  for (const Analyse_Unit& source : bars) {
    tag_BarInfo bar = barAtMoment(source.date, source.time);
    bar.open = source.openp;
    bar.high = source.highp;
    bar.low = source.lowp;
    bar.close = source.closep;
    // Open interest must not be multiplied by the money unit, which would destroy its bits.
    bar.amount = hasOpenInterest ? openInterestField(source.fVolInStock) : source.amount * moneyUnit;
    bar.volume = source.volumn;
    // An index keeps 0 here, but its last bar gets the counts below if it has the quote's date.
    bar.extra = isIndex ? 0 : std::abs(source.fSettle);
    result.bars.push_back(bar);
  }
  // No server tells how many securities rose and fell on earlier days.
  if (isIndex && !bars.empty() && bars.back().date == facts.quote().hqdate)
    result.bars.back().extra = risingAndFallingField(facts.quote());
  return result;
}

FormulaBars formulaBarsOf(std::span<const Minute_Unit> minutes, std::span<const int> dates, int minutesPerDay,
                          const SecurityFacts& facts) {
  FormulaBars result{.length = int(minutes.size()), .period = formula::period::minute};
  const bool isSuspended = facts.quote().has(QuoteFlag::suspended) || facts.quote().has(QuoteFlag::halted);
  // One minute with volume is enough to keep the bars. Otherwise the result has a length but no
  // bars, and `at` gives null everywhere.
  if (isSuspended && std::ranges::none_of(minutes, &Minute_Unit::nowvol)) return result;

  const ChartSecurity& security = facts.security();
  const int onlyDate = dateOfQuote(facts.quote());
  const float moneyUnit = formula::amountDivisorOf(security.market);
  for (std::size_t place = 0; place < minutes.size(); ++place) {
    const Minute_Unit& minute = minutes[place];
    // A quiet minute stays if it has a price and isn't the first.
    if (minute.nowvol == 0 && (place == 0 || minute.now < 0.00001f)) continue;
    // With 240 minutes a day, place 500 falls on day 2, counted from 0. Days beyond the last date
    // take the last date.
    const std::size_t day = minutesPerDay > 0 ? place / std::size_t(minutesPerDay) : 0;
    tag_BarInfo bar =
        barAtMoment(dates.empty() ? onlyDate : dates[std::min(day, dates.size() - 1)], minute.minute * 60);
    bar.open = bar.high = bar.low = bar.close = minute.now;
    bar.amount = IsVolInStock(security.kind) ? openInterestField(minute.volinstock)
                                             : turnoverOfMinute(minute, security) * moneyUnit;
    bar.volume = float(minute.nowvol) * std::max(security.volumeUnit, 1.0f);  // bars come in shares, minutes in lots
    bar.extra = minute.average;
    result.bars.push_back(bar);
    result.places.push_back(int(place));
  }
  // When no minute was left out, empty `places` let `at` index the bars directly.
  if (result.places.size() == minutes.size()) result.places.clear();
  return result;
}
