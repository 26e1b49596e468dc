// The market as a whole: what is listed, how it trades today and how it traded before. Everything is simulated on
// demand, up to the present time, with the same result as if it had run since the morning.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "market/world/climate.h"
#include "market/world/history.h"
#include "market/world/indexes.h"
#include "market/world/securities.h"
#include "market/world/trading_post.h"

namespace market {

class World {
 public:
  World(std::uint64_t seed, int date);
  World(const World&) = delete;
  World& operator=(const World&) = delete;

  int date() const { return date_; }
  // Trading days before today, the latest first.
  const std::vector<int>& pastDays() const { return pastDays_; }

  // Seconds after midnight in UTC+8. Never goes back, and stays at the end of the day.
  void setTime(int second) { second_ = std::min(second, 86'399); }
  int second() const { return second_; }
  // Brings everything up to now that trades.
  void followAll();
  // Ends this day, which joins the past. The next one starts from its closing prices.
  void beginNextDay();

  const std::vector<Security>& securities() const { return securities_; }
  // Null for a code that isn't listed. Other names of a security lead to it.
  const Security* find(int market, std::string_view code) const;

  // All as they are now. Securities are those of this world.
  const TradingDay& dayOf(const Security& security) const;
  const Tape& tape(const Security& security);
  const OrderBook* book(const Security& security);  // null for an index
  StageSpan stage(const Security& security);
  std::vector<AuctionPoint> auction(const Security& security);  // of a sector, that of its members together
  History& history(const Security& security);
  std::vector<const Security*> members(const Security& index) const;

  // Where orders go; not for an index.
  TradingPost& post(const Security& security);
  void quiet();  // no crowd from now on

 private:
  struct Listing {
    std::unique_ptr<TradingPost> post;
    std::unique_ptr<IndexPost> index;
    std::unique_ptr<History> history;
  };

  Listing& listing(const Security& security) { return listings_[std::size_t(&security - securities_.data())]; }
  IndexPost& indexPost(const Security& index);

  std::uint64_t seed_;
  int date_;
  int second_ = 0;
  std::vector<int> pastDays_;
  std::vector<Security> securities_;
  std::unordered_map<std::uint64_t, const Security*> byCode_;
  std::vector<TradingDay> days_;  // by kind
  Climate climate_;
  std::vector<Listing> listings_;
};

}  // namespace market
