/*
 * Finds which numbered figures a formula's source asks for, and which of those the table lacks.
 * The needs from `FindFinValueStr` are split by the security that holds them, and each group is
 * looked up under that security's code. Lookups stop at the table's limits, so whatever lies
 * beyond them is reported as missing.
 */
#include "ui/charts/indicators/finance_table.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <ranges>
#include <string>

#include "securities/market_numbers.h"
#include "ui/charts/records/quote_snapshot.h"
#include "ui/shell/core/core_object.h"

void FindFinValueStr(std::string_view source, std::vector<FinanceNeed>& needs) {
  using enum FinanceKind;
  constexpr std::pair<std::string_view, FinanceKind> calls[] = {
      {"FINVALUE(", report}, {"GPJYVALUE(", security}, {"SCJYVALUE(", market}, {"BKJYVALUE(", industry}};
  // `strtol` needs a terminating zero, which a `string_view` doesn't promise.
  const std::string text(source);
  for (const auto& [call, kind] : calls) {
    int openComments = 0;
    for (std::size_t at = 0; at < text.size() && needs.size() < kMostFinanceNeeds; ++at) {
      // Counts braces, so a call inside a nested comment stays hidden until the outermost one
      // closes.
      openComments += (text[at] == '{') - (text[at] == '}');
      if (openComments != 0 || !source.substr(at).starts_with(call)) continue;
      // Reading stops at the first character that isn't part of the number: "FINVALUE(7)" gives 7.
      // Without a number the id is 0.
      const FinanceNeed need{kind, std::int16_t(std::strtol(text.c_str() + at + call.size(), nullptr, 10))};
      if (std::ranges::find(needs, need) == needs.end()) needs.push_back(need);
    }
  }
}

const ConstDataV4::Stock* ConstDataV4::FindStock(const QString& code, int setcode) const {
  // The result points into `stocks`, so adding or removing entries can leave it dangling.
  for (const Stock& stock : stocks | std::views::take(kMostSecurities))
    if (!code.isEmpty() && stock.setcode == setcode && stock.code == code) return &stock;
  return nullptr;
}

const ConstDataV4::Item* ConstDataV4::FindItem(const QString& code, int setcode, FinanceNeed what) const {
  if (const Stock* stock = FindStock(code, setcode))
    for (const Item& item : stock->items | std::views::take(kMostItems))
      if (item.what == what) return &item;
  return nullptr;
}

std::vector<MissingFinance> VyrConstDataManage::FilterFinanceItems(const EVyrSinHqInfo& quote, int firstDate,
                                                                   int lastDate,
                                                                   std::span<const FinanceNeed> needs) const {
  if (quote.gpcode.isEmpty()) return {};
  // Reports share group 0 with the security's own figures, as both are kept under its code. Market
  // and industry mustn't mix with them, because `CollectMissingItems` judges a group by its first
  // need.
  std::array<std::vector<FinanceNeed>, 3> groups;
  for (const FinanceNeed& need : needs | std::views::take(kMostFinanceNeeds))
    if (ConstDataV4::IsValidType(need.kind))
      groups[need.kind == FinanceKind::industry ? 2 : need.kind == FinanceKind::market ? 1 : 0].push_back(need);

  std::vector<MissingFinance> downloads;
  for (const std::vector<FinanceNeed>& group : groups) {
    MissingFinance missing = CollectMissingItems(quote, group);
    missing.firstDate = firstDate;
    missing.lastDate = lastDate;
    if (!missing.items.empty()) downloads.push_back(std::move(missing));
  }
  return downloads;
}

MissingFinance VyrConstDataManage::CollectMissingItems(const EVyrSinHqInfo& quote,
                                                       std::span<const FinanceNeed> group) const {
  if (group.empty()) return {};
  MissingFinance missing{.setcode = quote.setcode, .code = quote.gpcode};
  if (group.front().kind == FinanceKind::market) missing = {.setcode = securities::kShanghai, .code = "999999"};
  // If no code is found for the industry, the lookup finds nothing and the whole group counts as
  // missing.
  if (group.front().kind == FinanceKind::industry)
    missing = {.setcode = securities::kShanghai,
               .code = VyrCore::sharedInstance().GetHyBkCode(quote.setcode, quote.gpcode, quote.belonghy)};
  for (const FinanceNeed& need : group)
    if (!table.FindItem(missing.code, missing.setcode, need)) missing.items.push_back(need);
  return missing;
}
