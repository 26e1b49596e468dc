/*
 * Keeps the order book of one security, and the answers that can be carried on with it, current
 * between two answers of the server, and serves requests from them. Books and pushes both end in
 * UpdateFromCombQuote, which moves the kept answers along or drops them. A dropped or outdated
 * answer makes localAnswer return nothing, so the request has to go to the server. The methods
 * send nothing themselves: requests, notices and changes of the subscription are written to
 * Effects. OnTimer drives ageing, polling and the step back from pushes to the stream.
 */
#include "sessions/quotes/maintained_security.h"

#include <algorithm>
#include <utility>

#include "foundation/bytes/byte_reader.h"
#include "marketdata/level_queues.h"
#include "marketdata/pushes.h"
#include "marketdata/stored_answers.h"
#include "securities/security_kinds.h"
#include "sessions/quotes/fitted_answers.h"

using namespace marketdata;
using namespace vyr::mobile;

namespace {

// In seconds.
constexpr int kBookInterval = 10, kPolledBookInterval = 2, kFallBackInterval = 2, kRenewalInterval = 60;
constexpr int kLongestSilence = 10;  // of pushes
constexpr int kBaseQuoteLasts = 10, kSeriesLast = 30;
constexpr int kTurnOfMinute = 3;  // by then the server has begun its next minute too

constexpr int kMostCompletions = 3;  // of pushes, in one second

constexpr CMaintainData::Notice kBaseQuoteNotice{"CombHQUpdate", "掩码行情数据更新"};
constexpr CMaintainData::Notice kBookNotice{"HQINFOUpdate", "基本行情数据更新"};
constexpr CMaintainData::Notice kTradesNotice{"TickUpdate", "通知分笔数据更新"};
constexpr CMaintainData::Notice kMinutesNotice{"ZSTUpdate", "通知走势图更新"};
constexpr CMaintainData::Notice kQueuesNotice{"QueueUpdate", "通知买卖队列数据更新"};

int functionIn(std::string_view request) { return foundation::ByteReader(request).u16(); }

securities::TradingHours withLongerDay(securities::TradingHours hours, const SecurityKey& security) {
  using enum securities::Kind;
  const securities::Kind kind = securities::bondKindOf(security.market, security.code);
  if ((kind == ZQHG || kind == ZQOTHER) && !hours.sessions.empty()) hours.sessions.back().close = 15 * 60 + 30;
  return hours;
}

bool endsAtThree(std::string_view request) {
  return !read<TrendDayRequest>(request).value_or(TrendDayRequest()).untilHalfPastThree;
}

template <class Kept>
void growOlder(std::optional<Kept>& kept, int lasts) {
  // Counts the calls of OnTimer since the server's answer; quotes that move the answer on don't
  // make it younger. From age 0 and with a limit of 10, it goes at the tenth call.
  if (kept && ++kept->age >= lasts) kept.reset();
}

}  // namespace

CMaintainData::CMaintainData(SecurityKey security, int serverType, Mode mode, securities::TradingHours hours)
    : security_(std::move(security)),
      serverType_(serverType),
      configuredMode_(mode),
      hours_(std::move(hours)),
      state_{.mode = mode} {}

// --- answering ---

// With pushes, silence means that nothing has changed. A polled quote is current only until the next poll is due.
bool CMaintainData::isAlive() const {
  // An empty sinceQuote marks the book as known to be behind, whatever the mode.
  if (!state_.book || !state_.sinceQuote || state_.mode == Mode::idle) return false;
  return state_.mode == Mode::pushes ? state_.subscription == Subscription::accepted : *state_.sinceQuote == 0;
}

std::optional<std::string> CMaintainData::localAnswer(std::string_view request, bool onDemand) const {
  if (!isAlive()) return std::nullopt;
  const auto isFor = [&](const auto& kept) { return kept && kept->request == request; };
  switch (functionIn(request)) {
    case OrderBookRequest::function:
      if (const auto asked = read<OrderBookRequest>(request); asked && covers(state_.book->request, *asked))
        return fittedBook(*asked, state_.book->bytes);
      return std::nullopt;
    case BaseQuoteRequest::function:
      return isFor(state_.baseQuote) ? std::optional(state_.baseQuote->answer) : std::nullopt;
    case TrendDayRequest::function: return isFor(state_.minutes) ? write(state_.minutes->answer) : std::nullopt;
    case TradesRequest::function: return localTrades(request);
    case BarsRequest::function: return onDemand && isFor(state_.bars) ? write(state_.bars->answer) : std::nullopt;
    case BestQueuesRequest::function: return onDemand ? std::optional(state_.queues) : std::nullopt;
    default: return std::nullopt;
  }
}

