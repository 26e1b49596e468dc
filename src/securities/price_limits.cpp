#include "securities/price_limits.h"

#include <cmath>

#include "securities/code_tests.h"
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
constexpr TypeRule shanghaiTypes[] = {{"1", 15},   {"20", 16},  {"21", 16}, {"22", 16}, {"23", 13},
                                      {"2", 14},   {"588", 17}, {"58", 12}, {"5", 17},  {"688", 19},
                                      {"689", 19}, {"6", 11},   {"75", 13}, {"77", 13}, {"900", 18}};

int typeOf(std::string_view code, const auto& rules, int otherwise) {
  for (const TypeRule& rule : rules)
    if (code.starts_with(rule.prefix)) return rule.type;
  return otherwise;
}

// Warrants, bonds and repurchases move freely.
bool isUnlimitedType(int type) { return (type >= 1 && type <= 5) || (type >= 12 && type <= 16); }

struct BoardRate {
  int market;
  std::string_view prefix;
  double rate;
};

constexpr BoardRate boardRates[] = {{kShenzhen, "300", 0.2}, {kShenzhen, "301", 0.2},      {kShenzhen, "302", 0.2},
                                    {kShanghai, "688", 0.2}, {kShanghai, "689", 0.2},      {kBeijing, "43", 0.3},
                                    {kBeijing, "83", 0.3},   {kBeijing, "87", 0.3},        {kBeijing, "88", 0.3},
                                    {kBeijing, "92", 0.3},   {kEquitiesExchange, "", 0.05}};

// Hong Kong, the United States and options know no such limit.
bool isUnlimitedMarket(int market) {
  return isHongKong(market) || market == kUnitedStates || (market >= 4 && market <= 9);
}

// Drops what lies behind the last unit. The addition of a little more than a half is part of the exchanges' rule:
// a price a hair under the half is still rounded up.
double rounded(double units) { return std::trunc(units + 0.5 + 0.001); }

}  // namespace

int stockType(int market, std::string_view code) {
  if (market == kShenzhen) return typeOf(code, shenzhenTypes, 10);
  if (market == kBeijing) return startsWithAny(code, {"4", "8", "92"}) ? 21 : 22;
  if (market != kShanghai) return 10;
  if (code.starts_with("0")) return clibAtol(code) >= 1000 ? 13 : 20;
  return typeOf(code, shanghaiTypes, 20);
}

double priceLimitRate(std::string_view name, int market, std::string_view code) {
  if (name.starts_with('N') || isUnlimitedMarket(market)) return 0;
  if (name.starts_with('S') || name.find("ST") != std::string_view::npos) return 0.05;
  if (isUnlimitedType(stockType(market, code))) return 0;
  for (const BoardRate& board : boardRates)
    if (market == board.market && code.starts_with(board.prefix)) return board.rate;
  return 0.1;
}

float priceLimit(Limit limit, std::string_view name, int market, std::string_view code, float previousClose,
                 int decimals) {
  const double rate = priceLimitRate(name, market, code);
  if (rate == 0 || !std::isfinite(previousClose)) return 0;
  const float scale = decimals == 3 ? 1000 : 100;
  if (limit == Limit::lower) return static_cast<float>(rounded(scale * (previousClose * (1 - rate)))) / scale;
  // The step is rounded first, then the sum: 15.55 and 10 % give 17.11, not 17.10.
  const auto step = static_cast<float>(rounded(scale * (previousClose * rate)));
  const float units = (step / scale + previousClose) * scale;
  return static_cast<float>(rounded(units)) / scale;
}

}  // namespace securities
