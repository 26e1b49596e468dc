// Waiting connections: plain, through every kind of proxy, and over HTTP.
#include <gtest/gtest.h>

#include "foundation/text/base64.h"
#include "net/blocking_socket.h"
#include "net/direct_connection.h"
#include "net/http_access.h"
#include "net/loopback_server.h"

using net::Proxy;
using net::ProxyType;
using namespace std::chrono_literals;

namespace {

// Each number tells its own position: the text begins "0,2,4,6,8,10,13,". A piece that is lost,
// doubled or moved therefore shows in a comparison. It ends at a few bytes over 100,000, which
// still fits the 200,000 byte buffer below.
std::string bigText() {
  std::string text;
  while (text.size() < 100'000) text += std::to_string(text.size()) + ",";
  return text;
}

// A proxy that accepts every client that speaks its protocol. It doesn't forward: after its last answer it plays the
// server that was asked for.
struct FakeProxy {
  // The test describes what the proxy should be asked, and serve plays one handshake on the
  // visitor's connection. As it leaves the connection open, a second proxy or the server can go on
  // from there.
  ProxyType type;
  bool login = false;
  std::string wanted = {};  // the "host:port" that it expects to be asked for

  // False when the client sent something else.
  bool serve(Visitor& visitor, std::string_view then) const {
    switch (type) {
      case ProxyType::http:
      case ProxyType::relay:
      case ProxyType::relayTo: {
        // The text includes the empty line that ends it, so the search for the login header below
        // can rely on a line end after it.
        const std::string head = visitor.readUntil("\r\n\r\n");
        const std::string verb = type == ProxyType::relayTo ? "PROXYTO " : "CONNECT ";
        if (!head.starts_with(verb + wanted + " HTTP/1.1\r\n")) return false;
        if (login &&
            head.find("\r\nProxy-Authorization: Basic " + clibBase64Encode("user:secret") + "\r\n") == head.npos)
          return false;
        // This kind sends a second block of headers after the first, which the client has to skip
        // as well.
        const std::string seen = type == ProxyType::relayTo ? "IP: 1.2.3.4\r\nPort: 99\r\n\r\n" : "";
        // The server's first bytes go out in the same write as the answer. A client that reads
        // past the answer and drops the surplus would lose them.
        return visitor.write("HTTP/1.1 200 OK\r\nVia: test\r\n\r\n" + seen + std::string(then));
      }
      case ProxyType::socks4:
      case ProxyType::socks4a: {
        // The view is one byte long and holds the literal's closing zero, which ends the user name
        // in this protocol. An empty name is thus a single zero byte.
        const std::string start = visitor.read(8), user = visitor.readUntil(std::string_view("", 1));
        // With socks4a the host follows as a second text, whose closing zero c_str() cuts off.
        // With socks4 it is the four address bytes at 4 to 7.
        const std::string host =
            type == ProxyType::socks4a
                ? visitor.readUntil(std::string_view("", 1)).c_str()
                : clibIPv4ToText({uint8_t(start[4]), uint8_t(start[5]), uint8_t(start[6]), uint8_t(start[7])});
        if (!start.starts_with("\x04\x01") || user != (login ? std::string("user\0", 5) : std::string(1, '\0')))
          return false;
        if (host + ":" + port(start.substr(2)) != wanted) return false;
        // The length is given because the answer begins with a zero byte, which would otherwise
        // end the string at once.
        return visitor.write(std::string("\x00\x5A\x00\x00\x00\x00\x00\x00", 8) + std::string(then));
      }
      case ProxyType::socks5: {
        // The greeting is the version, the number of methods and the methods. With a login the
        // client offers 0 and 2, four bytes in all; without one it offers 0 alone, three bytes.
        const std::string greeting = visitor.read(login ? 4 : 3);
        if (greeting != (login ? std::string("\x05\x02\x00\x02", 4) : std::string("\x05\x01\x00", 3))) return false;
        visitor.write(login ? "\x05\x02" : std::string("\x05\x00", 2));
        if (login) {
          // The 13 bytes are the version, a length and "user", then a length and "secret": 1 + 1 +
          // 4 + 1 + 6.
          if (visitor.read(13) != "\x01\x04user\x06secret") return false;
          visitor.write(std::string("\x01\x00", 2));
        }
        // The fifth byte depends on the fourth. For a name (3) it is the name's length; for an
        // IPv4 address (1) it is the first of the four address bytes, so three more are read.
        const std::string start = visitor.read(5);
        const std::string host = start[3] == 3 ? visitor.read(uint8_t(start[4])) : "";
        const std::string address = start[3] == 1 ? start.substr(4) + visitor.read(3) : "";
        const std::string to = port(visitor.read(2));
        const std::string asked =
            host.empty()
                ? clibIPv4ToText({uint8_t(address[0]), uint8_t(address[1]), uint8_t(address[2]), uint8_t(address[3])})
                : host;
        if (asked + ":" + to != wanted) return false;
        // The answer names the proxy's own address by name.
        return visitor.write(std::string("\x05\x00\x00\x03\x05proxy\x00\x50", 12) + std::string(then));
      }
      case ProxyType::none: break;
    }
    return false;
  }
  static std::string port(const std::string& bytes) {
    // The high byte comes first: 30 and 29 give 30 * 256 + 29 = 7709. The casts keep bytes above
    // 127 from turning negative.
    return std::to_string(uint8_t(bytes[0]) * 256 + uint8_t(bytes[1]));
  }
};

constexpr ProxyType kAllTypes[] = {ProxyType::http,   ProxyType::socks4, ProxyType::socks4a,
                                   ProxyType::socks5, ProxyType::relay,  ProxyType::relayTo};

}  // namespace

TEST(DirectConnection, PassesEveryProxyAndKeepsTheServersFirstBytes) {
  for (const ProxyType type : kAllTypes) {
    for (const bool login : {false, true}) {
      SCOPED_TRACE(testing::Message() << int(type) << (login ? " with login" : ""));
      // The comparison relies on the order of the enum, where the relays come after the others.
      // They are not expected to send the login, though the hop below is set to authorize.
      const FakeProxy fake = {.type = type, .login = login && type < ProxyType::relay, .wanted = "10.1.2.3:7709"};
      LoopbackServer server([&](Visitor& visitor) {
        if (fake.serve(visitor, "welcome")) visitor.write(" back " + visitor.read(5));
      });
      CDirectIo io;
      io.proxies.hops[0] = {.type = type,
                            .host = "127.0.0.1",
                            .port = server.port(),
                            .authorize = login,
                            .user = "user",
                            .password = "secret"};
      DirectConnection connection;
      ASSERT_FALSE(io.ConnectTo(connection, "10.1.2.3", 7709));
      EXPECT_EQ(connection.send("hello"), 0u);
      std::string received;
      // The 18 bytes are "welcome", " back " and "hello", 7 + 6 + 5. The first part came along
      // with the proxy's answer, the rest after the client had sent its own.
      EXPECT_EQ(connection.receive(received, 18, 5s), 0u);
      EXPECT_EQ(received, "welcome back hello");
    }
  }
}

TEST(DirectConnection, PassesAChainOfTwo) {
  for (const ProxyType first : kAllTypes) {
    for (const ProxyType second : kAllTypes) {
      SCOPED_TRACE(testing::Message() << int(first) << " then " << int(second));
      LoopbackServer server([&](Visitor& visitor) {
        const FakeProxy one = {.type = first, .login = false, .wanted = "10.0.0.2:81"};
        const FakeProxy two = {.type = second, .login = false, .wanted = "10.0.0.3:82"};
        if (one.serve(visitor, "")) two.serve(visitor, "server");
      });
      CDirectIo io;
      io.proxies.hops[0] = {.type = first, .host = "127.0.0.1", .port = server.port()};
      io.proxies.hops[1] = {.type = second, .host = "10.0.0.2", .port = 81};
      DirectConnection connection;
      ASSERT_FALSE(io.ConnectTo(connection, "10.0.0.3", 82));
      std::string received;
      EXPECT_EQ(connection.receive(received, 6, 5s), 0u);
      EXPECT_EQ(received, "server");
    }
  }
}

TEST(DirectConnection, SaysWhyItFailed) {
  struct Case {
    ProxyType type;
    std::string answer;
    uint32_t error;
  };
  // In order: a refusal, a head that doesn't end, a head cut short, a refusal in socks4a, a login
  // demanded from a client that has none set, and no method accepted.
  const Case cases[] = {
      {ProxyType::http, "HTTP/1.1 407 Proxy Authentication Required\r\n\r\n", direct_error::refused},
      {ProxyType::http, "HTTP/1.1 " + std::string(5000, 'x'), direct_error::tooLong},
      {ProxyType::http, "HTTP/1.1 200 O", sock_error::connectionLost},
      {ProxyType::socks4a, std::string("\0\x5B\0\0\0\0\0\0", 8), direct_error::refused},
      {ProxyType::socks5, "\x05\x02", direct_error::loginWanted},
      {ProxyType::socks5, "\x05\xFF", direct_error::methodUnknown},
  };
  for (const Case& expected : cases) {
    // Three bytes is the whole socks5 greeting without a login. Waiting for more would leave both
    // sides waiting.
    LoopbackServer server([&](Visitor& visitor) { visitor.read(3), visitor.write(expected.answer); });
    CDirectIo io;
    io.proxies.hops[0] = {.type = expected.type, .host = "127.0.0.1", .port = server.port()};
    DirectConnection connection;
    const auto failure = io.ConnectTo(connection, "10.0.0.1", 1);
    ASSERT_TRUE(failure);
    EXPECT_EQ(failure->error, expected.error) << expected.answer.substr(0, 40);
    EXPECT_FALSE(connection.isOpen());
  }
  LoopbackServer silent([](Visitor& visitor) { visitor.read(10'000); });
  CDirectIo io;
  io.receiveTimeout = 50ms;
  // The proxy stands in the second place and the first is left empty, which must not keep it from
  // being used.
  io.proxies.hops[1] = {.type = ProxyType::http, .host = "127.0.0.1", .port = silent.port()};
  DirectConnection connection;
  EXPECT_EQ(io.ConnectTo(connection, "10.0.0.1", 1)->error, sock_error::timedOut);
  EXPECT_EQ(io.ConnectTo(connection, "10.0.0.1\r\nX: y", 1)->error, direct_error::tooLong) << "breaks out of its line";
}

TEST(BlockingSocket, GivesAllThatCame) {
  const std::string big = bigText();
  // The client's first byte chooses what this connection does: send much and close, send little
  // and close, or keep silent.
  LoopbackServer server([&](Visitor& visitor) {
    const std::string wish = visitor.read(1);
    if (wish == "a") visitor.write(big);
    if (wish == "b") visitor.write("123");
    if (wish == "c") visitor.read(1 << 20);
  });
  CPlexSockModel model;
  CPlexSock socket(model);
  EXPECT_EQ(socket.Connect("127.0.0.1", server.port()), plex_error::notStarted);
  ASSERT_TRUE(model.Startup());
  std::string buffer(200'000, '\0');

  ASSERT_EQ(socket.Connect("127.0.0.1", server.port()), 0);
  EXPECT_EQ(socket.Send("a", 1), 1);
  // More is asked for than comes, so the call gathers pieces until the server closes and then
  // returns what it has.
  EXPECT_EQ(socket.Recv(buffer.data(), buffer.size(), buffer.size()), int(big.size()));
  EXPECT_TRUE(buffer.starts_with(big));

  ASSERT_EQ(socket.Connect("127.0.0.1", server.port()), 0);
  EXPECT_EQ(socket.Send("b", 1), 1);
  EXPECT_EQ(socket.Recv(buffer.data(), 10, buffer.size()), 3);
  // Once the three bytes are taken, the closed connection gives 0, which is not an error.
  EXPECT_EQ(socket.Recv(buffer.data(), 10, buffer.size()), 0);

  ASSERT_EQ(socket.Connect("127.0.0.1", server.port()), 0);
  EXPECT_EQ(socket.Send("c", 1), 1);
  socket.SetRecvTimeout(0);
  EXPECT_EQ(socket.Recv(buffer.data(), 10, buffer.size()), plex_error::timeout);
  // With -1 the wait has no limit, so in the rounds below another thread has to end it: first by
  // shutting down this socket, then by cleaning up the model.
  socket.SetRecvTimeout(-1);
  for (const bool all : {false, true}) {
    std::thread other([&] { all ? model.Cleanup() : socket.Shutdown(); });
    const int received = socket.Recv(buffer.data(), 10, buffer.size());
    // The other thread may act before or during the receive, so either error is accepted.
    EXPECT_TRUE(received == plex_error::shutDown || received == plex_error::notStarted) << received;
    other.join();
    if (!all) ASSERT_EQ(socket.Connect("127.0.0.1", server.port()), 0);
  }
  EXPECT_EQ(socket.Send("d", 1), plex_error::notStarted);
}

TEST(HttpAccess, ReadsAnswersOfEveryLength) {
  struct Case {
    std::string answer, body, error;
  };
  const std::string big = bigText();
  // The body ends by a count, by the close or by chunks, with a chunk extension and a trailer to
  // skip. A 100 is passed over for the answer after it. A body cut short is still given along with
  // the error, while lengths that are negative or too large give none.
  const Case cases[] = {
      {"HTTP/1.1 200 OK\r\ncontent-length: 5\r\n\r\nhello and more", "hello", ""},
      {"HTTP/1.0 200 OK\r\n\r\n" + big, big, ""},
      {"HTTP/1.1 200 OK\r\nTransfer-Encoding: Chunked\r\n\r\n5;x=1\r\nhello\r\n6\r\n world\r\n0\r\nX: y\r\n\r\n",
       "hello world", ""},
      {"HTTP/1.1 100 Continue\r\n\r\nHTTP/1.1 204 No Content\r\n\r\n", "", ""},
      {"HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\nhello", "hello", "Bad http response"},
      {"HTTP/1.1 200 OK\r\nContent-Length: -5\r\n\r\nhello", "", "Bad http response"},
      {"HTTP/1.1 200 OK\r\nContent-Length: 99999999999\r\n\r\nhello", "", "Bad http response"},
      {"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\nFFFFFFFFFFFFFFFF\r\nhello", "", "Bad http response"},
      {"", "", "Bad http response"},
  };
  // The server's thread reads this while the test waits for its answer, and it moves on after that
  // answer has come.
  size_t next = 0;
  std::string request;
  LoopbackServer server([&](Visitor& visitor) {
    request = visitor.readUntil("\r\n\r\n");
    request += visitor.read(3);
    visitor.write(cases[next].answer);
  });
  CSiteAccess access;
  access.host = "127.0.0.1";
  access.port = server.port();
  access.method = "POST";
  for (; next < std::size(cases); ++next) {
    const auto answer = access.DoHttpRequest({.headers = "X: 1\r\n", .body = "a=b"});
    EXPECT_EQ(answer.error, cases[next].error) << cases[next].answer.substr(0, 80);
    EXPECT_EQ(answer.body, cases[next].body);
  }
  // What is left here is the last case's request. The port is part of the host, and the length of
  // "a=b" was added to the given headers.
  EXPECT_EQ(request, "POST / HTTP/1.1\r\nHost: 127.0.0.1:" + std::to_string(server.port()) +
                         "\r\nX: 1\r\nContent-Length: 3\r\n\r\na=b");
  // A line break in the path would begin a header of its own, so the request is turned down.
  access.path = "/x\r\nY: z";
  EXPECT_EQ(access.DoHttpRequest({}).error, "Bad http request");
  access.path = "/";
  access.kind = CSiteAccess::kSslSite;
  EXPECT_EQ(access.DoHttpRequest({}).error, "ssl not support");

  CHTTPHeaders line;
  line.Parse(false, "HTTP/1.1 404 Not Found\r\nX: y\r\n\r\n");
  EXPECT_EQ(line.status, 404);
  EXPECT_EQ(line.reason, "Not Found");
  line.Parse(true, "GET /a HTTP/1.1");
  EXPECT_EQ(line.url, "/a");
}

TEST(HttpAccess, KeepsAConnectionUntilTheServerClosesIt) {
  std::atomic<int> connections = 0;
  // Each connection answers two requests, with "0" and "1", and then closes. The body thus tells
  // whether a request came on a new connection.
  LoopbackServer server([&](Visitor& visitor) {
    ++connections;
    for (int i = 0; i < 2; ++i) {
      visitor.readUntil("\r\n\r\n");
      visitor.write("HTTP/1.1 200 OK\r\nContent-Length: 1\r\n\r\n" + std::to_string(i));
    }
  });
  CSiteAccess access;
  access.host = "127.0.0.1";
  access.port = server.port();
  access.keepAlive = true;
  EXPECT_EQ(access.DoHttpRequest({}).body, "0");
  EXPECT_EQ(access.DoHttpRequest({}).body, "1");
  // A closed connection counts as readable. Without this wait the third request could go out
  // before the close is noticed.
  EXPECT_EQ(SockWait(access.connection().socket(), SockReady::read, 5000), 0u);  // the close has arrived
  // The "0" and the count of two show that the client connected anew by itself.
  EXPECT_EQ(access.DoHttpRequest({}).body, "0");
  EXPECT_EQ(connections, 2);
}
