// Timers of the core on its one-second tick. Any thread may set and kill them; callbacks run on the ticking thread
// without a lock held, and may do both.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>

#include "sessions/core.h"

namespace vyr::mobile {

class Timers {
 public:
  // The callback is kept weakly. Ids are never used twice.
  std::uint32_t set(std::int32_t seconds, std::weak_ptr<IMBTimer> callback);
  void kill(std::uint32_t id);
  void killAll();

  // Calls each timer once more than its seconds have passed since it was set or called last.
  void tick(std::int64_t now);

 private:
  struct Timer {
    std::int64_t lastRun;
    std::int32_t seconds;
    std::weak_ptr<IMBTimer> callback;
  };

  std::mutex lock_;
  std::map<std::uint32_t, Timer> timers_;
  std::uint32_t lastId_ = 0;
  std::int64_t now_ = 0;  // of the last tick; 0 before the first one
};

}  // namespace vyr::mobile
