#include "access/client/packet_headers.h"

#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/text/byte_text.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"

using namespace vyr::ulmex;

namespace {

constexpr std::size_t kInternetHeader = 14, kTradingRequest = 12, kTradingAnswer = 16;
constexpr std::uint8_t kZlib = 3;
constexpr std::uint8_t kTradingZlib = 0x10;  // its bit in the first byte

constexpr std::size_t kLongestHttpHead = 16 * 1024, kLargestHttpBody = 16 << 20;
constexpr std::size_t kHttpBlock = 20;
constexpr std::uint8_t kFirstPrintable = 32;

struct ErrorLayout {
  std::uint16_t command;
  std::size_t code, text;  // in the body
};
constexpr ErrorLayout kInternetError{100, 6, 12}, kTradingError{4200, 16, 22};

PacketHeader internetHeader(std::string_view packet) {
  foundation::ByteReader in(packet);
  const std::uint8_t first = in.u8();
  PacketHeader header{.coding = {.compression = std::uint8_t(first >> 4 & 3), .cipher = std::uint8_t(first >> 6)},
                      .headerLength = kInternetHeader};
  header.serial = in.u32();
  header.optionLength = in.u8();
  header.packedLength = in.u16();
  header.rawLength = in.u16();
  header.command = in.u16();
  header.type = in.u8();
  header.mark = in.u8();
  return header;
}

net::BodyCoding tradingCoding(std::uint8_t byte) {
  return {.compression = byte & kTradingZlib ? kZlib : std::uint8_t(0), .cipher = std::uint8_t(byte >> 5)};
}

PacketHeader tradingAnswer(std::string_view packet) {
  foundation::ByteReader in(packet);
  in.skip(4);
  PacketHeader header{.coding = tradingCoding(in.u8()), .headerLength = kTradingAnswer};
  header.serial = in.u32();
  in.skip(1);
  header.command = in.u16();
  header.packedLength = in.u16();
  header.rawLength = in.u16();
  return header;
}

// Where the body of an HTTP message begins, and how long it says that it is. 0 while the head isn't complete.
struct HttpLengths {
  std::size_t head = 0, body = 0;
};
HttpLengths httpLengths(std::string_view message) {
  const std::size_t end = message.substr(0, kLongestHttpHead).find("\r\n\r\n");
  if (end == message.npos) return {};
  HttpLengths lengths{.head = end + 4};
  for (std::string_view lines = message.substr(0, end); !lines.empty();) {
    const std::string_view line = lines.substr(0, lines.find("\r\n"));
    lines.remove_prefix(std::min(line.size() + 2, lines.size()));
    const std::size_t colon = line.find(':');
    if (colon == line.npos || !equalsIgnoringCase(clibTrim(line.substr(0, colon)), "Content-Length")) continue;
    const std::int64_t length = clibAtol(line.substr(colon + 1));
    lengths.body = length < 0 ? kLargestHttpBody + 1 : std::size_t(length);
    break;
  }
  return lengths;
}

std::optional<PacketHeader> httpHeader(std::string_view packet) {
  const HttpLengths lengths = httpLengths(packet);
  if (lengths.head == 0) return std::nullopt;
  PacketHeader header{.headerLength = lengths.head, .packedLength = lengths.body, .rawLength = lengths.body};
  if (lengths.body == 0 || lengths.head >= packet.size() || std::uint8_t(packet[lengths.head]) >= kFirstPrintable)
    return header;
  if (lengths.body < kHttpBlock) return std::nullopt;
  foundation::ByteReader in(packet.substr(lengths.head));
  in.skip(2);
  header.coding.compression = in.u8();
  in.seek(5);
  header.serial = in.u32();
  header.rawLength = lengths.body - kHttpBlock;
  return header;
}

JobError protocolError(std::int32_t code, std::string_view text) {
  return {kEngineError, code, std::string(TClibStr::FromUTF8(text))};
}

}  // namespace

void vyr::ulmex::writeSized(foundation::ByteWriter& out, std::string_view bytes) {
  out.u16(std::uint16_t(bytes.size()));
  out.append(bytes);
}

