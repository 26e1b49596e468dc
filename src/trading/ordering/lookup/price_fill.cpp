/*
 * Stores a quote in the security and derives from it the price a ticket proposes and the limits it
 * shows. Two functions fill the same quote: takeTicketQuote() replaces prices, limits and cage
 * together, while takeShortQuote() sets four prices, computes limits only if the upper one is
 * missing, and leaves the cage alone. proposedPrice() and orderBookLimits() only read what was
 * stored, so they belong after one of these. Throughout, a price of 0 stands for none.
 */
#include "trading/ordering/lookup/price_fill.h"

#include "platform/base/values.h"
#include "securities/account_kinds.h"
#include "securities/price_limits.h"
#include "trading/ordering/board_rules.h"
#include "trading/ordering/price_steps.h"
#include "trading/ordering/price_types.h"

namespace {

// The order of the list is the order of preference. The 0 for "nothing found" fails isRealPrice(),
// so a result can be passed on as a candidate of another call.
double firstRealPrice(std::initializer_list<double> prices) {
  const auto found = std::ranges::find_if(prices, [](double price) { return isRealPrice(price); });
  return found == prices.end() ? 0 : *found;
}

std::optional<securities::ProtectivePrices> cageOfTicket(const KnownSecurity& security, const TicketKind& kind) {
  const securities::CageBoard board = securities::cageBoardOf(security.market, security.code.toStdString());
  // A board without a cage is still computed when the security has a general tip; a subscription
  // has no cage at all.
  if (kind.tagIs(TradeType::subscription) || (!board.hasCage() && security.tips.general.isEmpty())) return std::nullopt;
  const TicketQuote& quote = security.quote;
  return securities::protectivePrices(
      security.market, board,
      {float(quote.bid), float(quote.ask), float(quote.last), float(quote.previousClose), security.upperLimit,
       security.lowerLimit, quote.phase},
      security.cageSettings);
}

}  // namespace

bool isRealPrice(const QString& price) { return isRealPrice(doubleOf(price)); }

int marketToAskQuoteIn(const TicketKind& kind, const MarketStructures& structures, const QString& code) {
  constexpr int anyInHongKong = -2, convertedShares = 43, boardOfConvertedShares = 38;
  // This is answered before the lookup, so a connect code needs no market structure.
  if (kind.isConnect()) return anyInHongKong;
  const auto structure = structures.GetScStructInfo(code, MarketStructures::kAnyMarket);
  // Without a structure the market stays undecided even for a Beijing or NEEQ function, as this
  // test precedes theirs.
  if (!structure) return kUndecidedMarket;
  if (kind.IsBjsGn()) return securities::kBeijing;
  if (kind.IsXsbGn()) return securities::kEquitiesExchange;
  // Category and type must both match: a Shenzhen B account category with type 38 is asked for
  // under market 43.
  if (structure->nzhlb == AccountCategory::shenzhenB && structure->ntype == boardOfConvertedShares)
    return convertedShares;
  if (securities::isBeijingAccount(structure->nzhlb)) return securities::kBeijing;
  const bool isOnNeeq = securities::isEquitiesExchangeAccount(structure->nzhlb) || structure->lbname.contains(u"三板");
  return isOnNeeq ? securities::kEquitiesExchange : kUndecidedMarket;
}

void takeTicketQuote(KnownSecurity& security, const TicketKind& kind, const marketdata::QuoteRow& row) {
  using enum marketdata::QuoteField;
  // The whole quote is replaced, so the phase, which isn't read from this row, must be carried
  // over from the old one.
  security.quote = {.bid = row.price(bid),
                    .ask = row.price(ask),
                    .last = row.price(last),
                    .previousClose = row.price(previousClose),
                    .high = row.price(high),
                    .low = row.price(low),
                    .fundValue = row.value(indicativeFundValue),
                    .interest = row.value(interest),
                    .phase = security.quote.phase};
  security.upperLimit = row.price(upperLimit);
  security.lowerLimit = row.price(lowerLimit);
  // This has to be last, because the cage is computed from the quote and the limits stored above.
  setPriceCage(security, kind, cageOfTicket(security, kind));
}

void takeShortQuote(KnownSecurity& security, const LookupRow& row) {
  TicketQuote& quote = security.quote;
  quote.bid = row.real(LookupField::bid);
  quote.ask = row.real(LookupField::ask);
  quote.last = row.real(LookupField::last);
  quote.previousClose = row.real(LookupField::previousClose);
  // A known upper limit keeps both limits as they are. The previous close must be stored before
  // this point, since the computation below starts from it.
  if (isRealPrice(security.upperLimit)) return;
  const auto limit = [&](securities::Limit which) {
    const float price =
        securities::priceLimit(which, security.name.toStdString(), security.market, security.code.toStdString(),
                               float(quote.previousClose), security.decimals);
    // The detour through the text rounds the limit to what the ticket shows. A float of 10.01
    // would otherwise widen to about 10.0100002 and differ from the same price typed by the user.
    return priceText(security, price).toDouble();
  };
  security.upperLimit = limit(securities::Limit::upper);
  security.lowerLimit = limit(securities::Limit::lower);
}

