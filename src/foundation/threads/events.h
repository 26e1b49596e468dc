// Events that count: each signal lets one wait through, also when it comes before the wait.
// Time-outs run on the steady clock, so that setting the machine's time neither ends nor prolongs a wait.
#pragma once

#include <condition_variable>
#include <mutex>
#include <span>
#include <vector>

// One counting event. `ms` of a wait: milliseconds, 0 looks without waiting, -1 waits without limit.
class CSingleEvent {
 public:
  // Adds `count` signals (at least one).
  bool SetEvent(bool broadcast = false, int count = 1);
  // Takes one signal; false when none came in time.
  bool Wait(int ms);
  void ResetEvent();

 private:
  std::mutex lock_;
  std::condition_variable signalled_;
  int count_ = 0;
};

// Up to 63 counting events that one thread can wait for together.
class CMultiEvent {
 public:
  static constexpr int kMostEvents = 63;

  explicit CMultiEvent(int count);

  // False for an index outside the set. Wakes every waiter: each looks for its own events.
  bool SetEvent(int index, int count = 1);
  // Takes one signal of the lowest signalled event and returns its index; -1 when none came in time.
  int WaitAny(int ms);
  // The same over the listed events only; the first signalled one of the list wins.
  int WaitForEvents(std::span<const int> indexes, int ms);

 private:
  int takeFirstOf(std::span<const int> indexes);

  std::mutex lock_;
  std::condition_variable signalled_;
  std::vector<int> counts_;
  std::vector<int> all_;
};
