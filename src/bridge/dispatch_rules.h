// Which events the sessions of each kind report besides their answers, which always reach the caller.
#pragma once

#include "bridge/notices/notice_targets.h"
#include "bridge/session_kinds.h"

enum class LocalNotices { none, updates, all };

struct DispatchRules {
  SessionKind kind;
  bool becomesGuest;       // each connection is logged in as "guest" at once
  bool tellsKickOut;       // a kick-out is reported to the caller that connected the session
  bool failedLoginResets;  // after a failed answer of a login the session isn't logged in any more
  bool feedsCloud;         // its connection makes the converter of the cloud feed
  PushSource pushes;
  LocalNotices notices;  // services of the core that speak through this session
};

const DispatchRules& dispatchRules(SessionKind kind);
