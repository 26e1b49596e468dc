// DES and its wide-block forms, keyed from a text.
//
//   mode        block   key    what enciphers a block
//   0, 1        8       8      single DES
//   2           16      16     two DES blocks, three passes (des.h)
//   any other   24      24     three DES blocks, three passes (des.h)
//
// The key is crunched from the text: a fixed 24-byte start value, into which the text is mixed a key's
// width at a time, each time followed by three passes of DES under the start value itself. Only the low
// seven bits of a character count, and only the first 259 characters.
#pragma once

#include <array>
#include <string_view>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"
#include "crypto/cipher/des.h"

// Always keyed: a new one has the key of the empty text. Enciphering and deciphering change nothing in it.
class CDes3 {
 public:
  explicit CDes3(std::string_view keyText = {}, int mode = 3) { SetKeyText(keyText, mode); }
  CDes3(const CDes3&) = default;
  CDes3& operator=(const CDes3&) = default;
  ~CDes3();

  // The text ends at its first zero byte. The program's default key text comes from the settings.
  void SetKeyText(std::string_view keyText, int mode);

  // The same with the bytes of any key.
  void Init(crypto::Bytes key, int mode) { SetKeyText({reinterpret_cast<const char*>(key.data()), key.size()}, mode); }

  std::size_t GetBlockSize() const { return parts_ * 8; }

  // Block by block in place; false, with the data untouched, when its length is no multiple of the block size.
  bool Encrypt(crypto::WritableBytes data) const { return Crypt(data, encrypting_); }
  bool Decrypt(crypto::WritableBytes data) const { return Crypt(data, decrypting_); }

 private:
  bool Crypt(crypto::WritableBytes data, const crypto::WideDesSchedule& schedule) const;

  std::size_t parts_ = 3;  // DES blocks in a block
  crypto::WideDesSchedule encrypting_, decrypting_;
};

// The same as a block cipher that is chosen at run time.
class T3DES : public TBlockTransformation {
 public:
  T3DES(int mode, crypto::Bytes key) { engine_.Init(key, mode); }
  void EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  void DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  std::size_t BlockSize() const override { return engine_.GetBlockSize(); }

 private:
  CDes3 engine_;
};
