// The records that charts answer with: bytes whose fields stand at known offsets, little-endian, texts GBK.
//
// Fields are read by offset: `quote.f32(2)`. What a chart doesn't know has all its bits set, and so has a record that
// it doesn't answer: a formula must not take it for 0. A number is NaN then, which goes through every calculation and
// ends as no value; a text is empty, and a flag, a code or a date is 0.
#pragma once

#include <array>
#include <cassert>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <limits>
#include <span>
#include <string_view>

#include "formula/engine/chart_facts.h"

namespace formula {

template <int Type, std::size_t Size>
class HostRecord {
 public:
  static constexpr int type = Type;

  HostRecord() { bytes_.fill(std::byte(0xFF)); }

  std::span<std::byte> bytes() { return bytes_; }

  float f32(std::size_t offset) const { return stored<float>(offset); }
  double f64(std::size_t offset) const { return stored<double>(offset); }
  // A whole number that counts something; the others are flags, codes and dates.
  template <typename Whole>
  double number(std::size_t offset) const {
    const Whole value = stored<Whole>(offset);
    return value == Whole(-1) ? std::numeric_limits<double>::quiet_NaN() : value;
  }
  std::int32_t i32(std::size_t offset) const { return orZero<std::int32_t>(offset); }
  std::uint32_t u32(std::size_t offset) const { return orZero<std::uint32_t>(offset); }
  std::int16_t i16(std::size_t offset) const { return orZero<std::int16_t>(offset); }
  std::uint16_t u16(std::size_t offset) const { return orZero<std::uint16_t>(offset); }
  std::int8_t i8(std::size_t offset) const { return orZero<std::int8_t>(offset); }
  std::uint8_t u8(std::size_t offset) const { return orZero<std::uint8_t>(offset); }

  // Of a field that is `width` bytes wide, up to the first byte that is zero or not filled; GBK has no byte FF.
  std::string_view text(std::size_t offset, std::size_t width) const {
    assert(offset + width <= Size);
    const std::string_view field(reinterpret_cast<const char*>(bytes_.data()) + offset, width);
    return field.substr(0, field.find_first_of(std::string_view("\0\xFF", 2)));
  }

 private:
  template <typename Whole>
  Whole orZero(std::size_t offset) const {
    const Whole value = stored<Whole>(offset);
    return value == Whole(-1) ? Whole(0) : value;
  }
  template <typename Number>
  Number stored(std::size_t offset) const {
    assert(offset + sizeof(Number) <= Size);
    Number value;
    std::memcpy(&value, bytes_.data() + offset, sizeof value);
    return value;
  }

  std::array<std::byte, Size> bytes_;
};

using FiveLevelRecord = HostRecord<data::fiveLevels, 161>;
using QuoteRecord = HostRecord<data::quote, 103>;
using FinanceRecord = HostRecord<data::finance, 201>;
using ProfileRecord = HostRecord<data::profile, 200>;
using PriceCageRecord = HostRecord<data::priceCage, 12>;
using CurrentTimeRecord = HostRecord<data::currentTime, 96>;
using ExtendedQuoteRecord = HostRecord<data::extendedQuote, 512>;
using ExRightsRecord = HostRecord<data::exRights, 29>;
using ExtrasRecord = HostRecord<data::extras, 512>;

}  // namespace formula
