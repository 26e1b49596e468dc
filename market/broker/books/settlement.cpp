/*
 * Books what orders do to accounts and to the house, first as holds and then as settled trades.
 * moneyNeeded works out a hold, and holdFor puts it in place of the old one. settleFill takes one
 * fill on the exchange: it raises the order's totals, lets the purchase or sale helper move shares
 * and debts, pays the cash change into the account and lastly renews the hold. settleAtCounter
 * carries out a whole order in one step and leaves holds alone.
 */
#include "market/broker/books/settlement.h"

#include <algorithm>

#include "market/broker/books/credit.h"
#include "market/world/new_issues.h"

namespace market::broker {
namespace {

constexpr Money faceValue = yuan(100);

// Where the money that an order needs is counted.
Money& heldMoneyOf(const TradeOrder& order) {
  // Margin purchases and short sales are counted in the credit part of the account. Other orders
  // freeze cash in the currency of their security, so they must have one here.
  Account& account = *order.account;
  if (order.business == Business::marginBuy) return account.credit->marginOrders;
  if (order.business == Business::shortSale) return account.credit->shortOrders;
  return account.purses[currencyOf(*order.security)].frozen;
}

bool sellsHeldShares(const TradeOrder& order) {
  return order.business == Business::sell || order.business == Business::sellToRepay;
}

// `worth` is what the shares count for in today's profit.
void addShares(Position& position, std::int64_t shares, Money cost, Money worth) {
  position.shares += shares;
  position.cost += cost;
  position.dayBase += worth;
}

// Gives their part of the cost.
Money removeShares(Position& position, std::int64_t shares, Money worth) {
  // Worked out before addShares lowers the number of shares: of 1,000 shares that cost 10,000,
  // taking out 300 gives 3,000.
  const Money cost = scaled(position.cost, shares, position.shares);
  addShares(position, -shares, -cost, -worth);
  return cost;
}

void addBought(Position& position, std::int64_t shares, Money cost) {
  addShares(position, shares, cost, cost);
  if (!isSellableAtOnce(*position.security)) position.boughtToday += shares;
}

// These give the change of the cash.

Money settlePurchase(House& house, const TradeOrder& order, std::int64_t shares, Money cost) {
  // Only what returnShares doesn't take enters the position, with its part of the cost: 1,000
  // bought for 10,000 with 800 returned leave 200 at 2,000.
  const std::int64_t kept =
      shares - (order.business == Business::buyToReturn ? returnShares(house, order, shares, cost) : 0);
  if (kept > 0) addBought(order.account->position(*order.security, order.category), kept, scaled(cost, kept, shares));
  // A margin purchase leaves the cash alone: the lender pays price and fees, and both become
  // principal of the contract.
  if (order.business != Business::marginBuy) return -cost;
  contractOf(house, order).principal += cost;
  house.lender.money[Currency::yuan] -= cost;
  return 0;
}

Money settleSale(House& house, const TradeOrder& order, std::int64_t shares, Money proceeds) {
  // The sold shares come from the lender, so no position changes; the contract records what is
  // owed.
  if (order.business == Business::shortSale) {
    Contract& contract = contractOf(house, order);
    contract.owedShares += shares;
    contract.proceeds += proceeds;
    house.lender.shares[order.security] -= shares;
    return proceeds;
  }
  // The day's base falls by the proceeds, not the cost. If 100 shares start at 1,000 and 50 go for
  // 600, the base is 400, and the other 50, at 12 each, stand 200 above it. The repayment comes
  // afterwards because it reduces only the cash.
  removeShares(order.account->position(*order.security, order.category), shares, proceeds);
  if (order.business == Business::sellToRepay) proceeds -= repayMargin(house, order, proceeds);
  order.account->purses[currencyOf(*order.security)].soldToday += proceeds;
  return proceeds;
}

// The issuer takes bonds back: for shares at their previous close and the rest in cash, or for their face value.
Money redeem(World& world, House& house, const TradeOrder& order) {
  Money cash = faceValue * order.shares;
  const Money cost = removeShares(order.account->position(*order.security, order.category), order.shares, cash);
  house.exchange.shares[order.security] += order.shares;
  if (order.business == Business::convert) {
    const Security& share = *world.find(order.security->market, order.security->shareCode);
    // Whole shares only: 10 bonds give 1,000 yuan, which at a close of 7 yuan is 142 shares for
    // 994 and 6 yuan in cash.
    const std::int64_t shares = cash / amountAt(share, share.previousClose, 1);
    const Money worth = amountAt(share, share.previousClose, shares);
    cash -= worth;
    Position& position = order.account->position(share, categoryOf(share));
    // The new shares take over the bonds' cost, less what comes back in cash. addBought doesn't
    // fit, as it would use one sum for both cost and day's base.
    addShares(position, shares, cost - cash, worth);
    position.boughtToday += shares;
    house.exchange.shares[&share] -= shares;
  }
  house.exchange.money[Currency::yuan] -= cash;
  order.account->purses[Currency::yuan].soldToday += cash;
  return cash;
}

// Both sides use the previous close, so one day's base falls by what the other's gains, and the
// cost moves along unchanged. No cash moves.
void moveCollateral(const TradeOrder& order, Account& from, Account& to) {
  const Money worth = amountAt(*order.security, order.security->previousClose, order.shares);
  const Money cost = removeShares(from.position(*order.security, order.category), order.shares, worth);
  addShares(to.position(*order.security, order.category), order.shares, cost, worth);
}

void returnHeldShares(World& world, House& house, const TradeOrder& order) {
  const Money worth = amountAt(*order.security, lastPrice(world, *order.security), order.shares);
  removeShares(order.account->position(*order.security, order.category), returnShares(house, order, order.shares, 0),
               worth);
}

}  // namespace

Money moneyNeeded(const TradeOrder& order) {
  if (sellsHeldShares(order) || order.venue == Venue::counter) return 0;
  const Security& security = *order.security;
  // Filled shares count at their prices and the rest at the limit; what is already settled is then
  // taken off. With 400 of 1,000 filled at 9.90 and a limit of 10, that is 9,960 less 3,960, plus
  // the fees on 9,960 not yet charged.
  const Money whole = amountOf(security, order.value + order.limit * order.rest(), order.shares);
  if (order.business == Business::apply) return issueOf(security)->sale == NewIssue::prepaid ? whole : 0;
  if (order.business == Business::shortSale) return whole - order.amount;
  return whole - order.amount + feesOf(security, order.side(), whole) - order.fees;
}

void holdFor(TradeOrder& order) {
  const Money money = order.isOpen() ? moneyNeeded(order) : 0;
  // Only the difference from the old hold is booked, so a repeated call changes nothing, and an
  // order that is no longer open gives everything back.
  heldMoneyOf(order) += money - std::exchange(order.heldMoney, money);
  if (!sellsHeldShares(order)) return;
  const std::int64_t shares = order.isOpen() ? order.rest() : 0;
  order.account->position(*order.security, order.category).frozen += shares - std::exchange(order.heldShares, shares);
}

void settleFill(House& house, TradeOrder& order, Price price, std::int64_t shares, Moment when) {
  const Security& security = *order.security;
  const bool buys = order.side() == Side::buy, lends = order.business == Business::lend;
  Entry entry{.when = when, .order = &order, .currency = currencyOf(security), .price = price, .shares = shares};
  // Rounding and the minimum commission apply to the whole order, however many fills it has.
  order.filled += shares;
  order.value += price * shares;
  entry.amount = amountOf(security, order.value, order.filled) - order.amount;
  order.amount += entry.amount;
  entry.fees = feesOf(security, order.side(), order.amount) - order.fees;
  // Fees never exceed what a fill brings in. If 5 yuan are due and the first fill brings 3, it
  // pays 3, and the next one owes the other 2.
  if (!buys) entry.fees = std::min(entry.fees, entry.amount);
  order.fees += entry.fees;

  house.fees[entry.currency] += entry.fees;
  house.exchange.money[entry.currency] += buys || lends ? entry.amount : -entry.amount;
  if (lends) {
    order.account->purses[entry.currency].lent += entry.amount;
    entry.change = -entry.amount - entry.fees;
  } else {
    house.exchange.shares[&security] += buys ? -shares : shares;
    entry.change = buys ? settlePurchase(house, order, shares, entry.amount + entry.fees)
                        : settleSale(house, order, shares, entry.amount - entry.fees);
  }
  order.account->pay(entry);
  // Comes last, since the hold depends on the totals raised above.
  holdFor(order);
}

void settleAtCounter(World& world, House& house, TradeOrder& order) {
  Account& account = *order.account;
  Money change = 0;
  switch (order.business) {
    case Business::convert:
    case Business::putBack: change = redeem(world, house, order); break;
    case Business::collateralIn: moveCollateral(order, *account.credit->ordinary, account); break;
    case Business::collateralOut: moveCollateral(order, account, *account.credit->ordinary); break;
    case Business::returnShares: returnHeldShares(world, house, order); break;
    case Business::repayCash: change = -repayMargin(house, order, order.repayment); break;
    case Business::repayFees: change = -repayShortInterest(house, order, order.repayment); break;
    default: return;
  }
  order.filled = order.shares;
  order.amount = std::abs(change);
  account.pay(
      {.when = order.entered, .order = &order, .shares = order.shares, .amount = order.amount, .change = change});
}

}  // namespace market::broker
