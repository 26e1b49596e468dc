// The same seed, day and requests give the same bytes, however the time passed and whoever else asked.
#include <gtest/gtest.h>

#include "market/bytes.h"
#include "market/market.h"
#include "market/wire_client.h"

using namespace market;
using namespace market::test;
using namespace std::chrono_literals;

namespace {

// Joins the answers to requests of many kinds, so that one differing byte in any of them shows.
// The full masks in the last request ask for every field of the list.
std::string everything(WireClient& client) {
  std::string all;
  for (const std::string& record : std::initializer_list<std::string>{
           request(4650, 42).u8(26, 1).u8(27, 1).u8(28, 1).u8(29, 1).u8(31, 10),
           request(4653, 40, 0, "300001").u8(30, 1),
           request(4654, 48, 1, "600009").i16(26, 5).i16(34, 300).i16(36, 1).u8(38, 1),
           request(4655, 46, 1, "688001").u16(34, 500), request(4669, 44).u32(30, 500),
           request(4670, 40, 1, "999999").i16(30, 5), request(4671, 26), request(4672, 37).u16(26, 50),
           ByteFixture(45)
               .u16(0, 4652)
               .i16(2, 11005)
               .i16(15, 14)
               .i16(21, 30)
               .i16(23, 1)
               .u32(25, 0xFFFFFFFF)
               .u32(29, 0xFFFFFFFF)})
    all += client.quote(record);
  return all;
}

}  // namespace

TEST(MarketBytes, DependOnTheTimeAlone) {
  constexpr int open = 9 * 3600 + 30 * 60;
  // The first three markets all reach 9:40, by one jump, by 600 single steps, and by starting
  // there. The fourth differs from late in its seed alone.
  Market once({.at = open}), step({.at = open}), late({.at = open + 600}), other({.seed = 2, .at = open + 600});
  WireClient client(step.ports().quotes), stranger(step.ports().services);
  once.advance(600s);
  for (int i = 0; i < 600; ++i) {
    step.advance(1s);
    // The stranger asks six times while the time passes; answering must not change what others get
    // later.
    if (i % 100 == 0) everything(stranger);
  }
  const std::string bytes = everything(client);
  WireClient clientOfOnce(once.ports().quotes), clientOfLate(late.ports().quotes), clientOfOther(other.ports().quotes);
  // Makes sure that the comparisons below do not succeed on answers that are almost empty.
  EXPECT_GT(bytes.size(), 40'000u);
  // Comparing inside EXPECT_TRUE keeps a failure from printing tens of thousands of raw bytes.
  EXPECT_TRUE(everything(clientOfOnce) == bytes);
  EXPECT_TRUE(everything(clientOfLate) == bytes);
  EXPECT_FALSE(everything(clientOfOther) == bytes);
}
