// Small stores of byte strings that are known by a number.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Values of cache fields: saved from the answers of a server, sent again with later requests.
// The order is that in which the ids first came.
class CWtCache {
 public:
  using Item = std::pair<std::uint16_t, std::string>;

  // Replaces what was stored under the id. False for more than 65535 bytes.
  bool SetItem(std::uint16_t id, std::string_view bytes);
  std::optional<std::string_view> GetItem(std::uint16_t id) const;

  std::vector<Item>::const_iterator begin() const { return items_.begin(); }
  std::vector<Item>::const_iterator end() const { return items_.end(); }
  bool IsEmpty() const { return items_.empty(); }

 private:
  std::vector<Item> items_;
};

// The same in a caller's bytes, {u16 id, u16 length, value} for each. What is stored once stays.
struct CookieStore {
  std::string bytes;
  std::size_t capacity = 0;

  // False when there is no room, the bytes are damaged, or the id is there and duplicates aren't allowed.
  bool Add(std::uint16_t id, std::string_view value, bool allowDuplicates);
  std::optional<CWtCache> items() const;  // nothing when the bytes are damaged
};

// Tagged items in one block, as they travel in the packets of the trading centre and lie in its cache files:
//
//   u8        number of items n, 0 to 255
//   5 x E     u8 tag, u32 length; E is n rounded up to a multiple of 4, at least 4; spare entries are zero
//   ...       the items' bytes without gaps, in the order of the entries
class CPolymer {
 public:
  // `capacity` bounds the whole block for writers whose packet has a fixed size.
  explicit CPolymer(std::size_t capacity = SIZE_MAX) : capacity_(capacity) {}

  // Takes over a block. False, with the container empty, when it isn't exactly one whole block.
  bool Attach(std::string_view block);
  std::string GetBlock() const;
  std::size_t GetUsedSize() const { return blockSize(items_.size()) + payload_; }

  // Replaces the item of that tag, or adds one. False, with nothing changed, when the block would be too large.
  bool SetItem(std::uint8_t tag, std::string_view bytes);
  // A text with the zero byte that ends it. `maximum` above 0 bounds both: what is longer is cut.
  bool SetString(std::uint8_t tag, std::string_view text, std::size_t maximum = 0);

  bool HasItem(std::uint8_t tag) const { return GetItem(tag).has_value(); }
  // Valid until the next change.
  std::optional<std::string_view> GetItem(std::uint8_t tag) const;
  // An item up to its first zero byte; empty when there is none.
  std::string_view GetString(std::uint8_t tag) const;

 private:
  static std::size_t blockSize(std::size_t count);

  std::size_t capacity_;
  std::size_t payload_ = 0;
  std::vector<std::pair<std::uint8_t, std::string>> items_;
};