std::optional<std::string> CMaintainData::localTrades(std::string_view request) const {
  const auto asked = read<TradesRequest>(request);
  if (!state_.trades || !asked || asked->date != 0 || asked->start != 0 || asked->wanted > kMostKeptTrades)
    return std::nullopt;
  const TradesAnswer& kept = state_.trades->answer;
  // With 30 kept, a request for 50 is answered only if the server had no more either.
  if (asked->wanted > std::ssize(kept.trades) && !state_.hasAllTrades) return std::nullopt;
  return fittedTrades(*asked, kept);
}

// --- answers of the server ---

bool CMaintainData::takeAnswer(std::string_view request, std::string_view bytes, securities::ExchangeTime serverTime,
                               Effects& effects) {
  const auto isWhole = [this](const auto& answer) { return answer && !answer->cut && answer->security == security_; };
  // An answer that is older than the order book would stay out of date until the next trade.
  const auto canFollow = [&](const auto& answer) {
    return isWhole(answer) && answer->trailer && (!state_.book || answer->trailer->volume >= state_.book->quote.volume);
  };
  switch (functionIn(request)) {
    case OrderBookRequest::function: {
      const auto book = read<OrderBookAnswer>(bytes);
      if (isWhole(book)) takeBook(request, bytes, *book, serverTime, effects);
      return book.has_value();
    }
    case BaseQuoteRequest::function: {
      const auto list = read<BaseQuoteAnswer>(bytes);
      if (list && list->rows.size() == 1 && list->rows[0].security == security_ && list->fields.first() == 0xFFFFFFFF &&
          baseQuoteFollowsBook(security_))
        state_.baseQuote = {std::string(request), std::string(bytes)};
      return list.has_value();
    }
    case TrendDayRequest::function: {
      // The minutes of an index show how its members move, which no quote tells.
      auto day = read<TrendDayAnswer>(bytes);
      const bool isOfToday = read<TrendDayRequest>(request).value_or(TrendDayRequest{.date = -1}).date == 0;
      if (isOfToday && canFollow(day) && !day->minutes.empty() && !day->trailer->index)
        state_.minutes = {std::string(request), std::move(*day)};
      return day.has_value();
    }
    case TradesRequest::function: {
      auto trades = read<TradesAnswer>(bytes);
      // Noted even if the trades can't be kept: renewSubscription waits for a first trades answer,
      // except for an index.
      state_.hasSeenTrades = state_.hasSeenTrades || trades;
      if (canFollow(trades)) takeTrades(request, std::move(*trades));
      subscribeWhenReady(effects);
      return trades.has_value();
    }
    case BarsRequest::function: {
      auto bars = read<BarsAnswer>(bytes);
      const BarsRequest asked = read<BarsRequest>(request).value_or(BarsRequest{.skip = -1});
      if (asked.period == BarPeriod::day && asked.skip == 0 && asked.floatVolumes && canFollow(bars) &&
          !bars->bars.empty())
        state_.bars = {std::string(request), std::move(*bars)};
      return bars.has_value();
    }
    case StreamRequest::function: takePush(bytes, effects); return true;
    default: return true;
  }
}

void CMaintainData::takeTrades(std::string_view request, TradesAnswer answer) {
  const auto asked = read<TradesRequest>(request);
  if (!asked || asked->date != 0 || asked->start != 0 || asked->wanted > kMostKeptTrades) return;
  if (answer.date != 0 && answer.date != answer.trailer->date) return;
  // Fewer than asked for means that the server has no more, such as 30 for a wanted 50. Later
  // trimming to 99 doesn't upset this, since localTrades refuses larger requests.
  state_.hasAllTrades = std::ssize(answer.trades) < asked->wanted;
  state_.trades = {std::string(request), std::move(answer)};
}

void CMaintainData::takeBook(std::string_view request, std::string_view bytes, const OrderBookAnswer& answer,
                             securities::ExchangeTime serverTime, Effects& effects) {
  const auto asked = read<OrderBookRequest>(request);
  if (!asked || !answer.quote || (answer.levels.empty() && !answer.index)) return;
  const Quote& quote = *answer.quote;
  if (!state_.book) {
    // The first book sets the clock and starts the count of silence; later ones move the clock in
    // UpdateFromCombQuote.
    state_.clock = alignedWithQuote(serverTime, {quote.date, securities::secondOfDay(quote.time)});
    state_.sincePush = 0;
  } else if (const Quote& kept = state_.book->quote;
             quote.date == kept.date && quote.time <= kept.time && quote.volume < kept.volume) {
    return;  // a push has brought newer data
  }
  UpdateFromCombQuote({*asked, std::string(bytes), quote, answer.index, answer.levels.size()}, effects);
  subscribeWhenReady(effects);
}

