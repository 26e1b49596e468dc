// One thread that serves listeners, connections, timers and what other threads ask for.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "market/options.h"
#include "market/wire/connection.h"

struct pollfd;

namespace market {

class Loop {
 public:
  using Time = Connection::Time;

  struct Handler {
    virtual ~Handler() = default;
    // Something came: takes what is complete from the connection's input.
    virtual void received(Connection& connection) = 0;
    virtual void closed(Connection& connection) = 0;
    // What is due at this time.
    virtual void tick(Time now) = 0;
    // When `tick` wants to be called next.
    virtual Time nextTick() const = 0;
  };

  explicit Loop(Handler& handler);
  ~Loop();

  // Listens on 127.0.0.1; port 0 takes a free one. Gives the port; throws PortTaken.
  std::uint16_t listen(std::uint16_t port);
  // A refused port accepts nobody until it is accepted again. Only on the loop's thread, like all that follows.
  void refuse(std::size_t listener, bool refused);

  // Until `stop` was called.
  void run();
  const std::map<int, std::unique_ptr<Connection>>& connections() const { return connections_; }

  // Any thread: the loop's thread runs the task in its next turn.
  void post(std::function<void()> task);
  void stop();

 private:
  struct Listener {
    int socket = -1;
    bool refused = false;
  };

  void turn();
  void waitFor(std::vector<pollfd>& sockets);
  void runTasks();
  void accept(std::size_t listener);
  void serve(Connection& connection, short events, Time now);
  void dropClosed(Time now);

  Handler& handler_;
  std::vector<Listener> listeners_;
  std::map<int, std::unique_ptr<Connection>> connections_;
  int lastId_ = 0;
  bool stopped_ = false;
  int wake_;

  std::mutex lock_;  // guards the tasks alone
  std::vector<std::function<void()>> tasks_;
};

}  // namespace market
