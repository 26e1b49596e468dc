// Connecting to a server: keys, signatures, redirects, heartbeats, and a failure at each step.
#include <gtest/gtest.h>
#include <future>

#include "access/calls/touch.h"
#include "access/client/peer.h"
#include "access/clusters/redirect_query.h"
#include "crypto/hex.h"
#include "foundation/bytes/byte_reader.h"
#include "market/wire/key_exchange.h"
#include "support/byte_fixtures.h"
#include "tests/access/engine_fixture.h"
#include "tests/net/loopback_server.h"

using namespace std::chrono_literals;
using namespace std::string_literals;
using namespace vyr::ulmex;
using vyr::numberAt;
using vyr::textAt;

namespace {

struct Connecting : testing::Test, EngineFixture {
  // How many requests with this command have reached the market.
  std::size_t seen(int command) { return market.seen({.command = command}).size(); }
  void useSessionKey() { client->Set("EncryptLv", {std::int64_t(2)}); }
};

// Accepts connections and says nothing.
void keepSilent(Visitor& visitor) { visitor.read(SIZE_MAX); }

// A server list with one host on loopback.
std::string listOf(std::uint16_t port, const std::string& hostAttributes = {}, const std::string& settings = {}) {
  return "<Optional><TAEngine>" + settings +
         "<ClusterGroup><Cluster ID=\"100\" Name=\"q\"><Host ID=\"1\" Name=\"h\" Addr=\"127.0.0.1\" Port=\"" +
         std::to_string(port) + "\" " + hostAttributes + "/></Cluster></ClusterGroup></TAEngine></Optional>";
}

// The header of the next request; its body goes into `body`.
std::string readRequest(Visitor& visitor, std::string& body) {
  const std::string header = visitor.read(14);
  foundation::ByteReader in(header);
  in.skip(5);
  const std::size_t optionLength = in.u8(), bodyLength = in.u16();
  body = visitor.read(optionLength + bodyLength).substr(optionLength);
  return header;
}

std::string answerTo(const std::string& header, const std::string& body, char coding = 0x0B) {
  std::string packet = ByteFixture(14).u16(6, std::uint16_t(body.size())).u16(8, std::uint16_t(body.size()));
  packet.replace(0, 5, header, 0, 5).replace(10, 2, header, 10, 2);
  packet[0] = coding;
  packet[13] = 100;
  return packet + body;
}

}  // namespace

TEST_F(Connecting, EnciphersAsTheIdentityWishes) {
  for (const std::int64_t level : {0, 1, 2}) {
    client->Set("EncryptLv", {level});
    ASSERT_EQ(open(), JobError{}) << level;
    // The market can only read, and answer, what is enciphered at the agreed level.
    for (const char* compress : {"N", "Y"}) {
      const auto call = job("CTAJob_InetTQL");
      call->Set("Name", {std::string("UBA:client_op_info")});
      call->Set("Compress", {std::string(compress)});
      call->setBody(std::string(3000, 'x'));
      EXPECT_EQ(run(call)->body(), "[[0]]") << level;
    }
    if (level == 2) break;
    run(job("CTAJob_Close"));
    finished->next();
  }
  EXPECT_EQ(textAt(client->Get("ServDesc"), 0), "(RSA2-4)");
  EXPECT_EQ(run(job("CTAJob_InetTouch"))->error().code, 10016);  // not again on this connection
}

TEST_F(Connecting, RefusesAServerWhoseKeyIsSignedByOthers) {
  useSessionKey();
  client->Set("OEMName", {std::string("vyr")});
  const auto key = crypto::bytesFromHex(market.run("signature on").substr(3));
  ASSERT_TRUE(key && core().AppendRootCert("VYR", 0, 7, *key));
  EXPECT_EQ(open(), JobError{});
  EXPECT_EQ(run(job("CTAJob_Close"))->error(), JobError{});
  EXPECT_EQ(finished->next()->kind(), JobKind::closed);

  market.run("signature on");
  EXPECT_EQ(open().code, 10015);
  EXPECT_EQ(seen(9902), 1u);  // no key was sent
  EXPECT_EQ(client->connectionState(), ConnectionState::idle);
}

TEST_F(Connecting, AFailedStepFailsTheJobAndLeavesTheClientAsItWas) {
  useSessionKey();
  const struct {
    int command;
    market::Fault fault;
  } cases[] = {{9900, {market::Fault::cut, 20, {}}},
               {9901, {market::Fault::code, -5, "no"}},
               {9901, {market::Fault::cut, 10, {}}},
               {9902, {market::Fault::garbage, 40, {}}},
               {9902, {market::Fault::reset, 0, {}}}};
  for (const auto& each : cases) {
    const auto id = market.fault({.command = each.command}, each.fault);
    EXPECT_TRUE(open().failed()) << each.command;
    EXPECT_EQ(client->connectionState(), ConnectionState::idle);
    market.clear(id);
  }
  EXPECT_EQ(open(), JobError{});
  EXPECT_EQ(finished->count(), 0u);  // a connection that was never established doesn't report its end
}

