/*
 * Builds the requests for a security's information and copies the answer into the security.
 * informationQuestion() chooses one of four sets of fields, for Hong Kong connect, the equities
 * market, credit and all the rest, in this order. connectMaximumQuestion() shares the connect
 * fields and differs in the pieces it wants and in naming a price. takeInformation() must read the
 * answer with the ticket kind that asked, since the kind decides how several fields are
 * understood.
 */
#include "trading/ordering/lookup/security_information.h"

#include "platform/base/values.h"
#include "trading/ordering/board_rules.h"
#include "trading/ordering/order_flags.h"
#include "trading/trade_fields.h"

namespace {

// `wanted` lists the pieces of information by their digits.
RequestFields connectQuestionFields(const TicketKind& kind, int priceType, const QString& wanted) {
  return {{LookupField::remark, wanted},
          {LookupField::scope, "1"},
          {LookupField::priceType, QString::number(priceType)},
          {LookupField::oddLots, QString::number(kind.isOddLots())}};
}

RequestField connectVenueField(const TicketKind& kind) {
  return {LookupField::venue,
          QString::number(kind.isShanghaiConnect() ? LookupVenue::shanghaiConnect : LookupVenue::shenzhenConnect)};
}

// Each tier is lower bound, upper bound and step: at 15 the tier from 10 to 20 applies, so the
// next price up is 15.02.
QList<PriceTier> usualPriceTiers() {
  return {{0.01, 0.25, 0.001}, {0.25, 0.5, 0.005}, {0.5, 10, 0.01}, {10, 20, 0.02},  {20, 100, 0.05}, {100, 200, 0.1},
          {200, 500, 0.2},     {500, 1000, 0.5},   {1000, 2000, 1}, {2000, 5000, 2}, {5000, 9995, 5}};
}

}  // namespace

RequestFields informationQuestion(const TicketKind& kind, const TicketSecurity& security, int priceType) {
  namespace Field = LookupField;
  // The flag is needed early, as the connect question depends on it, but it is appended last, so
  // that the credit branch can still replace it.
  int flag = GetBsFlag(kind, security, priceType);
  RequestFields fields{{TradeField::code, security.code}};
  if (kind.isConnect()) {
    // Only a purchase asks for piece 2.
    fields << connectQuestionFields(kind, priceType, QLatin1String(flag == OrderFlag::buy ? "123456" : "13456"))
           << connectVenueField(kind);
  } else if (security.isOnEquitiesMarket()) {
    // An older ticket names the limit type here, whatever type the user chose.
    fields += RequestFields{{Field::venue, QString::number(LookupVenue::equitiesMarket)},
                            {Field::data, "-1"},
                            {Field::priceType, QString::number(kind.isOlder() ? PriceType::kLimit : priceType)}};
  } else if (kind.isCredit()) {
    flag = getMRMCFlag(kind, security, priceType);
    // Within credit, the two buying functions send -1 and the others 0.
    fields += RequestFields{{Field::priceType, QString::number(kind.is(TradeType::buy, TradeType::marginBuy) ? -1 : 0)},
                            {Field::riskFlag, "1"},
                            {Field::queryKind, "X"},
                            {Field::scope, "0"},
                            {Field::remark, "SDX.QUERY,"}};
  } else {
    fields += RequestFields{{Field::priceType, "0"}, {Field::scope, "0"},
                            {Field::queryKind, "G"}, {Field::informationForm, kind.isOlder() ? "3" : "2"},
                            {Field::riskFlag, "1"},  {Field::remark, "SDX.QUERY,"}};
  }
  return fields + RequestFields{{Field::feature, featureField(kind, security, FeatureForm::blanking)},
                                {Field::flag, QString::number(flag)}};
}

RequestFields connectMaximumQuestion(const TicketKind& kind, const TicketSecurity& security, int priceType,
                                     const QString& price) {
  return RequestFields{{TradeField::code, security.code}} + connectQuestionFields(kind, priceType, "13") +
         RequestFields{{LookupField::price, price},
                       connectVenueField(kind),
                       {LookupField::feature, featureField(kind, security, FeatureForm::plain)},
                       {LookupField::flag, QString::number(GetBsFlag(kind, security, priceType))}};
}

void takeInformation(KnownSecurity& security, const TicketKind& kind, const BranchProfile& profile,
                     const LookupRow& row) {
  using namespace LookupField;
  // A name that is already known is kept, and a subscription doesn't take one from here.
  if (security.name.isEmpty() && !kind.is(TradeType::subscription)) security.name = row.text(TradeField::securityName);
  if (kind.isConnect()) {
    security.priceTiers = parsePriceTiers(row.text(data));
    // When the answer has no complete tier, a newer ticket falls back on the usual ones; an older
    // ticket is left with an empty list.
    if (security.priceTiers.isEmpty() && !kind.isOlder()) security.priceTiers = usualPriceTiers();
    security.exchangeRate = row.text(exchangeRate);
    if (!kind.isOlder() && kind.atBroker(edition::VETU)) security.tradingDays = row.lines(tradingDays);
    // A negative lot is stored as 0.
    security.lot = std::max<qint64>(row.longNumber(lot), 0);
  }
  takeUnitWord(security, row.text(unit));
  // An empty category must not overwrite the one that is known.
  if (!row.text(TradeField::category).isEmpty()) security.boardCategory = row.number(TradeField::category);
  // The same fields have several readings: text1 is a list here and the buying tip below, text3 is
  // a list here and a yes or no at VOBE.
  if (kind.IsHasJylxflag()) {
    security.tradeKinds = row.items(text1);
    security.tradeKindValues = row.items(text3);
  }
  // Only the remark is carried over; the general tip, which the price cage looks at, returns to
  // its default. If the profile sets the flag, all tips stay untouched.
  if (!profile.zczbjfsfromtc)
    security.tips = {.buy = row.lines(text1), .sell = row.lines(text2), .remark = security.tips.remark};
  if (kind.isBlockTrade()) security.blockTip = row.lines(text4);
  takeBlockLimits(security, kind, row, BlockLimitSource::securityInformation);
  if (kind.atBroker(edition::VOBE)) security.brokerOffersAfterHours = row.number(text3) != 0;
}

QString daysOfUseTip(const KnownSecurity& security, const TicketKind& kind, const LookupRow& row) {
  const QString days = row.text(LookupField::daysOfUse);
  // VOGI shows the label even when the number of days is empty; at other brokers an empty field
  // hides the tip.
  const bool shows = security.isReverseRepurchase && (!days.isEmpty() || kind.atBroker(edition::VOGI));
  return shows ? "实际占款天数：" + days : QString();
}

QList<PriceTier> parsePriceTiers(const QString& text) {
  QList<PriceTier> tiers;
  QStringList groups = text.split(u'@');
  // What follows the last "@" is dropped, be it empty or a group cut short. Splitting gives at
  // least one piece even for an empty text, so there is one to remove.
  groups.removeLast();
  // value(2) is empty for a group of fewer than three numbers, so "0.25,0.5" is skipped before the
  // indexes are used.
  for (const QString& group : groups)
    if (const QStringList numbers = group.split(u','); !numbers.value(2).isEmpty())
      tiers.append({doubleOf(numbers[0]), doubleOf(numbers[1]), doubleOf(numbers[2])});
  return tiers;
}
