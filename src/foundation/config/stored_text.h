// The bytes of configuration files, plain or enciphered.
//
// An enciphered file is the text, a zero byte and 2 to 9 further ones up to a multiple of 8, under Blowfish, block by
// block, with the key `ConfigFileKey`.
#pragma once

#include <string>
#include <string_view>

namespace foundation {

struct StoredText {
  std::string text;        // empty for a missing file
  bool isDamaged = false;  // there is a file, but it can't be read or deciphered
};

StoredText readStoredText(const std::string& path, bool enciphered);

// Replaces the file whole, and makes its folder when that is missing. False leaves the old file.
[[nodiscard]] bool writeStoredText(const std::string& path, std::string_view text, bool enciphered);

}  // namespace foundation
