/*
 * Works out how to send a quote request and how much of its answer may be shown. The kind of the
 * security and the entitlements decide about level 2; without it a request keeps five levels and
 * the ordinary target. The requester matters throughout, since the same security may take
 * different routes for a chart and for the order book.
 */
#include "securities/quote_route.h"

#include "securities/market_numbers.h"
#include "securities/security_kinds.h"

namespace securities {
namespace {

enum Target { mainlandLevel2Target = 4, foreignLevel2Target = 3 };

bool isHongKongKind(Kind kind) { return kind == Kind::HKGG || kind == Kind::HKQZ; }

bool hasMainlandLevel2(QuoteRequester requester, Kind kind) {
  switch (kind) {
    case Kind::AGG:
    case Kind::BGG:
    case Kind::KCB:
    case Kind::CYB: return true;
    case Kind::ZQHG:
    case Kind::JYSJJ: return requester != QuoteRequester::charts;
    default: return false;
  }
}

// Hong Kong indexes count only for `allTrades`; for other requesters they end at the last line and
// get no level 2.
bool hasLevel2(QuoteRequester requester, int market, Kind kind, const QuoteEntitlements& entitlements) {
  if (isHongKongKind(kind) || (kind == Kind::HKZS && requester == QuoteRequester::allTrades))
    return entitlements.hongKongLevel2;
  if (hasMainlandLevel2(requester, kind)) return entitlements.mainlandLevel2;
  return market == kUnitedStates && entitlements.unitedStatesLevel2;
}

// Securities of Hong Kong connect are the same as those of Hong Kong.
bool asksHongKong(QuoteRequester requester, const QuoteEntitlements& entitlements) {
  switch (requester) {
    case QuoteRequester::allTrades: return false;
    case QuoteRequester::pages: return !entitlements.ownLevel2Servers;
    // Without level 2 the setting alone decides for the order book; with it the general rule below
    // applies.
    case QuoteRequester::orderBook:
      if (!entitlements.hongKongLevel2) return entitlements.connectAsHongKong;
      [[fallthrough]];
    default: return entitlements.hongKongLevel2 && !entitlements.ownLevel2Servers;
  }
}

}  // namespace

QuoteRoute quoteRoute(QuoteRequester requester, int market, std::string_view code,
                      const QuoteEntitlements& entitlements) {
  const Kind kind = kindOf(market, code);
  QuoteRoute route{.market = market, .target = quoteTarget(market)};
  if (requester == QuoteRequester::pages && market < 0) route.market = -1;
  if (market == kHongKongConnect && asksHongKong(requester, entitlements)) route.market = kHongKong;
  // Uses the market that was asked for, not `route.market`, which may have been replaced above.
  route.level2 = hasLevel2(requester, market, kind, entitlements);
  if (!route.level2) return route;

  if (hasMainlandLevel2(requester, kind)) {
    // All requesters get ten levels here, but only two of them change the target. Level 2 of other
    // markets leaves the number at five.
    route.levels = 10;
    if (requester == QuoteRequester::orderBook || requester == QuoteRequester::allTrades)
      route.target = mainlandLevel2Target;
  } else if (!entitlements.ownLevel2Servers && (isHongKong(market) || market == kUnitedStates)) {
    route.target = foreignLevel2Target;
  }
  return route;
}

bool showsWholeBook(QuoteRequester requester, int market, std::string_view code,
                    const QuoteEntitlements& entitlements) {
  constexpr int convertedShares = 43;  // from Shanghai's B shares
  if (entitlements.broker == "VOBE") return true;
  const Kind kind = kindOf(market, code);
  // Market 43 is of kind HKGG as well, so its exception has to stand in this branch.
  if (isHongKongKind(kind))
    return entitlements.hongKongLevel2 || market == convertedShares ||
           (requester == QuoteRequester::orderBook && entitlements.broker == "VUKA");
  return kind != Kind::MGGG || !entitlements.unitedStatesLevel2;
}

}  // namespace securities
