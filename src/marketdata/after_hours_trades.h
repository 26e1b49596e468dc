// The trades at the closing price after the close, 15:05 to 15:30, on STAR and ChiNext (4643).
//
//   request                        answer, 38 + 18 n
//    2  i16 market, [22] code       0  i16 market, [22] code
//   26  u16 wanted                 36  i16 n
//                                  38  n trades, as in trades.h
#pragma once

#include <cstdint>
#include <vector>

#include "marketdata/record.h"
#include "marketdata/security_key.h"
#include "marketdata/trades.h"

namespace marketdata {

struct AfterHoursRequest {
  static constexpr std::uint16_t function = 4643;

  SecurityKey security{};
  int wanted = 1000;
};

struct AfterHoursAnswer {
  SecurityKey security{};
  std::vector<TickInfo> trades{};
  bool cut = false;
};

}  // namespace marketdata
