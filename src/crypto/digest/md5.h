// MD5 (RFC 1321), and its text: 32 lower-case hexadecimal characters, the program's usual key for identical
// content.
#pragma once

#include <array>
#include <string>
#include <string_view>

#include "crypto/bytes.h"
#include "crypto/digest/openssl_digest.h"

using MD5Digest = std::array<std::uint8_t, 16>;

// A digest that is computed piece by piece: any number of MD5Update, then MD5Final. A new context, and one
// that has given its digest, is ready for a message.
struct MD5Context {
  crypto::OpenSslDigest digest{crypto::DigestKind::md5};
};

void MD5Init(MD5Context& context);
void MD5Update(MD5Context& context, crypto::Bytes data);
MD5Digest MD5Final(MD5Context& context);

// The digest text of the bytes; of no bytes too.
std::string MD5HexOfBuffer(crypto::Bytes data);
inline std::string MD5HexOfString(std::string_view text) { return MD5HexOfBuffer(text); }

// The digest of the bytes; 16 zero bytes, which is no digest, for no bytes.
MD5Digest MD5OfBuffer(crypto::Bytes data);

// True for two digests of 16 bytes that are equal.
bool MD5DigestEqual(crypto::Bytes one, crypto::Bytes other);
