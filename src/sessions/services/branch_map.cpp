#include "sessions/services/branch_map.h"

#include <algorithm>

#include "foundation/config/xml/xml_profile.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"

namespace {

std::vector<CXMLProfileSection> itemsOfSection(const CXMLProfileSection& section) {
  std::vector<CXMLProfileSection> items;
  const CXMLProfileEnumerator all(section, "ITEM");
  for (XMLNODE* at = all.GetHeadPosition(); at;) items.push_back(all.GetNext(at));
  return items;
}

std::vector<BranchMap::Range> accountRanges(std::string_view text) {
  std::vector<BranchMap::Range> ranges;
  for (const std::string_view range : foundation::splitGbk(text, ';'))
    if (const std::size_t dash = range.find('-'); dash != range.npos)
      ranges.push_back({clibAtol(range.substr(0, dash)), clibAtol(range.substr(dash + 1))});
  return ranges;
}

BranchMap branchMapOf(const CXMLProfileSection& broker) {
  BranchMap map;
  for (const CXMLProfileSection& item : itemsOfSection(broker.Child("Branch"))) {
    map.branches.push_back({.id = std::string(item.GetString("ID")),
                            .name = std::string(item.GetString("Name")),
                            .noPrefix = *item.GetString("NoPrefix").c_str(),
                            .hostType = item.GetInt("HostType"),
                            .prefix = std::string(item.GetString("Prefix"))});
  }
  const CXMLProfileSection rules = broker.Child("BranchMap");
  map.mustAccountLength = rules.GetInt("MUSTACCOUNTLEN");
  map.headLength = rules.GetInt("HEADLEN");
  for (const CXMLProfileSection& item : itemsOfSection(rules.Child("yybs"))) {
    map.accounts.push_back({.branchId = std::uint16_t(item.GetInt("ID")),
                            .hostType = std::uint16_t(item.GetInt("HostType")),
                            .ranges = accountRanges(item.GetString("Prefix"))});
  }
  return map;
}

}  // namespace

std::optional<BranchMap> LoadBranchMapProfile(const std::string& path, std::int64_t brokerId) {
  CXMLPro document("ProfileOfSystem");
  if (!document.LoadFile(path)) return std::nullopt;
  CXMLProfile profile(document, CXMLProfile::Mode::reading);
  BranchMap map;
  for (const CXMLProfileSection& broker : itemsOfSection(CXMLProfileSection::ByName(profile, "Classification")))
    if (clibAtol(broker.GetString("QsId")) == brokerId) map = branchMapOf(broker);
  return map;
}

int FindBranchIdByAccount(const BranchMap& map, std::string_view account) {
  const std::int64_t head = clibAtol(account.substr(0, std::size_t(std::clamp(map.headLength, 0, 31))));
  for (const BranchMap::Accounts& accounts : map.accounts)
    for (const BranchMap::Range& range : accounts.ranges)
      if (range.low <= head && head <= range.high) return accounts.branchId;
  return -1;
}
