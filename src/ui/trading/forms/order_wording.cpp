/*
 * Chooses the captions and rows of a ticket from its kind, the security in it and the broker. The
 * captions are made in two passes: a set of words for the side of the order, then replacements of
 * single words in that set. The row functions build lists whose order is the order of the rows,
 * and the ticket turns such a list into its layout. Nothing is kept between calls, so the ticket
 * can ask again whenever its state changes.
 */
#include "ui/trading/forms/order_wording.h"

#include "trading/ordering/price_steps.h"
#include "trading/ordering/price_types.h"

namespace {

// A verb and a noun make a whole set: "买入" and "买" give 买入价格, 最大可买, 买入数量 and 买入下单. Conversion and
// putting back are tested before the side, since their words don't depend on it. `isPledge` counts
// only within a repurchase.
OrderWording wordingOfSide(const TicketKind& kind, const TicketSecurity& security) {
  const auto words = [](const QString& verb, const QString& most, const QString& code = "证券代码") {
    return OrderWording{code, verb + "价格", "最大可" + most, verb + "数量", verb + "下单"};
  };
  if (kind.is(TradeType::conversion)) return words("转股", "转", "转股代码");
  if (kind.is(TradeType::putBack)) return words("回售", "回", "回售代码");
  const bool buys = kind.IsBuyGn();
  if (!security.isRepurchase) return buys ? words("买入", "买") : words("卖出", "卖");
  if (security.isPledge) return buys ? words("出库", "出") : words("入库", "入");
  return words(buys ? QString("融资") : QString("融券"), "融");
}

}  // namespace

// Later assignments win, so their order matters. A repurchase on the buying side thus has the
// price caption 融资价格 from its side, but the quantity caption 买入数量. The protective limit comes last
// and replaces the price caption of any side.
OrderWording orderWording(const TicketKind& kind, const TicketSecurity& security, int priceType) {
  OrderWording words = wordingOfSide(kind, security);
  if (kind.isBond()) words.code = "债券代码";
  if (kind.IsBuyGn()) words.quantity = "买入数量";
  if (kind.is(TradeType::marginBuy) || kind.tagIs(TradeType::marginBuy)) words.maximum = "最大可融";
  if (IsBhxjflag(kind, security, priceType)) words.price = "保护限价";
  return words;
}

TicketTone toneOf(const TicketKind& kind) { return kind.looksLikeBuying() ? TicketTone::buy : TicketTone::sell; }

// At VOBE and VOLK the answer is no. At VUKA it is yes for the older kind only, and at other
// brokers it is yes.
bool MqhqHasKyzj(const TicketKind& kind) {
  return !kind.atBroker(edition::VOBE, edition::VOLK) && (kind.isOlder() || !kind.atBroker(edition::VUKA));
}

bool showsFunds(const TicketKind& kind) {
  return kind.IsBuyGn() && !kind.tagIs(TradeType::marginBuy) && (MqhqHasKyzj(kind) || !kind.is(TradeType::buyToReturn));
}

bool showsDebtWhileSelling(const TicketKind& kind) {
  return kind.is(TradeType::sellToRepay) && kind.atBroker(edition::VOLK);
}

// A market order gets a row without an input field, unless its kind keeps the field.
// `leaveMarketOrder` relies on this: it takes a ticket that shows no price field for a market
// order.
TicketRow priceRow(const TicketKind& kind, const TicketSecurity& security, int type, const QString& caption) {
  using enum TicketItem;
  if (IsSj1Priceflag(kind, security, type) && !kind.IsNoSjFace()) return {marketOrder, caption, {}, toneOf(kind)};
  const std::optional<TicketItem> beside = kind.isConnect() ? std::optional(tick) : std::nullopt;
  return {price, caption, priceUnit(kind, security), toneOf(kind), beside};
}

TicketRow fundsRow(const TicketKind& kind, const TicketSecurity& security) {
  return {TicketItem::funds, "可用资金", kind.isConnect() ? QString("元") : priceCurrency(kind, security)};
}

