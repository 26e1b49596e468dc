// What a ticket asks before an order: the rules of a security, its price, and how much of it the account can trade.
#include "market/broker/books/credit.h"
#include "market/broker/books/order_checks.h"
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"
#include "market/world/contract_size.h"
#include "market/world/new_issues.h"

namespace market::broker {
namespace {

// Tells an order ticket what it needs before an order is sent: prices, ticks, lot sizes, price
// types, and how much the account can trade. Quotes and board rules are read straight from the
// security. The other answers go through aboutIntendedOrder, which drafts the order the ticket is
// preparing, fills in a missing price and works out means and quantity from that draft. Each
// handler then adds its own fields through a callback.
Price bestPrice(World& world, const Security& security, Side side) {
  // A new issue is answered before world.book, whose result is followed without a test. The 0
  // means no price, which intendedOrder replaces by the last price.
  return issueOf(security) ? 0 : world.book(security)->best(side);
}

// The tick can depend on the price, so it is taken at the last one. Buying and selling ticks both
// come from here.
std::string tickText(World& world, const Security& security) {
  return priceText(security, tickAt(security, lastPrice(world, security)));
}

std::string_view boardOf(const Security& security) {
  switch (security.kind) {
    case Kind::chiNext: return "创业板";
    case Kind::star: return "科创板";
    case Kind::beijing: return "北交所";
    case Kind::equitiesExchange: return "基础层";
    // All other kinds end up here, bonds and Hong Kong shares included.
    default: return "主板";
  }
}

Row blockLimits(const Security& security) {
  const PriceRange limits = dayLimits(security);
  // For other boards the row is empty, and joining it adds no fields.
  if (security.kind != Kind::beijing && security.kind != Kind::equitiesExchange) return {};
  return {{field::blockHighest, priceText(security, limits.highest)},
          {field::blockLowest, priceText(security, limits.lowest)}};
}

// For the confirmation of a purchase, then of a sale.
Row registrationTips(const Security& security) {
  if (security.kind != Kind::star && security.kind != Kind::chiNext) return {};
  // In both tips {T} parts the sentence for a purchase from that for a sale, so their order
  // matters.
  return {{field::isRegistered, "1"},
          {field::cageTips,
           "连续竞价阶段,买入价格高于基准价格的102%的委托无效。{T}连续竞价阶段,卖出价格低于基准价格的98%的委托无效。"},
          {field::marketOrderTips, "市价委托的成交价格可能高于您的预期。{T}市价委托的成交价格可能低于您的预期。"}};
}

// Codes and names are built in one loop, so the third name belongs to the third code. Each item is
// followed by a comma, the last one too.
Row priceTypeFields(const Security& security) {
  std::string codes, names;
  for (const PriceType type : priceTypesOf(security)) {
    codes += digits(type) + ",";
    names += std::string(nameOf(type)) + ",";
  }
  return {{field::priceType, codes}, {field::priceTypeNames, names}};
}

Row rulesRow(const Call& call, const Security& security) {
  constexpr int noBond = -1, plainBond = 0, repurchase = 3;
  const LotRule lots = lotsOf(security);
  // Repurchases are tested first, so they get 3 whatever isBond says of them.
  const int bondKind = security.kind == Kind::repurchase ? repurchase : isBond(security.kind) ? plainBond : noBond;
  Row row = joined(securityRow(call.account, security, categoryOf(security, askedCategory(call))),
                   {{field::boardName, std::string(boardOf(security))},
                    {field::tradeKinds, security.kind == Kind::equitiesExchange ? "集合竞价" : ""},
                    {field::bondKind, digits(bondKind)},
                    {field::decimals, digits(security.decimals)},
                    {field::least, digits(lots.least)},
                    {field::most, digits(lots.most)},
                    {field::buyStep, digits(lots.step)},
                    {field::sellStep, digits(lots.step)},
                    {field::buyTick, tickText(call.world(), security)},
                    {field::sellTick, tickText(call.world(), security)},
                    {field::unit, std::string(unitOf(security))}});
  // This relies on the order of the values in Kind: those up to beijing get a price cage. A kind
  // inserted before beijing would get one as well, with the ratio of 2.
  if (security.kind <= Kind::beijing)
    row.emplace_back(field::cage, security.kind == Kind::beijing ? "range=10,ratio=5" : "range=10,ratio=2");
  for (const Row& more : {priceTypeFields(security), registrationTips(security), blockLimits(security)})
    row = joined(std::move(row), more);
  return row;
}

// Asking how much money can be lent, tickets name a purchase: only the feature id tells which side they serve.
int intendedFlag(const Call& call, const Security& security) {
  // For a repurchase the feature id outweighs the flag: a request that names a purchase but has an
  // id ending in "Sell" counts as lending. Without a flag a repurchase is also taken as lending,
  // and other securities as a purchase.
  const bool lends = security.kind == Kind::repurchase &&
                     (!call.request.has(field::flag) || call.request.bytes(field::feature).ends_with("Sell"));
  return lends ? flags::sell : call.request.number(field::flag).value_or(flags::buy);
}

// The order that the ticket is preparing. Without a price it takes the other side's best price.
std::optional<TradeOrder> intendedOrder(const Call& call, const Security& security, Field priceField) {
  const int flag = intendedFlag(call, security);
  std::optional<TradeOrder> order = draftOf(call, &security, flag, priceField);
  // With a best bid of 10.00 and a best ask of 10.02, a purchase gets 10.02 and a sale 10.00. If
  // that side of the book is empty, the last price is used, so that the quantity is not worked out
  // from a price of 0.
  if (order && order->limit == 0) {
    const Price best = bestPrice(call.world(), security, opposite(order->side()));
    order->limit = best ? best : lastPrice(call.world(), security);
  }
  return order;
}

Money meansOf(World& world, const TradeOrder& order) {
  const bool borrows = order.business == Business::marginBuy || order.business == Business::shortSale;
  // Orders on credit are limited by free margin, not by cash. A margin below zero shows as 0,
  // since nothing more can be borrowed.
  if (borrows && order.account->credit) return std::max<Money>(creditFigures(world, *order.account).freeMargin, 0);
  return order.account->available(currencyOf(*order.security));
}

// Both refusals come before MakeRow is called, so the callback gets a complete order with a
// security and a price filled in.
template <class MakeRow>
Result aboutIntendedOrder(const Call& call, Field priceField, MakeRow makeRow) {
  const Security* security = askedSecurity(call);
  if (!security) return kUnknownSecurity;
  const std::optional<TradeOrder> order = intendedOrder(call, *security, priceField);
  if (!order) return Refusal{.text = "不支持的买卖标志"};
  const std::string unit(unitOf(*security));
  Row row = joined(securityRow(call.account, *security, order->category),
                   {{field::available, moneyText(meansOf(call.world(), *order))},
                    {field::price, priceText(*security, order->limit)},
                    {field::unit, unit},
                    {field::sellable, digits(mostShares(call.world(), *order)) + unit},
                    {field::lot, digits(lotsOf(*security).least)},
                    {field::riskFlag, "0"}});
  // The callback's fields are joined last, after the shared ones and the block limits.
  return oneRow(joined(joined(std::move(row), blockLimits(*security)), makeRow(*order)));
}

}  // namespace

// Needs no flag and drafts no order. For a new issue both best prices are 0, while the previous
// close and last price are still given.
Result shortQuote(const Call& call) {
  const Security* security = askedSecurity(call);
  if (!security) return kUnknownSecurity;
  World& world = call.world();
  return oneRow(joined(securityRow(call.account, *security, categoryOf(*security)),
                       {{field::buyTick, tickText(world, *security)},
                        {field::bestBid, priceText(*security, bestPrice(world, *security, Side::buy))},
                        {field::bestAsk, priceText(*security, bestPrice(world, *security, Side::sell))},
                        {field::previousClose, priceText(*security, security->previousClose)},
                        {field::last, priceText(*security, lastPrice(world, *security))}}));
}

Result boardRules(const Call& call) {
  std::vector<Row> rows;
  for (const Security* security : tradableUnder(call.world(), call.request.bytes(field::code)))
    rows.push_back(rulesRow(call, *security));
  if (rows.empty()) return kUnknownSecurity;
  return rows;
}

Result securityInformation(const Call& call) {
  return aboutIntendedOrder(call, field::price, [&](const TradeOrder& order) {
    // The venue is looked at before the business, so a block order gets only its tip.
    if (order.venue == Venue::block) return Row{{field::blockTip, "约定序号、价格和数量与对方一致时成交。"}};
    if (order.business != Business::lend) return Row();
    return Row{{field::daysOfUse, digits(daysOfRepurchase(*order.security, call.world().date()))}};
  });
}

Result connectInformation(const Call& call) {
  // The order is ignored, as these facts are the same for all. In the text each part before an @
  // gives a lowest price, a highest price and the tick between them: at 15.00 the part 10,20,0.02
  // applies. The text is fixed and does not follow tickAt.
  return aboutIntendedOrder(call, field::price, [](const TradeOrder&) {
    return Row{
        {field::data,
         "0.01,0.25,0.001@0.25,0.5,0.005@0.5,10,0.01@10,20,0.02@20,100,0.05@100,200,0.1@200,500,0.2@500,9995,0.5@"},
        {field::exchangeRate, decimalText(kConnectRate * 1000, 5)},
        {field::tradingDayText, "今日为港股通交易日"}};
  });
}

Result mostShares(const Call& call) {
  const auto flag = call.request.number(field::flag);
  // Repayments leave here before a security is looked up. A missing flag equals neither value and
  // goes on as an ordinary order.
  if (flag == flags::repayCash || flag == flags::repayFees) return repaymentFigures(call);
  // The price is read from field::last here, while the other tickets send it in field::price.
  return aboutIntendedOrder(call, field::last, [&](const TradeOrder& order) {
    const bool applies = order.business == Business::apply;
    // For an application this is what the account may apply for. For other orders it is the most
    // that one order may hold, and the account's own limit is in the sellable field.
    return Row{{field::most, digits(applies ? mostShares(call.world(), order) : lotsOf(*order.security).most)}};
  });
}

}  // namespace market::broker
