#include "crypto/cipher/des.h"

#include <algorithm>
#include <bit>

#include "crypto/cipher/words.h"
#include "crypto/secret_text.h"

namespace crypto {
namespace {

// The tables of FIPS 46. Bits are numbered from 1, the most significant first.

constexpr std::uint8_t kSubstitution[8][64] = {
    {14, 4,  13, 1, 2,  15, 11, 8, 3, 10, 6, 12, 5,  9,  0,  7,  0,  15, 7,  4,  14, 2,
     13, 1,  10, 6, 12, 11, 9,  5, 3, 8,  4, 1,  14, 8,  13, 6,  2,  11, 15, 12, 9,  7,
     3,  10, 5,  0, 15, 12, 8,  2, 4, 9,  1, 7,  5,  11, 3,  14, 10, 0,  6,  13},
    {15, 1,  8, 14, 6,  11, 3,  4, 9, 7, 2,  13, 12, 0, 5, 10, 3,  13, 4,  7, 15, 2,  8, 14, 12, 0, 1, 10, 6, 9, 11, 5,
     0,  14, 7, 11, 10, 4,  13, 1, 5, 8, 12, 6,  9,  3, 2, 15, 13, 8,  10, 1, 3,  15, 4, 2,  11, 6, 7, 12, 0, 5, 14, 9},
    {10, 0,  9,  14, 6, 3,  15, 5,  1,  13, 12, 7, 11, 4,  2,  8,  13, 7, 0,  9, 3, 4,
     6,  10, 2,  8,  5, 14, 12, 11, 15, 1,  13, 6, 4,  9,  8,  15, 3,  0, 11, 1, 2, 12,
     5,  10, 14, 7,  1, 10, 13, 0,  6,  9,  8,  7, 4,  15, 14, 3,  11, 5, 2,  12},
    {7, 13, 14, 3, 0, 6,  9, 10, 1,  2, 8,  5, 11, 12, 4,  15, 13, 8,  11, 5, 6, 15,
     0, 3,  4,  7, 2, 12, 1, 10, 14, 9, 10, 6, 9,  0,  12, 11, 7,  13, 15, 1, 3, 14,
     5, 2,  8,  4, 3, 15, 0, 6,  10, 1, 13, 8, 9,  4,  5,  11, 12, 7,  2,  14},
    {2,  12, 4, 1,  7,  10, 11, 6, 8, 5,  3, 15, 13, 0,  14, 9,  14, 11, 2,  12, 4,  7,
     13, 1,  5, 0,  15, 10, 3,  9, 8, 6,  4, 2,  1,  11, 10, 13, 7,  8,  15, 9,  12, 5,
     6,  3,  0, 14, 11, 8,  12, 7, 1, 14, 2, 13, 6,  15, 0,  9,  10, 4,  5,  3},
    {12, 1,  10, 15, 9,  2,  6, 8,  0, 13, 3,  4,  14, 7,  5, 11, 10, 15, 4, 2, 7, 12,
     9,  5,  6,  1,  13, 14, 0, 11, 3, 8,  9,  14, 15, 5,  2, 8,  12, 3,  7, 0, 4, 10,
     1,  13, 11, 6,  4,  3,  2, 12, 9, 5,  15, 10, 11, 14, 1, 7,  6,  0,  8, 13},
    {4, 11, 2,  14, 15, 0, 8, 13, 3,  12, 9, 7, 5, 10, 6, 1, 13, 0,  11, 7, 4, 9, 1,  10, 14, 3, 5, 12, 2,  15, 8, 6,
     1, 4,  11, 13, 12, 3, 7, 14, 10, 15, 6, 8, 0, 5,  9, 2, 6,  11, 13, 8, 1, 4, 10, 7,  9,  5, 0, 15, 14, 2,  3, 12},
    {13, 2, 8, 4, 6,  15, 11, 1, 10, 9,  3,  14, 5, 0, 12, 7, 1, 15, 13, 8, 10, 3, 7,  4,  12, 5, 6, 11, 0, 14, 9, 2, 7,
     11, 4, 1, 9, 12, 14, 2,  0, 6,  10, 13, 15, 3, 5, 8,  2, 1, 14, 7,  4, 10, 8, 13, 15, 12, 9, 0, 3,  5, 6,  11}};

constexpr std::uint8_t kPermutation[32] = {16, 7, 20, 21, 29, 12, 28, 17, 1,  15, 23, 26, 5,  18, 31, 10,
                                           2,  8, 24, 14, 32, 27, 3,  9,  19, 13, 30, 6,  22, 11, 4,  25};

constexpr std::uint8_t kKeyChoice1[56] = {57, 49, 41, 33, 25, 17, 9,  1,  58, 50, 42, 34, 26, 18, 10, 2,  59, 51, 43,
                                          35, 27, 19, 11, 3,  60, 52, 44, 36, 63, 55, 47, 39, 31, 23, 15, 7,  62, 54,
                                          46, 38, 30, 22, 14, 6,  61, 53, 45, 37, 29, 21, 13, 5,  28, 20, 12, 4};

constexpr std::uint8_t kKeyChoice2[48] = {14, 17, 11, 24, 1,  5,  3,  28, 15, 6,  21, 10, 23, 19, 12, 4,
                                          26, 8,  16, 7,  27, 20, 13, 2,  41, 52, 31, 37, 47, 55, 30, 40,
                                          51, 45, 33, 48, 44, 49, 39, 56, 34, 53, 46, 42, 50, 36, 29, 32};

constexpr std::uint8_t kKeyRotations[16] = {1, 1, 2, 2, 2, 2, 2, 2, 1, 2, 2, 2, 2, 2, 2, 1};

// Substitution and permutation in one step: what six input bits of a box put into the result word.
constexpr auto kBoxes = [] {
  std::array<std::array<std::uint32_t, 64>, 8> boxes{};
  for (int box = 0; box < 8; ++box)
    for (int input = 0; input < 64; ++input) {
      const int row = (input >> 4 & 2) | (input & 1), column = input >> 1 & 15;
      const std::uint32_t word = std::uint32_t(kSubstitution[box][row * 16 + column]) << (28 - 4 * box);
      for (int bit = 0; bit < 32; ++bit)
        if (word >> (32 - kPermutation[bit]) & 1) boxes[box][input] |= 1u << (31 - bit);
    }
  return boxes;
}();

// Where the six bits of a group stand in the rotated word: groups 1, 3, 5, 7 in one, 2, 4, 6, 8 in the other.
constexpr int kGroupShift[4] = {0, 24, 16, 8};

std::uint32_t roundFunction(std::uint32_t right, const DesSchedule::RoundKey& key) {
  const std::uint32_t odd = std::rotl(right, 5) ^ key.oddGroups;
  const std::uint32_t even = std::rotl(right, 9) ^ key.evenGroups;
  return kBoxes[0][odd & 63] ^ kBoxes[2][odd >> 24 & 63] ^ kBoxes[4][odd >> 16 & 63] ^ kBoxes[6][odd >> 8 & 63] ^
         kBoxes[1][even & 63] ^ kBoxes[3][even >> 24 & 63] ^ kBoxes[5][even >> 16 & 63] ^ kBoxes[7][even >> 8 & 63];
}

// Exchanges the bits of `a` under `mask`, moved by `shift`, with the bits of `b` under `mask`.
void exchangeBits(std::uint32_t& a, std::uint32_t& b, int shift, std::uint32_t mask) {
  const std::uint32_t difference = (a >> shift ^ b) & mask;
  b ^= difference;
  a ^= difference << shift;
}

void initialPermutation(std::uint32_t& left, std::uint32_t& right) {
  exchangeBits(left, right, 4, 0x0f0f0f0f);
  exchangeBits(left, right, 16, 0x0000ffff);
  exchangeBits(right, left, 2, 0x33333333);
  exchangeBits(right, left, 8, 0x00ff00ff);
  exchangeBits(left, right, 1, 0x55555555);
}

void finalPermutation(std::uint32_t& left, std::uint32_t& right) {
  exchangeBits(left, right, 1, 0x55555555);
  exchangeBits(right, left, 8, 0x00ff00ff);
  exchangeBits(right, left, 2, 0x33333333);
  exchangeBits(left, right, 16, 0x0000ffff);
  exchangeBits(left, right, 4, 0x0f0f0f0f);
}

std::string crypt(Bytes key, Bytes data, Direction direction) {
  std::uint8_t key8[8] = {};
  std::copy_n(key.data(), std::min<std::size_t>(key.size(), 8), key8);
  DesSchedule schedule = desSchedule(key8, direction);

  std::string out((data.size() + 7) / 8 * 8, '\0');
  std::copy(data.begin(), data.end(), out.begin());
  for (std::size_t i = 0; i < out.size(); i += 8) desBlock(WritableBytes(out).data() + i, schedule);
  wipe(key8);
  wipe({&schedule, sizeof schedule});
  return out;
}

}  // namespace

DesSchedule desSchedule(const std::uint8_t* key8, Direction direction) {
  const auto keyBit = [&](int number) { return std::uint32_t(key8[(number - 1) / 8] >> (7 - (number - 1) % 8) & 1); };
  std::uint32_t halves[2] = {};
  for (int i = 0; i < 56; ++i) halves[i / 28] = halves[i / 28] << 1 | keyBit(kKeyChoice1[i]);

  DesSchedule schedule;
  for (int round = 0; round < 16; ++round) {
    for (std::uint32_t& half : halves)
      half = (half << kKeyRotations[round] | half >> (28 - kKeyRotations[round])) & 0x0fffffff;
    DesSchedule::RoundKey& key = schedule.rounds[direction == Direction::encrypt ? round : 15 - round];
    for (int group = 0; group < 8; ++group) {
      std::uint32_t sixBits = 0;
      for (int i = 0; i < 6; ++i) {
        const int bit = kKeyChoice2[group * 6 + i] - 1;
        sixBits = sixBits << 1 | (halves[bit / 28] >> (27 - bit % 28) & 1);
      }
      (group % 2 == 0 ? key.oddGroups : key.evenGroups) |= sixBits << kGroupShift[group / 2];
    }
  }
  return schedule;
}

void desBlock(std::uint8_t* block, const DesSchedule& schedule) {
  std::uint32_t left = loadBig(block), right = loadBig(block + 4);
  initialPermutation(left, right);
  for (int round = 0; round < 16; round += 2) {
    left ^= roundFunction(right, schedule.rounds[round]);
    right ^= roundFunction(left, schedule.rounds[round + 1]);
  }
  finalPermutation(right, left);
  storeBig(block, right);
  storeBig(block + 4, left);
}

WideDesSchedule wideDesSchedule(const std::uint8_t* first, const std::uint8_t* second, const std::uint8_t* third,
                                Direction direction) {
  if (direction == Direction::decrypt) std::swap(first, third);
  return {desSchedule(first, direction), desSchedule(second, reverse(direction)), desSchedule(third, direction)};
}

void wideDesBlock(std::uint8_t* block, std::size_t parts, const WideDesSchedule& schedule) {
  const auto pass = [&](const DesSchedule& keys) {
    for (std::size_t part = 0; part < parts; ++part) desBlock(block + part * 8, keys);
  };
  const auto exchangeHalves = [&] {
    for (std::size_t part = 1; part < parts; ++part)
      std::swap_ranges(block + part * 8 - 4, block + part * 8, block + part * 8);
  };
  pass(schedule.first);
  exchangeHalves();
  pass(schedule.second);
  exchangeHalves();
  pass(schedule.third);
}

}  // namespace crypto

std::optional<std::string> DESEncryptECB(crypto::Bytes key, crypto::Bytes data) {
  if (key.empty() || data.empty()) return std::nullopt;
  return crypto::crypt(key, data, crypto::Direction::encrypt);
}

std::optional<std::string> DESDecryptECB(crypto::Bytes key, crypto::Bytes data) {
  if (key.empty() || data.empty() || data.size() % 8 != 0) return std::nullopt;
  return crypto::crypt(key, data, crypto::Direction::decrypt);
}
