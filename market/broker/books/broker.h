// The broker's books: its customers, and their orders on the way to the exchange and back. It knows no wire.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <string_view>

#include "market/broker/books/accounts.h"
#include "market/world/dice.h"

namespace market::broker {

class Broker {
 public:
  // Without customers. The world outlives the broker.
  Broker(World& world, std::uint64_t seed);
  Broker(const Broker&) = delete;
  Broker& operator=(const Broker&) = delete;

  World& world() { return world_; }
  Moment now() const { return {world_.date(), world_.second()}; }
  House& house() { return house_; }

  std::deque<Customer>& customers() { return customers_; }
  // By its own number or that of one of its accounts; null when there is none.
  Customer* customer(std::string_view number);
  Account* account(std::string_view number);
  std::string newToken(Customer& customer);
  int newSerial() { return ++lastSerial_; }

  TradeOrder* order(int number);
  int lastOrderNumber() const { return lastOrder_; }
  // An order that passed `checkOrder`: it gets its number, freezes what it needs and trades as far as it can.
  TradeOrder& enter(TradeOrder checked);
  // Ends an open order and frees what it held.
  void withdraw(TradeOrder& order, OrderEnd end, std::string reason = {});
  // Fills up to the rest of an open order at its price, bypassing the order book.
  void fill(TradeOrder& order, std::int64_t shares);
  // Records an order from before the start. Its number is outside those of `enter`, and it isn't sent to the exchange.
  TradeOrder& remember(TradeOrder order);

  // Books the exchange's fills so far, and the events of the time of day. Call it before every read of the books.
  void follow();
  // After the world's.
  void beginNextDay();

 private:
  TradeOrder& keep(TradeOrder order);
  void sendToBook(TradeOrder& order);
  void sendAtMarket(TradeOrder& order);
  void matchBlock(TradeOrder& order);
  void tradeAtClose(TradeOrder& order);
  void collectFills(const Security& security);
  void settle(TradeOrder& order, Price price, std::int64_t shares, int second);
  void followClock();
  void chargeTodaysInterest();

  World& world_;
  Dice dice_;
  House house_;
  std::deque<Customer> customers_;
  std::map<int, TradeOrder> orders_;
  std::set<int> open_;
  std::set<const Security*> followed_;  // those that have had an order in their book
  int lastOrder_ = 0, lastRemembered_ = 90'000'000, lastSerial_ = 0;
  int followedUntil_ = -1;
  bool interestCharged_ = false;
};

}  // namespace market::broker
