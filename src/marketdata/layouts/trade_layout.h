// Where the values of one trade stand. Only the sources of this room include this header.
#pragma once

#include "marketdata/layouts/record_layout.h"
#include "marketdata/trades.h"

namespace marketdata {

constexpr std::size_t tradeSize = 18;

void tradeFields(const auto& record, Like<TickInfo> auto& trade, bool hongKong) {
  record.i32(0, trade.second);
  record.f32(4, trade.nowPrice);
  record.u32(8, trade.nowVol);
  record.i32(12, trade.volinstock_dif);
  if (hongKong) {
    record.i8(16, trade.hkttflag);
    record.i8(17, trade.hkinoutflag);
  } else {
    record.i16(16, trade.inOutFlag);
  }
}

}  // namespace marketdata
