// Everything that the page of one security shows: the single answers put together.
#include <algorithm>

#include "market/quotes/handlers.h"

namespace market {
namespace {

// A packet holds one day of currencies, but not five: the earliest days go.
void fit(marketdata::PageAnswer& page) {
  // The whole page is written again on each turn, because its size is known only then. One day is
  // kept even if it is still too large, and a page that can't be written counts as empty, which
  // ends the loop.
  while (page.dayCount > 1 && write(page).value_or("").size() > kLargestBody) {
    // Decrements first, so with five days it clears days[4], the last one in use.
    page.days[std::size_t(--page.dayCount)] = {};
    // The minutes of the dropped day sit at the end. With 240 minutes a day, 1200 become 960; the
    // minimum keeps the unsigned size from wrapping when fewer are left.
    page.pastMinutes.resize(page.pastMinutes.size() - std::min(page.pastMinutes.size(), std::size_t(page.minutesADay)));
  }
}

}  // namespace

// The key isn't looked up here: each part comes from the handler of its own request, which deals
// with an unlisted security itself. Book and tip are always there, the other parts on request.
marketdata::PageAnswer answer(World& world, const marketdata::PageRequest& request) {
  const marketdata::SecurityKey& key = request.security;
  marketdata::PageAnswer page;
  page.book = answer(
      world, marketdata::OrderBookRequest{
                 .security = key, .extended = true, .moneyFlow = true, .finance = true, .levels = request.levels});
  // Nested as written bytes, not as a structure; if writing fails, the tip stays empty and the
  // page still goes out.
  page.tip = write(answer(world, marketdata::TipRequest{.security = key})).value_or("");
  if (request.minutes)
    page.minutes =
        answer(world, marketdata::TrendDayRequest{.security = key, .untilHalfPastThree = request.untilHalfPastThree})
            .minutes;
  if (request.auction) page.auction = answer(world, marketdata::CallAuctionRequest{.security = key}).points;
  if (request.trades)
    page.trades =
        answer(world, marketdata::TradesRequest{.security = key, .wanted = std::min(request.wantedTrades, 500)}).trades;
  if (request.bars)
    page.bars = answer(world, marketdata::BarsRequest{.security = key,
                                                      .period = request.period,
                                                      .multiple = request.multiple,
                                                      .wanted = std::min(request.wantedBars, 800),
                                                      .adjustment = request.adjustment,
                                                      .floatVolumes = request.floatVolumes,
                                                      .adjustVolumes = request.adjustVolumes,
                                                      .floatCapital = request.floatCapital})
                    .bars;
  // Without past days there is nothing that fit could drop, so the page is done.
  if (!request.days) return page;
  marketdata::TrendDaysAnswer days =
      answer(world, marketdata::TrendDaysRequest{.security = key,
                                                 .days = std::min(request.wantedDays, 5),
                                                 .untilHalfPastThree = request.untilHalfPastThree});
  page.days = days.days;
  page.dayCount = days.dayCount;
  page.minutesADay = days.minutesADay;
  page.pastMinutes = std::move(days.minutes);
  // Must come last: fit reads the day count, the minutes a day and the past minutes, and measures
  // the page with all its parts in place.
  fit(page);
  return page;
}

}  // namespace market
