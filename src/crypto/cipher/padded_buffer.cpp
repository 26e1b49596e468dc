#include "crypto/cipher/padded_buffer.h"

#include <algorithm>
#include <array>
#include <cassert>
#include <limits>

#include "crypto/cipher/words.h"
#include "crypto/secret_text.h"

namespace crypto {
namespace {

constexpr std::size_t kLengthField = 4;
constexpr std::size_t kLargestBlock = 24;

}  // namespace

std::size_t wrappedSize(std::size_t length, std::size_t blockSize) {
  return length == 0 ? 0 : (length + blockSize - 1) / blockSize * blockSize + kLengthField;
}

std::optional<std::size_t> encryptBuffer(TBlockTransformation& cipher, Bytes data, WritableBytes out) {
  const std::size_t blockSize = cipher.BlockSize(), wrapped = wrappedSize(data.size(), blockSize);
  if (data.empty()) return 0;
  if (out.size() < wrapped || data.size() > std::size_t(std::numeric_limits<std::int32_t>::max())) return std::nullopt;

  const std::size_t length = data.size(), rest = length % blockSize;
  std::array<std::uint8_t, kLargestBlock> last{};
  std::copy_n(data.data() + length - rest, rest, last.begin());
  cipher.EncryptBlocks(data.data(), out.data(), length / blockSize);
  if (rest != 0) cipher.EncryptBlocks(last.data(), out.data() + length - rest, 1);
  wipe(last);
  storeLittle(out.data() + wrapped - kLengthField, std::uint32_t(length));
  return wrapped;
}

std::optional<std::size_t> decryptBuffer(TBlockTransformation& cipher, Bytes data, WritableBytes out) {
  if (data.empty()) return 0;
  if (data.size() < kLengthField) return std::nullopt;
  const std::size_t blockSize = cipher.BlockSize(), enciphered = data.size() - kLengthField;
  const std::size_t length = loadLittle<std::uint32_t>(data.data() + enciphered);
  if (length > out.size() || (length + blockSize - 1) / blockSize * blockSize != enciphered) return std::nullopt;

  // The last block carries padding, for which `out` need not have room.
  const std::size_t rest = length % blockSize;
  std::array<std::uint8_t, kLargestBlock> last{};
  if (rest != 0) cipher.DecryptBlocks(data.data() + enciphered - blockSize, last.data(), 1);
  cipher.DecryptBlocks(data.data(), out.data(), length / blockSize);
  std::copy_n(last.begin(), rest, out.data() + length - rest);
  wipe(last);
  return length;
}

}  // namespace crypto
