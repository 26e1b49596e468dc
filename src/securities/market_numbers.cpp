/*
 * Answers what is known of a market by its number: group, short code, class and name. A table
 * holds the markets, and an index built at compile time leads from a number to its row without a
 * search. Numbers that aren't listed get a neutral row, so the lookups need no error path. For
 * Shenzhen and Shanghai the name comes from the code instead, through lists of prefixes.
 */
#include "securities/market_numbers.h"

#include <array>
#include <cstdint>

#include "securities/code_tests.h"

namespace securities {
namespace {

// Only `number` identifies a row: short codes, classes and names may repeat.
struct Market {
  int number;
  std::string_view shortCode;
  int marketClass;
  MarketGroup group;
  std::string_view name;
};

// Rows may stand in any order, since lookups go through `places`. A number must be listed once, as
// a later row would silently replace an earlier one there, and the table must stay below 256 rows,
// because places are kept in bytes.
constexpr Market markets[] = {
    {0, "NONE", 1, MarketGroup::mainland, ""},
    {1, "NONE", 1, MarketGroup::mainland, ""},
    {2, "NONE", 0, MarketGroup::mainland, ""},
    {4, "OZ", 12, MarketGroup::mainland, "郑州期权"},
    {5, "OD", 12, MarketGroup::mainland, "大连期权"},
    {6, "OS", 12, MarketGroup::mainland, "上海期权"},
    {7, "OJ", 12, MarketGroup::mainland, "中金所期权"},
    {8, "QQ", 12, MarketGroup::mainland, "上证期权"},
    {9, "SQ", 12, MarketGroup::other, "深证期权"},
    {10, "FE", 4, MarketGroup::other, "基准外汇"},
    {11, "FX", 4, MarketGroup::other, "交叉外汇"},
    {12, "WI", 5, MarketGroup::other, "全球指数"},
    {13, "GO", 3, MarketGroup::other, "国际贵金属"},
    {14, "LM", 3, MarketGroup::other, "伦敦金属"},
    {15, "IP", 3, MarketGroup::other, "伦敦石油"},
    {16, "CO", 3, MarketGroup::other, "纽约商品"},
    {17, "NY", 3, MarketGroup::other, "纽约石油"},
    {18, "CB", 3, MarketGroup::other, "芝加哥谷"},
    {19, "TO", 3, MarketGroup::other, "东京工业品"},
    {20, "NB", 3, MarketGroup::other, "纽约期货"},
    {22, "KB", 2, MarketGroup::hongKong, "香港债券"},
    {23, "NONE", 0, MarketGroup::other, "香港股指期货"},
    {24, "NONE", 0, MarketGroup::other, "香港金融期货"},
    {25, "NONE", 0, MarketGroup::other, "香港股票期货"},
    {26, "NONE", 0, MarketGroup::other, "香港期权"},
    {27, "FH", 5, MarketGroup::hongKong, "香港指数"},
    {28, "QZ", 3, MarketGroup::futures, "郑州商品"},
    {29, "QD", 3, MarketGroup::futures, "大连商品"},
    {30, "QS", 3, MarketGroup::futures, "上海商品"},
    {31, "KH", 2, MarketGroup::hongKong, "香港主板"},
    {32, "KR", 2, MarketGroup::hongKong, "香港权证"},
    {33, "FU", 8, MarketGroup::mainland, "开放式基金"},
    {34, "FB", 9, MarketGroup::mainland, "货币型基金"},
    {35, "NONE", 0, MarketGroup::other, "券商理财产品"},
    {36, "NONE", 0, MarketGroup::other, "券商货币产品"},
    {37, "FW", 11, MarketGroup::other, "全球指数"},
    {38, "HG", 10, MarketGroup::mainland, "宏观指标"},
    {39, "ML", 3, MarketGroup::other, "马来期货"},
    {40, "CH", 11, MarketGroup::other, "中国概念股"},
    {41, "MG", 11, MarketGroup::other, "美股知名公司"},
    {42, "TI", 3, MarketGroup::other, "商品指数"},
    {43, "HB", 2, MarketGroup::hongKong, "B股转H股"},
    {44, "SB", 1, MarketGroup::mainland, "股转系统"},
    {45, "NONE", 0, MarketGroup::other, "OTC品种"},
    {46, "SG", 11, MarketGroup::other, "上海黄金"},
    {47, "CZ", 3, MarketGroup::futures, "中金所期货"},
    {48, "KG", 2, MarketGroup::hongKong, "香港创业板"},
    {49, "KT", 2, MarketGroup::hongKong, "香港基金"},
    {50, "BH", 3, MarketGroup::other, "渤海商品"},
    {51, "NONE", 0, MarketGroup::other, "大宗品种"},
    {52, "NONE", 0, MarketGroup::other, "大宗品种"},
    {53, "NONE", 0, MarketGroup::other, "大宗连续"},
    {54, "NONE", 0, MarketGroup::other, "国债预发行"},
    {55, "HJ", 0, MarketGroup::other, "上海黄金"},
    {56, "TA", 8, MarketGroup::mainland, "私募基金"},
    {57, "TB", 8, MarketGroup::mainland, "券商理财产品"},
    {58, "TC", 9, MarketGroup::mainland, "券商货币产品"},
    {59, "NONE", 0, MarketGroup::other, "私募基金"},
    {60, "MA", 3, MarketGroup::other, "主力期货合约"},
    {61, "NONE", 0, MarketGroup::other, "套利品种"},
    {62, "ZZ", 5, MarketGroup::other, "中证指数"},
    {63, "NONE", 0, MarketGroup::other, "期权产品"},
    {64, "NONE", 0, MarketGroup::other, "期权产品"},
    {70, "UZ", 5, MarketGroup::other, "扩展板块指数"},
    {71, "GH", 2, MarketGroup::hongKong, "港股通品种"},
    {73, "DE", 14, MarketGroup::other, ""},
    {74, "US", 13, MarketGroup::other, "美国股票"},
    {75, "UK", 14, MarketGroup::other, ""},
    {76, "QL", 3, MarketGroup::other, "齐鲁商品"},
    {101, "FR", 4, MarketGroup::other, ""},
    {102, "GZ", 5, MarketGroup::other, ""},
};

// Stands in for numbers without a row, such as 3, 21 or 72, so marketOf can always return a
// reference.
constexpr Market unknown{-1, "NONE", 0, MarketGroup::other, ""};

// Place in `markets` + 1 by market number.
constexpr auto places = [] {
  // Room for the numbers 0 to 102, the highest in the table. A higher one needs a larger array;
  // until then the build stops, as indexing past the end isn't allowed in a constant expression.
  // Zeros mean "not listed".
  std::array<std::uint8_t, 103> places{};
  std::uint8_t place = 0;
  // Counting starts at 1 to keep 0 free: market 2 gets place 3 and market 4 gets place 4, while
  // the entry for 3 stays 0.
  for (const Market& market : markets) places[static_cast<std::size_t>(market.number)] = ++place;
  return places;
}();

const Market& marketOf(int number) {
  // A negative number becomes a huge one here, so the one comparison with the size refuses it too.
  const auto index = static_cast<std::size_t>(number);
  // Takes the 1 off again: market 4 has place 4 and so the row markets[3].
  return index < places.size() && places[index] ? markets[places[index] - 1] : unknown;
}

struct CodeName {
  std::string_view prefix, name;
};

// The first match wins, so a longer prefix has to stand before a shorter one that it begins with.
// `names` is a reference to auto, so that arrays of different lengths fit.
std::string_view firstMatch(std::string_view code, const auto& names, std::string_view otherwise) {
  for (const CodeName& entry : names)
    if (code.starts_with(entry.prefix)) return entry.name;
  return otherwise;
}

// No prefix here begins another, so their order doesn't matter at present. "300750" finds "30"; a
// code such as "500001" finds nothing and gets the fallback.
constexpr CodeName shenzhenNames[] = {{"39", "深圳指数"}, {"4", "股转系统"},  {"8", "股转系统"},  {"30", "创业板"},
                                      {"00", "深圳A股"},  {"2", "深圳B股"},   {"03", "深圳权证"}, {"15", "深圳基金"},
                                      {"16", "深圳基金"}, {"17", "深圳基金"}, {"18", "深圳基金"}, {"10", "深圳债券"},
                                      {"11", "深圳债券"}, {"12", "深圳债券"}, {"13", "深圳债券"}, {"14", "深圳债券"}};
// Asked only after sector and index codes are gone: "9" names 900901, but 990000 and above never
// come here.
constexpr CodeName shanghaiNames[] = {{"6", "上海A股"},   {"9", "上海B股"},   {"58", "上海权证"},
                                      {"50", "上海基金"}, {"51", "上海基金"}, {"01", "上海债券"},
                                      {"02", "上海债券"}, {"1", "上海债券"},  {"20", "上海债券"}};

}  // namespace

MarketGroup marketGroup(int market) { return marketOf(market).group; }
// The text lies in the static table, so the view stays valid as long as the program runs.
std::string_view marketShortCode(int market) { return marketOf(market).shortCode; }
int marketClass(int market) { return marketOf(market).marketClass; }

// An empty code gives an empty name in each market, also where the code plays no further part.
std::string_view marketName(int market, std::string_view code) {
  if (code.empty()) return {};
  if (market == kShenzhen) return firstMatch(code, shenzhenNames, "深圳其它");
  // The table's name serves here whatever the code is; it is empty for some markets, such as 2 and
  // 73.
  if (market != kShanghai) return marketOf(market).name;
  // These numbers lie outside the index range and no Shanghai prefix starts with 8, so without
  // this line they would get the fallback.
  if (code.starts_with("880") || code.starts_with("881")) return "板块指数";
  // Has to come before the prefixes: 999999 would otherwise match "9" and be named a B share.
  // 000300 counts as 300, below 1000, while 010107 counts as 10107 and goes on to "01".
  if (isShanghaiIndexNumber(code)) return "上海指数";
  return firstMatch(code, shanghaiNames, "上海其它");
}

}  // namespace securities