std::string CTAFamily::BuildReqHeader(std::uint32_t serial, std::uint16_t command, std::size_t optionLength,
                                      std::uint8_t cipher) const {
  if (family_ == HeaderFamily::http) return {};
  const bool internet = family_ == HeaderFamily::internet;
  foundation::ByteWriter out;
  out.u8(std::uint8_t(option_ | cipher << (internet ? 6 : 5)));
  out.u32(serial);
  out.u8(std::uint8_t(optionLength));
  out.zeros(4);
  out.u16(command);
  if (internet) {
    out.u8(0);
    out.u8(kLastMark);
  }
  return out.take();
}

PacketHeader CTAFamily::ParseReqHeader(std::string_view packet) const {
  if (family_ == HeaderFamily::http) return {};
  if (family_ == HeaderFamily::internet) return internetHeader(packet);
  foundation::ByteReader in(packet);
  PacketHeader header{.coding = tradingCoding(in.u8()), .headerLength = kTradingRequest};
  header.serial = in.u32();
  header.optionLength = in.u8();
  in.skip(4);
  header.command = in.u16();
  return header;
}

bool CTAFamily::UpdateReqHeader(std::string& packet, net::BodyCoding coding, std::size_t rawLength) const {
  if (family_ == HeaderFamily::http) return true;
  const PacketHeader header = ParseReqHeader(packet);
  const std::size_t packedLength = packet.size() - header.bodyAt();
  if (packedLength > kLargestBody || rawLength > kLargestBody) return false;
  const int how = family_ == HeaderFamily::internet ? coding.compression << 4 | coding.cipher << 6
                                                    : (coding.compression ? kTradingZlib : 0) | coding.cipher << 5;
  foundation::ByteWriter lengths;
  lengths.u16(std::uint16_t(packedLength));
  lengths.u16(std::uint16_t(rawLength));
  packet[0] = char(option_ | how);
  packet.replace(6, lengths.size(), lengths.bytes());
  return true;
}

std::size_t CTAFamily::GetPacketLength(std::string_view received) const {
  if (family_ == HeaderFamily::http) {
    const HttpLengths lengths = httpLengths(received);
    if (lengths.head == 0) return received.size() < kLongestHttpHead ? received.size() + 1 : 0;
    return lengths.body <= kLargestHttpBody ? lengths.head + lengths.body : 0;
  }
  const bool internet = family_ == HeaderFamily::internet;
  const std::size_t headerLength = internet ? kInternetHeader : kTradingAnswer;
  if (received.size() < headerLength) return headerLength;
  const PacketHeader header = internet ? internetHeader(received) : tradingAnswer(received);
  return header.bodyAt() + header.packedLength;
}

std::optional<PacketHeader> CTAFamily::ParseAnsHeader(std::string_view packet) const {
  if (family_ == HeaderFamily::none || packet.size() < GetPacketLength(packet)) return std::nullopt;
  if (family_ == HeaderFamily::http) return httpHeader(packet);
  return family_ == HeaderFamily::internet ? internetHeader(packet) : tradingAnswer(packet);
}

AnswerParts CTAFamily::GetAnswerParts(std::string_view packet) const {
  std::size_t optionAt = 0, bodyAt = 0;
  if (family_ == HeaderFamily::http) {
    bodyAt = httpLengths(packet).head;  // the option is the head
  } else if (family_ == HeaderFamily::internet && packet.size() >= kInternetHeader) {
    optionAt = kInternetHeader;
    bodyAt = internetHeader(packet).bodyAt();
  } else {
    optionAt = bodyAt = kTradingAnswer;
  }
  if (packet.size() < bodyAt) return {};
  return {.option = packet.substr(optionAt, bodyAt - optionAt), .body = packet.substr(bodyAt)};
}

std::optional<JobError> CTAFamily::CheckAnswer(std::uint16_t command, std::string_view packet) const {
  if (family_ == HeaderFamily::http) return std::nullopt;
  if (family_ == HeaderFamily::none) return protocolError(10006, "处理错误,架构版本太高。");
  const bool internet = family_ == HeaderFamily::internet;
  const PacketHeader header = internet ? internetHeader(packet) : tradingAnswer(packet);
  if (header.serial == 0 || header.command == command) return std::nullopt;
  const ErrorLayout& layout = internet ? kInternetError : kTradingError;
  if (header.command != layout.command) return protocolError(10007, "处理错误,协议版本太高。");

  constexpr std::int32_t kServerError = 4;
  foundation::ByteReader in(GetAnswerParts(packet).body);
  in.seek(layout.code);
  const std::int32_t code = in.i32();
  in.seek(layout.text);
  return JobError{kServerError, code, std::string(in.text(in.left()))};
}
