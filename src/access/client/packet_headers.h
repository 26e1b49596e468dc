// The headers of the packets that are exchanged with the servers. Numbers are little-endian; after the header comes
// the option, then the body.
//
//   11: quotes and services, both ways      14: trading centres, request       14: answer
//    0  u8   0-3 mark of the client;         0  u8   0-3 mark of the client;     0  u32  not read
//            4-5 compression; 6-7 cipher             4 zlib; 5-7 cipher          4  u8   4 zlib; 5-7 cipher
//    1  u32  serial; 0 in pushes             1  u32  serial                      5  u32  serial
//    5  u8   option length                   5  u8   option length               9  u8   not read
//    6  u16  body length as it is sent       6  u16  body length as it is sent  10  u16  command
//    8  u16  plain body length               8  u16  plain body length          12  u16  body length as it is sent
//   10  u16  command                        10  u16  command                    14  u16  plain body length
//   12  u8   2 for pushes, else 0           12                                  16
//   13  u8   above 99: the last packet
//   14
//
//   14000: HTTP messages. An answer whose body begins with a byte below 32 has a block of 20 bytes in front of it:
//          compression at 2, serial at 5.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "access/job.h"
#include "net/skep/body_codec.h"

namespace foundation {
class ByteWriter;
}

namespace vyr::ulmex {

enum class HeaderFamily : std::uint32_t { internet = 11, trading = 14, http = 14000, none = 0xFFFF };

constexpr std::size_t kLargestBody = 0xFFFF;
constexpr std::uint8_t kLastMark = 100;

struct PacketHeader {
  std::uint32_t serial = 0;
  std::uint16_t command = 0;
  std::uint8_t type = 0;
  std::uint8_t mark = kLastMark;
  net::BodyCoding coding = {};
  std::size_t headerLength = 0, optionLength = 0;
  std::size_t packedLength = 0, rawLength = 0;  // of the body

  std::size_t bodyAt() const { return headerLength + optionLength; }
  bool isLast() const { return mark >= kLastMark; }
};

// What an answer says, as views into its decoded packet.
struct AnswerParts {
  std::string_view option, body;
};

// A part of a body that tells its length: u16, then the bytes.
void writeSized(foundation::ByteWriter& out, std::string_view bytes);

}  // namespace vyr::ulmex

// One family of headers, with the mark that a client's requests carry.
class CTAFamily {
 public:
  explicit CTAFamily(vyr::ulmex::HeaderFamily family = vyr::ulmex::HeaderFamily::none, std::uint8_t option = 0)
      : family_(family), option_(option & 0x0F) {}

  vyr::ulmex::HeaderFamily family() const { return family_; }

  // A header whose lengths are still 0; empty for HTTP.
  std::string BuildReqHeader(std::uint32_t serial, std::uint16_t command, std::size_t optionLength,
                             std::uint8_t cipher) const;
  // Only for what `BuildReqHeader` began.
  vyr::ulmex::PacketHeader ParseReqHeader(std::string_view packet) const;
  // Writes down how the body was encoded. False when it has become too long for a packet.
  bool UpdateReqHeader(std::string& packet, net::BodyCoding coding, std::size_t rawLength) const;

  // The length of the packet that begins here; 0 when it is none. While its header hasn't arrived whole, any number
  // above `received.size()`, so that the caller waits for more.
  std::size_t GetPacketLength(std::string_view received) const;
  // Nothing for a packet that isn't one, or is shorter than it says.
  std::optional<vyr::ulmex::PacketHeader> ParseAnsHeader(std::string_view packet) const;

  // Of a decoded packet.
  vyr::ulmex::AnswerParts GetAnswerParts(std::string_view packet) const;
  // Whether it answers a request with this command; otherwise why not, such as the server's own error.
  std::optional<vyr::ulmex::JobError> CheckAnswer(std::uint16_t command, std::string_view packet) const;

 private:
  vyr::ulmex::HeaderFamily family_;
  std::uint8_t option_;
};
