// Small lists. Those that no screen shows get the shortest valid answer.
#include <algorithm>
#include <cmath>

#include "market/quotes/handlers.h"
#include "market/quotes/quote_fields.h"
#include "market/world/calendar.h"
#include "market/world/new_issues.h"

namespace market {
namespace {

// The mainland's shares, those that rose most first.
std::vector<const Security*> risers(World& world, std::size_t count) {
  std::vector<std::pair<double, const Security*>> shares;
  for (const Security& security : world.securities())
    if (security.kind <= Kind::star) {
      const Price last = world.tape(security).last;
      shares.emplace_back(last ? -double(last) / security.previousClose : 0, &security);
    }
  std::stable_sort(shares.begin(), shares.end(),
                   [](const auto& one, const auto& other) { return one.first < other.first; });
  std::vector<const Security*> result;
  for (std::size_t i = 0; i < std::min(count, shares.size()); ++i) result.push_back(shares[i].second);
  return result;
}

marketdata::SecurityKey keyOf(const Security& security) { return {security.market, security.code}; }

}  // namespace

marketdata::BlockAnswer answer(World& world, const marketdata::BlockRequest& request) {
  marketdata::BlockAnswer answer{.type = request.type, .style = request.style, .id = request.id};
  const Security* sector = find(world, request.security);
  if (!sector) sector = world.find(1, request.id);
  if (!sector || !isIndex(sector->kind)) return answer;
  for (const Security* member : world.members(*sector)) {
    answer.text += std::to_string(member->market) + "|" + member->code + "\r\n";
    ++answer.rows;
  }
  return answer;
}

marketdata::NewSharesAnswer answer(World& world, const marketdata::NewSharesRequest&) {
  marketdata::NewSharesAnswer answer{.date = world.date()};
  for (const NewIssue& issue : newIssues()) {
    if (issue.sale != NewIssue::lottery || issue.security.kind == Kind::convertible) continue;
    const Security& security = issue.security;
    answer.shares.push_back({.security = {security.market, issue.shareCode},
                             .name = security.name,
                             .subscriptionDate = world.date(),
                             .price = float(security.money(security.previousClose)),
                             .priceEarnings = 21.5f,
                             .publicationDate = nextTradingDay(world.date()),
                             .subscriptionCode = std::stoi(security.code),
                             .mostShares = float(issue.most) / 10'000,
                             .drawDate = nextTradingDay(nextTradingDay(world.date()))});
  }
  return answer;
}

marketdata::OptionsAnswer answer(World& world, const marketdata::OptionsRequest&) {
  marketdata::OptionsAnswer answer;
  for (const Security& security : world.securities())
    if (security.kind == Kind::option)
      answer.list += (answer.list.empty() ? "" : ",") + std::to_string(security.market) + "," + security.code;
  return answer;
}

marketdata::HotSecuritiesAnswer answer(World& world, const marketdata::HotSecuritiesRequest& request) {
  marketdata::HotSecuritiesAnswer answer{.date = world.date()};
  int rate = 100;
  for (const Security* security : risers(world, std::size_t(std::clamp(request.wanted, 0, 100))))
    answer.securities.push_back({keyOf(*security), security->name, rate--});
  return answer;
}

marketdata::TradingDaysAnswer answer(World& world, const marketdata::TradingDaysRequest& request) {
  marketdata::TradingDaysAnswer answer;
  for (const int days : request.days) {
    int date = isDate(request.baseDate) ? request.baseDate : world.date();
    for (int i = 0; i < std::min(std::abs(days), 1000); ++i)
      date = days > 0 ? nextTradingDay(date) : previousTradingDay(date);
    answer.dates.push_back(date);
  }
  return answer;
}

marketdata::ConditionSearchAnswer answer(World& world, const marketdata::ConditionSearchRequest& request) {
  marketdata::ConditionSearchAnswer answer;
  for (const Security& security : world.securities())
    if (security.kind <= Kind::star && int(answer.securities.size()) < std::min(request.wanted, 10))
      answer.securities.push_back(keyOf(security));
  return answer;
}

marketdata::SeatsAnswer answer(World&, const marketdata::SeatsRequest& request) {
  return {.security = request.security};
}
marketdata::AlertsAnswer answer(World&, const marketdata::AlertsRequest&) { return {}; }
marketdata::MarketSignalsAnswer answer(World&, const marketdata::MarketSignalsRequest&) { return {}; }
marketdata::ShapeMatchAnswer answer(World&, const marketdata::ShapeMatchRequest&) { return {}; }
marketdata::FileInfoAnswer answer(World&, const marketdata::FileInfoRequest&) { return {}; }
marketdata::FilePartAnswer answer(World&, const marketdata::FilePartRequest&) { return {}; }

}  // namespace market
