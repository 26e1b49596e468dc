/*
 * Picks the question by which a ticket learns its largest quantity, builds the fields of that
 * request and reads the number from the answer. query() comes first: it derives a route from the
 * ticket and the security, from the route a form, and then fills in what that form depends on.
 * fields() and answered() branch on the form of the query handed to them but take the rest from
 * the wish, so both must belong together. A wish holds references, and the ticket kind, the
 * security and the account must outlive it.
 */
#include "trading/ordering/lookup/maximum_query.h"

#include "platform/base/values.h"
#include "trading/ordering/lookup/price_fill.h"
#include "trading/ordering/lookup/security_information.h"
#include "trading/ordering/order_flags.h"
#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"
#include "trading/trade_fields.h"

namespace {

enum class MaximumRoute { byFunds, byCredit, byTransfer, byHolding };

// When this is false, query() returns an empty query of the form `none`.
bool asksForMaximum(const TicketKind& kind) {
  if (informationHasMaximum(kind)) return false;
  if (!kind.tagIs(TradeType::subscription)) return true;
  // In other cases the quota from the list of issues is used.
  return kind.atBroker(edition::VUTE) ||
         (!kind.isOlder() && (kind.atBroker(edition::VUKA) || kind.isBoardSubscription()));
}

// The order of the tests decides: a repurchase goes by funds on both its sides, because it is
// caught before the holding is considered.
MaximumRoute maximumRouteOf(const TicketKind& kind, const TicketSecurity& security) {
  using enum TradeType;
  if (kind.tagIs(buy, afterHoursBuy, subscription) || security.isRepurchase || kind.isConnect())
    return MaximumRoute::byFunds;
  if (kind.is(marginBuy, shortSale, buyToReturn, returnSecurities)) return MaximumRoute::byCredit;
  if (kind.is(collateralTransfer)) return MaximumRoute::byTransfer;
  // The holding never limits a purchase, whatever the function.
  if (kind.IsBuyGn()) return MaximumRoute::byFunds;
  // Purchases have left by now, so these are the remaining functions of the two boards. On a newer
  // ticket they take the funds route, which needs a price but no account; an older ticket falls
  // back on the holding.
  const bool isOfBoard = security.isNeeq ? kind.is(neeqSell, beijingSell) : security.isBeijing && !kind.is(sell);
  return isOfBoard && !kind.isOlder() ? MaximumRoute::byFunds : MaximumRoute::byHolding;
}

// The first match wins, from the special cases down to GetBsFlag(). `buys` is true for two tags
// only, so every other ticket counts as the selling side in the choices below.
int flagOfMaximum(const MaximumWish& wish, MaximumRoute route) {
  using namespace edition;
  const TicketKind& kind = wish.kind;
  const KnownSecurity& security = wish.security;
  const bool buys = kind.tagIs(TradeType::buy, TradeType::afterHoursBuy);
  // Credit comes first, so none of the broker exceptions below touches a credit ticket.
  if (kind.isCredit() || route == MaximumRoute::byCredit || route == MaximumRoute::byTransfer)
    return getMRMCFlag(kind, security, wish.priceType);

  if (route == MaximumRoute::byFunds && !kind.isBoardSubscription()) {
    if (!kind.isOlder() && kind.is(TradeType::beijingBuy))
      return kind.atBroker(VEPU, VUMO, VUKA) ? OrderFlag::buy : OrderFlag::marketBuy;
    if (!kind.isOlder() && kind.is(TradeType::beijingSell))
      return kind.atBroker(VEPU, VUMO, VUKA) ? OrderFlag::sell : OrderFlag::marketSell;
    // The two brokers want opposite flags for a repurchase: a ticket tagged buy sends the sell
    // flag to VETU and the buy flag to VUGE. Both lines must precede the one for reverse
    // repurchases, which returns buy whatever the side.
    if (security.isRepurchase && kind.atBroker(VETU)) return buys ? OrderFlag::sell : OrderFlag::buy;
    if (security.isRepurchase && kind.atBroker(VUGE)) return buys ? OrderFlag::buy : OrderFlag::sell;
    if (security.isReverseRepurchase) return OrderFlag::buy;  // lending is bounded by the funds
  }
  const bool isAtClose = (security.isStar || security.isChiNext) && wish.priceType == PriceType::kAfterHours;
  // For the after-hours price type VETU gets the plain buy or sell flag instead of the one that
  // GetBsFlag() would choose.
  if (isAtClose && kind.atBroker(VETU) && (kind.isAfterHours() || kind.tagIs(TradeType::buy, TradeType::sell)))
    return buys ? OrderFlag::buy : OrderFlag::sell;
  return GetBsFlag(kind, security, wish.priceType);
}

// Decides what can be asked with what is known so far. A form that needs a price or an account is
// given only when it is there.
MaximumQuery::Form formOfMaximum(const MaximumWish& wish, MaximumRoute route) {
  const TicketKind& kind = wish.kind;
  const KnownSecurity& security = wish.security;
  // Price types accepted by IsSj1Priceflag() need no price from the user, as query() sends a
  // nominal one for them.
  const bool lacksPrice = !IsSj1Priceflag(kind, security, wish.priceType) && !isRealPrice(wish.price);
  if (route == MaximumRoute::byTransfer) return MaximumQuery::transfer;
  if (route != MaximumRoute::byHolding) {
    // A subscription and a return of securities are asked for even without a price.
    if (lacksPrice && !kind.tagIs(TradeType::subscription) && !kind.is(TradeType::returnSecurities))
      return MaximumQuery::unknowable;
    return kind.isConnect() ? MaximumQuery::connect : MaximumQuery::usual;
  }
  if (!wish.account) return MaximumQuery::unknowable;
  // Outside STAR and ChiNext a sale is bounded by the holding alone, so this comes before the
  // price is looked at. Credit tickets use the usual form instead of the list of positions.
  if (!security.isStar && !security.isChiNext) return kind.isCredit() ? MaximumQuery::usual : MaximumQuery::positions;
  // A STAR or ChiNext sale without a price keeps the maximum already shown, whereas the funds
  // route above clears it.
  if (lacksPrice) return MaximumQuery::none;
  const bool hasStarForm = security.isStar && kind.atBroker(edition::VUJI) && !kind.is(TradeType::sellToRepay);
  return hasStarForm ? MaximumQuery::star : MaximumQuery::usual;
}

// Serves the forms `usual` and `star`; the fields that depend on `isUsual` keep the two apart.
RequestFields pricedMaximumFields(const MaximumWish& wish, const MaximumQuery& query) {
  using enum TradeType;
  const TicketKind& kind = wish.kind;
  // The funds go out with three decimals, so "12345.6" is sent as "12345.600".
  RequestFields fields{{LookupField::flag, QString::number(query.flag)},
                       {TradeField::code, wish.security.code},
                       {LookupField::last, query.price},
                       {LookupField::funds, QString::number(doubleOf(query.funds), 'f', 3)},
                       {LookupField::priceType, QString::number(query.priceType)},
                       {LookupField::queryKind, "G"}};
  const bool isUsual = query.form == MaximumQuery::usual;
  // The star form has this remark in every case, the usual form only for the four functions of the
  // NEEQ and Beijing boards.
  if (!isUsual || kind.is(neeqBuy, neeqSell, beijingBuy, beijingSell)) fields.append({LookupField::remark, ",ZDKM,"});
  if (isUsual && wish.security.isOnEquitiesMarket())
    fields.append({LookupField::venue, QString::number(LookupVenue::equitiesMarket)});
  if (isUsual && kind.isCredit() && kind.is(marginBuy, shortSale, buy, bondBuy))
    fields.append({TradeField::orderMethod, kind.is(marginBuy, shortSale) ? "N" : "6"});
  fields.append({LookupField::feature, featureField(kind, wish.security, FeatureForm::blanking)});
  return fields;
}

RequestFields transferMaximumFields(const MaximumWish& wish, int flag, const TransferAccount& ordinary,
                                    const QString& counterpart) {
  using namespace edition;
  const TicketKind& kind = wish.kind;
  // The price type field carries the direction of the transfer here, not a price type.
  RequestFields fields{{LookupField::flag, QString::number(flag)},
                       {TradeField::code, wish.security.code},
                       {LookupField::priceType, QString::number(ordinary.isOutward)},
                       {LookupField::transferMark, "-1"},
                       {LookupField::otherSeat, ordinary.seat},
                       {LookupField::otherShareholder, ordinary.shareholder},
                       {LookupField::otherFundsAccount, ordinary.fundsAccount},
                       {LookupField::otherPassword, ordinary.password.reveal()}};
  if (!kind.isOlder() && kind.atBroker(VUMO) && !counterpart.isEmpty())
    fields.append({TradeField::counterpart, counterpart});
  fields.append({LookupField::feature, featureField(kind, wish.security, FeatureForm::blanking)});
  // An inward transfer also names the ordinary account in the request's own account fields, except
  // at these brokers; VUKA is exempt for newer tickets only.
  const bool namesCreditAccount = kind.atBroker(VOLK, VOBE) || (!kind.isOlder() && kind.atBroker(VUKA));
  if (!ordinary.isOutward && !namesCreditAccount)
    fields += RequestFields{{TradeField::shareholder, ordinary.shareholder},
                            {TradeField::category, ordinary.category},
                            {TradeField::fundsAccount, ordinary.fundsAccount}};
  return fields;
}

RequestFields positionsFields(const MaximumWish& wish) {
  RequestFields fields{{TradeField::paging, "P"}};
  // The flag is worked out here because query() returns before setting it for this form. Other
  // markets get neither flag nor venue.
  if (wish.security.isOnEquitiesMarket())
    fields += RequestFields{{LookupField::flag, QString::number(GetBsFlag(wish.kind, wish.security, wish.priceType))},
                            {LookupField::venue, QString::number(LookupVenue::equitiesMarket)},
                            {LookupField::priceType, "-1"}};
  fields.append({LookupField::feature, featureField(wish.kind, wish.security, FeatureForm::plain)});
  return fields;
}

}  // namespace

