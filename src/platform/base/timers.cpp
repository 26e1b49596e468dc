/*
 * Runs callbacks and tasks from Qt's event loop. A repeating timer stops at the first tick that
 * finds its receiver gone. Without an application object, delayed calls and main-thread tasks are
 * dropped.
 */
#include "platform/base/timers.h"

#include <QCoreApplication>
#include <QTimer>
#include <algorithm>
#include <cmath>

// Negative times become 0, and the upper bound of 2e9 stays below the largest int, 2147483647.
static int milliseconds(double seconds) { return int(std::clamp(std::round(seconds * 1000), 0.0, 2e9)); }

// Defined here because destroying the unique_ptr needs the complete QTimer.
Timer::Timer() = default;
Timer::Timer(Timer&&) noexcept = default;
Timer& Timer::operator=(Timer&&) noexcept = default;
Timer::~Timer() = default;
void Timer::reset() { m_timer.reset(); }

void callLater(double seconds, Callback<> callback) {
  if (QCoreApplication* application = QCoreApplication::instance())
    QTimer::singleShot(milliseconds(seconds), application, [callback = std::move(callback)] { callback(); });
}

Timer startTimer(double seconds, Callback<> callback) {
  Timer result;
  result.m_timer = std::make_unique<QTimer>();
  QTimer* timer = result.m_timer.get();
  if (seconds < 0.2) timer->setTimerType(Qt::PreciseTimer);
  QObject::connect(timer, &QTimer::timeout, timer, [timer, callback = std::move(callback)] {
    if (callback)
      callback();  // may end the timer, and this function with it
    else
      timer->stop();
  });
  // An interval of 0 would fire on every pass of the event loop.
  timer->start(std::max(1, milliseconds(seconds)));
  return result;
}

void onMainThread(std::function<void()> task) {
  if (QCoreApplication* application = QCoreApplication::instance())
    QMetaObject::invokeMethod(application, std::move(task), Qt::QueuedConnection);
}
