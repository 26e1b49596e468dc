// `CTcParameterSet`: the fields of one call, each number once, in the order in which they were first set.
//
// A set holds less than 4096 bytes, where an item costs 6 more than its data, and the end 6. A write that doesn't fit
// gives false and marks the set as overflowed: it takes nothing more, and no call is made of it. Values may be
// passwords: they are wiped on destruction.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "crypto/secret_text.h"

class CIXCommon;

class CTcParameterSet {
 public:
  enum class Type { byte = 1, dword = 3, integer = 4, text = 5, bytes = 6, attachment = 7, rawBody = 8 };

  CTcParameterSet() = default;
  CTcParameterSet(const CTcParameterSet& other) { CopyFrom(&other); }
  CTcParameterSet& operator=(const CTcParameterSet&) = delete;

  bool SetByte(std::uint16_t id, std::uint8_t value);
  bool SetDword(std::uint16_t id, std::uint32_t value);
  bool SetInt(std::uint16_t id, std::int32_t value);
  bool SetString(std::uint16_t id, std::string_view text, bool secure = false);
  bool SetFloat(std::uint16_t id, int decimals, double value);  // as a text of at most 31 characters
  bool SetBytes(std::uint16_t id, std::string_view bytes, bool secure, bool base64);
  // For texts, bytes, and the two items that are no fields: the attachment of a record and the body of a raw call.
  bool SetItem(Type type, bool secure, bool base64, std::uint16_t id, std::string_view data);

  // Numbers and texts as a text, other items as an empty one; nothing when there is no such item. Views are valid
  // until the next change.
  std::optional<std::string_view> GetString(std::uint16_t id) const;
  std::int32_t GetInt(std::uint16_t id, std::int32_t otherwise = 0) const;
  std::string_view GetAttachment() const { return firstOf(Type::attachment); }
  std::string_view GetRawBody() const { return firstOf(Type::rawBody); }
  bool IsOverflow() const { return overflow_; }

  // Writes the fields into the present row of a request. Those that its structure lacks are left out.
  void ApplyTo(CIXCommon& record) const;

  void CopyFrom(const CTcParameterSet* other);  // null empties the set
  void Clear() { CopyFrom(nullptr); }

 private:
  struct Item {
    Type type;
    bool secure, base64;
    std::uint16_t id;
    crypto::WipedText data;  // numbers in decimal

    std::size_t size() const;
  };
  const Item* find(std::uint16_t id) const;
  std::string_view firstOf(Type type) const;

  std::vector<Item> items_;
  bool overflow_ = false;
};
