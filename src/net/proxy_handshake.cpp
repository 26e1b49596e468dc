#include "net/proxy_handshake.h"

#include <algorithm>

#include "foundation/text/ascii.h"
#include "foundation/text/base64.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"

namespace net {
namespace {

using State = ProxyReply::State;

constexpr size_t kLongestRequest = 2047;
constexpr size_t kLongestHead = 4095;
constexpr std::string_view kBlankLine = "\r\n\r\n";

std::string lower(std::string_view text) {
  std::string result(text);
  for (char& c : result) c = ascii::toLower(c);
  return result;
}

bool breaksLine(std::string_view text) { return text.find_first_of(std::string_view("\r\n\0", 3)) != text.npos; }

std::string hostAndPort(const ProxyTarget& target) {
  const bool ipv6 = clibIsIPv6Text(target.host);
  return (ipv6 ? "[" + target.host + "]:" : target.host + ":") + std::to_string(target.port);
}

std::string httpConnect(const Proxy& proxy, const ProxyTarget& target) {
  std::string text = "CONNECT " + hostAndPort(target) + " HTTP/1.1\r\n";
  if (proxy.authorize) {
    text += "Proxy-Authorization: Basic " + clibBase64Encode(proxy.user + ":" + proxy.password) + "\r\n";
    if (!proxy.domain.empty())
      text += "WWW-Authenticate: Negotiate\r\nWWW-Authenticate: NTLM\r\nWWW-Authenticate: Basic realm=" + proxy.domain +
              "\r\n";
  }
  return text + "\r\n";
}

void appendPort(std::string& bytes, uint16_t port) {
  bytes += char(port >> 8);
  bytes += char(port & 0xFF);
}

template <size_t size>
void append(std::string& bytes, const std::array<uint8_t, size>& address) {
  bytes.append(address.begin(), address.end());
}

std::string socks4(const Proxy& proxy, const ProxyTarget& target, bool byName) {
  std::string bytes = "\x04\x01";
  appendPort(bytes, target.port);
  append(bytes, byName ? IPv4Address{0, 0, 0, 1} : clibIPToIPv4(target.address.value_or(IPADDR{})));
  if (proxy.authorize) bytes += proxy.user;
  bytes += '\0';
  if (byName) bytes += target.host + '\0';
  return bytes;
}

std::string socks5Login(const Proxy& proxy) {
  return '\x01' + std::string(1, char(proxy.user.size())) + proxy.user + char(proxy.password.size()) + proxy.password;
}

std::string socks5Connect(const ProxyTarget& target) {
  std::string bytes("\x05\x01\x00", 3);
  const IPADDR address = target.address.value_or(clibParseIP(target.host));
  if (address == IPADDR{}) {
    bytes += '\x03';
    bytes += char(target.host.size());
    bytes += target.host;
  } else if (clibIsIPv4Address(address)) {
    bytes += '\x01';
    append(bytes, clibIPToIPv4(address));
  } else {
    bytes += '\x04';
    append(bytes, address.bytes);
  }
  appendPort(bytes, target.port);
  return bytes;
}

ProxyReply incomplete() { return {}; }
ProxyReply failed(ProxyError error) { return {.state = State::failed, .error = error}; }
ProxyReply done(size_t consumed, std::optional<ProxyStep> next = {}) {
  return {.state = State::done, .consumed = consumed, .next = next};
}

// "HTTP/1.1 200 whatever", or what relays say without the version.
bool opensTunnel(std::string_view head) {
  const std::string text = lower(head);
  const size_t blank = text.find(' ');
  const bool status2xx = text.starts_with("http/") && blank != text.npos && text.substr(blank + 1, 1) == "2";
  return status2xx || text.find("200 connection established") != text.npos;
}

ProxyReply readHttp(std::string_view received) {
  const size_t end = received.find(kBlankLine);
  if (end == received.npos) return received.size() > kLongestHead ? failed(ProxyError::headTooLong) : incomplete();
  if (!opensTunnel(received.substr(0, end))) return failed(ProxyError::refused);
  return done(end + kBlankLine.size());
}

// What the lines "IP: address" and "Port: number" say; nothing unless every line is a name and a value.
struct SeenAddress {
  std::string ip, port;
};
std::optional<SeenAddress> readSeenAddress(std::string_view lines) {
  SeenAddress seen;
  while (!lines.empty()) {
    const std::string_view line = lines.substr(0, lines.find("\r\n"));
    lines.remove_prefix(std::min(line.size() + 2, lines.size()));
    const size_t colon = line.find(':');
    if (colon == line.npos) return std::nullopt;
    const std::string_view name = clibTrimBlanks(line.substr(0, colon));
    if (equalsIgnoringCase(name, "IP")) seen.ip = clibTrimBlanks(line.substr(colon + 1));
    if (equalsIgnoringCase(name, "Port")) seen.port = clibTrimBlanks(line.substr(colon + 1));
  }
  return seen;
}

ProxyReply readRelay(std::string_view received) {
  ProxyReply reply = readHttp(received);
  if (reply.state != State::done) return reply;
  const std::string_view behind = received.substr(reply.consumed);
  if (const size_t end = behind.find(kBlankLine); end != behind.npos) {
    if (const auto seen = readSeenAddress(behind.substr(0, end))) {
      reply.consumed += end + kBlankLine.size();
      reply.seenAddress = clibParseIP(seen->ip);
      reply.seenPort = uint16_t(clibStrToInt(seen->port));
    }
  }
  // A relay that doesn't speak HTTP sends five bytes more.
  if (!equalsIgnoringCase(received.substr(0, 5), "HTTP/")) reply.consumed += 5;
  return reply.consumed > received.size() ? incomplete() : reply;
}

ProxyReply readSocks4(std::string_view received) {
  if (received.size() < 8) return incomplete();
  return received[1] == 90 ? done(8) : failed(ProxyError::refused);
}

ProxyReply readSocks5Method(const Proxy& proxy, std::string_view received) {
  if (received.size() < 2) return incomplete();
  if (received[1] == 0) return done(2, ProxyStep::socks5Connect);
  if (received[1] != 2) return failed(ProxyError::methodUnknown);
  return proxy.authorize ? done(2, ProxyStep::socks5Login) : failed(ProxyError::loginWanted);
}

ProxyReply readSocks5Login(std::string_view received) {
  if (received.size() < 2) return incomplete();
  return received[1] == 0 ? done(2, ProxyStep::socks5Connect) : failed(ProxyError::loginRefused);
}

ProxyReply readSocks5Connect(std::string_view received) {
  if (received.size() >= 2 && received[1] != 0) return failed(ProxyError::connectRefused);
  if (received.size() < 5) return incomplete();
  const size_t addressSize = received[3] == 4 ? 16 : received[3] == 3 ? 1 + uint8_t(received[4]) : 4;
  const size_t size = 4 + addressSize + 2;
  return received.size() < size ? incomplete() : done(size);
}

}  // namespace

std::optional<ProxyStep> firstProxyStep(ProxyType type) {
  switch (type) {
    case ProxyType::http: return ProxyStep::httpConnect;
    case ProxyType::socks4: return ProxyStep::socks4;
    case ProxyType::socks4a: return ProxyStep::socks4a;
    case ProxyType::socks5: return ProxyStep::socks5Greeting;
    case ProxyType::relay:
    case ProxyType::relayTo: return ProxyStep::relay;
    case ProxyType::none: break;
  }
  return std::nullopt;
}

bool needsTargetAddress(ProxyType type, bool proxyResolves) {
  return type == ProxyType::socks4 || (type == ProxyType::socks5 && !proxyResolves);
}

ProxyRequest proxyRequest(ProxyStep step, const Proxy& proxy, const ProxyTarget& target) {
  const ProxyRequest bad = {.error = ProxyError::badRequest};
  if (target.host.empty() || target.host.find(' ') != std::string::npos || breaksLine(target.host)) return bad;
  if (breaksLine(proxy.user) || breaksLine(proxy.domain)) return bad;

  std::string bytes;
  switch (step) {
    case ProxyStep::httpConnect: bytes = httpConnect(proxy, target); break;
    case ProxyStep::relay:
      bytes = (proxy.type == ProxyType::relayTo ? "PROXYTO " : "CONNECT ") + hostAndPort(target) +
              " HTTP/1.1\r\nUser-Agent: DivoR/0.1\r\n\r\n";
      break;
    case ProxyStep::socks4:
      if (clibIPToIPv4(target.address.value_or(IPADDR{})) == IPv4Address{}) return {.error = ProxyError::unresolved};
      bytes = socks4(proxy, target, false);
      break;
    case ProxyStep::socks4a: bytes = socks4(proxy, target, true); break;
    case ProxyStep::socks5Greeting:
      bytes = proxy.authorize ? std::string("\x05\x02\x00\x02", 4) : std::string("\x05\x01\x00", 3);
      break;
    case ProxyStep::socks5Login:
      if (proxy.user.size() > 255 || proxy.password.size() > 255) return bad;
      bytes = socks5Login(proxy);
      break;
    case ProxyStep::socks5Connect:
      if (target.host.size() > 255) return bad;
      bytes = socks5Connect(target);
      break;
  }
  if (bytes.size() > kLongestRequest) return bad;
  return {.bytes = std::move(bytes)};
}

ProxyReply readProxyReply(ProxyStep step, const Proxy& proxy, std::string_view received) {
  switch (step) {
    case ProxyStep::httpConnect: return readHttp(received);
    case ProxyStep::relay: return readRelay(received);
    case ProxyStep::socks4:
    case ProxyStep::socks4a: return readSocks4(received);
    case ProxyStep::socks5Greeting: return readSocks5Method(proxy, received);
    case ProxyStep::socks5Login: return readSocks5Login(received);
    case ProxyStep::socks5Connect: return readSocks5Connect(received);
  }
  return failed(ProxyError::unknownType);
}

}  // namespace net
