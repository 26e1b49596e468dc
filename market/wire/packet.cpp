/*
 * Translates between packet headers on the wire and RequestHeader or packets built from an Answer.
 * The high four bits of a coding byte hold compression and cipher in a way that differs by family,
 * so the family has to be known before the rest of the byte means anything. Bodies pass through
 * untouched: they are encoded before packetOf puts a header in front of them.
 */
#include "market/wire/packet.h"

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"

namespace market {
namespace {

constexpr std::size_t quotesHeader = 14, tradingHeader = 12;
constexpr std::uint8_t zlibPacked = 3;

Coding codingOf(Family family, std::uint8_t byte) {
  // For quotes 0x7B gives compression 3 and cipher 1.
  if (family == Family::quotes) return {std::uint8_t(byte >> 4 & 3), std::uint8_t(byte >> 6)};
  // A single bit can only say whether the body is packed, so it becomes the 3 that quotes use:
  // 0x3E gives compression 3 and cipher 1.
  return {byte & 0x10 ? zlibPacked : std::uint8_t(0), std::uint8_t(byte >> 5)};
}

std::uint8_t codingByte(Family family, Coding coding) {
  if (family == Family::quotes) return std::uint8_t(coding.compression << 4 | coding.cipher << 6);
  return std::uint8_t((coding.compression ? 0x10 : 0) | coding.cipher << 5);
}

}  // namespace

std::optional<Family> familyOf(char firstByte) {
  switch (firstByte & 15) {
    case 11: return Family::quotes;
    case 14: return Family::trading;
    default: return std::nullopt;
  }
}

std::optional<RequestHeader> readHeader(std::string_view bytes) {
  foundation::ByteReader in(bytes);
  const std::uint8_t first = in.u8();
  RequestHeader header;
  header.family = familyOf(char(first)).value_or(Family::quotes);
  header.size = header.family == Family::quotes ? quotesHeader : tradingHeader;
  header.coding = codingOf(header.family, first);
  header.serial = in.u32();
  header.optionLength = in.u8();
  header.wireLength = in.u16();
  header.plainLength = in.u16();
  header.command = in.u16();
  // Whatever was read from too few bytes is dropped here; the length needed depends on the family,
  // which the first byte has to settle before.
  if (bytes.size() < header.size) return std::nullopt;
  return header;
}

std::string packetOf(Family family, std::uint32_t serial, const Answer& answer, Coding coding, std::size_t plainLength,
                     std::string_view encodedBody) {
  foundation::ByteWriter out;
  if (family == Family::quotes) {
    out.u8(std::uint8_t(Family::quotes) | codingByte(family, coding));
    out.u32(serial);
    out.u8(0);
    // The field has 16 bits and would wrap above 65,535. Bodies within kLargestBody leave 535
    // bytes for what their coding adds.
    out.u16(std::uint16_t(encodedBody.size()));
    out.u16(std::uint16_t(plainLength));
    out.u16(answer.command);
    out.u8(answer.type);
    out.u8(answer.mark);
  } else {
    out.u32(0);
    out.u8(codingByte(family, coding));
    out.u32(serial);
    out.u8(0);
    out.u16(answer.command);
    out.u16(std::uint16_t(encodedBody.size()));
    out.u16(std::uint16_t(plainLength));
  }
  out.append(encodedBody);
  return out.take();
}

}  // namespace market
