// The market as a program of its own.
#include <gtest/gtest.h>

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

#include "market/bytes.h"
#include "market/market.h"
#include "market/market_clock.h"
#include "market/wire_client.h"
#include "market/world/calendar.h"
#include "support/paths.h"

using namespace std::chrono_literals;
using market::test::WireClient;

namespace {

// Runs the market as a child process with a pipe to its input and one from its output. The object
// owns both pipe ends and the process.
class Program {
 public:
  explicit Program(std::vector<std::string> arguments) {
    int in[2], out[2];
    // Without O_CLOEXEC the child would keep the writing end of its own input open and never see
    // that input end. The copies that dup2 makes lack the flag, so 0 and 1 survive execv.
    if (pipe2(in, O_CLOEXEC) != 0 || pipe2(out, O_CLOEXEC) != 0) std::abort();
    const std::string path = buildFolder() + "/market/vyr_market";
    arguments.insert(arguments.begin(), path);
    std::vector<char*> values;
    // The pointers lead into the strings of arguments, which must stay unchanged until execv.
    for (std::string& argument : arguments) values.push_back(argument.data());
    values.push_back(nullptr);
    process_ = fork();
    if (process_ == 0) {
      dup2(in[0], 0);
      dup2(out[1], 1);
      execv(path.c_str(), values.data());
      // Reached only if execv failed. _exit leaves the buffers and exit handlers copied from the
      // test process alone.
      _exit(127);
    }
    // With the child's ends closed here, line() sees the end of the output once the child is gone.
    close(in[0]);
    close(out[1]);
    input_ = in[1];
    output_ = fdopen(out[0], "r");
  }
  // The input ends first, since the program stops on that; waiting before it would block for good.
  ~Program() {
    endInput();
    if (process_ > 0) wait();
    fclose(output_);
  }

  // Keeps the newline, and gives an empty string at the end of the output.
  std::string line() {
    char text[4096] = "";
    return fgets(text, sizeof text, output_) ? text : "";
  }
  std::string run(const std::string& command) {
    (void)!write(input_, (command + "\n").data(), command.size() + 1);
    return line();
  }
  void endInput() {
    if (input_ >= 0) close(std::exchange(input_, -1));
  }
  // Gives the exit status, or -1 if a signal ended the process. Call it once: afterwards process_
  // is -1, which waitpid takes to mean any child.
  int wait() {
    int status = 0;
    waitpid(std::exchange(process_, -1), &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
  }

 private:
  pid_t process_ = -1;
  int input_ = -1;
  FILE* output_ = nullptr;
};

}  // namespace

TEST(MarketProgram, IsReadyObeysAndEndsWithItsInput) {
  // Port 0 lets the system choose free ports, which the ready line then names.
  Program program({"--port", "0", "--driven", "--day", "20260302", "--at", "09:30:00"});
  int ports[4] = {};
  ASSERT_EQ(std::sscanf(program.line().c_str(), "ready %d %d %d %d", &ports[0], &ports[1], &ports[2], &ports[3]), 4);
  for (const int port : ports) EXPECT_NO_THROW(WireClient(std::uint16_t(port)));
  EXPECT_EQ(program.run("time"), "ok 20260302 93000\n");
  EXPECT_EQ(program.run("advance 61"), "ok\n");
  EXPECT_EQ(program.run("time"), "ok 20260302 93101\n");

  // The first program holds this port, so the second gives up with status 3.
  Program second({"--port", std::to_string(ports[0])});
  EXPECT_EQ(second.wait(), 3);

  WireClient client(static_cast<std::uint16_t>(ports[0]));
  program.endInput();
  EXPECT_TRUE(client.isClosed());
  EXPECT_EQ(program.wait(), 0);
}

TEST(MarketProgram, SaysWhatIsWrong) {
  EXPECT_EQ(Program({"--at", "25:00:00"}).wait(), 2);
  EXPECT_EQ(Program({"--day", "20261301"}).wait(), 2);
  EXPECT_EQ(Program({"--port"}).wait(), 2);
}

TEST(MarketProgram, ItsClockRunsOnFromWhereItWasMoved) {
  const market::MarketClock::Time start{};
  market::MarketClock clock(2026'03'02, market::atTime(10, 0), 2, start);
  for (int i = 0; i < 2700; ++i) clock.step();
  // Steps made by hand use up no real time. At double speed a step falls due every 500 ms: 1700 ms
  // cover those at 500, 1000 and 1500, and 2000 ms bring one more.
  EXPECT_EQ(clock.next(), start + 500ms);
  EXPECT_EQ(clock.takeDue(start + 1700ms), 3);
  EXPECT_EQ(clock.takeDue(start + 2000ms), 1);
}

TEST(MarketProgram, RunsOnIntoTheNextTradingDay) {
  // Hours may pass 24: this is a second before nine on Saturday, and the next trading day is
  // Monday the 9th.
  market::Market market({.day = 2026'03'06, .at = market::atTime(24 + 9, 0) - 1});  // a Friday
  market.run("speed 100");
  std::string time;
  // The bound on the rounds ends the test even if that morning never comes.
  for (int i = 0; i < 100'000 && !time.starts_with("ok 20260309 9"); ++i) time = market.run("time");
  EXPECT_TRUE(time.starts_with("ok 20260309 9")) << time;
}
