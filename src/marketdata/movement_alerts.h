// Unusual movements of single securities (4663) and of the market's sectors (4677).
//
//   4663                                     4677; another function may stand in its place
//    2  u16 market                            2  i32 1
//    4  i32 position, -1 the latest           6  i32 last time, i32 position, i32 date
//    8  i32 wanted, u8 1, [8] filter code
//   21  u16 n, at most 80
//   23  n x {i16 market, [22] code}
//   answer                                   answer, 28 + 128 n
//    0  i16 n                                20  i32 all, i32 n, at most 200
//    2  n x 32 bytes                         28  n signals
//       names, separated by commas
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

struct AlertsRequest {
  static constexpr std::uint16_t function = 4663;
  static constexpr int mostSecurities = 80;

  int market = 0;
  int position = -1;
  int wanted = 0;
  std::string filterCode{};
  std::vector<SecurityKey> securities{};  // none: the whole market
};

struct Alert {
  // Types whose values stand in places of their own.
  enum Type { repeatedOrders = 1, priceLimit = 20 };

  SecurityKey security{};
  int type = 0;
  int id = 0;
  int subKind = 0;
  float value1 = 0, value2 = 0, value3 = 0;  // of priceLimit only the first two
  int count = 0, firstVolume = 0, step = 0;  // repeatedOrders, with value1
  int limitKind = 0;                         // priceLimit
  int hour = 0, minute = 0, second = 0;
};

struct AlertsAnswer {
  std::vector<Alert> alerts{};
  std::string names{};  // of the alerts' securities, separated by commas
  bool cut = false;
};

struct MarketSignalsRequest {
  int function = 4677;
  int lastTime = 0;
  int position = 0;
  int date = 0;
};

struct MarketSignal {
  struct Leader {
    SecurityKey security{};
    float rise = 0;
    std::string name{};
  };

  int type = 0, time = 0;
  std::string name{}, text{};
  int blockType = 0, blockIndex = 0;
  float value = 0;
  std::array<Leader, 3> leaders{};
};

struct MarketSignalsAnswer {
  static constexpr int mostSignals = 200;

  int all = 0;
  int promised = 0;  // more than 200, or a negative number: none is read
  std::vector<MarketSignal> signals{};
  bool cut = false;
};

}  // namespace marketdata
