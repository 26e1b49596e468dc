#include <gtest/gtest.h>

#include "crypto/cipher/blowfish.h"
#include "crypto/hex.h"
#include "crypto/publickey/public_key.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "market/bytes.h"
#include "market/market.h"
#include "market/shipped_files.h"
#include "market/wire/key_exchange.h"
#include "market/wire/reply.h"
#include "market/wire_client.h"

using namespace market;
using namespace market::test;
using namespace std::string_literals;

namespace {

const std::string heartbeat(1, '\0');

// What a client does to get a session key; its cipher has it then.
class ClientSide {
 public:
  explicit ClientSide(WireClient& client) : client_(client) {}

  BodyCipher agree() {
    const std::string touch = client_.ask(9901, std::string(ByteFixture(82).text(63, ownText).u8(80, 2).u8(81, 1)));
    foundation::ByteReader in(touch);
    in.seek(42);
    const SessionParams params{in.u8(), in.u8(), in.u8(), in.u8(), in.u8(), in.u8(), in.u8()};
    const std::string serverKey(in.bytes(in.u16()));
    EXPECT_EQ(serverKey.size(), 137u);
    EXPECT_EQ(in.u16(), 0);  // without a signature

    const auto pair = pkGenerateKeyPair(params.keyType, params.keyIndex);
    std::string sealed = pair->publicBlob;
    CBlowfish(ownText).Encrypt({sealed.data(), sealed.size() / 8 * 8});
    const std::string digest = *pkSignDigest(pair->publicBlob, params.keyType, serverKey, 7);

    foundation::ByteWriter body;
    body.u8(0);
    body.u16(std::uint16_t(5 + sealed.size() + digest.size()));
    body.u8(params.keyType);
    body.u16(std::uint16_t(sealed.size()));
    body.append(sealed);
    body.u16(std::uint16_t(digest.size()));
    body.append(digest);
    body.u16(16);
    body.zeros(16);
    const std::string answer = client_.ask(9902, body.bytes());
    foundation::ByteReader key(answer);
    key.skip(3);
    const std::string session = *pkPrivateDecrypt(params.keyType, key.bytes(key.u16()), pair->privateBlob);
    EXPECT_EQ(session.size(), 16u);
    BodyCipher cipher(ownText);
    EXPECT_TRUE(cipher.setSessionKey(params, session));
    return cipher;
  }

  static inline const std::string ownText = "abcdefghijklmnop";

 private:
  WireClient& client_;
};

}  // namespace

TEST(MarketWire, EveryCipherAndCompressionGoesBothWays) {
  Market market;
  WireClient client(market.ports().quotes);
  BodyCipher cipher = ClientSide(client).agree();
  const std::string record = request(4653, 40).u8(30, 1);
  const std::string plain = client.quote(record);
  ASSERT_GT(plain.size(), 500u);
  for (const std::uint8_t kind : {0, 1, 2, 3})
    for (const auto packing : {BodyCipher::Packing::never, BodyCipher::Packing::always}) {
      const auto encoded = cipher.encode(record, kind, packing);
      ASSERT_TRUE(encoded);
      const auto coding = std::uint8_t(encoded->coding.compression << 4 | kind << 6);
      client.sendBytes(WireClient::packet(9908, encoded->body, record.substr(0, 2) + '\0', 7, coding, record.size()));
      const auto answer = client.receive();
      ASSERT_TRUE(answer) << int(kind);
      EXPECT_EQ(answer->coding >> 6, kind);
      const Coding back{std::uint8_t(answer->coding >> 4 & 3), kind};
      EXPECT_EQ(cipher.decode(answer->body, back, answer->plainLength), plain) << int(kind);
    }
}

TEST(MarketWire, WrongDigestGetsNoSessionKey) {
  Market market;
  WireClient client(market.ports().quotes);
  client.ask(9901, std::string(ByteFixture(82).u8(80, 2)));
  client.send(9902, std::string(ByteFixture(160).u16(1, 139).u8(3, 1).u16(4, 130).u16(136, 4)));
  EXPECT_EQ(at<std::int32_t>(client.receive()->body, 6), -9902);
}

TEST(MarketWire, SignsItsKeyOnDemand) {
  Market market;
  const std::string certificate = market.run("signature on");
  ASSERT_TRUE(certificate.starts_with("ok "));
  const std::string touch = WireClient(market.ports().quotes).ask(9901, std::string(ByteFixture(82).u8(80, 2)));
  foundation::ByteReader in(touch);
  in.seek(49);
  const std::string_view key = in.bytes(in.u16()), signature = in.bytes(in.u16());
  EXPECT_TRUE(in.atEnd());
  EXPECT_TRUE(pkVerifyDigest(key, signature, 0, *crypto::bytesFromHex(certificate.substr(3)), 7));
}

TEST(MarketWire, LongAnswersComeInMarkedPackets) {
  const Reply reply = splitReply(9803, std::string(2 * kLargestBody + 5, 'x'));
  ASSERT_EQ(reply.packets.size(), 3u);
  EXPECT_EQ(reply.packets[0].mark, 0);
  EXPECT_EQ(reply.packets[1].mark, 1);
  EXPECT_EQ(reply.packets[2].mark, 100);
  EXPECT_EQ(reply.packets[2].body.size(), 5u);
  EXPECT_EQ(splitReply(9803, "").packets.size(), 1u);
}

TEST(MarketWire, PacketsMayArriveInAnyPieces) {
  Market market;
  WireClient client(market.ports().quotes);
  const std::string two = WireClient::packet(9905, heartbeat) + WireClient::packet(9905, heartbeat, {}, 2);
  for (const char byte : two) client.sendBytes({&byte, 1});
  EXPECT_EQ(client.receive()->serial, 1u);
  EXPECT_EQ(client.receive()->serial, 2u);
  client.sendBytes(two);
  EXPECT_EQ(client.receive()->serial, 1u);
  EXPECT_EQ(client.receive()->serial, 2u);
  client.ask(9906, heartbeat);
  EXPECT_TRUE(client.isClosed());
}

TEST(MarketWire, IsThereForThisMachineOnly) {
  Market market;
  EXPECT_NO_THROW(WireClient(market.ports().quotes, 1));
  EXPECT_THROW(WireClient(market.ports().quotes, 2), std::runtime_error);
}

TEST(MarketWire, TellsTheAddressOfWhoAsks) {
  Market market;
  for (const std::uint16_t port : {market.ports().quotes, market.ports().web}) {
    WireClient client(port);
    client.sendBytes(ByteFixture(16).u8(0, 12).u16(6, 6).u16(8, 6).u16(10, 4072).u32(12, 1).bytes());
    const std::string header = client.receiveBytes(16);
    EXPECT_EQ(at<std::uint16_t>(header, 14), 56);
    EXPECT_TRUE(client.receiveBytes(at<std::uint16_t>(header, 12)).starts_with("127.0.0.1,"));
  }
}
