// The user's groups (`blocknew.cfg`): records of 120 bytes without a header. The default group "zxg" has none.
//
//     0  [50]  the name that the user sees, GBK, at most 49 bytes and a zero
//    50  [50]  the title: the name of the group's list file without ".blk"
//   100  [20]  belongs to the cloud service, which keeps the group's id there
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace watchlists {

constexpr std::string_view kIndexFile = "blocknew.cfg";
constexpr std::string_view kDefaultTitle = "zxg";
constexpr std::string_view kHoldingsTitle = "JY_WDCC";

struct GroupRecord {
  std::string name{};
  std::string title{};
  std::string cloudBytes{};

  friend bool operator==(const GroupRecord&, const GroupRecord&) = default;
};
using GroupRecords = std::vector<GroupRecord>;

// Both texts are cut to what a record holds, between two characters.
GroupRecord groupRecord(std::string_view name, std::string_view title);

struct ParsedIndex {
  GroupRecords groups{};
  bool isDamaged = false;  // a record is cut short or holds no texts; it is left out
};
ParsedIndex parseIndex(std::string_view bytes);
std::string indexBytes(std::span<const GroupRecord> groups);

// Keeps the first of the records that have exactly the same title.
void DedupGroupRecords(GroupRecords& groups);
// Titles are looked up without regard to case. Null when there is no such group.
GroupRecord* findGroup(GroupRecords& groups, std::string_view title);

// Whether a title, which may come from a server or a backup, can name a file in the user's folder.
bool isSafeTitle(std::string_view title);
// The title with "_" in place of what a file name can't hold.
std::string safeTitle(std::string_view printableTitle);
bool IsPrintableAscii(std::string_view text);

// Browsing histories and the holdings: lists without a limit that never go to the cloud.
bool isHistoryTitle(std::string_view title);
bool isLocalTitle(std::string_view title);

// The name under which the cloud service keeps the state of a group, the index or a formula file.
std::string MakeStatusName(std::string_view name);

}  // namespace watchlists
