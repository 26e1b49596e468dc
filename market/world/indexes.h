// Indexes and sectors follow their members: by capital, and for the lead each member alike. Their volume is money.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "market/world/tape.h"
#include "market/world/trading_post.h"

namespace market {

// What an index needs of a member.
struct Member {
  const Security* security = nullptr;
  const Tape* tape = nullptr;
};

class IndexPost {
 public:
  IndexPost(const Security& index, const TradingDay& day, std::vector<Member> members);

  // Takes in what the members traded in the whole seconds before `second`; they have to be there already.
  void follow(int second);
  const Tape& tape() const { return tape_; }
  const std::vector<Member>& members() const { return members_; }

 private:
  struct Change {
    double weighted = 0, plain = 0;  // of the sums
    double money = 0;
    std::int64_t shares = 0;
  };
  void take(std::size_t member, int until, std::vector<Change>& changes);

  const Security& index_;
  std::vector<Member> members_;
  Tape tape_;
  std::vector<std::size_t> read_;  // trades of each member
  std::vector<Price> last_;        // their prices
  std::vector<double> weights_;    // shares of the whole, by capital
  double weighted_ = 1, plain_ = 1;
  int next_;  // the first second that isn't taken in
};

struct MemberAuction {
  const Security* security = nullptr;
  std::span<const AuctionPoint> points{};
};

// Where the index would open, for each second in which a member's match changed.
std::vector<AuctionPoint> jointAuction(const Security& index, const std::vector<MemberAuction>& members);

// Whether a company or fund belongs to an index or a sector.
bool isMember(const Security& index, const Security& security);

}  // namespace market
