// The orders of one security that wait: the best price first, and at one price the earliest first.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "market/world/securities.h"

namespace market {

enum class Side : std::uint8_t { buy, sell };
constexpr Side opposite(Side side) { return side == Side::buy ? Side::sell : Side::buy; }

struct Order {
  std::uint64_t id = 0;  // 0: one of the crowd's
  Price price = 0;
  std::int64_t shares = 0;
};

struct Fill {
  Price price = 0;
  std::int64_t shares = 0;
  Side taker{};                         // the side that came last; in an auction the side with more orders
  std::uint64_t buyer = 0, seller = 0;  // ids of the orders
};

// The match of an auction.
struct AuctionMatch {
  Price price = 0;             // 0: no orders cross
  std::int64_t matched = 0;    // shares
  std::int64_t unmatched = 0;  // left at this price: above 0 buyers, below sellers

  friend bool operator==(const AuctionMatch&, const AuctionMatch&) = default;
};

class OrderBook {
 public:
  struct Level {
    Price price = 0;
    std::int64_t shares = 0;
    std::vector<Order> orders{};
  };

  // The order meets those that wait on the other side up to its price; what is left waits, unless `rest` is false.
  // Gives what is left of it.
  std::int64_t trade(Side side, Order order, std::vector<Fill>& fills, bool rest = true);
  // The order waits, whatever the other side: for auctions.
  void wait(Side side, const Order& order);
  // Takes an order of `price` back and gives it.
  std::optional<Order> cancel(Side side, Price price, std::uint64_t id);
  // Makes an order smaller by fewer shares than it has; it keeps its place.
  void shrink(Side side, Price price, std::uint64_t id, std::int64_t shares);
  // Takes back the order at this place of a level; the best level is 0.
  void cancelAt(Side side, std::size_t level, std::size_t order);
  void clear(Side side) { levels(side).clear(); }

  // The price with the largest volume, then the smallest rest, then the nearest to `reference`.
  AuctionMatch match(Price reference) const;
  // Trades everything that meets at the price of the match.
  void settle(const AuctionMatch& match, std::vector<Fill>& fills);

  std::size_t depth(Side side) const { return levels(side).size(); }
  // The best one is 0.
  const Level& level(Side side, std::size_t index) const { return levels(side)[levels(side).size() - 1 - index]; }
  Price best(Side side) const { return depth(side) ? level(side, 0).price : 0; }
  bool has(Side side, Price price) const;

 private:
  // The best level stands last, where changes are cheap.
  using Levels = std::vector<Level>;
  Levels& levels(Side side) { return side == Side::buy ? bids_ : asks_; }
  const Levels& levels(Side side) const { return side == Side::buy ? bids_ : asks_; }
  static Levels::const_iterator placeOf(const Levels& levels, Side side, Price price);

  Levels bids_, asks_;
};

}  // namespace market
