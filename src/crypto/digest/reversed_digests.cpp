#include "crypto/digest/reversed_digests.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "crypto/cipher/words.h"

namespace crypto {
namespace {

constexpr int kMd5Rotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

// The sines of 1 to 64, as RFC 1321 takes them.
const std::array<std::uint32_t, 64>& md5Sines() {
  static const std::array<std::uint32_t, 64> sines = [] {
    std::array<std::uint32_t, 64> values{};
    for (int i = 0; i < 64; ++i) values[std::size_t(i)] = std::uint32_t(std::fabs(std::sin(i + 1.0)) * 4294967296.0);
    return values;
  }();
  return sines;
}

void compressMd5(std::array<std::uint32_t, 5>& state, const std::array<std::uint32_t, 16>& block) {
  const std::array<std::uint32_t, 64>& sines = md5Sines();
  std::uint32_t a = state[0], b = state[1], c = state[2], d = state[3];
  for (std::size_t i = 0; i < 64; ++i) {
    std::uint32_t mixed = 0;
    std::size_t word = 0;
    switch (i / 16) {
      case 0: mixed = (b & c) | (~b & d), word = i; break;
      case 1: mixed = (d & b) | (~d & c), word = 5 * i + 1; break;
      case 2: mixed = b ^ c ^ d, word = 3 * i + 5; break;
      default: mixed = c ^ (b | ~d), word = 7 * i; break;
    }
    const std::uint32_t sum = a + mixed + sines[i] + block[word % 16];
    a = d;
    d = c;
    c = b;
    b += std::rotl(sum, kMd5Rotations[i / 16][i % 4]);
  }
  state[0] += a;
  state[1] += b;
  state[2] += c;
  state[3] += d;
}

void compressSha1(std::array<std::uint32_t, 5>& state, const std::array<std::uint32_t, 16>& block) {
  std::array<std::uint32_t, 80> words;
  std::copy(block.begin(), block.end(), words.begin());
  for (std::size_t i = 16; i < 80; ++i)
    words[i] = std::rotl(words[i - 3] ^ words[i - 8] ^ words[i - 14] ^ words[i - 16], 1);

  auto [a, b, c, d, e] = state;
  for (std::size_t i = 0; i < 80; ++i) {
    std::uint32_t mixed = 0;
    switch (i / 20) {
      case 0: mixed = ((b & c) | (~b & d)) + 0x5a827999; break;
      case 1: mixed = (b ^ c ^ d) + 0x6ed9eba1; break;
      case 2: mixed = ((b & c) | (b & d) | (c & d)) + 0x8f1bbcdc; break;
      default: mixed = (b ^ c ^ d) + 0xca62c1d6; break;
    }
    const std::uint32_t sum = std::rotl(a, 5) + mixed + e + words[i];
    e = d;
    d = c;
    c = std::rotl(b, 30);
    b = a;
    a = sum;
  }
  state = {state[0] + a, state[1] + b, state[2] + c, state[3] + d, state[4] + e};
}

}  // namespace

ReversedDigest::Block ReversedDigest::wordsOfBlock() const {
  Block words;
  for (std::size_t i = 0; i < words.size(); ++i)
    words[i] = rules_.bigEndian ? loadBig(&block_[4 * i]) : loadLittle<std::uint32_t>(&block_[4 * i]);
  return words;
}

void ReversedDigest::Update(Bytes data) {
  for (std::span<const std::uint8_t> rest = data; !rest.empty();) {
    const std::size_t filled = length_ % 64, now = std::min(rest.size(), 64 - filled);
    std::copy_n(rest.begin(), now, block_.begin() + std::ptrdiff_t(filled));
    length_ += now;
    rest = rest.subspan(now);
    if (length_ % 64 == 0) rules_.compress(state_, wordsOfBlock());
  }
}

void ReversedDigest::Final(std::uint8_t* digest) {
  const std::uint64_t bits = length_ * 8;
  constexpr std::uint8_t padding[64] = {0x80};
  Update({padding, 1 + (55 - length_ % 64 + 64) % 64});

  // The length stands where the standards put it, as a number: MD5 low word first, SHA-1 high word first.
  Block last = wordsOfBlock();
  last[14] = std::uint32_t(rules_.bigEndian ? bits : bits >> 32);
  last[15] = std::uint32_t(rules_.bigEndian ? bits >> 32 : bits);
  rules_.compress(state_, last);

  for (std::size_t i = 0; i < rules_.words; ++i)
    rules_.bigEndian ? storeBig(digest + 4 * i, state_[i]) : storeLittle(digest + 4 * i, state_[i]);
  state_ = kStart;
  length_ = 0;
}

}  // namespace crypto

TMD5::TMD5() : ReversedDigest({.bigEndian = true, .words = 4, .compress = crypto::compressMd5}) {}

TSHA::TSHA() : ReversedDigest({.bigEndian = false, .words = 5, .compress = crypto::compressSha1}) {}
