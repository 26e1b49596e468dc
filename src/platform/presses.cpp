#include "platform/presses.h"

#include <QAbstractNativeEventFilter>
#include <QCoreApplication>
#include <QKeyEvent>
#include <QPointer>

#include "platform/base/activity.h"
#include "platform/base/timers.h"

namespace {

// The keys that the X server tells of. Qt drops those of a window that a modal one has just covered, and sends no event
// for them.
class KeysOfServer : public QAbstractNativeEventFilter {
 public:
  KeysOfServer() { qApp->installNativeEventFilter(this); }

  bool nativeEventFilter(const QByteArray& kind, void* message, qintptr*) override {
    constexpr int kPress = 2, kTypeBits = 0x7f;
    const auto* event = static_cast<const Event*>(message);
    if (kind == "xcb_generic_event_t" && (event->type & kTypeBits) == kPress) m_presses.push_back(*event);
    return false;
  }
  // One has come. Tells whether another, pressed since the time of the former press, hasn't.
  bool take(const QKeyEvent& key, quint64 formerPress) {
    const auto found = std::ranges::find_if(m_presses, [&](const Event& each) {
      return each.keycode == key.nativeScanCode() && each.time == quint32(key.timestamp());
    });
    if (found == m_presses.end()) return false;  // the program has sent it, or there is no X server
    const bool followsLost = found != m_presses.begin() && qint32(found[-1].time - quint32(formerPress)) >= 0;
    m_presses.erase(m_presses.begin(), found + 1);
    return followsLost;
  }
  // A shortcut has used one, which won't come.
  void forget() { m_presses.clear(); }

 private:
  struct Event {  // its head
    quint8 type, keycode;
    quint16 sequence;
    quint32 time;
  };
  std::deque<Event> m_presses;
};

KeysOfServer& keysOfServer() {
  static KeysOfServer keys;
  return keys;
}

}  // namespace

const PressWatch& PressWatch::start() { return shared(); }

PressWatch& PressWatch::shared() {
  static QPointer<PressWatch> watch;
  if (!watch) {
    qApp->installEventFilter(watch = new PressWatch(qApp));
    keysOfServer();
  }
  return *watch;
}

void afterPress(Callback<> action) {
  PressWatch& watch = PressWatch::shared();
  watch.m_pressActions.push_back(std::move(action));
  after(0, &watch, &PressWatch::finishPresses);
}

void afterTyping(int press, Callback<> action) {
  if (press == lastPress()) return action();
  after(PressWatch::kPause / 1000.0, &PressWatch::shared(), [now = lastPress(), action] { afterTyping(now, action); });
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
  if (key && key->isAutoRepeat()) keysOfServer().take(*key, m_time);
  if (event->type() == QEvent::Shortcut) keysOfServer().forget();
  if (!isPress(*receiver, *event)) return false;
  if (!m_pressActions.empty()) {
    const QPointer<QObject> window(receiver);
    const int former = lastPress();
    finishPresses();
    if (!window || lastPress() != former) return true;  // it has closed, or something else was open until now
    // Sent anew, the key also meets whoever holds keys from now on, for a window that has opened.
    if (key) return QCoreApplication::sendEvent(receiver, event), true;
  }
  quint64 time = event->isInputEvent() ? static_cast<QInputEvent*>(event)->timestamp() : 0;
  if (time == 0) time = m_time + quint64(m_sinceLast.isValid() ? m_sinceLast.elapsed() : 0);
  m_followsLostKey = key && keysOfServer().take(*key, m_time);
  m_sinceLast.start();
  m_pause = qint64(time - std::exchange(m_time, time));
  const QString text = key ? key->text() : QString();
  m_isText = event->type() == QEvent::InputMethod || (!text.isEmpty() && text.front().isPrint());
  countPress();
  return false;
}
