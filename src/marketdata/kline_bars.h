// The bars of a K-line chart (4654).
//
//   request                                  answer, 33 + 36 n
//    2  i16 market, [22] code                 0  i16 market, [22] code
//   26  u16 period                           24  i16 period
//   28  u16 n of periods 8, 9, 13            26  u8  a trailer follows: on the first page
//   30  i32 newest bars to skip              27  i16 n
//   34  u16 wanted                           29  i32 offset
//   36  u16 adjustment                       33  n bars, oldest first: i32 date, i32 second of the day,
//   38  u8  with a trailer                       f32 open, high, low, close,
//   39  u8  volumes as floats                    f32 amount; of futures and options the open interest,
//   40  u8  volumes adjusted too                 f32 volume, f32 word
//   41  u8  with float capital
#pragma once

#include <bit>
#include <cstdint>
#include <optional>
#include <vector>

#include "marketdata/quote_blocks.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

namespace marketdata {

enum class BarPeriod : std::uint16_t {
  minutes5,
  minutes15,
  minutes30,
  minutes60,
  day,
  week,
  month,
  minute,
  severalMinutes,
  severalDays,
  quarter,
  year,
  severalSeconds = 13
};

// Bars of a week and more carry hundredths of their volume.
constexpr int volumeFactor(BarPeriod period) {
  const bool isLong = period == BarPeriod::week || period == BarPeriod::month || period == BarPeriod::quarter ||
                      period == BarPeriod::year;
  return isLong ? 100 : 1;
}

struct BarsRequest {
  static constexpr std::uint16_t function = 4654;
  enum Adjustment : std::uint16_t { plain, forward, backward };

  SecurityKey security{};
  BarPeriod period = BarPeriod::day;
  int multiple = 1;  // of severalSeconds, severalMinutes and severalDays
  int skip = 0;
  int wanted = 0;
  int adjustment = plain;
  bool trailer = true;
  bool floatVolumes = true;  // else the volume of a bar is an integer: see Bar::wholeVolume
  bool adjustVolumes = false;
  bool floatCapital = true;
};

struct Bar {
  int date = 0;
  int second = 0;  // of the day, at the end of a minute bar; else 0
  float open = 0, high = 0, low = 0, close = 0;
  float amount = 0;  // of futures and options the open interest
  float volume = 0;  // in shares, divided by `volumeFactor`
  float word = 0;    // shares: float capital in 10,000, negative on an ex-rights day; futures: settlement price

  // The volume of an answer to a request without `floatVolumes`.
  std::int32_t wholeVolume() const { return std::bit_cast<std::int32_t>(volume); }
};

struct BarsAnswer {
  SecurityKey security{};
  BarPeriod period = BarPeriod::day;
  int offset = 0;
  std::vector<Bar> bars{};
  std::optional<QuoteTrailer> trailer{};
  bool cut = false;
};

}  // namespace marketdata
