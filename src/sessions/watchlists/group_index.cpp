/*
 * Turns the group index into records and back, and holds the rules for titles. `groupRecord` and
 * `indexBytes` cut texts by the same function, so a record made by the first is written without
 * further loss. `parseIndex` leaves out what it can't use and marks the index as damaged, which
 * also serves to test a record before it is stored.
 */
#include "sessions/watchlists/group_index.h"

#include <algorithm>
#include <set>

#include "foundation/system/safe_path.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"

namespace watchlists {
namespace {

constexpr std::size_t kFieldSize = 50, kRecordSize = 120;

// Stops below 50 bytes, so that a zero always fits behind the text. A byte from 0x80 on starts a
// character of two bytes: after 48 letters such a character would end at 50, so the text is cut to
// 48.
std::string_view fittedText(std::string_view gbk) {
  std::size_t size = 0;
  while (size < gbk.size()) {
    const std::size_t next = size + (static_cast<unsigned char>(gbk[size]) >= 0x80 ? 2 : 1);
    if (next >= kFieldSize) break;
    size = next;
  }
  return gbk.substr(0, size);
}

// A field without a zero comes back whole, with 50 bytes, and is then refused by `isFieldText`.
std::string_view textOfField(std::string_view field) { return field.substr(0, field.find('\0')); }

bool isFieldText(std::string_view text) {
  return text.size() < kFieldSize && std::ranges::none_of(text, [](unsigned char byte) { return byte < ' '; });
}

}  // namespace

GroupRecord groupRecord(std::string_view name, std::string_view title) {
  return {.name = std::string(fittedText(name)), .title = std::string(fittedText(title))};
}

// 250 bytes give two records, and the 10 left over mark the index as damaged. An empty file is a
// sound index without groups.
ParsedIndex parseIndex(std::string_view bytes) {
  ParsedIndex index{.isDamaged = bytes.size() % kRecordSize != 0};
  for (; bytes.size() >= kRecordSize; bytes.remove_prefix(kRecordSize)) {
    const std::string_view name = textOfField(bytes.substr(0, kFieldSize));
    const std::string_view title = textOfField(bytes.substr(kFieldSize, kFieldSize));
    std::string cloudBytes(bytes.substr(2 * kFieldSize, kRecordSize - 2 * kFieldSize));
    // Only zeros at the end go; `indexBytes` puts them back. Bytes that are all zero become an
    // empty string, equal to that of a new record.
    cloudBytes.erase(cloudBytes.find_last_not_of('\0') + 1);
    if (!name.empty() && isFieldText(name) && isFieldText(title))
      index.groups.push_back({std::string(name), std::string(title), cloudBytes});
    else
      index.isDamaged = true;
  }
  return index;
}

std::string indexBytes(std::span<const GroupRecord> groups) {
  std::string bytes;
  for (const GroupRecord& group : groups) {
    const std::size_t start = bytes.size();
    // `resize` fills up with zeros to the start of the next field. For the cloud bytes below it
    // also cuts off what exceeds 20.
    bytes.append(fittedText(group.name)).resize(start + kFieldSize);
    bytes.append(fittedText(group.title)).resize(start + 2 * kFieldSize);
    bytes.append(group.cloudBytes).resize(start + kRecordSize);
  }
  return bytes;
}

void DedupGroupRecords(GroupRecords& groups) {
  std::set<std::string> titles;
  std::erase_if(groups, [&](const GroupRecord& group) { return !titles.insert(group.title).second; });
}

// Points into `groups`, so it is valid only until records are added or erased.
GroupRecord* findGroup(GroupRecords& groups, std::string_view title) {
  const auto found =
      std::ranges::find_if(groups, [&](const GroupRecord& group) { return equalsIgnoringCase(group.title, title); });
  return found == groups.end() ? nullptr : &*found;
}

// The second byte of a GBK character may be that of a back-slash: the test is made on the file's real name.
bool isSafeTitle(std::string_view title) {
  return !title.starts_with('.') && foundation::isSafeName(clibMultiByteToUtf8(title));
}

std::string safeTitle(std::string_view printableTitle) {
  std::string title(printableTitle);
  std::ranges::replace_if(
      title,
      [](char c) {
        return c != '.' && !foundation::isSafeName({&c, 1});
      },
      '_');
  // A dot is allowed inside a title but not in front, where `isSafeTitle` refuses it: ".A" becomes
  // "_A".
  if (title.starts_with('.')) title.front() = '_';
  return title;
}

bool IsPrintableAscii(std::string_view text) {
  // A byte of a GBK character fails whether `char` is signed or not: it is either negative or
  // above '~'. Empty text passes.
  return std::ranges::all_of(text, [](char c) { return c >= ' ' && c <= '~'; });
}

bool isHistoryTitle(std::string_view title) {
  return equalsIgnoringCase(title, "zjll") || equalsIgnoringCase(title, "hqggzjll");
}

bool isLocalTitle(std::string_view title) { return isHistoryTitle(title) || equalsIgnoringCase(title, kHoldingsTitle); }

std::string MakeStatusName(std::string_view name) {
  // A name with "_" is taken to be complete, so a second call changes nothing: "YH" gives "YH_3",
  // and that stays "YH_3".
  if (name.find('_') != std::string_view::npos) return std::string(name);
  return std::string(name) + (name == kDefaultTitle ? "_1" : name == kIndexFile ? "_2" : "_3");
}

}  // namespace watchlists
