/*
 * Turns prices, rates and text into whole cents and back, in integers throughout. Amounts and fees
 * go through `scaled`, which rounds once at the end of a multiplication and division. The text
 * functions shift the decimal point within a string of digits.
 */
#include "market/broker/books/money.h"

#include <algorithm>
#include <cstdlib>

#include "market/world/contract_size.h"

namespace market::broker {
namespace {

constexpr std::int64_t powerOfTen(int exponent) { return exponent == 0 ? 1 : 10 * powerOfTen(exponent - 1); }

}  // namespace

std::int64_t scaled(std::int64_t value, std::int64_t numerator, std::int64_t denominator) {
  // 64 bits could overflow here; the quotient still has to fit them.
  const __int128 product = __int128(value) * numerator;
  // Division cuts towards zero, so half the denominator is added with the sign of the product: 5 /
  // 2 gives 3 and -5 / 2 gives -3. The denominator must be positive.
  return std::int64_t((product + (product < 0 ? -denominator : denominator) / 2) / denominator);
}

Currency currencyOf(const Security& security) {
  if (security.kind != Kind::bShare) return Currency::yuan;
  return security.market == 1 ? Currency::dollar : Currency::hongKongDollar;
}

Money amountOf(const Security& security, std::int64_t value, std::int64_t shares) {
  if (security.kind == Kind::repurchase) return yuan(100) * shares;
  // Prices count units of their last decimal. 100 shares at 4.123 sum to 412,300, and x 100 /
  // 1,000 makes that 41,230 cents.
  return scaled(value, security.kind == Kind::hongKong ? kConnectRate : 100, powerOfTen(security.decimals)) +
         accruedInterest(security) * shares;
}

Money feesOf(const Security& security, Side side, Money amount) {
  const Money transferFee = scaled(amount, 1, 100'000);
  // Without this an order that has traded nothing would owe the minimum commission.
  if (amount == 0 || security.kind == Kind::repurchase) return transferFee;
  const bool taxed = side == Side::sell && (isShare(security.kind) || security.kind == Kind::hongKong);
  // A sale of shares for 10,000 yuan costs 5.00 (2.50 is below the minimum) + 0.10 + 5.00 = 10.10.
  return std::max(scaled(amount, 25, 100'000), yuan(5)) + transferFee + (taxed ? scaled(amount, 50, 100'000) : 0);
}

std::string decimalText(std::int64_t units, int decimals) {
  std::string digits = std::to_string(std::abs(units));
  if (decimals > 0) {
    // Keeps a digit before the point: 5 with 2 decimals becomes 005, then 0.05.
    digits.insert(0, std::size_t(std::max(0, decimals + 1 - int(digits.size()))), '0');
    digits.insert(digits.size() - std::size_t(decimals), 1, '.');
  }
  return units < 0 ? "-" + digits : digits;
}

std::optional<std::int64_t> readDecimal(std::string_view text, int decimals) {
  constexpr std::size_t mostWholeDigits = 12;
  const std::size_t point = std::min(text.find('.'), text.size());
  std::string fraction(text.substr(std::min(point + 1, text.size())));
  // Twelve whole digits leave room in 64 bits for six decimals. An empty text and a lone point are
  // refused, but ".5" and "5." pass.
  if (point > mostWholeDigits || point + fraction.size() == 0) return std::nullopt;
  // With 2 decimals "1.500" passes and "1.505" doesn't.
  if (fraction.find_first_not_of('0', std::size_t(decimals)) != std::string::npos) return std::nullopt;
  fraction.resize(std::size_t(decimals), '0');

  std::int64_t units = 0;
  for (const char digit : std::string(text.substr(0, point)) + fraction) {
    if (digit < '0' || digit > '9') return std::nullopt;
    units = units * 10 + (digit - '0');
  }
  return units;
}

std::optional<Price> readPrice(const Security& security, std::string_view text) {
  constexpr std::int64_t highest = 100'000'000;
  const auto units = readDecimal(text, security.decimals);
  return units && *units > 0 && *units <= highest ? std::optional(Price(*units)) : std::nullopt;
}

}  // namespace market::broker
