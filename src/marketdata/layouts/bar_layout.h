// Where the values of one bar stand. Only the sources of this room include this header.
#pragma once

#include "marketdata/kline_bars.h"
#include "marketdata/layouts/record_layout.h"

namespace marketdata {

constexpr std::size_t barSize = 36;

void layout(const auto& record, Like<Bar> auto& bar) {
  record.i32(0, bar.date);
  record.i32(4, bar.second);
  record.f32(8, bar.open);
  record.f32(12, bar.high);
  record.f32(16, bar.low);
  record.f32(20, bar.close);
  record.f32(24, bar.amount);
  record.f32(28, bar.volume);
  record.f32(32, bar.word);
}

}  // namespace marketdata
