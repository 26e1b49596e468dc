// The broker's functions without a wire, on a market of their own.
#pragma once

#include <gtest/gtest.h>

#include "foundation/text/gbk.h"
#include "market/broker/books/demo_accounts.h"
#include "market/broker/broker_commands.h"
#include "market/broker/function_table.h"
#include "market/trading_client.h"
#include "market/world/trading_rules.h"

namespace market::test {

struct BrokerFixture : testing::Test {
  BrokerFixture() { broker::addDemoAccounts(books); }

  void goTo(int hours, int minutes) {
    world.setTime(atTime(hours, minutes));
    books.follow();
  }

  // Rows have the function's columns alone, as on the wire.
  TradingAnswer call(int number, Fields fields = {}) {
    fields.insert({{120, customer}, {134, "123456"}});
    broker::Request request;
    for (const auto& [field, value] : fields)
      if (!value.empty()) request.values[broker::Field(field)] = clibUtf8ToMultiByte(value).view();
    const broker::Function& function = *broker::findFunction(number);
    const broker::Result result = callFunction(books, function, request);
    if (result.refusal) return {.code = result.refusal->code, .text = result.refusal->text};
    TradingAnswer answer{.total = int(result.count)};
    for (std::size_t i = 0; i < result.count; ++i) {
      Fields& row = answer.rows.emplace_back();
      for (const auto& [field, value] : result.row(i))
        if (std::ranges::count(function.columns, field)) row.emplace(field, value);
    }
    return answer;
  }

  TradingAnswer order(int flag, std::string code, std::string price, std::string shares, Fields more = {},
                      int function = 202) {
    more.insert({{130, std::to_string(flag)}, {140, code}, {145, price}, {144, shares}});
    return call(function, more);
  }
  // Enters an order, which the broker has to accept, and gives its number.
  std::string enter(int flag, std::string code, std::string price, std::string shares, Fields more = {},
                    int function = 202) {
    const TradingAnswer answer = order(flag, code, price, shares, std::move(more), function);
    EXPECT_EQ(answer.text, "") << code;
    return answer.rows.empty() ? "" : answer.rows[0].at(146);
  }
  void fill(const std::string& number, int shares) {
    EXPECT_EQ(broker::fillOrder(books, number + " " + std::to_string(shares)), std::nullopt);
  }

  // A field of the first row, and of the first row that has this value in another.
  std::string cell(int function, int field, Fields fields = {}) { return call(function, fields).rows.at(0).at(field); }
  std::string cellWhere(int function, int key, const std::string& value, int field) {
    for (const Fields& row : call(function).rows)
      if (row.at(key) == value) return row.at(field);
    return "no row";
  }
  broker::Money money(int function, int field) { return broker::readDecimal(cell(function, field), 2).value(); }
  std::string stateOf(const std::string& number) { return std::string(stateName(*books.order(std::stoi(number)))); }

  const Security& security(std::string_view code) { return *broker::tradableUnder(world, code).at(0); }
  // The price that lies this many ticks above the last one.
  std::string near(std::string_view code, int ticks = 0) {
    const Price last = broker::lastPrice(world, security(code));
    return broker::priceText(security(code), last + ticks * tickAt(security(code), last));
  }

  World world{1, 2026'03'02};
  broker::Broker books{world, 1};
  std::string customer = "10001";
};

}  // namespace market::test
