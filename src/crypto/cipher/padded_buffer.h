// How every block cipher wraps a buffer:
//
//   offset   width   content
//   0        P       the data enciphered block by block, the last block filled up with zero bytes
//   P        4       length of the data, u32 little-endian
//
// Empty data stays empty, without a length.
#pragma once

#include <optional>

#include "crypto/bytes.h"
#include "crypto/cipher/block_cipher.h"

namespace crypto {

// Room that `length` bytes take when wrapped in blocks of `blockSize`.
std::size_t wrappedSize(std::size_t length, std::size_t blockSize);

// Enciphers `data` into `out`, which may begin at the same place. Gives the bytes written; nothing, with
// `out` untouched, when it is too small.
std::optional<std::size_t> encryptBuffer(TBlockTransformation& cipher, Bytes data, WritableBytes out);

// The reverse: gives the length of the plain data, which is all that is written. Nothing when the lengths
// contradict one another or `out` is too small.
std::optional<std::size_t> decryptBuffer(TBlockTransformation& cipher, Bytes data, WritableBytes out);

}  // namespace crypto
