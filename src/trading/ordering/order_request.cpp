/*
 * Turns an order draft into the function number and numbered fields of one request. The route,
 * chosen by kind of ticket, board and broker, governs the rest: which OrderWriter method fills the
 * fields, which flag goes into them, whether the price gives way to the nominal one and whether
 * risk notices apply. A caller runs settled first, because the writer sends price, price type and
 * account as it finds them in the draft. The quantity comes separately as a number, so that one
 * draft can serve several parts of a batch.
 */
#include "trading/ordering/order_request.h"

#include "platform/base/values.h"
#include "trading/ordering/order_fields.h"
#include "trading/ordering/order_flags.h"
#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"
#include "trading/request_fields.h"

namespace {

enum class OrderRoute { general, neeq, beijing, connect, star, conversion, cashRepayment, feeRepayment };

constexpr qint64 kSheetsInAHand = 10;
constexpr QLatin1String kClientSource("39"), kSkipModel("SKIPTOMODEL"), kOrderRemark("SDX.ORDER");

// Shared by routeOf and needsRiskNotices: such a buy takes the general route even for a STAR
// security.
bool isListedBuy(const TicketKind& kind) { return kind.is(TradeType::buy) && kind.atBroker(edition::VUJI); }

// The first match wins, so the order of the tests matters: a repayment is recognised before its
// security is looked at, and NEEQ and Beijing securities keep their route whatever the ticket
// would choose further down.
OrderRoute routeOf(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  if (kind.is(TradeType::cashRepayment)) return OrderRoute::cashRepayment;
  if (kind.is(TradeType::feeRepayment)) return OrderRoute::feeRepayment;
  if (draft.security.isNeeq) return OrderRoute::neeq;
  if (draft.security.isBeijing) return OrderRoute::beijing;
  if (kind.isConnect()) return OrderRoute::connect;
  if (kind.isConversionOrPutBack()) return OrderRoute::conversion;
  if (!draft.security.isStar || isListedBuy(kind)) return OrderRoute::general;
  // A plain credit buy of a STAR security goes the general way, while the same buy without credit
  // has the STAR function. Batches have it in both cases, and at VETU so do the two after-hours
  // kinds on credit.
  const bool ownFunction =
      kind.isBatch() || !kind.isCredit() ||
      (kind.atBroker(edition::VETU) && kind.is(TradeType::afterHoursBuy, TradeType::afterHoursSell));
  return ownFunction ? OrderRoute::star : OrderRoute::general;
}

class OrderWriter {
 public:
  OrderWriter(const OrderDraft& draft, qint64 quantity)
      : m_draft(draft), m_kind(draft.kind), m_security(draft.security), m_quantity(quantity) {}

  // The default covers the general, NEEQ and Beijing routes, which share one layout. A collateral
  // transfer is told apart there, and only on credit.
  OrderRequest write() {
    switch (routeOf(m_draft)) {
      case OrderRoute::star: return starOrder();
      case OrderRoute::connect: return connectOrder();
      case OrderRoute::conversion: return conversion();
      case OrderRoute::cashRepayment: return cashRepayment();
      case OrderRoute::feeRepayment: return feeRepayment();
      default: return m_kind.isCredit() && m_kind.is(TradeType::collateralTransfer) ? transfer() : order();
    }
  }

 private:
  // A null string is replaced by an empty one, so that a value the draft lacks still goes out as
  // an empty field.
  void set(int field, const QString& value) {
    setRequestField(m_fields, {field, value.isNull() ? QString("") : value});
  }
  void set(int field, qint64 value) { set(field, QString::number(value)); }

  void setSecurityAndPrice() {
    set(OrderField::flag, orderFlagOf(m_draft));
    set(TradeField::code, m_security.code);
    set(OrderField::price, m_draft.price);
  }
  void setQuantityAndPriceType() {
    set(OrderField::quantity, m_quantity);
    set(OrderField::priceType, m_draft.priceType.code);
  }
  // The remark ends in a comma here, while the STAR and connect orders send it without one.
  void setSuitabilityMarks() {
    set(OrderField::remark, kOrderRemark + ",");
    set(OrderField::riskModel, kSkipModel);
  }
  // Unlike set, this leaves the field out when there is no value.
  void setSeat(const QString& seat) {
    if (!seat.isEmpty()) set(TradeField::seat, seat);
  }
  void setContract() {
    if (!m_draft.contract) return;
    set(OrderField::contractDate, m_draft.contract->openedOn);
    set(OrderField::contractNumber, m_draft.contract->number);
  }
  // Without a session the customer is sent empty; the marks beside it are constant.
  void setCreditSystem() {
    set(OrderField::creditCustomer, m_draft.session ? m_draft.session->khh.account : QString());
    set(OrderField::creditMode, "0");
    set(OrderField::creditMark, "1");
    set(OrderField::creditSystem, "XYJY");
  }

