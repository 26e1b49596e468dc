// What a market number alone tells. 0 is Shenzhen, 1 Shanghai, 2 Beijing, 31 Hong Kong, 44 the equities exchange
// (NEEQ), 71 Hong Kong connect, 74 the United States; -1 stands for a market that isn't known.
#pragma once

#include <string_view>

namespace securities {

constexpr int kShenzhen = 0, kShanghai = 1, kBeijing = 2, kHongKong = 31, kEquitiesExchange = 44, kHongKongConnect = 71,
              kUnitedStates = 74;

// The exchanges of Shenzhen, Shanghai and Beijing.
constexpr bool isMainland(int market) { return market >= kShenzhen && market <= kBeijing; }

// The groups in which screens think; their numbers are known to plug-ins.
enum class MarketGroup { mainland = 100, hongKong = 101, futures = 102, other = 103 };
MarketGroup marketGroup(int market);
inline bool isHongKong(int market) { return marketGroup(market) == MarketGroup::hongKong; }

// The two letters by which files name a market, such as "KH"; "NONE" for the exchanges of the mainland and for
// markets without letters.
std::string_view marketShortCode(int market);

// The class of a market, 1 to 14, by which the charts choose their indicators; 0 when it has none.
int marketClass(int market);

// The part of a market to which a security belongs, such as "上海A股", as the user reads it.
std::string_view marketName(int market, std::string_view code);

// Who answers ordinary quote requests: 0 the servers of the mainland, 1 those of all other markets.
constexpr int quoteTarget(int market) { return isMainland(market) || market == -1 ? 0 : 1; }

}  // namespace securities
