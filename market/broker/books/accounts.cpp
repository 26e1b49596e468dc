/*
 * Answers what an account holds, can sell and can spend, and books changes of its cash. The
 * lookups walk through the account's own lists; where nothing fits they give null or 0, but
 * position adds an empty one. Spendable money is worked out anew from the purse and the credit
 * contracts at each call.
 */
#include "market/broker/books/accounts.h"

#include <algorithm>

namespace market::broker {

void Position::beginDay() {
  boughtToday = 0;
  dayBase = amountAt(*security, security->previousClose, shares);
}

const Holder* Account::holder(Category category) const {
  const auto found = std::ranges::find(holders, category, &Holder::category);
  return found == holders.end() ? nullptr : &*found;
}

bool Account::uses(Currency currency) const {
  if (currency == Currency::yuan || purses[currency].cash > 0) return true;
  return holder(currency == Currency::dollar ? Category::shanghaiB : Category::shenzhenB) != nullptr;
}

Position& Account::position(const Security& security, Category category) {
  // Securities are compared by address. As the positions are in a deque, references to older ones
  // stay valid when one is added.
  for (Position& position : positions)
    if (position.security == &security && position.category == category) return position;
  return positions.emplace_back(Position{.security = &security, .category = category});
}

std::int64_t Account::sellable(const Security& security, Category category) const {
  for (const Position& position : positions)
    if (position.security == &security && position.category == category) return position.sellable();
  return 0;
}

Money Account::lockedProceeds() const {
  Money locked = 0;
  if (credit)
    for (const Contract& contract : credit->contracts) locked += contract.proceeds;
  return locked;
}

Money Account::available(Currency currency) const {
  const Purse& purse = purses[currency];
  // Of 1000 yuan with 200 frozen and 300 from short sales, 500 are left; less than nothing counts
  // as 0.
  return std::max<Money>(purse.cash - purse.frozen - (currency == Currency::yuan ? lockedProceeds() : 0), 0);
}

void Account::pay(Entry entry) {
  // The cash changes first, so the balance is the one after this entry.
  entry.balance = purses[entry.currency].cash += entry.change;
  entries.push_back(entry);
}

}  // namespace market::broker
