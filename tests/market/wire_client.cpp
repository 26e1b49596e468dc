#include "market/wire_client.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>
#include <zlib.h>

#include <cstring>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"

namespace market::test {

WireClient::WireClient(std::uint16_t port, int lastNumber) : socket_(socket(AF_INET, SOCK_STREAM, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(0x7F000000u + std::uint32_t(lastNumber));
  address.sin_port = htons(port);
  const timeval limit{60, 0};
  setsockopt(socket_, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
  if (connect(socket_, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) {
    close(socket_);
    throw std::runtime_error("no connection");
  }
}

WireClient::~WireClient() { close(socket_); }

void WireClient::sendBytes(std::string_view bytes) {
  while (!bytes.empty()) {
    const ssize_t count = ::send(socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (count <= 0) return;
    bytes.remove_prefix(std::size_t(count));
  }
}

std::uint32_t WireClient::send(std::uint16_t command, std::string_view body, std::string_view option) {
  sendBytes(packet(command, body, option, ++serial_));
  return serial_;
}

std::string WireClient::packet(std::uint16_t command, std::string_view body, std::string_view option,
                               std::uint32_t serial, std::uint8_t coding, std::optional<std::size_t> plainLength) {
  foundation::ByteWriter out;
  out.u8(11 | coding);
  out.u32(serial);
  out.u8(std::uint8_t(option.size()));
  out.u16(std::uint16_t(body.size()));
  out.u16(std::uint16_t(plainLength.value_or(body.size())));
  out.u16(command);
  out.u8(0);
  out.u8(100);
  out.append(option);
  out.append(body);
  return out.take();
}

std::optional<Received> WireClient::receive() {
  const std::string header = receiveBytes(14);
  if (header.size() < 14) return std::nullopt;
  foundation::ByteReader in(header);
  Received packet;
  packet.coding = in.u8() & 0xF0;
  packet.serial = in.u32();
  const std::size_t option = in.u8(), length = in.u16();
  packet.plainLength = in.u16();
  packet.command = in.u16();
  packet.type = in.u8();
  packet.mark = in.u8();
  packet.body = receiveBytes(option + length).substr(option);
  return packet;
}

std::string WireClient::receiveBytes(std::size_t count) {
  std::string bytes(count, '\0');
  std::size_t got = 0;
  while (got < count) {
    const ssize_t more = recv(socket_, bytes.data() + got, count - got, 0);
    if (more <= 0) break;
    got += std::size_t(more);
  }
  bytes.resize(got);
  return bytes;
}

bool WireClient::isClosed() {
  char byte;
  ssize_t count;
  while ((count = recv(socket_, &byte, 1, 0)) > 0) {
  }
  return count == 0 || errno == ECONNRESET;
}

std::string WireClient::ask(std::uint16_t command, std::string_view body, std::string_view option) {
  const std::uint32_t serial = send(command, body, option);
  std::string whole;
  while (const auto packet = receive()) {
    if (packet->serial != serial) continue;  // a push
    whole += unpacked(*packet);
    if (packet->mark >= 100) return whole;
  }
  return {};
}

std::string WireClient::quote(const std::string& record) { return ask(9908, record, record.substr(0, 2) + '\0'); }

std::string WireClient::call(std::string_view name, std::string_view body) {
  return ask(9803, body, std::string(name) + std::string(2, '\0'));
}

std::string unpacked(const Received& packet) {
  if (packet.coding == 0) return packet.body;
  std::string plain(packet.plainLength, '\0');
  uLongf size = plain.size();
  uncompress(reinterpret_cast<Bytef*>(plain.data()), &size, reinterpret_cast<const Bytef*>(packet.body.data()),
             packet.body.size());
  return plain;
}

}  // namespace market::test