  OrderRequest finish(int function, const QString& feature) {
    set(OrderField::feature, feature);
    // The fields are moved out, so a writer is good for one request. orderRequestOf makes a new
    // one for each call.
    return {function, std::move(m_fields)};
  }
  // A feature that the menu gave the ticket wins and goes out unprefixed; ownFeature counts only
  // without it.
  OrderRequest finishOrder(const QString& ownFeature) {
    const bool ofMenu = !m_kind.menuFeatureID.isEmpty();
    return finish(OrderFunction::order,
                  ofMenu ? m_kind.menuFeatureID : prefixedFeature(m_kind, m_security, ownFeature));
  }
  // The functions of STAR, connect and conversion take the blanking form, and a feature of the
  // menu is not consulted here.
  OrderRequest finishVariant(int function) {
    return finish(function, featureField(m_kind, m_security, FeatureForm::blanking));
  }

  void setCreditMethod() {
    using enum TradeType;
    // This has to come before the test for buys below: a buy at VIBU gets "7", elsewhere "6". A
    // margin buy gets "N", and kinds named in neither branch send no method.
    if (m_kind.is(sellToRepay, subscription) || (m_kind.is(buy) && m_kind.atBroker(edition::VIBU)))
      set(TradeField::orderMethod, "7");
    else if (m_kind.is(buy, marginBuy))
      set(TradeField::orderMethod, m_kind.is(buy) ? "6" : "N");
  }

  void setEquitiesBoard() {
    if (m_security.isOnEquitiesMarket()) {
      set(OrderField::board, "6");
      // setSuitabilityMarks may run again for a bond in order(); it writes the same values both
      // times.
      if (m_kind.IsBuyGn()) setSuitabilityMarks();
      if (m_kind.isBlockTrade()) {
        set(OrderField::agreement, m_draft.counterparty.agreement);
        set(OrderField::otherSeat, m_draft.counterparty.seat);
        set(OrderField::otherShareholder, m_draft.counterparty.shareholder);
      }
      if (m_security.isBeijing && m_kind.isDeclaration() && m_kind.is(TradeType::beijingDeclaredBuy))
        set(OrderField::riskFlag, "1");
    }
    // Outside the market test on purpose of the flow: the category follows whenever the draft has
    // one. settled clears it when it changes the account, and then the field is left out.
    if (m_security.boardCategory) set(TradeField::category, *m_security.boardCategory);
  }

  OrderRequest order() {
    set(OrderField::orderSource, kClientSource);
    setSecurityAndPrice();
    set(OrderField::bondMark, m_security.isBond || m_security.isRepurchase ? "2" : "0");
    setQuantityAndPriceType();
    // For a sale the seat in the draft comes first, then that of the account. Other kinds, and
    // sales at VUJI, send no seat from here.
    if (m_kind.is(TradeType::sell) && !m_kind.atBroker(edition::VUJI))
      setSeat(m_draft.seat.isEmpty() && m_draft.shareholder ? m_draft.shareholder->xwdm : m_draft.seat);
    if (m_kind.isCredit()) setCreditMethod();
    setContract();
    if (m_security.IsBjsOrXsbFlag()) setEquitiesBoard();
    if (m_kind.isBond()) {
      set(OrderField::riskFlag, "1");
      setSuitabilityMarks();
      set(OrderField::bondBusiness, "78");
    }
    return finishOrder(GetFeatureID(m_kind, m_security));
  }

  OrderRequest transfer() {
    const TransferAccount& other = m_draft.transfer;
    set(OrderField::orderSource, kClientSource);
    set(OrderField::flag, OrderFlag::collateralTransfer);
    set(TradeField::code, m_security.code);
    set(OrderField::price, "0.00");
    set(OrderField::bondMark, "0");
    set(OrderField::quantity, m_quantity);
    set(OrderField::priceType, other.isOutward ? "1" : "0");
    // A seat given for an outward transfer wins. Otherwise the account's own seat is used, but
    // just when the account is of the same category as the other side; if not, the field is left
    // out.
    if (other.isOutward && !m_draft.seat.isEmpty())
      setSeat(m_draft.seat);
    else if (m_draft.shareholder && m_draft.shareholder->zhlb == intOf(other.category))
      setSeat(m_draft.shareholder->xwdm);
    setCreditSystem();
    set(OrderField::otherCategory, other.category);
    set(OrderField::otherSeat, other.seat);
    set(OrderField::otherShareholder, other.shareholder);
    set(OrderField::otherFundsAccount, other.fundsAccount);
    set(OrderField::otherPassword, other.password.reveal());
    return finishOrder(GetFeatureID(m_kind, m_security));
  }

