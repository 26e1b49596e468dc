// Everything that the page of one security shows, in one answer (4679).
//
//   request, 184 bytes                              answer, 252 bytes and twelve sections
//    2  u16 market, [22] code                         0  u16 market, [22] code, [44] name
//   26  u8 x 2, 29 u8 x 2: 1, the blocks             68  i8  decimals
//   31  u8  levels                                   78  u8  an index
//   32  u8  1, the tip                               81  i32 delay in minutes
//   33  u8  ticks, auction, minutes, bars, days      86  u8  phase
//   89  u8  to 15:30, u8 closing auction             88  i32 x 12 how many entries each section has
//   91  u16 ticks wanted                            136  u16 days, u16 minutes a day
//   93  u16 period, multiple, bars, adjustment      140  i32 x 5 dates, f32 x 5 previous closes
//  101  u8  float volumes, adjusted volumes,        252  quote, extended, money flow, finance, more (counted in
//           float capital                                bytes), levels, the whole answer of a tip (bytes),
//  104  u16 days wanted                                  minutes, auction points, trades, bars, minutes of days
#pragma once

#include <array>
#include <string>
#include <vector>

#include "marketdata/kline_bars.h"
#include "marketdata/order_book.h"
#include "marketdata/trades.h"
#include "marketdata/trend_day.h"

namespace marketdata {

struct PageRequest {
  static constexpr std::uint16_t function = 4679;

  SecurityKey security{};
  int levels = 5;
  bool trades = false, auction = false, minutes = false, bars = false, days = false;
  bool untilHalfPastThree = false, closingAuction = false;
  int wantedTrades = 0;
  BarPeriod period{};
  int multiple = 0;
  int wantedBars = 0;
  int adjustment = 0;
  bool floatVolumes = false, adjustVolumes = false, floatCapital = false;
  int wantedDays = 0;
};

struct PageAnswer {
  OrderBookAnswer book{};
  std::string tip{};  // the whole answer of a TipRequest
  std::vector<TrendMinute> minutes{};
  std::vector<AuctionPoint> auction{};
  std::vector<TickInfo> trades{};
  std::vector<Bar> bars{};
  std::array<TrendDaysAnswer::Day, 5> days{};
  int dayCount = 0, minutesADay = 0;
  std::vector<TrendMinute> pastMinutes{};
  bool cut = false;
};

}  // namespace marketdata
