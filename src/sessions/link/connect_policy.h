// Which host a session connects to, how often it tries, and when it gives up. Pure rules: the session tells what it
// knows and does what they say.
//
// Usually a session goes back to the host that it had, and asks for the best one ("balance") after a failure. With
// background balance it goes to the host that was remembered for this network, while a background session looks for a
// better one.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>

#include "sessions/link/best_hosts.h"

namespace vyr::mobile {

struct ConnectSettings {
  std::int32_t mostAttempts = 2;
  bool backgroundBalance = false;
  bool isBackground = false;    // this is the session that looks for the best host
  bool isShortLink = false;     // tries once, and never again by itself
  bool fixedHost = false;       // the user chose it
  bool keepsFixedHost = false;  // ... and prefers no connection to another host
  bool keepsHostAfterLogin = false;
};

// Seconds are those of one clock that only goes forward.
struct ConnectProgress {
  std::int32_t hostId = 0;  // 0: any
  bool balance = true;
  std::int32_t attempts = 0;
  std::optional<std::int64_t> roundStart{};  // of the attempts without a connection in between
  bool lastSucceeded = true;
};

struct ConnectSituation {
  std::int64_t now = 0;
  bool hasNetwork = true;
  bool loggedIn = false;
  bool hasLoggedIn = false;
  std::function<BestHost(bool wantAlternative)> bestHost{};
};

struct ConnectAttempt {
  bool giveUp = false;
  bool tellOwner = false;  // report giving up to the owner, since nothing else will
  bool startBackground = false;
  // When it isn't given up:
  bool balance = true;
  std::int32_t hostId = 0;
  std::int32_t balanceSeconds = 0;  // the choice among the hosts ends then; 0: the engine's own limit
  std::int32_t timeOut = 0;         // milliseconds; 0: the engine's own
};

ConnectAttempt nextAttempt(const ConnectSettings& settings, ConnectProgress& progress,
                           const ConnectSituation& situation);

// True when the owner is to hear that there is no connection.
bool noteFailure(const ConnectSettings& settings, ConnectProgress& progress, const ConnectSituation& situation);

void noteSuccess(ConnectProgress& progress, std::int32_t hostId);

}  // namespace vyr::mobile