TicketRows transferAccountRows(const TicketKind& kind) {
  using enum TicketItem;
  TicketRows rows{{direction, "划转方向"}, {shareholder, "信用股东"}, {ordinaryShareholder, "普通股东"}};
  // This replaces the whole list: no ordinary shareholder, and the account stands above the
  // direction. The code is appended afterwards, so that it ends both lists.
  if (kind.atBroker(edition::VUGE, edition::VOLK)) rows = {{shareholder, "股东代码"}, {direction, "划转方向"}};
  rows.push_back({code, "证券代码"});
  return rows;
}

TicketRows closingRows(const TicketKind& kind, bool offersContract) {
  using enum TicketItem;
  TicketRows rows;
  if (offersContract) append(rows, {{useContract}, {chosenContract}});
  if (kind.needsCommitment()) append(rows, {{commitment}, {commitmentTip}});
  if (kind.isDeclaration()) rows.push_back({blockTip});
  if (!kind.IsSpecialView()) append(rows, {{information}, {repoDays}});
  // `showsDebtWhileSelling` tests the broker itself; the test here is needed for repayments.
  if (kind.atBroker(edition::VOLK) && (kind.isRepayment() || showsDebtWhileSelling(kind)))
    rows.push_back({repaymentTip});
  return rows;
}

TicketRows repaymentRows(const TicketKind& kind) {
  using enum TicketItem;
  TicketRows rows{{currency, "币    种"}, {available, "可用金额", "元"}, {due, "需还款额", "元", {}, allAmount}};
  // `rows[0]` is copied into the new list before the old one is replaced, so the currency row
  // survives. The button for the whole amount moves from the second sum to the last one.
  if (kind.is(TradeType::feeRepayment))
    rows = {
        rows[0], {available, "应还费用", "元"}, {due, "应还利息", "元"}, {overdue, "息费总额", "元", {}, allAmount}};
  else if (kind.atBroker(edition::VOLK))
    rows.push_back({overdue, "逾期息费", "元"});
  rows.insert(rows.end(), {{amount, "还款金额", "元"}, {order, "还款下单"}});
  return rows;
}

TicketRows subscriptionRows(const TicketKind& kind, const QString& unit) {
  using enum TicketItem;
  // Where the user names the price, this row is the input field and `issuePrice` becomes the lower
  // limit in the second column. Otherwise `issuePrice` stands here as a fixed figure. So no item
  // appears twice.
  TicketRows rows{{shareholder, "股东代码"},
                  {code, kind.subscribesBonds() ? QString("新债代码") : "新股代码"},
                  {kind.isBoardSubscription() ? price : issuePrice, "申购价格", "元"},
                  {leastQuantity, "申购下限", unit},
                  {mostQuantity, "申购上限", unit},
                  {funds, "可用资金", "元"}};
  // The button for the whole quantity belongs to this row, so an issue of the bonds kind has
  // neither.
  if (kind.subscription != SubscriptionKind::bonds) rows.push_back({maximum, "最大可申", unit, {}, all});
  rows.push_back({quantity, "申购数量", unit});
  rows.push_back({order, kind.isInquiry() ? QString("询价委托") : QString("申购下单")});

  // Rows added after this point go to the second column; the loop at the end marks them. A new row
  // for the first column has to be added above.
  const std::size_t firstColumn = rows.size();
  if (kind.isBoardSubscription()) {
    rows.insert(rows.end(), {{issuePrice, "价格下限"}, {highestPrice, "价格上限"}, {issueState, "发行状态"}});
    if (kind.isInquiry())
      rows.insert(rows.end(), {{firstDay, "开始日期"}, {lastDay, "终止日期"}});
    else
      rows.push_back({issueDate, "发行日期"});
  }
  if (kind.isBoardSubscription() || kind.atBroker(edition::VUKA)) rows.push_back({subscriptionTip});
  for (std::size_t i = firstColumn; i < rows.size(); ++i) rows[i].inSecondColumn = true;
  return rows;
}

TicketRows extensionRows(const TicketKind& kind) {
  TicketRows rows{{TicketItem::order, "申请展期"}};
  // The days go in front, so the button stays the last row. Without the flag the button stands
  // alone.
  if (kind.IsZqTsFlag()) rows.insert(rows.begin(), {TicketItem::quantity, "展期天数", "天"});
  return rows;
}
