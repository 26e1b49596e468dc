#include "foundation/config/stored_text.h"

#include <optional>

#include "crypto/cipher/blowfish.h"
#include "foundation/config/keys.h"
#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/system/replace_file.h"

namespace foundation {
namespace {

constexpr std::size_t kBlock = 8;
constexpr std::size_t kFewestZeros = 3;

// Without its key nothing can be enciphered.
std::optional<CBlowfish> configurationCipher() {
  const auto key = Keys().find("ConfigFileKey");
  if (!key) return std::nullopt;
  return CBlowfish(*key);
}

bool decipher(std::string& content) {
  const auto cipher = configurationCipher();
  if (!cipher || !cipher->Decrypt(content)) return false;
  // Under a wrong key, and in a plain file, there is noise where the zero bytes belong.
  if (!content.ends_with(std::string(kFewestZeros, '\0'))) return false;
  content.resize(content.find('\0'));
  return true;
}

}  // namespace

StoredText readStoredText(const std::string& path, bool enciphered) {
  std::optional<std::string> content = readFile(path);
  if (!content) return {{}, clibFileExists(path)};
  if (enciphered && !content->empty() && !decipher(*content)) return {{}, true};
  return {std::move(*content), false};
}

bool writeStoredText(const std::string& path, std::string_view text, bool enciphered) {
  std::string content(text);
  if (enciphered) {
    const auto cipher = configurationCipher();
    content.resize((text.size() + kFewestZeros + kBlock - 1) / kBlock * kBlock);
    if (!cipher || !cipher->Encrypt(content)) return false;
  }
  clibCreateDirectories(clibGetParentDir(path), 0700);
  return replaceFile(path, content) == ReplaceResult::done;
}

}  // namespace foundation
