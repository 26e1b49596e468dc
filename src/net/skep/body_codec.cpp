#include "net/skep/body_codec.h"

#include "foundation/bytes/compressed.h"
#include "net/skep/transaction.h"

namespace net {
namespace {

constexpr uint8_t kZlib = 3;

// Fills the last block up with zero bytes.
void fillUp(std::string& body, size_t block) { body.resize((body.size() + block - 1) / block * block); }

}  // namespace

void BodyCodec::SetCompression(uint32_t mode, size_t minimum) {
  mode_ = mode;
  minimum_ = minimum;
}

std::optional<BodyCoding> BodyCodec::EncodeBody(std::string& packet, size_t bodyAt, uint16_t requestFlags,
                                                uint8_t cipher, size_t limit) {
  if (bodyAt > packet.size()) return std::nullopt;
  const bool large = mode_ > 1 || (mode_ == 1 && packet.size() - bodyAt >= minimum_);
  BodyCoding coding;
  coding.compression = large || (requestFlags & skep_flag::compress) ? kZlib : 0;
  coding.cipher = requestFlags & skep_flag::noCipher ? 0 : cipher;

  if (coding != BodyCoding{}) {
    std::string body = packet.substr(bodyAt);
    if (coding.compression == kZlib) body = foundation::compressed(body);
    if (!encipher(body, coding.cipher)) return std::nullopt;
    packet.replace(bodyAt, std::string::npos, body);
  }
  if (packet.size() - bodyAt > limit) return std::nullopt;
  return coding;
}

bool BodyCodec::DecodeBody(std::string& packet, size_t bodyAt, BodyCoding coding, size_t limit) {
  if (bodyAt > packet.size() || (coding.compression != 0 && coding.compression != kZlib)) return false;
  if (coding != BodyCoding{}) {
    std::string body = packet.substr(bodyAt);
    if (!decipher(body, coding.cipher)) return false;
    if (coding.compression == kZlib) {
      std::optional<std::string> plain = foundation::uncompressed(body, limit);
      if (!plain) return false;
      body = std::move(*plain);
    }
    packet.replace(bodyAt, std::string::npos, body);
  }
  return packet.size() - bodyAt <= limit;
}

bool BodyCodec::encipher(std::string& body, uint8_t cipher) {
  switch (cipher) {
    case 0: return true;
    case 1: return SessionEncrypt(body);
    case 2: fillUp(body, 8); return Type2Encrypt(body);
    case 3: fillUp(body, 48); return Type3Encrypt(body);
    default: return false;
  }
}

bool BodyCodec::decipher(std::string& body, uint8_t cipher) {
  switch (cipher) {
    case 0: return true;
    case 1: return SessionDecrypt(body);
    case 2: return Type2Decrypt(body);
    case 3: return Type3Decrypt(body);
    default: return false;
  }
}

}  // namespace net
