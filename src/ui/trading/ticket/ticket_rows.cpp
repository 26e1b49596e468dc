#include "ui/trading/ticket/ticket_rows.h"

#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"
#include "ui/trading/forms/order_wording.h"

namespace {

TicketRows quantityRows(const OrderWording& words, const QString& unit, TicketTone tone, bool showsLot = false) {
  using enum TicketItem;
  return {{maximum, words.maximum, unit, TicketTone::plain, all},
          {half},
          {quantity, words.quantity, unit, tone, showsLot ? std::optional(lot) : std::nullopt},
          {order, words.button}};
}

TicketRows counterpartyRows(const TicketKind& kind) {
  using enum TicketItem;
  TicketRows rows{{counterShareholder, "对方股东"}, {counterSeat, "对方席位"}, {agreement, "约定序号"}};
  if (kind.IsHaveBfxwflag()) rows.push_back({ownSeat, "本方席位"});
  rows.push_back({limitsTip});
  if (kind.IsXsbGn()) rows.push_back({agreementTip});
  rows.push_back({blockTip});
  for (TicketRow& row : rows) row.inSecondColumn = true;
  return rows;
}

TicketRows ordinaryRows(const TicketKind& kind, const TicketSecurity& security, int type) {
  using enum TicketItem;
  const OrderWording words = orderWording(kind, security, type);
  const bool hasTiers = kind.IsXsbGn() && kind.IsHasBjfsCombo();
  TicketRows rows{{shareholder, "股东代码"}, {code, words.code}};
  if (hasTiers) rows.push_back({tier, "分层信息"});
  if (hasTiers || kind.IsHasJylxflag()) rows.push_back({tradeKind, "交易类型"});
  if (kind.IsHasBjfsCombo()) rows.push_back({priceType, "报价方式"});
  if (showsDebtWhileSelling(kind)) append(rows, {{due, "需还款额", "元"}, {overdue, "逾期息费", "元"}});
  if (kind.hasPrice()) rows.push_back(priceRow(kind, security, type, words.price));
  if (showsFunds(kind)) rows.push_back(fundsRow(kind, security));
  if (kind.isConnect() && kind.atBroker(edition::VETU)) rows.push_back({exchangeRate, "参考汇率"});
  append(rows, quantityRows(words, GetStrGpdw(security), toneOf(kind), kind.isConnect()));
  if (!kind.isBlockTrade()) return rows;
  const TicketRows other = counterpartyRows(kind);
  rows.insert(rows.end() - 1, other.begin(), other.end());  // the Tab key comes to the button last
  return rows;
}

TicketRows transferRows(const TicketKind& kind, const TicketSecurity& security) {
  TicketRows rows = transferAccountRows(kind);
  const OrderWording words{.maximum = "最大可划", .quantity = "划转数量", .button = "划转下单"};
  append(rows, quantityRows(words, GetStrGpdw(security), TicketTone::plain));
  return rows;
}

TicketRows returnRows(const TicketSecurity& security) {
  using enum TicketItem;
  TicketRows rows{{shareholder, "股东代码"}, {code, "证券代码"}};
  const OrderWording words{.maximum = "最大可还", .quantity = "还券数量", .button = "还券下单"};
  append(rows, quantityRows(words, GetStrGpdw(security), TicketTone::plain));
  return rows;
}

TicketRows formRows(const TicketKind& kind, const TicketSecurity& security, int type) {
  if (kind.is(TradeType::collateralTransfer)) return transferRows(kind, security);
  if (kind.is(TradeType::returnSecurities)) return returnRows(security);
  if (kind.is(TradeType::subscription)) return subscriptionRows(kind, GetStrGpdw(security));
  if (kind.isRepayment()) return repaymentRows(kind);
  if (kind.isExtension()) return extensionRows(kind);
  return ordinaryRows(kind, security, type);
}

}  // namespace

TicketRows ticketRows(const TicketKind& kind, const TicketSecurity& security, int type, bool offersContract) {
  TicketRows rows = formRows(kind, security, type);
  append(rows, closingRows(kind, offersContract));
  return rows;
}

TicketShape ticketShape(const TicketKind& kind, double width) {
  using enum TicketShape::Columns;
  const bool hasTip = kind.isBoardSubscription() || (kind.is(TradeType::subscription) && kind.atBroker(edition::VUKA));
  return {width, kind.isBlockTrade() ? halves : hasTip ? besideTip : one, kind.isConnect(), kind.isFlash};
}
