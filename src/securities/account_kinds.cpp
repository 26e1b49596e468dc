/*
 * Sorts numeric kinds of account into markets and tests the form of codes. The functions keep no
 * state, but some of the account tests overlap, so marketOfAccount depends on the order in which
 * it asks them.
 */
#include "securities/account_kinds.h"

#include <algorithm>

#include "foundation/text/ascii.h"
#include "securities/market_numbers.h"

namespace securities {

int marketOfAccount(int accountKind) {
  // Even kinds are Shenzhen's and odd ones Shanghai's: 4 gives Shenzhen, 5 Shanghai.
  if (accountKind >= 0 && accountKind <= 5) return accountKind % 2 == 0 ? kShenzhen : kShanghai;
  if (accountKind == 40 || accountKind == 41) return -2;
  // 12 and 38 pass both this test and Beijing's. Asked first, this one wins, so that only 60 is
  // left to give Beijing.
  if (isEquitiesExchangeAccount(accountKind)) return kEquitiesExchange;
  return isBeijingAccount(accountKind) ? kBeijing : -1;
}

bool isEquitiesExchangeAccount(int accountKind) {
  return (accountKind >= 12 && accountKind <= 14) || accountKind == 38 || accountKind == 39;
}
bool isBeijingAccount(int accountKind) { return accountKind == 12 || accountKind == 38 || accountKind == 60; }
bool isOnlyBeijingAccount(int accountKind) { return accountKind == 60; }

bool isHongKongCode(std::string_view code) { return code.size() == 5 && std::ranges::all_of(code, ascii::isDigit); }

bool isUnitedStatesCode(std::string_view code) {
  constexpr std::string_view signs = " +-./:=";
  // all_of is true for an empty text, so that case is refused separately.
  return !code.empty() &&
         std::ranges::all_of(code, [&](char c) { return ascii::isLetter(c) || signs.find(c) != signs.npos; });
}

bool isUnitedStatesCode(std::string_view code, std::string_view accountKind) {
  return !code.empty() && accountKind == "6USA" && std::ranges::all_of(code, ascii::isLetter);
}

bool isSingaporeCode(std::string_view code, std::string_view accountKind) {
  return !code.empty() && (accountKind.empty() || accountKind == "6SG") &&
         std::ranges::all_of(code, [](char c) { return ascii::isLetter(c) || ascii::isDigit(c) || c == ' '; });
}

// One broker always has them and one never; `otherwise` decides for the rest.
bool hasStarTickets(std::string_view broker, bool otherwise) {
  return broker == "VOLK" || (broker != "VETU" && otherwise);
}

}  // namespace securities
