/*
 * Reads the pairs once, in the constructor, and answers later questions by a linear search. Where
 * a code occurs in several pairs, the first in the file wins.
 */
#include "securities/related_shares.h"

#include <algorithm>

#include "foundation/config/xml/xml_path.h"

namespace securities {
namespace {

ListedCode listedCode(const CXMLItemRef& item, std::string_view code, std::string_view market) {
  const CXMLAttrRef number(item, market);
  // A missing market number must not be read as 0, which is Shenzhen. The empty code returned here
  // makes the constructor drop the item.
  if (number.GetString().IsEmpty()) return {};
  // Copies the text, since the document lives only as long as the constructor.
  return {number.GetInt(), std::string(CXMLAttrRef(item, code).GetString().view())};
}

}  // namespace

RelatedSharesTable::RelatedSharesTable(std::string_view ahblock) {
  CXMLPro document("profileOfsystem");
  document.LoadFromBuffer(ahblock);
  const CXMLItemRef list(&document, CXMLPathItem("Classification"));
  const int count = list ? list.GetChildCount("ITEM") : 0;
  for (int i = 0; i < count; ++i) {
    const CXMLItemRef item(list, CXMLPathItem("ITEM", i));
    RelatedShares pair{listedCode(item, "HKcode", "HKsetcode"), listedCode(item, "ABcode", "ABsetcode")};
    if (!pair.hongKong.code.empty() && !pair.mainland.code.empty()) pairs_.push_back(std::move(pair));
  }
}

// The pointer leads into `pairs_`, so it must not outlive the table or an assignment to it.
const ListedCode* RelatedSharesTable::inHongKong(std::string_view mainlandCode) const {
  const auto found = std::ranges::find(
      pairs_, mainlandCode, [](const RelatedShares& pair) -> const std::string& { return pair.mainland.code; });
  return found == pairs_.end() ? nullptr : &found->hongKong;
}

const ListedCode* RelatedSharesTable::onMainland(std::string_view hongKongCode) const {
  const auto found = std::ranges::find(
      pairs_, hongKongCode, [](const RelatedShares& pair) -> const std::string& { return pair.hongKong.code; });
  return found == pairs_.end() ? nullptr : &found->mainland;
}

}  // namespace securities
