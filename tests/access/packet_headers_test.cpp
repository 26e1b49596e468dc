#include "access/client/packet_headers.h"

#include <gtest/gtest.h>

#include "access/push/push_parser.h"
#include "support/byte_fixtures.h"

using namespace std::string_literals;
using namespace vyr::ulmex;

namespace {

const CTAFamily kInternet(HeaderFamily::internet, 11), kTrading(HeaderFamily::trading, 14),
    kHttp(HeaderFamily::http, 14);

std::string internetAnswer(std::string_view body, std::uint16_t command, std::uint32_t serial = 7) {
  return ByteFixture(14 + body.size())
      .u8(0, 11)
      .u32(1, serial)
      .u16(6, std::uint16_t(body.size()))
      .u16(8, std::uint16_t(body.size()))
      .u16(10, command)
      .u8(13, 100)
      .text(14, body);
}

}  // namespace

TEST(PacketHeaders, RequestsAreWrittenAsTheirTablesSay) {
  std::string quote = kInternet.BuildReqHeader(1, 9908, 3, 0) + "\x2E\x12\0"s + "record";
  ASSERT_TRUE(kInternet.UpdateReqHeader(quote, {}, 6));
  EXPECT_EQ(quote, "\x0B\1\0\0\0\3\6\0\6\0\xB4\x26\0\x64\x2E\x12\0record"s);

  std::string packed = kInternet.BuildReqHeader(1, 9803, 0, 2) + "12345678";
  ASSERT_TRUE(kInternet.UpdateReqHeader(packed, {.compression = 3, .cipher = 2}, 5));
  EXPECT_EQ(packed.substr(0, 10), "\xBB\1\0\0\0\0\x08\0\x05\0"s);

  std::string order = kTrading.BuildReqHeader(2, 4000, 0, 1) + "abc";
  ASSERT_TRUE(kTrading.UpdateReqHeader(order, {.compression = 3, .cipher = 1}, 3));
  EXPECT_EQ(order,
            "\x3E\2\0\0\0\0\3\0\3\0\xA0\x0F"
            "abc"s);

  std::string tooLong = kInternet.BuildReqHeader(1, 1, 0, 0) + std::string(65536, 'x');
  EXPECT_FALSE(kInternet.UpdateReqHeader(tooLong, {}, 65536));
}

TEST(PacketHeaders, AnswersAreMeasuredAndTakenApart) {
  const std::string answer = ByteFixture(14 + 2 + 3)
                                 .u8(0, 0xBB)
                                 .u32(1, 9)
                                 .u8(5, 2)
                                 .u16(6, 3)
                                 .u16(8, 30)
                                 .u16(10, 9803)
                                 .u8(12, 2)
                                 .u8(13, 1)
                                 .text(14, "opabc");
  EXPECT_GT(kInternet.GetPacketLength(answer.substr(0, 13)), 13u);
  EXPECT_EQ(kInternet.GetPacketLength(answer + "next"), answer.size());
  const auto header = kInternet.ParseAnsHeader(answer);
  ASSERT_TRUE(header);
  EXPECT_EQ(header->serial, 9u);
  EXPECT_EQ(header->command, 9803);
  EXPECT_EQ(header->type, 2);
  EXPECT_EQ(header->mark, 1);
  EXPECT_EQ(header->coding, (net::BodyCoding{3, 2}));
  EXPECT_EQ(header->rawLength, 30u);
  EXPECT_EQ(kInternet.GetAnswerParts(answer).option, "op");
  EXPECT_EQ(kInternet.GetAnswerParts(answer).body, "abc");
  EXPECT_FALSE(kInternet.ParseAnsHeader(answer.substr(0, 18)));

  const std::string trade = ByteFixture(18).u8(4, 0x50).u32(5, 8).u16(10, 4000).u16(12, 2).u16(14, 9).text(16, "ab");
  const auto tradeHeader = kTrading.ParseAnsHeader(trade);
  ASSERT_TRUE(tradeHeader);
  EXPECT_EQ(tradeHeader->serial, 8u);
  EXPECT_EQ(tradeHeader->coding, (net::BodyCoding{3, 2}));
  EXPECT_EQ(kTrading.GetAnswerParts(trade).body, "ab");
}

