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

class RelatedSharesTable {
 public:
  RelatedSharesTable() = default;
  // The text of "config/ahblock.xml": profileOfsystem/Classification/ITEM with "HKcode", "HKsetcode", "ABcode" and
  // "ABsetcode", in this order. An item that lacks one of them is left out, a damaged text gives no pairs.
  explicit RelatedSharesTable(std::string_view ahblock);

  // The share on the other side, by the code alone; null when there is none.
  const ListedCode* inHongKong(std::string_view mainlandCode) const;
  const ListedCode* onMainland(std::string_view hongKongCode) const;
  const std::vector<RelatedShares>& pairs() const { return pairs_; }

 private:
  std::vector<RelatedShares> pairs_;
};

}  // namespace securities
