#include "securities/related_shares.h"

#include <algorithm>

namespace securities {

const ListedCode* RelatedSharesTable::inHongKong(std::string_view mainlandCode) const {
  const auto found = std::ranges::find(pairs_, mainlandCode, [](const RelatedShares& pair) -> const std::string& { return pair.mainland.code; });
  return found == pairs_.end() ? nullptr : &found->hongKong;
}

const ListedCode* RelatedSharesTable::onMainland(std::string_view hongKongCode) const {
  const auto found = std::ranges::find(pairs_, hongKongCode, [](const RelatedShares& pair) -> const std::string& { return pair.hongKong.code; });
  return found == pairs_.end() ? nullptr : &found->mainland;
}

}  // namespace securities
