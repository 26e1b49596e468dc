// Quote requests: a record comes in, a record goes out.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "market/world/world.h"

namespace market {

struct QuoteReply {
  enum Outcome { answered, unknown, damaged };  // no such function; no such record

  Outcome outcome = answered;
  std::string body{};
};

QuoteReply answerQuote(World& world, std::uint16_t function, std::string_view request);

// The answer to a symbol search, which has a command of its own. Nothing for a damaged request.
std::optional<std::string> answerSymbolSearch(World& world, std::string_view request);

}  // namespace market
