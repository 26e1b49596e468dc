// Wrong lengths end a connection at most: the market goes on. More noise comes from tests/fuzz.
#include <gtest/gtest.h>

#include "market/bytes.h"
#include "market/market.h"
#include "market/wire_client.h"

using namespace market;
using namespace market::test;
using namespace std::string_literals;

namespace {

// A packet, and where its lengths and counts stand: those of the header first.
struct Sample {
  std::string packet;
  // Offsets into packet of 16-bit numbers with the low byte first. Place 5 is the exception, a
  // single byte that holds the length of the option; the two lengths of the body follow at 6 and
  // 8.
  std::vector<std::size_t> places;
};

// Offsets in inBody count from the start of the body, so the 14 bytes of the header and the option
// are added: offset 22 behind an option of three bytes is 39 in the packet.
Sample sampleOf(std::uint16_t command, const std::string& body, const std::string& option = {},
                std::vector<std::size_t> inBody = {}) {
  Sample sample{WireClient::packet(command, body, option), {5, 6, 8}};
  for (const std::size_t place : inBody) sample.places.push_back(14 + option.size() + place);
  return sample;
}

// The option repeats the first two bytes of the record, its function number, and adds a zero byte.
Sample quoteSample(const std::string& record, std::vector<std::size_t> inBody = {}) {
  return sampleOf(9908, record, record.substr(0, 2) + '\0', std::move(inBody));
}

}  // namespace

TEST(MarketDamage, WrongLengthsEndAConnectionAtMost) {
  Market market({.at = 9 * 3600 + 31 * 60});
  const std::string call = "IX,SPEC=2834,STRUCT=ACL.checkuser\r\n1,InputZH|2,Token|\r\nguest||\r\n\0"s;
  const Sample samples[] = {
      sampleOf(9900, std::string(30, '\0')),
      sampleOf(9901, ByteFixture(82).u8(80, 2)),
      sampleOf(9902, ByteFixture(160).u16(1, 139).u8(3, 1).u16(4, 130).u16(136, 4), {}, {1, 4, 136}),
      sampleOf(9803, call, "ACL.checkuser\0\0"s),
      sampleOf(10003, ByteFixture(107).text(0, "600").u8(55, 20), {}, {51, 55}),
      quoteSample(ByteFixture(48).u16(0, 4651).u32(2, ~0u).u32(6, ~0u).u16(22, 1).i16(24, 1).text(26, "600000"), {22}),
      quoteSample(ByteFixture(45).u16(0, 4652).i16(2, 6).i16(21, 50).u32(25, ~0u).u32(29, ~0u), {17, 19, 21}),
      quoteSample(request(4650, 42).u8(26, 1).u8(31, 5), {31}),
      quoteSample(request(4653, 40), {26, 28}),
      quoteSample(request(4654, 48).i16(26, 8).i16(28, 3).i16(34, 100), {26, 28, 30, 32, 34, 36}),
      quoteSample(request(4655, 46).u16(34, 50), {26, 30, 32, 34}),
      quoteSample(request(4646, 46).u16(31, 50), {27, 29, 31}),
      quoteSample(request(4669, 44).u32(30, 500), {30, 32}),
      quoteSample(request(4670, 40).i16(30, 5), {30}),
      quoteSample(request(4679, 184).u8(36, 1).u8(37, 1).u16(97, 50).u16(104, 5), {31, 91, 93, 95, 97, 99, 104}),
      quoteSample(ByteFixture(174).u16(0, 4666).u16(12, 3).i16(14, 5), {12, 14})};
  for (const Sample& sample : samples)
    for (const std::size_t place : sample.places) {
      // At place 5 this reads the option's length together with the low byte of the next number.
      // Just the low byte is written back there, so right - 1 still means an option one byte
      // shorter.
      const auto right = at<std::uint16_t>(sample.packet, place);
      // Where the right value is 0, right - 1 is -1 and both bytes become 0xFF.
      for (const int wrong : {0, 1, right - 1, right + 1, 0x7FFF, 0xFFFF}) {
        std::string packet = sample.packet;
        packet[place] = char(wrong);
        if (place != 5) packet[place + 1] = char(wrong >> 8);
        // Each packet gets a connection of its own, since the market may close the one that
        // brought a wrong length. The answer is not read.
        WireClient client(market.ports().quotes);
        client.sendBytes(packet);
      }
    }
  // The same market must still serve a new connection, with a heartbeat and a whole order book.
  WireClient client(market.ports().quotes);
  EXPECT_EQ(client.ask(9905, "\0"s).size(), 1u);
  EXPECT_EQ(client.quote(request(4650, 42).u8(26, 1).u8(31, 5)).size(), 316u);
}
