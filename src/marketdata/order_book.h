// The order book of one security (4650), with its quote and further blocks as far as they are asked for.
//
//   request                                  answer
//    2  i16 market, [22] code                 0  u8 x 5  which blocks follow
//   26  u8  quote, 27 extended,               5  i8      levels
//       28  money flow, 29 finance            8  i16 market, [22] code, [44] name
//   31  u8  levels wanted                    76  i8      decimals
//   34  i32 parameter of the money flow      86  u8      an index
//                                            89  i32     delay in minutes
//                                            94  u8      phase
//                                            96  quote 120, extended 80, money flow 240, finance 240,
//                                                more 240, levels 20 each
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "marketdata/quote_blocks.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

struct OrderBookRequest {
  static constexpr std::uint16_t function = 4650;

  SecurityKey security{};
  bool quote = true, extended = false, moneyFlow = false, finance = false;
  int levels = 5;
  int flowParameter = 0;
};

struct OrderBookAnswer {
  SecurityKey security{};
  std::string name{};
  int decimals = 2;
  bool index = false;
  int delayMinutes = 0;
  int phase = 0;
  std::optional<Quote> quote{};
  std::optional<ExtendedQuote> extended{};
  std::optional<MoneyFlow> moneyFlow{};
  std::optional<Finance> finance{};
  std::optional<MoreFigures> more{};
  std::vector<MmpInfo> levels{};  // the best one first
  bool cut = false;               // blocks or levels are missing that the answer promised
};

}  // namespace marketdata
