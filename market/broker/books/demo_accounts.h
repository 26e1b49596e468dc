// The customers that the broker starts with. Every password is 123456.
//
//   10001   ordinary: 1,000,000 yuan, 10,000 dollars, five positions, every board but Shenzhen B, three bank links
//   20001   credit: 1,000,000 yuan, two margin debts and a short sale; its collateral comes from 20002
//   30001   a customer number with the ordinary account 30011 and the credit account 30012
//   40001   45 positions and 60 orders of today
//   50001   nothing at all
#pragma once

#include <string>
#include <string_view>

#include "market/broker/books/broker.h"

namespace market::broker {

constexpr std::string_view kDemoPassword = "123456";
constexpr std::string_view kDemoAccounts = "10001、20001、30001、40001、50001";

void addDemoAccounts(Broker& broker);

// One more customer with an empty ordinary account of the same number, for Shanghai and Shenzhen.
Account& addPlainCustomer(Broker& broker, const std::string& number);
// Orders of this morning that were cancelled.
void addCancelledOrders(Broker& broker, Account& account, int count);

}  // namespace market::broker
