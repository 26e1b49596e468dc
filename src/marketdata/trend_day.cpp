/*
 * Lays out the minutes of one day, the points of a call auction and the minutes of several days,
 * as requests and answers. As each layout both reads and writes, a changed offset moves the field
 * in both directions at once. Heads go before lists, since they carry the counts, flags and market
 * that the lists and trailers need. For several days, shownDays then picks the days worth showing
 * from the fixed table of five.
 */
#include "marketdata/trend_day.h"

#include "marketdata/layouts/quote_blocks_layout.h"
#include "marketdata/layouts/trend_layout.h"

namespace marketdata {
void layout(auto& body, Like<TrendDayRequest> auto& request) {
  const auto record = body.record(40);
  record.function(request.function);
  record.security(2, request.security);
  record.i32(26, request.date);
  record.u8(30, request.trailer);
  record.u8(31, request.untilHalfPastThree);
}

void layout(auto& body, Like<TrendDayAnswer> auto& answer) {
  // Both are taken from the answer when writing and replaced by the head when reading, before the
  // list and the block use them.
  auto count = body.count(answer.minutes);
  bool trailer = body.has(answer.trailer);
  const auto head = body.record(35);
  head.security(0, answer.security);
  head.i32(24, answer.date);
  head.u8(28, trailer);
  head.f32(29, answer.previousClose);
  head.i16(33, count);
  // The market goes along because the fields of a minute depend on it; it has to be read from the
  // head first.
  body.list(count, answer.minutes, minuteSize,
            [&](const auto& record, auto& minute) { minuteFields(record, minute, answer.security.market); });
  body.block(trailer, answer.trailer, trailerSize);
}

void layout(auto& body, Like<CallAuctionRequest> auto& request) {
  const auto record = body.record(44);
  record.function(request.function);
  record.security(2, request.security);
  // Bytes 26 to 29, which hold the date in the request for one day, are passed over here.
  record.u32(30, request.wanted);
}

void layout(auto& body, Like<CallAuctionAnswer> auto& answer) {
  auto count = body.count(answer.points);
  const auto head = body.record(36);
  head.security(0, answer.security);
  head.i16(24, count);
  body.list(count, answer.points, auctionPointSize);
}

void layout(auto& body, Like<TrendDaysRequest> auto& request) {
  const auto record = body.record(40);
  record.function(request.function);
  record.security(2, request.security);
  // The days take two bytes where the request for one day has its trailer flag, so both flags sit
  // two bytes further on.
  record.i16(30, request.days);
  record.u8(32, request.trailer);
  record.u8(33, request.untilHalfPastThree);
}

void layout(auto& body, Like<TrendDaysAnswer> auto& answer) {
  auto count = body.count(answer.minutes);
  bool trailer = body.has(answer.trailer);
  const auto head = body.record(71);
  head.security(0, answer.security);
  // Dates and closes are two separate arrays, not pairs: day 2 has its date at 32 and its close at
  // 52. Five entries fill 24 to 63, right up to the day count at 64.
  for (std::size_t i = 0; i < answer.days.size(); ++i) {
    head.i32(24 + 4 * i, answer.days[i].date);
    head.f32(44 + 4 * i, answer.days[i].previousClose);
  }
  head.i16(64, answer.dayCount);
  head.u8(66, trailer);
  head.i16(67, answer.minutesADay);
  head.i16(69, count);
  body.list(count, answer.minutes, pastMinuteSize,
            [](const auto& record, auto& minute) { pastMinuteFields(record, minute); });
  body.block(trailer, answer.trailer, trailerSize);
}

// Filters before it cuts, so a day without data takes no place from a later one that has some. The
// order stays latest first.
std::vector<TrendDaysAnswer::Day> TrendDaysAnswer::shownDays() const {
  std::vector<Day> shown;
  std::copy_if(days.begin(), days.end(), std::back_inserter(shown),
               [](const Day& day) { return day.previousClose >= 0.00001f; });
  // Without a usable length from the answer, a day counts as 240 minutes; this also keeps the
  // division below from dividing by 0.
  const std::size_t length = minutesADay > 0 ? static_cast<std::size_t>(minutesADay) : 240;
  // Rounds up, so a day that has only begun counts: 500 minutes at 240 a day give 739 / 240 = 3
  // days. No minutes give no days. The minimum keeps resize from adding empty days.
  shown.resize(std::min(shown.size(), (minutes.size() + length - 1) / length));
  return shown;
}

// Instantiated here because the layouts above are visible only in this source.
template std::optional<std::string> write(const TrendDayRequest&);
template std::optional<TrendDayRequest> read(std::string_view);
template std::optional<std::string> write(const TrendDayAnswer&);
template std::optional<TrendDayAnswer> read(std::string_view);
template std::optional<std::string> write(const CallAuctionRequest&);
template std::optional<CallAuctionRequest> read(std::string_view);
template std::optional<std::string> write(const CallAuctionAnswer&);
template std::optional<CallAuctionAnswer> read(std::string_view);
template std::optional<std::string> write(const TrendDaysRequest&);
template std::optional<TrendDaysRequest> read(std::string_view);
template std::optional<std::string> write(const TrendDaysAnswer&);
template std::optional<TrendDaysAnswer> read(std::string_view);

}  // namespace marketdata
