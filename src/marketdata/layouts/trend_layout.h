// Where the values of minutes and auction points stand. Only the sources of this room include this header.
#pragma once

#include "marketdata/layouts/record_layout.h"
#include "marketdata/trend_day.h"
#include "securities/market_numbers.h"

namespace marketdata {

constexpr std::size_t minuteSize = 18, pastMinuteSize = 14, auctionPointSize = 16;

inline void minuteVolume(const RecordReader& record, std::int64_t& volume) {
  constexpr std::int64_t impossible = 4'000'000'000;
  record.u32(10, volume);
  if (volume >= impossible) volume = 0;
}
inline void minuteVolume(const RecordWriter& record, std::int64_t volume) { record.u32(10, volume); }

// A minute of one day. Its last value depends on the market.
void minuteFields(const auto& record, Like<TrendMinute> auto& minute, int market) {
  record.i16(0, minute.minute);
  record.f32(2, minute.price);
  record.f32(6, minute.average);
  minuteVolume(record, minute.volume);
  if (securities::isMainland(market))
    record.f32(14, minute.lead);
  else
    record.u32(14, minute.openInterest);
}

// A minute among those of several days.
void pastMinuteFields(const auto& record, Like<TrendMinute> auto& minute) {
  record.i16(0, minute.minute);
  record.f32(2, minute.price);
  record.f32(6, minute.average);
  record.i32(10, minute.volume);
}

void layout(const auto& record, Like<AuctionPoint> auto& point) {
  record.u32(0, point.second);
  record.f32(4, point.price);
  record.u32(8, point.matched);
  record.i32(12, point.unmatched);
}

}  // namespace marketdata