// --- quotes ---

void CMaintainData::OnQuotePush(std::string_view record, Effects& effects) {
  // Any quote push breaks the silence, but outside the pushes mode its content is left aside.
  state_.sincePush = 0;
  if (state_.mode == Mode::pushes) takePush(record, effects);
}

void CMaintainData::OnQueuePush(std::string_view record, Effects& effects) {
  state_.queues = record;
  effects.notices.push_back(kQueuesNotice);
}

void CMaintainData::takePush(std::string_view record, Effects& effects) {
  const auto push = read<QuotePush>(record);
  if (!state_.book || !push || push->cut || push->security != security_) return;
  // A copy, because UpdateFromCombQuote still compares with the old quote in state_.book.
  Book book = *state_.book;
  if (push->levels.size() < book.levels && !book.isIndex) {
    state_.sinceQuote.reset();  // half of the book would be stale
    return;
  }
  if (push->volume < book.quote.volume) {
    // A fall by one, 1000 to 999, only stops local answers until the next accepted quote; 998
    // gives up the pushes and starts over.
    if (state_.mode == Mode::pushes && push->volume < book.quote.volume - 1) ResyncData(effects);
    state_.sinceQuote.reset();
    return;
  }
  applyPush(book.bytes, record);
  // Read back from the patched bytes, so that the quote and the answer given to clients agree.
  book.quote = read<OrderBookAnswer>(book.bytes).value().quote.value();
  UpdateFromCombQuote(std::move(book), effects);
}

// A push doesn't tell whether it covers one trade or several, nor how the average, the volumes by side and the ratios
// changed. The values derived from it are used until the server confirms them; the server is asked a few times a second
// at most.
void CMaintainData::completePush(Effects& effects) {
  RequestCombQuote(effects);
  if (state_.trades && state_.hasTraded) effects.requests.push_back(state_.trades->request);
  state_.hasMoved = state_.hasTraded = false;
  ++state_.completions;
}

// Every accepted quote passes through here, from a book or a push. It is compared with the last
// one, the kept answers are carried on or dropped if they can't follow, then the book is stored
// and the server asked to confirm if something moved.
void CMaintainData::UpdateFromCombQuote(Book book, Effects& effects) {
  const Quote& quote = book.quote;
  const Quote before = state_.book ? state_.book->quote : quote;
  const bool hasTraded =
      quote.volume != before.volume || quote.oddShares != before.oddShares || quote.amount != before.amount;
  state_.hasTraded = state_.hasTraded || hasTraded;
  state_.hasMoved = state_.hasMoved || hasTraded || quote.snapshot != before.snapshot;
  // Trades of less than a lot, and those after the hours, don't show in the volume.
  if (quote.volume == before.volume &&
      (quote.oddShares != before.oddShares || quote.afterHoursVolume != before.afterHoursVolume))
    state_.trades.reset();
  // Has to be known before `follow` moves the trailer to this quote's volume.
  const bool hasNewTrade = state_.trades && quote.volume > state_.trades->answer.trailer->volume;

  if (state_.baseQuote) refreshBaseQuote(state_.baseQuote->answer, book.bytes);
  if (state_.trades && !follow(state_.trades->answer, quote)) state_.trades.reset();
  if (state_.bars && !follow(state_.bars->answer, quote)) state_.bars.reset();
  if (auto& kept = state_.minutes;
      kept && !follow(kept->answer, quote, endsAtThree(kept->request) ? hours_ : withLongerDay(hours_, security_)))
    kept.reset();
  // The clock doesn't go back within a day: at 10:00:05 a quote of 10:00:03 leaves it as it is,
  // while a later date starts it at the quote's time. Quotes of an earlier date don't touch it.
  if (quote.date >= state_.clock.date)
    state_.clock = {quote.date, std::max(quote.date == state_.clock.date ? state_.clock.second : 0,
                                         securities::secondOfDay(quote.time))};

  if (state_.baseQuote) effects.notices.push_back(kBaseQuoteNotice);
  if (book.levels > 0) effects.notices.push_back(kBookNotice);
  if (hasNewTrade) effects.notices.push_back(kTradesNotice);
  effects.notices.push_back(kMinutesNotice);
  // `quote` refers into `book`, so nothing below may read it. completePush needs the stored book
  // for its request.
  state_.book = std::move(book);
  state_.sinceQuote = 0;

  if (!state_.hasMoved) return;
  // The first three changes within a second are confirmed at once. After that hasMoved stays set,
  // for OnTimer to complete.
  if (state_.completions < kMostCompletions) return completePush(effects);
  state_.baseQuote.reset(), state_.minutes.reset(), state_.trades.reset();  // too many pushes to follow; ask the server
}

