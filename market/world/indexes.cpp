/*
 * Decides which securities belong to an index and turns their trades and auction matches into
 * values of that index. An IndexPost starts from the members' previous closes; follow then goes on
 * by whole seconds, with take gathering the members' new trades into one change per second and
 * follow adding these to running sums and to the post's own tape. next_ and read_ keep the
 * progress, so a trade is counted once. jointAuction does the like for auction points, but keeps
 * nothing between calls.
 */
#include "market/world/indexes.h"

#include <cmath>
#include <map>

#include "market/world/calendar.h"

namespace market {
namespace {

constexpr double moneyInTicks = 10'000;

// Rests on the order of Kind: whatever is declared up to beijing counts as mainland.
bool isMainland(const Security& security) { return security.kind <= Kind::beijing; }

// Roughly the largest half of the companies.
bool isLarge(const Security& security) { return security.totalShares >= 2'000'000'000; }

}  // namespace

bool isMember(const Security& index, const Security& security) {
  if (index.kind == Kind::sector) {
    const int number = std::stoi(index.code);
    // The code of a sector holds its number: industry 17 belongs to 881317, theme 3 to 880503.
    return isMainland(security) && (number == 881300 + security.industry || number == 880500 + security.theme);
  }
  const bool ofMarket = isMainland(security) && security.market == index.market;
  if (index.code == "999999" || index.code == "399001") return ofMarket;
  if (index.code == "000688") return security.kind == Kind::star;
  if (index.code == "399006") return security.kind == Kind::chiNext;
  // The market isn't tested, so both codes take in companies of market 0 and 1 alike.
  if (index.code == "000300" || index.code == "399300") return security.kind == Kind::mainBoard && isLarge(security);
  if (index.code == "000905") return security.kind == Kind::mainBoard && !isLarge(security);
  if (index.code == "000016") return security.kind == Kind::mainBoard && ofMarket && isLarge(security);
  if (index.code == "399005") return security.market == 0 && security.code.starts_with("002");
  if (index.code == "899601") return ofMarket && security.code.starts_with("8");
  if (index.code == "HSI") return security.kind == Kind::hongKong;
  return ofMarket;
}

std::vector<AuctionPoint> jointAuction(const Security& index, const std::vector<MemberAuction>& members) {
  struct Step {
    double capital = 0;
    std::int64_t matched = 0, unmatched = 0;
  };
  std::map<int, Step> steps;
  double capitalAtClose = 0;
  for (const auto& [security, points] : members) {
    const auto shares = double(security->totalShares);
    // Until its first match a member counts at its previous close with nothing matched, so the
    // capital is complete from the first second on.
    AuctionMatch last{.price = security->previousClose};
    capitalAtClose += security->money(last.price) * shares;
    for (const auto& [second, match] : points) {
      if (match.price == 0) continue;
      Step& step = steps[second];
      // Differences from the member's last match, so that adding them up in the order of seconds
      // gives the whole index although members change at different times.
      step.capital += (security->money(match.price) - security->money(last.price)) * shares;
      step.matched += match.matched - last.matched;
      step.unmatched += match.unmatched - last.unmatched;
      last = match;
    }
  }

  std::vector<AuctionPoint> joint;
  Step sum{.capital = capitalAtClose};
  for (const auto& [second, step] : steps) {
    sum = {sum.capital + step.capital, sum.matched + step.matched, sum.unmatched + step.unmatched};
    const auto value = Price(std::lround(index.previousClose * sum.capital / capitalAtClose));
    joint.push_back({second, {value, sum.matched, sum.unmatched}});
  }
  return joint;
}

IndexPost::IndexPost(const Security& index, const TradingDay& day, std::vector<Member> members)
    : index_(index), members_(std::move(members)), tape_(day), read_(members_.size()), next_(day.begin()) {
  double all = 0;
  for (const Member& member : members_) {
    const Security& security = *member.security;
    last_.push_back(security.previousClose);
    weights_.push_back(security.money(security.previousClose) * double(security.totalShares));
    all += weights_.back();
  }
  for (double& weight : weights_) weight /= all;
}

void IndexPost::follow(int second) {
  if (second <= next_) return;
  // take finds the place of a trade by its distance from next_, so next_ may move only after all
  // members are read.
  std::vector<Change> changes(std::size_t(second - next_));
  for (std::size_t i = 0; i < members_.size(); ++i) take(i, second, changes);
  for (const Change& change : changes) {
    const int at = next_++;
    if (change.shares == 0) continue;
    weighted_ += change.weighted;
    plain_ += change.plain;
    const auto value = Price(std::lround(index_.previousClose * weighted_));
    const auto lead = Price(std::lround(index_.previousClose * plain_));
    // The running total is cut, not the money of one second, so small amounts aren't lost: two
    // seconds of 6,000 each give 0 and then 1.
    const auto before = std::int64_t(tape_.totals.amount / moneyInTicks);
    const auto after = std::int64_t((tape_.totals.amount + change.money) / moneyInTicks);
    tape_.add({at, value, after - before, TradeSide::neither}, {change.shares, change.money}, lead);
  }
}

void IndexPost::take(std::size_t member, int until, std::vector<Change>& changes) {
  const Security& security = *members_[member].security;
  const std::vector<Trade>& trades = members_[member].tape->trades();
  for (std::size_t& i = read_[member]; i < trades.size() && trades[i].second < until; ++i) {
    const Trade& trade = trades[i];
    Change& change = changes[std::size_t(trade.second - next_)];
    // Measured against the previous close, so that the steps of a day add up: from 10.00 to 10.20
    // is 0.02, and at a weight of 0.25 an index of 3000.00 gains 15.00.
    const double rise = double(trade.price - last_[member]) / security.previousClose;
    last_[member] = trade.price;
    change.weighted += rise * weights_[member];
    change.plain += rise / double(members_.size());
    change.money += security.money(trade.price) * double(trade.shares);
    change.shares += trade.shares;
  }
}

}  // namespace market
