// Aborts the thread that made it when that stops feeding it, so that the sanitizer prints where it hangs.
#pragma once

#include <pthread.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <thread>

class Watchdog {
 public:
  void feed() { m_hungrySeconds = 0; }

 private:
  static constexpr int kPatienceSeconds = 180;  // on a loaded machine the start alone may take a minute

  void watch(const std::stop_token& stop) {
    while (!stop.stop_requested()) {
      std::this_thread::sleep_for(std::chrono::seconds(1));
      if (++m_hungrySeconds < kPatienceSeconds) continue;
      std::fputs("The program hangs.\n", stderr);
      pthread_kill(m_watched, SIGABRT);
      return;
    }
  }

  std::atomic<int> m_hungrySeconds = 0;
  const pthread_t m_watched = pthread_self();
  std::jthread m_thread{[this](const std::stop_token& stop) { watch(stop); }};
};
