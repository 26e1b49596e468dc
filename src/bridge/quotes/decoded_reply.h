// Requests whose answers reach the screen in another form than the server gives them.
#pragma once

#include <memory>
#include <utility>

#include "bridge/answer.h"
#include "platform/base/callback.h"

// Tells `receiver` the answer after `decode` has worked on it: void (Answer&).
template <class Decode>
SessionCallParam decodedReply(const SessionCallParam& receiver, Decode decode) {
  const auto held = std::make_shared<SessionCallParam>(receiver);
  return SessionCallParam(held, [held, decode = std::move(decode)](const Answer& answer) {
    Answer decoded = answer;
    decode(decoded);
    (*held)(decoded);
  });
}
