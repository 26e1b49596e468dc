// A market on loopback that speaks the real protocols, as tests hold it:
//
//   market::Market market({.at = 9 * 3600 + 25 * 60});
//   connectTo(market.ports().quotes);
//   market.advance(60);
//   market.fault({.function = 4650, .times = 1}, {market::Fault::silence});
//   market.waitFor({.command = 9905}, 1s);
//
// The same seed, day and requests give the same bytes. It runs on a thread of its own; every operation may be called
// from any other.
#pragma once

#include <chrono>
#include <memory>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "market/options.h"
#include "market/test_controls.h"

namespace market {

class Server;

class Market {
 public:
  // Listens when it returns. Throws PortTaken.
  explicit Market(Options options = {});
  // Ends every connection.
  ~Market();
  Market(const Market&) = delete;
  Market& operator=(const Market&) = delete;

  Ports ports() const;
  // The document of syscfg/ulmex.xml for these ports.
  std::string serverList() const;

  // Returns when the market has reached that time and sent what was due.
  void advance(std::chrono::seconds time);

  FaultId fault(Match match, Fault fault);
  void clear(FaultId id);
  void clearFaults();
  int hits(FaultId id) const;  // the answers that it has spoilt, until it is cleared

  // Requests so far.
  std::vector<Seen> seen(Match match = {}) const;
  std::vector<Seen> seenAfter(std::size_t number) const;
  // The request that `match.from` counts to, whether it came or is still to come. Throws std::runtime_error with the
  // list of what came instead: a test fails with it.
  Seen waitFor(Match match, std::chrono::milliseconds limit = std::chrono::seconds(10));

  // What the broker has booked since the start, from the order after this one on.
  std::vector<BookedOrder> ordersAfter(int number) const;

  // Everything else: the commands of commands.h.
  std::string run(std::string_view command);

 private:
  template <class Task>
  auto onLoop(Task task) const;

  std::unique_ptr<Server> server_;
  std::thread thread_;
};

}  // namespace market
