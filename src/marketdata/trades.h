// The single trades of one security.
//
//   4655                                       4646, by the second
//    2  i16 market, [22] code                   2  i16 market, [22] code
//   26  i32 date, 0 today                      26  u8  newest first
//   30  i32 start, counted back from the end   27  i32 start
//   34  u16 wanted                             31  u16 wanted
//   36  u8  with a trailer
//
//   answer, 39 + 18 n                          answer, 35 + 14 n
//    0  i16 market, [22] code                   0  i16 market, [22] code
//   24  i32 date                               24  i32 highest number
//   28  u8  a trailer follows                  33  i16 n
//   29  i16 n                                  35  n x {i32 second, i32 price in units of the last
//   31  i32 start                                  decimal, i32 volume, u8, i8 side}
//   35  i32 all trades
//   39  n x {i32 second, f32 price, u32 volume, i32 change of open interest, i16 side}
//       in Hong Kong {.., i8 kind of trade, i8 side}
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "marketdata/quote_blocks.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

struct TickInfo {
  std::int64_t second = 0;  // since midnight
  float nowPrice = 0;
  std::uint32_t nowVol = 0;         // in lots
  int inOutFlag = 0;                // 0 bought, 1 sold, 5 after hours, others neither; 0 in Hong Kong
  std::int64_t volinstock_dif = 0;  // change of open interest
  int hkttflag = 0;                 // Hong Kong: kind of trade
  int hkinoutflag = 0;              // Hong Kong: 0 bought, 1 sold, others neither
  int nphflag = 0;                  // 1: a trade after hours, on STAR and ChiNext
};

namespace marketdata {

struct TradesRequest {
  static constexpr std::uint16_t function = 4655;

  SecurityKey security{};
  int date = 0;
  int start = 0;
  int wanted = 50;
  bool trailer = false;
};

struct TradesAnswer {
  SecurityKey security{};
  int date = 0;
  int start = 0;
  int all = 0;
  std::vector<TickInfo> trades{};  // in rising time
  std::optional<QuoteTrailer> trailer{};
  bool cut = false;
};

struct SecondTicksRequest {
  static constexpr std::uint16_t function = 4646;

  SecurityKey security{};
  bool newestFirst = false;
  int start = 0;  // -1: the newest, when they come first
  int wanted = 0;
};

struct SecondTick {
  int second = 0;
  int price = 0;  // in units of the last decimal
  int volume = 0;
  int side = 0;
};

struct SecondTicksAnswer {
  SecurityKey security{};
  int highestNumber = 0;
  std::vector<SecondTick> ticks{};
  bool cut = false;
};

}  // namespace marketdata
