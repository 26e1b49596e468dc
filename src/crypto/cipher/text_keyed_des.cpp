#include "crypto/cipher/text_keyed_des.h"

#include <algorithm>
#include <cstring>

#include "crypto/secret_text.h"

using crypto::Direction;

namespace {

constexpr std::size_t kLongestText = 259;

constexpr std::array<std::uint8_t, 24> kStartValue = {0x01, 0x23, 0x45, 0x67, 0x89, 0xab, 0xcd, 0xef,
                                                      0xfe, 0xdc, 0xba, 0x98, 0x76, 0x54, 0x32, 0x10,
                                                      0x89, 0xab, 0xcd, 0xef, 0x01, 0x23, 0x45, 0x67};

// `parts` keys of 8 bytes out of 24; one or two keys serve as (a, b, a).
crypto::WideDesSchedule scheduleOf(const std::array<std::uint8_t, 24>& keys, std::size_t parts, Direction direction) {
  return crypto::wideDesSchedule(&keys[0], &keys[8], parts == 3 ? &keys[16] : &keys[0], direction);
}

std::array<std::uint8_t, 24> deriveKey(std::string_view text, std::size_t parts) {
  const crypto::WideDesSchedule mixing = scheduleOf(kStartValue, parts, Direction::encrypt);
  std::array<std::uint8_t, 24> key = kStartValue;
  do {
    const std::string_view piece = text.substr(0, parts * 8);
    text.remove_prefix(piece.size());
    for (std::size_t i = 0; i < piece.size(); ++i) key[i] ^= piece[i] & 0x7f;
    crypto::wideDesBlock(key.data(), parts, mixing);
  } while (!text.empty());
  return key;
}

}  // namespace

CDes3::~CDes3() {
  crypto::wipe({&encrypting_, sizeof encrypting_});
  crypto::wipe({&decrypting_, sizeof decrypting_});
}

void CDes3::SetKeyText(std::string_view keyText, int mode) {
  keyText = keyText.substr(0, std::min(keyText.find('\0'), kLongestText));
  parts_ = mode == 0 || mode == 1 ? 1 : mode == 2 ? 2 : 3;
  std::array<std::uint8_t, 24> key = deriveKey(keyText, parts_);
  encrypting_ = scheduleOf(key, parts_, Direction::encrypt);
  decrypting_ = scheduleOf(key, parts_, Direction::decrypt);
  crypto::wipe(key);
}

bool CDes3::Crypt(crypto::WritableBytes data, const crypto::WideDesSchedule& schedule) const {
  if (data.size() % GetBlockSize() != 0) return false;
  for (std::size_t i = 0; i < data.size(); i += GetBlockSize()) {
    if (parts_ == 1)
      crypto::desBlock(&data[i], schedule.first);
    else
      crypto::wideDesBlock(&data[i], parts_, schedule);
  }
  return true;
}

void T3DES::EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  std::memmove(out, in, count * BlockSize());
  engine_.Encrypt({out, count * BlockSize()});
}

void T3DES::DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) {
  std::memmove(out, in, count * BlockSize());
  engine_.Decrypt({out, count * BlockSize()});
}
