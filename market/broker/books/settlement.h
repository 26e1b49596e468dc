// What orders do to the books: what they freeze, and what moves when they are filled.
#pragma once

#include "market/broker/books/accounts.h"

namespace market::broker {

// The money that an order needs for its unfilled shares at its limit, with fees; for a short sale their worth.
Money moneyNeeded(const TradeOrder& order);
// Freezes what the rest of the order needs and frees what it needs no longer. After every change of an order.
void holdFor(TradeOrder& order);

// A trade on the exchange.
void settleFill(House& house, TradeOrder& order, Price price, std::int64_t shares, Moment when);
// An order that the broker carries out itself, as a whole.
void settleAtCounter(World& world, House& house, TradeOrder& order);

}  // namespace market::broker
