// SM2 encryption (GM/T 0003.4) on the national curves, key type 3.
//
//   offset       width    content
//   0            1 + 2l   C1: 4, then x and y of k G, each in the l bytes of the curve's field
//   1 + 2l       n        C2: the message, each byte combined with the key stream of k Q
//   1 + 2l + n   32       C3: SM3 of x, message and y, where (x, y) = k Q
//
// What can't be done throws a KeyError, and so does a cipher text whose C3 isn't right.
#pragma once

#include <string>

#include "crypto/publickey/curves.h"

namespace crypto {

std::size_t sm2CipherSize(const Curve& curve, std::size_t length);

// `length` bytes of key stream out of the secret.
std::string sm2Kdf(Bytes secret, std::size_t length);

}  // namespace crypto

std::string SM2Encrypt(crypto::Bytes message, crypto::Bytes publicKey);
std::string SM2Decrypt(crypto::Bytes cipherText, crypto::Bytes privateKey);
