/*
 * Cuts a text at its unit, reads the number before it and, for bonds in lots, turns it into
 * pieces.
 */
#include "securities/quantity_text.h"

#include <algorithm>
#include <limits>

#include "foundation/text/numbers.h"

namespace securities {
namespace {

struct Quantity {
  std::int64_t number = 0;
  bool inLots = false;
};

Quantity parse(std::string_view text) {
  Quantity quantity;
  // The order of this list decides, not the place in the text, when several units occur.
  for (const std::string_view unit : {"手", "股", "张", "份"}) {
    const std::size_t place = text.find(unit);
    if (place == text.npos) continue;
    text = text.substr(0, place);
    quantity.inLots = unit == "手";
    break;
  }
  quantity.number = clibAtol(text);
  return quantity;
}

}  // namespace

std::int64_t quantityOf(std::string_view text) { return parse(text).number; }

std::int64_t quantityOf(std::string_view text, int tradeUnit, bool bond) {
  const Quantity quantity = parse(text);
  if (!bond || (!quantity.inLots && tradeUnit != 1)) return quantity.number;
  // Keeps the multiplication by ten from overflowing; "12手" of a bond gives 120.
  constexpr std::int64_t most = std::numeric_limits<std::int64_t>::max() / 10;
  return std::clamp(quantity.number, -most, most) * 10;
}

}  // namespace securities
