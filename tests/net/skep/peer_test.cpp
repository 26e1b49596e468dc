#include "net/skep/peer.h"

#include <gtest/gtest.h>

#include <future>

#include "net/socket_engine.h"
#include "tests/net/skep/echo_protocol.h"

using namespace std::chrono_literals;

namespace {

struct Peer : testing::Test, SkepSurroundings {};

}  // namespace

TEST_F(Peer, AnswersComeBackThroughEveryCipher) {
  LoopbackServer server(echoAll);
  const auto peer = this->peer();
  peer->SetSessionParams({.sessionAlgorithm = 9, .hashType = 5});
  peer->SetType2Key("text");
  peer->SetType3Key("text");
  ASSERT_TRUE(peer->GenerateKeyPair());
  ASSERT_TRUE(peer->SetSessionKey(*peer->PublicKeyEncrypt("session")));
  ASSERT_FALSE(connect(peer, server.port()).failed());
  EXPECT_EQ(peer->GetEndpointText().find("127.0.0.1,"), 0u);

  const auto listener = std::make_shared<Listener>();
  for (const uint8_t cipher : {0, 1, 2, 3}) {
    for (const uint16_t flags : {uint16_t(0), skep_flag::compress}) {
      peer->cipher = cipher;
      const std::string body(100'000, char('a' + cipher));
      ASSERT_TRUE(peer->SendTransaction(peer->request(body, flags), listener));
      SkepReport report = listener->next();
      ASSERT_TRUE(report.answer && peer->DecodeAnswerPacket(*report.answer));
      EXPECT_EQ(bodyOf(report), body);
    }
  }
  peer->cipher = 7;
  EXPECT_FALSE(peer->SendTransaction(peer->request("x"), listener));
  EXPECT_EQ(listener->next().error, skepError(skep_error::notEncoded));
  EXPECT_EQ(peer->GetOutstandingCount(), 0u);
}

TEST_F(Peer, CutsPacketsWhereTheyEndAndKeepsTheirOrder) {
  // Pushes and an answer, written in pieces that end anywhere.
  LoopbackServer server([](Visitor& visitor) {
    const std::string request = readEcho(visitor);
    std::string stream;
    for (int i = 0; i < 50; ++i) stream += echoPacket(0, std::to_string(i) + std::string(size_t(i) * 7, '.'));
    stream += request + echoPacket(0, "last");
    for (size_t i = 0; i < stream.size(); i += 61) visitor.write(std::string_view(stream).substr(i, 61));
    visitor.read(1);
  });
  const auto peer = connected(server.port());
  peer->SendTransaction(peer->request("question"), peer->events);
  for (int i = 0; i < 50; ++i) {
    const SkepReport push = peer->events->next();
    EXPECT_EQ(push.transaction->kind, SkepKind::unsolicited);
    EXPECT_EQ(bodyOf(push), std::to_string(i) + std::string(size_t(i) * 7, '.'));
  }
  EXPECT_EQ(bodyOf(peer->events->next()), "question");
  EXPECT_EQ(bodyOf(peer->events->next()), "last");
}

TEST_F(Peer, DeliversAllThatCameBeforeTheClose) {
  constexpr int kPushes = 100;
  LoopbackServer server([](Visitor& visitor) {
    for (int i = 0; i < kPushes; ++i) visitor.write(echoPacket(0, std::string(1000, char(i))));
  });
  const auto peer = this->peer();
  peer->ConnectEx(target(server.port()), 0, peer->events);
  EXPECT_EQ(peer->events->next().transaction->kind, SkepKind::connect);
  for (int i = 0; i < kPushes; ++i) EXPECT_EQ(bodyOf(peer->events->next()), std::string(1000, char(i)));
  const SkepReport closed = peer->events->next();
  EXPECT_EQ(closed.transaction->kind, SkepKind::closed);
  EXPECT_EQ(closed.error, systemError(sock_error::connectionLost));
  EXPECT_EQ(peer->GetState(), SkepState::broken);
}

// The connection is cut at every point of a request's life; each request ends once, and truly.
TEST_F(Peer, ARequestEndsOnceWhereverTheConnectionIsCut) {
  const struct {
    const char* phase;
    LoopbackServer::Conversation server;
    SkepResult result;
  } cases[] = {
      {"sent, no answer", [](Visitor& visitor) { readEcho(visitor); }, SkepResult::lostAfterSending},
      {"half an answer",
       [](Visitor& visitor) {
         const std::string packet = readEcho(visitor);
         visitor.write(packet.substr(0, packet.size() / 2));
       },
       SkepResult::lostAfterSending},
      {"answered", [](Visitor& visitor) { visitor.write(readEcho(visitor)); }, SkepResult::delivered},
      {"an answer that is no packet",
       [](Visitor& visitor) {
         readEcho(visitor);
         visitor.write(std::string(8, '\0') + std::string("\xAD\xDB\xBA\0\0\0\0\0", 8));
       },
       SkepResult::lostAfterSending},
      {"an answer of 4 GB",
       [](Visitor& visitor) {
         readEcho(visitor);
         visitor.write(std::string(8, '\0') + std::string(8, '\xFF'));
         visitor.read(1);
       },
       SkepResult::lostAfterSending},
      {"a part of an answer for a request that takes whole ones",
       [](Visitor& visitor) {
         visitor.write(echoPacket(serialOf(readEcho(visitor)), "part", 50));
         visitor.read(1);
       },
       SkepResult::lostAfterSending},
  };
  for (const auto& [phase, conversation, result] : cases) {
    SCOPED_TRACE(phase);
    LoopbackServer server(conversation);
    const auto peer = connected(server.port());
    const auto listener = std::make_shared<Listener>();
    peer->SendTransaction(peer->request("order"), listener);
    EXPECT_EQ(listener->next().result, result);
    EXPECT_EQ(peer->events->next().transaction->kind, SkepKind::closed);

    peer->SendTransaction(peer->request("late"), listener);
    const SkepReport late = listener->next();
    EXPECT_EQ(late.result, SkepResult::notSent);
    EXPECT_EQ(late.error, skepError(skep_error::notConnected));
    EXPECT_EQ(listener->count(), 0u);
  }
}

TEST_F(Peer, AHeaderThatPromisesTooMuchSwallowsAnswersForOneTimeOutOnly) {
  LoopbackServer server([](Visitor& visitor) {
    visitor.write(echoPacket(0, "push") +
                  echoPacket(serialOf(readEcho(visitor)), std::string(9000, '.')).substr(0, 99));
    visitor.read(SIZE_MAX);
  });
  const auto peer = connected(server.port());
  const auto listener = std::make_shared<Listener>();
  const auto request = peer->request("question");
  request->timeout = 60'000;
  peer->SendTransaction(request, listener);
  EXPECT_EQ(bodyOf(peer->events->next()), "push");
  const auto now = std::chrono::steady_clock::now();
  model->CheckTimeouts(now + 9s);
  EXPECT_EQ(listener->count(), 0u);
  model->CheckTimeouts(now + 16s);
  EXPECT_EQ(listener->next().result, SkepResult::lostAfterSending);
  EXPECT_EQ(peer->events->next().error, skepError(skep_error::badPacket));
}

TEST_F(Peer, AnAbortedRequestIsUnsentOnlyWhenNothingOfItLeft) {
  LoopbackServer server([](Visitor& visitor) { visitor.read(SIZE_MAX); });
  model->settings.maxQueueDepth = 1;
  const auto peer = connected(server.port());
  const auto sent = std::make_shared<Listener>(), queued = std::make_shared<Listener>();
  peer->SendTransaction(peer->request("sent"), sent);
  peer->SendTransaction(peer->request("urgent", skep_flag::urgent), sent);
  peer->SendTransaction(peer->request("queued"), queued);
  peer->Abort(skepError(skep_error::closedByUser));
  for (int i = 0; i < 2; ++i) EXPECT_EQ(sent->next().error, skepError(skep_error::closedByUser));
  EXPECT_EQ(queued->next().result, SkepResult::notSent);
}

TEST_F(Peer, UrgentRequestsGoFirstAndLostAnswersBlockNobody) {
  std::promise<void> go;
  LoopbackServer server([future = go.get_future().share()](Visitor& visitor) {
    readEcho(visitor);  // never answered in time
    const std::string late = readEcho(visitor);
    future.wait();
    visitor.write(late);
    echoAll(visitor);
  });
  model->settings.maxQueueDepth = 2;
  const auto peer = connected(server.port());
  const auto lost = std::make_shared<Listener>(), listener = std::make_shared<Listener>();
  const auto cancelled = peer->request("cancelled");
  peer->SendTransaction(peer->request("lost"), lost);
  peer->SendTransaction(cancelled, lost);
  for (const char* const body : {"a", "b"}) peer->SendTransaction(peer->request(body), listener);
  while (peer->GetQueuedCount() > 2) std::this_thread::yield();

  EXPECT_TRUE(peer->CancelTransaction(cancelled->serial));
  EXPECT_FALSE(peer->CancelTransaction(cancelled->serial));
  EXPECT_EQ(lost->next().result, SkepResult::cancelled);
  model->CheckTimeouts(std::chrono::steady_clock::now() + 11s);
  EXPECT_EQ(lost->next().result, SkepResult::timedOut);
  for (int i = 0; i < 2; ++i) EXPECT_EQ(listener->next().result, SkepResult::timedOut);

  for (const char* const body : {"c", "d"}) peer->SendTransaction(peer->request(body), listener);
  go.set_value();
  for (const char* const body : {"c", "d"}) EXPECT_EQ(bodyOf(listener->next()), body);
  EXPECT_EQ(peer->events->count(), 0u) << "a late answer is no push";
}

TEST_F(Peer, CompositeAndOneWayRequestsAreToldWhenTheyLeft) {
  LoopbackServer server([](Visitor& visitor) {
    readEcho(visitor);
    const uint32_t serial = serialOf(readEcho(visitor));
    for (const uint16_t percent : {1, 50, 100}) visitor.write(echoPacket(serial, std::to_string(percent), percent));
    visitor.read(1);
  });
  const auto peer = connected(server.port());
  const auto listener = std::make_shared<Listener>();
  peer->SendTransaction(peer->request("one way", skep_flag::oneWay), listener);
  EXPECT_FALSE(listener->next().answer);
  EXPECT_EQ(peer->GetOutstandingCount(), 0u);

  peer->SendTransaction(peer->request("composite", skep_flag::composite), listener);
  std::vector<std::string> answers;
  while (answers.empty() || answers.back() != "100")
    if (const SkepReport report = listener->next(); report.answer) answers.push_back(bodyOf(report));
  EXPECT_EQ(answers, (std::vector<std::string>{"1", "50", "100"}));
  EXPECT_EQ(peer->GetOutstandingCount(), 0u);
}

TEST_F(Peer, ConnectingFailsWithItsReason) {
  LoopbackServer silent([](Visitor& visitor) { visitor.read(SIZE_MAX); });
  uint16_t closedPort;
  {
    const LoopbackServer gone(echoAll);
    closedPort = gone.port();
  }
  const auto peer = this->peer();
  EXPECT_EQ(connect(peer, closedPort).error, systemError(ECONNREFUSED));
  EXPECT_EQ(peer->GetState(), SkepState::connectFailed);

  const auto listener = std::make_shared<Listener>();
  peer->ConnectEx({.name = {}, .host = "no such name", .port = 1}, 5, listener);
  const SkepReport unresolved = listener->next();
  EXPECT_EQ(unresolved.error, systemError(sock_error::unresolved));
  EXPECT_EQ(unresolved.transaction->value, 5u);

  SkepTarget secure = target(silent.port());
  secure.connectionType = 3;
  peer->ConnectEx(secure, 0, listener);
  EXPECT_EQ(listener->next().error, skepError(skep_error::noSecureChannel, "ssl not support"));

  peer->SetProxyInfo({.type = net::ProxyType::http, .host = "127.0.0.1", .port = silent.port()});
  peer->ConnectEx(target(silent.port()), 0, listener);
  peer->ConnectEx(target(silent.port()), 0, listener);
  EXPECT_EQ(listener->next().error, skepError(skep_error::alreadyOpen));
  model->CheckTimeouts(std::chrono::steady_clock::now() + 11s);
  EXPECT_EQ(listener->next().error, systemError(sock_error::timedOut)) << "a proxy that doesn't answer";

  const std::pair<std::string, SkepError> answers[] = {
      {"", systemError(sock_error::connectionLost)},
      {"HTTP/1.1 200", systemError(sock_error::connectionLost)},
      {"HTTP/1.1 407 No\r\n\r\n", skepError(skep_error::proxyRefused)}};
  for (const auto& [answer, error] : answers) {
    LoopbackServer proxy([answer = answer](Visitor& visitor) {
      visitor.readUntil("\r\n\r\n");
      visitor.write(answer);
    });
    peer->SetProxyInfo({.type = net::ProxyType::http, .host = "127.0.0.1", .port = proxy.port()});
    EXPECT_EQ(connect(peer, silent.port()).error, error) << answer;
  }
  EXPECT_EQ(peer->events->count(), 0u);
}

namespace {

// Plays a proxy that agrees; what follows on the connection belongs to the next stop.
void agree(Visitor& visitor, net::ProxyType type) {
  using enum net::ProxyType;
  switch (type) {
    case none: break;
    case http:
      visitor.readUntil("\r\n\r\n");
      visitor.write("HTTP/1.1 200 OK\r\n\r\n");
      break;
    case relay:
    case relayTo:
      visitor.readUntil("\r\n\r\n");
      visitor.write("HTTP/1.1 200 Connection established\r\n\r\n");
      break;
    case socks4:
    case socks4a:
      visitor.read(8);
      visitor.readUntil(std::string_view("\0", 1));
      if (type == socks4a) visitor.readUntil(std::string_view("\0", 1));
      visitor.write(std::string("\0\x5A\0\0\0\0\0\0", 8));
      break;
    case socks5:
      visitor.read(size_t(visitor.read(2)[1]));
      visitor.write("\x05\x02");
      visitor.read(size_t(visitor.read(2)[1]));
      visitor.read(size_t(visitor.read(1)[0]));
      visitor.write(std::string("\x01\0", 2));
      const std::string head = visitor.read(4);
      visitor.read(head[3] == 3 ? size_t(visitor.read(1)[0]) + 2 : 6);
      visitor.write(std::string("\x05\0\0\x03\x04host\0\x50", 11));
      break;
  }
}

}  // namespace

TEST_F(Peer, ConnectsThroughEveryProxyAndChain) {
  using enum net::ProxyType;
  for (const auto first : {none, http, socks4, socks4a, socks5, relay, relayTo}) {
    for (const auto second : {none, http, socks4, socks4a, socks5, relay, relayTo}) {
      SCOPED_TRACE(testing::Message() << int(first) << ' ' << int(second));
      LoopbackServer server([=](Visitor& visitor) {
        agree(visitor, first);
        agree(visitor, second);
        visitor.write(echoPacket(0, "welcome"));
        echoAll(visitor);
      });
      const auto peer = this->peer();
      SkepPeerOptions options = peer->GetPeerOptions();
      for (size_t hop = 0; hop < 2; ++hop)
        options.proxies.hops[hop] = {.type = hop ? second : first,
                                     .host = "127.0.0.1",
                                     .port = server.port(),
                                     .authorize = true,
                                     .user = "user",
                                     .password = "password"};
      options.sendSegment = 5;
      options.receiveSegment = 7;
      peer->SetPeerOptions(options);
      const SkepReport report = connect(peer, server.port());
      ASSERT_FALSE(report.failed()) << report.error.code << " at " << report.transaction->step;
      EXPECT_EQ(bodyOf(peer->events->next()), "welcome");
      peer->SendTransaction(peer->request("hello"), peer->events);
      EXPECT_EQ(bodyOf(peer->events->next()), "hello");
    }
  }
}

TEST_F(Peer, TakesOneConnectionAsItsOwn) {
  uint16_t port;
  {
    const LoopbackServer gone(echoAll);
    port = gone.port();
  }
  const auto server = peer(1), client = peer(2);
  server->AcceptOne("127.0.0.1", port, 0, server->events);
  ASSERT_FALSE(connect(client, port).failed());
  EXPECT_EQ(server->events->next().transaction->kind, SkepKind::accept);
  client->SendTransaction(client->request("hello", skep_flag::oneWay), client->events);
  EXPECT_EQ(bodyOf(server->events->next()), "hello");
}

TEST_F(Peer, TellsWhoseItIsAndHowItIsSeen) {
  const auto peer = this->peer();
  const auto client = std::make_shared<CSkepClient>(model, 7), other = std::make_shared<CSkepClient>(model, 8);
  client->AttachPeer(peer);
  EXPECT_EQ(peer->GetClientRef(), client);
  EXPECT_EQ(peer->GetPeerNumber(), 7u);
  other->AttachPeer(peer);
  client->DetachPeer();
  EXPECT_EQ(peer->GetClientRef(), other) << "the former client doesn't part the new one";

  const auto address = [](uint8_t last) { return SkepInetAddr{clibIPFromIPv4({8, 8, 8, last}), last}; };
  EXPECT_FALSE(peer->GetBestInetAddr().isSet());
  peer->SetInetAddr(address(1));
  EXPECT_EQ(peer->GetBestInetAddr(), address(1));
  peer->SetInetAddr2(address(2));
  EXPECT_EQ(peer->GetBestInetAddr(), address(2));
  peer->SetProxyInetAddr(address(3));
  EXPECT_EQ(peer->GetBestInetAddr(), address(3));

  const auto now = std::chrono::steady_clock::now();
  EXPECT_TRUE(peer->BeginHeartbeat(now));
  EXPECT_FALSE(peer->BeginHeartbeat(now));
  peer->EndHeartbeat();
  EXPECT_TRUE(peer->BeginHeartbeat(now));
}
