/*
 * Sends one fixed query over a direct connection and reads from the answer the address and perhaps
 * the port under which the server sees this machine. A server name that can't be resolved is first
 * replaced by a host from connect.cfg. Connecting, sending and both steps of receiving share one
 * deadline, and the first failure of any step ends the exchange without a result.
 */
#include "access/clusters/redirect_query.h"

#include <algorithm>

#include "crypto/secure_random.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/config/ini/ini_file.h"
#include "foundation/system/files.h"
#include "foundation/text/byte_text.h"
#include "foundation/text/numbers.h"
#include "net/host_address.h"

using namespace vyr::ulmex;

namespace vyr::ulmex {
namespace {

constexpr std::size_t kAnswerHeader = 16;

std::string query() {
  foundation::ByteWriter out;
  out.u8(12);
  out.zeros(5);
  out.u16(6);
  out.u16(6);
  out.u16(4072);
  out.u32(1);
  return out.take();
}

std::optional<SkepInetAddr> readAnswer(std::string_view answer) {
  constexpr std::uint16_t kWithPort = 56, kAddressOnly = 34;
  foundation::ByteReader in(answer);
  in.skip(12);
  // Both numbers precede the text, so the length is known before the text is taken. `ok` is asked
  // once after all reads, which refuses an answer that ends early.
  const std::uint16_t length = in.u16(), kind = in.u16();
  const std::string_view field = in.bytes(length);
  // The text may be padded: it ends at the first zero byte, or at its full length when there is
  // none.
  const std::string_view text = field.substr(0, field.find('\0'));
  if (!in.ok() || (kind != kWithPort && kind != kAddressOnly)) return std::nullopt;
  if (kind == kAddressOnly) return SkepInetAddr{clibParseIP(text), 0};
  const ServerAddress seen = parseServerAddress(text);
  return SkepInetAddr{clibParseIP(seen.host), seen.port};
}

}  // namespace

ServerAddress parseServerAddress(std::string_view text) {
  // A comma goes before a colon, so that an address with colons stays whole: "::1,80" gives host
  // "::1" and port 80. Without a comma "host:7709" is split at its first colon, and with neither
  // the port is 0.
  std::size_t end = text.find(',');
  if (end == text.npos) end = text.find(':');
  if (end == text.npos) return {std::string(text), 0};
  return {std::string(text.substr(0, end)), std::uint16_t(clibAtol(text.substr(end + 1)))};
}

std::optional<ServerAddress> connectCfgHost(const std::string& content, std::uint32_t (*random)(std::uint32_t n)) {
  const foundation::IniFile file(content);
  const auto number = [&](const std::string& key, int otherwise) {
    const auto text = file.value("HQHOST", key);
    return text ? clibStrToInt(*text) : otherwise;
  };
  const int count = number("HostNum", 0);
  int index = number("PrimaryHost", 0);
  // Must come before the random choice, which needs at least one host to choose from.
  if (count < 1) return std::nullopt;
  // With HostNum 3, a PrimaryHost of 1 is kept, while -1 or 3 lies outside 0 to 2 and leads to a
  // random index.
  if (index < 0 || index >= count) index = int(random(std::uint32_t(count)));
  // The keys count from 1 and have two digits: index 1 reads IPAddress02 and Port02, index 9 reads
  // IPAddress10.
  const std::string suffix(TClibStr(STRPLH(), "%02d", index + 1).view());
  const std::string host = file.value("HQHOST", "IPAddress" + suffix).value_or("");
  if (host.empty()) return std::nullopt;
  return ServerAddress{host, std::uint16_t(number("Port" + suffix, 7709))};
}

std::optional<SkepInetAddr> ReadConnectCfgHost(DirectConnection& connection, ServerAddress server,
                                               const net::ProxyChain& proxies) {
  // The file is consulted only when the name has no address. A server that resolves but doesn't
  // answer isn't replaced.
  if (!ResolveHostAddr(server.host)) {
    TClibStr file;
    if (!file.LoadFromFile((clibGetModuleDir() + "connect.cfg").c_str())) return std::nullopt;
    const auto other = connectCfgHost(file.c_str(), crypto::secureRandomBelow);
    if (!other) return std::nullopt;
    server = *other;
  }
  CDirectIo io;
  io.proxies = proxies;
  // The time starts here, so resolving the name above isn't part of it.
  io.deadline = std::chrono::steady_clock::now() + std::chrono::seconds(8);
  if (io.ConnectTo(connection, server.host, server.port)) return std::nullopt;
  std::string answer;
  if (connection.send(query(), io.deadline) != 0) return std::nullopt;
  if (connection.receive(answer, kAnswerHeader, io.receiveTimeout, io.deadline) != 0) return std::nullopt;
  foundation::ByteReader header(answer);
  header.seek(12);
  // `receive` is given the size that the whole answer shall have, header included: a text of 20
  // bytes makes 36. The header stays in `answer`, where readAnswer expects it.
  const std::size_t length = kAnswerHeader + header.u16();
  if (connection.receive(answer, length, io.receiveTimeout, io.deadline) != 0) return std::nullopt;
  return readAnswer(answer);
}

}  // namespace vyr::ulmex
