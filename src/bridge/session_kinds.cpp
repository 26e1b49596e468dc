/*
 * Maps the number of a session type to the way such a session is opened and to the name of its
 * client. One constant table holds a row for each range of types, and both functions rest on the
 * same search through it.
 */
#include "bridge/session_kinds.h"

#include <climits>

namespace {

constexpr std::string_view kTradingClient = "CT_5X";

// The ranges must not overlap, since the first match wins. Numbers between them, such as 1 or 10
// to 999, belong to no session.
constexpr SessionSetup kSetups[] = {
    {0, 0, SessionKind::quotes, "HQSession", "100"},
    {2, 2, SessionKind::tql, "TQSession", "101"},
    {3, 3, SessionKind::tradingCentre, "JY5xHSession", "102", kTradingClient},
    {4, 4, SessionKind::tradingCentre, "XY5xHSession", "103", kTradingClient},
    {5, 5, SessionKind::unifiedTrading, "TPJYSession", "202", {}, true},
    {6, 6, SessionKind::service, "TPSerSession", ""},
    {7, 7, SessionKind::secondService, "TPSer2Session", "", {}, false, true},
    {8, 8, SessionKind::futures, "CTPSession", "203", "CT_CTP"},
    {9, 9, SessionKind::information, "ZXSession", "500"},
    {1000, 1999, SessionKind::account, "TPMultiJYSession", "", {}, true},
    {2000, 2999, SessionKind::tradingCentre, "TCMultiJYSession", "", kTradingClient},
    {3000, 3999, SessionKind::secondService, "TPSer2MultiSession", "", {}, false, true},
    {4000, 4999, SessionKind::service, "TPSerMultiSession", ""},
    {5000, INT_MAX, SessionKind::checkedUser, "VyrMultiSession", ""},
};

}  // namespace

// The pointer leads into the constant table, so it stays valid for the whole run and nobody has to
// free it.
const SessionSetup* sessionSetup(int type) {
  for (const SessionSetup& setup : kSetups)
    if (type >= setup.first && type <= setup.last) return &setup;
  return nullptr;
}

std::string sessionName(int type) {
  const SessionSetup* setup = sessionSetup(type);
  if (!setup) return {};
  std::string name(setup->name);
  // Only ranges of more than one type get a number, counted from 0: 2003 - 2000 gives
  // "TCMultiJYSession3", while type 3 is plainly "JY5xHSession".
  return setup->first < setup->last ? name + std::to_string(type - setup->first) : name;
}
