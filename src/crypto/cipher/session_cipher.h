// A block cipher chosen by the identifier that both sides of a connection agree on.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"

// First SetAlgorithm, then SetKey, then any number of buffers; one thread at a time. A buffer is wrapped as
// padded_buffer.h describes.
//
//   id    cipher                       id   cipher
//   0, 1  RC2, 1024 effective bits     6    3DES, wide blocks of 16
//   2     RC5, 12 rounds               7, 8 DES
//   3     RC6, 20 rounds               9    Blowfish
//   4     IDEA                         10   SM4
//   5     3DES, wide blocks of 24
//
// Ids 5 to 8 take the key as a key text (text_keyed_des.h).
class TSessionRender {
 public:
  // Takes any identifier and forgets the key; SetKey tells whether the identifier has a cipher.
  void SetAlgorithm(int id);

  // False, and unkeyed, for an empty key or an identifier without a cipher.
  bool SetKey(crypto::Bytes key);

  // Enciphers `data` into `out`, which may begin at the same place, and gives the bytes written. Nothing
  // without a key or when `out` is too small for them.
  std::optional<std::size_t> Encrypt(crypto::Bytes data, crypto::WritableBytes out);

  // The reverse: gives the length of the plain data. Nothing without a key, when the lengths contradict one
  // another, or when `out` is too small.
  std::optional<std::size_t> Decrypt(crypto::Bytes data, crypto::WritableBytes out);

  // The same for a text that grows or shrinks in place; false leaves it as it was.
  bool Encrypt(std::string& body);
  bool Decrypt(std::string& body);

 private:
  int id_ = 0;
  std::unique_ptr<TBlockTransformation> cipher_;
};
