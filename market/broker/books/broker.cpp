/*
 * Takes orders through their life, from entry to the last fill, cancellation or rejection. enter
 * numbers an order, stores it and sends it on by its venue; fills from the book, a block partner
 * or the closing price then meet in settle. open_ has the numbers of orders that can still be
 * matched or expire, and followed_ the securities whose fills are to be fetched. Nothing here runs
 * by itself: follow has to be called as the world's clock moves on, and beginNextDay between two
 * days.
 */
#include "market/broker/books/broker.h"

#include <algorithm>

#include "market/broker/books/credit.h"
#include "market/broker/books/settlement.h"

namespace market::broker {
namespace {

// followClock does nothing before this second either, so it must not be later than the earliest
// close.
constexpr int interestTime = atTime(15, 0);

Order bookOrderOf(const TradeOrder& order) {
  return {.id = std::uint64_t(order.number), .price = order.limit, .shares = order.rest()};
}

bool accepts(const TradeOrder& order, Price price) {
  return order.side() == Side::buy ? price <= order.limit : price >= order.limit;
}

// Whether the other side has all the shares within the order's limit.
bool canFillWhole(const OrderBook& book, const TradeOrder& order) {
  // Adds up levels until one is beyond the limit. Buying 1000 at 1002, with 600 at 1001, 300 at
  // 1002 and 500 at 1003 on offer, counts 900: not enough.
  const Side other = opposite(order.side());
  std::int64_t shares = 0;
  for (std::size_t i = 0; i < book.depth(other) && accepts(order, book.level(other, i).price); ++i)
    shares += book.level(other, i).shares;
  return shares >= order.shares;
}

// How far a market order goes into the book; 0: nowhere.
Price reachOf(const OrderBook& book, const TradeOrder& order) {
  const Side other = opposite(order.side());
  switch (order.priceType) {
    case PriceType::bestOpposite: return book.best(other);
    case PriceType::bestOwn: return book.best(order.side());
    case PriceType::immediate: return order.limit;
    case PriceType::allOrNothing: return canFillWhole(book, order) ? order.limit : 0;
    default:
      // With three levels the third is the last one reached, with eight the fifth. The depth is
      // checked first, because 0 - 1 would wrap round in an unsigned number.
      if (book.depth(other) > 0) return book.level(other, std::min<std::size_t>(book.depth(other), 5) - 1).price;
      return order.priceType == PriceType::fiveLevelsThenLimit ? book.best(order.side()) : 0;
  }
}

}  // namespace

Broker::Broker(World& world, std::uint64_t seed) : world_(world), dice_(seed, Purpose::token) {}

Customer* Broker::customer(std::string_view number) {
  const auto found = std::ranges::find(customers_, number, &Customer::number);
  if (found != customers_.end()) return &*found;
  Account* named = account(number);
  return named ? named->customer : nullptr;
}

Account* Broker::account(std::string_view number) {
  for (Customer& customer : customers_)
    for (Account& account : customer.accounts)
      if (account.number == number) return &account;
  return nullptr;
}

std::string Broker::newToken(Customer& customer) {
  return *customer.tokens.insert("T" + std::to_string(dice_.next())).first;
}

TradeOrder* Broker::order(int number) {
  const auto found = orders_.find(number);
  return found == orders_.end() ? nullptr : &found->second;
}

TradeOrder& Broker::keep(TradeOrder order) {
  TradeOrder& kept = orders_[order.number] = std::move(order);
  // The account keeps the address, so a stored order must stay in place as long as the account
  // lists it.
  kept.account->orders.push_back(&kept);
  return kept;
}

TradeOrder& Broker::remember(TradeOrder order) {
  // Counted apart from lastOrder_, but stored in the same map, so the two ranges of numbers must
  // not meet.
  order.number = ++lastRemembered_;
  return keep(std::move(order));
}

TradeOrder& Broker::enter(TradeOrder checked) {
  checked.number = ++lastOrder_;
  checked.entered = now();
  TradeOrder& order = keep(std::move(checked));
  if (order.venue == Venue::counter) {
    settleAtCounter(world_, house_, order);
    return order;
  }
  // Holding and the entry in open_ come before sending, as the order may be filled at once and
  // settle then erases it; added afterwards, a filled order would stay there. Issuer orders are
  // left out and end in beginNextDay.
  holdFor(order);
  if (order.venue != Venue::issuer) open_.insert(order.number);
  if (order.venue == Venue::book) sendToBook(order);
  if (order.venue == Venue::block) matchBlock(order);
  if (order.venue == Venue::atClose) tradeAtClose(order);
  return order;
}

void Broker::withdraw(TradeOrder& order, OrderEnd end, std::string reason) {
  // The cancel names the limit, so that must still be the one the order was placed with.
  if (order.venue == Venue::book)
    world_.post(*order.security).cancel(order.side(), order.limit, std::uint64_t(order.number));
  order.end = end;
  order.reason = std::move(reason);
  holdFor(order);
  open_.erase(order.number);
}

void Broker::fill(TradeOrder& order, std::int64_t shares) {
  if (order.venue == Venue::book) {
    TradingPost& post = world_.post(*order.security);
    // Compared before settle books the shares, as that changes the rest.
    if (shares < order.rest())
      post.shrink(order.side(), order.limit, std::uint64_t(order.number), shares);
    else
      post.cancel(order.side(), order.limit, std::uint64_t(order.number));
  }
  settle(order, order.limit, shares, world_.second());
}

void Broker::sendToBook(TradeOrder& order) {
  followed_.insert(order.security);
  if (isMarketOrder(order.priceType)) return sendAtMarket(order);
  world_.post(*order.security).place(order.side(), bookOrderOf(order));
  collectFills(*order.security);
}

void Broker::sendAtMarket(TradeOrder& order) {
  TradingPost& post = world_.post(*order.security);
  const Price reach = reachOf(post.book(), order);
  if (reach == 0) return withdraw(order, OrderEnd::cancelled);
  // The limit is tightened, not loosened: a buyer's 1100 becomes 1003 if that is the reach, but
  // stays 1100 if the reach is 1200. The hold is then renewed for the new limit.
  if (accepts(order, reach)) order.limit = reach;
  holdFor(order);
  // If a five-level order has a remainder, it has used up five levels, and waits at the price of the last one.
  const bool waits = order.priceType == PriceType::bestOpposite || order.priceType == PriceType::bestOwn ||
                     order.priceType == PriceType::fiveLevelsThenLimit;
  post.place(order.side(), bookOrderOf(order), waits);
  // The fills have to be booked first, so that just the remainder is cancelled below.
  collectFills(*order.security);
  if (!waits && order.isOpen()) withdraw(order, OrderEnd::cancelled);
}

void Broker::matchBlock(TradeOrder& order) {
  const auto partner = std::ranges::find_if(open_, [&](int number) {
    const TradeOrder& other = orders_.at(number);
    return other.venue == Venue::block && other.agreement == order.agreement && other.security == order.security &&
           other.side() != order.side() && other.limit == order.limit && other.rest() == order.rest();
  });
  if (partner == open_.end()) return;
  // The partner is looked up before its fill can erase the number from open_, which would end the
  // iterator.
  fill(orders_.at(*partner), order.rest());
  fill(order, order.rest());
}

// The crowd takes any number of shares at the closing price.
void Broker::tradeAtClose(TradeOrder& order) {
  if (world_.second() < kAtCloseBegin) return;
  const Price close = lastPrice(world_, *order.security);
  if (!accepts(order, close)) return withdraw(order, OrderEnd::rejected, "委托价格未达到收盘价");
  TradingPost& post = world_.post(*order.security);
  if (post.isQuiet()) return;
  // Reported before settling, which uses up the rest.
  post.reportAfterHours(order.rest());
  settle(order, close, order.rest(), world_.second());
}

void Broker::collectFills(const Security& security) {
  // A trade between two customers settles both orders; an id of 0 is skipped. The second is the
  // one stored with the trade, not that of this call.
  for (const auto& [second, fill] : world_.post(security).takeUserFills())
    for (const std::uint64_t id : {fill.buyer, fill.seller})
      if (id) settle(orders_.at(int(id)), fill.price, fill.shares, second);
}

void Broker::settle(TradeOrder& order, Price price, std::int64_t shares, int second) {
  settleFill(house_, order, price, shares, {world_.date(), second});
  if (!order.isOpen()) open_.erase(order.number);
}

void Broker::follow() {
  // Fills come before the clock: otherwise an order filled just before the close could be
  // cancelled.
  for (const Security* security : followed_) collectFills(*security);
  if (std::exchange(followedUntil_, world_.second()) != world_.second()) followClock();
}

void Broker::beginNextDay() {
  for (auto& [number, order] : orders_)
    if (order.venue == Venue::issuer && order.isOpen()) withdraw(order, OrderEnd::rejected, "未中签");
  for (Customer& customer : customers_)
    for (Account& account : customer.accounts) {
      for (const Currency currency : kCurrencies) {
        Purse& purse = account.purses[currency];
        purse.soldToday = 0;
        if (purse.lent == 0) continue;
        // The exchange pays what the account gets, so the sum stays the same. The fields below are
        // evaluated in order: shares still sees the amount before exchange clears it. 1000 yuan
        // lent give 10 shares and 1000 yuan of cash.
        house_.exchange.money[currency] -= purse.lent;  // a repurchase of several days ends, too
        account.pay({.when = now(),
                     .title = "融券购回",
                     .currency = currency,
                     .shares = purse.lent / yuan(100),
                     .change = std::exchange(purse.lent, 0)});
      }
      for (Position& position : account.positions) position.beginDay();
      if (!account.credit) continue;
      for (Contract& contract : account.credit->contracts) contract.interestToday = 0;
    }
  // Lets followClock charge interest again on the new day.
  interestCharged_ = false;
}

void Broker::followClock() {
  const int second = world_.second();
  if (second < interestTime) return;  // nothing closes earlier
  // A copy, because settling and withdrawing erase from open_.
  for (const int number : std::vector(open_.begin(), open_.end())) {
    TradeOrder& order = orders_.at(number);
    if (order.venue == Venue::atClose) tradeAtClose(order);
    // Orders at the close had their last try above. Block orders, too, run until kAtCloseEnd.
    const int close = order.venue == Venue::book ? closeOf(world_, *order.security) : kAtCloseEnd;
    if (order.isOpen() && second >= close) withdraw(order, OrderEnd::cancelled);
  }
  // True from the first pass on, so later passes of the day don't charge again.
  if (!std::exchange(interestCharged_, true)) chargeTodaysInterest();
}

void Broker::chargeTodaysInterest() {
  for (Customer& customer : customers_)
    for (Account& account : customer.accounts) {
      if (!account.credit) continue;
      for (Contract& contract : account.credit->contracts) {
        // Today's part is the difference: from 120 to 127 makes 7. A second charge on the same day
        // would overwrite it, not add to it.
        const Money before = contract.interest;
        chargeInterest(contract, debtOf(world_, contract), 1);
        contract.interestToday = contract.interest - before;
      }
    }
}

}  // namespace market::broker
