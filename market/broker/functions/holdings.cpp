// Positions and money at the present prices, and the facts of Hong Kong connect.
#include "market/broker/books/credit.h"
#include "market/broker/functions/common_fields.h"
#include "market/broker/functions/handlers.h"

namespace market::broker {
namespace {

// Answers what an account holds and what it is worth, and gives the rate, quota and notices of
// Hong Kong connect. The position lists differ only in the account and the predicate they give to
// positionsOf, which gathers the matching positions and has this function make their rows. Money
// rows come from fundsRow, which goes through the same positions to add their worth to a purse.
// Worth is worked out anew for each call through valueOf, while cost is stored and can be
// overwritten by changeCost. The connect facts share connectRow, which puts date and market name
// in front.
Row positionRow(World& world, const Account& account, const Position& position) {
  const Security& security = *position.security;
  // The cost is the total for the whole position, not a price per share. A value of 1,200.00
  // against a cost of 1,000.00 gives a profit of 200.00, and a value below cost gives a negative
  // one.
  const Money value = valueOf(world, position), profit = value - position.cost;
  // Value and profit are each written under two fields, so that the same row serves both the
  // ordinary and the connect list. Today's profit is measured from dayBase instead of cost, so
  // changeCost does not move it.
  return joined(securityRow(account, security, position.category),
                {{field::held, digits(position.shares)},
                 {field::sellable, digits(position.sellable())},
                 {field::cost, averageText(security, position.cost, position.shares)},
                 {field::last, priceText(security, lastPrice(world, security))},
                 {field::value, moneyText(value)},
                 {field::connectValue, moneyText(value)},
                 {field::profit, moneyText(profit)},
                 {field::connectProfit, moneyText(profit)},
                 {field::profitPercent, percentText(profit, position.cost)},
                 {field::profitToday, moneyText(value - position.dayBase)},
                 {field::currency, digits(currencyOf(security))},
                 {field::account, account.number},
                 {field::seat, kSeat}});
}

// Positions without shares are dropped before the predicate is asked, so a predicate need not test
// for them.
template <class Fits>
Result positionsOf(World& world, const Account& account, Fits fits) {
  // These pointers lead into account.positions, so the rows have to be made before that container
  // changes.
  std::vector<const Position*> found;
  for (const Position& position : account.positions)
    if (position.shares > 0 && fits(position)) found.push_back(&position);
  return listOf(std::move(found),
                [&world, &account](const Position* position) { return positionRow(world, account, *position); });
}

Row fundsRow(World& world, const Account& account, Currency currency) {
  const Purse& purse = account.purses[currency];
  // Only positions in the purse's own currency are added, as sums across currencies would mean
  // nothing. Without such positions both stay 0 and the assets are just cash and lent money.
  Money value = 0, cost = 0;
  for (const Position& position : account.positions) {
    if (currencyOf(*position.security) != currency) continue;
    value += valueOf(world, position);
    cost += position.cost;
  }
  // Cash of 100.00, 50.00 lent and positions worth 200.00 make assets of 350.00. Frozen money is
  // reported in its own field and is not added here.
  const std::string assets = moneyText(purse.cash + purse.lent + value);
  // What short sales have brought in can't be spent, but is part of the assets.
  const Money proceeds = currency == Currency::yuan ? account.lockedProceeds() : 0, frozen = purse.frozen + proceeds;
  return {{field::currency, digits(currency)},
          {field::balance, moneyText(purse.cash)},
          {field::available, moneyText(account.available(currency))},
          {field::withdrawable, moneyText(withdrawable(world, account, currency))},
          {field::frozen, moneyText(frozen)},
          {field::proceedsLeft, moneyText(proceeds)},
          {field::inTransit, moneyText(purse.lent)},
          {field::value, moneyText(value)},
          {field::profit, moneyText(value - cost)},
          {field::assets, assets},
          {field::connectAssets, assets}};
}

// The date is a parameter because a notice carries the day it was published, while rates and
// quotas carry today's. Without a requested market the name is that of Shanghai connect.
Result connectRow(const Call& call, int date, const Row& row) {
  return oneRow(
      joined({{field::date, digits(date)},
              {field::marketName, std::string(nameOf(askedConnect(call).value_or(Category::shanghaiConnect)))}},
             row));
}

}  // namespace

Result listPositions(const Call& call) {
  return positionsOf(call.world(), call.account, [](const Position&) { return true; });
}

Result listConnectPositions(const Call& call) {
  // If no market was requested, value_or gives the position's own category, which equals itself,
  // so positions of every connect market pass.
  return positionsOf(call.world(), call.account, [asked = askedConnect(call)](const Position& position) {
    return isConnect(position.category) && asked.value_or(position.category) == position.category;
  });
}

Result listTransferable(const Call& call) {
  // Only a credit account has a link to an ordinary one, and the line below the next follows that
  // link.
  if (!call.account.credit) return {};
  // With 1 the list shows what can leave the credit account, otherwise what the ordinary account
  // could bring in. A missing number is unequal to 1 and so shows the ordinary account.
  const bool out = call.request.number(field::priceType) == 1;
  return positionsOf(call.world(), out ? call.account : *call.account.credit->ordinary,
                     [](const Position& position) { return collateralPercent(*position.security) > 0; });
}

Result changeCost(const Call& call) {
  const Security* security = askedSecurity(call);
  if (!security) return kUnknownSecurity;
  // The reference leads to the account's own position, so the assignment below changes the account
  // itself.
  Position& position = call.account.position(*security, categoryOf(*security, askedCategory(call)));
  // Without shares the product below would be 0 whatever price was given.
  if (position.shares == 0) return Refusal{Refusal::security, "没有该证券的持仓"};
  // The text is read as thousandths, so the limit is a cost price of 1,000,000.000 per share.
  const auto thousandths = readDecimal(call.request.bytes(field::cost), 3);
  if (!thousandths || *thousandths > 1'000'000'000) return Refusal{Refusal::price, "成本价无效"};
  // Turns a price per share into a total in hundredths. For 1,000 shares at 12.345 that is 12,345
  // * 100,000 / 1000 = 1,234,500, or 12,345.00. For connect positions kConnectRate replaces the
  // 100, which also converts the price into yuan.
  position.cost = scaled(*thousandths, position.shares * (isConnect(position.category) ? kConnectRate : 100), 1000);
  return said("成本价已修改");
}

Result listFunds(const Call& call) {
  // A missing currency becomes -1 and lists all that the account uses. A number that matches none
  // of them gives an empty list.
  const int asked = call.request.number(field::currency).value_or(-1);
  std::vector<Row> rows;
  for (const Currency currency : kCurrencies)
    if (call.account.uses(currency) && (asked < 0 || asked == int(currency)))
      rows.push_back(fundsRow(call.world(), call.account, currency));
  return rows;
}

Result listConnectFunds(const Call& call) { return oneRow(fundsRow(call.world(), call.account, Currency::yuan)); }

Result connectRates(const Call& call) {
  // kConnectRate is in hundredths, so the factor of 1000 brings it to five decimals: a rate of 92
  // would become 92,000 and read 0.92000.
  const std::string rate = decimalText(kConnectRate * 1000, 5);
  return connectRow(call, call.world().date(), {{field::buyRate, rate}, {field::sellRate, rate}});
}

// What the broker's own customers bought and sold is all that it knows of the day's use.
Result connectQuotas(const Call& call) {
  constexpr Money daily = yuan(42'000'000'000);
  // The same default as in connectRow, so that the quota belongs to the market named in the row.
  const Category connect = askedConnect(call).value_or(Category::shanghaiConnect);
  // Today's purchases lower this and sales raise it: purchases of 3,000,000 and sales of 1,000,000
  // leave 41,998,000,000. If more was sold than bought, it ends above the daily quota.
  Money left = daily;
  for (const Customer& customer : call.broker.customers())
    for (const Account& account : customer.accounts)
      for (const TradeOrder* order : account.orders)
        if (order->category == connect && order->entered.date == call.world().date())
          left += order->side() == Side::buy ? -order->amount : order->amount;
  return connectRow(
      call, call.world().date(),
      {{field::dailyQuota, moneyText(daily)}, {field::quotaLeft, moneyText(left)}, {field::state, "额度可用"}});
}

Result connectNotices(const Call& call) {
  // The one notice is dated on the first of the past days, so that list must not be empty. If the
  // requested days leave that date out, the answer is an empty list and not a refusal.
  const int published = call.world().pastDays().front();
  if (!isInAskedDays(call, published)) return std::vector<Row>();
  return connectRow(
      call, published,
      {{field::title, "交易安排"}, {field::message, "交易时间为9:30至12:00、13:00至16:00,以人民币交收。"}});
}

}  // namespace market::broker
