// Which branch of a broker keeps an account, by the account's leading digits.
//
//   <Classification><ITEM QsId="999">
//     <Branch><ITEM ID="1" Name="..." NoPrefix="" HostType="8" Prefix=""/></Branch>
//     <BranchMap MUSTACCOUNTLEN="0" HEADLEN="4"><yybs><ITEM ID="1" HostType="8" Prefix="0-4999; 7000-7999"/></yybs>
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Texts are GBK.
struct BranchMap {
  struct Branch {
    std::string id, name;
    char noPrefix = 0;
    std::int32_t hostType = 0;
    std::string prefix;
  };
  struct Range {
    std::int64_t low = 0, high = 0;
  };
  struct Accounts {
    std::uint16_t branchId = 0, hostType = 0;
    std::vector<Range> ranges{};
  };

  std::vector<Branch> branches;
  std::int32_t mustAccountLength = 0;
  std::int32_t headLength = 0;  // the digits that decide
  std::vector<Accounts> accounts;
};

// Nothing when the file can't be read; an empty map when it doesn't name the broker.
std::optional<BranchMap> LoadBranchMapProfile(const std::string& path, std::int64_t brokerId);
// -1 when no range holds it.
int FindBranchIdByAccount(const BranchMap& map, std::string_view account);
