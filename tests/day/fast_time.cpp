/*
 * Adds an offset to what the real clock calls report. time and gettimeofday read through the
 * clock_gettime defined here, so they share its shift; the offsets and the timer factor are atomic
 * because other threads may read them during a change.
 */
#include "day/fast_time.h"

#include <dlfcn.h>
#include <sys/time.h>

#include <QTimer>
#include <algorithm>
#include <atomic>
#include <ctime>

static std::atomic<std::int64_t> secondsAhead = 0, secondsSlept = 0;
static std::atomic<int> timerSpeed = 1;

extern "C" int clock_gettime(clockid_t clock, timespec* now) noexcept {
  // RTLD_NEXT finds the definition after this one; a plain call would recurse.
  static const auto real = reinterpret_cast<int (*)(clockid_t, timespec*)>(dlsym(RTLD_NEXT, "clock_gettime"));
  const int result = real(clock, now);
  if (clock == CLOCK_REALTIME) now->tv_sec += secondsAhead;
  if (clock == CLOCK_BOOTTIME) now->tv_sec += secondsSlept;
  return result;
}

extern "C" int gettimeofday(timeval* now, void*) noexcept {
  timespec exact{};
  clock_gettime(CLOCK_REALTIME, &exact);
  *now = {exact.tv_sec, exact.tv_nsec / 1000};
  return 0;
}

extern "C" time_t time(time_t* now) noexcept {
  timespec exact{};
  clock_gettime(CLOCK_REALTIME, &exact);
  return now ? *now = exact.tv_sec : exact.tv_sec;
}

// Shorter timers follow the user's hand, not the market.
void QTimer::start(int milliseconds) {
  // Integer division: at factor 60, 1000 ms becomes 16. The lower bound keeps a huge factor from
  // giving 0.
  setInterval(milliseconds >= 1000 ? std::max(1, milliseconds / timerSpeed) : milliseconds);
  start();
}

// time() already includes the offset, so setting the same moment twice doesn't shift twice.
void fast_time::setNow(std::int64_t secondsSince1970) { secondsAhead += secondsSince1970 - time(nullptr); }
void fast_time::setTimerSpeed(int factor) { timerSpeed = factor; }
void fast_time::sleepFor(std::chrono::seconds time) { secondsSlept += time.count(); }
