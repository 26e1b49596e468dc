// What tests do to the broker's books. Each gives the text of its error, or nothing.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "market/broker/books/broker.h"

namespace market::broker {

using CommandError = std::optional<std::string>;

// "ORDER SHARES": fills an open order at its own price.
CommandError fillOrder(Broker& broker, std::string_view text);
// "ORDER TEXT": the exchange throws an open order out.
CommandError rejectOrder(Broker& broker, std::string_view text);

// "NUMBER name=value ...". An unknown number makes a new customer.
//
//   funds=5000, dollars=10, hkd=10    the cash
//   600000=300                        a position, sellable at once
//   limit=20000                       the credit line
//   rights=star,chinext               which of star, chinext, beijing, neeq, connect and bonds it may buy; all; none
//   password=TEXT                     the trading password
//   orders=2000                       this many more cancelled orders of today
CommandError changeAccount(Broker& broker, std::string_view text);

}  // namespace market::broker