void CMaintainData::RequestCombQuote(Effects& effects) {
  OrderBookRequest request = state_.book->request;
  request.extended = request.moneyFlow = true;
  request.levels = levels();
  effects.requests.push_back(write(request).value_or(""));
  // Any request for the book counts as the poll, whatever caused it, and puts off the next one.
  state_.sinceBookAsked = 0;
}

// --- the subscription ---

void CMaintainData::subscribeWhenReady(Effects& effects) {
  if (state_.subscription == Subscription::none) renewSubscription(effects);
}

void CMaintainData::renewSubscription(Effects& effects) {
  if (state_.mode != Mode::pushes || !state_.book || !(state_.hasSeenTrades || state_.book->isIndex)) return;
  // A renewal leaves an accepted subscription accepted, so local answers go on while it is under
  // way.
  if (state_.subscription == Subscription::none) state_.subscription = Subscription::asked;
  effects.subscribes = true;
}

// No push covers what happened between the last order book and the subscription.
void CMaintainData::OnSubscribeAnswer(bool isAccepted, Effects& effects) {
  if (state_.mode != Mode::pushes || state_.subscription == Subscription::none) return;
  if (!isAccepted) return fallBack();
  // Only the step from asked to accepted needs a new book; a renewed acceptance changes nothing.
  if (std::exchange(state_.subscription, Subscription::accepted) == Subscription::accepted) return;
  state_.sinceQuote.reset();
  RequestCombQuote(effects);
}

// Goes over to asking for the stream every two seconds. Kept minutes and trades stay, but the
// queues go, as they come by push.
void CMaintainData::fallBack() {
  state_.mode = Mode::stream;
  state_.streamInterval = kFallBackInterval;
  state_.subscription = Subscription::none;
  state_.sinceQuote.reset();
  state_.queues.clear();
}

void CMaintainData::ResyncData(Effects& effects) {
  // Has to be checked before fallBack, which clears the subscription.
  if (state_.subscription != Subscription::none) effects.subscribes = false;
  fallBack();
  // Once pushes have been missed or volumes have fallen, these are in doubt: they are dropped and
  // asked for again with the requests they came from.
  if (state_.minutes) effects.requests.push_back(std::exchange(state_.minutes, {})->request);
  if (state_.trades) effects.requests.push_back(std::exchange(state_.trades, {})->request);
}

// --- time ---

void CMaintainData::OnTimer(Effects& effects) {
  // Ageing goes on without a book; everything after it needs one.
  growOlder(state_.baseQuote, kBaseQuoteLasts);
  growOlder(state_.minutes, kSeriesLast);
  growOlder(state_.trades, kSeriesLast);
  growOlder(state_.bars, kSeriesLast);
  if (!state_.book) return;
  ++state_.seconds, ++state_.clock.second, ++state_.sinceBookAsked;
  state_.completions = 0;
  // From here a polled book is no longer current, as isAlive wants 0, until a quote sets it back.
  if (state_.sinceQuote) ++*state_.sinceQuote;

  if (auto& kept = state_.minutes) {
    const securities::TradingHours hours = endsAtThree(kept->request) ? hours_ : withLongerDay(hours_, security_);
    // The chart goes on without trades: added minutes repeat the last price with no volume.
    if (extendMinutes(kept->answer, CurrentMinuteIndex(hours, state_.clock, state_.book->quote.date), hours))
      effects.notices.push_back(kMinutesNotice);
  }
  if (state_.mode == Mode::idle) return;
  // The eleventh call without a push gives up. The mode is then stream, so the renewal below does
  // nothing and the stream is polled instead.
  if (state_.mode == Mode::pushes && ++state_.sincePush > kLongestSilence) ResyncData(effects);
  if (state_.seconds % kRenewalInterval == 0) renewSubscription(effects);
  // Confirms what the last second left open. This sets sinceBookAsked to 0, so the book isn't
  // asked for twice in one call.
  if (state_.hasMoved) completePush(effects);
  const bool mayTurnPhase = state_.clock.second % 60 <= kTurnOfMinute;  // no push tells of that
  // In seconds 0 to 3 of a minute the book is asked for every second, otherwise every 2 in books
  // mode and every 10 in the others.
  if (state_.sinceBookAsked >= (mayTurnPhase ? 1 : state_.mode == Mode::books ? kPolledBookInterval : kBookInterval))
    RequestCombQuote(effects);
  if (state_.mode == Mode::stream && state_.seconds % state_.streamInterval == 0)
    effects.requests.push_back(write(StreamRequest{security_, levels()}).value_or(""));
}
