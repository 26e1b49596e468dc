// What is listed: some 340 securities with plainly invented names, made from the seed. Their codes follow the real
// number ranges, since screens choose by them.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace market {

// In units of the security's last decimal: 10.50 yuan is 1050.
using Price = std::int32_t;

enum class Kind : std::uint8_t {
  mainBoard,
  chiNext,
  star,
  beijing,
  bShare,
  equitiesExchange,  // companies on the mainland
  fund,
  convertible,
  bond,
  repurchase,
  hongKong,
  warrant,
  unitedStates,
  option,
  future,
  indexFuture,
  currency,
  index,
  sector
};
constexpr bool isShare(Kind kind) { return kind <= Kind::equitiesExchange; }
constexpr bool isIndex(Kind kind) { return kind >= Kind::index; }

// Securities that behave unlike the others, so that screens and tests can rely on them.
enum class Habit : std::uint8_t {
  normal,
  suspended,    // all day
  neverTraded,  // open, but without a trade
  risesToLimit,
  fallsToLimit,  // at 10:00
  halted,        // from 10:30 to 10:40
};

struct Security {
  int market = 0;
  std::string code{}, name{}, initials{};
  Kind kind{};
  Habit habit = Habit::normal;
  int decimals = 2;
  int unit = 100;  // shares in a lot of the wire
  Price previousClose = 0;

  int industry = 0;  // its number; the sector's code is 881300 more
  int theme = 0;     // 1 to 6: the code of its sector is 880500 more
  int region = 0;
  int listingDate = 0;
  std::int64_t totalShares = 0, floatShares = 0;
  double earningsPerShare = 0, netAssetsPerShare = 0;
  int holders = 0;
  double eventsPerSecond = 1;  // how lively it is
  std::string shareCode{};     // of a convertible bond: the share that it turns into

  bool isFirstDay() const { return name.starts_with('N'); }
  double money(Price price) const;  // the price as a number
};

std::vector<Security> listedSecurities(std::uint64_t seed, int date);

// The codes under which some securities are known besides their own: 000001 of Shanghai is 999999, and Hong Kong
// connect has the securities of Hong Kong.
struct ListedUnder {
  int market;
  std::string_view code;
};
ListedUnder listedUnder(int market, std::string_view code);

}  // namespace market