int MaximumQuery::function() const {
  switch (form) {
    case star: return LookupFunction::starMaximum;
    case connect: return LookupFunction::connectInformation;
    case positions: return LookupFunction::positions;
    // `none` and `unknowable` end up here too, so a caller has to look at the form before it sends
    // anything.
    default: return LookupFunction::maximum;
  }
}

MaximumQuery MaximumWish::query() const {
  if (!asksForMaximum(kind)) return {};
  const MaximumRoute route = maximumRouteOf(kind, security);
  MaximumQuery query{.form = formOfMaximum(*this, route),
                     .shareholder = account ? account->gddm : QString(),
                     .market = security.market};
  // Flag, price and funds keep their defaults here. A plain sale at 10.00 and then at 10.05 thus
  // gives two equal queries, and needn't be asked twice.
  if (query.form == MaximumQuery::positions) return query;
  query.flag = flagOfMaximum(*this, route);
  if (query.form == MaximumQuery::transfer) return query;
  query.priceType = priceType;
  // With the nominal price, a change of the price field doesn't change the query for such price
  // types.
  query.price = IsSj1Priceflag(kind, security, priceType) ? QString(kNominalPrice) : price;
  // A sale on Hong Kong connect leaves the funds empty, so new funds don't make it a new question.
  if (!kind.isConnect() || kind.IsBuyGn()) query.funds = funds;
  return query;
}

