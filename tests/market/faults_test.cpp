/*
 * Sets faults in a running market, by text command or by calling fault(), and checks what a client
 * then receives. Most of the work is in answerWith, which spoils one order book answer and uses a
 * heartbeat sent behind it to find where the spoiled bytes end. The bytes of an answer that
 * arrives whole serve as the measure for the others. The remaining tests cover the counting of
 * requests, waiting for them, ports that refuse or are full, commands with mistakes in them, and
 * optional extras in answers.
 */
#include <gtest/gtest.h>

#include "market/bytes.h"
#include "market/market.h"
#include "market/wire_client.h"

using namespace market;
using namespace market::test;
using namespace std::chrono_literals;

namespace {

const std::string book = request(4650, 42).u8(26, 1).u8(31, 5);
// A head of 96 bytes, a quote of 120 and five levels of 20 bytes each.
constexpr std::size_t bookSize = 316;

// The market lives through a whole test while each call of answerWith opens a new connection, so a
// fault that closes one connection does not disturb the next call. The member closed tells about
// the latest call alone.
class MarketFaults : public testing::Test {
 protected:
  // The bytes that come for one request with this fault, until the connection ends or the answer to a heartbeat came.
  std::string answerWith(std::string_view fault) {
    // With times=1 the fault is used up by the request below, and function=4650 keeps it away from
    // the heartbeat.
    EXPECT_TRUE(market.run("fault function=4650 times=1 " + std::string(fault)).starts_with("ok ")) << fault;
    WireClient client(market.ports().quotes);
    client.send(9908, book, book.substr(0, 2) + '\0');
    // The heartbeat marks the end. Without it, nothing would tell a silent market from a slow one,
    // or show where an answer of unexpected length stops.
    client.send(9905, std::string(1, '\0'));
    std::string bytes;
    // Reading byte by byte works without trusting the lengths in the header, which some faults
    // falsify. An empty read counts as the end of the connection.
    while (!bytes.ends_with(heartbeat)) {
      const std::string byte = client.receiveBytes(1);
      if (byte.empty()) break;
      bytes += byte;
    }
    closed = !bytes.ends_with(heartbeat);
    // Takes the heartbeat's answer off again, so that callers compare the spoiled answer alone.
    if (!closed) bytes.resize(bytes.size() - heartbeat.size());
    return bytes;
  }

  // The expected answer carries serial 2, because the heartbeat is the second packet on its
  // connection.
  const std::string heartbeat = WireClient::packet(9905, std::string(1, '\0'), {}, 2);
  Market market;
  bool closed = false;
};

}  // namespace

TEST_F(MarketFaults, SpoilOneAnswerEach) {
  // Fragments change how the bytes travel but not the bytes, so this answer can serve as the right
  // one.
  const std::string right = answerWith("fragments 7");
  ASSERT_EQ(right.size(), 14 + bookSize);
  EXPECT_EQ(answerWith("delay 20"), right);
  EXPECT_EQ(answerWith("silence"), "");
  EXPECT_FALSE(closed);
  EXPECT_EQ(answerWith("cut 20"), right.substr(0, 20));
  EXPECT_TRUE(closed);
  // Half of 14 + 316 bytes is 165.
  EXPECT_EQ(answerWith("cut 50%"), right.substr(0, right.size() / 2));
  // The header is left out of the comparison; the body loses its last 6 bytes and keeps 310.
  EXPECT_EQ(answerWith("shorten body -6").substr(14), right.substr(14, bookSize - 6));
  // The three additional bytes repeat the beginning of the body.
  EXPECT_EQ(answerWith("lengthen body 3").substr(14), right.substr(14) + right.substr(14, 3));
  EXPECT_FALSE(closed);
  EXPECT_EQ(answerWith("twice"), right + right);
  EXPECT_EQ(at<std::uint16_t>(answerWith("length wire -1"), 6), bookSize - 1);
  EXPECT_EQ(at<std::uint16_t>(answerWith("length plain +5"), 8), bookSize + 5);
  // An error takes command 100 in place of 9908.
  EXPECT_EQ(at<std::uint16_t>(answerWith("code -7 busy"), 10), 100);
  EXPECT_EQ(at<std::uint32_t>(answerWith("other serial"), 1), 2u);
  EXPECT_EQ(at<std::uint16_t>(answerWith("other function"), 10), 9909);
  for (const char* fault : {"other", "other security"}) EXPECT_EQ(textAt(answerWith(fault), 14 + 10), "600001");
  EXPECT_EQ(answerWith("packed")[0] & 0x30, 0x30);
  EXPECT_NE(answerWith("garbage").substr(14), right.substr(14));
  answerWith("reset");
  EXPECT_TRUE(closed);
}

