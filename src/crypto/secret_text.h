// Short secrets such as passwords: never plain in memory for longer than they are used, and wiped on destruction.
#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "crypto/bytes.h"

namespace crypto {

// Overwrites the bytes with zeros, in a way that the compiler can't leave out.
void wipe(WritableBytes bytes);

// A text in the clear that wipes itself when it goes out of use. Keep it as briefly as possible.
class WipedText {
 public:
  WipedText() = default;
  explicit WipedText(std::string_view text) : characters_(text.begin(), text.end()) {}
  WipedText(WipedText&&) noexcept = default;
  WipedText& operator=(WipedText&& other) noexcept;
  ~WipedText() { wipe(characters_); }

  std::string_view view() const { return {characters_.data(), characters_.size()}; }
  operator std::string_view() const { return view(); }
  bool empty() const { return characters_.empty(); }

 private:
  std::vector<char> characters_;  // not a std::string, which stores short texts inline and leaves copies behind
};

// A text that lies in memory under a random mask of its own length, drawn anew at every `set`.
// One thread at a time.
class SecretText {
 public:
  SecretText() = default;
  explicit SecretText(std::string_view text) { set(text); }
  SecretText(SecretText&&) noexcept = default;
  SecretText& operator=(SecretText&& other) noexcept;
  ~SecretText() { clear(); }

  void set(std::string_view text);
  void clear();
  WipedText get() const;
  std::size_t size() const { return masked_.size(); }
  bool empty() const { return masked_.empty(); }

 private:
  std::vector<char> mask_;
  std::vector<char> masked_;
};

}  // namespace crypto

// The secrets of one trading login, in slots 0 to 3. The owner serialises the calls.
class CSandBox {
 public:
  static constexpr unsigned kSlots = 4;
  static constexpr std::size_t SANDBOX_CNT_MAX = 4096;  // a text is shorter than this

  // Forgets every text.
  void Init();

  // False, with the old text kept, for another slot or a text of SANDBOX_CNT_MAX bytes or more.
  bool SetData(unsigned slot, std::string_view text);

  // The first `limit` characters of the slot's text; empty for a slot never written.
  crypto::WipedText GetData(unsigned slot, std::size_t limit = SANDBOX_CNT_MAX) const;

 private:
  std::array<crypto::SecretText, kSlots> slots_;
};
