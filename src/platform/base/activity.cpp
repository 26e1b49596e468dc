#include "platform/base/activity.h"

#include <time.h>

#include <QCoreApplication>
#include <QEvent>
#include <QPointer>
#include <atomic>

namespace {

std::atomic<std::chrono::seconds> lastActivity{std::chrono::seconds(0)};

class ActivityFilter : public QObject {
 public:
  using QObject::QObject;
  bool eventFilter(QObject*, QEvent* event) override {
    switch (event->type()) {
      case QEvent::KeyPress:
      case QEvent::InputMethod:
      case QEvent::MouseButtonPress:
      case QEvent::TouchBegin:
      case QEvent::Wheel: stampUserActivity(); break;
      default: break;
    }
    return false;
  }
};

}  // namespace

std::chrono::seconds activityClock() {
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return std::chrono::seconds(now.tv_sec);
}

void watchUserActivity() {
  static QPointer<ActivityFilter> filter;
  if (!filter) qApp->installEventFilter(filter = new ActivityFilter(qApp));
}

void stampUserActivity(std::chrono::seconds now) { lastActivity = now; }

std::chrono::seconds lastUserActivity() { return lastActivity; }

static std::atomic<int> presses = 0;

int lastPress() { return presses; }

void countPress() { ++presses; }
