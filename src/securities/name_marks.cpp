/*
 * Builds the mark from the security's kind first, then from its flags. Each kind has its own set:
 * STAR never shows R, ChiNext never N.
 */
#include "securities/name_marks.h"

#include "securities/market_numbers.h"
#include "securities/security_kinds.h"

namespace securities {
namespace {

enum Flag : std::uint32_t { marginTrading = 2, newlyListed = 2048 };

bool isSpecialType(std::uint32_t type) { return type / 10000 == 5 || type / 10000 == 8; }

}  // namespace

std::string_view nameMarks(std::string_view name, int market, std::string_view code, std::uint32_t flags,
                           std::uint32_t specialType) {
  // The code stands in for a missing name, so only a security with neither goes unmarked.
  if (name.empty()) name = code;
  if (name.empty()) return {};
  // A name that begins with N already shows that the share is new.
  const bool isNew = (flags & newlyListed) && isMainland(market) && !name.starts_with('N');
  const bool margin = flags & marginTrading;
  const Kind kind = kindOf(market, code);
  if (kind == Kind::KCB) return isNew ? "K N" : "K";
  if (kind == Kind::CYB) return isSpecialType(specialType) ? "Z" : margin ? "R" : "";
  // A new margin share of the main board gets "R N".
  if (isNew) return margin ? "R N" : "N";
  return margin ? "R" : "";
}

}  // namespace securities
