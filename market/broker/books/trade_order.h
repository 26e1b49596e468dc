// An order as the broker keeps it.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "market/broker/books/boards.h"
#include "market/broker/books/money.h"
#include "market/world/calendar.h"

namespace market::broker {

struct Account;

constexpr int kFirstOrders = atTime(9, 15), kAtCloseBegin = atTime(15, 5), kAtCloseEnd = atTime(15, 30);

enum class Business {
  buy,
  sell,
  lend,  // money, by selling a repurchase
  marginBuy,
  shortSale,
  buyToReturn,
  sellToRepay,
  apply,  // for a new issue
  convert,
  putBack,
  collateralIn,
  collateralOut,
  returnShares,
  repayCash,
  repayFees,
};

// Where an order is filled.
enum class Venue {
  book,
  atClose,  // after hours, at the closing price
  block,    // by the order with the same agreement number
  issuer,   // not today
  counter,  // at once, by the broker itself
};

enum class OrderEnd { none, cancelled, rejected };

struct Moment {
  int date = 0, second = 0;
};

struct TradeOrder {
  int number = 0;
  Moment entered{};
  Account* account = nullptr;
  const Security* security = nullptr;  // null for a repayment
  Category category{};
  Business business{};
  Venue venue = Venue::book;
  PriceType priceType = PriceType::limit;
  int flag = 0;     // the business as the client named it
  Price price = 0;  // as named; 0 for most market orders
  Price limit = 0;  // the worst price that it may trade at; it waits in the book there
  std::int64_t shares = 0;
  Money repayment = 0;
  bool isOddLot = false;
  bool isAuctionLimit = false;  // in Hong Kong, where every other order is an enhanced limit order
  int contract = 0;             // the one to repay first, by the number of the order that opened it
  std::string agreement{};      // of a block trade

  std::int64_t filled = 0;
  std::int64_t value = 0;  // the sum of the filled shares' prices
  Money amount = 0, fees = 0;
  Money heldMoney = 0;  // frozen or reserved for the rest
  std::int64_t heldShares = 0;
  OrderEnd end = OrderEnd::none;
  std::string reason{};  // of a rejection

  std::int64_t rest() const { return shares - filled; }
  bool isOpen() const { return end == OrderEnd::none && rest() > 0; }
  Side side() const;
};

// 已报, 部成, 已成, 已撤, 部撤, 废单
std::string_view stateName(const TradeOrder& order);
// 买入, 融券卖出 ...
std::string_view businessName(const TradeOrder& order);

}  // namespace market::broker
