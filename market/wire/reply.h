// Answers on their way into a connection: encoded like their request, and spoilt where a test wants it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "market/test_controls.h"
#include "market/wire/body_cipher.h"
#include "market/wire/connection.h"
#include "market/wire/packet.h"
#include "market/world/dice.h"

namespace market {

// What answers a request. Several packets are one answer whose marks rise to 100.
struct Reply {
  std::vector<Answer> packets{};
  bool close = false;  // the connection, after the answer
};

Reply replyOf(std::uint16_t command, std::string body);
// A packet for each body.
Reply replyInParts(std::uint16_t command, const std::vector<std::string>& bodies);
// One body in as many packets as it needs.
Reply splitReply(std::uint16_t command, std::string_view body);
// A refusal: the client shows the text, which is UTF-8.
Reply refusal(Family family, std::int32_t code, std::string_view text);

// What one connection still owes.
struct Outbox {
  std::string late{};  // an answer that waits for the next one
};

// Sends the reply to `request`. `seen` tells the fault which record it is.
void send(Connection& connection, BodyCipher& cipher, Outbox& outbox, const RequestHeader& request, const Seen& seen,
          Reply reply, const std::optional<Fault>& fault, Dice& noise);

// Bytes that go their usual way, or as the fault says.
void deliver(Connection& connection, Outbox& outbox, std::string bytes, const std::optional<Fault>& fault);

}  // namespace market
