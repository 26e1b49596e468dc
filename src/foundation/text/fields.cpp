/*
 * Cuts GBK texts at separators and looks up values by position or key. Searches go through
 * `findGbk` or advance by `gbkCharacterSize`, so that a second byte that looks like a separator or
 * bracket is passed over. The single-character forms wrap their separator in a view and call the
 * string forms. Trimming and removing blanks may go byte by byte, since space and tab lie below
 * the range of second bytes.
 */
#include "foundation/text/fields.h"

#include <algorithm>

#include "foundation/text/ascii.h"

using namespace foundation;

namespace {

constexpr std::string_view kBlanks = " \t";

std::string_view trimmed(std::string_view text, std::string_view blanks) {
  text = trimLeft(text, blanks);
  // For a text of blanks alone the search gives `npos`, and adding 1 wraps it to 0: an empty view.
  return text.substr(0, text.find_last_not_of(blanks) + 1);
}

// Where the bracket at `open` closes, inner pairs counted.
size_t closingBracket(std::string_view text, size_t open) {
  int depth = 0;
  for (size_t i = open; i < text.size(); i += gbkCharacterSize(text, i)) {
    if (text[i] == '[') ++depth;
    if (text[i] == ']' && --depth == 0) return i;
  }
  return kNotFound;
}

// The text from `begin` to the next separator; without one, to the end.
std::string_view fieldAt(std::string_view text, size_t begin, std::string_view separator) {
  const size_t end = findGbk(text, separator, begin);
  return text.substr(begin, end == kNotFound ? kNotFound : end - begin);
}

}  // namespace

std::string_view clibTrimBlanks(std::string_view text) { return trimmed(text, kBlanks); }
std::string_view clibTrim(std::string_view text) { return trimmed(text, " "); }

TClibStr clibRemoveBlanks(std::string_view text) {
  std::string result(text);
  std::erase_if(result, [](char character) { return kBlanks.find(character) != kNotFound; });
  return TClibStr(std::move(result));
}

bool clibEndsWithChar(std::string_view text, char character) {
  // The check for empty text is needed: size() - 1 would wrap to the same value as `kNotFound` and
  // count as a match.
  return !text.empty() && findLastGbk(text, character) == text.size() - 1;
}

bool equalsIgnoringCase(std::string_view a, std::string_view b) {
  if (a.size() != b.size()) return false;
  for (size_t i = 0, size = 0; i < a.size(); i += size) {
    size = gbkCharacterSize(a, i);
    // Pairs must match exactly, since 81 41 and 81 61 are different characters although their
    // second bytes differ only in case.
    if (size == 1 ? ascii::toLower(a[i]) != ascii::toLower(b[i]) : a.substr(i, size) != b.substr(i, size)) return false;
  }
  return true;
}

std::optional<std::vector<TClibStr>> clibSplitString(std::string_view text, char separator, const SplitRules& rules) {
  return clibSplitByString(text, std::string_view(&separator, 1), rules);
}

std::optional<std::vector<TClibStr>> clibSplitByString(std::string_view text, std::string_view separator,
                                                       const SplitRules& rules) {
  std::vector<TClibStr> parts;
  if (separator.empty()) return parts;
  std::string part;
  // Runs once more at the end of the text to store the last part, so "a," gives "a" and an empty
  // part.
  for (size_t i = 0; i <= text.size();) {
    if (i == text.size() || text.substr(i).starts_with(separator)) {
      // Checked before a part is added: with `most` 2, "a,b" passes, and "a,b,c" stops here at its
      // third part.
      if (parts.size() == rules.most) return rules.stopAtMost ? std::optional(parts) : std::nullopt;
      parts.emplace_back(clibTrimBlanks(part));
      part.clear();
      i += i == text.size() ? 1 : separator.size();
    } else if (rules.brackets && text[i] == '[') {
      const size_t close = closingBracket(text, i);
      if (close == kNotFound) return std::nullopt;
      // "x[a,b]y" becomes the single part "x a,b y". Inner brackets are copied as they stand.
      part.append(" ").append(text, i + 1, close - i - 1).append(" ");
      i = close + 1;
    } else {
      const size_t size = gbkCharacterSize(text, i);
      part.append(text, i, size);
      i += size;
    }
  }
  return parts;
}

TClibStr clibGetField(std::string_view text, int number, char separator) {
  return clibGetFieldByString(text, number, std::string_view(&separator, 1));
}

TClibStr clibGetFieldByString(std::string_view text, int number, std::string_view separator) {
  if (separator.empty()) return {};
  size_t begin = 0;
  for (int passed = 1; passed < number; ++passed) {
    const size_t end = findGbk(text, separator, begin);
    if (end == kNotFound) return {};
    begin = end + separator.size();
  }
  return TClibStr(fieldAt(text, begin, separator));
}

TClibStr clibGetKeyValue(std::string_view text, std::string_view key, std::string_view pairSeparator, char keySeparator,
                         bool trim) {
  const std::string_view separator(&keySeparator, 1);
  while (!text.empty()) {
    const std::string_view pair = fieldAt(text, 0, pairSeparator);
    if (pair.empty()) return {};
    const std::string_view name = fieldAt(pair, 0, separator);
    if (equalsIgnoringCase(clibTrimBlanks(name), key)) {
      // A pair without `keySeparator` is all name; the minimum keeps `begin` inside it, and the
      // value is empty.
      const size_t begin = std::min(name.size() + 1, pair.size());
      // For "k=a=b" the trimmed form gives "a=b", the other only "a".
      return TClibStr(trim ? clibTrimBlanks(pair.substr(begin)) : fieldAt(pair, begin, separator));
    }
    text.remove_prefix(std::min(text.size(), pair.size() + pairSeparator.size()));
  }
  return {};
}