TEST(PacketHeaders, HttpAnswersHaveLimits) {
  const std::string head = "HTTP/1.1 200 OK\r\ncontent-length : 24\r\nX:1\r\n\r\n";
  const std::string packet = head + "\0\0\3\0\0\x0D\0\0\0"s + std::string(11, '\0') + "body";
  EXPECT_EQ(kHttp.GetPacketLength(packet + "more"), packet.size());
  const auto header = kHttp.ParseAnsHeader(packet);
  ASSERT_TRUE(header);
  EXPECT_EQ(header->serial, 13u);
  EXPECT_EQ(header->coding.compression, 3);
  EXPECT_EQ(header->rawLength, 4u);
  EXPECT_GT(kHttp.GetPacketLength("HTTP/1.1 200"), 12u);
  EXPECT_EQ(kHttp.GetPacketLength(std::string(20'000, 'x')), 0u);
  EXPECT_EQ(kHttp.GetPacketLength("A\r\nContent-Length:99999999999\r\n\r\n"), 0u);
  EXPECT_EQ(kHttp.GetPacketLength("A\r\nContent-Length:-1\r\n\r\n"), 0u);
  EXPECT_FALSE(kHttp.ParseAnsHeader("A\r\nContent-Length:3\r\n\r\n\1\2\3"));  // too short for its block
}

TEST(PacketHeaders, ErrorsOfServersAreReadWithinTheirPacket) {
  const std::string error = ByteFixture(16).i32(6, -404).text(12, "text");
  EXPECT_EQ(kInternet.CheckAnswer(9908, internetAnswer(error, 100)), (JobError{4, -404, "text"}));
  EXPECT_EQ(kInternet.CheckAnswer(9908, internetAnswer("short", 100)), (JobError{4, 0, ""}));
  EXPECT_EQ(kInternet.CheckAnswer(9908, internetAnswer("", 9908)), std::nullopt);
  EXPECT_EQ(kInternet.CheckAnswer(9908, internetAnswer("", 1, 0)), std::nullopt);  // a push
  EXPECT_EQ(kInternet.CheckAnswer(9908, internetAnswer("", 9901))->code, 10007);
}

TEST(PushParser, ReadsWhatEachTypeHolds) {
  const std::string kicked = "\x66\0\0\0\1\0\0\0AP1\0"s + std::string(12, '\0') + "\x0A\0\0\1"s + "\5\0\0\0\0\0\0\0"s;
  Push push = readPush(JobKind::pushingByRoute, kicked, false);
  EXPECT_EQ(push.type, 102u);
  EXPECT_EQ(push.from, "AP1");
  EXPECT_EQ(push.address, "10.0.0.1");
  EXPECT_EQ(push.kickValue, 5u);
  EXPECT_EQ(push.body, kicked.substr(8));

  const std::string message = "\x67\0\0\0\0\0\0\0"s;
  const std::string route = "\x13\0AP\0\x08\0\1\2\0\0\0me\0D\0\3\0\0\0"s;
  push = readPush(JobKind::pushingByRoute, message + route + "hello\0"s, true);
  EXPECT_EQ(push.message, "hello");
  EXPECT_EQ(push.route.user, "me");
  EXPECT_EQ(push.route.level, 3u);
  EXPECT_EQ(readPush(JobKind::pushingByRoute, message + "\xFF\0"s, true).type, 103u);  // a route that isn't there
  EXPECT_EQ(readPush(JobKind::pushingByRoute, "short", false).type, 0u);

  // A push by roam keeps who sent it, but nothing of one whose level is too high.
  const std::string roam = "\x15\0\1\0\0\0\2\0\0\0\3\0\0\0me\0D\0\x20\0\0\0"s;
  push = readPush(JobKind::pushingByRoam, message + roam + "hello\0"s, true);
  EXPECT_EQ(push.route.node, 1u);
  EXPECT_EQ(push.message, "");
}
