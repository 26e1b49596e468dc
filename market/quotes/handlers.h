// One function per request. A security that isn't listed gets an answer without entries.
#pragma once

#include <cstddef>

#include "market/wire/packet.h"
#include "market/world/world.h"
#include "marketdata/after_hours_trades.h"
#include "marketdata/base_quote.h"
#include "marketdata/capital_changes.h"
#include "marketdata/company_texts.h"
#include "marketdata/kline_bars.h"
#include "marketdata/level_queues.h"
#include "marketdata/list_answers.h"
#include "marketdata/movement_alerts.h"
#include "marketdata/order_book.h"
#include "marketdata/page_request.h"
#include "marketdata/pushes.h"
#include "marketdata/quote_files.h"
#include "marketdata/symbol_search.h"
#include "marketdata/trades.h"
#include "marketdata/trend_day.h"

namespace market {

// Market number and code together pick the security. A null result means that the key isn't
// listed, so test the pointer before you dereference it.
inline const Security* find(const World& world, const marketdata::SecurityKey& key) {
  return world.find(key.market, key.code);
}

// How many entries of this size a packet takes after its other parts.
constexpr std::size_t mostEntries(std::size_t size, std::size_t others = 512) { return (kLargestBody - others) / size; }

// --- lists (security_lists.cpp) ---
marketdata::BaseQuoteAnswer answer(World&, const marketdata::BaseQuoteRequest&);
// Returns the same type as the base quote request above, so the request type alone picks the
// overload. A caller that builds its request in place has to name that type, as page.cpp does.
marketdata::BaseQuoteAnswer answer(World&, const marketdata::QuoteListRequest&);
marketdata::SymbolSearchAnswer answer(World&, const marketdata::SymbolSearchRequest&);

// --- one security (book_and_ticks.cpp) ---
marketdata::OrderBookAnswer answer(World&, const marketdata::OrderBookRequest&);
// The page of one security caps its wish at 500 trades before it calls this, and takes just the
// trades out of the answer.
marketdata::TradesAnswer answer(World&, const marketdata::TradesRequest&);
marketdata::SecondTicksAnswer answer(World&, const marketdata::SecondTicksRequest&);
marketdata::AfterHoursAnswer answer(World&, const marketdata::AfterHoursRequest&);
marketdata::PriceLevelsAnswer answer(World&, const marketdata::PriceLevelsRequest&);
marketdata::OrderQueueAnswer answer(World&, const marketdata::OrderQueueRequest&);
marketdata::BestQueues answer(World&, const marketdata::BestQueuesRequest&);
// The answer has the same type as the result of pushOf in quote_fields.cpp: one push, with the
// levels of the book inside.
marketdata::QuotePush answer(World&, const marketdata::StreamRequest&);

// --- charts (charts.cpp, bars.cpp) ---
marketdata::TrendDayAnswer answer(World&, const marketdata::TrendDayRequest&);
// Carries the minutes of several days in one sequence, together with the number of days and of
// minutes a day. The page needs both numbers to cut whole days off the end when a packet gets too
// large.
marketdata::TrendDaysAnswer answer(World&, const marketdata::TrendDaysRequest&);
// Of this answer the page keeps the points alone.
marketdata::CallAuctionAnswer answer(World&, const marketdata::CallAuctionRequest&);
// The page caps its wish at 800 bars and passes period, multiple and the adjustment switches
// through unchanged, so a change of their meaning here changes the page too.
marketdata::BarsAnswer answer(World&, const marketdata::BarsRequest&);
marketdata::CapitalChangesAnswer answer(World&, const marketdata::CapitalChangesRequest&);

// --- everything of one security at once (page.cpp) ---
marketdata::PageAnswer answer(World&, const marketdata::PageRequest&);

// --- texts (documents.cpp) ---
marketdata::CompanySectionsAnswer answer(World&, const marketdata::CompanySectionsRequest&);
marketdata::CompanyTextAnswer answer(World&, const marketdata::CompanyTextRequest&);
marketdata::NoticesAnswer answer(World&, const marketdata::NoticesRequest&);
// The page stores this answer in its written form, as a string inside its own packet, so a change
// to how the tip is written also changes the page.
marketdata::TipAnswer answer(World&, const marketdata::TipRequest&);

// --- lists without a screen of their own (small_lists.cpp) ---
marketdata::BlockAnswer answer(World&, const marketdata::BlockRequest&);
marketdata::NewSharesAnswer answer(World&, const marketdata::NewSharesRequest&);
marketdata::OptionsAnswer answer(World&, const marketdata::OptionsRequest&);
marketdata::HotSecuritiesAnswer answer(World&, const marketdata::HotSecuritiesRequest&);
marketdata::TradingDaysAnswer answer(World&, const marketdata::TradingDaysRequest&);
marketdata::ConditionSearchAnswer answer(World&, const marketdata::ConditionSearchRequest&);
marketdata::SeatsAnswer answer(World&, const marketdata::SeatsRequest&);
marketdata::AlertsAnswer answer(World&, const marketdata::AlertsRequest&);
marketdata::MarketSignalsAnswer answer(World&, const marketdata::MarketSignalsRequest&);
marketdata::ShapeMatchAnswer answer(World&, const marketdata::ShapeMatchRequest&);
marketdata::FileInfoAnswer answer(World&, const marketdata::FileInfoRequest&);
marketdata::FilePartAnswer answer(World&, const marketdata::FilePartRequest&);

}  // namespace market
