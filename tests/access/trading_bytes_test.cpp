// A login, an order and a heartbeat, byte by byte, against a centre that the test plays itself: the market on loopback
// and the client can't be wrong together here.
#include <gtest/gtest.h>

#include <map>

#include "access/engine_fixture.h"
#include "access/trade_job.h"
#include "crypto/publickey/public_key.h"
#include "ix/record.h"
#include "net/loopback_server.h"
#include "support/centre_bytes.h"

using namespace centre_bytes;
using namespace vyr::ulmex;
using namespace std::string_literals;
using crypto::lowerHex;

namespace {

struct SeenRequest {
  int firstByte = 0, code = 0;
  std::string extension, body;  // deciphered
};

// Two servers share one set of keys and one log, so a client that moves from host 1 to host 2
// meets the same centre. talk takes the requests apart and records them, answerTo chooses the
// answers.
class HandPlayedCentre {
 public:
  HandPlayedCentre() {
    keys_.SetType2Key("uqai294=630*!");
    keys_.SetSessionParams({.publicKeyType = 1, .keyIndex = 4, .sessionAlgorithm = 10, .hashType = 5});
    keys_.GenerateKeyPair();
    keys_.SetSessionKey(keys_.PublicKeyEncrypt(kSessionKey).value());
  }
  std::string serverList(const std::string& settings = {}) const {
    const auto host = [](char id, const LoopbackServer& server) {
      return R"(<Host Name="c" Addr="127.0.0.1" ID=")"s + id + R"(" Port=")" + std::to_string(server.port()) + R"("/>)";
    };
    return "<Optional><TAEngine>" + settings + R"(<ClusterGroup><Cluster ID="102" DefHost="1">)" + host('1', server_) +
           host('2', secondServer_) + "</Cluster></ClusterGroup></TAEngine></Optional>";
  }
  std::vector<SeenRequest> seen() {
    const std::lock_guard guard(lock_);
    return seen_;
  }
  std::atomic<int> loadFlags = 0, interfaceCode = 0;
  std::atomic<bool> answersInClear = false;

 private:
  static inline const std::string kSessionKey = "0123456789abcdef";
  // Low byte first: 02 01 gives 0x0102. The casts keep a byte of 0x80 or more from turning
  // negative.
  static std::size_t u16(const std::string& bytes, std::size_t at) {
    return std::uint8_t(bytes.at(at)) | std::uint8_t(bytes.at(at + 1)) << 8;
  }

  void talk(Visitor& client) {
    // A request's header has 12 bytes: the extension's length at 5, the body's length as sent at
    // 6, its plain length at 8 and the code at 10. A shorter read ends the conversation.
    for (std::string header; (header = client.read(12)).size() == 12;) {
      // Braces evaluate from left to right, so the extension is read off the connection before the
      // body that follows it.
      SeenRequest request{std::uint8_t(header[0]), int(u16(header, 10)), client.read(std::uint8_t(header[5])),
                          client.read(u16(header, 6))};
      // The top three bits hold 1 for an enciphered body: 0x2E >> 5 is 1, 0x0E >> 5 is 0.
      const bool isEnciphered = request.firstByte >> 5 == 1;
      if (isEnciphered && !keys_.SessionDecrypt(request.body)) return;
      if (request.body.size() != u16(header, 8)) return;
      {
        const std::lock_guard guard(lock_);
        // Recorded before the answer is written, so once a job has its answer the request can be
        // found in the log.
        seen_.push_back(request);
      }
      std::string body = answerTo(request);
      const std::size_t plainLength = body.size();
      const bool enciphers = isEnciphered && !answersInClear;
      if (enciphers) keys_.SessionEncrypt(body);
      // An answer's header has 16 bytes. Byte 4 is 0x20 when the body is enciphered, and bytes 1
      // to 4 of the request come back at 5 to 8.
      client.write(zeros(4) + char(enciphers << 5) + header.substr(1, 4) + '\0' + le16(request.code) +
                   le16(body.size()) + le16(plainLength) + body);
    }
  }

