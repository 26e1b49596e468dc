// The sessions that the screens can open, each known everywhere by its type, a number:
//
//   type         name of its client        cluster  talks to
//   0            HQSession                 100      quotes
//   2            TQSession                 101      named calls of the extended quotes
//   3            JY5xHSession              102      trading centre
//   4            XY5xHSession              103      trading centre, credit accounts
//   5            TPJYSession               202      unified trading
//   6            TPSerSession              -        user services
//   7            TPSer2Session             -        user services, second one
//   8            CTPSession                203      futures
//   9            ZXSession                 500      information
//   1000 + n     TPMultiJYSession<n>       -        unified trading, one for each account
//   2000 + n     TCMultiJYSession<n>       -        trading centres, one for each account
//   3000 + n     TPSer2MultiSession<n>     -        further second services
//   4000 + n     TPSerMultiSession<n>      -        further services
//   5000 + n     VyrMultiSession<n>        -        servers that check the user first
//
// A number from 1000 on is free again as soon as its session was quit.
#pragma once

#include <string>
#include <string_view>

namespace SessionType {

inline constexpr int quotes = 0, tql = 2, tradingCentre = 3, creditCentre = 4, unifiedTrading = 5, service = 6,
                     secondService = 7, futures = 8, information = 9;
inline constexpr int firstAccount = 1000, firstCentre = 2000, firstSecondService = 3000, firstService = 4000,
                     firstCheckedUser = 5000;

}  // namespace SessionType

enum class SessionKind {
  quotes,
  tql,
  tradingCentre,
  unifiedTrading,
  service,
  secondService,
  futures,
  information,
  account,
  checkedUser
};

// How the sessions of one range of types are opened.
struct SessionSetup {
  int first;
  int last;
  SessionKind kind;
  std::string_view name;              // numbered ones have their number after it
  std::string_view cluster;           // where screens connect it; empty: only a login does, on a cluster of its choice
  std::string_view clientClass = {};  // of the engine; empty: the usual one
  bool keepsTradeCache = false;       // values that later trading requests send again
  bool mayBeShort = false;            // connects only while it is needed, unless the edition wants otherwise
};

// Null for a number that is no session.
const SessionSetup* sessionSetup(int type);
// Empty for a number that is no session.
std::string sessionName(int type);

// The name under which the core knows the session of the user's services.
constexpr std::string_view kServiceSession = "TPSerSession";
