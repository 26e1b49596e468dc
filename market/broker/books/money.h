// Money, and numbers as the broker writes and reads them. Nothing here is floating point: the books add up to the cent.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "market/world/order_book.h"

namespace market::broker {

// In cents.
using Money = std::int64_t;
constexpr Money yuan(std::int64_t whole) { return whole * 100; }

enum class Currency { yuan, dollar, hongKongDollar };
constexpr Currency kCurrencies[] = {Currency::yuan, Currency::dollar, Currency::hongKongDollar};

template <class Value>
struct ByCurrency {
  std::array<Value, std::size(kCurrencies)> values{};

  Value& operator[](Currency currency) { return values[std::size_t(currency)]; }
  const Value& operator[](Currency currency) const { return values[std::size_t(currency)]; }
};

// Hong Kong connect is settled in yuan: this many for 100 Hong Kong dollars.
constexpr std::int64_t kConnectRate = 91;

// value x numerator / denominator, rounded half away from zero.
std::int64_t scaled(std::int64_t value, std::int64_t numerator, std::int64_t denominator);

// In which a security is paid.
Currency currencyOf(const Security& security);
// The money for `shares` whose prices sum to `value`, with a bond's accrued interest. A repurchase trades its rate:
// each piece is 100 yuan.
Money amountOf(const Security& security, std::int64_t value, std::int64_t shares);
inline Money amountAt(const Security& security, Price price, std::int64_t shares) {
  return amountOf(security, price * shares, shares);
}
// On all that one order has traded: commission 0.025 %, at least 5; transfer fee 0.001 %; stamp duty 0.05 % on sales of
// shares. A repurchase costs the transfer fee alone.
Money feesOf(const Security& security, Side side, Money amount);

// 1050 with 2 decimals is "10.50".
std::string decimalText(std::int64_t units, int decimals);
inline std::string moneyText(Money money) { return decimalText(money, 2); }
inline std::string priceText(const Security& security, Price price) { return decimalText(price, security.decimals); }
// The other way round. Nothing for a negative or huge number, and for one with more decimals than zeros after these.
std::optional<std::int64_t> readDecimal(std::string_view text, int decimals);
std::optional<Price> readPrice(const Security& security, std::string_view text);

}  // namespace market::broker
