#include "platform/presses.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QPointer>

#include "platform/base/activity.h"
#include "platform/base/timers.h"

PressWatch& PressWatch::start() {
  static QPointer<PressWatch> watch;
  if (!watch) {
    qApp->installEventFilter(watch = new PressWatch(qApp));
    watch->m_sinceLast.start();
  }
  return *watch;
}

void afterPress(Callback<> action) {
  PressWatch& watch = PressWatch::start();
  watch.m_pressActions.push_back(std::move(action));
  after(0, &watch, &PressWatch::finishPresses);
}

void afterTyping(int press, Callback<> action) {
  if (press == lastPress()) return action();
  after(PressWatch::kPause / 1000.0, &PressWatch::start(), [now = lastPress(), action] { afterTyping(now, action); });
}

// One by one: an action may run an event loop of its own.
void PressWatch::finishPresses() {
  while (!m_pressActions.empty()) {
    const Callback<> action = std::move(m_pressActions.front());
    m_pressActions.pop_front();
    action();
  }
}

// A key or a click comes to the window first, and then to the widget that it is for.
static bool isPress(const QObject& receiver, const QEvent& event) {
  switch (event.type()) {
    case QEvent::InputMethod: return true;
    case QEvent::Shortcut: return true;  // its key comes to no window
    case QEvent::MouseButtonPress: return receiver.isWindowType();
    case QEvent::KeyPress: return receiver.isWindowType() && !static_cast<const QKeyEvent&>(event).isAutoRepeat();
    default: return false;
  }
}

// Counts by the events' own time: what was pressed while the program was busy comes late, and then all at once.
bool PressWatch::eventFilter(QObject* receiver, QEvent* event) {
  const auto* key = event->type() == QEvent::KeyPress ? static_cast<const QKeyEvent*>(event) : nullptr;
  if (!isPress(*receiver, *event)) return false;
  if (!m_pressActions.empty()) {
    const QPointer<QObject> window(receiver);
    const int former = lastPress();
    finishPresses();
    if (!window || lastPress() != former) return true;  // it has closed, or something else was open until now
    // Sent anew, the key also meets whoever holds keys from now on, for a window that has opened.
    if (key) return QCoreApplication::sendEvent(receiver, event), true;
  }
  qint64 time = event->isInputEvent() ? qint64(static_cast<QInputEvent*>(event)->timestamp()) : 0;
  if (time == 0) time = now();
  m_sinceLast.start();
  m_pause = time - std::exchange(m_time, time);
  const QString text = key ? key->text() : QString();
  m_isText = event->type() == QEvent::InputMethod || (!text.isEmpty() && text.front().isPrint());
  countPress();
  return false;
}