  // The quantity field carries the amount of money as text here and in feeRepayment, so m_quantity
  // plays no part in either.
  OrderRequest cashRepayment() {
    const Repayment& repayment = m_draft.repayment;
    set(OrderField::orderSource, kClientSource);
    set(OrderField::flag, OrderFlag::cashRepayment);
    set(OrderField::bondMark, "0");
    set(OrderField::quantity, repayment.amount);
    // The amount due travels in the price field, at this broker and not on older tickets; an empty
    // one becomes "0.00".
    if (!m_kind.isOlder() && m_kind.atBroker(edition::VUKA))
      set(OrderField::price, repayment.amountDue.isEmpty() ? QString("0.00") : repayment.amountDue);
    set(OrderField::priceType, PriceType::kLimit);
    setCreditSystem();
    setContract();
    return finishOrder("Credit.hk");
  }

  OrderRequest feeRepayment() {
    set(OrderField::flag, OrderFlag::feeRepayment);
    set(OrderField::quantity, m_draft.repayment.amount);
    set(OrderField::currency, m_draft.repayment.currency);
    return finishOrder("Credit.ghrqfy");
  }

  OrderRequest starOrder() {
    setSecurityAndPrice();
    setQuantityAndPriceType();
    set(OrderField::riskModel, kSkipModel);
    if (m_kind.atBroker(edition::VUNE, edition::VUMO)) set(OrderField::remark, kOrderRemark);
    // Older tickets at VETU are the exception that needs a prefixed feature, put together below;
    // the others are done here.
    if (!m_kind.isOlder() || !m_kind.atBroker(edition::VETU)) return finishVariant(OrderFunction::starOrder);
    const QString ofBatch = m_kind.is(TradeType::batchBuy) ? QString("Stock.Buy") : QString("Stock.Sell");
    // Batches don't go through GetFeatureID: a batch buy takes the feature of a buy, any other
    // batch that of a sale.
    const QString feature = m_kind.isBatch() ? ofBatch : GetFeatureID(m_kind, m_security);
    return finish(OrderFunction::starOrder, prefixedFeature(m_kind, m_security, feature));
  }

  OrderRequest connectOrder() {
    setSecurityAndPrice();
    set(OrderField::variant, "1");
    setQuantityAndPriceType();
    set(OrderField::riskModel, kSkipModel);
    // Compares the flag that is sent, not the trade type, so the remark follows whatever
    // orderFlagOf makes of the kind.
    if (orderFlagOf(m_draft) == OrderFlag::buy) set(OrderField::remark, kOrderRemark);
    set(OrderField::oddLots, m_kind.isOddLots() ? "1" : "0");
    set(OrderField::board, "8");  // for both exchanges; the account's category tells them apart
    return finishVariant(OrderFunction::connectOrder);
  }

  // Sends no price type. A conversion and a put-back differ in their flag, 0 and 1, and settled
  // gives the nominal price to a conversion whose price is empty.
  OrderRequest conversion() {
    setSecurityAndPrice();
    set(OrderField::quantity, m_quantity);
    set(TradeField::orderMethod, "E");
    return finishVariant(OrderFunction::conversion);
  }

  // These are references: the draft must outlive the writer. orderRequestOf keeps to that by using
  // the writer within a single expression.
  const OrderDraft& m_draft;
  const TicketKind& m_kind;
  const TicketSecurity& m_security;
  const qint64 m_quantity;
  RequestFields m_fields;
};

// Two brokers take after-hours block trades only from the first account of the board.
QList<GDInfo> prescribedShareholders(const OrderDraft& draft) {
  // An empty list means that nothing is prescribed and the chosen account stays. Where IsBjsGn
  // holds, both brokers prescribe; elsewhere VUMO alone does.
  const TicketKind& kind = draft.kind;
  if (!draft.session || !kind.isLateBlockTrade()) return {};
  if (kind.IsBjsGn() && kind.atBroker(edition::VEPU, edition::VUMO))
    return draft.session->GetGdInfosBjsflag(kind.host, true);
  return kind.atBroker(edition::VUMO) ? draft.session->GetGdInfosXsbflag(kind.host, true) : QList<GDInfo>{};
}

}  // namespace

