#include <gtest/gtest.h>

#include <sys/socket.h>

#include "net/host_address.h"
#include "net/proxy_handshake.h"

using namespace net;

TEST(ProxyHandshake, SaysWhatProxiesUnderstand) {
  const Proxy proxy = {
      .type = ProxyType::http, .authorize = true, .user = "user", .password = "secret", .domain = "CORP"};
  const ProxyTarget name = {.host = "quote.example", .port = 7709};
  const ProxyTarget address = {.host = "2001:db8::2", .port = 7709};
  EXPECT_EQ(proxyRequest(ProxyStep::httpConnect, proxy, address).bytes,
            "CONNECT [2001:db8::2]:7709 HTTP/1.1\r\nProxy-Authorization: Basic dXNlcjpzZWNyZXQ=\r\n"
            "WWW-Authenticate: Negotiate\r\nWWW-Authenticate: NTLM\r\nWWW-Authenticate: Basic realm=CORP\r\n\r\n");
  EXPECT_EQ(proxyRequest(ProxyStep::relay, {.type = ProxyType::relayTo}, name).bytes,
            "PROXYTO quote.example:7709 HTTP/1.1\r\nUser-Agent: DivoR/0.1\r\n\r\n");
  EXPECT_EQ(proxyRequest(ProxyStep::socks4a, proxy, name).bytes,
            std::string("\x04\x01\x1E\x1D\x00\x00\x00\x01user\x00quote.example\x00", 27));
  EXPECT_EQ(proxyRequest(ProxyStep::socks5Connect, proxy, name).bytes,
            std::string("\x05\x01\x00\x03\x0Dquote.example\x1E\x1D", 20));
  EXPECT_EQ(proxyRequest(ProxyStep::socks5Connect, proxy, address).bytes.substr(3, 1), "\x04");
  EXPECT_EQ(proxyRequest(ProxyStep::socks4, proxy, name).error, ProxyError::unresolved);
  for (const std::string host : {"", "a b", "a\r\nb", "a\nb"})
    EXPECT_EQ(proxyRequest(ProxyStep::httpConnect, proxy, {.host = host, .port = 1}).error, ProxyError::badRequest)
        << host;
  EXPECT_EQ(proxyRequest(ProxyStep::relay, proxy, {.host = std::string(3000, 'x')}).error, ProxyError::badRequest);
}

TEST(ProxyHandshake, ReadsAnswersThatComeInPieces) {
  struct Case {
    ProxyStep step;
    std::string answer;
    std::optional<ProxyStep> next = {};
  };
  const std::string ip6(16, '\1');
  const Case cases[] = {
      {ProxyStep::httpConnect, "HTTP/1.0 299 Fine\r\nX: y\r\n\r\n"},
      {ProxyStep::relay, "HTTP/1.1 200 OK\r\n\r\n"},
      {ProxyStep::relay, "VIA 200 Connection Established\r\n\r\n12345"},
      {ProxyStep::socks4, std::string("\0\x5A\1\2\3\4\5\6", 8)},
      {ProxyStep::socks5Greeting, std::string("\5\0", 2), ProxyStep::socks5Connect},
      {ProxyStep::socks5Greeting, "\5\2", ProxyStep::socks5Login},
      {ProxyStep::socks5Login, std::string("\1\0", 2), ProxyStep::socks5Connect},
      {ProxyStep::socks5Connect, std::string("\5\0\0\1\1\2\3\4\0\x50", 10)},
      {ProxyStep::socks5Connect, std::string("\5\0\0\3\4name\0\x50", 11)},
      {ProxyStep::socks5Connect, std::string("\5\0\0\4", 4) + ip6 + "\1\2"},
  };
  const Proxy proxy = {.type = ProxyType::socks5, .authorize = true};
  for (const auto& [step, answer, next] : cases) {
    for (size_t size = 0; size < answer.size(); ++size)
      EXPECT_EQ(readProxyReply(step, proxy, answer.substr(0, size)).state, ProxyReply::State::incomplete)
          << answer << size;
    const ProxyReply reply = readProxyReply(step, proxy, answer + "server");
    EXPECT_EQ(reply.state, ProxyReply::State::done) << answer;
    EXPECT_EQ(reply.consumed, answer.size()) << answer;
    EXPECT_EQ(reply.next, next) << answer;
  }
  const std::string seen = "HTTP/1.1 200 OK\r\n\r\nIP: 1.2.3.4\r\nPort : 99\r\n\r\n";
  const ProxyReply relay = readProxyReply(ProxyStep::relay, proxy, seen + "GIF\r\n\r\n");
  EXPECT_EQ(relay.consumed, seen.size());
  EXPECT_EQ(clibIPToText(relay.seenAddress), "1.2.3.4");
  EXPECT_EQ(relay.seenPort, 99);
}

TEST(HostAddress, ReadsAddressesAndAsksForNames) {
  EXPECT_EQ(ResolveHostAddr("127.0.0.1", false)->family, AF_INET);
  EXPECT_EQ(ResolveHostAddr("::1", false)->family, AF_INET6);
  EXPECT_EQ(ResolveHostAddr("2001:db8::1", false)->family, AF_INET6);
  EXPECT_TRUE(ResolveHostAddr("localhost"));
  EXPECT_FALSE(ResolveHostAddr("localhost", false));
  EXPECT_FALSE(ResolveHostAddr(""));
}
