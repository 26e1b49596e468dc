// The market as a program: vyr_market --help
#include <unistd.h>

#include <array>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <optional>
#include <string>

#include "foundation/text/ascii.h"
#include "market/market.h"
#include "market/world/calendar.h"

namespace {

// The defaults in parentheses are repeated in Arguments, Options and fillTime, so a change in one
// place has to be made in the others too.
constexpr char help[] = R"(vyr_market [options]

A market on 127.0.0.1 that plays the quote servers and a broker. Its first line of output is "ready" and its four ports.
It reads commands from standard input, one a line, and ends with it.

  --port N             the first of four ports, in steps of 2; 0: four free ones (7709)
  --seed N             another seed, another market (1)
  --day YYYYMMDD       the first day that it plays (today)
  --at HH:MM:SS        the time at which it starts (now while there is trading, else the next option)
  --else-at HH:MM:SS   the time at which it starts outside trading hours (09:30:00)
  --speed X            how fast its clock runs (1)
  --driven             its clock stands until "advance SECONDS"
  --server-list FILE   writes the list of servers for these ports
  --log FILE           writes a line for every request
)";

// A day of 0 and a time of -1 mean "not given". fillTime has to replace both before the options
// reach a Market.
struct Arguments {
  market::Options options{.day = 0, .at = -1, .speed = 1, .port = 7709};
  std::string serverList{};
  int elseAt = market::atTime(9, 30);
};

// The target keeps its default when the text gives no number.
template <class Target>
bool take(const std::string& text, Target& target) {
  const auto number = ascii::number<Target>(text);
  if (number) target = *number;
  return number.has_value();
}

// The target is written before the ranges are checked; a false result makes main quit before the
// value is used.
bool takeTime(const std::string& text, int& second) {
  int hours = 0, minutes = 0, seconds = 0;
  if (std::sscanf(text.c_str(), "%2d:%2d:%2d", &hours, &minutes, &seconds) != 3) return false;
  second = market::atTime(hours, minutes, seconds);
  return hours >= 0 && hours < 24 && minutes >= 0 && minutes < 60 && seconds >= 0 && seconds < 60;
}

// False stands for an unknown name as well as for a bad value, and main reports both the same way.
bool takeOption(const std::string& name, const std::string& value, Arguments& arguments) {
  market::Options& options = arguments.options;
  if (name == "--port") return take(value, options.port);
  if (name == "--seed") return take(value, options.seed);
  if (name == "--day") return take(value, options.day) && market::isDate(options.day);
  if (name == "--at") return takeTime(value, options.at);
  if (name == "--else-at") return takeTime(value, arguments.elseAt);
  // Zero is refused here, so --driven is the way to get a standing clock.
  if (name == "--speed") return take(value, options.speed) && options.speed > 0 && options.speed <= 10'000;
  if (name == "--server-list") return arguments.serverList = value, !value.empty();
  if (name == "--log") return options.log = value, !value.empty();
  return false;
}

// A newcomer sees prices move at once, at any hour and on any weekday.
void fillTime(market::Options& options, int elseAt) {
  // Counted in UTC; adding 8 * 3600 below turns it into the wall clock of UTC+8.
  const auto now =
      std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count();
  int today = 1970'01'02;
  // The base is the second day of 1970, hence the - 1: a count of 0 whole days gives 1970-01-01, a
  // count of 1 gives 1970-01-02.
  today = market::addDays(today, int((now + 8 * 3600) / 86'400) - 1);
  const int second = int((now + 8 * 3600) % 86'400);
  // Both windows close five minutes before trading does, so a start at 11:27 uses elseAt instead
  // of running into the midday break.
  const bool morning = second >= market::atTime(9, 30) && second < market::atTime(11, 25);
  const bool afternoon = second >= market::atTime(13, 0) && second < market::atTime(14, 55);
  const bool trades = market::isTradingDay(today) && (morning || afternoon);
  // This has to come before the day is filled in: with the day already set, the test for 0 would
  // fail and the present time would never be used. A day given by the user therefore starts at
  // elseAt, even during trading hours.
  if (options.at < 0) options.at = trades && options.day == 0 ? second : elseAt;
  if (options.day == 0) options.day = today;
}

// Runs until standard input is closed, so the market ends with the process that started it.
void obey(market::Market& market) {
  std::string input;
  std::array<char, 4096> bytes;
  // A read may bring half a line or several, so bytes gather in `input` until a newline completes
  // a command. End of input and a read error both end the loop.
  for (ssize_t count; (count = ::read(STDIN_FILENO, bytes.data(), bytes.size())) > 0;) {
    input.append(bytes.data(), std::size_t(count));
    for (std::size_t end; (end = input.find('\n')) != std::string::npos; input.erase(0, end + 1)) {
      std::printf("%s\n", market.run(std::string_view(input).substr(0, end)).c_str());
      // A pipe is buffered in blocks, so without the flush a process waiting for this answer would
      // hang.
      std::fflush(stdout);
    }
  }
}

}  // namespace

// Exit codes: 0 after help or the end of input, 1 for a general failure, 2 for a wrong option, 3
// for a taken port.
int main(int count, char** values) {
  Arguments arguments;
  for (int i = 1; i < count; ++i) {
    const std::string name = values[i];
    if (name == "--help") return std::fputs(help, stdout), 0;
    if (name == "--driven") {
      arguments.options.speed = 0;
    } else if (i + 1 == count || !takeOption(name, values[i + 1], arguments)) {
      return std::fprintf(stderr, "vyr_market: wrong option %s; see --help\n", name.c_str()), 2;
    } else {
      ++i;
    }
  }
  fillTime(arguments.options, arguments.elseAt);

  try {
    market::Market market(arguments.options);
    // Written before "ready", so whoever waits for that line finds the file complete. The market
    // has to exist first, because with port 0 the numbers are known only then. The flush brings
    // write errors to light in the test.
    if (!arguments.serverList.empty() && !(std::ofstream(arguments.serverList) << market.serverList() << std::flush))
      return std::fprintf(stderr, "vyr_market: can't write %s\n", arguments.serverList.c_str()), 1;
    const market::Ports ports = market.ports();
    std::printf("ready %d %d %d %d\n", ports.quotes, ports.services, ports.trading, ports.web);
    std::fflush(stdout);
    obey(market);
  } catch (const market::PortTaken& taken) {
    // PortTaken derives from std::runtime_error, so its handler has to precede the general one, or
    // the exit code would be 1.
    return std::fprintf(stderr, "vyr_market: %s\n", taken.what()), 3;
  } catch (const std::exception& error) {
    return std::fprintf(stderr, "vyr_market: %s\n", error.what()), 1;
  }
  return 0;
}
