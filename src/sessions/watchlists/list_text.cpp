/*
 * Converts between the text of a list and its entries, and compares and merges such texts line by
 * line. linesOf cuts a text into trimmed lines, on which parsing, searching and merging are built;
 * entryOf and lineOf translate a single line each way. Merging works on the lines themselves, so a
 * line that is no entry is carried over like the others.
 */
#include "sessions/watchlists/list_text.h"

#include <algorithm>
#include <charconv>
#include <set>

#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "securities/index_codes.h"
#include "securities/market_numbers.h"

namespace watchlists {
namespace {

// Written as a pair, but searched for as a set: either character alone ends a line.
constexpr std::string_view kLineEnd = "\r\n";
constexpr std::size_t kLongestLine = 64;

// The lines are views into `text`, which must outlive them and stay unchanged. In "1600000" CR LF
// the CR at 7 ends the line; the LF at 8 then ends an empty one, which is dropped.
std::vector<std::string_view> linesOf(std::string_view text) {
  std::vector<std::string_view> lines;
  for (std::size_t begin = 0; begin < text.size();) {
    const std::size_t end = std::min(text.find_first_of(kLineEnd, begin), text.size());
    const std::string_view line = clibTrimBlanks(text.substr(begin, end - begin));
    if (!line.empty()) lines.push_back(line);
    begin = end + 1;
  }
  return lines;
}

std::optional<Entry> entryOf(std::string_view wholeLine) {
  // Looks at the whole line, also beyond the 64 bytes used below. As unsigned char, the high bytes
  // of GBK aren't mistaken for negative values.
  if (std::ranges::any_of(wholeLine, [](unsigned char byte) { return byte < ' '; })) return std::nullopt;
  const std::string_view line = wholeLine.substr(0, kLongestLine);
  const std::size_t mark = line.find('#');
  const bool hasMark = mark != std::string_view::npos;
  // "31#00700" has its mark at 2: number "31", code from 3. "1600000" has none: number "1", code
  // from 1.
  const std::string_view number = line.substr(0, hasMark ? mark : 1);
  Entry entry{.code = std::string(line.substr(number.size() + hasMark))};
  const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), entry.market);
  // The number must be used up, so "3x#1" fails, and so does an empty one. from_chars accepts a
  // minus sign, hence the check for negative markets.
  const bool isMarket = error == std::errc() && end == number.data() + number.size() && entry.market >= 0;
  return isMarket && !entry.code.empty() ? std::optional(entry) : std::nullopt;
}

std::string lineOf(const Entry& entry) {
  return std::to_string(entry.market) + (entry.market > securities::kShanghai ? "#" : "") + entry.code;
}

}  // namespace

// Goes through the parser rather than listing forbidden characters. Market 1 with code "6#0" gives
// "16#0", which reads as market 16, so it isn't writable; nor is an empty code.
bool isWritable(const Entry& entry) { return parseList(lineOf(entry)).entries == Entries{entry}; }

std::string listText(std::span<const Entry> entries) {
  std::string text;
  for (const Entry& entry : entries) text.append(lineOf(entry)).append(kLineEnd);
  return text;
}

ParsedList parseList(std::string_view text) {
  ParsedList list;
  for (const std::string_view line : linesOf(text)) {
    if (auto entry = entryOf(line))
      list.entries.push_back(std::move(*entry));
    else
      list.isDamaged = true;
  }
  return list;
}

Entries withoutRepeats(const Entries& entries) {
  Entries unique;
  std::set<Entry> seen;
  // The set answers whether an entry was seen, the vector keeps the original order.
  for (const Entry& entry : entries)
    if (seen.insert(entry).second) unique.push_back(entry);
  return unique;
}

bool FindListLine(std::string_view text, std::string_view line) {
  // `line` loses its line end but isn't trimmed otherwise. An empty one isn't found, as linesOf
  // drops empty lines.
  return std::ranges::count(linesOf(text), line.substr(0, line.find_first_of(kLineEnd))) > 0;
}

bool MergeListLines(std::string_view incoming, std::string& target, bool anyDifference) {
  // oldLines and `known` point into this copy; appending to `target` may move its memory.
  const std::string before = target;
  const auto oldLines = linesOf(before), newLines = linesOf(incoming);
  // Without this the first appended line would run on from an unfinished last one.
  if (!target.empty() && !target.ends_with('\n')) target += kLineEnd;
  std::set<std::string_view> known(oldLines.begin(), oldLines.end());
  bool hasAppended = false;
  for (const std::string_view line : newLines) {
    // Also skips repeats within `incoming`, since each appended line becomes known.
    if (!known.insert(line).second) continue;
    target.append(line).append(kLineEnd);
    hasAppended = true;
  }
  return !oldLines.empty() && (hasAppended || (anyDifference && oldLines != newLines));
}

bool isInCategory(const Entry& entry, std::string_view gbkCategory) {
  constexpr int kHongKongShares[] = {22, 31, 32, 43, 48, 49, 71};
  // The literals below are compared as UTF-8, the category comes in GBK.
  const std::string category = clibMultiByteToUtf8(gbkCategory);
  const bool isIndex = securities::isIndexEntry(entry.market, entry.code);
  if (category == "沪深京") return !isIndex && securities::isMainland(entry.market);
  if (category == "港股") return !isIndex && std::ranges::count(kHongKongShares, entry.market) > 0;
  if (category == "美股") return !isIndex && entry.market == securities::kUnitedStates;
  // Reached by "指数" and by unknown categories: the former takes indexes alone, the latter
  // everything.
  return category != "指数" || isIndex;
}

}  // namespace watchlists
