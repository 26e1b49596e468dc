/*
 * Turns the fields of a request into the broker's own types, and the broker's values into the text
 * cells of an answer. The readers report what they can't find as an empty optional, a null pointer
 * or a refusal, and leave the answer to their caller. The largest of them, draftOf, looks up a
 * flag in a table, settles category, business and venue, and only then lets readPricing add price
 * type, price and limit. That order counts, because each step reads what the earlier ones have
 * set. The writers at the end build cells and rows that handlers join into their results.
 */
#include "market/broker/functions/common_fields.h"

#include <algorithm>
#include <cstdio>

#include "market/broker/books/order_checks.h"
#include "market/world/new_issues.h"

namespace market::broker {
namespace {

// A row without a venue trades on the book.
struct FlagMeaning {
  int flag;
  Business business;
  Venue venue = Venue::book;
};
// Several flags share one business, so the draft also keeps the flag itself. A flag without a row
// here, such as flags::extend, gets no draft.
constexpr FlagMeaning flagMeanings[] = {{flags::buy, Business::buy},
                                        {flags::sell, Business::sell},
                                        {flags::collateralBuy, Business::buy},
                                        {flags::collateralSell, Business::sell},
                                        {flags::marketBuy, Business::buy},
                                        {flags::marketSell, Business::sell},
                                        {flags::auctionBuy, Business::buy},
                                        {flags::auctionSell, Business::sell},
                                        {flags::marginBuy, Business::marginBuy},
                                        {flags::shortSale, Business::shortSale},
                                        {flags::buyToReturn, Business::buyToReturn},
                                        {flags::sellToRepay, Business::sellToRepay},
                                        {flags::blockBuy, Business::buy, Venue::block},
                                        {flags::blockSell, Business::sell, Venue::block},
                                        {flags::lateBlockBuy, Business::buy, Venue::block},
                                        {flags::lateBlockSell, Business::sell, Venue::block},
                                        {flags::atCloseBuy, Business::buy, Venue::atClose},
                                        {flags::atCloseSell, Business::sell, Venue::atClose},
                                        {flags::apply, Business::apply, Venue::issuer},
                                        {flags::inquire, Business::apply, Venue::issuer},
                                        {flags::convert, Business::convert, Venue::counter},
                                        {flags::putBack, Business::putBack, Venue::counter},
                                        {flags::collateral, Business::collateralIn, Venue::counter},
                                        {flags::returnShares, Business::returnShares, Venue::counter},
                                        {flags::repayCash, Business::repayCash, Venue::counter},
                                        {flags::repayFees, Business::repayFees, Venue::counter}};

// Needs a security, and the final venue, in the order.
void readPricing(const Call& call, TradeOrder& order, Field priceField) {
  const Security& security = *order.security;
  // Hong Kong's price types are all limit orders.
  const int asked = call.request.number(field::priceType).value_or(0);
  // Type 2 in Hong Kong survives only as isAuctionLimit; the order itself gets type 0 like the
  // others there.
  const int type = security.kind == Kind::hongKong ? 0 : asked;
  order.isAuctionLimit = security.kind == Kind::hongKong && asked == 2;
  // Negative types are raised to 0. Away from the book the asked type is ignored, and the order
  // keeps its default.
  if (order.venue == Venue::book) order.priceType = PriceType(std::max(type, 0));
  // Closing-price orders can be asked for by price type or by flag. These two lines make venue and
  // type agree in both cases.
  if (order.priceType == PriceType::atClose) order.venue = Venue::atClose;
  if (order.venue == Venue::atClose) order.priceType = PriceType::atClose;
  // Only on the STAR board a market order has a limit; elsewhere clients send a price that means nothing.
  if (!isMarketOrder(order.priceType) || security.kind == Kind::star)
    order.price = readPrice(security, call.request.bytes(priceField)).value_or(0);
  // Has to come last, since limitOf is given the order with its price, type and venue.
  order.limit = limitOf(call.world(), order);
}

}  // namespace

std::optional<Category> askedCategory(const Call& call) {
  // An empty optional compares as less than 0, so a missing number falls through to the
  // shareholder code just as a negative one does. The code is searched among the holders of the
  // asked account only.
  if (const auto number = call.request.number(field::category); number >= 0) return Category(*number);
  const auto holder = std::ranges::find(call.account.holders, call.request.bytes(field::holder), &Holder::code);
  return holder == call.account.holders.end() ? std::nullopt : std::optional(holder->category);
}

std::optional<Category> askedConnect(const Call& call) {
  constexpr int shanghai = 8, shenzhen = 12;
  const auto number = call.request.number(field::connect);
  if (number == shanghai) return Category::shanghaiConnect;
  return number == shenzhen ? std::optional(Category::shenzhenConnect) : std::nullopt;
}

const Security* askedSecurity(const Call& call) {
  const auto found = tradableUnder(call.world(), call.request.bytes(field::code));
  const auto market = call.request.number(field::market);
  // A given market decides alone; the category counts only without one. If no security fits, the
  // first with the code is returned, so a result other than null doesn't prove that the market
  // matched.
  for (const Security* security : found)
    if (market ? security->market == market : categoryOf(*security) == askedCategory(call)) return security;
  return found.empty() ? nullptr : found.front();
}

bool isInAskedDays(const Call& call, int date) {
  // Both bounds are inclusive.
  const int to = call.request.number(field::to).value_or(0);
  return date >= call.request.number(field::from).value_or(0) && (to == 0 || date <= to);
}

Objection checkOrdinaryAccount(const Call& call) {
  if (!call.account.credit) return Refusal{Refusal::rights, "该账户不是信用账户"};
  const Account& ordinary = *call.account.credit->ordinary;
  const Request& request = call.request;
  // The number may be that of the ordinary account or of its customer, and the account field goes
  // before the customer field.
  const std::string number =
      request.text(request.has(field::ordinaryAccount) ? field::ordinaryAccount : field::ordinaryCustomer);
  // Needs no second password, because a Call exists only for a customer whose own password was
  // right.
  if (number.empty() && ordinary.customer == &call.customer) return {};
  const bool named = number == ordinary.number || number == ordinary.customer->number;
  if (named && request.text(field::ordinaryPassword) == ordinary.customer->password) return {};
  return Refusal{.text = "普通资金账号或密码错误"};
}

// Without a security the draft has only account, business, venue and flag; category and price keep
// their defaults.
std::optional<TradeOrder> draftOf(const Call& call, const Security* security, int flag, Field priceField) {
  const auto meaning = std::ranges::find(flagMeanings, flag, &FlagMeaning::flag);
  if (meaning == std::end(flagMeanings)) return std::nullopt;
  TradeOrder order{.account = &call.account,
                   .security = security,
                   .business = meaning->business,
                   .venue = meaning->venue,
                   .flag = flag};
  if (!security) return order;
  order.category = categoryOf(*security, askedCategory(call));
  order.isOddLot = isConnect(order.category) && call.request.number(field::orderKind) == 1;
  // One flag serves both directions of collateral: the table says in, and price type 1 turns it to
  // out.
  if (order.business == Business::collateralIn && call.request.number(field::priceType) == 1)
    order.business = Business::collateralOut;
  if (order.business == Business::sell && security->kind == Kind::repurchase) order.business = Business::lend;
  // Buying a security that is being issued becomes an application to the issuer, whichever venue
  // the flag named. It must happen before the pricing below, which depends on the venue.
  if (order.business == Business::buy && issueOf(*security)) {
    order.business = Business::apply;
    order.venue = Venue::issuer;
  }
  // Orders at the counter have no price, except for putting back.
  if (order.venue != Venue::counter || order.business == Business::putBack) readPricing(call, order, priceField);
  return order;
}

// 34215 seconds give 9 hours, 570 % 60 = 30 minutes and 15 seconds: "09:30:15". The hour starts
// again at 0 after 24.
std::string timeText(int second) {
  char text[16];
  std::snprintf(text, sizeof text, "%02d:%02d:%02d", second / 3600 % 24, second / 60 % 60, second % 60);
  return text;
}

// The part is scaled to hundredths of a percent: 1 of 8 gives 1250, shown as 12.50. A whole of
// zero or less gives 0 instead of a division by zero.
std::string percentText(Money part, Money whole) { return decimalText(whole > 0 ? scaled(part, 10'000, whole) : 0, 2); }

// An amount of 123450 for 100 shares gives 123450 * 1000 / (100 * 100) = 12345, shown as 12.345.
// For Hong Kong kConnectRate replaces the 100, which converts the currency in the same division.
// No shares give 0.
std::string averageText(const Security& security, Money amount, std::int64_t shares) {
  const std::int64_t rate = security.kind == Kind::hongKong ? kConnectRate : 100;
  return decimalText(shares > 0 ? scaled(amount, 1000, shares * rate) : 0, 3);
}

// An account without a shareholder code for the category gets an empty cell, not a missing one.
Row securityRow(const Account& account, const Security& security, Category category) {
  const Holder* holder = account.holder(category);
  return {{field::code, security.code},
          {field::securityName, security.name},
          {field::market, digits(security.market)},
          {field::marketName, std::string(nameOf(category))},
          {field::category, digits(category)},
          {field::holder, holder ? holder->code : ""}};
}

// Appends without looking for duplicates: a field that is in both rows stands twice in the result.
Row joined(Row row, const Row& more) {
  row.insert(row.end(), more.begin(), more.end());
  return row;
}

Result said(std::string message) { return oneRow({{field::message, std::move(message)}}); }

}  // namespace market::broker