  std::string underFixedKey(std::string body) const {
    // Filled up with zero bytes to a multiple of 8: 13 bytes become 16, and 16 stay 16.
    body.resize((body.size() + 7) / 8 * 8);
    keys_.Type2Encrypt(body);
    return body;
  }

  std::string sessionKeyFor(const std::string& request) const {
    // The client's public key stands at 22, behind its length at 20. Of 137 bytes the first 136
    // are under the fixed key; the last one, beyond the whole blocks of 8, is in the clear.
    const std::string sent = request.substr(22, u16(request, 20));
    std::string key = sent.substr(0, sent.size() / 8 * 8);
    keys_.Type2Decrypt(key);
    return pkPublicEncrypt(1, kSessionKey, key + sent.substr(key.size())).value_or("");
  }

  std::string answerTo(const SeenRequest& request) const {
    // Fields by function, in the order in which their values stand between the bars. An answer's
    // structure has the number after its request's: 202 goes out with twelve fields, 203 names the
    // two that come back.
    const Structures entry = {{100, {120, 123, 125, 134, 138, 1203, 1206, 1214, 1216, 1235, 1251, 1303}},
                              {101, {120, 122, 125, 110, 149, 1212, 1248}}};
    const Structures functions = {{112, {110, 120, 121, 125, 134, 1207}},
                                  {113, {120, 1248}},
                                  {202, {110, 120, 130, 134, 140, 144, 145, 146, 800, 1206, 1235, 1248}},
                                  {203, {146, 149}}};
    switch (request.code) {
      case 3000: return le32(10) + le32(1000) + le32(loadFlags);
      case 3002:
        return underFixedKey(
            hex("0a010203 0000") + "SIM" + zeros(8) + zeros(7) + hex("00 04 0a 03 05 05 4000 00000000 09000000") +
            counted(block({{6, keys_.GetKeyPairBlock()->publicBlob}, {42, "\1"}, {31, le32(1)}, {46, le32(0xAB)}})));
      case 3005: return underFixedKey(keyAnswer(sessionKeyFor(request.body), {{15, dictionary(entry)}}));
      case 3006: return loginAnswer("0||1|||\r\nC77|Li|9|W||12|token|\r\n");
      case 3007: return dictionaryAnswer({{16, "[GZ]\r\nSHGZDW=1\r\n"}, {17, dictionary(functions, 1248)}});
      case 4000:
        if (interfaceCode < 0) return le32(std::size_t(interfaceCode)) + counted("x");
        // The function's number is at 2 in the extension: 70 00 is 112, ca 00 is 202. Whatever
        // isn't 112 gets the order's row.
        return callAnswer(u16(request.extension, 2) == 112 ? "0||1|||\r\nC77|kept|\r\n" : "0||1|||\r\n4711||\r\n");
      default: return le32(0);
    }
  }

  net::KeyMaterial keys_;
  std::mutex lock_;
  std::vector<SeenRequest> seen_;
  // The servers stand after the keys, the lock and the log because talk uses these. Members are
  // destroyed in reverse order, so the servers go first.
  LoopbackServer server_{[this](Visitor& client) { talk(client); }};
  LoopbackServer secondServer_{[this](Visitor& client) { talk(client); }};
};

struct TradingBytes : testing::Test {
  void start(const std::string& settings = {}) {
    engine.emplace(centre.serverList(settings));
    engine->client = engine->engine->CreateClient("CT_5X", 102);
  }
  // A list of pairs and no map, because a key such as ParamString is set once for each field. For
  // the Param keys the first value is the field's number.
  std::shared_ptr<IJob> run(std::string_view jobClass, const std::vector<std::pair<std::string, vyr::Values>>& keys) {
    const auto job = engine->job(jobClass);
    for (const auto& [key, values] : keys) EXPECT_TRUE(job->Set(key, values)) << key;
    return engine->run(job);
  }
  std::shared_ptr<IJob> logIn() {
    return run("CTAJob_TC50_Login",
               {{"ParamString", {125, "8"s}}, {"ParamString", {120, "10001"s}}, {"ParamString", {134, "123456"s, 1}}});
  }
  static Delivery deliveryOf(const std::shared_ptr<IJob>& job) { return dynamic_cast<ITradeJob&>(*job).delivery(); }

