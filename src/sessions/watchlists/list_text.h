// The text of a watch list (`*.blk`): one security a line, newest first, in GBK, without a header.
//
//   1600000 CR LF     markets 0 and 1: the digit, then the code
//   31#00700 CR LF    every other market: its number, "#", the code
#pragma once

#include <compare>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace watchlists {

struct Entry {
  int market = 0;
  std::string code{};

  friend auto operator<=>(const Entry&, const Entry&) = default;
};
using Entries = std::vector<Entry>;

// Whether the entry has a line that reads as the same entry again.
bool isWritable(const Entry& entry);
std::string listText(std::span<const Entry> entries);

struct ParsedList {
  Entries entries{};       // in the order of the text, with repeats
  bool isDamaged = false;  // some lines are no entries; they are left out
};
// Any line end is accepted, the last line needs none, and empty lines are skipped.
ParsedList parseList(std::string_view text);
// Keeps the first of equal entries.
Entries withoutRepeats(const Entries& entries);

// Whether `line`, with or without its line end, is a whole line of `text`.
bool FindListLine(std::string_view text, std::string_view line);

// Appends the lines of `incoming` that `target` lacks. True when the merge counts as a change: something was appended
// or, with `anyDifference`, the two lists differed at all. Filling an empty target is no change.
bool MergeListLines(std::string_view incoming, std::string& target, bool anyDifference);

// The categories are "沪深京", "港股", "美股" and "指数"; any other text accepts every entry.
bool isInCategory(const Entry& entry, std::string_view gbkCategory);

}  // namespace watchlists
