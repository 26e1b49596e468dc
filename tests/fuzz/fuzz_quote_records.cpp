// Records of the quote servers: whatever the bytes, what was read can be written, and reads the same again.
#include <cstdlib>
#include <string_view>

#include "marketdata/after_hours_trades.h"
#include "marketdata/base_quote.h"
#include "marketdata/capital_changes.h"
#include "marketdata/company_texts.h"
#include "marketdata/level_queues.h"
#include "marketdata/list_answers.h"
#include "marketdata/movement_alerts.h"
#include "marketdata/page_answers.h"
#include "marketdata/page_request.h"
#include "marketdata/pushes.h"
#include "marketdata/quote_files.h"
#include "marketdata/requested_security.h"
#include "marketdata/stored_answers.h"
#include "marketdata/symbol_search.h"

using namespace marketdata;

namespace {

// Tries the same bytes as each of the record types in turn. Bytes that a type refuses are no
// failure; only a record that was read and could be written has to come back.
template <class... Records>
void bothWays(std::string_view bytes) {
  const auto check = [&]<class Record>(const std::optional<Record>& record) {
    if (!record) return;
    const std::optional<std::string> written = write(*record);
    if (!written) return;  // such as a request for no security
    const std::optional<Record> again = read<Record>(*written);
    // Compares the written forms, so the record types need no comparison of their own. A second
    // writing that fails is caught too, since written holds a value here.
    if (!again || write(*again) != written) std::abort();
  };
  (check(read<Records>(bytes)), ...);
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  const std::string_view bytes(reinterpret_cast<const char*>(data), size);
  bothWays<BaseQuoteAnswer, OrderBookAnswer, TradesAnswer, SecondTicksAnswer, AfterHoursAnswer, TrendDayAnswer,
           CallAuctionAnswer, TrendDaysAnswer, BarsAnswer, CapitalChangesAnswer, CompanySectionsAnswer,
           CompanyTextAnswer, NoticesAnswer, FileInfoAnswer, FilePartAnswer, QuotePush, BestQueues, PriceLevelsAnswer,
           OrderQueueAnswer, AlertsAnswer, MarketSignalsAnswer, NewSharesAnswer, OptionsAnswer, HotSecuritiesAnswer,
           TradingDaysAnswer, ConditionSearchAnswer, TipAnswer, SeatsAnswer, BlockAnswer, ShapeMatchAnswer,
           SymbolSearchAnswer, PageAnswer>(bytes);
  bothWays<BaseQuoteRequest, QuoteListRequest, OrderBookRequest, TradesRequest, BarsRequest, AlertsRequest,
           TradingDaysRequest, ConditionSearchRequest, ShapeMatchRequest, SymbolSearchRequest, PageRequest>(bytes);

  // The first half plays the stored answer and the second the push: 7 bytes split into 3 and 4. It
  // is a copy that can be changed, and refreshBaseQuote works on whatever applyPush left in it.
  std::string stored(bytes.substr(0, size / 2));
  applyPush(stored, bytes.substr(size / 2));
  refreshBaseQuote(stored, bytes.substr(size / 2));
  requestedSecurity(bytes);
  // These requests are sound, so the noise is in the page alone. Each result of write is
  // dereferenced unchecked, so each must be writable: the base quote request gets one empty
  // security because a request for none can't be written.
  for (const std::string& request :
       {*write(OrderBookRequest()), *write(BaseQuoteRequest{.securities = {{}}}), *write(TrendDayRequest())})
    answerFromPage(bytes, request);
  return 0;
}
