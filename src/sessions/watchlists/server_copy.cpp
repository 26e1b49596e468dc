#include "sessions/watchlists/server_copy.h"

#include <algorithm>
#include <set>

#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "sessions/cloud/sync_messages.h"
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

// `file` without what `other` has removed since `before`. Local groups are never in a copy, and no removal.
std::string withoutRemoved(std::string_view fileName, const std::string& file, const std::string& before,
                           const std::string& other) {
  if (before.empty()) return file;
  if (fileName != kIndexFile) {
    const Entries known = parseList(before).entries, kept = parseList(other).entries;
    const std::set<Entry> removable(known.begin(), known.end()), present(kept.begin(), kept.end());
    Entries entries = parseList(file).entries;
    std::erase_if(entries, [&](const Entry& entry) { return removable.contains(entry) && !present.contains(entry); });
    return listText(entries);
  }
  GroupRecords groups = parseIndex(file).groups, known = parseIndex(before).groups, kept = parseIndex(other).groups;
  std::erase_if(groups, [&](const GroupRecord& group) {
    return !isLocalTitle(group.title) && findGroup(known, group.title) && !findGroup(kept, group.title);
  });
  return indexBytes(groups);
}

std::string holdingsRecord(const std::string& index) {
  GroupRecords groups = parseIndex(index).groups;
  const GroupRecord* holdings = findGroup(groups, kHoldingsTitle);
  return holdings ? indexBytes({holdings, 1}) : std::string();
}

// Characters that GBK lacks are left out, which harms no other.
std::optional<cloud::JsonObject> readFormulaFile(std::string_view bytes) {
  return cloud::JsonObject::parse(clibUtf8ToMultiByte(bytes).view());
}

bool isFormulaFile(std::string_view fileName, std::string_view bytes) {
  const auto file = readFormulaFile(bytes);
  if (!file) return false;
  return fileName == kFormulaFile ? clibJsonGetType(file->get("formulas")) == JT_ARRAY
                                  : clibJsonGetType(file->get("values")) == JT_OBJECT;
}

}  // namespace

std::optional<std::string> titleOfListFile(std::string_view fileName) {
  constexpr std::string_view kEnding = ".blk";
  if (!fileName.ends_with(kEnding)) return std::nullopt;
  fileName.remove_suffix(kEnding.size());
  return isSafeTitle(fileName) ? std::optional(std::string(fileName)) : std::nullopt;
}

std::optional<std::string> soundCopy(std::string_view fileName, std::string_view bytes) {
  if (fileName == kFormulaFile || fileName == kValuesFile)
    return isFormulaFile(fileName, bytes) ? std::optional(std::string(bytes)) : std::nullopt;
  if (fileName != kIndexFile) {
    const ParsedList list = parseList(bytes);
    return list.isDamaged || list.entries.empty() ? std::nullopt : std::optional(listText(list.entries));
  }
  ParsedIndex index = parseIndex(bytes);
  std::erase_if(index.groups, [](const GroupRecord& group) { return !isSafeTitle(group.title); });
  DedupGroupRecords(index.groups);
  if (index.isDamaged || index.groups.empty()) return std::nullopt;
  std::erase_if(index.groups, [](const GroupRecord& group) { return isLocalTitle(group.title); });
  return indexBytes(index.groups);
}

std::string arrive(Arrival arrival, std::string_view fileName, const std::string& local, const std::string& copy,
                   const std::string& before) {
  switch (arrival) {
    case Arrival::keep: return local;
    case Arrival::replace: return fileName == kIndexFile ? mergedFile(fileName, copy, holdingsRecord(local)) : copy;
    case Arrival::merge: return mergedFile(fileName, local, copy);
    case Arrival::combine: break;
  }
  const std::string ours = withoutRemoved(fileName, local, before, copy);
  const std::string theirs = withoutRemoved(fileName, copy, before, local);
  const bool isEmptyList = fileName != kIndexFile && ours.empty() && theirs.empty();
  return isEmptyList || mergedFile(fileName, theirs, ours) == copy ? copy : mergedFile(fileName, ours, theirs);
}

std::string withUnsentFormulas(const std::string& copy, const std::string& local, const std::string& before) {
  if (local.empty() || local == before) return copy;
  const auto theirs = readFormulaFile(copy), ours = readFormulaFile(local), sent = readFormulaFile(before);
  const JsonHandle result = theirs->get("formulas"), own = ours->get("formulas");
  const JsonHandle known = sent ? sent->get("formulas") : nullptr;
  const auto find = [](const JsonHandle& formulas, const auto& isWanted) {
    const auto all = clibJsonChildren(formulas);
    const auto found = std::ranges::find_if(all, isWanted);
    return found == all.end() ? nullptr : *found;
  };
  bool isAhead = false;
  for (const JsonHandle& formula : clibJsonChildren(own)) {
    const auto isSame = [text = clibJsonToText(formula)](const JsonHandle& other) {
      return clibJsonToText(other) == text;
    };
    const auto hasItsName = [name = clibJsonGetText(formula, "acCode")](const JsonHandle& other) {
      return equalsIgnoringCase(clibJsonGetText(other, "acCode"), name);
    };
    if (find(known, isSame) || find(result, isSame)) continue;
    const JsonHandle former = find(result, hasItsName);
    former ? clibJsonAssign(former, formula) : clibJsonAddChild(result, clibJsonClone(formula));
    isAhead = true;
  }
  return isAhead ? clibMultiByteToUtf8(theirs->json()) : copy;
}

std::string addedSince(std::string_view fileName, const std::string& before, const std::string& now) {
  return withoutRemoved(fileName, now, before, {});
}

}  // namespace watchlists
