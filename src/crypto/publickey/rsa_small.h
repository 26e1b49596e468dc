// RSA key type 0: keys of up to 1024 bits in records of fixed size.
//
//   offset   width   public and private blob            offset   width   private blob only
//   0        4       modulus length in bits, u32 LE     260      128     private exponent
//   4        128     modulus                            388      64      prime 1, the larger
//   132      128     public exponent                    452      64      prime 2
//                                                       516      64      exponent modulo prime 1 - 1
//                                                       580      64      exponent modulo prime 2 - 1
//                                                       644      64      inverse of prime 2 modulo prime 1
//
// Numbers stand with the most significant byte first, zeros in front. An enciphered message is a row of blocks,
// each as long as the modulus, and the message's length as an u32 LE; the last block is filled up with zeros.
//
// Every operation throws a KeyError when it can't do its work.
#pragma once

#include <string>

#include "crypto/bytes.h"
#include "crypto/publickey/key_pair.h"

namespace crypto {

constexpr std::size_t kSmallPublicBlob = 260;
constexpr std::size_t kSmallPrivateBlob = 708;

// Bytes of a block under this key, public or private.
std::size_t smallRsaBlock(Bytes key);

std::string smallPublicEncrypt(Bytes data, Bytes publicKey);
std::string smallPrivateDecrypt(Bytes data, Bytes privateKey);
std::string smallPrivateEncrypt(Bytes data, Bytes privateKey);
std::string smallPublicDecrypt(Bytes data, Bytes publicKey);

}  // namespace crypto

// A pair of 1 to 1024 bits (at least 16 to be of any use), with the public exponent 65537 or 3.
crypto::KeyPair RSA1GenerateKeys(std::size_t bits, bool largeExponent);
// The generator for callers that insist on primes that passed the Miller-Rabin test. All primes here have.
inline crypto::KeyPair RSA1GenerateKeysAlt(std::size_t bits, bool largeExponent) {
  return RSA1GenerateKeys(bits, largeExponent);
}

// One block, as a number below the modulus, raised to the exponent of the key. The result is as long as the modulus.
std::string RSA1PublicBlock(crypto::Bytes block, crypto::Bytes publicKey);
std::string RSA1PrivateBlock(crypto::Bytes block, crypto::Bytes privateKey);
