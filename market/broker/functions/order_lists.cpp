// Lists of orders and fills, the earliest first: which board each shows, and which days.
#include <functional>

#include "market/broker/books/order_checks.h"
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"

namespace market::broker {
namespace {

using OrderFilter = std::function<bool(const TradeOrder&)>;

// Both open and today mean orders entered today. What sets open apart is the test for
// isCancellable in listOrders, not the date.
enum class Days { open, today, past, pastAndToday };

// Finds the part anywhere in the feature id, not just at its end. An empty id contains none of the
// parts used here.
bool featureHas(const Call& call, std::string_view part) {
  return call.request.bytes(field::feature).find(part) != std::string_view::npos;
}

// The requested days limit only earlier dates. Today is settled first, so an order of today passes
// for open, today and pastAndToday whatever days were requested, and never for past.
bool isOnDays(const Call& call, Days days, int date) {
  if (date == call.world().date()) return days != Days::past;
  return (days == Days::past || days == Days::pastAndToday) && isInAskedDays(call, date);
}

// This means all that is not connect, so orders on Beijing and NEEQ pass as well.
bool isMainland(const TradeOrder& order) { return !isConnect(order.category); }

OrderFilter ofAskedConnect(const Call& call) {
  // The requested market is read once and kept by value, so the filter does not depend on the call
  // afterwards. Without a requested market each order is compared with its own category, and all
  // connect orders pass.
  return [asked = askedConnect(call)](const TradeOrder& order) {
    return isConnect(order.category) && asked.value_or(order.category) == order.category;
  };
}

// Beijing and NEEQ share their functions and the category in the request: only the feature id tells them apart.
OrderFilter ofAskedSmallBoard(const Call& call) {
  // "_bjs" wins if several marks are present. With it only Beijing passes, with "XSB" or "GZ" only
  // NEEQ, and with none of them both flags are false and both boards pass.
  const bool beijing = featureHas(call, "_bjs"), neeq = !beijing && (featureHas(call, "XSB") || featureHas(call, "GZ"));
  return [=](const TradeOrder& order) {
    return (order.category == Category::beijing && !neeq) || (order.category == Category::neeq && !beijing);
  };
}

// The venue has to be tested first, because some orders have no security and the kind is read
// through that pointer.
OrderFilter atCloseOn(Kind kind) {
  return [=](const TradeOrder& order) { return order.venue == Venue::atClose && order.security->kind == kind; };
}

// In lists the flag of a put-back stands for a purchase.
int listedFlag(const TradeOrder& order) { return order.business == Business::putBack ? flags::sell : order.flag; }

// The part that order rows and fill rows have in common. An order without a security starts from
// an empty row, so its columns for the security are missing.
Row aboutOrder(const TradeOrder& order) {
  return joined(order.security ? securityRow(*order.account, *order.security, order.category) : Row(),
                {{field::business, std::string(businessName(order))},
                 {field::number, digits(order.number)},
                 {field::flag, digits(listedFlag(order))},
                 {field::isCancel, "0"}});
}

std::string_view orderKindOf(const TradeOrder& order) {
  // This comes before the first use of order.security below, which counter orders may lack.
  if (order.venue == Venue::counter) return {};
  // An odd lot is named before the market is looked at, so its price type never shows.
  if (order.isOddLot) return "限价盘";
  if (order.security->kind != Kind::hongKong) return nameOf(order.priceType);
  return order.isAuctionLimit ? "竞价限价盘" : "增强限价盘";
}

Row orderRow(const TradeOrder* listed) {
  const TradeOrder& order = *listed;
  Row row = joined(aboutOrder(order), {{field::date, digits(order.entered.date)},
                                       {field::time, timeText(order.entered.second)},
                                       {field::state, std::string(stateName(order))},
                                       {field::remark, order.reason}});
  // Such an order repays money and has no shares. The columns for shares therefore carry amounts:
  // what was to be repaid, and what has been.
  if (!order.security)
    return joined(std::move(row),
                  {{field::shares, moneyText(order.repayment)}, {field::filled, moneyText(order.amount)}});
  // The average fill price in thousandths. The value counts in the last decimal of the price, so
  // two decimals need a factor of 10: 300 shares at 10.00 and 100 at 10.02 give 400,200 * 10 / 400
  // = 10,005, shown as 10.005. Dividing by at least 1 keeps an order without fills from dividing
  // by zero.
  const std::int64_t thousandths =
      scaled(order.value, order.security->decimals == 2 ? 10 : 1, std::max<std::int64_t>(order.filled, 1));
  return joined(std::move(row), {{field::price, priceText(*order.security, order.price)},
                                 {field::shares, digits(order.shares)},
                                 {field::filled, digits(order.filled)},
                                 {field::fillPrice, decimalText(thousandths, 3)},
                                 {field::orderKind, std::string(orderKindOf(order))},
                                 {field::isOddLot, digits(order.isOddLot)}});
}

Result listOrders(const Call& call, Days days, const OrderFilter& fits) {
  const std::string_view code = call.request.bytes(field::code);
  std::vector<const TradeOrder*> found;
  for (const TradeOrder* order : call.account.orders) {
    // An empty code asks for all orders. With a code given, orders without a security cannot
    // match.
    const bool hasCode = code.empty() || (order->security && order->security->code == code);
    // The filter comes last, so it sees only orders that passed on code, day and, for open lists,
    // isCancellable.
    if (hasCode && isOnDays(call, days, order->entered.date) && (days != Days::open || isCancellable(*order)) &&
        fits(*order))
      found.push_back(order);
  }
  return listOf(std::move(found), orderRow);
}

// The fill number is the place in account.entries counted from 1, so the entry at index 0 is fill
// 1. Removing or reordering entries would give old fills new numbers.
Row entryRow(const Account& account, std::size_t index) {
  const Entry& entry = account.entries[index];
  // An entry that came from no order has only its title to show as its business.
  Row row = joined(entry.order ? aboutOrder(*entry.order) : Row{{field::business, std::string(entry.title)}},
                   {{field::date, digits(entry.when.date)},
                    {field::time, timeText(entry.when.second)},
                    {field::fillNumber, digits(index + 1)},
                    {field::change, moneyText(entry.change)},
                    {field::balance, moneyText(entry.balance)},
                    {field::currency, digits(entry.currency)}});
  // Price, shares and fees make sense only for an entry that traded a security, so others end
  // here.
  if (!entry.order || !entry.order->security) return row;
  return joined(std::move(row), {{field::fillPrice, priceText(*entry.order->security, entry.price)},
                                 {field::filled, digits(entry.shares)},
                                 {field::amount, moneyText(entry.amount)},
                                 {field::fees, moneyText(entry.fees)}});
}

template <class Fits>
Result listEntries(const Call& call, Fits fits) {
  // Indexes are kept instead of pointers because entryRow makes the fill number from them.
  std::vector<std::size_t> found;
  for (std::size_t i = 0; i < call.account.entries.size(); ++i)
    if (fits(call.account.entries[i])) found.push_back(i);
  return listOf(std::move(found), [&account = call.account](std::size_t index) { return entryRow(account, index); });
}

Result listFills(const Call& call, Days days, const OrderFilter& fits) {
  return listEntries(call, [&](const Entry& entry) {
    // The day is that of the entry, not the day its order was entered. The filter runs last and
    // can rely on an order that is not from the counter.
    return entry.order && entry.order->venue != Venue::counter && isOnDays(call, days, entry.when.date) &&
           fits(*entry.order);
  });
}

// A number that is no currency asks for all.
bool isInStatement(const Call& call, const Entry& entry) {
  const int currency = call.request.number(field::currency).value_or(-1);
  // The range is settled before the number is cast to Currency below, so the cast is only reached
  // for a number within kCurrencies.
  const bool all = currency < 0 || currency >= std::ssize(kCurrencies);
  return (all || Currency(currency) == entry.currency) && isInAskedDays(call, entry.when.date);
}

// One function gives both the list of today and that of what can be cancelled.
Result ordersAtClose(const Call& call, Kind kind) {
  return listOrders(call, featureHas(call, "wtcd") || featureHas(call, "cdcx") ? Days::open : Days::today,
                    atCloseOn(kind));
}

}  // namespace

Result openOrders(const Call& call) { return listOrders(call, Days::open, isMainland); }

Result todaysOrders(const Call& call) {
  // With "1" in this field the list shows applications for new issues on whatever market,
  // otherwise all mainland orders, applications among them.
  const bool applications = call.request.bytes(field::data) == "1";
  return listOrders(call, Days::today, [=](const TradeOrder& order) {
    return applications ? order.business == Business::apply : isMainland(order);
  });
}

Result pastOrders(const Call& call) { return listOrders(call, Days::past, isMainland); }
Result openConnectOrders(const Call& call) { return listOrders(call, Days::open, ofAskedConnect(call)); }
Result todaysConnectOrders(const Call& call) { return listOrders(call, Days::today, ofAskedConnect(call)); }
Result pastConnectOrders(const Call& call) { return listOrders(call, Days::past, ofAskedConnect(call)); }
Result openSmallBoardOrders(const Call& call) { return listOrders(call, Days::open, ofAskedSmallBoard(call)); }

// Today's are listed whatever the dates: the client takes them from its own clock, which need not be the market's.
Result smallBoardOrders(const Call& call) {
  // With "LSWTCX" in the id today's orders are left out. Otherwise they are added to those of the
  // requested days.
  return listOrders(call, featureHas(call, "LSWTCX") ? Days::past : Days::pastAndToday, ofAskedSmallBoard(call));
}

Result starOrdersAtClose(const Call& call) { return ordersAtClose(call, Kind::star); }
Result chiNextOrdersAtClose(const Call& call) { return ordersAtClose(call, Kind::chiNext); }

Result collateralTransfers(const Call& call) {
  // Transfers are known by their flag, so no test of market or business is needed.
  return listOrders(call, Days::pastAndToday, [](const TradeOrder& order) { return order.flag == flags::collateral; });
}

Result todaysFills(const Call& call) { return listFills(call, Days::today, isMainland); }
Result pastFills(const Call& call) { return listFills(call, Days::past, isMainland); }
Result todaysConnectFills(const Call& call) { return listFills(call, Days::today, ofAskedConnect(call)); }
Result pastConnectFills(const Call& call) { return listFills(call, Days::past, ofAskedConnect(call)); }
Result smallBoardFills(const Call& call) { return listFills(call, Days::pastAndToday, ofAskedSmallBoard(call)); }
Result starFillsAtClose(const Call& call) { return listFills(call, Days::today, atCloseOn(Kind::star)); }
Result chiNextFillsAtClose(const Call& call) { return listFills(call, Days::today, atCloseOn(Kind::chiNext)); }

Result cashStatement(const Call& call) {
  // Unlike the order lists, statements apply the requested days to today as well. Entries that
  // left the balance as it was are skipped.
  return listEntries(call, [&](const Entry& entry) { return entry.change != 0 && isInStatement(call, entry); });
}

Result tradeStatement(const Call& call) {
  // Shares decide here, so an entry that moved shares but no money is still listed.
  return listEntries(call, [&](const Entry& entry) { return entry.shares > 0 && isInStatement(call, entry); });
}

}  // namespace market::broker
