// Why the broker doesn't do what was asked. The client shows the text.
#pragma once

#include <optional>
#include <string>

namespace market::broker {

struct Refusal {
  enum Code {
    other = -1,
    closed = -201,
    security = -202,
    price = -203,
    priceType = -204,
    shares = -205,
    means = -206,  // money, shares or credit
    rights = -207,
  };

  Code code = other;
  std::string text{};  // UTF-8
};

// The result of a check: nothing when it passed.
using Objection = std::optional<Refusal>;

}  // namespace market::broker
