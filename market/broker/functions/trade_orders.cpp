// Orders and cancels: from the fields of a request to the books.
#include <algorithm>

#include "market/broker/books/order_checks.h"
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"

namespace market::broker {
namespace {

Result numberOf(const TradeOrder& order) { return oneRow({{field::number, digits(order.number)}}); }

// The shareholder code and category of the request have to be those of the security's market.
Objection checkHolder(const Call& call, const TradeOrder& order) {
  // Repayments are entered without a security, so there is no market to compare with.
  if (!order.security) return {};
  const std::string_view code = call.request.bytes(field::holder);
  // A code that isn't the account's at all gets its own text; one of the account's codes for
  // another market gets the text at the end. An empty code passes here.
  if (!code.empty() && std::ranges::count(call.account.holders, code, &Holder::code) == 0)
    return Refusal{Refusal::rights, "股东代码不属于该账户"};
  const auto isNamed = [&](const Holder& holder) { return holder.code == code && holder.category == order.category; };
  // What the request leaves out can't contradict the order: a missing category is taken as the
  // order's own, and an empty code needs no holder. A given code has to match in code and category
  // with the same holder.
  if (askedCategory(call).value_or(order.category) == order.category &&
      (code.empty() || std::ranges::any_of(call.account.holders, isNamed)))
    return {};
  return Refusal{Refusal::rights,
                 "股东代码与证券所属市场不符,应使用" + std::string(nameOf(order.category)) + "股东代码"};
}

// Each check returns before `enter`, so a refused request leaves no order behind and uses no
// number. `flag` is the caller's, which may differ from the one in the request.
Result enterWithFlag(const Call& call, int flag) {
  const Request& request = call.request;
  // Repayments carry an amount with two decimals in the field for shares, and no security; other
  // orders carry whole shares. The order keeps the two in different members.
  const bool repays = flag == flags::repayCash || flag == flags::repayFees;
  const Security* security = repays ? nullptr : askedSecurity(call);
  if (!repays && !security) return kUnknownSecurity;
  if (repays && request.number(field::currency).value_or(0) != int(Currency::yuan))
    return Refusal{Refusal::means, "信用账户没有该币种的负债"};
  std::optional<TradeOrder> order = draftOf(call, security, flag, field::price);
  // An empty draft is how a flag that can't be used, such as the -1 of the callers, is reported.
  if (!order) return Refusal{.text = "不支持的买卖标志"};
  (repays ? order->repayment : order->shares) = readDecimal(request.bytes(field::shares), repays ? 2 : 0).value_or(0);
  order->contract = request.number(field::number).value_or(0);
  order->agreement = request.text(field::agreement);

  // Collateral has one more condition, on the ordinary account, tested before the general checks.
  if (flag == flags::collateral)
    if (Objection objection = checkOrdinaryAccount(call)) return *objection;
  if (Objection objection = checkOrder(call.world(), *order)) return *objection;
  if (Objection objection = checkHolder(call, *order)) return *objection;
  return numberOf(call.broker.enter(std::move(*order)));
}

}  // namespace

Result enterOrder(const Call& call) {
  // Some clients apply for new shares without a flag.
  const int flag = call.request.has(field::flag) ? call.request.number(field::flag).value_or(-1) : flags::apply;
  return flag == flags::extend ? extendContract(call) : enterWithFlag(call, flag);
}

Result enterOrCancelStarOrder(const Call& call) {
  // One function serves both: the number of an order is there only when it is to be cancelled.
  return call.request.has(field::number) ? cancelOrder(call) : enterOrder(call);
}

Result enterOrCancelConnectOrder(const Call& call) {
  return call.request.bytes(field::data) == "CANCEL" ? cancelOrder(call) : enterOrder(call);
}

Result redeemBonds(const Call& call) {
  const auto flag = call.request.number(field::flag);
  // Buy and convert both mean conversion here, sell and put back both mean putting back; any other
  // flag goes on as -1.
  if (flag == flags::buy || flag == flags::convert) return enterWithFlag(call, flags::convert);
  return enterWithFlag(call, flag == flags::sell || flag == flags::putBack ? flags::putBack : -1);
}

Result cancelOrder(const Call& call) {
  TradeOrder* order = call.broker.order(call.request.number(field::number).value_or(0));
  // Another account's order gets the same answer as one that doesn't exist, so order numbers tell
  // nothing about other customers.
  if (!order || order->account != &call.account) return Refusal{.text = "该委托不存在"};
  if (Objection objection = checkCancel(call.world(), *order)) return *objection;
  call.broker.withdraw(*order, OrderEnd::cancelled);
  // `order` is read again after `withdraw`, which therefore has to leave the order in the books.
  return numberOf(*order);
}

}  // namespace market::broker
