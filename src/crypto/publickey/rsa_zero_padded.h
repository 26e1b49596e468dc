// RSA key type 1: blocks as long as the modulus, each with a piece of the message and zeros after it. A piece
// ends at its first zero byte, so only text passes.
//
//   public blob    u8 index of the size; modulus; public exponent
//   private blob   u8 index of the size; modulus; private exponent; public exponent; larger prime; other prime;
//                  exponent modulo each prime - 1; inverse of the other prime modulo the larger
//
// The numbers have the form of key_blob.h. Every operation throws a KeyError when it can't do its work.
#pragma once

#include <string>

#include "crypto/bytes.h"
#include "crypto/publickey/key_pair.h"

struct RSA2Sizes {
  std::size_t publicBlob, privateBlob;  // at most
};
RSA2Sizes RSA2KeySizes(std::size_t bits);

// Bytes that `length` bytes become, or at most come from, under this key.
std::size_t RSA2OutputSize(crypto::Bytes key, std::size_t length);

crypto::KeyPair RSA2GenerateKeys(std::size_t bits);

std::string RSA2PublicEncrypt(crypto::Bytes data, crypto::Bytes publicKey);
std::string RSA2PrivateDecrypt(crypto::Bytes data, crypto::Bytes privateKey);
std::string RSA2PrivateEncrypt(crypto::Bytes data, crypto::Bytes privateKey);
std::string RSA2PublicDecrypt(crypto::Bytes data, crypto::Bytes publicKey);
