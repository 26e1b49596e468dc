// Whatever customers do, no money and no share appears or vanishes.
#include <random>

#include "market/broker_fixture.h"

using namespace market;
using namespace market::test;
using broker::Account;
using broker::Currency;
using broker::Money;

namespace {

// Lets randomly chosen accounts trade through a simulated day and checks that the total of money
// and shares never moves. The fixture gathers and endows the accounts; playDay notes the total,
// then sends requests while the clock advances. Ten times on the way and once after the close it
// takes the total again and has expectSound audit every account against its own orders.
struct Wealth {
  std::array<Money, 3> money{};
  std::map<const Security*, std::int64_t> shares{};

  void add(const broker::House::Pool& pool) {
    for (std::size_t i = 0; i < money.size(); ++i) money[i] += pool.money.values[i];
    for (const auto& [security, count] : pool.shares) add(security, count);
  }
  void add(const Security* security, std::int64_t count) {
    // Equality compares the keys of the maps too, so a security that nets to zero must go: {A: 0}
    // would differ from a map without A.
    if ((shares[security] += count) == 0) shares.erase(security);
  }
  friend bool operator==(const Wealth&, const Wealth&) = default;
};

struct Conservation : BrokerFixture {
  static constexpr std::string_view codes[] = {"600000", "000001", "300001", "688001",
                                               "510300", "123001", "900901", "00001"};

  Conservation() {
    // The pointers are kept for the whole test, so customers and accounts must not move in memory.
    for (broker::Customer& each : books.customers())
      for (Account& account : each.accounts)
        if (!account.holders.empty()) accounts.push_back(&account);
    // Endowing comes before playDay takes its first total, so these gifts do not count as gains.
    for (const Account* account : accounts)
      for (const std::string_view code : codes)
        if (account->holder(broker::categoryOf(security(code))))
          broker::changeAccount(books, account->number + " funds=90000000 dollars=900000 " + std::string(code) +
                                           "=2000000" + (account->credit ? " limit=5000000" : ""));
  }

  // Of customers, banks, the broker's fees and its lender; with the exchange's too on demand.
  Wealth wealth(bool withExchange) {
    Wealth sum;
    for (const Account* account : accounts) {
      // Frozen money is still part of cash; adding it would count it twice.
      for (const Currency currency : broker::kCurrencies)
        sum.money[std::size_t(currency)] += account->purses[currency].cash;
      for (const broker::BankLink& link : account->banks) sum.money[std::size_t(link.currency)] += link.balance;
      for (const broker::Position& position : account->positions) sum.add(position.security, position.shares);
    }
    sum.add({books.house().fees});
    sum.add(books.house().lender);
    // Left out, the check is stricter: anything stuck at the exchange shows up as a loss.
    if (withExchange) sum.add(books.house().exchange);
    return sum;
  }

  int below(std::size_t bound) { return int(random() % bound); }

  void act() {
    const Account& account = *accounts[std::size_t(below(accounts.size()))];
    customer = account.number;
    const int kind = below(100);
    if (kind < 35) {
      const std::size_t recent = std::min<std::size_t>(account.orders.size(), 30);
      call(200,
           {{146, std::to_string(account.orders[account.orders.size() - 1 - std::size_t(below(recent))]->number)}});
    } else if (kind < 36) {
      call(900, {{1103, account.banks[0].number},
                 {135, "123456"},
                 {1104, "123456"},
                 {1108, std::to_string(below(2))},
                 {1107, broker::moneyText(below(1'000'000))}});
    } else {
      constexpr int creditFlags[] = {0, 1, 69, 70, 71, 73, 74, 75, 76};
      const int flag = account.credit ? creditFlags[below(std::size(creditFlags))] : below(2);
      const std::string code(codes[below(std::size(codes))]);
      // Flag 75 takes any number below 90,000, the others 200 to 800 in steps of 200. 688001
      // trades in single shares from 200 up, so it gets up to 98 more: 200 * 3 + 37 = 637.
      const std::string shares =
          std::to_string(flag == 75 ? below(90'000) : 200 * (1 + below(4)) + (code == "688001") * below(99));
      const int type = flag == 74 ? below(2) : kind > 90 ? below(7) : 0;
      // Prices stay within four steps either side, so that customers' orders can meet.
      order(flag, code, near(code, below(9) - 4), shares,
            {{166, std::to_string(type)},
             {298, account.credit ? account.credit->ordinary->number : ""},
             {158, "123456"}});
    }
  }

  void expectSound(const Account& account) {
    broker::ByCurrency<Money> frozen;
    std::map<const Security*, std::int64_t> offered;
    for (const broker::TradeOrder* order : account.orders) {
      // Closed orders are checked here too, before they are skipped.
      ASSERT_TRUE(order->rest() >= 0 && order->heldMoney >= 0);
      if (!order->isOpen()) continue;
      using enum broker::Business;
      if (order->business == buy || order->business == buyToReturn)
        frozen[broker::currencyOf(*order->security)] += order->heldMoney;
      if (order->business == sell || order->business == sellToRepay) offered[order->security] += order->rest();
    }
    for (const Currency currency : broker::kCurrencies) {
      // Frozen money is rebuilt from the open orders, so an amount not released after a fill or
      // cancel shows up as a difference.
      EXPECT_EQ(account.purses[currency].frozen, frozen[currency]);
      EXPECT_GE(account.purses[currency].cash, frozen[currency]);
    }
    for (const broker::Position& position : account.positions) {
      // A security without an open sale reads as zero here, so its position may have nothing
      // frozen.
      EXPECT_EQ(position.frozen, offered[position.security]);
      EXPECT_GE(position.sellable(), 0);
    }
    if (!account.credit) return;
    for (const broker::Contract& contract : account.credit->contracts)
      EXPECT_GE(std::min({contract.principal, contract.owedShares, contract.proceeds, contract.interest}), 0);
  }

  // From before the opening auction until after the close.
  void playDay(int requests, bool withExchange) {
    const Wealth before = wealth(withExchange);
    for (int i = 0; i < requests; ++i) {
      // Spreads the requests from 9:14 to just before 15:04; the middle one falls at 12:09, in the
      // lunch break. Multiplying before dividing keeps the fraction that integer division would
      // drop.
      world.setTime(atTime(9, 14) + int(std::int64_t(i) * atTime(5, 50) / requests));
      act();
      // Needs at least ten requests, or the divisor is zero.
      if (i % (requests / 10) != 0) continue;
      for (const Account* account : accounts) expectSound(*account);
      ASSERT_TRUE(wealth(withExchange) == before) << i;
    }
    goTo(16, 0);
    EXPECT_TRUE(wealth(withExchange) == before);
    std::size_t entries = 0;
    for (const Account* account : accounts) {
      expectSound(*account);
      EXPECT_EQ(account->purses[Currency::yuan].frozen, 0);
      entries += account->entries.size();
    }
    // A day of refusals would conserve everything too; 100,000 requests must leave more than
    // 20,000 entries.
    EXPECT_GT(entries, std::size_t(requests / 5));
  }

  std::vector<Account*> accounts;
  // The fixed seed gives each run the same numbers, so a failing request can be met again.
  std::mt19937 random{7};
};

}  // namespace

// Without a crowd every trade has a customer on both sides: the exchange keeps nothing.
TEST_F(Conservation, AmongCustomers) {
  world.quiet();
  playDay(100'000, false);
}

// The crowd's side of a trade lies with the exchange, so its pool has to be counted.
TEST_F(Conservation, WithTheCrowd) { playDay(5'000, true); }
