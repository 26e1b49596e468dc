/*
 * Fills a broker with customers who seem to have traded for weeks. Each one gets accounts, holder
 * codes and bank links; then past trades are replayed through the same settlement as real fills,
 * so that cash, positions and contracts agree. The opening deposit is worked out last, from the
 * cash that should remain. The world has to offer at least 16 past days and the securities named
 * here.
 */
#include "market/broker/books/demo_accounts.h"

#include <algorithm>

#include "market/broker/books/credit.h"
#include "market/broker/books/settlement.h"
#include "market/world/trading_rules.h"

namespace market::broker {
namespace {

constexpr Money million = yuan(1'000'000);

struct PastTrade {
  // A view: its text must outlive the trade, as literals and the world's own codes do.
  std::string_view code;
  std::int64_t shares;
  Business business = Business::buy;
};

Customer& addCustomer(Broker& broker, std::string number, std::string name) {
  // A deque leaves its elements in place when it grows at the end, so accounts can point to their
  // customer.
  return broker.customers().emplace_back(Customer{.number = std::move(number),
                                                  .name = std::move(name),
                                                  .password = std::string(kDemoPassword),
                                                  .fundsPassword = std::string(kDemoPassword)});
}

std::string holderCode(Category category, const std::string& account, bool credit) {
  // `credit` changes the prefix for Shenzhen and Shanghai alone. In Shanghai, account 20001 gets
  // A100020001 as an ordinary account and E100020001 as a credit account.
  switch (category) {
    case Category::shenzhen: return (credit ? "06000" : "01000") + account;
    case Category::shanghai: return (credit ? "E1000" : "A1000") + account;
    case Category::shenzhenB: return "20000" + account;
    case Category::shanghaiB: return "C1000" + account;
    case Category::neeq: return "04000" + account;
    case Category::shanghaiConnect: return "A4000" + account;
    case Category::shenzhenConnect: return "04100" + account;
    case Category::beijing: return "09000" + account;
  }
  return account;
}

// With `ordinary` it is a credit account.
Account& addAccount(Customer& customer, const std::string& number, const std::vector<Category>& categories,
                    Account* ordinary = nullptr) {
  // Callers keep this reference, and a credit account stores the address of its ordinary one, so
  // accounts must not move when their customer gets another.
  Account& account = customer.accounts.emplace_back(Account{.number = number, .customer = &customer});
  for (const Category category : categories)
    account.holders.push_back({category, holderCode(category, number, ordinary != nullptr)});
  if (ordinary) account.credit = Credit{.line = million, .ordinary = ordinary};
  return account;
}

BankLink& addBank(Account& account, Currency currency = Currency::yuan) {
  // The number ends in the count of links so far plus one, which keeps the links of an account
  // apart. `yuan` merely turns whole units into hundredths, so the balance is 500,000 in whatever
  // the currency is.
  return account.banks.emplace_back(
      BankLink{.code = "0001",
               .name = "示范银行",
               .number = "622200" + account.number + "000" + std::to_string(account.banks.size() + 1),
               .password = std::string(kDemoPassword),
               .currency = currency,
               .balance = yuan(500'000)});
}

TradeOrder pastOrder(Account& account, const Security& security, Business business, Price price, std::int64_t shares,
                     Moment when) {
  TradeOrder order{.entered = when,
                   .account = &account,
                   .security = &security,
                   .category = categoryOf(security),
                   .business = business,
                   .price = price,
                   .limit = price,
                   .shares = shares};
  order.flag = business == Business::marginBuy ? 69 : business == Business::shortSale ? 70 : int(order.side());
  return order;
}

void replay(Broker& broker, Account& account, const PastTrade& trade, std::size_t daysAgo) {
  World& world = broker.world();
  // Takes the first match, so there must be one for each code in the lists below.
  const Security& security = *tradableUnder(world, trade.code).front();
  const auto bars = world.history(security).days(daysAgo);
  const Price price = bars.empty() ? security.previousClose : bars.back().close;
  // Index 0 is one day ago, so `daysAgo` starts at 1.
  const Moment when{world.pastDays()[daysAgo - 1], atTime(14, 56)};
  // `remember` returns the order that the broker keeps. The fill and the contract have to use that
  // one, because `contractOf` finds a contract by the address of its order.
  TradeOrder& order = broker.remember(pastOrder(account, security, trade.business, price, trade.shares, when));
  settleFill(broker.house(), order, price, trade.shares, when);
  // Whatever isn't a plain buy gets interest on a contract below, which `contractOf` makes if
  // there is none. The lists may therefore hold just buys, margin purchases and short sales.
  if (trade.business == Business::buy) return;
  chargeInterest(contractOf(broker.house(), order), order.amount, int(daysAgo));
}

// The account's last weeks: money came from the bank, the trades followed at their day's close, and `money` is left.
void addPast(Broker& broker, Account& account, const std::vector<PastTrade>& trades, Money money) {
  constexpr std::size_t days = 15;
  // Trades go back 15 days at most, which is index 14, so index 15 puts the deposit before them.
  const Moment deposited{broker.world().pastDays()[days], atTime(9, 5)};
  // Booked before the trades to stand at the front of the entries; its amount can be filled in
  // only after them.
  account.pay({.when = deposited, .title = "银行转入"});
  // Spreads the trades evenly and puts the last one a day ago: five of them fall 13, 10, 7, 4 and
  // 1 days back.
  for (std::size_t i = 0; i < trades.size(); ++i)
    replay(broker, account, trades[i], 1 + (trades.size() - 1 - i) * days / trades.size());

  Purse& purse = account.purses[Currency::yuan];
  // If the trades took the cash to -200,000 and 1,000,000 should remain, the deposit is 1,200,000.
  // Locked proceeds come on top of `money`. Only the yuan purse is evened out, so the trades must
  // be of securities paid in yuan.
  const Money deposit = money + account.lockedProceeds() - purse.cash;
  purse.cash += deposit;
  account.entries.front().change = deposit;
  // The deposit precedes the other entries, so each running balance rises by it. This holds for a
  // new account alone, whose first entry is the deposit.
  for (Entry& entry : account.entries) entry.balance += deposit;
  account.transfers.push_back({broker.newSerial(), deposited, 0, "银行转证券", deposit});
  for (Position& position : account.positions) position.beginDay();
}

const std::vector<Category> bothExchanges{Category::shenzhen, Category::shanghai};

void addOrdinaryCustomer(Broker& broker) {
  using enum Category;
  Account& account = addAccount(addCustomer(broker, "10001", "张示范"), "10001",
                                {shenzhen, shanghai, beijing, neeq, shanghaiConnect, shenzhenConnect, shanghaiB});
  BankLink& guarded = addBank(account);
  guarded.in = guarded.out = guarded.enquiry = BankLink::both;
  addBank(account);
  addBank(account, Currency::dollar);
  addPast(broker, account, {{"600036", 5000}, {"000001", 1000}, {"510300", 10'000}, {"300002", 2000}, {"123001", 100}},
          million);
  // Put in directly, without an entry or a transfer, since `addPast` deals with the yuan purse.
  account.purses[Currency::dollar].cash = yuan(10'000);
}

void addCreditCustomer(Broker& broker) {
  // Made first, because the credit account keeps its address. It belongs to another customer here,
  // whereas 30001 has both accounts under one number.
  Account& ordinary = addAccount(addCustomer(broker, "20002", "李示范"), "20002", bothExchanges);
  addBank(ordinary);
  addPast(broker, ordinary, {{"600036", 2000}, {"000002", 1000}}, yuan(100'000));

  Account& account = addAccount(addCustomer(broker, "20001", "李示范"), "20001", bothExchanges, &ordinary);
  BankLink& link = addBank(account);
  link.in = link.enquiry = BankLink::bank;
  link.out = BankLink::funds;
  addPast(broker, account,
          {{"601398", 3000},
           {"600036", 2000, Business::marginBuy},
           {"000002", 1000, Business::marginBuy},
           {"000001", 1000, Business::shortSale},
           {"000001", 300}},
          million);
}

void addCombinedCustomer(Broker& broker) {
  using enum Category;
  Customer& customer = addCustomer(broker, "30001", "王示范");
  Account& ordinary = addAccount(customer, "30011", {shenzhen, shanghai, shenzhenB, shanghaiConnect, shenzhenConnect});
  addBank(ordinary);
  addBank(ordinary, Currency::hongKongDollar);
  addPast(broker, ordinary, {{"600000", 2000}, {"000002", 1000}, {"00001", 450}}, yuan(500'000));
  ordinary.purses[Currency::hongKongDollar].cash = yuan(100'000);

  Account& credit = addAccount(customer, "30012", bothExchanges, &ordinary);
  addBank(credit);
  addPast(broker, credit, {{"601398", 2000}, {"600000", 1000, Business::marginBuy}}, yuan(500'000));
}

void addBusyCustomer(Broker& broker) {
  constexpr std::size_t positions = 45;
  Account& account = addAccount(addCustomer(broker, "40001", "赵示范"), "40001", bothExchanges);
  addBank(account);
  std::vector<PastTrade> trades;
  for (const Security& security : broker.world().securities()) {
    const bool taken = security.code.starts_with("6000") || security.code.starts_with("0000");
    // The size so far sets the shares: 100 for the first trade, 900 for the ninth and 100 again
    // for the tenth.
    if (taken && security.kind == Kind::mainBoard)
      trades.push_back({security.code, 100 * (1 + std::ssize(trades) % 9)});
  }
  // The world must have at least 45 matches, as `resize` would fill a shorter list up with blank
  // trades.
  trades.resize(positions);
  addPast(broker, account, trades, million);
  addCancelledOrders(broker, account, 60);
}

}  // namespace

void addDemoAccounts(Broker& broker) {
  addOrdinaryCustomer(broker);
  addCreditCustomer(broker);
  addCombinedCustomer(broker);
  addBusyCustomer(broker);
  // Without holder codes, no order for a security gets past `checkRights`.
  addAccount(addCustomer(broker, "50001", "钱示范"), "50001", {});
}

Account& addPlainCustomer(Broker& broker, const std::string& number) {
  return addAccount(addCustomer(broker, number, "客户" + number), number, bothExchanges);
}

void addCancelledOrders(Broker& broker, Account& account, int count) {
  constexpr int codes = 30;  // the first ones of the list, on the main board of Shenzhen
  for (int i = 0; i < count; ++i) {
    const Security& security = broker.world().securities()[std::size_t(i % codes)];
    // Spreads the orders over 240 seconds from the first moment for orders: 60 of them are 4
    // seconds apart.
    const Moment when{broker.world().date(), kFirstOrders + i * 240 / count};
    const Price price = toTick(security, security.previousClose * 0.97);
    // The end is set on the kept order and not through `withdraw`, which would free money that
    // these orders never froze.
    broker.remember(pastOrder(account, security, Business::buy, price, 100 * (1 + i % 7), when)).end =
        OrderEnd::cancelled;
  }
}

}  // namespace market::broker