RequestFields MaximumWish::fields(const MaximumQuery& query, const TransferAccount& ordinary,
                                  const QString& counterpart) const {
  switch (query.form) {
    case MaximumQuery::transfer: return transferMaximumFields(*this, query.flag, ordinary, counterpart);
    case MaximumQuery::connect: return connectMaximumQuestion(kind, security, query.priceType, query.price);
    case MaximumQuery::positions: return positionsFields(*this);
    default: return pricedMaximumFields(*this, query);
  }
}

// The form decides which field has the number and which rounding rule applies: GetRightSl2() is
// for the usual form, GetRightSl() for the others. Reading with another query than the one that
// was sent would pick the wrong field.
qint64 MaximumWish::answered(const MaximumQuery& query, const LookupRow& row) const {
  const QuantityRules rules{kind, security, priceType};
  if (query.form == MaximumQuery::star) return rules.GetRightSl(row.quantity(LookupField::tradable));
  if (query.form != MaximumQuery::usual) return rules.GetRightSl(row.quantity(LookupField::sellable));
  // A newer board subscription finds its number in `most`, except at VUKA.
  const bool isOfIssue = kind.isBoardSubscription() && !kind.isOlder() && !kind.atBroker(edition::VUKA);
  return rules.GetRightSl2(row.quantity(isOfIssue ? LookupField::most : LookupField::sellable));
}

bool maximumFollowsPrice(const TicketKind& kind, const TicketSecurity& security) {
  // This has to agree with formOfMaximum(): a sale outside these cases ends in the positions form,
  // whose query has no price.
  return kind.IsBuyGn() || kind.isCredit() || security.isStar || security.isChiNext || security.isRepurchase;
}