TEST_F(MarketFaults, LateAnswersComeAfterTheNextOne) {
  // The late answer is held back until the next one has gone out, so the heartbeat overtakes the
  // order book.
  market.fault({.function = 4650}, {Fault::late});
  WireClient client(market.ports().quotes);
  client.send(9908, book, book.substr(0, 2) + '\0');
  client.send(9905, std::string(1, '\0'));
  EXPECT_EQ(client.receive()->command, 9905);
  EXPECT_EQ(client.receive()->command, 9908);
}

TEST_F(MarketFaults, CountAndEnd) {
  // The first matching request passes, the second gets the error, and the third passes again
  // because times is 1.
  market.fault({.command = 9905, .from = 2, .times = 1}, {Fault::code, -1, "no"});
  WireClient client(market.ports().quotes);
  for (const int command : {9905, 100, 9905}) {
    client.send(9905, std::string(1, '\0'));
    EXPECT_EQ(client.receive()->command, command);
  }
  // An empty filter matches any request, so the heartbeat below would stay unanswered if clear did
  // not remove the fault.
  const FaultId id = market.fault({}, {Fault::silence});
  market.clear(id);
  EXPECT_FALSE(client.ask(9905, std::string(1, '\0')).empty());
}

TEST_F(MarketFaults, TestsWaitForRequests) {
  WireClient client(market.ports().services);
  client.send(9905, std::string(1, '\0'));
  EXPECT_EQ(market.waitFor({.command = 9905}).role, Role::services);
  client.send(9905, std::string(1, '\0'));
  EXPECT_EQ(market.waitFor({.command = 9905, .from = 2}).serial, 2u);
  try {
    // No such request comes, so waitFor throws after a millisecond. Its message lists the requests
    // that did come, which helps to find out why a test waited in vain.
    market.waitFor({.command = 9906}, 1ms);
    FAIL();
  } catch (const std::runtime_error& error) {
    EXPECT_NE(std::string_view(error.what()).find("command=9905"), std::string_view::npos);
  }
}

// A port that refuses fails in the client's constructor. A full one accepts the connection and
// shows it in the number at offset 1 of the answer to 9900, which is 0 and returns to 1000 after
// accept.
TEST_F(MarketFaults, PortsRefuseAndAreFull) {
  const std::string port = std::to_string(market.ports().quotes);
  EXPECT_EQ(market.run("refuse " + port), "ok");
  EXPECT_THROW(WireClient(market.ports().quotes), std::runtime_error);
  EXPECT_EQ(market.run("full " + port), "ok");
  EXPECT_EQ(at<std::uint32_t>(WireClient(market.ports().quotes).ask(9900, std::string(30, '\0')), 1), 0u);
  EXPECT_EQ(market.run("accept " + port), "ok");
  EXPECT_EQ(at<std::uint32_t>(WireClient(market.ports().quotes).ask(9900, std::string(30, '\0')), 1), 1000u);
}

TEST_F(MarketFaults, WrongCommandsSaySo) {
  // Mistakes come back as an answer that begins with "error", not as an exception. The list mixes
  // unknown words, missing or malformed values, and values out of range.
  for (const std::string command :
       {"", "dance", "fault silence now", "fault function=x silence", "fault cut", "fault length middle 1",
        "advance -1", "advance", "price 600000 1000", "price 999999 3000", "trade 600000 17 0 buy", "refuse 1", "push",
        "session key=99", "session key", "session =", "speed nan", "clear x"})
    EXPECT_TRUE(market.run(command).starts_with("error")) << command;
}

TEST(MarketExtras, SendsWhatRealServersMayAdd) {
  market::Market market({.at = 9 * 3600});
  market.run("fault command=9905 option 3");
  market.run("address-server on");
  market::test::WireClient client(market.ports().quotes);
  client.send(9905, std::string(1, '\0'));
  const std::string packet = client.receiveBytes(14 + 3 + 1);
  // The header gives 3 for the option and 1 for the body: the option is not counted in the body's
  // length. Its three bytes stand between header and body.
  EXPECT_EQ(packet.substr(5, 3) + packet.substr(14), std::string("\3\1\0\xA5\xA5\xA5\0", 7));
  const std::string touch = client.ask(9901, std::string(ByteFixture(82).u8(80, 2)));
  // An octal escape takes at most three digits, so "\002127" is the byte 2 followed by the text
  // 127.
  EXPECT_TRUE(touch.ends_with("\002127.0.0.1," + std::to_string(market.ports().web) + std::string(3, '\0')));
}
