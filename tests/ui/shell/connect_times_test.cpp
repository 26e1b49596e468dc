/*
 * Checks how connection times are measured, compared and tried by address. The measurements run
 * against real sockets on loopback, so no outside host is needed.
 */
#include "ui/shell/speedtest/connect_times.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <QTest>

using namespace std::chrono_literals;

namespace {

// A port on loopback that accepts, refuses, or says nothing because its queue is full.
class TimedPort {
 public:
  enum Kind { open, closed, silent };

  // Binding to port 0 lets the system pick a free one, and getsockname writes its number back into
  // m_address. A closed port never listens, so it refuses. A silent one has a backlog of 0, whose
  // place the filler's connection takes.
  explicit TimedPort(Kind kind) {
    auto* address = reinterpret_cast<sockaddr*>(&m_address);
    socklen_t size = sizeof m_address;
    EXPECT_EQ(bind(m_listener, address, size) + getsockname(m_listener, address, &size), 0);
    if (kind != closed) listen(m_listener, kind == silent ? 0 : 8);
    if (kind == silent) std::ignore = connect(m_filler, address, size);
  }
  ~TimedPort() { close(m_listener), close(m_filler); }
  int number() const { return ntohs(m_address.sin_port); }

 private:
  sockaddr_in m_address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
  const int m_listener = socket(AF_INET, SOCK_STREAM, 0), m_filler = socket(AF_INET, SOCK_STREAM, 0);
};

// Results keep the order of the hosts. The last port is 65536 too high: cut to 16 bits it would be
// the open one, so it must fail instead of wrapping round.
TEST(ConnectTimes, OnlyHostsThatAcceptHaveATimeAndSilentOnesEndWithTheLimit) {
  const TimedPort open(TimedPort::open), closed(TimedPort::closed), silent(TimedPort::silent);
  ConnectTimes measuring;
  std::vector<bool> reached;
  measuring.start({{"127.0.0.1", silent.number()},
                   {"127.0.0.1", open.number()},
                   {"127.0.0.1", closed.number()},
                   {"localhost", open.number()},
                   {"127.0.0.1", 65536 + open.number()}},
                  1500ms, {&measuring, [&](const std::vector<ConnectTime>& times) {
                             for (const ConnectTime& time : times) reached.push_back(time.has_value());
                           }});
  ASSERT_TRUE(QTest::qWaitFor([&] { return !measuring.isRunning(); }, 20'000));
  EXPECT_EQ(reached, (std::vector{false, true, false, true, false}));
}

TEST(ConnectTimes, TheFirstOfTheFastestWins) {
  // 20ms stands at 2 and 4, and the lower index wins. Hosts without a time are passed over.
  EXPECT_EQ(fastestOf({{}, 30ms, 20ms, {}, 20ms}), 2);
  EXPECT_EQ(fastestOf({ConnectTime(), ConnectTime()}), std::nullopt);
  EXPECT_EQ(fastestOf({}), std::nullopt);
}

TEST(ConnectTimes, OnlyAPublicAddressIsAlsoTriedThroughATranslator) {
  EXPECT_EQ(addressesToTry("1.2.3.4"), (std::vector<std::string>{"1.2.3.4", "64:ff9b::1.2.3.4"}));
  EXPECT_EQ(addressesToTry("172.20.0.1"), std::vector<std::string>{"172.20.0.1"});
}

}  // namespace
