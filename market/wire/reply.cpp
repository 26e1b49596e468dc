/*
 * Builds replies and carries them to a connection, with a fault worked in where one is given. Each
 * answer takes the same path: its body may be spoilt, is encoded with the request's cipher and
 * wrapped in a header, and the finished packet may be spoilt again. The packets of a reply are
 * joined and reach deliver as one run of bytes, so faults of delivery act on the whole reply and
 * not on single packets. What deliver holds back stays in the Outbox until a later delivery takes
 * it along.
 */
#include "market/wire/reply.h"

#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/text/gbk.h"

namespace market {
namespace {

constexpr std::uint16_t quotesRefusal = 100, tradingRefusal = 4200;

// Where quote answers say how many entries follow.
struct CountPlace {
  int function;
  std::size_t offset;
};
constexpr CountPlace countPlaces[] = {{4651, 24}, {4652, 24}, {4653, 33}, {4654, 27},
                                      {4655, 29}, {4669, 24}, {4670, 69}};

// Changes a two-byte number in place, wrapping at 65,536: 3 with a difference of -5 becomes
// 65,534. If the two bytes don't both lie inside, nothing changes.
void addAt(std::string& bytes, std::size_t offset, int difference) {
  if (offset + 2 > bytes.size()) return;
  std::uint16_t value = 0;
  std::memcpy(&value, &bytes[offset], sizeof value);
  value = std::uint16_t(value + difference);
  std::memcpy(&bytes[offset], &value, sizeof value);
}

// Works on the plain body, before it is encoded. The header's plain length is taken afterwards, so
// it agrees with a body that was resized here.
void spoilBody(const Fault& fault, const Seen& seen, std::string& body, Dice& noise) {
  fault.resize("body", body);
  if (fault.kind == Fault::garbage)
    for (char& byte : body) byte = char(noise.next());
  if (fault.kind != Fault::length || fault.part != "count") return;
  const auto place = std::ranges::find(countPlaces, seen.function, &CountPlace::function);
  if (place != std::end(countPlaces)) addAt(body, place->offset, fault.number);
}

void spoilHeader(const Fault& fault, Family family, std::string& packet) {
  // The length byte and the filler have to change together: with 4, four filler bytes follow the
  // header and the body begins at 18 instead of 14.
  if (fault.kind == Fault::option && family == Family::quotes) {
    constexpr std::size_t lengthPlace = 5, headerSize = 14;
    const auto length = std::uint8_t(fault.number);
    packet[lengthPlace] = char(length);
    packet.insert(headerSize, length, '\xA5');
  }
  if (fault.kind != Fault::length || (fault.part != "wire" && fault.part != "plain")) return;
  const std::size_t wire = family == Family::quotes ? 6 : 12;
  // The plain length stands right behind the wire length in both layouts, at 8 for quotes and at
  // 14 for trading.
  addAt(packet, fault.part == "wire" ? wire : wire + 2, fault.number);
}

BodyCipher::Packing packingOf(const std::optional<Fault>& fault) {
  if (fault && fault->kind == Fault::plain) return BodyCipher::Packing::never;
  if (fault && fault->kind == Fault::packed) return BodyCipher::Packing::always;
  return BodyCipher::Packing::usual;
}

}  // namespace

void deliver(Connection& connection, Outbox& outbox, std::string bytes, const std::optional<Fault>& fault) {
  const auto now = std::chrono::steady_clock::now();
  // Negative numbers become 0 before the conversion, which would otherwise turn them into huge
  // unsigned ones.
  const auto number = std::size_t(std::max(fault ? fault->number : 0, 0));
  if (fault && fault->kind == Fault::late) {
    // Appending keeps several late replies in their order.
    outbox.late += bytes;
    return;
  }
  Connection::Piece piece{.bytes = std::move(bytes)};
  if (fault && (fault->kind == Fault::cut || fault->kind == Fault::reset)) {
    // The minimum makes sure that a cut only shortens; a larger count would pad the piece with
    // zero bytes.
    piece.bytes.resize(std::min(fault->bytesOf(piece.bytes.size()), piece.bytes.size()));
    piece.then = fault->kind == Fault::cut ? Connection::Then::close : Connection::Then::reset;
  }
  if (fault && fault->kind == Fault::twice) piece.bytes += std::string(piece.bytes);
  if (fault && fault->kind == Fault::delay) piece.notBefore = now + std::chrono::milliseconds(number);
  if (fault && fault->kind == Fault::fragments) piece.perWrite = std::max<std::size_t>(number, 1);
  // Comes after the cut and the doubling, so that late bytes are neither shortened nor repeated.
  // The exchange empties the store, so they leave once.
  piece.bytes += std::exchange(outbox.late, {});
  connection.send(std::move(piece));
}

Reply replyOf(std::uint16_t command, std::string body) {
  return {.packets = {{.command = command, .body = std::move(body)}}};
}

Reply replyInParts(std::uint16_t command, const std::vector<std::string>& bodies) {
  Reply reply;
  for (const std::string& body : bodies) {
    // Marks count from 0 and stop at 99, since 100 is kept for the last packet: three bodies get
    // 0, 1 and 100. The last body is recognised by its address, so an equal body before it isn't
    // mistaken for it.
    const auto mark = std::uint8_t(std::min<std::size_t>(reply.packets.size(), Answer::lastMark - 1));
    reply.packets.push_back(
        {.command = command, .body = body, .mark = &body == &bodies.back() ? Answer::lastMark : mark});
  }
  return reply;
}

Reply splitReply(std::uint16_t command, std::string_view body) {
  std::vector<std::string> parts;
  // Runs at least once, so an empty body still gets a packet. 150,000 bytes become parts of
  // 65,000, 65,000 and 20,000.
  do {
    parts.emplace_back(body.substr(0, kLargestBody));
    body.remove_prefix(parts.back().size());
  } while (!body.empty());
  return replyInParts(command, parts);
}

Reply refusal(Family family, std::int32_t code, std::string_view text) {
  foundation::ByteWriter body;
  // Puts the code at offset 6 for quotes and at 16 for trading; the text follows two zero bytes
  // later and ends with a zero.
  body.zeros(family == Family::quotes ? 6 : 16);
  body.i32(code);
  body.zeros(2);
  body.append(clibUtf8ToMultiByte(text).view());
  body.u8(0);
  return replyOf(family == Family::quotes ? quotesRefusal : tradingRefusal, body.take());
}

void send(Connection& connection, BodyCipher& cipher, Outbox& outbox, const RequestHeader& request, const Seen& seen,
          Reply reply, const std::optional<Fault>& fault, Dice& noise) {
  if (fault && fault->kind == Fault::deaf) connection.stopReading();
  // Returning here also passes over reply.close, so the connection isn't closed by a reply that
  // was never sent.
  if (fault && (fault->kind == Fault::deaf || fault->kind == Fault::silence)) return;
  const bool otherSerial = fault && fault->kind == Fault::other && fault->part == "serial";
  const bool otherFunction = fault && fault->kind == Fault::other && fault->part == "function";

  std::string bytes;
  for (Answer& answer : reply.packets) {
    if (fault) spoilBody(*fault, seen, answer.body, noise);
    if (otherFunction) ++answer.command;
    // The request decides the cipher, but the encoder reports the coding it used, and the header
    // has to carry that one.
    const auto encoded = cipher.encode(answer.body, request.coding.cipher, packingOf(fault));
    // One failure drops the whole reply: packets finished before it are still only in `bytes`.
    if (!encoded) return connection.close();
    // otherSerial counts as 1 in the sum, so the client gets the serial after its own.
    std::string packet = packetOf(request.family, request.serial + otherSerial, answer, encoded->coding,
                                  answer.body.size(), encoded->body);
    if (fault) spoilHeader(*fault, request.family, packet);
    bytes += packet;
  }
  deliver(connection, outbox, std::move(bytes), fault);
  if (reply.close) connection.closeWhenSent();
}

}  // namespace market
