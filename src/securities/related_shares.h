// Companies that are listed both in Hong Kong and on the mainland.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace securities {

struct ListedCode {
  int market = 0;
  std::string code;
};

struct RelatedShares {
  ListedCode hongKong, mainland;
};

// The pairs of "config/ahblock.xml" in their order.
class RelatedSharesTable {
 public:
  RelatedSharesTable() = default;
  explicit RelatedSharesTable(std::vector<RelatedShares> pairs) : pairs_(std::move(pairs)) {}

  // The share on the other side, by the code alone; null when there is none.
  const ListedCode* inHongKong(std::string_view mainlandCode) const;
  const ListedCode* onMainland(std::string_view hongKongCode) const;
  const std::vector<RelatedShares>& pairs() const { return pairs_; }

 private:
  std::vector<RelatedShares> pairs_;
};

}  // namespace securities
