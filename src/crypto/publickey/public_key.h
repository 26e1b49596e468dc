// Public-key cryptography under one interface: every call names a key type, and keys are blobs whose layout is the
// type's own.
//
//   type   algorithm                                    sizes in bits, by index                    blob in
//   0      RSA, blocks with the length after them      128 256 512 768 1024                       rsa_small.h
//   1      RSA, zero-padded blocks, for text only       128 256 512 768 1024 2048 4096             rsa_zero_padded.h
//   2, 4   elliptic curves                              192 224 256 384 521                        key_blob.h
//   3      SM2 on the national curves                   192 193 256 256 257 (see pkGetKeyBits)     key_blob.h
//
// No call keeps state: any thread may use any key at any time. What fails gives nothing or false; what arrives
// from outside may be anything.
#pragma once

#include <optional>
#include <string>

#include "crypto/bytes.h"
#include "crypto/publickey/key_pair.h"

// The size that an index means; another index means the type's default (512, 1024, 224, 256), another type is
// taken as 0. With type 3 the index itself names the curve, and the sizes stand in another order than the curves.
int pkGetKeyBits(unsigned type, int index);

// The index of a size. A number that is no size of the type is taken as an index itself; -1 when it isn't one.
int pkGetKeyBitsIndex(unsigned type, int bits);

// Bytes of a blob as it is stored and sent; 0 for a curve that type 3 doesn't have.
std::size_t pkGetKeySize(unsigned type, int index, bool publicKey);

// The most bytes that a cipher call gives for `length` bytes under this key. Nothing for an unusable key.
std::optional<std::size_t> pkGetOutputSize(unsigned type, crypto::Bytes key, std::size_t length);

// A new pair, its blobs filled up with zero bytes to pkGetKeySize. `largeExponent` matters for type 0 only: the
// public exponent is then 65537 instead of 3.
std::optional<crypto::KeyPair> pkGenerateKeyPair(unsigned type, int index, bool largeExponent = false);

// What one half of a pair enciphers, the other deciphers. With types 2 to 4 pkPrivateEncrypt gives the message with
// its signatures, and pkPublicDecrypt the message, if they are right. Empty data fails.
std::optional<std::string> pkPublicEncrypt(unsigned type, crypto::Bytes data, crypto::Bytes publicKey);
std::optional<std::string> pkPrivateDecrypt(unsigned type, crypto::Bytes data, crypto::Bytes privateKey);
std::optional<std::string> pkPrivateEncrypt(unsigned type, crypto::Bytes data, crypto::Bytes privateKey);
std::optional<std::string> pkPublicDecrypt(unsigned type, crypto::Bytes data, crypto::Bytes publicKey);

// Whether the two halves belong together, tried in both directions.
bool pkCheckKeyPair(unsigned type, crypto::Bytes publicKey, crypto::Bytes privateKey);

// The digest text of data: its digest (digest_by_id.h) in upper-case hexadecimal. With kNoDigest the data itself,
// or with `hexInput` the data in upper-case hexadecimal.
constexpr int kNoDigest = -1;

// Whether `signature`, deciphered under the public key, is the digest text of the data.
bool pkVerifyDigest(crypto::Bytes data, crypto::Bytes signature, unsigned type, crypto::Bytes publicKey, int digestId,
                    bool hexInput = false);

// The digest text of the data, enciphered under the public key: only the holder of the private key can read it.
std::optional<std::string> pkSignDigest(crypto::Bytes data, unsigned type, crypto::Bytes publicKey, int digestId,
                                        bool hexInput = false);
