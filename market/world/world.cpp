/*
 * Keeps one day of the market and builds its parts when they are first asked for. A request goes
 * through tape, book or stage to the security's post, which is made if needed and brought up to
 * the present second; an index first brings up its members and then follows their tapes. Histories
 * outlive the day, posts don't. The vector of securities must keep its size and place, since
 * lookups hold pointers into it and listing() derives an index from an element's address.
 */
#include "market/world/world.h"

#include "market/world/calendar.h"
#include "market/world/contract_size.h"

namespace market {

World::World(std::uint64_t seed, int date)
    : seed_(seed),
      date_(date),
      securities_(listedSecurities(seed, date)),
      climate_(seed),
      listings_(securities_.size()) {
  for (int day = date; pastDays_.size() < History::mostDays;) pastDays_.push_back(day = previousTradingDay(day));
  // If two securities had the same key, the first would stay, which is why find() compares market
  // and code again.
  for (const Security& security : securities_) byCode_.emplace(subjectOf(security.market, security.code), &security);
  for (int kind = 0; kind <= int(Kind::sector); ++kind) days_.emplace_back(Kind(kind), date);
}

void World::followAll() {
  for (const Security& security : securities_) tape(security);
}

void World::beginNextDay() {
  std::vector<Price> closes;
  for (const Security& security : securities_) {
    // The tape lives in the post, so the history must take it in before the posts go. The close is
    // the last price at the second set now, so the time has to reach the end of the day first.
    const Tape& today = tape(security);
    closes.push_back(today.last);
    history(security).endDay(today);
  }
  // Index posts hold pointers to the tapes of their members' posts, so both kinds must go
  // together. New ones are made on demand from the new closes.
  for (Listing& listing : listings_) {
    listing.post.reset();
    listing.index.reset();
  }
  // Closes are written only now because a history made in the first loop may still need the old
  // ones of its members. A close of 0 leaves the previous one standing.
  for (std::size_t i = 0; i < closes.size(); ++i) {
    Security& security = securities_[i];
    if (closes[i]) security.previousClose = closes[i];
    if (security.isFirstDay()) security.name.front() = 'C';  // for the days that follow
  }
  pastDays_.insert(pastDays_.begin(), date_);
  date_ = nextTradingDay(date_);
  second_ = 0;
  // The new seed also reaches the posts made from here on, so the next day runs differently.
  climate_ = Climate(++seed_);
  for (std::size_t kind = 0; kind < days_.size(); ++kind)
    days_[kind] = {Kind(kind), date_};  // in place: histories refer to them
}

const Security* World::find(int market, std::string_view code) const {
  const ListedUnder own = listedUnder(market, code);
  const auto found = byCode_.find(subjectOf(own.market, own.code));
  const bool same = found != byCode_.end() && found->second->market == own.market && found->second->code == own.code;
  return same ? found->second : nullptr;
}

const TradingDay& World::dayOf(const Security& security) const {
  // The index of Hong Kong has its hours.
  const bool hongKong = security.kind == Kind::index && security.market == 27;
  return days_[std::size_t(hongKong ? Kind::hongKong : security.kind)];
}

// The reference points into a post and is good until beginNextDay.
const Tape& World::tape(const Security& security) {
  return isIndex(security.kind) ? indexPost(security).tape() : post(security).tape();
}

const OrderBook* World::book(const Security& security) {
  return isIndex(security.kind) ? nullptr : &post(security).book();
}

StageSpan World::stage(const Security& security) {
  return isIndex(security.kind) ? dayOf(security).at(second()) : post(security).stage();
}

std::vector<AuctionPoint> World::auction(const Security& security) {
  if (!isIndex(security.kind)) return post(security).auction();
  if (security.kind != Kind::sector) return {};
  std::vector<MemberAuction> auctions;
  for (const Security* member : members(security)) auctions.push_back({member, post(*member).auction()});
  return jointAuction(security, auctions);
}

History& World::history(const Security& security) {
  std::unique_ptr<History>& history = listing(security).history;
  if (history) return *history;
  History::Usual usual;
  if (isIndex(security.kind)) {
    double amount = 0;
    for (const Security* member : members(security)) {
      usual.shares += double(member->floatShares) * 0.015;
      // Members with 1'000'000 and 3'000'000 floating shares at 10 and 20 a share add 15'000 and
      // 45'000 shares and 1'050'000 of money, so the average is 17.5 a share.
      amount += double(member->floatShares) * 0.015 * member->money(member->previousClose);
    }
    usual.moneyPerShare = usual.shares > 0 ? amount / usual.shares : 0;
  } else {
    usual.shares = usualVolumeOf(security, dayOf(security));
    if (security.kind == Kind::repurchase) usual.moneyPerShare = moneyOfARepurchase;
  }
  history = std::make_unique<History>(security, dayOf(security), History::Market{seed_, date_, &pastDays_}, usual);
  return *history;
}

std::vector<const Security*> World::members(const Security& index) const {
  std::vector<const Security*> members;
  // Indexes are left out, so an index post never waits for another index.
  for (const Security& security : securities_)
    if (!isIndex(security.kind) && isMember(index, security)) members.push_back(&security);
  return members;
}

TradingPost& World::post(const Security& security) {
  std::unique_ptr<TradingPost>& post = listing(security).post;
  if (!post) post = std::make_unique<TradingPost>(security, dayOf(security), climate_, seed_);
  // Runs on each access, so a post first opened at second 36'000 catches up to 36'000'000
  // milliseconds before anyone sees it.
  post->advance(std::int64_t{second_} * 1000);
  return *post;
}

void World::quiet() {
  // A security that nobody has looked at catches up with its crowd now.
  for (const Security& security : securities_)
    if (!isIndex(security.kind)) post(security).quiet();
}

IndexPost& World::indexPost(const Security& index) {
  std::unique_ptr<IndexPost>& post = listing(index).index;
  if (!post) {
    std::vector<Member> own;
    for (const Security* member : members(index)) own.push_back({member, &this->post(*member).tape()});
    post = std::make_unique<IndexPost>(index, dayOf(index), std::move(own));
  }
  // The members must reach the present before the index follows, or it would read tapes that lag
  // behind.
  for (const Member& member : post->members()) this->post(*member.security);
  post->follow(second());
  return *post;
}

}  // namespace market
