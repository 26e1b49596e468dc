#include "market/quotes/request_table.h"

#include <algorithm>

#include "market/quotes/handlers.h"

namespace market {
namespace {

struct Entry {
  std::uint16_t function;
  QuoteReply (*answer)(World&, std::string_view);
};

template <class Request>
QuoteReply reply(World& world, std::string_view bytes) {
  const std::optional<Request> request = marketdata::read<Request>(bytes);
  if (!request) return {QuoteReply::damaged};
  return {QuoteReply::answered, marketdata::write(answer(world, *request)).value_or("")};
}

template <class... Requests>
constexpr auto tableOf() {
  return std::array{Entry{Requests::function, reply<Requests>}...};
}

using namespace marketdata;
constexpr auto table =
    tableOf<BaseQuoteRequest, QuoteListRequest, OrderBookRequest, TradesRequest, SecondTicksRequest, AfterHoursRequest,
            PriceLevelsRequest, OrderQueueRequest, BestQueuesRequest, StreamRequest, TrendDayRequest, TrendDaysRequest,
            CallAuctionRequest, BarsRequest, CapitalChangesRequest, PageRequest, CompanySectionsRequest,
            CompanyTextRequest, NoticesRequest, TipRequest, BlockRequest, NewSharesRequest, OptionsRequest,
            HotSecuritiesRequest, TradingDaysRequest, ConditionSearchRequest, SeatsRequest, AlertsRequest,
            ShapeMatchRequest, FileInfoRequest, FilePartRequest>();

}  // namespace

QuoteReply answerQuote(World& world, std::uint16_t function, std::string_view request) {
  constexpr std::uint16_t marketSignals = 4677;
  if (function == marketSignals) return reply<MarketSignalsRequest>(world, request);
  const auto entry = std::ranges::find(table, function, &Entry::function);
  return entry == table.end() ? QuoteReply{QuoteReply::unknown} : entry->answer(world, request);
}

std::optional<std::string> answerSymbolSearch(World& world, std::string_view request) {
  const auto search = read<SymbolSearchRequest>(request);
  if (!search) return std::nullopt;
  return write(answer(world, *search));
}

}  // namespace market
