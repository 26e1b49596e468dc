// Does a task five seconds after it was asked for: once for all who ask meanwhile, and at the latest with the end of
// this object. For files that change with every security on screen: the main thread waits for the disk, and a click
// should not.
#pragma once

#include <functional>
#include <utility>

#include "platform/base/timers.h"

class DelayedTask : public Receiver {
 public:
  explicit DelayedTask(std::function<void()> task) : m_task(std::move(task)) {}
  ~DelayedTask() {
    if (m_delay) run();
  }

  void ask() {
    if (!m_delay) m_delay = every(5.0, this, &DelayedTask::run);
  }

 private:
  void run() {
    m_delay.reset();
    m_task();
  }

  const std::function<void()> m_task;
  Timer m_delay;  // runs while the task is still to be done
};