  HandPlayedCentre centre;
  // Filled by start, since the server list needs the ports of the centre and the test's own
  // settings. Declared after the centre, the engine is destroyed before it.
  std::optional<EngineFixture> engine;
};

}  // namespace

TEST_F(TradingBytes, LoginOrderAndHeartbeat) {
  start();
  IClient& client = *engine->client;
  client.Set("ClientType", {39, "6.25.3"s});
  client.Set("QSID", {999, "SIM"s});
  client.Set("BranchID", {0x0102});
  client.Set("VyrPName", {"P"s});
  client.Set("ClientLong", {1, "terminal"s});
  client.Set("InitQueryOn", {0});
  ASSERT_EQ(run("CTAJob_Open", {})->error(), JobError());
  ASSERT_EQ(logIn()->error(), JobError());
  const auto order = run("CTAJob_TC50_FuncCall", {{"FuncID", {202}},
                                                  {"ParamString", {140, "600000"s}},
                                                  {"ParamByte", {130, 0}},
                                                  {"ParamInt", {144, 1000}},
                                                  {"ParamFloat", {145, "12345678.9"s, 2}},
                                                  {"ParamString", {146, "a|b\\"s}}});
  ASSERT_EQ(order->error(), JobError());
  EXPECT_EQ(dynamic_cast<ITradeJob&>(*order).ResultSet()->GetItemValueFromID(146), "4711");
  // The time is handed in 21 seconds ahead, so the heartbeat goes out without a wait.
  engine->core().OnHeartBeatTimer(std::chrono::steady_clock::now() + std::chrono::seconds(21));
  // No job reports the heartbeat, hence the polling. It has to be an ASSERT, because the eight
  // entries are indexed below.
  ASSERT_TRUE(eventually([&] { return centre.seen().size() == 8; }));

  const std::vector<SeenRequest> seen = centre.seen();
  const std::string mac = hex(vyr::textAt(client.Get("MAC"), 0)), address = hex("0a010203");
  const std::string password = "9sVGGFcNDCg=", nothing = "9LHe4/Z2uw0=";  // "123456" and "", sealed
  // Copied from the request itself, so the comparison doesn't prove the key. The later 0x2E
  // requests do: the centre deciphers them with the session key that it sent under this one.
  const std::string clientKey = seen[2].body.substr(22, 137);
  // The 12 of the login's answer returns as 0c000000, and the number behind the address counts up
  // from 1 over the login and the two calls. In the order's text a bar becomes \s and a backslash
  // is doubled, so that a bar inside a value doesn't end the field.
  const SeenRequest expected[] = {
      {0x0E, 3000, "", zeros(40) + hex("02000000 00000000")},
      {0x0E, 3002, "",
       hex("fb04201d") + zeros(84) +
           counted(hex("0d 0404000000 0504000000 0601000000 0704000000 0801000000 0e03000000 0f04000000 0902000000"
                       "   0a04000000 0b02000000 0c01000000 0d01000000 1202000000") +
                   zeros(15) + hex("a8030000 a8030000 03 f9010000 00 2c2c00 4c010000 2700 19060300 5000 00 00 2c00"))},
      {0x0E, 3005, hex("0201"),
       address + mac + hex("2700 1906 0300 01000000 8900") + clientKey + zeros(516 - 137 + 16 + 32) +
           counted(hex("03 0004000000 0107000000 1112000000 0000000000 53494d00 b1ead7bcb0e600") + zeros(12) + address +
                   zeros(2))},
      {0x2E, 3006, hex("00000000 0201 00 6400 00000000") + mac + address + hex("01000000 0000 000000"),
       counted("10001|10001|8|" + password + '|' + nothing +
               "|6.25.3|12|1|0|terminal|5,Jan 12 2021,10:05:33,std.macosx.x64.shared|1,000000AB,0,0,00000000|\r\n\0"s)},
      {0x2E, 3007, hex("0c000000"), hex("05000000 00000000") + zeros(16 + 96)},
      {0x2E, 4000, hex("00 00 7000 0c000000") + mac + address + hex("02000000 0000 000000"),
       counted("W|C77||9|" + password + "|P|\r\n\0"s)},
      {0x2E, 4000, hex("00 00 ca00 0c000000") + mac + address + hex("03000000 0000 000000"),
       counted("W|C77|0|" + password + "|600000|1000|12345678.90|a\\sb\\\\|C77|12||kept|\r\n\0"s)},
      {0x0E, 3001, "", hex("0c000000 09000000 01000000 00000000 00")},
  };
  for (std::size_t i = 0; i < std::size(expected); ++i) {
    SCOPED_TRACE(expected[i].code);
    EXPECT_EQ(seen[i].code, expected[i].code);
    EXPECT_EQ(seen[i].firstByte, expected[i].firstByte);
    EXPECT_EQ(lowerHex(seen[i].extension), lowerHex(expected[i].extension));
    EXPECT_EQ(lowerHex(seen[i].body), lowerHex(expected[i].body)) << seen[i].body;
  }
}

