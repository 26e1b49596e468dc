// Every function of the broker: who answers it, and with which columns. The dictionary is made from the same table, so
// columns and values can't get out of step.
#pragma once

#include <span>
#include <vector>

#include "market/broker/books/broker.h"
#include "market/broker/record.h"

namespace market::broker {

constexpr int kLoginFunction = 100;

// A request of a customer whose password was right.
struct Call {
  Broker& broker;
  Customer& customer;
  Account& account;  // the one that field 121 or the shareholder code names, else the first
  const Request& request;

  World& world() const { return broker.world(); }
};

struct Function {
  int number = 0;
  Result (*answer)(const Call&) = nullptr;
  std::vector<Field> columns{};  // in the order of the screen
  std::size_t pageSize = 100;
};

std::span<const Function> allFunctions();
// Null for an unknown number.
const Function* findFunction(int number);

// Whom the request names, whatever its password; null for a stranger.
Customer* customerOf(Broker& broker, const Request& request);
// Checks who asks, and answers. The rows are valid until the books change.
Result callFunction(Broker& broker, const Function& function, const Request& request);

}  // namespace market::broker