// The steps build on each other: the price type is settled before the price that depends on it,
// and the account before the text that describes it.
OrderDraft settled(OrderDraft draft) {
  const TicketKind& kind = draft.kind;
  // A text with a decimal point or without a positive number becomes empty here.
  draft.quantity = AutoCheckWtsl(draft.quantity);
  for (QString* number : {&draft.price, &draft.repayment.amount})
    if (number->startsWith(u'.')) number->prepend(u'0');  // ".5" is easily confirmed as 5
  // Must precede the test for market orders below. A market code left over from another kind would
  // otherwise replace the typed limit price with "1.000".
  if (!kind.IsHasBjfsCombo()) draft.priceType = {};
  if (kind.is(TradeType::conversion) && draft.price.isEmpty()) draft.price = kNominalPrice;
  // A pledge and a market order without protective limit have no price of their own, so what was
  // typed is overwritten, not just filled in when empty.
  if (routeOf(draft) == OrderRoute::general &&
      (draft.security.isPledge || IsSj1Priceflag(kind, draft.security, draft.priceType.code)))
    draft.price = kNominalPrice;
  if (const QList<GDInfo> prescribed = prescribedShareholders(draft);
      !prescribed.isEmpty() && draft.shareholder && draft.shareholder->gddm != prescribed.first().gddm) {
    // The text and the board category belonged to the account given up. The text is written anew
    // below; the category stays unset. A draft without an account isn't given one.
    draft.shareholder = prescribed.first();
    draft.shareholderText.clear();
    draft.security.boardCategory.reset();
  }
  if (draft.shareholder && draft.shareholderText.isEmpty()) draft.shareholderText = draft.shareholder->GetGdDescribe();
  return draft;
}

qint64 sentQuantity(const OrderDraft& draft, const QString& typed) {
  // With hands, 12 typed becomes 120. The clamp comes before the multiplication, so that even the
  // largest number times ten still fits into 64 bits, and a negative one becomes 0.
  const qint64 factor = draft.security.unit == QuantityUnit::hands ? kSheetsInAHand : 1;
  return std::clamp<qint64>(longOf(typed), 0, std::numeric_limits<qint64>::max() / kSheetsInAHand) * factor;
}

// Starts from two candidates, the ordinary flag and the one for credit accounts, which are the
// same without credit. The route then decides between them or sets a fixed flag.
int orderFlagOf(const OrderDraft& draft) {
  using enum TradeType;
  const TicketKind& kind = draft.kind;
  const int ordinary = GetBsFlag(kind, draft.security, draft.priceType.code);
  const int ofAccount = kind.isCredit() ? getMRMCFlag(kind, draft.security, draft.priceType.code) : ordinary;
  switch (routeOf(draft)) {
    case OrderRoute::general:
      // A subscription has a flag of its own at VUTE and goes out as a buy elsewhere.
      if (kind.is(subscription)) return kind.atBroker(edition::VUTE) ? OrderFlag::subscription : OrderFlag::buy;
      // Batches take the ordinary flag even on credit.
      return kind.isBatch() ? ordinary : ofAccount;
    case OrderRoute::neeq: return ofAccount;
    // Newer tickets use the ordinary flag for plain buys, sales and subscriptions, on credit too;
    // all else follows the account.
    case OrderRoute::beijing: return kind.isOlder() || !kind.is(buy, sell, subscription) ? ofAccount : ordinary;
    case OrderRoute::conversion: return kind.is(putBack) ? 1 : 0;
    case OrderRoute::cashRepayment: return OrderFlag::cashRepayment;
    case OrderRoute::feeRepayment: return OrderFlag::feeRepayment;
    case OrderRoute::connect:
    case OrderRoute::star: break;
  }
  return ordinary;
}

OrderRequest orderRequestOf(const OrderDraft& draft, qint64 quantity) { return OrderWriter(draft, quantity).write(); }

// STAR securities are included, since routeOf sends these buys the general way; NEEQ and Beijing
// securities are not.
bool needsRiskNotices(const OrderDraft& draft) {
  return isListedBuy(draft.kind) && routeOf(draft) == OrderRoute::general;
}
