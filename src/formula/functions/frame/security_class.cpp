#include "formula/functions/frame/security_class.h"

#include <algorithm>

#include "formula/functions/frame/host_data.h"
#include "foundation/text/numbers.h"

namespace formula {
namespace {

struct CategoryRule {
  std::string_view prefix;
  int category;
};

// The first prefix that fits decides.
constexpr CategoryRule shenzhen[] = {{"002", 8}, {"003", 8}, {"004", 8}, {"00", 0}, {"03", 1}, {"08", 1},
                                     {"10", 2},  {"19", 2},  {"11", 3},  {"14", 3}, {"12", 4}, {"131", 5},
                                     {"13", 3},  {"15", 6},  {"16", 6},  {"17", 6}, {"18", 6}, {"20", 7},
                                     {"23", 1},  {"28", 1},  {"30", 9},  {"38", 1}, {"", 10}};
constexpr CategoryRule shanghai[] = {{"12", 14},  {"13", 14},  {"14", 14}, {"15", 14},  {"1", 15},   {"2", 16},
                                     {"588", 17}, {"589", 17}, {"58", 12}, {"5", 17},   {"688", 19}, {"689", 19},
                                     {"6", 11},   {"75", 13},  {"77", 13}, {"900", 18}, {"", 20}};
constexpr CategoryRule beijing[] = {{"4", 21}, {"8", 21}, {"92", 21}, {"", 22}};

int categoryOf(std::string_view code, std::span<const CategoryRule> rules) {
  return std::ranges::find_if(rules, [&](const CategoryRule& rule) { return code.starts_with(rule.prefix); })->category;
}

}  // namespace

int CalcStockCategory(int setcode, std::string_view code) {
  if (setcode == 0) return categoryOf(code, shenzhen);
  if (setcode == 2) return categoryOf(code, beijing);
  if (setcode != 1) return 10;
  if (code.starts_with('0')) return clibAtol(code) >= 1000 ? 13 : 20;
  return categoryOf(code, shanghai);
}

float CalcVolumeUnit(int setcode, std::string_view code) {
  constexpr float byCategory[] = {100, 1, 10, 10, 10, 10, 100, 100, 100, 100, 100, 100, 1, 10, 10, 10, 10};
  switch (setcode) {
    case 0:
    case 1:
    case 2: {
      if (IsIndexCode(code, setcode)) return 1;
      const auto category = std::size_t(CalcStockCategory(setcode, code));
      return category < std::size(byCategory) ? byCategory[category] : 100;
    }
    case 12:
    case 27:
    case 62:
    case 70: return 0.0001f;
    case 31:
    case 32:
    case 49:
    case 71: return 0.01f;
    case 44: return 100;
    default: return 1;
  }
}

float volumeDivisorOf(int setcode, std::string_view code) {
  const int category = CalcStockCategory(setcode, code);
  const bool countsPieces = (category >= 2 && category <= 5) || (category >= 13 && category <= 16);
  return CalcVolumeUnit(setcode, code) / (countsPieces ? 10 : 1);
}

float amountDivisorOf(int setcode) {
  return setcode == 12 || setcode == 27 || setcode == 62 || setcode == 70 ? 0.000001f : 1;
}

std::vector<BarCapital> FetchBarCapital(const CCalcContext& context) {
  struct Query {  // 12 bytes: the chart fills in the shares
    std::int32_t date = 0;
    BarCapital capital;
  };
  std::vector<Query> queries;
  queries.reserve(context.pBars.size());
  for (const tag_BarInfo& bar : context.pBars) queries.push_back({bar.year * 10000 + bar.month * 100 + bar.day, {}});
  context.FetchData(data::capital, std::as_writable_bytes(std::span(queries)), context.nBars);
  std::vector<BarCapital> capitals;
  capitals.reserve(queries.size());
  for (const Query& query : queries) capitals.push_back(query.capital);
  return capitals;
}

}  // namespace formula
