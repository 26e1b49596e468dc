// How a quote request is sent: the market number in the record, the levels of the order book, the target.
#pragma once

#include <string_view>

namespace securities {

// What the user and the edition of the program are entitled to.
struct QuoteEntitlements {
  bool mainlandLevel2 = false, hongKongLevel2 = false, unitedStatesLevel2 = false;
  bool ownLevel2Servers = false;   // setting `bvobeflag`: level 2 comes from the ordinary targets
  bool connectAsHongKong = false;  // setting "GGQSFLAG" is 1
  std::string_view broker{};       // its short code
};

enum class QuoteRequester { orderBook, trades, allTrades, baseQuote, charts, pages };

struct QuoteRoute {
  int market = 0;  // as it stands in the record; an answer repeats it
  int levels = 5;
  // 0 servers of the mainland, 1 of other markets, 3 level 2 of Hong Kong and the United States, 4 of the mainland.
  int target = 0;
  bool level2 = false;
};

QuoteRoute quoteRoute(QuoteRequester requester, int market, std::string_view code,
                      const QuoteEntitlements& entitlements);

// Whether all levels of an answer may be shown, or only the best one.
bool showsWholeBook(QuoteRequester requester, int market, std::string_view code, const QuoteEntitlements& entitlements);

}  // namespace securities
