// Measures how long hosts take to accept a TCP connection, all at once. Nothing is sent to them.
//
// Each host is timed on a thread of its own, because the main thread may be busy. A thread that waits for the resolver
// can't be stopped, so nobody waits for these threads: they share nothing with the program but their results.
#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/timers.h"

using ConnectTime = std::optional<std::chrono::duration<double>>;  // none: not reached

struct TimedHost {
  std::string name;  // or address
  int port = 0;
};

// What is tried for a host, in this order: its addresses, and for a public IPv4 address also its form on a network that
// has IPv6 only (RFC 6052). Asks the resolver.
std::vector<std::string> addressesToTry(const std::string& host);

// The first of the fastest; none when no host was reached.
std::optional<int> fastestOf(const std::vector<ConnectTime>& times);

class ConnectTimes : public Receiver {
 public:
  using Result = Callback<const std::vector<ConnectTime>&>;

  // `done` comes once from the event loop, when all hosts have answered or the limit has passed. A run that is under
  // way is forgotten.
  void start(const std::vector<TimedHost>& hosts, std::chrono::milliseconds limit, Result done);
  bool isRunning() const { return m_run != nullptr; }

 private:
  struct Run;

  void collect();

  std::shared_ptr<Run> m_run;
  Result m_done;
  Timer m_tick;
};
