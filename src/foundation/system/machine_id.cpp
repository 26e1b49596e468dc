#include "foundation/system/machine_id.h"

#include <array>
#include <cassert>

#include "crypto/cipher/text_keyed_des.h"
#include "crypto/hex.h"
#include "crypto/secure_random.h"
#include "foundation/config/keys.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"

namespace {

constexpr std::size_t kRecordSize = 260;
constexpr std::size_t kEncipheredSize = 240;
constexpr int kDesMode = 3;

std::string newIdentifier() {
  std::array<std::uint8_t, 16> random;
  crypto::secureRandomBytes(random);
  std::string text = crypto::upperHex(random);
  for (const std::size_t dash : {16, 12, 8}) text.insert(dash, 1, '-');
  return text;
}

// The text between the markers; empty when it isn't a record of ours.
std::string identifierIn(const std::string& record, const std::string& head, const std::string& tail) {
  const std::string text = record.substr(0, record.find('\0'));
  const bool isOurs = text.size() > head.size() + tail.size() && text.starts_with(head) && text.ends_with(tail);
  return isOurs ? text.substr(head.size(), text.size() - head.size() - tail.size()) : "";
}

}  // namespace

std::optional<MachineId> clibLoadMachineIdFile(const std::string& path, bool useKeyPiece, const std::string& head,
                                               const std::string& tail, const std::string& keyText) {
  const auto piece = useKeyPiece ? foundation::Keys().find("MachineIdKeyPiece") : std::string();
  if (!piece) return std::nullopt;
  const CDes3 cipher(keyText + *piece, kDesMode);
  const auto enciphered = [](std::string& record) { return crypto::WritableBytes(record.data(), kEncipheredSize); };

  if (auto record = foundation::readFile(path, kRecordSize); record && record->size() == kRecordSize) {
    cipher.Decrypt(enciphered(*record));
    if (std::string known = identifierIn(*record, head, tail); !known.empty()) return MachineId{known, false};
  }

  const MachineId made{newIdentifier(), true};
  std::string record = head + made.text + tail;
  assert(record.size() < kEncipheredSize);
  record.resize(kRecordSize);
  cipher.Encrypt(enciphered(record));
  const bool mayWrite = !clibFileExists(path) || foundation::setDamagedFileAside(path);
  if (mayWrite) (void)foundation::replaceFile(path, record);  // see the header for what a failure means
  return made;
}
