// The order book in depth: all its price levels (4672), the orders waiting at one price (4673), and those at the best
// prices (4671, also pushed).
//
//   4672                        4673                          4671
//    2  i16 market, [22] code    2  i16 market, [22] code      2  i16 market, [22] code
//   26  u16 wanted              26  u8  buying, f32 price
//                               31  i32 -1, u16 wanted
//   answer                      answer, 30 + 2 n              answer, 242 bytes
//    0  i16 market, [22] code    0  i16 market, [22] code      0  i16 market, [22] code
//   24  i32 x 2 highest numbers 24  i32 block                 28  f32 bid, f32 ask
//   32  i16 bids, i16 asks      28  i16 n                     36  u16 bids, u16 asks: waiting orders
//   36  per level {f32 price,   30  n x i16 volume            40  u16 x 101 lots: at most 50 of the bids,
//       i32 volume, i8 big,                                       then at most 50 of the asks
//       i16 orders}
#pragma once

#include <cstdint>
#include <vector>

#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

struct PriceLevelsRequest {
  static constexpr std::uint16_t function = 4672;

  SecurityKey security{};
  int wanted = 0;
};

struct PriceLevel {
  float price = 0;
  int volume = 0;
  int hasBig = 0;
  int orders = 0;
};

struct PriceLevelsAnswer {
  SecurityKey security{};
  int highestNumber = 0, highestNumber2 = 0;
  std::vector<PriceLevel> bids{}, asks{};
  bool cut = false;
};

struct OrderQueueRequest {
  static constexpr std::uint16_t function = 4673;

  SecurityKey security{};
  bool buying = false;
  float price = 0;
  int wanted = 5000;
};

struct OrderQueueAnswer {
  SecurityKey security{};
  int block = 0;
  std::vector<std::int16_t> volumes{};
  bool cut = false;
};

struct BestQueuesRequest {
  static constexpr std::uint16_t function = 4671;

  SecurityKey security{};
};

struct BestQueues {
  SecurityKey security{};
  float bid = 0, ask = 0;
  int bidOrders = 0, askOrders = 0;                 // all that wait
  std::vector<std::uint16_t> bidLots{}, askLots{};  // of the first 50 on each side
};

}  // namespace marketdata
