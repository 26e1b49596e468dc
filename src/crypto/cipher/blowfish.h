// Blowfish as published, with one difference that peers and files rely on: the two halves of a block are
// taken and stored with the least significant byte first.
#pragma once

#include <array>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"

class CBlowfish {
 public:
  CBlowfish() = default;
  explicit CBlowfish(crypto::Bytes key) { SetKey(key); }
  CBlowfish(const CBlowfish&) = default;
  CBlowfish& operator=(const CBlowfish&) = default;
  ~CBlowfish() { Reset(); }

  // Forgets the key.
  void Reset();

  // Replaces the key. Bytes past the 72nd have no effect. False, and unkeyed, for an empty key.
  bool SetKey(crypto::Bytes key);
  bool ExpandKey(crypto::Bytes key) { return SetKey(key); }

  // In place, block by block of 8 bytes; false, with the data untouched, without a key or when the length
  // is no multiple of 8.
  bool Encrypt(crypto::WritableBytes data) const;
  bool Decrypt(crypto::WritableBytes data) const;

 private:
  struct Halves {
    std::uint32_t left, right;
  };
  std::uint32_t Mix(std::uint32_t half) const;
  Halves EncryptHalves(Halves block) const;
  Halves DecryptHalves(Halves block) const;

  bool keyed_ = false;
  std::array<std::uint32_t, 18> subkeys_;
  std::array<std::array<std::uint32_t, 256>, 4> boxes_;
};

// The same as a block cipher that is chosen at run time.
class TBLOWFIS : public TBlockTransformation {
 public:
  explicit TBLOWFIS(crypto::Bytes key) : engine_(key) {}
  void EncryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  void DecryptBlocks(const std::uint8_t* in, std::uint8_t* out, std::size_t count) override;
  std::size_t BlockSize() const override { return 8; }

 private:
  CBlowfish engine_;
};