TEST(KeyExchange, FailsWithoutASessionKeyThatCanBeDeciphered) {
  const auto peer = std::make_shared<CTAPeer>(CTAFamily(HeaderFamily::internet, 11), 0);
  peer->SetSessionParams({.publicKeyType = 1, .keyIndex = 4, .sessionAlgorithm = 10, .hashType = 5});
  ASSERT_TRUE(peer->GenerateKeyPair());
  const std::string answer = ByteFixture(10).u16(1, 7).u16(3, 5).text(5, "noise");
  EXPECT_EQ(takeExchangeAnswer(*peer, answer).value_or(JobError()).code, 10017);
  EXPECT_FALSE(peer->HasSessionKey());
}

TEST_F(Connecting, ChecksTheAccountWhenWished) {
  const auto check = [&](const std::string& password) {
    const auto opening = job("CTAJob_OpenEx");
    opening->Set("HasCheckACC", {std::string("1"), std::string("2"), std::string("888"), std::string("s'\\"), password,
                                 std::string(), std::string()});
    return run(opening)->error();
  };
  EXPECT_EQ(check("wrong").code, 10014);
  EXPECT_EQ(client->connectionState(), ConnectionState::idle);
  EXPECT_EQ(check("123456"), JobError{});
  EXPECT_EQ(textAt(client->Get("LoginID"), 0), "888");
}

TEST_F(Connecting, OneJobAtATimeConnects) {
  const auto first = job("CTAJob_OpenEx", 1), second = job("CTAJob_OpenEx", 2);
  first->Execute();
  second->Execute();
  const auto refused = finished->next(), opened = finished->next();
  EXPECT_EQ(refused->jobData(), 2u);
  EXPECT_EQ(refused->error().code, kAlreadyConnected);
  EXPECT_EQ(opened->error(), JobError{});
  EXPECT_EQ(open().code, kAlreadyConnected);
  EXPECT_EQ(client->connectionState(), ConnectionState::connected);
}

TEST_F(Connecting, DeadHostsKeepNobodyWaiting) {
  LoopbackServer silent(keepSilent), refusing([](Visitor&) {});
  const auto opening = job("CTAJob_OpenEx");
  const auto add = [&](const char* name, std::uint16_t port) {
    opening->Set("UseCustomHost", {std::string(name), std::string("127.0.0.1"), std::int64_t(port), std::int64_t(0)});
  };
  add("silent", silent.port());
  add("refusing", refusing.port());
  add("alive", market.ports().quotes);
  opening->Set("BalanceTimeout", {std::int64_t(600)});
  ASSERT_EQ(run(opening)->error(), JobError{});
  EXPECT_EQ(client->hostId(), 3);
  EXPECT_EQ(textAt(opening->Get("LoaderInfo"), 0).substr(0, 8), "3|0|0|0|");
}

TEST_F(Connecting, EndsWhenItIsCancelledOrLate) {
  LoopbackServer silent(keepSilent);
  for (const bool cancel : {true, false}) {
    const auto opening = job("CTAJob_OpenEx");
    opening->Set("UseCustomHost",
                 {std::string("silent"), std::string("127.0.0.1"), std::int64_t(silent.port()), std::int64_t(0)});
    opening->Execute();
    if (cancel)
      opening->Cancel();
    else
      core().CheckJobTimeouts(std::chrono::steady_clock::now() + 16s);
    EXPECT_EQ(finished->next()->error().code, cancel ? kCancelled : kTimedOut);
    EXPECT_EQ(client->connectionState(), ConnectionState::idle);
  }
  EXPECT_EQ(open(), JobError{});
}

TEST_F(Connecting, FullHostsAreNotChosen) {
  const std::string port = std::to_string(market.ports().quotes);
  market.run("full " + port);
  EXPECT_EQ(open().code, 10009);
  market.run("accept " + port);
  EXPECT_EQ(open(), JobError{});
}

TEST_F(Connecting, HeartbeatsGoOnAfterALostOneAndEndADeadConnection) {
  ASSERT_EQ(open(), JobError{});
  const auto now = std::chrono::steady_clock::now();
  market.fault({.command = 9905}, {market::Fault::silence, 0, {}});
  core().OnHeartBeatTimer(now + 20s);
  market.waitFor({.command = 9905});
  core().OnHeartBeatTimer(now + 40s);  // the first is still on its way
  core().CheckJobTimeouts(now + 40s);
  EXPECT_TRUE(eventually([&] {
    core().OnHeartBeatTimer(now + 40500ms);
    return seen(9905) == 2;
  }));
  EXPECT_EQ(finished->count(), 0u);
  core().OnHeartBeatTimer(now + 60s);
  const auto closed = finished->next();
  EXPECT_EQ(closed->kind(), JobKind::closed);
  EXPECT_EQ(closed->error().code, 21);
}

