/*
 * Carries out text commands that change the broker's books directly. Each one takes its first word
 * as an order or account number and treats the remaining text as arguments. The order commands
 * share takeOpenOrder, while changeAccount passes its name=value words one at a time to setOne,
 * which picks the setter.
 */
#include "market/broker/broker_commands.h"

#include "market/broker/books/demo_accounts.h"
#include "market/test_controls.h"
#include "market/world/new_issues.h"

namespace market::broker {
namespace {

constexpr std::pair<std::string_view, Currency> cashNames[] = {
    {"funds", Currency::yuan}, {"dollars", Currency::dollar}, {"hkd", Currency::hongKongDollar}};
// One word may stand for several kinds: "bonds" covers both of its rows.
constexpr std::pair<std::string_view, Kind> rightNames[] = {
    {"star", Kind::star},        {"chinext", Kind::chiNext},
    {"beijing", Kind::beijing},  {"neeq", Kind::equitiesExchange},
    {"connect", Kind::hongKong}, {"bonds", Kind::bond},
    {"bonds", Kind::convertible}};

// Takes the number off the front of the text, so the caller finds its other arguments there. A
// closed order gives null just like an unknown one.
TradeOrder* takeOpenOrder(Broker& broker, std::string_view& text) {
  broker.follow();
  TradeOrder* order = broker.order(wholeNumber(takeWord(text)).value_or(0));
  return order && order->isOpen() ? order : nullptr;
}

bool setCash(Broker& broker, Account& account, Currency currency, std::string_view value) {
  const auto cash = readDecimal(value, 2);
  const Purse& purse = account.purses[currency];
  // Cash can't go below what open orders have frozen.
  if (!cash || *cash < purse.frozen) return false;
  // Booked as an entry for the difference: going from 3,000 to 5,000 pays in 2,000.
  account.pay({.when = broker.now(), .title = "资金调整", .currency = currency, .change = *cash - purse.cash});
  return true;
}

bool setPosition(Broker& broker, Account& account, std::string_view code, std::string_view value) {
  const auto found = tradableUnder(broker.world(), code);
  const auto shares = wholeNumber(value);
  if (found.empty() || issueOf(*found.front()) || !shares) return false;
  const Security& security = *found.front();
  Position& position = account.position(security, categoryOf(security));
  if (*shares < position.frozen) return false;
  position.shares = *shares;
  // Nothing counts as bought today, so the whole position can be sold at once. Cost and day's base
  // both start at the previous close.
  position.boughtToday = 0;
  position.cost = position.dayBase = amountAt(security, security.previousClose, *shares);
  return true;
}

bool setOne(Broker& broker, Account& account, std::string_view name, std::string_view value) {
  for (const auto& [word, currency] : cashNames)
    if (name == word) return setCash(broker, account, currency, value);
  if (name == "limit") {
    const auto line = readDecimal(value, 2);
    if (!line || !account.credit) return false;
    account.credit->line = *line;
  } else if (name == "rights") {
    // The list replaces the old rights: each kind whose word is missing from the value gets
    // barred. "none" contains no such word and so bars them all.
    account.barred.clear();
    for (const auto& [word, kind] : rightNames)
      if (value != "all" && value.find(word) == std::string_view::npos) account.barred.insert(kind);
  } else if (name == "password") {
    account.customer->password = value;
    account.customer->tokens.clear();
  } else if (name == "orders") {
    const int count = wholeNumber(value).value_or(0);
    if (count < 1 || count > 100'000) return false;
    addCancelledOrders(broker, account, count);
  } else {
    // Any other name is taken for a security code, so new settings have to be tested before this.
    return setPosition(broker, account, name, value);
  }
  return true;
}

}  // namespace

CommandError fillOrder(Broker& broker, std::string_view text) {
  TradeOrder* order = takeOpenOrder(broker, text);
  // Orders with the issuer aren't filled today, so they are refused like closed ones.
  if (!order || order->venue == Venue::issuer) return "no such open order";
  const int shares = wholeNumber(text).value_or(0);
  if (shares < 1 || shares > order->rest()) return "shares from 1 to " + std::to_string(order->rest());
  broker.fill(*order, shares);
  return {};
}

CommandError rejectOrder(Broker& broker, std::string_view text) {
  TradeOrder* order = takeOpenOrder(broker, text);
  if (!order) return "no such open order";
  broker.withdraw(*order, OrderEnd::rejected, std::string(text));
  return {};
}

CommandError changeAccount(Broker& broker, std::string_view text) {
  broker.follow();
  const std::string number = takeWord(text);
  // Checked before the lookups, because an unknown number creates a customer below.
  if (!wholeNumber(number)) return "account NUMBER name=value ...";
  Account* account = broker.account(number);
  // A customer's number stands for the first of that customer's accounts.
  if (Customer* customer = broker.customer(number); customer && !account) account = &customer->accounts.front();
  if (!account) account = &addPlainCustomer(broker, number);
  while (!text.empty()) {
    const std::string word = takeWord(text);
    // Split at the first equals sign, so a value may contain more of them. Settings made before a
    // failing word stay in place.
    const std::size_t equals = word.find('=');
    if (equals == std::string::npos || !setOne(broker, *account, word.substr(0, equals), word.substr(equals + 1)))
      return "can't set " + word.substr(0, equals);
  }
  return {};
}

}  // namespace market::broker
