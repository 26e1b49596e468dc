/*
 * Turns a previous close into the limits of the day. The code's prefix gives a type, and the type,
 * name and market give a percentage, where 0 stands for no limit. That rate is then applied in
 * whole ticks, with the rounding of the market. Both prefix searches take the first match, so the
 * order of rows and of checks is part of the rules.
 */
#include "securities/price_limits.h"

#include <cmath>

#include "securities/code_tests.h"
#include "securities/index_codes.h"
#include "securities/market_numbers.h"

namespace securities {
namespace {

struct TypeRule {
  std::string_view prefix;
  int type;
};

// The first prefix that fits decides.
constexpr TypeRule shenzhenTypes[] = {
    {"002", 8}, {"003", 8},  {"004", 8},  {"00", 0},   {"03", 1},   {"08", 1},   {"10", 2}, {"19", 2},  {"11", 3},
    {"14", 3},  {"1215", 3}, {"1216", 3}, {"1217", 3}, {"1218", 3}, {"1219", 3}, {"12", 4}, {"131", 5}, {"13", 3},
    {"15", 6},  {"16", 6},   {"17", 6},   {"18", 6},   {"20", 7},   {"23", 1},   {"28", 1}, {"30", 9},  {"38", 1}};
constexpr TypeRule shanghaiTypes[] = {{"1", 15},   {"20", 16},  {"21", 16}, {"22", 16}, {"23", 13},  {"2", 14},
                                      {"588", 17}, {"589", 17}, {"58", 12}, {"5", 17},  {"688", 19}, {"689", 19},
                                      {"6", 11},   {"75", 13},  {"77", 13}, {"900", 18}};

int typeOf(std::string_view code, const auto& rules, int otherwise) {
  for (const TypeRule& rule : rules)
    if (code.starts_with(rule.prefix)) return rule.type;
  return otherwise;
}

// Warrants, repurchases and bonds move freely, but for the convertible ones in `boardLimits`.
bool isUnlimitedType(int type) { return (type >= 1 && type <= 5) || (type >= 12 && type <= 16); }

bool isMainBoardShare(int type) { return type == 0 || type == 7 || type == 8 || type == 11 || type == 18; }
bool isShare(int type) { return isMainBoardShare(type) || type == 9 || type == 19 || type == 21; }

struct BoardLimit {
  int market;
  std::string_view prefix;
  int percent;
};

// The empty prefix of the last row fits every code of its market.
constexpr BoardLimit boardLimits[] = {
    {kShenzhen, "300", 20}, {kShenzhen, "301", 20}, {kShenzhen, "302", 20}, {kShanghai, "688", 20},
    {kShanghai, "689", 20}, {kShanghai, "588", 20}, {kShanghai, "589", 20}, {kShenzhen, "123", 20},
    {kShenzhen, "127", 20}, {kShenzhen, "128", 20}, {kShanghai, "110", 20}, {kShanghai, "111", 20},
    {kShanghai, "113", 20}, {kShanghai, "118", 20}, {kBeijing, "43", 30},   {kBeijing, "83", 30},
    {kBeijing, "87", 30},   {kBeijing, "88", 30},   {kBeijing, "92", 30},   {kEquitiesExchange, "", 5}};

// Hong Kong, the United States and options know no such limit.
bool isUnlimitedMarket(int market) {
  return isHongKong(market) || market == kUnitedStates || (market >= 4 && market <= 9);
}

// Asks for the third-board indexes too, which `kindOf` otherwise reports as ordinary securities of
// their market.
bool isAnyIndex(int market, std::string_view code) {
  const Kind kind = kindOf(market, code, true);
  return isIndex(kind) || kind == Kind::QHZS;
}

int limitPercentOf(std::string_view name, int market, std::string_view code) {
  const int type = stockType(market, code);
  if (isUnlimitedMarket(market) || isAnyIndex(market, code)) return 0;
  if (isShare(type) && (name.starts_with('N') || name.starts_with('C'))) return 0;
  // Must come before the test for unlimited types: a convertible bond such as 123001 has type 4
  // and would otherwise lose its 20 %.
  for (const BoardLimit& board : boardLimits)
    if (market == board.market && code.starts_with(board.prefix)) return board.percent;
  if (isUnlimitedType(type)) return 0;
  // "S" followed by a plain name gives 5 %, but "S*ST" contains "ST" and stays at 10 %.
  const bool isUnreformed = name.starts_with('S') && name.find("ST") == std::string_view::npos;
  return isUnreformed && isMainBoardShare(type) ? 5 : 10;
}

}  // namespace

int stockType(int market, std::string_view code) {
  if (market == kShenzhen) return typeOf(code, shenzhenTypes, 10);
  if (market == kBeijing) return startsWithAny(code, {"4", "8", "92"}) ? 21 : 22;
  if (market != kShanghai) return 10;
  // The number decides among codes with a leading 0: 000001 is 1 and gives 20, 010107 is 10107 and
  // gives 13.
  if (code.starts_with("0")) return clibAtol(code) >= 1000 ? 13 : 20;
  return typeOf(code, shanghaiTypes, 20);
}

float priceLimit(Limit limit, std::string_view name, int market, std::string_view code, float previousClose,
                 int decimals) {
  const double rate = limitPercentOf(name, market, code) / 100.0;
  if (rate == 0 || !std::isfinite(previousClose)) return 0;
  return priceAfterMove(market, previousClose, limit == Limit::upper ? rate : -rate, decimals);
}

// In whole ticks: from a close of 256 on, the error of single precision would change the rounding.
float priceAfterMove(int market, float previousClose, double rate, int decimals) {
  constexpr double parts = 1e6;  // the finest rate that counts
  const bool staysWithin = market == kBeijing || market == kEquitiesExchange;
  // Added before the floor, this rounds to the nearest tick, or for the two strict markets down at
  // the upper limit and up at the lower one. A close of 10.05 with 10 % is 1105.5 ticks and gives
  // 11.06; in Beijing 30 % gives 13.06 and 7.04, from 1306.5 and 703.5 ticks.
  const double rest = !staysWithin ? parts / 2 : rate < 0 ? parts - 1 : 0;
  const double scale = decimals == 3 ? 1000 : 100;
  const double ticks = std::round(previousClose * scale);
  return float(std::floor((ticks * (parts + std::round(rate * parts)) + rest) / parts) / scale);
}

}  // namespace securities
