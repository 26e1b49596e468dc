/*
 * Checks what the server sends and decides which bytes the local file gets. soundCopy rejects a
 * damaged copy and brings lists and the index into the form that listText and indexBytes write;
 * arrive then keeps, replaces, merges or combines. Lists are compared by entry or line, the index
 * by group title, formulas by their JSON text. The functions keep no state and touch no file: they
 * take texts and return texts, and an unchanged result is the very text passed in, which lets
 * callers compare with ==.
 */
#include "sessions/watchlists/server_copy.h"

#include <algorithm>
#include <set>

#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "sessions/messages/json_object.h"
#include "sessions/watchlists/group_index.h"
#include "sessions/watchlists/list_text.h"

namespace watchlists {
namespace {

std::string mergedFile(std::string_view fileName, std::string target, const std::string& incoming) {
  // The comma matters: the merge changes `target` in place, and its own result is dropped.
  if (fileName != kIndexFile) return MergeListLines(incoming, target, false), target;
  GroupRecords groups = parseIndex(target).groups;
  for (const GroupRecord& group : parseIndex(incoming).groups)
    if (!findGroup(groups, group.title)) groups.push_back(group);
  return indexBytes(groups);
}

// `file` without what `other` has removed since `before`. Local groups are never in a copy, and no removal.
std::string withoutRemoved(std::string_view fileName, const std::string& file, const std::string& before,
                           const std::string& other) {
  // Returned byte for byte, without being parsed and written anew.
  if (before.empty()) return file;
  if (fileName != kIndexFile) {
    const Entries known = parseList(before).entries, kept = parseList(other).entries;
    const std::set<Entry> removable(known.begin(), known.end()), present(kept.begin(), kept.end());
    Entries entries = parseList(file).entries;
    // With `before` A, B and `other` A, B counts as removed, so a file A, B, C becomes A, C. C was
    // unknown before and therefore is an addition.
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
  // An index of this one record, so that it can be merged like any other; an empty text when there
  // are no holdings.
  return holdings ? indexBytes({holdings, 1}) : std::string();
}

// Characters that GBK lacks are left out, which harms no other.
std::optional<messages::JsonObject> readFormulaFile(std::string_view bytes) {
  return messages::JsonObject::parse(clibUtf8ToMultiByte(bytes).view());
}

using Formulas = std::vector<JsonHandle>;

Formulas formulasOf(const std::string& file) {
  // A text that can't be parsed counts as an object without formulas.
  const JsonHandle list = readFormulaFile(file).value_or(messages::JsonObject()).get("formulas");
  const auto all = clibJsonChildren(list);
  return {all.begin(), all.end()};
}

// This text is a formula's identity: two formulas are the same when their whole JSON text is
// equal, not just their names.
std::string textOf(const JsonHandle& formula) { return std::string(clibJsonToText(formula).view()); }

std::set<std::string> textsOf(const Formulas& formulas) {
  std::set<std::string> texts;
  for (const JsonHandle& formula : formulas) texts.insert(textOf(formula));
  return texts;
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
  // Formulas and values are returned as they came; their check is that they parse and have
  // "formulas" as an array or "values" as an object.
  if (fileName == kFormulaFile || fileName == kValuesFile)
    return isFormulaFile(fileName, bytes) ? std::optional(std::string(bytes)) : std::nullopt;
  if (fileName != kIndexFile) {
    const ParsedList list = parseList(bytes);
    return list.isDamaged || list.entries.empty() ? std::nullopt : std::optional(listText(list.entries));
  }
  ParsedIndex index = parseIndex(bytes);
  std::erase_if(index.groups, [](const GroupRecord& group) { return !isSafeTitle(group.title); });
  DedupGroupRecords(index.groups);
  // Stands before the removal of local groups, so an index with nothing but local groups is sound
  // and comes out without records, while one without any safe title gives nothing.
  if (index.isDamaged || index.groups.empty()) return std::nullopt;
  std::erase_if(index.groups, [](const GroupRecord& group) { return isLocalTitle(group.title); });
  return indexBytes(index.groups);
}

std::string arrive(Arrival arrival, std::string_view fileName, const std::string& local, const std::string& copy,
                   const std::string& before) {
  switch (arrival) {
    case Arrival::keep: return local;
    // The holdings record is appended if the copy lacks one; otherwise the copy's own record
    // stays.
    case Arrival::replace: return fileName == kIndexFile ? mergedFile(fileName, copy, holdingsRecord(local)) : copy;
    case Arrival::merge: return mergedFile(fileName, local, copy);
    case Arrival::combine: break;
  }
  // Each side loses what the other has removed. With `before` A, B, local A, C and copy A, B, ours
  // is A, C and theirs is A.
  const std::string ours = withoutRemoved(fileName, local, before, copy);
  const std::string theirs = withoutRemoved(fileName, copy, before, local);
  const bool isEmptyList = fileName != kIndexFile && ours.empty() && theirs.empty();
  // Merging ours into theirs shows whether the copy has it all. In the example that gives A, C,
  // not the copy's A, B, so the result starts from ours: A, C. The test compares bytes, so it
  // needs a copy in the form soundCopy gives.
  return isEmptyList || mergedFile(fileName, theirs, ours) == copy ? copy : mergedFile(fileName, ours, theirs);
}

std::string joinFormulas(const std::string& local, const std::string& copy) {
  const Formulas ours = formulasOf(local);
  const std::set<std::string> own = textsOf(ours), others = textsOf(formulasOf(copy));
  Formulas result = formulasOf(copy);
  bool isAhead = false;
  for (const JsonHandle& formula : ours) {
    // What the server has in the same words needs no change, wherever it stands in the order.
    if (others.contains(textOf(formula))) continue;
    const auto other = std::ranges::find_if(result, [&](const JsonHandle& each) {
      // A formula of the copy is replaced if it has the name, whatever its case, and isn't also
      // one of ours. Suppose we have two different ones named X and the copy has the first: the
      // second is appended instead of overwriting it.
      return equalsIgnoringCase(clibJsonGetText(formula, "acCode"), clibJsonGetText(each, "acCode")) &&
             !own.contains(textOf(each));  // names may repeat
    });
    if (other == result.end())
      result.push_back(formula);
    else
      *other = formula;
    isAhead = true;
  }
  // The copy goes back untouched rather than serialised again. isReordered in the sync run relies
  // on this equality.
  if (!isAhead) return copy;
  const JsonHandle all = clibJsonNewChild(nullptr, {}, JT_ARRAY);
  for (const JsonHandle& formula : result) clibJsonAddChild(all, clibJsonClone(formula));
  auto file = readFormulaFile(copy).value();
  // Just the array is exchanged; the other members of the copy's file stay.
  file.set({{"formulas", all}});
  return clibMultiByteToUtf8(file.json());
}

std::string addedSince(std::string_view fileName, const std::string& before, const std::string& now) {
  // With nothing on the other side, all of `before` counts as removed: `before` A, B and `now` A,
  // C leave C. An empty `before` returns `now` whole, and local groups stay in an index, being
  // exempt from removal.
  return withoutRemoved(fileName, now, before, {});
}

}  // namespace watchlists
