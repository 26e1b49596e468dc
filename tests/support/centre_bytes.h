// Pieces of a trading centre's packets, written without the code that reads them.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "crypto/hex.h"

namespace centre_bytes {

// Bytes from a text such as "0e 01 00".
inline std::string hex(std::string text) {
  // Only blanks are dropped, so the digits may be grouped at will.
  std::erase(text, ' ');
  return crypto::bytesFromHex(text).value();
}
inline std::string zeros(std::size_t count) { return std::string(count, '\0'); }
// Low byte first: 0x010e gives 0e 01. Higher bits are cut off, which le32 relies on when it hands
// over the whole number.
inline std::string le16(std::size_t number) { return {char(number), char(number >> 8)}; }
inline std::string le32(std::size_t number) { return le16(number) + le16(number >> 16); }
inline std::string counted(const std::string& bytes) { return le32(bytes.size()) + bytes; }

using Items = std::vector<std::pair<int, std::string>>;
// A count byte, then slots of five bytes each (tag and length), then the contents in the same
// order.
inline std::string block(const Items& items) {
  std::string slots(1, char(items.size())), bytes;
  for (const auto& [tag, item] : items) {
    slots += char(tag) + le32(item.size());
    bytes += item;
  }
  // The slots are filled up with zeros to a multiple of four, at least four. Five items take eight
  // slots, so the contents start at byte 41; no items still give 21 bytes.
  slots.resize(1 + 5 * std::max<std::size_t>((items.size() + 3) / 4 * 4, 4));
  return slots + bytes;
}

// Structures with their fields. Titles are "T" and the number; the value of `cachedField` is sent back with later
// calls.
using Structures = std::vector<std::pair<int, std::vector<int>>>;
// A field that several structures share is described once but listed under each of them. The count
// of fields leads the result, so it is written after the loop.
inline std::string dictionary(const Structures& structures, int cachedField = 0) {
  std::vector<int> known;
  std::string fields, lists;
  for (const auto& [structure, ids] : structures) {
    lists += le16(ids.size()) + le16(structure);
    for (const int id : ids) {
      lists += le16(id);
      if (std::ranges::count(known, id) > 0) continue;
      known.push_back(id);
      const std::string title = "T" + std::to_string(id);
      fields +=
          le16(id) + hex("0a 01 0000") + title + zeros(21 - title.size()) + '\1' + char(id == cachedField) + zeros(6);
    }
  }
  return le16(known.size()) + fields + le16(structures.size()) + lists;
}

// Bodies of answers.
inline std::string keyAnswer(const std::string& key, const Items& items) {
  // The key is padded to 516 bytes, so the counted block starts at offset 518. A longer key makes
  // the subtraction wrap, and the string throws.
  return le16(key.size()) + key + zeros(516 - key.size()) + counted(block(items));
}
inline std::string loginAnswer(const std::string& record) { return le32(0) + le32(7) + le32(0) + counted(record); }
inline std::string dictionaryAnswer(const Items& items) { return le32(2) + le32(1) + counted(block(items)); }
inline std::string callAnswer(const std::string& record) { return le32(0) + counted(record); }
// The code stands at offset 16 and the text at 22, ended by a zero byte.
inline std::string errorNotice(int code, const std::string& text) {
  return zeros(16) + le32(std::size_t(code)) + zeros(2) + text + '\0';
}

}  // namespace centre_bytes
