/*
 * Matches orders by price and then by arrival, in continuous trade and in auctions. trade meets
 * the other side at once and leaves the rest to wait; in an auction wait alone collects orders
 * that may cross, match finds the price and settle carries it out. The methods keep two rules: the
 * shares of a level are the sum of its orders, and a level that runs empty is removed, since the
 * code reads the last level and its first order without asking.
 */
#include "market/world/order_book.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

namespace market {
namespace {

bool isWorse(Side side, Price price, Price than) { return side == Side::buy ? price < than : price > than; }

// Takes up to `wanted` shares from the first orders of a level.
template <class Taken>
std::int64_t take(OrderBook::Level& level, std::int64_t wanted, Taken&& taken) {
  // The callback sees an order before it shrinks. Orders that are used up go together at the end;
  // the level stays even when empty, and the caller has to remove it.
  std::size_t gone = 0;
  std::int64_t left = wanted;
  while (left > 0 && gone < level.orders.size()) {
    Order& order = level.orders[gone];
    const std::int64_t shares = std::min(left, order.shares);
    taken(order, shares);
    order.shares -= shares;
    left -= shares;
    if (order.shares == 0) ++gone;
  }
  level.orders.erase(level.orders.begin(), level.orders.begin() + std::ptrdiff_t(gone));
  level.shares -= wanted - left;
  return wanted - left;
}

}  // namespace

std::int64_t OrderBook::trade(Side side, Order order, std::vector<Fill>& fills, bool rest) {
  Levels& others = levels(opposite(side));
  while (order.shares > 0 && !others.empty() && !isWorse(side, order.price, others.back().price)) {
    Level& level = others.back();
    // Trades happen at the waiting price: a buy of 300 at 10.05 against 100 at 10.01 and 500 at
    // 10.03 gets 100 at 10.01 and 200 at 10.03.
    order.shares -= take(level, order.shares, [&](const Order& waiting, std::int64_t shares) {
      const bool buys = side == Side::buy;
      fills.push_back({level.price, shares, side, buys ? order.id : waiting.id, buys ? waiting.id : order.id});
    });
    if (level.orders.empty()) others.pop_back();
  }
  if (order.shares > 0 && rest) wait(side, order);
  return order.shares;
}

void OrderBook::wait(Side side, const Order& order) {
  Levels& own = levels(side);
  auto place = own.begin() + (placeOf(own, side, order.price) - own.cbegin());
  if (place == own.end() || place->price != order.price) place = own.insert(place, Level{.price = order.price});
  place->orders.push_back(order);
  place->shares += order.shares;
}

std::optional<Order> OrderBook::cancel(Side side, Price price, std::uint64_t id) {
  const Levels& own = levels(side);
  const auto place = placeOf(own, side, price);
  if (place == own.end() || place->price != price) return std::nullopt;
  const auto order = std::ranges::find(place->orders, id, &Order::id);
  if (order == place->orders.end()) return std::nullopt;
  // A copy, because cancelAt erases the order that the iterator points to.
  const Order found = *order;
  cancelAt(side, std::size_t(own.end() - place - 1), std::size_t(order - place->orders.begin()));
  return found;
}

void OrderBook::shrink(Side side, Price price, std::uint64_t id, std::int64_t shares) {
  Levels& own = levels(side);
  const auto level = own.begin() + (placeOf(own, side, price) - own.cbegin());
  if (level == own.end()) return;
  const auto order = std::ranges::find(level->orders, id, &Order::id);
  if (order == level->orders.end()) return;
  order->shares -= shares;
  level->shares -= shares;
}

void OrderBook::cancelAt(Side side, std::size_t index, std::size_t order) {
  Levels& own = levels(side);
  const auto level = own.end() - 1 - std::ptrdiff_t(index);
  level->shares -= level->orders[order].shares;
  level->orders.erase(level->orders.begin() + std::ptrdiff_t(order));
  if (level->orders.empty()) own.erase(level);
}

// Bids of 500 at 10.02 and 300 at 10.00 against asks of 400 at 9.99 and 200 at 10.01 match 500
// shares both at 10.02 and at 10.01, with 100 left to sell; a reference of 10.00 then decides for
// 10.01.
AuctionMatch OrderBook::match(Price reference) const {
  AuctionMatch best;
  std::tuple<std::int64_t, std::int64_t, Price> bestRank;
  const auto consider = [&](Price price) {
    std::int64_t bought = 0, sold = 0;
    for (auto level = bids_.rbegin(); level != bids_.rend() && level->price >= price; ++level) bought += level->shares;
    for (auto level = asks_.rbegin(); level != asks_.rend() && level->price <= price; ++level) sold += level->shares;
    const std::int64_t matched = std::min(bought, sold);
    const std::tuple rank{matched, -std::abs(bought - sold), -std::abs(price - reference)};
    // On a full tie the price considered first stays: a bid's before an ask's, and among bids the
    // higher one.
    if (matched == 0 || (best.matched > 0 && rank <= bestRank)) return;
    bestRank = rank;
    best = {price, matched, bought - sold};
  };
  // The match price can only be a price with waiting orders, between the best bid and the best ask.
  if (bids_.empty() || asks_.empty()) return best;
  for (auto level = bids_.rbegin(); level != bids_.rend() && level->price >= asks_.back().price; ++level)
    consider(level->price);
  for (auto level = asks_.rbegin(); level != asks_.rend() && level->price <= bids_.back().price; ++level)
    consider(level->price);
  return best;
}

// The match has to come from this book, unchanged since; otherwise a side could run out before
// `left` reaches 0.
void OrderBook::settle(const AuctionMatch& match, std::vector<Fill>& fills) {
  std::int64_t left = match.matched;
  const Side larger = match.unmatched >= 0 ? Side::buy : Side::sell;
  while (left > 0) {
    Level& bid = bids_.back();
    Level& ask = asks_.back();
    // Each round uses up a bid, an ask or the rest of the match, so the loop ends.
    const std::int64_t shares = std::min({left, bid.orders.front().shares, ask.orders.front().shares});
    fills.push_back({match.price, shares, larger, bid.orders.front().id, ask.orders.front().id});
    take(bid, shares, [](const Order&, std::int64_t) {});
    take(ask, shares, [](const Order&, std::int64_t) {});
    if (bid.orders.empty()) bids_.pop_back();
    if (ask.orders.empty()) asks_.pop_back();
    left -= shares;
  }
}

bool OrderBook::has(Side side, Price price) const {
  const Levels& own = levels(side);
  const auto place = placeOf(own, side, price);
  return place != own.end() && place->price == price;
}

OrderBook::Levels::const_iterator OrderBook::placeOf(const Levels& levels, Side side, Price price) {
  // Most changes happen near the best price.
  auto place = levels.end();
  while (place != levels.begin() && !isWorse(side, (place - 1)->price, price)) --place;
  // The levels from here on are at least as good as the price, so this is its own level or the
  // place to insert one.
  return place;
}

}  // namespace market
