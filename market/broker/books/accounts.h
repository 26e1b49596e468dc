// The broker's customers and what they own and owe. Money and shares only ever move between accounts, their banks and
// the `House`: the sum of each stays the same.
#pragma once

#include <deque>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "market/broker/books/trade_order.h"

namespace market::broker {

struct Purse {
  Money cash = 0;
  Money frozen = 0;     // of the cash, for open orders
  Money soldToday = 0;  // may be spent at once, and taken out tomorrow
  Money lent = 0;       // in repurchases; not in the cash
};

struct Position {
  const Security* security = nullptr;
  Category category{};
  std::int64_t shares = 0;
  std::int64_t frozen = 0;       // for open orders
  std::int64_t boughtToday = 0;  // and not sellable yet
  Money cost = 0;                // with fees
  Money dayBase = 0;             // its value at the previous close, plus what was paid today, less what was got

  std::int64_t sellable() const { return shares - frozen - boughtToday; }
  void beginDay();
};

struct Holder {
  Category category{};
  std::string code{};
};

// A line of the statement: a fill, or money that moved without an order.
struct Entry {
  Moment when{};
  const TradeOrder* order = nullptr;
  std::string_view title{};  // where there is no order
  Currency currency{};
  Price price = 0;
  std::int64_t shares = 0;
  Money amount = 0, fees = 0;
  Money change = 0, balance = 0;  // of the cash
};

struct BankLink {
  // Which passwords a request needs, as on the wire.
  enum Passwords { none = 0, funds = 1, bank = 2, both = 3 };

  std::string code{}, name{}, number{}, password{};
  Currency currency{};
  Money balance = 0;
  Passwords in = none, out = none, enquiry = none;
};

struct BankTransfer {
  int serial = 0;
  Moment when{};
  std::size_t link = 0;
  std::string_view title{};
  Money amount = 0;
};

// A debt: of money for a margin purchase, of shares for a short sale.
struct Contract {
  int number = 0;
  const TradeOrder* order = nullptr;  // that opened it
  int due = 0;
  int priority = 0;  // of repayment, the lowest first; 0: none
  Money principal = 0;
  std::int64_t owedShares = 0;
  Money proceeds = 0;  // of a short sale: part of the cash, but only for buying the shares back
  Money interest = 0, interestToday = 0;

  bool isShort() const { return order->business == Business::shortSale; }
  bool isSettled() const { return principal == 0 && owedShares == 0 && interest == 0; }
};

struct Credit {
  Money line = 0;
  Account* ordinary = nullptr;              // from which collateral comes
  std::vector<Contract> contracts{};        // the oldest first; settled ones are gone
  Money marginOrders = 0, shortOrders = 0;  // the worth of those that are open
};

struct Customer;

struct Account {
  std::string number{};
  Customer* customer = nullptr;
  std::vector<Holder> holders{};
  std::set<Kind> barred{};  // what it has no right to buy
  ByCurrency<Purse> purses{};
  std::deque<Position> positions{};  // sold out ones stay
  std::optional<Credit> credit{};
  std::vector<BankLink> banks{};

  std::vector<const TradeOrder*> orders{};
  std::vector<Entry> entries{};
  std::vector<BankTransfer> transfers{};

  const Holder* holder(Category category) const;
  bool uses(Currency currency) const;
  // Made when there is none.
  Position& position(const Security& security, Category category);
  std::int64_t sellable(const Security& security, Category category) const;
  Money lockedProceeds() const;
  Money available(Currency currency) const;
  // Changes the cash, and writes that into the statement.
  void pay(Entry entry);
};

struct Customer {
  std::string number{}, name{};
  std::string password{}, fundsPassword{};
  std::set<std::string> tokens{};  // each logs in like the password
  std::deque<Account> accounts{};
  std::map<std::string, std::string> lists{};  // of securities, stored for the client
};

// The other side of every booking.
struct House {
  struct Pool {
    ByCurrency<Money> money{};
    std::map<const Security*, std::int64_t> shares{};
  };

  Pool exchange{};  // the simulated traders and the issuers; trades between customers cancel out here
  Pool lender{};
  ByCurrency<Money> fees{};
  int lastContract = 0;
};

}  // namespace market::broker