void setPriceCage(KnownSecurity& security, const TicketKind& kind, std::optional<securities::ProtectivePrices> cage) {
  security.cage = cage;
  // The bound is the one that matters for the ticket's side: the highest price for a purchase, the
  // lowest for a sale. Without a cage it is 0, which proposedPrice() takes as no bound.
  security.cageBound = !cage ? 0 : kind.IsBuyGn() ? cage->highestBuy : cage->lowestSell;
}

double proposedPrice(const KnownSecurity& security, const TicketKind& kind, int priceType, QuoteOrigin origin) {
  constexpr double kFaceValue = 100;
  const TicketQuote& quote = security.quote;
  const bool ofBroker = origin == QuoteOrigin::broker;
  // The test depends on the origin: a broker's quote gives no proposal for a subscription
  // function, the quote server's none for a board subscription.
  if (ofBroker ? kind.is(TradeType::subscription) : kind.isBoardSubscription()) return 0;
  if (kind.is(TradeType::conversion)) return quote.previousClose;
  if (kind.is(TradeType::putBack)) return kFaceValue;
  // This applies only when a cage bound is known; otherwise a market order at VOLK gets its price
  // like the others.
  if (kind.atBroker(edition::VOLK) && isMarketOrder(kind, priceType) && isRealPrice(security.cageBound))
    return kind.IsBuyGn() ? security.upperLimit : security.lowerLimit;

  const double otherSide = kind.IsBuyGn() ? quote.ask : quote.bid, ownSide = kind.IsBuyGn() ? quote.bid : quote.ask;
  // After hours the last price comes first, and the other side's best price is only the final
  // resort.
  if (priceType == PriceType::kAfterHours) return firstRealPrice({quote.last, quote.previousClose, otherSide});
  const double second = ofBroker ? ownSide : isOtherShenzhenBond(security) ? quote.fundValue : 0;
  const double latest = firstRealPrice({quote.last, quote.previousClose});
  // For a purchase with no ask, a bid of 9.98 and a last price of 9.97, the broker's quote
  // proposes 9.98. The quote server's proposes 9.97, unless a Shenzhen bond of the other kind has
  // a fund value to put in between.
  const double price = firstRealPrice({otherSide, second, latest});
  // With 9.95 found above and a latest price of 10.00, a short sale proposes 10.00.
  return kind.is(TradeType::shortSale) ? std::max(price, latest) : price;  // the exchanges take none below
}

bool tradesAfterHours(const KnownSecurity& security) {
  constexpr int afterHoursPhases[] = {6, 7, 11};
  return (security.isStar || security.isChiNext) && std::ranges::count(afterHoursPhases, security.quote.phase);
}

QVariantMap orderBookLimits(const KnownSecurity& security, const TicketKind& kind) {
  enum Side { none, buying, selling };
  // A missing cage is replaced by a default one, so that every key is present in the map.
  const auto cage = security.cage.value_or(securities::ProtectivePrices());
  const securities::CageSettings& settings = security.cageSettings;
  // Truth values pass through here as well and become "1" or "0". For the ticks and the rate these
  // tell the page whether the number beside them was set or is the default of 10 or 0.02.
  const auto number = [](int value) { return QString::number(value); };
  // BHXJ is the bound of the ticket's own side and BHXJ_NEXT that of the opposite side, so for a
  // purchase the second is the lowest selling price. BHXJFLAG is 0 without a cage, 1 when buying
  // and 2 when selling.
  return {{"ZTJ", priceText(security, security.upperLimit)},
          {"DTJ", priceText(security, security.lowerLimit)},
          {"BHXJ", priceText(security, security.cageBound)},
          {"BHXJ_NEXT", priceText(security, kind.IsBuyGn() ? cage.lowestSell : cage.highestBuy)},
          {"BHXJFLAG", number(!security.cage   ? none
                              : kind.IsBuyGn() ? buying
                                               : selling)},
          {"BHXJTIP", security.tips.general},
          {"ZCZFLAG", number(security.isRegistered)},
          {"ZKTS", priceText(security, security.quote.interest)},
          {"JGLZ_UDUNIT", number(settings.ticks.value_or(10))},
          {"KV_RANGERATE1", number(settings.ticks.has_value())},
          {"KV_RANGERATE2", number(settings.rate.has_value())},
          {"JGLZ_RATE", QString::number(settings.rate.value_or(0.02f), 'f', 2)},
          {"ZQFLAG", number(security.isBond && isRealPrice(security.quote.interest))},
          {"ZQCODE", security.code},
          {"ZQSETCODE", number(security.market)}};
}
