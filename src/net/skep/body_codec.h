// The body of a packet on its way: compressed, then enciphered; and back. The header that says how belongs to the
// protocol above.
//
//   compression   0 none   3 zlib
//   cipher        0 none   1 to 3: key_material.h; 2 and 3 fill the last block up with zero bytes
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>

#include "net/skep/key_material.h"

namespace net {

struct BodyCoding {
  uint8_t compression = 0;
  uint8_t cipher = 0;

  bool operator==(const BodyCoding&) const = default;
};

constexpr size_t kLargestBody = 64 << 20;

class BodyCodec : public KeyMaterial {
 public:
  // Mode 0: only requests that ask for it. Mode 1: bodies from `minimum` bytes on. Else: every body.
  void SetCompression(uint32_t mode, size_t minimum);

  // Encodes everything after `bodyAt`, so that the packet grows or shrinks, and says how. `requestFlags` are those of
  // the transaction (skep_flag): they may force compression or forbid the cipher. Nothing, with the body undefined,
  // without the cipher's key or when the body would take more than `limit` bytes.
  virtual std::optional<BodyCoding> EncodeBody(std::string& packet, size_t bodyAt, uint16_t requestFlags,
                                               uint8_t cipher, size_t limit = kLargestBody);

  // The reverse. A body that was only enciphered with cipher 2 or 3 keeps its zero bytes: the header knows its length.
  // False, with the body undefined, for a damaged one and for one that would give more than `limit` bytes.
  virtual bool DecodeBody(std::string& packet, size_t bodyAt, BodyCoding coding, size_t limit = kLargestBody);

 private:
  bool encipher(std::string& body, uint8_t cipher);
  bool decipher(std::string& body, uint8_t cipher);

  std::atomic<uint32_t> mode_ = 0;
  std::atomic<size_t> minimum_ = 1024;
};

}  // namespace net
