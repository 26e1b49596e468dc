/*
 * Turns list and index files into entries and groups and back, with the maps lists_ and indexes_
 * in front of the disk. A read answers from its map if it can; otherwise it goes through read(), a
 * parser and, for damage, a repair that is written back. Every write passes through write(), which
 * puts noted damaged bytes aside first, and the maps follow after it has succeeded. Both maps are
 * keyed by the path in the spelling the caller gave, even when the file was found under another
 * one.
 */
#include "sessions/watchlists/list_store.h"

#include <algorithm>
#include <array>
#include <filesystem>

#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/ascii.h"
#include "foundation/text/gbk.h"
#include "securities/market_numbers.h"

namespace watchlists {
namespace {

constexpr std::uint64_t kLargestFile = 16 << 20;

std::string listPath(const std::string& folder, std::string_view title) {
  return folder + clibMultiByteToUtf8(title) + ".blk";
}

// Files from systems that ignore case may be spelled otherwise than their group. The given spelling comes first.
std::array<std::string, 3> listPaths(const std::string& folder, std::string_view title) {
  const std::string given = clibMultiByteToUtf8(title);
  std::string upper = given, lower = given;
  for (char& c : upper) c = ascii::toUpper(c);
  for (char& c : lower) c = ascii::toLower(c);
  return {folder + given + ".blk", folder + upper + ".blk", folder + lower + ".blk"};
}

// symlink_status doesn't follow links, so a link to nowhere isn't missing. A failure such as a
// denied folder gives another type than not_found, and read() then tries the file instead of
// taking it for empty.
bool isMissing(const std::string& path) {
  std::error_code error;
  return std::filesystem::symlink_status(path, error).type() == std::filesystem::file_type::not_found;
}

// The last line may lack its line end, but a truncated code counts as damage: it would be a row that never gets a
// quote.
bool endsInsideCode(std::string_view text, const Entries& entries) {
  constexpr std::size_t mainlandCodeLength = 6;
  // A text that stops at "1600" parses as market 1 with code "600": three characters of six, at
  // the very end. With a line end after it, the same line is left alone, because the text no
  // longer ends with the code.
  return !entries.empty() && securities::isMainland(entries.back().market) &&
         entries.back().code.size() < mainlandCodeLength && text.ends_with(entries.back().code);
}

}  // namespace

std::optional<Entries> ListStore::ReadListFile(const std::string& folder, std::string_view title) {
  if (!isSafeTitle(title)) return std::nullopt;
  const auto paths = listPaths(folder, title);
  const std::string& path = paths.front();
  if (const auto kept = lists_.find(path); kept != lists_.end()) return kept->second;

  // If no spelling exists, the given path is read, which yields an empty text and so an empty
  // list.
  const auto present = std::ranges::find_if_not(paths, isMissing);
  const auto text = read(present == paths.end() ? path : *present);
  if (!text) return std::nullopt;
  ParsedList list = parseList(*text);
  // The parser has taken the cut line for an entry, so it has to go before the repaired text is
  // written.
  if (endsInsideCode(*text, list.entries)) {
    list.entries.pop_back();
    list.isDamaged = true;
  }
  // Must come before write(), which saves the bytes noted here as the .bad file.
  if (list.isDamaged) noteDamage(path, *text);
  // A sound file without a last line end is rewritten too: "1600000" becomes "1600000" CR LF. If
  // the write fails, the entries are still returned.
  if (list.isDamaged || (!text->empty() && !text->ends_with('\n'))) write(path, listText(list.entries));
  // After a missing or empty file nothing is stored, so the next read looks at the disk again.
  if (!text->empty()) lists_[path] = list.entries;
  return list.entries;
}

bool ListStore::WriteListFile(const std::string& folder, std::string_view title, const Entries& entries) {
  const std::string path = listPath(folder, title);
  if (!isSafeTitle(title) || !write(path, listText(entries))) return false;
  if (entries.empty())
    lists_.erase(path);
  else
    lists_[path] = entries;
  return true;
}

void ListStore::removeList(const std::string& folder, std::string_view title, const GroupRecords& others) {
  if (!isSafeTitle(title)) return;
  for (const std::string& path : listPaths(folder, title)) {
    // Removing "ab" while another group is called "AB" deletes ab.blk and leaves AB.blk, along
    // with its entries in memory.
    if (std::ranges::any_of(others, [&](const GroupRecord& other) { return listPath(folder, other.title) == path; }))
      continue;
    std::error_code error;
    std::filesystem::remove(path, error);
    lists_.erase(path);
  }
}

std::optional<GroupRecords> ListStore::readIndex(const std::string& folder) {
  const std::string path = folder + std::string(kIndexFile);
  if (const auto kept = indexes_.find(path); kept != indexes_.end()) return kept->second;

  const auto bytes = read(path);
  if (!bytes) return std::nullopt;
  ParsedIndex index = parseIndex(*bytes);
  // Comes before the repair and the caching, so both get the index without repeats. Repeats alone
  // don't cause a rewrite.
  DedupGroupRecords(index.groups);
  if (index.isDamaged) {
    noteDamage(path, *bytes);
    write(path, indexBytes(index.groups));
  }
  if (!bytes->empty()) indexes_[path] = index.groups;
  return index.groups;
}

bool ListStore::writeIndex(const std::string& folder, GroupRecords groups) {
  const std::string path = folder + std::string(kIndexFile);
  DedupGroupRecords(groups);
  // On failure the map keeps the groups that the disk still has.
  if (!write(path, indexBytes(groups))) return false;
  if (groups.empty())
    indexes_.erase(path);
  else
    indexes_[path] = std::move(groups);
  return true;
}

// damaged_ and unreadable_ stay: the first may hold bytes that aren't in a .bad file yet, the
// second prevents telling the same trouble twice.
void ListStore::forget() {
  lists_.clear();
  indexes_.clear();
}

std::optional<std::string> ListStore::read(const std::string& path) {
  auto bytes = isMissing(path) ? std::string() : foundation::readFile(path, kLargestFile);
  // A successful read clears the mark, so a later failure of the same file is told again.
  if (bytes)
    unreadable_.erase(path);
  else if (unreadable_.insert(path).second)
    tell(FileTrouble::unreadable, path);
  return bytes;
}

bool ListStore::write(const std::string& path, const std::string& bytes) {
  // The order matters: if the damaged bytes can't be put aside, the && stops before the file is
  // replaced.
  const bool isWritten = clibCreateDirectories(std::filesystem::path(path).parent_path(), 0700) &&
                         keepDamagedBytes(path) &&
                         foundation::replaceFile(path, bytes) == foundation::ReplaceResult::done;
  if (!isWritten) tell(FileTrouble::unwritable, path);
  return isWritten;
}

void ListStore::noteDamage(const std::string& path, const std::string& bytes) {
  // insert_or_assign keeps the latest bytes but reports true for a new path alone, so damage is
  // told once until keepDamagedBytes has dropped the entry.
  if (damaged_.insert_or_assign(path, bytes).second) tell(FileTrouble::damaged, path);
}

// Copied, not renamed, so that the list exists at every moment.
bool ListStore::keepDamagedBytes(const std::string& path) {
  const auto bytes = damaged_.find(path);
  if (bytes == damaged_.end()) return true;
  // On failure the bytes stay in damaged_, and the next write of this path tries again.
  if (foundation::replaceFile(path + ".bad", bytes->second) != foundation::ReplaceResult::done) return false;
  damaged_.erase(bytes);
  return true;
}

void ListStore::tell(FileTrouble trouble, const std::string& path) const {
  onTrouble_(trouble, std::filesystem::path(path).filename());
}

}  // namespace watchlists
