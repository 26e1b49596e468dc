// Four tests for an index. They differ, and files, servers and lists rely on each of them as it is.
#pragma once

#include <string_view>

namespace securities {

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
