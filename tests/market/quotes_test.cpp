// Answers value by value, at the offsets at which the clients look for them.
#include <gtest/gtest.h>

#include "foundation/text/gbk.h"
#include "market/market.h"
#include "market/wire_client.h"
#include "support/byte_fixtures.h"

using namespace market;
using test::WireClient;
using namespace std::string_literals;

namespace {

template <class Number>
Number at(const std::string& bytes, std::size_t offset) {
  Number value{};
  EXPECT_LE(offset + sizeof value, bytes.size());
  if (offset + sizeof value <= bytes.size()) std::memcpy(&value, &bytes[offset], sizeof value);
  return value;
}

std::string security(int market, const std::string& code, std::size_t size, std::uint16_t function) {
  return ByteFixture(size).u16(0, function).i16(2, std::int16_t(market)).text(4, code);
}

}  // namespace

TEST(MarketQuotes, KnowTheirClient) {
  Market market;
  WireClient client(market.ports().quotes);
  const std::string load = client.ask(9900, std::string(30, '\0'));
  ASSERT_EQ(load.size(), 25u);
  EXPECT_GT(at<std::uint32_t>(load, 1), at<std::uint32_t>(load, 5));

  const std::string touch = client.ask(9901, std::string(82, '\0'));
  ASSERT_EQ(touch.size(), 42u);
  EXPECT_EQ(touch.substr(12, 4), "\x7F\0\0\1"s);
  EXPECT_EQ(at<std::uint32_t>(touch, 36), 1772416800u);  // 2026-03-02 10:00 in UTC+8
  EXPECT_EQ(client.ask(9905, std::string(1, '\0')), std::string(1, '\0'));
}

TEST(MarketQuotes, HaveTheLengthsThatClientsCountOn) {
  Market market({.at = 15 * 3600 + 60});
  WireClient client(market.ports().quotes);
  const std::string one = ByteFixture(48).u16(0, 4651).u32(2, 0xFFFFFFFF).u32(6, 0x07FF58FF).u16(22, 1).i16(24, 1).text(26, "600000");
  EXPECT_EQ(client.quote(one).size(), 310u);
  const std::string strip = ByteFixture(24 + 4 * 24).u16(0, 4651).u32(2, 0x80000093).u16(22, 4)
      .i16(24, 1).text(26, "999999").i16(48, 0).text(50, "399001").i16(72, 0).text(74, "399006").i16(96, 1).text(98, "000688");
  EXPECT_EQ(client.quote(strip).size(), 378u);

  EXPECT_EQ(client.quote(ByteFixture(security(1, "600000", 42, 4650)).u8(26, 1).u8(31, 5)).size(), 316u);
  EXPECT_EQ(client.quote(ByteFixture(security(1, "600000", 40, 4653)).u8(30, 1)).size(), 4475u);
  EXPECT_EQ(client.quote(ByteFixture(security(1, "600000", 46, 4655)).u16(34, 50)).size(), 939u);
}
