/*
 * Sorts securities by market and kind into the categories, price types and units under which the
 * broker trades them, and reads a last price and a closing second from the world. The functions
 * keep no changing state of their own. New issues are a case apart: they come from a separate
 * list, take limit orders only, and are priced without a look at the tape.
 */
#include "market/broker/books/boards.h"

#include "market/world/new_issues.h"

namespace market::broker {

std::string_view nameOf(Category category) {
  switch (category) {
    case Category::shenzhen: return "深圳A股";
    case Category::shanghai: return "上海A股";
    case Category::shenzhenB: return "深圳B股";
    case Category::shanghaiB: return "上海B股";
    case Category::neeq: return "股转系统";
    case Category::shanghaiConnect: return "沪港通";
    case Category::shenzhenConnect: return "深港通";
    case Category::beijing: return "京A";
  }
  return {};
}

Category categoryOf(const Security& security, std::optional<Category> asked) {
  const bool shanghai = security.market == 1;
  switch (security.kind) {
    case Kind::beijing: return Category::beijing;
    case Kind::equitiesExchange: return Category::neeq;
    case Kind::bShare: return shanghai ? Category::shanghaiB : Category::shenzhenB;
    // Without a request for Shenzhen's connect, even with another category asked for, Shanghai's
    // is used.
    case Kind::hongKong: return asked == Category::shenzhenConnect ? *asked : Category::shanghaiConnect;
    default: return shanghai ? Category::shanghai : Category::shenzhen;
  }
}

std::string_view nameOf(PriceType type) {
  switch (type) {
    case PriceType::limit: return "限价委托";
    case PriceType::bestOpposite: return "对方最优价格";
    case PriceType::bestOwn: return "本方最优价格";
    case PriceType::immediate: return "即时成交剩余撤销";
    case PriceType::fiveLevels: return "五档即成剩撤";
    case PriceType::allOrNothing: return "全额成交或撤销";
    case PriceType::fiveLevelsThenLimit: return "五档即成转限价";
    case PriceType::atClose: return "盘后定价委托";
  }
  return {};
}

std::span<const PriceType> priceTypesOf(const Security& security) {
  using enum PriceType;
  // Static, because the returned span points into these arrays.
  static constexpr PriceType limitOnly[] = {limit};
  static constexpr PriceType shenzhen[] = {limit, bestOpposite, bestOwn, immediate, fiveLevels, allOrNothing};
  static constexpr PriceType shanghai[] = {limit, fiveLevels, fiveLevelsThenLimit};
  static constexpr PriceType star[] = {limit, bestOpposite, bestOwn, fiveLevels, fiveLevelsThenLimit};
  // The order matters: bonds take limit orders on either exchange, and the star list has to be
  // chosen before the general one of market 1.
  if (isBond(security.kind) || security.market > 1 || issueOf(security)) return limitOnly;
  if (security.kind == Kind::star) return star;
  if (security.market == 1) return shanghai;
  return shenzhen;
}

std::vector<const Security*> tradableUnder(const World& world, std::string_view code) {
  std::vector<const Security*> found;
  // The order of the markets is that of the result, and new issues follow. No match gives an empty
  // list.
  for (const int market : {0, 1, 2, 44, 31})
    if (const Security* security = world.find(market, code); security && !isIndex(security->kind))
      found.push_back(security);
  for (const NewIssue& issue : newIssues())
    if (issue.security.code == code) found.push_back(&issue.security);
  return found;
}

std::string_view unitOf(const Security& security) {
  if (isBond(security.kind)) return "张";
  return security.kind == Kind::fund ? "份" : "股";
}

bool isSellableAtOnce(const Security& security) { return isBond(security.kind) || security.kind == Kind::hongKong; }

Price lastPrice(World& world, const Security& security) {
  // 0 stands for no trade yet, so a new issue falls back to its previous close.
  const Price last = issueOf(security) ? 0 : world.tape(security).last;
  return last ? last : security.previousClose;
}

int closeOf(const World& world, const Security& security) {
  const TradingDay& day = world.dayOf(security);
  // The end of the last minute: if that begins at 53940, the close is 54000.
  return day.beginOf(day.minutes() - 1) + 60;
}

}  // namespace market::broker
