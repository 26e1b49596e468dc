// The packets of the two families, numbers little-endian.
//
//   quotes and services, both directions       trading centres: request        answer
//    0  u8   0-3: 11; 4-5 compression;           0  u8   0-3: 14; 4 zlib;        0  u32  0
//            6-7 cipher                                  5-7 cipher              4  u8   4 zlib; 5-7 cipher
//    1  u32  serial, 0 in pushes                 1  u32  serial                  5  u32  serial
//    5  u8   option length                       5  u8   option length           9  u8   0
//    6  u16  body length on the wire             6  u16  body length on the wire 10 u16  command
//    8  u16  plain body length                   8  u16  plain body length       12 u16  body length on the wire
//   10  u16  command                            10  u16  command                 14 u16  plain body length
//   12  u8   0 answer, 2 push                   12       option, body            16      body
//   13  u8   100 last packet, less: more follow
//   14       option, body
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace market {

enum class Family : std::uint8_t { quotes = 11, trading = 14 };

// How a body travels: compression 0 or 3 (zlib); cipher as in body_cipher.h.
struct Coding {
  std::uint8_t compression = 0, cipher = 0;
};

struct RequestHeader {
  Family family = Family::quotes;
  Coding coding{};
  std::uint32_t serial = 0;
  std::uint16_t command = 0;
  std::size_t size = 0;  // of the header
  std::size_t optionLength = 0, wireLength = 0, plainLength = 0;

  std::size_t packetSize() const { return size + optionLength + wireLength; }
};

// The family that a first byte names; nothing for other protocols.
std::optional<Family> familyOf(char firstByte);

// Nothing while the header isn't complete. The first byte has to name a family.
std::optional<RequestHeader> readHeader(std::string_view bytes);

// One packet to a client.
struct Answer {
  static constexpr std::uint8_t lastMark = 100;

  std::uint16_t command = 0;
  std::string body{};
  std::uint8_t type = 0;
  std::uint8_t mark = lastMark;
};

// Bodies up to this length fit into a packet whatever their coding adds.
constexpr std::size_t kLargestBody = 65'000;

// The packet around an encoded body. `plainLength` is that of the body before.
std::string packetOf(Family family, std::uint32_t serial, const Answer& answer, Coding coding, std::size_t plainLength,
                     std::string_view encodedBody);

}  // namespace market
