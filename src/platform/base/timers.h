// Delayed calls, repeating timers, and calls on the main thread. Times are in seconds.
#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "platform/base/callback.h"

class QTimer;

// A running repetition; it ends with this object, or with `reset`, also from within its own call.
class Timer {
 public:
  Timer();
  Timer(Timer&&) noexcept;
  Timer& operator=(Timer&&) noexcept;
  ~Timer();
  void reset();
  explicit operator bool() const { return m_timer != nullptr; }

 private:
  friend Timer startTimer(double seconds, Callback<> callback);
  std::unique_ptr<QTimer> m_timer;
};

void callLater(double seconds, Callback<> callback);
[[nodiscard]] Timer startTimer(double seconds, Callback<> callback);

// Calls once, from the event loop.
template <class T, class Operation, class... Bound>
void after(double seconds, T receiver, Operation operation, Bound... bound) {
  callLater(seconds, Callback<>(std::move(receiver), std::move(operation), std::move(bound)...));
}

// Calls every so many seconds until the result is reset or the receiver is gone.
template <class T, class Operation, class... Bound>
[[nodiscard]] Timer every(double seconds, T receiver, Operation operation, Bound... bound) {
  return startTimer(seconds, Callback<>(std::move(receiver), std::move(operation), std::move(bound)...));
}

// Runs `task` on the main thread, from its event loop. Returns at once, from any thread.
// Tasks of one thread run in their order. Without an application object nothing runs.
void onMainThread(std::function<void()> task);

// Hands a worker's result to its callback.
template <class... Arguments, class... Values>
void onMainThread(Callback<Arguments...> callback, Values... values) {
  onMainThread(
      std::function<void()>([callback = std::move(callback), ... values = std::move(values)] { callback(values...); }));
}
