/*
 * Works out what a credit account is worth, owes and may still borrow, and pays its debts off
 * contract by contract. The figures are summed from positions and contracts at last prices on each
 * call, and nothing is kept in between. The repayments share one queue and move what they take
 * from the contract to the house's lender or fees. They leave the account's own cash and positions
 * alone, so the caller has to book the returned amount there.
 */
#include "market/broker/books/credit.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "market/world/new_issues.h"

namespace market::broker {
namespace {

Money percentOf(Money money, int percent) { return scaled(money, percent, 100); }

// Calls `pay` for the contracts of one kind in the order of repayment, and drops those that it settled.
template <class Pay>
void payInTurn(const TradeOrder& order, bool shortSales, Pay pay) {
  std::vector<Contract>& contracts = order.account->credit->contracts;
  // Pointers into `contracts`: `pay` must not add or remove any, which is why settled ones are
  // erased after the loop.
  std::vector<Contract*> turn;
  for (Contract& contract : contracts)
    if (contract.isShort() == shortSales) turn.push_back(&contract);
  // False sorts before true: first the named contract, then nonzero priorities in rising order,
  // then those with 0. Priorities 0, 2, 1 are thus paid as 1, 2, 0. Equal ones keep the order of
  // the vector, which `contractOf` extends at its end, so the sort has to be stable for the oldest
  // to go first.
  std::ranges::stable_sort(turn, {}, [&](const Contract* contract) {
    return std::tuple(contract->order->number != order.contract, contract->priority == 0, contract->priority);
  });
  for (Contract* contract : turn) pay(*contract);
  std::erase_if(contracts, [](const Contract& contract) { return contract.isSettled(); });
}

// Reduces both amounts by the smaller of the two.
std::int64_t takeOff(std::int64_t& debt, std::int64_t& means) {
  const std::int64_t taken = std::min(debt, means);
  debt -= taken;
  means -= taken;
  return taken;
}

}  // namespace

int collateralPercent(const Security& security) {
  if (security.kind == Kind::fund) return 90;
  const bool accepted =
      security.kind <= Kind::star || security.kind == Kind::bond || security.kind == Kind::convertible;
  return accepted ? 70 : 0;
}

bool isMarginable(const Security& security) {
  const bool special = security.name.find("ST") != std::string::npos || issueOf(security);
  return (security.kind <= Kind::star || security.kind == Kind::fund) && !special;
}

Money valueOf(World& world, const Position& position) {
  return position.shares ? amountAt(*position.security, lastPrice(world, *position.security), position.shares) : 0;
}

Money debtOf(World& world, const Contract& contract) {
  const Security& security = *contract.order->security;
  // A short sale's debt moves with the market; a margin purchase owes the sum borrowed whatever
  // the price does.
  return contract.isShort() ? amountAt(security, lastPrice(world, security), contract.owedShares) : contract.principal;
}

CreditFigures creditFigures(World& world, const Account& account) {
  const Credit& credit = *account.credit;
  const Purse& purse = account.purses[Currency::yuan];
  CreditFigures figures;
  Money margin = purse.cash - purse.frozen;
  for (const Position& position : account.positions) {
    const Money value = valueOf(world, position);
    figures.value += value;
    margin += percentOf(value, collateralPercent(*position.security));
  }
  for (const Contract& contract : credit.contracts) {
    const Money debt = debtOf(world, contract);
    const bool isShort = contract.isShort();
    (isShort ? figures.shortDebt : figures.marginDebt) += debt;
    (isShort ? figures.shortInterest : figures.marginInterest) += contract.interest;
    (isShort ? figures.shortInterestToday : figures.marginInterestToday) += contract.interestToday;
    // Borrowed money and shares don't count as margin, though they are listed in the cash and the positions.
    const Money borrowed =
        isShort ? std::max(debt, contract.proceeds) : percentOf(debt, collateralPercent(*contract.order->security));
    // A margin debt of 1,000 on a share counted at 70 % takes off 700 + 1,000. A short sale that
    // brought 1,000 and now costs 1,200 to buy back takes off 1,200 + 600. At a cost of 800 it is
    // 1,000 + 400, so a gain on paper frees none of the proceeds.
    margin -= borrowed + percentOf(debt, isShort ? kShortPercent : kMarginPercent) + contract.interest;
  }
  figures.assets = purse.cash + figures.value;
  // Unfilled orders have no contract yet, so they are reserved here; otherwise two orders could
  // use the same margin. The result may be negative, unlike `lineLeft`.
  figures.freeMargin =
      margin - percentOf(credit.marginOrders, kMarginPercent) - percentOf(credit.shortOrders, kShortPercent);
  figures.lineLeft = std::max<Money>(
      credit.line - figures.marginDebt - figures.shortDebt - credit.marginOrders - credit.shortOrders, 0);
  return figures;
}

Money withdrawable(World& world, const Account& account, Currency currency) {
  const Money settled = std::max<Money>(account.available(currency) - account.purses[currency].soldToday, 0);
  return account.credit ? std::min(settled, creditFigures(world, account).surplus()) : settled;
}

std::int64_t sharesToReturn(const Account& account, const Security& security) {
  std::int64_t shares = 0;
  for (const Contract& contract : account.credit->contracts)
    if (contract.order->security == &security) shares += contract.owedShares;
  if (shares == 0) return 0;
  for (const TradeOrder* order : account.orders)
    if (order->business == Business::buyToReturn && order->security == &security && order->isOpen())
      shares -= order->rest();
  // A buy to return comes in whole lots and may exceed the debt: 150 owed with 200 on order would
  // give -50.
  return std::max<std::int64_t>(shares, 0);
}

Contract& contractOf(House& house, const TradeOrder& order) {
  std::vector<Contract>& contracts = order.account->credit->contracts;
  // Matched by address, so an order must stay where it is as long as its contract lives. The
  // returned reference holds until another contract is added or settled ones are erased.
  const auto found = std::ranges::find(contracts, &order, &Contract::order);
  if (found != contracts.end()) return *found;
  return contracts.emplace_back(
      Contract{.number = ++house.lastContract, .order = &order, .due = addDays(order.entered.date, kContractDays)});
}

Money repayMargin(House& house, const TradeOrder& order, Money most) {
  Money left = most;
  // Each contract pays its principal, then its interest, before the next has its turn. Of 103 for
  // a principal of 100 and interest of 5, 100 go to the lender and 3 to the fees.
  payInTurn(order, false, [&](Contract& contract) {
    house.lender.money[Currency::yuan] += takeOff(contract.principal, left);
    house.fees[Currency::yuan] += takeOff(contract.interest, left);
  });
  return most - left;
}

Money repayShortInterest(House& house, const TradeOrder& order, Money most) {
  Money left = most;
  payInTurn(order, true, [&](Contract& contract) { house.fees[Currency::yuan] += takeOff(contract.interest, left); });
  return most - left;
}

std::int64_t returnShares(House& house, const TradeOrder& order, std::int64_t most, Money paid) {
  std::int64_t left = most;
  payInTurn(order, true, [&](Contract& contract) {
    // The queue holds the short sales of other securities too.
    if (contract.order->security != order.security) return;
    house.lender.shares[order.security] += takeOff(contract.owedShares, left);
    // `paid` runs down from contract to contract. Shares sold for 1,000 and bought back for 800
    // leave proceeds of 200, a gain that the next line releases once no shares are owed.
    takeOff(contract.proceeds, paid);
    if (contract.owedShares == 0) contract.proceeds = 0;
  });
  return most - left;
}

void chargeInterest(Contract& contract, Money debt, int days) {
  // A year has 360 days: 10,000 yuan for 10 days cost 1,000,000 x 60 / 36,000 = 1,667 cents. Each
  // call adds to the interest so far, so the same days must not be charged twice.
  contract.interest += scaled(debt, 6 * days, 100 * 360);
}

}  // namespace market::broker