TEST_F(Connecting, ClosingTellsTheServerFirst) {
  EXPECT_EQ(run(job("CTAJob_Close"))->error(), JobError{});  // there is nothing to close
  ASSERT_EQ(open(), JobError{});
  EXPECT_EQ(run(job("CTAJob_Close"))->error(), JobError{});
  EXPECT_EQ(seen(9906), 1u);
  EXPECT_EQ(finished->next()->kind(), JobKind::closed);
  ASSERT_EQ(open(), JobError{});
  EXPECT_EQ(run(job("CTAJob_CloseEx"))->error(), JobError{});
  EXPECT_EQ(seen(9906), 1u);
}

TEST_F(Connecting, EndsWithItsClient) {
  ASSERT_EQ(open(), JobError{});
  EXPECT_EQ(core().CollectPeers(true).size(), 1u);
  client.reset();
  EXPECT_TRUE(eventually([&] { return core().CollectPeers(false).empty(); }));
}

TEST_F(Connecting, GivesEveryClusterAKeyFileOnce) {
  const std::string file = clibGetRootDir() + "cluster-100.key";
  ASSERT_TRUE(engine->Set("ClusterPKIKey", {std::int64_t(3), std::int64_t(0)}));
  const std::string key = TestFolders::read(file);
  EXPECT_EQ(key.substr(0, 3), "PKI");
  ASSERT_TRUE(engine->Set("ClusterPKIKey", {std::int64_t(3), std::int64_t(0)}));
  EXPECT_EQ(TestFolders::read(file), key);
}

TEST(Touch, NamesTheKeyTypeOfTheChosenHost) {
  std::promise<std::string> touch;
  LoopbackServer server([&](Visitor& visitor) { touch.set_value(visitor.read(14 + 82).substr(14)); });
  EngineFixture fixture(listOf(server.port(), "PKIType=\"3\""));
  fixture.client->Set("HaveBalance", {std::int64_t(0)});
  fixture.open();
  EXPECT_EQ(touch.get_future().get().at(81), 3);
}

TEST(Touch, TheKeyExchangeWaitsForAnAddressThatIsLookedUp) {
  std::promise<void> exchangeCame;
  std::atomic<bool> wasAnswered = false, cameTooEarly = true;
  LoopbackServer addresses([&, came = exchangeCame.get_future().share()](Visitor& visitor) {
    visitor.read(16);
    came.wait_for(1s);
    wasAnswered = true;
    visitor.write(std::string(ByteFixture(16 + 34).u16(12, 34).u16(14, 34).text(16, "8.8.4.4")));  // filled with zeros
  });
  LoopbackServer server([&](Visitor& visitor) {
    std::string body;
    const std::string header = readRequest(visitor, body);
    std::string answer = market::KeyExchange().touchAnswer({.encryptionLevel = 2}, std::string(16, '\1'), 0);
    answer += "\0021"s + "27.0.0.1," + std::to_string(addresses.port()) + "\0\0\0"s;
    answer.replace(40, 2, ByteFixture(2).u16(0, std::uint16_t(answer.size() - 42)));
    visitor.write(answerTo(header, answer));
    readRequest(visitor, body);
    cameTooEarly = !wasAnswered;
    exchangeCame.set_value();
  });
  EngineFixture fixture(listOf(server.port()));
  fixture.client->Set("HaveBalance", {std::int64_t(0)});
  fixture.client->Set("EncryptLv", {std::int64_t(2)});
  fixture.open();
  EXPECT_FALSE(cameTooEarly);

  DirectConnection connection;
  const auto seen = ReadConnectCfgHost(connection, {"127.0.0.1", addresses.port()}, {});
  EXPECT_EQ(clibIPToText(seen.value().address), "8.8.4.4");
}

TEST(Answers, AnEmptyBodyNeedsNoDecoding) {
  LoopbackServer server([](Visitor& visitor) {
    std::string body;
    visitor.write(answerTo(readRequest(visitor, body), "", 0x3B));  // says that it is packed
    keepSilent(visitor);
  });
  EngineFixture fixture(listOf(server.port()));
  fixture.client->Set("HaveBalance", {std::int64_t(0)});
  ASSERT_EQ(fixture.run(fixture.job("CTAJob_Open"))->error(), JobError{});
  EXPECT_EQ(fixture.run(fixture.job("CTAJob_RAW"))->error(), JobError{});
}

TEST(HostChoice, ATimeLimitOfZeroIsNone) {
  market::Market market;
  EngineFixture fixture(listOf(market.ports().quotes, "", "<Balance TimeLimit=\"0\"/>"));
  EXPECT_EQ(fixture.open(), JobError{});
}
