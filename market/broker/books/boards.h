// What the broker trades, and under which shareholder code, unit and price types.
#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "market/world/world.h"

namespace market::broker {

// Of a shareholder code, with its number on the wire.
enum class Category {
  shenzhen = 0,
  shanghai = 1,
  shenzhenB = 2,
  shanghaiB = 3,
  neeq = 12,
  shanghaiConnect = 40,
  shenzhenConnect = 41,
  beijing = 60,
};
constexpr bool isConnect(Category category) {
  return category == Category::shanghaiConnect || category == Category::shenzhenConnect;
}
std::string_view nameOf(Category category);

// Hong Kong shares go by either connect: by Shanghai's unless `asked` is Shenzhen's.
Category categoryOf(const Security& security, std::optional<Category> asked = {});

// With its number on the wire.
enum class PriceType {
  limit = 0,
  bestOpposite = 1,
  bestOwn = 2,
  immediate = 3,   // what isn't filled at once is cancelled
  fiveLevels = 4,  // the same, within the best five prices
  allOrNothing = 5,
  fiveLevelsThenLimit = 6,
  atClose = 10,
};
constexpr bool isMarketOrder(PriceType type) { return type != PriceType::limit && type != PriceType::atClose; }
std::string_view nameOf(PriceType type);
// Those of continuous trading.
std::span<const PriceType> priceTypesOf(const Security& security);

// What a code may mean, new issues too: two securities for a code that both exchanges use.
std::vector<const Security*> tradableUnder(const World& world, std::string_view code);

constexpr bool isBond(Kind kind) { return kind == Kind::convertible || kind == Kind::bond || kind == Kind::repurchase; }
// In which orders count: 股, 份 or 张.
std::string_view unitOf(const Security& security);
bool isSellableAtOnce(const Security& security);

// The last price, or the previous close before the first trade.
Price lastPrice(World& world, const Security& security);
// The second from which the exchange takes no more orders for its book.
int closeOf(const World& world, const Security& security);

}  // namespace market::broker
