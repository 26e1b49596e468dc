// Encryption on the standard curves, key types 2 and 4: the message is carried in the coordinates of a point M.
//
//   coordinate    u8 count n of bytes; n bytes of the message; 0x88 up to a multiple of 4: a little-endian number
//   M             two coordinates; it needn't lie on the curve
//   cipher text   for each piece of the message: random k, C1 = k G, C2 = k Q + M, both as written points (key_blob.h)
//
// What can't be done throws a KeyError; so does a message whose coordinate isn't below the curve's prime, which no
// text does.
#pragma once

#include <string>

#include "crypto/publickey/curves.h"

namespace crypto {

// The most bytes that the cipher text of `length` bytes takes.
std::size_t pointCipherSize(const Curve& curve, std::size_t length);

}  // namespace crypto

std::string ECCEncrypt(crypto::Bytes message, crypto::Bytes publicKey);
std::string ECCDecrypt(crypto::Bytes cipherText, crypto::Bytes privateKey);
