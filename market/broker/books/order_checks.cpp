/*
 * Decides whether an order may be entered or cancelled, and how many shares it could have at most.
 * `checkOrder` runs its checks in a fixed sequence and gives the first objection; later checks
 * build on what earlier ones have established. `mostShares` takes its limits from the same helpers
 * as `checkMeans`, so a change to one of them moves both the maximum on offer and the refusal. An
 * order without a security is a repayment in money, and each check has to allow for that. The
 * account and the order are only read.
 */
#include "market/broker/books/order_checks.h"

#include <algorithm>

#include "market/broker/books/credit.h"
#include "market/broker/books/settlement.h"
#include "market/world/new_issues.h"

namespace market::broker {
namespace {

bool isCreditBusiness(Business business) {
  using enum Business;
  // Relies on the order of the enumerators: `collateralIn` and whatever is declared after it count
  // as credit business.
  return business == marginBuy || business == shortSale || business == buyToReturn || business == sellToRepay ||
         business >= collateralIn;
}

// True for an order that needs shares, not money.
bool givesShares(Business business) {
  using enum Business;
  // Another range of enumerators: a business declared between `convert` and `returnShares` is
  // taken to give shares.
  return business == sell || business == sellToRepay || (business >= convert && business <= returnShares);
}

std::int64_t wholeLots(std::int64_t shares, const LotRule& lots) {
  // Counts steps from the smallest lot, not from zero. With a least of 100 and steps of 100, 250
  // becomes 200; with a least of 200 and steps of 1, 350 stays and 199 becomes 0.
  return shares < lots.least ? 0 : shares - (shares - lots.least) % lots.step;
}

// The smallest order that brings in all shares of a security that the account owes.
std::int64_t sharesToBuyBack(const Account& account, const Security& security) {
  const std::int64_t owed = sharesToReturn(account, security);
  const LotRule lots = lotsOf(security);
  // Rounds up. In lots of 100 a debt of 150 gives 249, cut to 200. With a least of 200, a debt of
  // 50 gives 200, so the result may exceed the debt.
  return owed == 0 ? 0 : wholeLots(std::max<std::int64_t>(lots.least, owed + lots.step - 1), lots);
}

// The money that an order may take, or borrow.
Money moneyFor(World& world, const TradeOrder& order) {
  const Account& account = *order.account;
  // Buying back may use the whole unfrozen cash, including what the short sale brought in.
  if (order.business == Business::buyToReturn)
    return account.purses[Currency::yuan].cash - account.purses[Currency::yuan].frozen;
  if (order.business != Business::marginBuy && order.business != Business::shortSale)
    return account.available(currencyOf(*order.security));
  const CreditFigures figures = creditFigures(world, account);
  const int percent = order.business == Business::marginBuy ? kMarginPercent : kShortPercent;
  // A free margin of 1,000 buys for 1,000 at 100 % or sells short for 2,000 at 50 %, within what
  // is left of the line. A negative margin gives 0. The clamp needs an upper bound of at least 0,
  // which `lineLeft` keeps.
  return std::clamp<Money>(figures.freeMargin * 100 / percent, 0, figures.lineLeft);
}

std::int64_t affordable(World& world, TradeOrder order) {
  const LotRule lots = lotsOf(*order.security);
  const Money money = moneyFor(world, order);
  std::int64_t low = 0, high = 1'000'000'000;
  // Searches by halves, since a minimum fee can't be undone by a division. `low` is affordable, or
  // 0, and anything above `high` is not; this needs a cost that never falls as the shares grow.
  // The + 1 rounds the middle up: with 4 and 5 left it tries 5, where 4 would loop forever.
  while (low < high) {
    order.shares = (low + high + 1) / 2;
    if (moneyNeeded(order) <= money)
      low = order.shares;
    else
      high = order.shares - 1;
  }
  return wholeLots(low, lots);
}

std::int64_t givable(World& world, const TradeOrder& order) {
  const Security& security = *order.security;
  const Account& account = *order.account;
  // Collateral comes in from the ordinary account, so the shares there count. The lines below read
  // `credit` as well, so callers must first rule out credit business on an account without it.
  if (order.business == Business::collateralIn) return account.credit->ordinary->sellable(security, order.category);
  std::int64_t held = account.sellable(security, order.category);
  // Of 250 shares in lots of 100, an odd-lot order can give 50.
  if (order.isOddLot) held %= lotsOf(security).least;
  if (order.business == Business::returnShares) return std::min(held, sharesToReturn(account, security));
  if (order.business != Business::collateralOut) return held;
  // Priced for 100 shares, as cents for a single one would round too coarsely. A surplus of 1,000
  // yuan at 1,050 per hundred lets 95 shares go, rounded down so that the surplus isn't exceeded.
  const Money hundred = amountAt(security, lastPrice(world, security), 100);
  return std::min(held, creditFigures(world, account).surplus() * 100 / hundred);
}

Objection checkTime(World& world, const TradeOrder& order) {
  // Trades at the close, block trades and repayments run until the later end. The missing security
  // has to be part of this test, because the other branch below reads it.
  const bool late = order.venue == Venue::atClose || order.venue == Venue::block || !order.security;
  if (world.second() < kFirstOrders || world.second() >= (late ? kAtCloseEnd : closeOf(world, *order.security)))
    return Refusal{Refusal::closed, "当前时间不允许委托"};
  // Orders at the counter aren't stopped by a halt. An order without a security must have the
  // counter as its venue, since the security is read here for the others.
  if (order.venue != Venue::counter && !issueOf(*order.security) && world.post(*order.security).isStopped())
    return Refusal{Refusal::closed, "该证券停牌,不接受委托"};
  return {};
}

bool suitsBusiness(const TradeOrder& order) {
  const Security& security = *order.security;
  // Both comparisons work in two directions: a new issue can only be applied for, and only a new
  // issue can be. The same goes for repurchases and lending.
  if ((issueOf(security) != nullptr) != (order.business == Business::apply)) return false;
  if ((security.kind == Kind::repurchase) != (order.business == Business::lend)) return false;
  switch (order.business) {
    case Business::marginBuy:
    case Business::shortSale: return isMarginable(security);
    case Business::collateralIn: return collateralPercent(security) > 0;
    case Business::convert: return security.kind == Kind::convertible;
    case Business::putBack: return isBond(security.kind);
    default: return true;
  }
}

// The unused world gives the check the same signature as the others, which the list in
// `checkOrder` needs.
Objection checkSecurity(World&, const TradeOrder& order) {
  if (!order.security || suitsBusiness(order)) return {};
  if (order.security->kind == Kind::repurchase && order.business == Business::buy)
    return Refusal{Refusal::security, "融资回购需要标准券,出借资金请用卖出"};
  return Refusal{Refusal::security, "该证券不支持此业务"};
}

Objection outsideOf(const PriceRange& range, const TradeOrder& order, std::string_view rangeName) {
  if (range.holds(order.price)) return {};
  const bool above = order.price > range.highest;
  return Refusal{Refusal::price, std::string(above ? "委托价格高于" : "委托价格低于") + std::string(rangeName) +
                                     (above ? "上限" : "下限") +
                                     priceText(*order.security, above ? range.highest : range.lowest)};
}

Objection checkPrice(World& world, const TradeOrder& order) {
  // The issuer pays that for each bond, also when less is asked.
  if (order.business == Business::putBack && amountAt(*order.security, order.price, 1) > yuan(100))
    return Refusal{Refusal::price, "回售价格不能高于100元"};
  if (order.venue == Venue::counter) return {};
  const Security& security = *order.security;
  // A market order usually has no price to check. On star it carries one, which must fit the tick
  // and the day's limits but skips the cage further down.
  if (isMarketOrder(order.priceType) && security.kind != Kind::star) return {};
  if (order.price == 0 || order.price % tickAt(security, order.price) != 0)
    return Refusal{Refusal::price, "委托价格无效或不符合最小价位"};
  if (const NewIssue* issue = issueOf(security)) {
    if (issue->sale == NewIssue::inquiry) return outsideOf(inquiryRange(security), order, "询价");
    // For an issue that isn't sold by inquiry, `previousClose` holds the issue price, and no other
    // price will do.
    if (order.price == security.previousClose) return {};
    return Refusal{Refusal::price, "申购价格应为发行价" + priceText(security, security.previousClose)};
  }
  if (Objection objection = outsideOf(dayLimits(security), order, "涨跌幅")) return objection;
  // Keeps a short sale from pushing the price down; funds are exempt.
  if (order.business == Business::shortSale && security.kind != Kind::fund && order.price < lastPrice(world, security))
    return Refusal{Refusal::price, "融券卖出价格不能低于最新成交价" + priceText(security, lastPrice(world, security))};
  const TradingPost& post = world.post(security);
  // The cage is for priced orders in the book during continuous trading. It is measured from the
  // best price on the opposite side, so for a purchase from the best offer to sell.
  if (order.venue != Venue::book || isMarketOrder(order.priceType) || post.stage().stage != Stage::trading) return {};
  return outsideOf(priceCage(security, order.side(), post.book().best(opposite(order.side()))), order, "有效申报价格");
}

Objection checkPriceType(World& world, const TradeOrder& order) {
  if (order.venue == Venue::counter) return {};
  const Security& security = *order.security;
  const auto offered = priceTypesOf(security);
  const bool smallBoard = security.kind == Kind::beijing || security.kind == Kind::equitiesExchange;
  bool known = std::ranges::find(offered, order.priceType) != offered.end();
  // For block trades and trades at the close, the venue's own rule replaces the list of price
  // types. The small boards have the first and not the second.
  if (order.venue == Venue::block) known = smallBoard;
  if (order.venue == Venue::atClose) known = !smallBoard && (isShare(security.kind) || security.kind == Kind::fund);
  // A market order couldn't keep the price floor that `checkPrice` sets for short sales.
  if (!known || (isMarketOrder(order.priceType) && order.business == Business::shortSale))
    return Refusal{Refusal::priceType, "该证券不支持此报价方式"};
  if (isMarketOrder(order.priceType) && world.stage(security).stage != Stage::trading)
    return Refusal{Refusal::priceType, "市价委托仅限连续竞价时段"};
  if (order.venue == Venue::block && order.agreement.empty())
    return Refusal{Refusal::priceType, "大宗交易缺少约定序号"};
  return {};
}

// An odd lot may be sold, but only all of it at once; on Hong Kong connect by orders of its own.
bool sellsOddRest(const TradeOrder& order, const LotRule& lots) {
  if (!givesShares(order.business) || isConnect(order.category)) return false;
  const std::int64_t held = order.account->sellable(*order.security, order.category);
  // With 250 shares in lots of 100, orders for 250, 150 and 50 pass and one for 120 doesn't. Where
  // the step is 1, each remainder is 0 and would match, so just the whole holding counts. An order
  // for 350 passes here too; `checkMeans` refuses it.
  return order.shares == held || (lots.step > 1 && order.shares % lots.step == held % lots.step);
}

Objection checkShares(World&, const TradeOrder& order) {
  // A repayment has no shares, so its amount is checked in their place.
  if (!order.security) return order.repayment > 0 ? Objection() : Refusal{Refusal::shares, "还款金额无效"};
  if (order.shares <= 0) return Refusal{Refusal::shares, "委托数量无效"};
  // Lots and maximum sizes are rules for orders to the exchange, not for the counter.
  if (order.venue == Venue::counter) return {};
  const LotRule lots = lotsOf(*order.security);
  const std::int64_t most = isMarketOrder(order.priceType) ? lots.mostAtMarket : lots.most;
  if (order.shares > most) return Refusal{Refusal::shares, "委托数量超过单笔上限" + std::to_string(most)};
  if (order.isOddLot) {
    if (order.side() == Side::sell && order.shares < lots.least) return {};
    return Refusal{Refusal::shares, "碎股委托只能卖出不足一手的数量"};
  }
  if (wholeLots(order.shares, lots) == order.shares || sellsOddRest(order, lots)) return {};
  return Refusal{Refusal::shares, lots.step > 1 ? "委托数量必须是" + std::to_string(lots.step) + "的整数倍"
                                                : "委托数量不能少于" + std::to_string(lots.least)};
}

Objection checkRepayment(World& world, const TradeOrder& order) {
  const CreditFigures figures = creditFigures(world, *order.account);
  const bool fees = order.business == Business::repayFees;
  // Fees cover the interest on short sales alone. The other repayment covers principal and
  // interest of margin purchases; owed shares can't be settled with money here.
  const Money owed = fees ? figures.shortInterest : figures.marginDebt + figures.marginInterest;
  if (order.repayment > owed) return Refusal{Refusal::shares, "还款金额超过负债" + moneyText(owed)};
  if (order.repayment > order.account->available(Currency::yuan)) return Refusal{Refusal::means, "可用资金不足"};
  return {};
}

Objection checkApplication(const TradeOrder& order) {
  // One open application per issue. A cancelled one is no longer open and doesn't block another.
  const auto isSame = [&](const TradeOrder* other) { return other->security == order.security && other->isOpen(); };
  if (std::ranges::any_of(order.account->orders, isSame)) return Refusal{Refusal::means, "该新股今日已申购"};
  const NewIssue& issue = *issueOf(*order.security);
  // The quota binds lotteries; in an inquiry the money is the limit.
  if (const std::int64_t most = mostInLottery(*order.account, issue);
      issue.sale == NewIssue::lottery && order.shares > most)
    return Refusal{Refusal::means, "申购数量超过申购额度" + std::to_string(most)};
  return {};
}

Objection checkMeans(World& world, const TradeOrder& order) {
  if (isCreditBusiness(order.business) && !order.account->credit) return {};  // a matter of rights
  if (!order.security) return checkRepayment(world, order);
  // `checkApplication` reads the issue without a test for null. It relies on `checkSecurity`,
  // which lets an application through for a new issue only.
  if (order.business == Business::apply)
    if (Objection objection = checkApplication(order)) return objection;
  if (givesShares(order.business)) {
    const std::int64_t most = givable(world, order);
    if (order.shares > most) return Refusal{Refusal::means, "可用数量不足,可用" + std::to_string(most)};
    return {};
  }
  // Compared with the debt rounded up to lots, so that 200 may be bought for 150 owed.
  if (order.business == Business::buyToReturn && order.shares > sharesToBuyBack(*order.account, *order.security))
    return Refusal{Refusal::means, "还券数量超过融券负债"};
  const Money needed = moneyNeeded(order), money = moneyFor(world, order);
  if (needed <= money) return {};
  const bool borrows = order.business == Business::marginBuy || order.business == Business::shortSale;
  return Refusal{Refusal::means, std::string(borrows ? "可用保证金或授信额度不足" : "可用资金不足") + ",需要" +
                                     moneyText(needed) + ",可用" + moneyText(money)};
}

Objection checkRights(World&, const TradeOrder& order) {
  const Account& account = *order.account;
  if (isCreditBusiness(order.business) && !account.credit) return Refusal{Refusal::rights, "该账户不是信用账户"};
  const auto isChosen = [&](const Contract& contract) { return contract.order->number == order.contract; };
  // Contract 0 means that none was chosen. A number must belong to a contract that is still on the
  // account, and settled ones have been erased.
  if (order.contract && (!account.credit || std::ranges::none_of(account.credit->contracts, isChosen)))
    return Refusal{Refusal::rights, "指定的合约不存在"};
  if (!order.security) return {};
  const Security& security = *order.security;
  if (!account.holder(order.category))
    return Refusal{Refusal::rights, "该账户没有" + std::string(nameOf(order.category)) + "股东代码"};
  // What counts for nothing as margin is kept out of a credit account altogether.
  if (account.credit && collateralPercent(security) == 0) return Refusal{Refusal::rights, "信用账户不能交易该证券"};
  // Sales end here, before the board and risk rules, so a customer can still sell what he may no
  // longer buy.
  if (order.side() == Side::sell) return {};
  if (account.barred.contains(security.kind)) return Refusal{Refusal::rights, "未开通该板块的交易权限"};
  if (isUnsuitable(security)) return Refusal{Refusal::rights, "该证券的风险等级高于您的风险承受能力"};
  return {};
}

}  // namespace

Objection checkOrder(World& world, const TradeOrder& order) {
  // The sequence matters. `checkSecurity` comes before the checks that read an issue, and a wrong
  // time is reported before the rest. `checkMeans` runs before `checkRights`, so it has to step
  // aside itself when an account has no credit.
  for (const auto check : {checkTime, checkSecurity, checkPrice, checkPriceType, checkShares, checkMeans, checkRights})
    if (Objection objection = check(world, order)) return objection;
  return {};
}

bool isCancellable(const TradeOrder& order) {
  // Applications to a lottery are final; those in an inquiry can be taken back. The business is
  // tested first, because other securities have no issue to read.
  const bool isDrawn = order.business == Business::apply && issueOf(*order.security)->sale == NewIssue::lottery;
  return order.isOpen() && !isDrawn;
}

Objection checkCancel(World& world, const TradeOrder& order) {
  constexpr int lastAuctionCancel = atTime(9, 20);
  if (!isCancellable(order)) return Refusal{Refusal::other, "该委托不可撤单"};
  if (order.venue != Venue::book) return {};
  const Stage stage = world.stage(*order.security).stage;
  // In the opening auction orders can be cancelled until 9:20, in the closing auction not at all.
  if (stage == Stage::closingAuction || (stage == Stage::openingAuction && world.second() >= lastAuctionCancel))
    return Refusal{Refusal::closed, "集合竞价的这一时段不接受撤单"};
  return {};
}

Price limitOf(World& world, const TradeOrder& order) {
  // A price that the order already has stands, also for a market order.
  if (!isMarketOrder(order.priceType) || issueOf(*order.security) || order.price) return order.price;
  const Security& security = *order.security;
  const bool buys = order.side() == Side::buy;
  // A market order has to reserve for the worst price it could get: the upper limit for a
  // purchase, the lower one for a sale. A highest of 0 means that the day has no limits.
  if (const PriceRange limits = dayLimits(security); limits.highest) return buys ? limits.highest : limits.lowest;
  const Price best = world.book(security)->best(opposite(order.side()));
  // Without limits, 10 % beyond the best opposite price takes their place: at 20.00 that is 22.00
  // for a purchase and 18.00 for a sale, then fitted to the tick. The last price steps in when
  // that side of the book is empty.
  return toTick(security, (best ? best : lastPrice(world, security)) * (buys ? 1.1 : 0.9));
}

std::int64_t mostShares(World& world, const TradeOrder& order) {
  const Account& account = *order.account;
  // Gives 0 where `checkOrder` would object to the business or the account. It also keeps
  // `givable` and `moneyFor` from reading a missing `credit`. The order must have a security.
  if (!suitsBusiness(order) || (isCreditBusiness(order.business) && !account.credit)) return 0;
  if (!account.holder(order.category)) return 0;
  if (givesShares(order.business)) return givable(world, order);
  const std::int64_t most = affordable(world, order);
  if (order.business == Business::buyToReturn) return std::min(most, sharesToBuyBack(account, *order.security));
  if (order.business != Business::apply) return most;
  const NewIssue& issue = *issueOf(*order.security);
  // A lottery offers its quota whatever the cash; in an inquiry both the money and the issue's
  // maximum count.
  return issue.sale == NewIssue::lottery ? mostInLottery(*order.account, issue)
                                         : std::min(lotsOf(*order.security).most, most);
}

LotRule lotsOf(const Security& security) {
  const NewIssue* issue = issueOf(security);
  // An issue has one step, which is also its smallest order, and one maximum for both kinds of
  // price.
  return issue ? LotRule{int(issue->step), int(issue->step), issue->most, issue->most} : lotRule(security);
}

PriceRange inquiryRange(const Security& security) { return limitsAround(security, security.previousClose, 20); }

std::int64_t lotteryQuota(const Account& account, Category category) {
  // Counts shares of the same category, without those bought today, at the previous close.
  // Holdings in Shenzhen thus give no quota in Shanghai.
  Money value = 0;
  for (const Position& position : account.positions)
    if (position.category == category && isShare(position.security->kind))
      value += amountAt(*position.security, position.security->previousClose, position.shares - position.boughtToday);
  // Divides first, so that only full 5,000 yuan count: 12,000 yuan give 2 x 500 = 1,000 shares,
  // and 4,999 give none.
  return value / yuan(5000) * 500;
}

std::int64_t mostInLottery(const Account& account, const NewIssue& issue) {
  // Bonds need no holdings, so the issue's own maximum applies.
  if (isBond(issue.security.kind)) return issue.most;
  return std::min(issue.most, lotteryQuota(account, categoryOf(issue.security)));
}

// None of the checks above asks for this, so it refuses nothing by itself.
bool needsRiskNotice(const Security& security) { return security.code == "300004"; }

// Bars purchases alone, as `checkRights` lets sales go before it asks.
bool isUnsuitable(const Security& security) { return security.code == "300006"; }

}  // namespace market::broker
