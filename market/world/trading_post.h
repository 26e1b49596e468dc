// Where one security is traded today: its book, its tape and its crowd, brought up to any time of the day. Its state
// depends only on the time reached, not on the steps taken to get there.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "market/world/crowd.h"
#include "market/world/order_book.h"
#include "market/world/tape.h"
#include "market/world/trading_day.h"

namespace market {

struct AuctionPoint {
  int second = 0;
  AuctionMatch match{};
};

// A trade in which a user's order took part.
struct UserFill {
  int second = 0;
  Fill fill{};
};

class TradingPost {
 public:
  // All outlive the post.
  TradingPost(const Security& security, const TradingDay& day, Climate& climate, std::uint64_t seed);
  TradingPost(const TradingPost&) = delete;
  TradingPost& operator=(const TradingPost&) = delete;

  // Milliseconds after midnight. Never goes back.
  void advance(std::int64_t until);

  const OrderBook& book() const { return book_; }
  const Tape& tape() const { return tape_; }
  const std::vector<AuctionPoint>& auction() const { return auction_; }
  // The present stage and its number on the wire; a halt has its own.
  StageSpan stage() const;

  // Orders of users and tests, at the time reached. They trade, or wait for the next match; without `rest`, what
  // continuous trading doesn't fill at once is dropped.
  void place(Side side, const Order& order, bool rest = true);
  std::optional<Order> cancel(Side side, Price price, std::uint64_t id);
  void shrink(Side side, Price price, std::uint64_t id, std::int64_t shares);
  // The fills of orders with an id since the last call, the earliest first.
  std::vector<UserFill> takeUserFills() { return std::exchange(userFills_, {}); }
  // Puts a user's trade at the closing price on the tape.
  void reportAfterHours(std::int64_t shares);
  // Suspended, or in a halt.
  bool isStopped() const { return suspended_ || isHalted(now_); }

  // What tests do to it.
  void quiet() { quiet_ = true; }  // no crowd any more
  bool isQuiet() const { return quiet_; }
  void suspend(bool suspended) { suspended_ = suspended; }
  bool isSuspended() const { return suspended_; }
  void movePrice(Price price);  // the crowd's value, and a trade there

 private:
  bool isHalted(std::int64_t time) const;
  std::int64_t endOfStage() const;
  void act(std::int64_t time);
  void beginStage(std::size_t span);
  void settleAuction(int second);
  void notePoints(std::int64_t until);
  void report(int second);
  void report(int second, TradeSide side);
  void endEvent(int second);

  const Security& security_;
  const TradingDay& day_;
  Crowd crowd_;
  OrderBook book_;
  Tape tape_;
  std::vector<AuctionPoint> auction_;
  std::vector<Fill> fills_;                      // of the present event
  std::vector<std::pair<Side, Order>> waiting_;  // for the next stage that takes orders
  std::vector<UserFill> userFills_;
  std::size_t span_ = 0;
  std::int64_t now_ = 0, next_ = 0;
  int nextPoint_;
  bool quiet_ = false;
  bool suspended_ = false;
};

}  // namespace market
