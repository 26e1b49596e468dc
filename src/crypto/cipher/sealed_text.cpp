#include "crypto/cipher/sealed_text.h"

#include <cassert>

#include "crypto/cipher/text_keyed_des.h"

namespace {

constexpr std::size_t kHead = 2;
constexpr int kSingleDes = 1;

std::size_t paddedSize(std::size_t length) { return (length + 7) / 8 * 8; }

std::string masked(crypto::Bytes bytes, std::uint8_t mask) {
  std::string result;
  for (const std::uint8_t byte : bytes) result += char(byte ^ mask);
  return result;
}

}  // namespace

std::string DESUnsealBlob(crypto::Bytes blob, std::uint8_t mask, std::size_t limit) {
  if (blob.size() < kHead) return {};
  const std::size_t keyLength = blob[0], length = blob[1];
  if (blob.size() != kHead + keyLength + paddedSize(length) || length > limit) return {};
  std::string text = masked(blob.subspan(kHead + keyLength), mask);
  CDes3(masked(blob.subspan(kHead, keyLength), mask), kSingleDes).Decrypt(text);
  text.resize(length);
  return text;
}

std::string DESSealBlob(std::string_view text, std::string_view keyText, std::uint8_t mask) {
  assert(text.size() <= 255 && keyText.size() <= 255);
  std::string enciphered(text);
  enciphered.resize(paddedSize(text.size()));
  CDes3(keyText, kSingleDes).Encrypt(enciphered);
  return std::string{char(keyText.size()), char(text.size())} + masked(keyText, mask) + masked(enciphered, mask);
}
