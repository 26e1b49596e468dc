// The records that charts answer with: bytes whose fields stand at known offsets, little-endian, texts GBK.
//
// What a chart doesn't fill is zero. Fields are read by offset: `quote.f32(2)`.
#pragma once

#include <array>
#include <cassert>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>

#include "formula/engine/chart_facts.h"

namespace formula {

template <int Type, std::size_t Size>
class HostRecord {
 public:
  static constexpr int type = Type;

  std::span<std::byte> bytes() { return bytes_; }

  float f32(std::size_t offset) const { return number<float>(offset); }
  double f64(std::size_t offset) const { return number<double>(offset); }
  std::int32_t i32(std::size_t offset) const { return number<std::int32_t>(offset); }
  std::uint32_t u32(std::size_t offset) const { return number<std::uint32_t>(offset); }
  std::int16_t i16(std::size_t offset) const { return number<std::int16_t>(offset); }
  std::uint16_t u16(std::size_t offset) const { return number<std::uint16_t>(offset); }
  std::int8_t i8(std::size_t offset) const { return number<std::int8_t>(offset); }
  std::uint8_t u8(std::size_t offset) const { return number<std::uint8_t>(offset); }

  // Up to the first zero byte of a field that is `width` bytes wide.
  std::string_view text(std::size_t offset, std::size_t width) const {
    assert(offset + width <= Size);
    const std::string_view field(reinterpret_cast<const char*>(bytes_.data()) + offset, width);
    return field.substr(0, field.find('\0'));
  }

 private:
  template <typename Number>
  Number number(std::size_t offset) const {
    assert(offset + sizeof(Number) <= Size);
    Number value;
    std::memcpy(&value, bytes_.data() + offset, sizeof value);
    return value;
  }

  std::array<std::byte, Size> bytes_{};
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
