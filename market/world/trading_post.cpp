/*
 * Moves one security through its day by taking, in order of time, the changes of stage and the
 * events of the crowd. advance drives this; orders, cancels and price moves act at now_, so it
 * must first be brought to the wanted time. Matching in the book leaves its fills in fills_, and a
 * report turns them into trades on the tape, keeps those with an id for the user and empties the
 * list for the next event. After-hours trades go to the tape directly, without the book.
 */
#include "market/world/trading_post.h"

#include <limits>
#include <utility>

#include "market/world/calendar.h"
#include "market/world/contract_size.h"

namespace market {
namespace {

constexpr int haltBegin = atTime(10, 30), haltEnd = atTime(10, 40);
constexpr int secondsAPoint = 3;

// Rounds down before midnight too: -1 ms is in second -1, where plain division would give 0.
int secondOf(std::int64_t milliseconds) {
  return int(milliseconds >= 0 ? milliseconds / 1000 : (milliseconds - 999) / 1000);
}

// For a repurchase the price doesn't enter: each share counts a fixed sum.
double amountOf(const Security& security, Price price, std::int64_t shares) {
  if (security.kind == Kind::repurchase) return moneyOfARepurchase * double(shares);
  return security.money(price) * double(shares) * contractSize(security);
}

}  // namespace

// The day starts in a closed stage, so no event is due until beginStage draws one.
TradingPost::TradingPost(const Security& security, const TradingDay& day, Climate& climate, std::uint64_t seed)
    : security_(security),
      day_(day),
      crowd_(security, day, climate, seed),
      tape_(day),
      now_(std::int64_t(day.begin()) * 1000),
      next_(std::numeric_limits<std::int64_t>::max()),
      nextPoint_(atTime(9, 15)),
      suspended_(security.habit == Habit::suspended) {}

void TradingPost::advance(std::int64_t until) {
  while (true) {
    const std::int64_t end = endOfStage();
    const std::int64_t next = std::min(next_, end);
    if (next > until) break;
    // Auction points before this event must see the book without it, hence one millisecond less.
    notePoints(next - 1);
    now_ = next;
    // On a tie the stage wins and sets next_ anew, which drops the event that was due.
    if (next == end)
      beginStage(span_ + 1);
    else
      act(next);
  }
  notePoints(until);
  now_ = std::max(now_, until);
}

StageSpan TradingPost::stage() const {
  constexpr int haltedPhase = 8;
  StageSpan span = day_.spans()[span_];
  if (span.stage == Stage::trading && isStopped()) span.phase = haltedPhase;
  return span;
}

void TradingPost::place(Side side, const Order& order, bool rest) {
  const int second = secondOf(now_);
  // The stage decides where an order goes: it trades at once, joins the auction in the book, or is
  // held in waiting_ until beginStage places it. An order of 11:45 thus enters at 13:00.
  switch (day_.spans()[span_].stage) {
    case Stage::trading:
      book_.trade(side, order, fills_, rest);
      report(second);
      break;
    case Stage::openingAuction:
    case Stage::closingAuction: book_.wait(side, order); break;
    default: waiting_.emplace_back(side, order);
  }
  tape_.touch(second);
}

std::optional<Order> TradingPost::cancel(Side side, Price price, std::uint64_t id) {
  // Held orders aren't in the book yet, so they are looked up here first, by id alone.
  const auto waiting =
      std::find_if(waiting_.begin(), waiting_.end(), [&](const auto& entry) { return entry.second.id == id; });
  if (waiting != waiting_.end()) {
    const Order order = waiting->second;
    waiting_.erase(waiting);
    return order;
  }
  tape_.touch(secondOf(now_));
  return book_.cancel(side, price, id);
}

void TradingPost::shrink(Side side, Price price, std::uint64_t id, std::int64_t shares) {
  for (auto& [waitingSide, order] : waiting_)
    if (order.id == id) order.shares -= shares;
  book_.shrink(side, price, id, shares);
  tape_.touch(secondOf(now_));
}

void TradingPost::reportAfterHours(std::int64_t shares) {
  if (stage().stage == Stage::afterHours && tape_.last)
    tape_.addAfterHours({secondOf(now_), tape_.last, shares, TradeSide::afterHours});
}

void TradingPost::movePrice(Price price) {
  const int second = secondOf(now_);
  crowd_.believe(price, second);
  if (day_.spans()[span_].stage != Stage::trading) return;
  // Orders in the way are filled first; then one lot trades at the price itself.
  const Side side = price >= tape_.last ? Side::buy : Side::sell;
  const std::int64_t lot = crowd_.orderSize();
  // With a price of 1050, sells at 1050 or less are bought and buys at 1050 or more are sold, a
  // whole level at a time. Afterwards nothing in the book can catch the lot meant to trade at
  // 1050.
  for (const Side each : {Side::buy, Side::sell})
    while (book_.depth(each) > 0 && (each == Side::sell ? book_.best(each) <= price : book_.best(each) >= price)) {
      const OrderBook::Level& level = book_.level(each, 0);
      book_.trade(opposite(each), {.id = 0, .price = level.price, .shares = level.shares}, fills_, false);
    }
  book_.wait(opposite(side), {.id = 0, .price = price, .shares = lot});
  book_.trade(side, {.id = 0, .price = price, .shares = lot}, fills_, false);
  report(second);
}

// The end is exclusive: at 10:40:00.000 trading goes on.
bool TradingPost::isHalted(std::int64_t time) const {
  return security_.habit == Habit::halted && time >= haltBegin * 1000 && time < haltEnd * 1000;
}

std::int64_t TradingPost::endOfStage() const {
  return span_ + 1 < day_.spans().size() ? std::int64_t(day_.spans()[span_ + 1].begin) * 1000
                                         : std::numeric_limits<std::int64_t>::max();
}

// One event of the crowd.
void TradingPost::act(std::int64_t time) {
  // The next event is drawn before the checks below: if a quiet, suspended or halted post returned
  // first, next_ would stay at `time` and advance would never leave its loop.
  next_ = time + crowd_.pause();
  if (quiet_ || suspended_ || isHalted(time)) return;
  const int second = secondOf(time);
  switch (day_.spans()[span_].stage) {
    case Stage::openingAuction: crowd_.gather(book_, second, second < atTime(9, 20)); break;
    case Stage::closingAuction: crowd_.gather(book_, second, false); break;
    case Stage::trading: crowd_.trade(book_, second, fills_); break;
    // Only events in a second divisible by 20 trade, and only if the day has a last price. The
    // tape notes the change itself, so this case returns early.
    case Stage::afterHours:
      // Few come after the close.
      if (tape_.last && second % 20 == 0)
        tape_.addAfterHours({second, tape_.last, crowd_.orderSize(), TradeSide::afterHours});
      return;
    default: return;
  }
  report(second);
  tape_.touch(second);
}

void TradingPost::beginStage(std::size_t span) {
  const Stage ended = day_.spans()[span_].stage;
  span_ = span;
  const StageSpan& begun = day_.spans()[span];
  // The match comes before held orders are placed, so these can't take part in the auction that
  // has just ended.
  if (ended == Stage::openingAuction || ended == Stage::closingAuction) settleAuction(begun.begin);
  const bool active = begun.stage != Stage::closed && begun.stage != Stage::waiting;
  next_ = active ? now_ + crowd_.pause() : std::numeric_limits<std::int64_t>::max();
  if (!active || begun.stage == Stage::afterHours) return;
  // Needs span_ to be the new stage already, since place chooses by it. The exchange empties the
  // list, so each order is placed once.
  for (const auto& [side, order] : std::exchange(waiting_, {})) place(side, order);
}

void TradingPost::settleAuction(int second) {
  // The reference price is the last trade, or the previous close if there was none, as at the
  // opening.
  const AuctionMatch match = book_.match(tape_.last ? tape_.last : security_.previousClose);
  if (match.matched == 0) return;
  book_.settle(match, fills_);
  report(second, TradeSide::neither);
}

void TradingPost::notePoints(std::int64_t until) {
  if (day_.spans()[span_].stage != Stage::openingAuction) return;
  // nextPoint_ moves on every 3 seconds even when nothing is stored: a point without a match, or
  // equal to the last one stored, is left out.
  for (; std::int64_t(nextPoint_) * 1000 <= until; nextPoint_ += secondsAPoint) {
    const AuctionMatch match = book_.match(security_.previousClose);
    const bool same = !auction_.empty() && auction_.back().match == match;
    if (match.matched > 0 && !same) auction_.push_back({nextPoint_, match});
  }
}

// Trades of one event at one price are one trade.
void TradingPost::report(int second) {
  for (std::size_t i = 0; i < fills_.size();) {
    Trade trade{second, fills_[i].price, 0, fills_[i].taker == Side::buy ? TradeSide::bought : TradeSide::sold};
    for (; i < fills_.size() && fills_[i].price == trade.price; ++i) trade.shares += fills_[i].shares;
    tape_.add(trade, {trade.shares, amountOf(security_, trade.price, trade.shares)});
  }
  endEvent(second);
}

// An auction has one price, so all its fills make one trade. fills_ must not be empty;
// settleAuction returns early when nothing matched.
void TradingPost::report(int second, TradeSide side) {
  Trade trade{second, fills_.front().price, 0, side};
  for (const Fill& fill : fills_) trade.shares += fill.shares;
  tape_.add(trade, {trade.shares, amountOf(security_, trade.price, trade.shares)});
  endEvent(second);
}

// An id of 0 on both sides means that no user took part, and the fill is forgotten.
void TradingPost::endEvent(int second) {
  for (const Fill& fill : fills_)
    if (fill.buyer || fill.seller) userFills_.push_back({second, fill});
  fills_.clear();
}

}  // namespace market
