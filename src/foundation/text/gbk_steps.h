// Walks a GBK text by characters.
//
// A byte 81-FE followed by one of 40-FE is one character. Its second byte may look like a letter, `|` or `\`
// (東 is 96 7C, 誠 is D5 5C), so whoever searches, splits or changes bytes has to step over it.
#pragma once

#include <cstddef>
#include <string_view>
#include <vector>

namespace foundation {

constexpr size_t kNotFound = std::string_view::npos;

constexpr bool isGbkLead(char byte) { return static_cast<unsigned char>(byte) - 0x81u <= 0xFE - 0x81u; }
constexpr bool isGbkTrail(char byte) { return static_cast<unsigned char>(byte) - 0x40u <= 0xFE - 0x40u; }

// Bytes of the character at `position`, which lies inside the text: 2 for a pair, else 1.
constexpr size_t gbkCharacterSize(std::string_view text, size_t position) {
  return isGbkLead(text[position]) && position + 1 < text.size() && isGbkTrail(text[position + 1]) ? 2 : 1;
}

// The first character at or after `start` whose first byte is `character`. `start` begins a character.
constexpr size_t findGbk(std::string_view text, char character, size_t start = 0) {
  if (!isGbkTrail(character)) return text.find(character, start);  // no second byte looks like it
  for (size_t i = start; i < text.size(); i += gbkCharacterSize(text, i))
    if (text[i] == character) return i;
  return kNotFound;
}

constexpr size_t findGbk(std::string_view text, std::string_view part, size_t start = 0) {
  if (part.empty() || !isGbkTrail(part.front())) return text.find(part, start);
  for (size_t i = findGbk(text, part.front(), start); i != kNotFound;
       i = findGbk(text, part.front(), i + gbkCharacterSize(text, i)))
    if (text.substr(i, part.size()) == part) return i;
  return kNotFound;
}

constexpr size_t findLastGbk(std::string_view text, char character) {
  size_t last = kNotFound;
  for (size_t i = findGbk(text, character); i != kNotFound; i = findGbk(text, character, i + gbkCharacterSize(text, i)))
    last = i;
  return last;
}

// The parts between separators, untouched; one more than there are separators. They point into `text`.
inline std::vector<std::string_view> splitGbk(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  size_t begin = 0;
  for (size_t end; (end = findGbk(text, separator, begin)) != kNotFound; begin = end + 1)
    parts.push_back(text.substr(begin, end - begin));
  parts.push_back(text.substr(begin));
  return parts;
}

// The whole characters that fit into `bytes` bytes.
constexpr std::string_view leftGbk(std::string_view text, size_t bytes) {
  if (text.size() <= bytes) return text;
  size_t end = 0;
  for (size_t next = 0; next <= bytes; next += gbkCharacterSize(text, next)) end = next;
  return text.substr(0, end);
}

// A text that was cut by bytes, without the half character that this may have left at its end.
constexpr std::string_view withoutHalfGbk(std::string_view text) {
  for (size_t i = 0; i < text.size(); i += gbkCharacterSize(text, i))
    if (i + 1 == text.size() && isGbkLead(text[i])) return text.substr(0, i);
  return text;
}

// Takes the characters of `unwanted`, single bytes below 80, from both ends.
constexpr std::string_view trimLeft(std::string_view text, std::string_view unwanted) {
  const size_t begin = text.find_first_not_of(unwanted);
  return begin == kNotFound ? std::string_view() : text.substr(begin);
}
constexpr std::string_view trimRightGbk(std::string_view text, std::string_view unwanted) {
  size_t end = 0;
  for (size_t i = 0; i < text.size();) {
    const size_t size = gbkCharacterSize(text, i);
    if (size == 2 || unwanted.find(text[i]) == kNotFound) end = i + size;
    i += size;
  }
  return text.substr(0, end);
}

}  // namespace foundation
