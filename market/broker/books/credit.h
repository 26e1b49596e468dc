// The rules of credit accounts: what counts as margin, how much may be borrowed, and how debts are paid.
#pragma once

#include "market/broker/books/accounts.h"

namespace market::broker {

// Of the debt, in free margin.
constexpr int kMarginPercent = 100, kShortPercent = 50;
constexpr int kContractDays = 180;

// With how much of its value a security counts as margin; 0: a credit account can't take it.
int collateralPercent(const Security& security);
// Whether it may be bought on margin and sold short.
bool isMarginable(const Security& security);

Money valueOf(World& world, const Position& position);
// What is owed of a contract without its interest; shares at the last price.
Money debtOf(World& world, const Contract& contract);

struct CreditFigures {
  Money value = 0;   // of the positions
  Money assets = 0;  // with the cash
  Money marginDebt = 0, marginInterest = 0, marginInterestToday = 0;
  Money shortDebt = 0, shortInterest = 0, shortInterestToday = 0;
  Money freeMargin = 0, lineLeft = 0;

  Money debts() const { return marginDebt + marginInterest + shortDebt + shortInterest; }
  // What may leave the account: the assets stay three times the debts.
  Money surplus() const { return std::max<Money>(assets - 3 * debts(), 0); }
};
CreditFigures creditFigures(World& world, const Account& account);

// Of any account.
Money withdrawable(World& world, const Account& account, Currency currency);

// Shares that are owed, and that no open order is about to return.
std::int64_t sharesToReturn(const Account& account, const Security& security);

// The contract of a margin purchase or short sale; made at its first fill.
Contract& contractOf(House& house, const TradeOrder& order);
// These pay as much as is owed, the contract that `order` names first, then by priority, then the oldest, and give what
// they took. The caller takes that from the account.
Money repayMargin(House& house, const TradeOrder& order, Money most);
Money repayShortInterest(House& house, const TradeOrder& order, Money most);
// `paid` for buying them uses up the proceeds of the sale.
std::int64_t returnShares(House& house, const TradeOrder& order, std::int64_t most, Money paid);

// Of some days, at 6 % a year.
void chargeInterest(Contract& contract, Money debt, int days);

}  // namespace market::broker
