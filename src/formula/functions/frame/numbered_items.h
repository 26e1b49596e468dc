// `FINANCE(n)` and `DYNAINFO(n)`: most of their items are one field of one record.
#pragma once

#include <algorithm>
#include <span>
#include <string_view>

namespace formula {

// What an item is called, for the editor's help.
struct ItemCaption {
  int number;
  std::string_view caption;  // UTF-8
};
std::span<const ItemCaption> financeCaptions();
std::span<const ItemCaption> liveQuoteCaptions();

enum class FieldType { f32, percent, u32, i32, u16, i16, u8, i8 };  // `percent` is read as a fraction

struct ItemField {
  int number;
  std::size_t offset;
  FieldType type = FieldType::f32;

  template <typename Record>
  double in(const Record& record) const {
    switch (type) {
      case FieldType::f32: return record.f32(offset);
      case FieldType::percent: return record.f32(offset) / 100;
      case FieldType::u32: return record.template number<std::uint32_t>(offset);
      case FieldType::i32: return record.template number<std::int32_t>(offset);
      case FieldType::u16: return record.template number<std::uint16_t>(offset);
      case FieldType::i16: return record.template number<std::int16_t>(offset);
      case FieldType::u8: return record.template number<std::uint8_t>(offset);
      case FieldType::i8: return record.template number<std::int8_t>(offset);
    }
    return 0;
  }
};

// Null when the table has no such item.
inline const ItemField* findItem(std::span<const ItemField> table, int number) {
  const auto found = std::ranges::find(table, number, &ItemField::number);
  return found == table.end() ? nullptr : &*found;
}

constexpr float kLeastPrice = 0.00001f;  // a price below it is none

// The current price, or the previous close before the first trade.
template <typename QuoteRecord>
float referencePrice(const QuoteRecord& quote) {
  return quote.f32(18) > kLeastPrice ? quote.f32(18) : quote.f32(2);
}

// Their capital is counted in H shares.
constexpr bool countsHShares(int setcode) { return setcode == 31 || setcode == 48 || setcode == 71; }

}  // namespace formula
