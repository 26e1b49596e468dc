// What is an index, and what it tells in place of a volume.
#pragma once

#include <string_view>

#include "securities/security_kinds.h"

namespace securities {

// Indexes of the exchanges, of sectors, of industries, of Hong Kong, of the world and of the equities exchange. Those
// of futures (QHZS) trade contracts, as futures do, and aren't among them.
constexpr bool isIndex(Kind kind) {
  using enum Kind;
  return kind == JYSZS || kind == BKZS || kind == HYBKZS || kind == HKZS || kind == FOREZS || kind == SBZS;
}

// An index tells money where others tell a volume: its minutes in hundreds, its trades in ten-thousands. So much is one
// of them; 1 for all others.
constexpr int minuteVolumeUnit(Kind kind) { return isIndex(kind) ? 100 : 1; }
constexpr int tradeVolumeUnit(Kind kind) { return isIndex(kind) ? 10'000 : 1; }

// Three tests of a code, which differ. Files, servers and lists rely on each of them as it is.

// Entries of the user's lists that count as indexes.
bool isIndexEntry(int market, std::string_view code);

// What screens show without an order book or a company.
bool isIndex(int market, std::string_view code);

// What the cloud feed of level 2 doesn't carry.
bool isCloudFeedIndex(int market, std::string_view code);

// The server's number for the list of an index's or a sector's members; -1 when there is none: 20005 for 880005, 30001
// for 399001, 31300 for 000300.
int memberListOf(int market, std::string_view code);

}  // namespace securities