TEST_F(TradingBytes, ALoginInTwoHalvesAndTheLineForm) {
  start();
  int told = 0;
  dynamic_cast<ITradeClient&>(*engine->client).SetAfterUpdateServerInfo([&](IEngine&, IClient&) { return ++told; });
  engine->client->Set("InitQueryOn", {0});
  run("CTAJob_Open", {});
  // Stops after the key exchange; the second half below goes on from 3 over the same connection.
  ASSERT_EQ(run("CTAJob_TC50_Login", {{"TransRang", {0, 2}}})->error(), JobError());
  EXPECT_EQ(centre.seen().back().code, 3005);
  EXPECT_EQ(told, 1);

  const auto login = run("CTAJob_TC50_Login_MOBIX", {{"TransRang", {3, 0}}, {"Body", {"F120=10001&F134=123456"s}}});
  EXPECT_TRUE(login->body().ends_with("\r\nC77|Li|9|W||12|token|\r\n")) << login->body();
  // The 4 bytes of the count are skipped. The line names neither field 123 nor 125, yet both are
  // filled in, and the password is sealed here too.
  EXPECT_TRUE(centre.seen().at(3).body.substr(4).starts_with("10001|10001|8|9sVGGFcNDCg=|"));
  EXPECT_EQ(run("CTAJob_TC50_MOBIX", {{"FuncID", {202}}, {"Body", {"F140=600000"s}}})->body(),
            "0|1||\r\nF146|T146|1|F149|T149|1|\r\n4711||\r\n");
}

TEST_F(TradingBytes, WhatNeverLeftSaysSo) {
  start();
  // The code says why, and notSent says that the order can't have reached the centre.
  const auto expectUnsent = [&](const std::shared_ptr<IJob>& job, int code) {
    EXPECT_EQ(job->error().code, code);
    EXPECT_EQ(deliveryOf(job), Delivery::notSent) << code;
  };
  expectUnsent(run("CTAJob_TC50_FuncCall", {{"FuncID", {202}}}), 10005);
  engine->client->Set("InitQueryOn", {0});
  run("CTAJob_Open", {});
  expectUnsent(run("CTAJob_TC50_FuncCall", {{"FuncID", {202}}}), 10014);
  EXPECT_EQ(deliveryOf(logIn()), Delivery::answered);
  const std::size_t before = centre.seen().size();
  expectUnsent(run("CTAJob_TC50_FuncCall", {{"FuncID", {204}}}), 10007);
  expectUnsent(run("CTAJob_TC50_FuncCall", {{"FuncID", {202}}, {"FuncType", {6}}}), 10007);
  expectUnsent(run("CTAJob_TC50_FuncCall", {{"FuncID", {202}}, {"ParamString", {146, std::string(4090, 'x')}}}), 10008);
  expectUnsent(run("CTAJob_TC50_FuncCall", {{"FuncID", {202}}, {"ParamString", {146, std::string(4040, 'x')}}}), 10008);
  expectUnsent(run("CTAJob_TC50_MOBIX", {{"FuncID", {202}}}), 10013);
  // The five refusals since the login left no trace at the centre.
  EXPECT_EQ(centre.seen().size(), before);
}

