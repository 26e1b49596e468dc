#include "platform/base/activity.h"

#include <time.h>

#include <atomic>

static std::atomic<std::chrono::seconds> lastActivity{std::chrono::seconds(0)};

std::chrono::seconds activityClock() {
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return std::chrono::seconds(now.tv_sec);
}

void stampUserActivity(std::chrono::seconds now) { lastActivity = now; }

std::chrono::seconds lastUserActivity() { return lastActivity; }
