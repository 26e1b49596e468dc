// The minutes of one trading day, the points of a call auction, and the minutes of several days.
//
//   4653 one day                  4669 call auction             4670 several days
//    2  i16 market, [22] code      2  i16 market, [22] code      2  i16 market, [22] code
//   26  i32 date, 0 today         30  u32 wanted                30  i16 days, 1 to 5
//   30  u8  with a trailer                                      32  u8  with a trailer
//   31  u8  to 15:30                                            33  u8  to 15:30
//
//   answer, 35 + 18 n             answer, 36 + 16 n             answer, 71 + 14 n
//    0  i16 market, [22] code      0  i16 market, [22] code      0  i16 market, [22] code
//   24  i32 date                  24  i16 n                     24  i32[5] dates
//   28  u8  a trailer follows     36  n points                  44  f32[5] previous closes
//   29  f32 previous close                                      64  i16 days
//   33  i16 n                                                   66  u8  a trailer follows
//   35  n minutes                                               67  i16 minutes a day
//                                                               69  i16 n
//                                                               71  n minutes
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "marketdata/quote_blocks.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

struct TrendDayRequest {
  static constexpr std::uint16_t function = 4653;

  SecurityKey security{};
  int date = 0;
  bool trailer = true;
  bool untilHalfPastThree = false;  // bonds and repurchases trade on after the close
};

struct TrendMinute {
  int minute = 0;  // of the day, at which it ends: the first one after 09:30 is 571
  float price = 0, average = 0;
  std::int64_t volume = 0;
  float lead = 0;                 // mainland markets, one day only
  std::int64_t openInterest = 0;  // other markets, one day only
};

struct TrendDayAnswer {
  SecurityKey security{};
  int date = 0;
  float previousClose = 0;
  std::vector<TrendMinute> minutes{};
  std::optional<QuoteTrailer> trailer{};
  bool cut = false;
};

struct CallAuctionRequest {
  static constexpr std::uint16_t function = 4669;

  SecurityKey security{};
  int wanted = 500;
};

struct AuctionPoint {
  int second = 0;  // of the day
  float price = 0;
  std::int64_t matched = 0;
  int unmatched = 0;  // negative on the selling side
};

struct CallAuctionAnswer {
  SecurityKey security{};
  std::vector<AuctionPoint> points{};
  bool cut = false;
};

struct TrendDaysRequest {
  static constexpr std::uint16_t function = 4670;

  SecurityKey security{};
  int days = 5;
  bool trailer = true;
  bool untilHalfPastThree = false;
};

struct TrendDaysAnswer {
  struct Day {
    int date = 0;
    float previousClose = 0;
  };

  SecurityKey security{};
  std::array<Day, 5> days{};  // the latest first; a previous close of 0 marks a day without data
  int dayCount = 0;
  int minutesADay = 0;
  std::vector<TrendMinute> minutes{};  // the latest day first, each day in rising time
  std::optional<QuoteTrailer> trailer{};
  bool cut = false;

  // The days that have data, no more of them than the minutes cover.
  std::vector<Day> shownDays() const;
};

}  // namespace marketdata