TEST_F(TradingBytes, AFailedCallToTheCounterIsNoRefusal) {
  start();
  engine->client->Set("InitQueryOn", {0});
  run("CTAJob_Open", {});
  ASSERT_EQ(logIn()->error(), JobError());
  // An answer does arrive, but it carries a failure code and no result, so the order's fate stays
  // open: the code is passed on and the delivery counts as unanswered.
  centre.interfaceCode = -9;
  const auto order = run("CTAJob_TC50_FuncCall", {{"FuncID", {202}}});
  EXPECT_EQ(order->error().code, -9);
  EXPECT_EQ(deliveryOf(order), Delivery::unanswered);
}

TEST_F(TradingBytes, AnAnswerInTheClearDecidesNothing) {
  start();
  engine->client->Set("InitQueryOn", {0});
  run("CTAJob_Open", {});
  ASSERT_EQ(logIn()->error(), JobError());
  // The centre still deciphers the order and records it; just its answer lacks the cipher. The
  // client may take such an answer neither for success nor for a refusal.
  centre.answersInClear = true;
  const auto order = run("CTAJob_TC50_FuncCall", {{"FuncID", {202}}});
  EXPECT_EQ(order->error().code, kUnreadableAnswer);
  EXPECT_EQ(deliveryOf(order), Delivery::unanswered);

  // The answers before 3006 are in the clear anyway, so on a new connection the login's is the
  // first to be refused.
  for (const std::int64_t host : {1, 2}) {
    run("CTAJob_Close", {});
    engine->finished->next();
    ASSERT_EQ(run("CTAJob_Open", {{"HostID", {host}}})->error(), JobError());
    EXPECT_EQ(logIn()->error().code, kUnreadableAnswer) << "a new connection to server " << host;
  }
}

TEST_F(TradingBytes, NoLoginGoesOutInTheClear) {
  start();
  engine->client->Set("InitQueryOn", {0});
  run("CTAJob_Open", {});
  ASSERT_EQ(logIn()->error(), JobError());
  run("CTAJob_Close", {});
  EXPECT_EQ(engine->finished->next()->kind(), JobKind::closed);
  ASSERT_EQ(run("CTAJob_Open", {})->error(), JobError());
  // Counted after opening, which sends requests of its own.
  const std::size_t before = centre.seen().size();
  // From 3 on, the login skips the key exchange. The keys of the closed connection mustn't serve
  // the new one, so it has to fail before anything is sent.
  const auto login = run("CTAJob_TC50_Login", {{"TransRang", {3, 0}}, {"ParamString", {134, "123456"s, 1}}});
  EXPECT_TRUE(login->error().failed()) << "no keys were exchanged on this connection";
  EXPECT_EQ(centre.seen().size(), before);
}

TEST_F(TradingBytes, ABusyCentreAndASwitchedOffOneSayWhy) {
  start(R"(<PELNO Enable="NO"/>)");
  // The flags travel in the answer to 3000, so it is the opening that fails. Once they are 0 the
  // same client can open again.
  centre.loadFlags = 1;
  EXPECT_EQ(run("CTAJob_Open", {})->error(),
            (JobError{7, 10012, TClibStr::FromUTF8("网络通讯繁忙,服务被拒绝。").c_str()}));
  centre.loadFlags = 0;
  ASSERT_EQ(run("CTAJob_Open", {})->error(), JobError());
  EXPECT_EQ(logIn()->error().code, 10003);
}
