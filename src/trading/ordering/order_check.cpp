#include "trading/ordering/order_check.h"

#include <QRegularExpression>

#include "platform/base/values.h"
#include "trading/ordering/order_flags.h"
#include "trading/ordering/order_request.h"
#include "trading/ordering/price_types.h"
#include "trading/ordering/quantity_rules.h"

namespace {

using Fault = std::optional<InputFault>;

// The text goes out as it is, so it must be nothing but a decimal number. Its value is judged in single precision.
double valueOfTyped(const QString& text) {
  static const QRegularExpression kDecimal("\\A[0-9]*\\.?[0-9]*\\z");
  return kDecimal.match(text).hasMatch() ? double(float(std::min(doubleOf(text), 1e30))) : 0;
}

Fault codeFault(const OrderDraft& draft, const QString& whenEmpty) {
  if (draft.typedCode.isEmpty()) return InputFault{whenEmpty, TicketField::code};
  const int shortest = draft.kind.isOlder() || draft.kind.isConnect() ? 5 : 6;
  if (draft.typedCode.size() >= shortest && draft.typedCode == draft.security.code) return {};
  return InputFault{draft.kind.isOlder() ? QString("请输入完整的股票代码!") : QString("输入完整的股票代码!"),
                    TicketField::code};
}

Fault priceTypeFault(const OrderDraft& draft) {
  const QList<PriceType> offered = priceTypesOf(draft.kind, draft.security);
  if (draft.priceType.code == PriceType::kLimit || std::ranges::count(offered, draft.priceType.code, &PriceType::code))
    return {};
  return InputFault{"请选择报价方式!", TicketField::code};
}

// Every price that is sent is checked: also those of after-hours orders and of Hong Kong connect.
Fault priceFault(const OrderDraft& draft) {
  constexpr double kHighestPrice = 999999.99;
  const int type = draft.priceType.code;
  if (!draft.kind.hasPrice() || IsSj1Priceflag(draft.kind, draft.security, type)) return {};
  const bool isProtective = isMarketOrder(draft.kind, type);
  if (draft.price.isEmpty())
    return InputFault{isProtective ? "请输入保护限价!" : "请输入委托价格!", TicketField::price};
  const double price = valueOfTyped(draft.price);
  if (price > 0 && price <= kHighestPrice) return {};
  return InputFault{isProtective ? "请输入有效的保护限价!" : "请输入有效的交易价格!", TicketField::price};
}

// The unit has changed since the quantity was typed: the order would be ten times too large or too small.
Fault unitFault(const OrderDraft& draft) {
  const auto hasChanged = [&](std::optional<QuantityUnit> typedIn) {
    return typedIn && (typedIn == QuantityUnit::hands) != (draft.security.unit == QuantityUnit::hands);
  };
  const QString message = "交易单位已变为" + GetStrGpdw(draft.security) + "(1手=10张),请重新输入";
  if (hasChanged(draft.quantityTypedIn)) return InputFault{message + "数量!", TicketField::quantity};
  if (hasChanged(draft.partQuantityTypedIn)) return InputFault{message + "单笔数量!", TicketField::partQuantity};
  return {};
}

Fault quantityFault(const OrderDraft& draft, const QString& whenMissing) {
  const QuantityRules rules{draft.kind, draft.security, draft.priceType.code};
  if (draft.kind.isBatch() && longOf(draft.partQuantity) < rules.leastPart())
    return InputFault{QString("单笔数量不能少于%1%2!").arg(rules.leastPart()).arg(GetStrGpdw(draft.security)),
                      TicketField::partQuantity};
  if (longOf(draft.quantity) <= 0) return InputFault{whenMissing, TicketField::quantity};
  return unitFault(draft);
}

// The board whose accounts are missing, where others are there.
QString boardWithoutAccount(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  if (!draft.session || draft.session->GetGdInfos(kind.host).isEmpty()) return {};
  if (kind.isConnect()) return kind.isShanghaiConnect() ? "沪港通" : "深港通";
  if (draft.security.isNeeq || kind.IsXsbGn()) return "股转系统";
  return draft.security.isBeijing || kind.IsBjsGn() ? QString("北交所") : QString();
}

Fault shareholderFault(const OrderDraft& draft) {
  if (draft.shareholder) return {};
  if (const QString board = boardWithoutAccount(draft); !board.isEmpty())
    return InputFault{"该资金账号没有" + board + "的股东代码,请先开通!", TicketField::code};
  return InputFault{draft.kind.isOlder() ? QString("请选择对应的股东") : QString("请选择对应的股东!"),
                    TicketField::code};
}

Fault boardFault(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  const TicketSecurity& security = draft.security;
  if (security.isStar && kind.atBroker(edition::VOBE)) return InputFault{"暂不支持科创板交易!", TicketField::code};
  if (kind.isBlockTrade() && draft.counterparty.agreement.isEmpty())
    return InputFault{"请输入约定序号!", TicketField::agreement};
  if (kind.needsCommitment() && !draft.isCommitted)
    return InputFault{"您未勾选承诺，无法继续交易!", TicketField::quantity};
  return {};
}

// Before the account is missed, since no credit account has these boards.
Fault creditFault(const OrderDraft& draft) {
  if (!draft.kind.isCredit() || !draft.security.IsBjsOrXsbFlag()) return {};
  return InputFault{draft.security.isNeeq ? QString("暂不支持新三板信用交易!") : QString("暂不支持北交所信用交易!"),
                    TicketField::code};
}

// Refuses an order that would be sent as another kind than the confirmation names. Two cases: a block trade, auction
// order or subscription in a security of another board would go out as a plain order; and a menu item with inconsistent
// numbers would go out on the opposite side.
Fault businessFault(const OrderDraft& draft) {
  const TicketKind& kind = draft.kind;
  const int flag = orderFlagOf(draft);
  const bool hasOwnFlag = kind.isBlockTrade() || kind.isCallAuction();
  if (hasOwnFlag ? flag != kind.boardFunction()->flag
                 : !kind.isOlder() && kind.isBoardSubscription() && flag == OrderFlag::buy)
    return InputFault{"本菜单不支持该证券代码委托!", TicketField::code};
  if (!kind.isConversionOrPutBack() && contradictsSide(kind, flag))
    return InputFault{"本菜单的买卖方向配置有误,无法委托!", TicketField::code};
  return {};
}

// In Shanghai and Shenzhen the price is the list's, and the order has the flag of a plain buy.
Fault issueFault(const OrderDraft& draft) {
  if (draft.kind.isBoardSubscription()) return priceFault(draft);
  if (!draft.isUnlistedIssue) return {};
  return InputFault{"该代码不在今日可申购的列表中,请在列表中双击选择!", TicketField::code};
}

Fault amountFault(const OrderDraft& draft) {
  if (valueOfTyped(draft.repayment.amount) > 0.001) return {};
  return InputFault{draft.kind.is(TradeType::cashRepayment) ? "请输入正确的还款金额" : "请输入正确的归还金额",
                    TicketField::amount};
}

Fault firstOf(std::initializer_list<Fault> faults) {
  const auto found = std::ranges::find_if(faults, &Fault::has_value);
  return found == faults.end() ? Fault{} : *found;
}

}  // namespace

std::optional<InputFault> PredoBuySell(const OrderDraft& draft) {
  if (draft.kind.isRepayment()) return amountFault(draft);
  if (draft.kind.is(TradeType::subscription))
    return firstOf({codeFault(draft, "请输入股票代码"), issueFault(draft), quantityFault(draft, "请输入申购数量"),
                    shareholderFault(draft), businessFault(draft)});
  return firstOf({codeFault(draft, "请输入股票代码!"), priceTypeFault(draft), priceFault(draft),
                  quantityFault(draft, "请输入委托数量!"), creditFault(draft), shareholderFault(draft),
                  boardFault(draft), businessFault(draft)});
}
