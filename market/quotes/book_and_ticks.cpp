// The book of one security in all its depths, and its single trades.
#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

#include "market/quotes/handlers.h"
#include "market/quotes/quote_fields.h"

namespace market {
namespace {

constexpr int secondsADay = 86'400;

// Of the trades before the last `skip`, the last `wanted`.
template <class Entry>
std::span<const Entry> latest(const std::vector<Entry>& entries, int skip, int wanted) {
  // Entries run from oldest to newest, so skipping cuts at the back. Clamping skip to between 0
  // and the size keeps the unsigned subtraction from wrapping; a skip past the first entry gives
  // end 0 and an empty span. With 10 entries, skip 3 and wanted 4, end is 7 and the span holds
  // entries 3 to 6.
  const std::size_t end = entries.size() - std::min(std::size_t(std::max(skip, 0)), entries.size());
  const std::size_t count = std::min(std::size_t(std::max(wanted, 0)), end);
  // The span only views the vector, which must outlive it.
  return std::span(entries).subspan(end - count, count);
}

// Trades of futures and options tell their side in the ten thousands.
int futuresDirectionOf(TradeSide side) {
  // A trade that was neither bought nor sold gets -10'000, so 0 stands for bought here and not for
  // an unknown side.
  return side == TradeSide::bought ? 0 : side == TradeSide::sold ? 10'000 : -10'000;
}

// Volumes in lots and changes of open interest, so that they add up to the quote's.
std::vector<TickInfo> ticksOf(const Security& security, const std::vector<Trade>& trades) {
  std::vector<TickInfo> ticks;
  ticks.reserve(trades.size());
  // Both sums start at zero, so the list must begin with the first trade of its session. Callers
  // convert the whole list first and cut out the wanted part afterwards.
  std::int64_t before = 0, netBought = 0;
  for (const Trade& trade : trades) {
    const std::int64_t after = before + trade.shares;
    // Lots are taken from the running total, so a broken lot carries over to a later trade. If a
    // lot is 100 shares and broken lots are dropped, two trades of 150 give 1 and 2 lots, where
    // rounding each alone would give 1 and 1. An index keeps its figures as they are.
    const std::int64_t volume =
        isIndex(security.kind) ? trade.shares : lotsOf(security, after) - lotsOf(security, before);
    // Seconds can be negative, for trading on the evening before, and the remainder of a negative
    // number stays negative in C++. Adding a day first turns -10'800 into 75'600, which is 21:00.
    TickInfo tick{.second = (trade.second + secondsADay) % secondsADay,
                  .nowPrice = float(security.money(trade.price)),
                  .nowVol = std::uint32_t(volume)};
    if (security.kind == Kind::hongKong || security.kind == Kind::warrant)
      tick.hkinoutflag = int(trade.side);
    else
      tick.inOutFlag = int(trade.side);
    // This has to follow the choice of flag above, as it replaces inOutFlag with the futures' own
    // codes.
    if (hasOpenInterest(security)) {
      // Taking the difference of openedBy before and after the trade makes the changes add up to
      // what openedBy gives for the whole net sum. Trades of neither side leave the sum alone and
      // so show a change of 0.
      const std::int64_t opened = openedBy(netBought);
      netBought += trade.side == TradeSide::bought ? trade.shares : trade.side == TradeSide::sold ? -trade.shares : 0;
      tick.volinstock_dif = openedBy(netBought) - opened;
      tick.inOutFlag = futuresDirectionOf(trade.side);
    }
    ticks.push_back(tick);
    before = after;
  }
  return ticks;
}

// Of a day before today: one trade for each minute.
std::vector<Trade> tradesOf(World& world, const Security& security, int date) {
  std::vector<Trade> trades;
  History& history = world.history(security);
  // A date that is not among these days leaves the list empty.
  for (const DayBar& bar : history.days(100)) {
    if (bar.date != date) continue;
    for (const MinuteBar& minute : history.minutes(bar)) {
      // A minute has no side of its own, so its direction stands in: a minute that closes where it
      // opened counts as bought.
      const TradeSide side = minute.close >= minute.open ? TradeSide::bought : TradeSide::sold;
      // The trade is set at the minute's beginning, with the closing price and all the shares of
      // that minute.
      trades.push_back(
          {world.dayOf(security).beginOf(std::size_t(minute.minute)), minute.close, minute.totals.shares, side});
    }
  }
  return trades;
}

std::vector<marketdata::PriceLevel> levelsOf(const Security& security, const OrderBook& book, Side side,
                                             std::size_t most) {
  std::vector<marketdata::PriceLevel> levels;
  // Level 0 is the best price of its side, so a small limit keeps the levels nearest the market.
  for (std::size_t i = 0; i < std::min(book.depth(side), most); ++i) {
    const OrderBook::Level& level = book.level(side, i);
    // One single order has to reach 1000 units, 100'000 shares for a unit of 100. Many small
    // orders don't make a level big, whatever their sum.
    const bool hasBig = std::any_of(level.orders.begin(), level.orders.end(),
                                    [&](const Order& order) { return order.shares >= 1000 * security.unit; });
    levels.push_back(
        {float(security.money(level.price)), int(lotsOf(security, level.shares)), hasBig, int(level.orders.size())});
  }
  return levels;
}

// Number is the width of the field on the wire. Lots beyond its range stop at its maximum instead
// of wrapping: 40'000 lots become 32'767 as int16_t but stay 40'000 as uint16_t.
template <class Number>
std::vector<Number> queueOf(const Security& security, const OrderBook::Level& level, std::size_t most) {
  std::vector<Number> lots;
  for (const Order& order : std::span(level.orders).first(std::min(level.orders.size(), most)))
    lots.push_back(Number(std::min<std::int64_t>(lotsOf(security, order.shares), std::numeric_limits<Number>::max())));
  return lots;
}

}  // namespace

marketdata::OrderBookAnswer answer(World& world, const marketdata::OrderBookRequest& request) {
  marketdata::OrderBookAnswer answer{.security = request.security};
  const Security* security = find(world, request.security);
  // An unknown security gets an answer that holds just its key; the other handlers here do
  // likewise.
  if (!security) return answer;
  answer.name = security->name;
  answer.decimals = security->decimals;
  answer.index = isIndex(security->kind);
  answer.phase = world.stage(*security).phase;
  if (request.quote) answer.quote = quoteOf(world, *security);
  if (request.extended) answer.extended = extendedOf(world, *security);
  if (request.moneyFlow) answer.moneyFlow = moneyFlowOf(world, *security);
  if (request.finance) answer.finance = financeOf(*security);
  // These fields have no flag of their own and come along with the money flow.
  if (request.moneyFlow) answer.more = moreOf(world, *security);
  // This is the overload that takes the world, not the one above for a single side of a book.
  answer.levels = levelsOf(world, *security, request.levels);
  return answer;
}

marketdata::TradesAnswer answer(World& world, const marketdata::TradesRequest& request) {
  // Date 0 asks for today. The answer carries the date filled in, and the choice between tape and
  // history below goes by it.
  marketdata::TradesAnswer answer{
      .security = request.security, .date = request.date ? request.date : world.date(), .start = request.start};
  const Security* security = find(world, request.security);
  if (!security) return answer;
  const bool today = answer.date == world.date();
  // The whole day is converted before the cut, because lots and open interest depend on the trades
  // before. The ticks are values of their own, so a list built for a past day may vanish after
  // this statement.
  const std::vector<TickInfo> ticks =
      ticksOf(*security, today ? world.tape(*security).trades() : tradesOf(world, *security, answer.date));
  constexpr int most = mostEntries(18);
  const std::span<const TickInfo> shown = latest(ticks, request.start, std::min(request.wanted, most));
  answer.trades.assign(shown.begin(), shown.end());
  // This counts the whole day and not just the part sent, so a client can tell how far back start
  // may reach.
  answer.all = int(ticks.size());
  if (request.trailer) answer.trailer = trailerOf(world, *security);
  return answer;
}

marketdata::SecondTicksAnswer answer(World& world, const marketdata::SecondTicksRequest& request) {
  marketdata::SecondTicksAnswer answer{.security = request.security};
  const Security* security = find(world, request.security);
  if (!security) return answer;
  const std::vector<Trade>& trades = world.tape(*security).trades();
  // ticksOf makes exactly one tick for each trade in the same order, so one index serves both
  // lists below. Price and side are read from the trade, since the tick holds them converted.
  const std::vector<TickInfo> ticks = ticksOf(*security, trades);
  answer.highestNumber = int(ticks.size());

  const auto all = int(ticks.size());
  const int wanted = std::min<int>(request.wanted, mostEntries(14));
  // Counted from the newest, or from the first one on.
  const int begin =
      request.newestFirst ? std::max(all - std::max(request.start, 0) - wanted, 0) : std::clamp(request.start, 0, all);
  // With 10 ticks, start 2 and wanted 3, counting from the newest takes 5 to 7, and counting from
  // the first takes 2 to 4. A start beyond the list gives an empty range both ways.
  const int end = request.newestFirst ? std::max(all - std::max(request.start, 0), 0) : std::min(begin + wanted, all);
  for (int i = begin; i < end; ++i) {
    const std::size_t at = std::size_t(i);
    answer.ticks.push_back({int(ticks[at].second), trades[at].price, int(ticks[at].nowVol), int(trades[at].side)});
  }
  // The loop ran from old to new even for this request, so the cut is turned round at the end.
  if (request.newestFirst) std::reverse(answer.ticks.begin(), answer.ticks.end());
  return answer;
}

marketdata::AfterHoursAnswer answer(World& world, const marketdata::AfterHoursRequest& request) {
  marketdata::AfterHoursAnswer answer{.security = request.security};
  const Security* security = find(world, request.security);
  if (!security) return answer;
  constexpr int most = mostEntries(18);
  // These trades are summed apart from the day's others, so their lots add up among themselves.
  const std::vector<TickInfo> ticks = ticksOf(*security, world.tape(*security).afterHours());
  const std::span<const TickInfo> shown = latest(ticks, 0, std::min(request.wanted, most));
  answer.trades.assign(shown.begin(), shown.end());
  return answer;
}

marketdata::PriceLevelsAnswer answer(World& world, const marketdata::PriceLevelsRequest& request) {
  marketdata::PriceLevelsAnswer answer{.security = request.security};
  const Security* security = find(world, request.security);
  const OrderBook* book = security ? world.book(*security) : nullptr;
  if (!book) return answer;
  // Bids and asks share one answer, so each side may fill half of the entries.
  const std::size_t most = std::min(std::size_t(std::max(request.wanted, 0)), mostEntries(11) / 2);
  answer.highestNumber = answer.highestNumber2 = world.tape(*security).snapshot();
  answer.bids = levelsOf(*security, *book, Side::buy, most);
  answer.asks = levelsOf(*security, *book, Side::sell, most);
  return answer;
}

marketdata::OrderQueueAnswer answer(World& world, const marketdata::OrderQueueRequest& request) {
  marketdata::OrderQueueAnswer answer{.security = request.security};
  const Security* security = find(world, request.security);
  const OrderBook* book = security ? world.book(*security) : nullptr;
  const Side side = request.buying ? Side::buy : Side::sell;
  // A missing book ends the loop at once. A book is looked up only for a known security, so
  // security can be used inside.
  for (std::size_t i = 0; book && i < book->depth(side); ++i) {
    const OrderBook::Level& level = book->level(side, i);
    // The asked price is a float and would seldom equal the exact one, so half a price step either
    // way counts as a match. With steps of 0.01 that is 0.005, too narrow for two neighbouring
    // levels. If no level matches, the volumes stay empty.
    if (std::abs(security->money(level.price) - double(request.price)) < security->money(1) / 2)
      answer.volumes =
          queueOf<std::int16_t>(*security, level, std::min(std::size_t(std::max(request.wanted, 0)), mostEntries(2)));
  }
  return answer;
}

marketdata::BestQueues answer(World& world, const marketdata::BestQueuesRequest& request) {
  constexpr std::size_t shown = 50;
  marketdata::BestQueues queues{.security = request.security};
  const Security* security = find(world, request.security);
  const OrderBook* book = security ? world.book(*security) : nullptr;
  if (!book) return queues;
  const auto take = [&](Side side, float& price, int& orders, std::vector<std::uint16_t>& lots) {
    // Level 0 exists only if the side has any depth; an empty side keeps the defaults of its
    // fields.
    if (book->depth(side) == 0) return;
    const OrderBook::Level& level = book->level(side, 0);
    price = float(security->money(level.price));
    // The count covers the whole level, up to 65'535, while the queue below lists no more than its
    // first 50 orders.
    orders = int(std::min<std::size_t>(level.orders.size(), std::numeric_limits<std::uint16_t>::max()));
    lots = queueOf<std::uint16_t>(*security, level, shown);
  };
  take(Side::buy, queues.bid, queues.bidOrders, queues.bidLots);
  take(Side::sell, queues.ask, queues.askOrders, queues.askLots);
  return queues;
}

marketdata::QuotePush answer(World& world, const marketdata::StreamRequest& request) {
  const Security* security = find(world, request.security);
  marketdata::QuotePush push = security ? pushOf(world, *security, request.levels) : marketdata::QuotePush{};
  // The key is set last because push is assigned as a whole above; so even the blank push for an
  // unknown security names what was asked.
  push.security = request.security;
  return push;
}

}  // namespace market
