#include "ix/value_codec.h"

#include <array>

#include "crypto/cipher/blowfish.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/config/keys.h"
#include "foundation/text/base64.h"
#include "foundation/text/gbk_steps.h"
#include "ix/error_report.h"

namespace ix {
namespace {

constexpr char kNoLetter = 0;
constexpr std::string_view kControlLetters = "012345678tnbcref";  // for the bytes 00 to 0F
constexpr std::size_t kBlockSize = 8;
constexpr std::size_t kMaxSealed = 65526;

constexpr char letterOf(char byte) {
  if (byte == '\\') return '\\';
  if (byte == '|') return 's';
  return static_cast<unsigned char>(byte) < kControlLetters.size() ? kControlLetters[std::size_t(byte)] : kNoLetter;
}

constexpr std::optional<char> byteOf(char letter) {
  if (letter == '\\') return '\\';
  if (letter == 's') return '|';
  const std::size_t byte = kControlLetters.find(letter);
  return byte == std::string_view::npos ? std::nullopt : std::optional(char(byte));
}

// Secure values are few, a password or two in a request: the cipher isn't kept. Without a key it refuses.
CBlowfish secureFieldCipher() {
  const std::optional<std::string> key = foundation::Keys().find("SecureFieldKey");
  return key ? CBlowfish(crypto::Bytes(key->c_str(), key->size() + 1)) : CBlowfish();  // with its zero byte
}

bool seal(std::string& value) {
  if (value.size() > kMaxSealed) return false;
  foundation::ByteWriter out;
  out.u16(std::uint16_t(value.size()));
  out.append(value);
  out.zeros((kBlockSize - out.size() % kBlockSize) % kBlockSize);
  value = out.take();
  return secureFieldCipher().Encrypt(value);
}

bool unseal(std::string& value) {
  if (value.empty() || value.size() % kBlockSize != 0) return refuse("CIXCommon::IXDecode", "长度不正确,解密失败");
  if (!secureFieldCipher().Decrypt(value)) return refuse("CIXCommon::IXDecode", "解密失败");
  foundation::ByteReader in(value);
  const std::string plain(in.bytes(in.u16()));
  if (!in.ok()) return refuse("CIXCommon::IXDecode", "解密长度异常");
  value = plain;
  return true;
}

// Characters of two and of four bytes are no escapes, whatever their bytes look like.
std::size_t characterSize(std::string_view text, std::size_t i) {
  const auto byte = [&](std::size_t at) { return static_cast<unsigned char>(text[at]); };
  const std::size_t left = text.size() - i;
  if (byte(i) <= 0x80 || byte(i) == 0xFF || left < 2) return 1;
  const unsigned char second = byte(i + 1);
  if (byte(i) >= 0xA0 || (second >= 0x40 && second <= 0xFE && second != 0x7F)) return 2;
  return left >= 4 && second >= '0' && second <= '9' ? 4 : 1;
}

int hexDigit(std::string_view text, std::size_t at) {
  const char digit = at < text.size() ? text[at] : '\0';
  if (digit >= 'a' && digit <= 'z') return digit - 87;
  return digit >= 'A' && digit <= 'Z' ? digit - 55 : digit - 48;
}

std::string readHexEscapes(std::string_view text) {
  std::string bytes;
  for (std::size_t i = 0; i < text.size();) {
    if (text[i] == '\\') {
      bytes += char(16 * hexDigit(text, i + 1) + hexDigit(text, i + 2));
      i += 3;
    } else {
      const std::size_t size = characterSize(text, i);
      bytes += text.substr(i, size);
      i += size;
    }
  }
  return bytes;
}

std::string writeHexEscapes(std::string_view bytes) {
  constexpr std::string_view digits = "0123456789ABCDEF";
  std::string text;
  for (std::size_t i = 0; i < bytes.size();) {
    const std::size_t size = characterSize(bytes, i);
    const auto byte = static_cast<unsigned char>(bytes[i]);
    if (byte < 0x20 || byte == '\\') {
      text += {'\\', digits[byte >> 4], digits[byte & 0xF]};
    } else {
      text += bytes.substr(i, size);
    }
    i += size;
  }
  return text;
}

void appendEscaped(std::string_view bytes, std::string& text) {
  for (const char byte : bytes) {
    const char letter = letterOf(byte);
    if (letter != kNoLetter) text += '\\';
    text += letter != kNoLetter ? letter : byte;
  }
}

}  // namespace

std::string escape(std::string_view bytes, EscapeBy unit) {
  std::string text;
  for (std::size_t i = 0; i < bytes.size();) {
    const std::size_t size = unit == EscapeBy::byte ? 1 : foundation::gbkCharacterSize(bytes, i);
    if (size == 1) {
      appendEscaped(bytes.substr(i, 1), text);
    } else {
      text += bytes.substr(i, size);
    }
    i += size;
  }
  return text;
}

std::optional<std::string> unescape(std::string_view text, EscapeBy unit) {
  const auto nextEscape = [&](std::size_t from) {
    return unit == EscapeBy::byte ? text.find('\\', from) : foundation::findGbk(text, '\\', from);
  };
  std::string bytes;
  std::size_t begin = 0;
  for (std::size_t escape = nextEscape(0); escape != std::string_view::npos; escape = nextEscape(begin)) {
    const std::optional<char> byte = escape + 1 < text.size() ? byteOf(text[escape + 1]) : std::nullopt;
    if (!byte) return std::nullopt;
    bytes += text.substr(begin, escape - begin);
    bytes += *byte;
    begin = escape + 2;
  }
  bytes += text.substr(begin);
  return bytes;
}

FatalError encodeValue(std::string_view value, const Coding& coding, std::string& text) {
  if (!coding.encrypted && !coding.base64 && !coding.hexEscapes) {
    appendEscaped(value, text);
    return FatalError::none;
  }
  std::string bytes = coding.hexEscapes ? readHexEscapes(value) : std::string(value);
  if (coding.encrypted && !seal(bytes)) {
    refuse("CIXCommon::IXTryEncode", "加密失败");
    return FatalError::encryption;
  }
  if (coding.base64) bytes = clibBase64Encode(bytes);
  if (bytes.size() > UINT16_MAX) {
    refuse("CIXCommon::IXTryEncode", "BASE64编码失败");
    return FatalError::base64;
  }
  appendEscaped(bytes, text);
  return FatalError::none;
}

std::optional<std::string> decodeValue(std::string_view stored, const Coding& coding) {
  std::optional<std::string> value = unescape(stored);
  if (!value) return refuse("CIXCommon::IXDecode", "转义解码失败"), std::nullopt;
  if (coding.base64) value = clibBase64Decode(*value);
  if (coding.encrypted && !unseal(*value)) return std::nullopt;
  if (coding.hexEscapes) value = writeHexEscapes(*value);
  return value;
}

}  // namespace ix
