// The fields that a quote list can carry. A request names them by two masks of 32 bits, the answer repeats the
// masks and gives 4 bytes for every set bit: those of the first mask from bit 0 on, then those of the second.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string_view>

namespace marketdata {

// The value is the bit; those from 32 on stand in the second mask.
enum class QuoteField : std::uint8_t {
  previousClose,
  open,
  high,
  low,
  last,
  volume,
  volumeRatio,
  amount,
  soldAtBid,
  boughtAtAsk,
  totalCapital,
  floatCapital,
  earningsPerShare,
  netAssetsPerShare,
  lead,  // indexes: the unweighted index; funds: the net value
  totalValue,
  priceEarnings,
  bid,
  ask,
  date,
  time,
  previousOpenInterest,
  openInterest,  // of 999999 and 399001 the day's new issues
  settlement,
  bidVolume,
  askVolume,
  lastVolume,
  turnoverRate,
  industry,
  industryChange,
  flags,
  decimals,
  upperLimit = 32,
  lowerLimit,
  delayMinutes,
  notices,
  interest,   // repurchase: days; bond: accrued interest
  riseSpeed,  // the change of the last five minutes in percent
  average,
  indicativeFundValue,
  netInflow,
  specialType = 43,
  specialStatus,
  afterHoursVolume = 46,
  staticPriceEarnings = 48,
  trailingPriceEarnings,
  strike,
  expiry,
  underlying,
  priceToBook = 55,
  netInflowRatio,
  orderImbalance,
  phase,
  change20Days,
  changeThisYear,
  limitStatus = 62,
  limitStatus2,
};

enum class QuoteFieldType : std::uint8_t { real, count, number };  // f32, u32, i32

struct QuoteFieldInfo {
  static constexpr int asPrice = -1;

  std::string_view requestName, answerName;  // by which web pages and plug-ins call it; empty: they can't
  QuoteFieldType type = QuoteFieldType::count;
  int decimals = 0;  // with which it is shown: a number, or `asPrice` for those of the security's prices
};

const QuoteFieldInfo& quoteFieldInfo(QuoteField field);

// The field of a request name, matched exactly.
std::optional<QuoteField> quoteFieldByName(std::string_view requestName);

// A set of fields, as the two masks say it.
class QuoteFields {
 public:
  constexpr QuoteFields() = default;
  constexpr QuoteFields(std::uint32_t first, std::uint32_t second) : bits_(first | std::uint64_t{second} << 32) {}
  constexpr QuoteFields(std::initializer_list<QuoteField> fields) {
    for (const QuoteField field : fields) add(field);
  }

  constexpr void add(QuoteField field) { bits_ |= bit(field); }
  constexpr bool has(QuoteField field) const { return (bits_ & bit(field)) != 0; }
  constexpr std::size_t size() const { return static_cast<std::size_t>(std::popcount(bits_)); }
  constexpr std::uint32_t first() const { return static_cast<std::uint32_t>(bits_); }
  constexpr std::uint32_t second() const { return static_cast<std::uint32_t>(bits_ >> 32); }
  friend constexpr bool operator==(QuoteFields, QuoteFields) = default;

 private:
  static constexpr std::uint64_t bit(QuoteField field) { return std::uint64_t{1} << static_cast<int>(field); }
  std::uint64_t bits_ = 0;
};

// Decimals of a price as a server names them: 0 to 6; anything else counts as 2.
constexpr int priceDecimals(std::int64_t fromServer) {
  return fromServer >= 0 && fromServer <= 6 ? static_cast<int>(fromServer) : 2;
}

}  // namespace marketdata
