#include "sessions/watchlists/server_copy.h"

#include <algorithm>

#include "sessions/watchlists/group_index.h"
#include "sessions/watchlists/list_text.h"

namespace watchlists {
namespace {

std::string mergedFile(std::string_view fileName, std::string target, const std::string& incoming) {
  if (fileName != kIndexFile) return MergeListLines(incoming, target, false), target;
  GroupRecords groups = parseIndex(target).groups;
  for (const GroupRecord& group : parseIndex(incoming).groups)
    if (!findGroup(groups, group.title)) groups.push_back(group);
  return indexBytes(groups);
}

std::string holdingsRecord(const std::string& index) {
  GroupRecords groups = parseIndex(index).groups;
  const GroupRecord* holdings = findGroup(groups, kHoldingsTitle);
  return holdings ? indexBytes({holdings, 1}) : std::string();
}

}  // namespace

std::optional<std::string> titleOfListFile(std::string_view fileName) {
  constexpr std::string_view kEnding = ".blk";
  if (!fileName.ends_with(kEnding)) return std::nullopt;
  fileName.remove_suffix(kEnding.size());
  return isSafeTitle(fileName) ? std::optional(std::string(fileName)) : std::nullopt;
}

std::optional<std::string> soundCopy(std::string_view fileName, std::string_view bytes) {
  if (fileName != kIndexFile) {
    const ParsedList list = parseList(bytes);
    return list.isDamaged || list.entries.empty() ? std::nullopt : std::optional(listText(list.entries));
  }
  ParsedIndex index = parseIndex(bytes);
  std::erase_if(index.groups, [](const GroupRecord& group) { return !isSafeTitle(group.title); });
  DedupGroupRecords(index.groups);
  return index.isDamaged || index.groups.empty() ? std::nullopt : std::optional(indexBytes(index.groups));
}

std::string arrive(Arrival arrival, std::string_view fileName, const std::string& local, const std::string& copy) {
  switch (arrival) {
    case Arrival::keep: return local;
    case Arrival::replace: return fileName == kIndexFile ? mergedFile(fileName, copy, holdingsRecord(local)) : copy;
    case Arrival::rescue:
      if (mergedFile(fileName, copy, local) == copy) return copy;
      break;
    case Arrival::merge: break;
  }
  return mergedFile(fileName, local, copy);
}

}  // namespace watchlists
