// One bar as charts hand it to the engine: 35 bytes, little-endian.
//
//   0  u16 year   2 month   3 day   4 hour   5 minute   6 second (u8 each)
//   7  f32 open   11 high   15 low   19 close
//  23  f32 amount; of futures and options the open interest, u32
//  27  f32 volume
//  31  f32 a price of its kind (average, settlement) or a volume; of indexes the securities that rose and fell, 2 u16
#pragma once

#include <bit>
#include <cstdint>

// The members are unaligned: copy values out, never take pointers or references to them.
struct [[gnu::packed]] tag_BarInfo {
  std::uint16_t year = 0;
  std::uint8_t month = 0, day = 0, hour = 0, minute = 0, second = 0;
  float open = 0, high = 0, low = 0, close = 0;
  float amount = 0;
  float volume = 0;
  float extra = 0;

  std::uint32_t openInterest() const { return std::bit_cast<std::uint32_t>(float(amount)); }
  std::uint16_t advancing() const { return std::uint16_t(std::bit_cast<std::uint32_t>(float(extra))); }
  std::uint16_t declining() const { return std::uint16_t(std::bit_cast<std::uint32_t>(float(extra)) >> 16); }
};
static_assert(sizeof(tag_BarInfo) == 35);
