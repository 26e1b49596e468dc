// What the quote server sends by itself: the quote of a subscribed security (111), which also answers the stream
// request (4680), and the orders waiting at its best prices (112, see BestQueues).
//
//   4680                        record, 99 + 20 n
//    2  i16 market, [22] code    0  u16 market, [22] code
//   26  u8  levels              24  u8  n
//                               35  i32 time, i32 snapshot
//   push, after its header     43  f32 previous close, open, high, low, last, lead
//    0  u16 length, record      67  i32 volume, i32 odd shares
//                               75  f32 amount, i32 open interest, f32 fund value
//                               87  u8  side; 90 f32 after-hours volume
//                               99  n levels, as in the order book
#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "marketdata/quote_blocks.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

struct StreamRequest {
  static constexpr std::uint16_t function = 4680;

  SecurityKey security{};
  int levels = 5;
};

struct QuotePush {
  SecurityKey security{};
  int time = 0;
  int snapshot = 0;
  float previousClose = 0, open = 0, high = 0, low = 0, last = 0, lead = 0;
  std::int64_t volume = 0;
  int oddShares = 0;
  float amount = 0;
  std::int64_t openInterest = 0;
  float indicativeFundValue = 0;
  int side = 0;
  float afterHoursVolume = 0;
  std::vector<MmpInfo> levels{};
  bool cut = false;
};

// The first record of a push's body; empty when it is damaged.
std::string_view pushedRecord(std::string_view body);

}  // namespace marketdata
