/*
 * Filters the program's key events in two places. On X11 it holds a release back at the window
 * until the next key event or a timer decides whether the key was still down, and then sends it on
 * as a marked copy. At the widget that gets the key next, it swallows repeats of Return that would
 * press a button or act on a dialog.
 */
#include "platform/key_repeat.h"

#include <QAbstractButton>
#include <QApplication>
#include <QDialog>
#include <QScopedValueRollback>

#include "platform/base/timers.h"

void watchKeyRepeats() {
  static QPointer<KeyRepeatFilter> filter;
  if (filter) return;
  filter = new KeyRepeatFilter(qApp, QGuiApplication::platformName() == "xcb");
  qApp->installEventFilter(filter);
}

static bool pressesButton(const QObject* receiver, const QKeyEvent& event) {
  return (event.key() == Qt::Key_Return || event.key() == Qt::Key_Enter) &&
         (qobject_cast<const QAbstractButton*>(receiver) || qobject_cast<const QDialog*>(receiver));
}

bool KeyRepeatFilter::eventFilter(QObject* receiver, QEvent* event) {
  if (event->type() != QEvent::KeyPress && event->type() != QEvent::KeyRelease) return false;
  const auto& key = static_cast<const QKeyEvent&>(*event);
  // A key comes to the window first, and then to the widget that has the focus.
  if (receiver->isWindowType()) return m_marksRepeats && !m_isSending && takes(receiver, key);
  return key.isAutoRepeat() && pressesButton(receiver, key);
}

bool KeyRepeatFilter::takes(QObject* window, const QKeyEvent& event) {
  if (m_release) {
    // By the events' own clock: after a release at 1000, a press of the same key at 1002 is a
    // repeat, but one at 1003 is a new press.
    const bool isRepeat = event.type() == QEvent::KeyPress && event.key() == m_release->key() &&
                          event.timestamp() <= m_release->timestamp() + 2;
    letGo(isRepeat);
    if (isRepeat) {
      send(window, event, true);
      return true;
    }
  }
  if (event.type() == QEvent::KeyPress || event.isAutoRepeat()) return false;
  m_window = window;
  m_release.reset(event.clone());
  // After the delay, let the event loop run once more, so that a press that was already queued is seen first.
  after(0.02, this, [this, number = ++m_number] {
    // The number keeps the timer of a release that has already gone from letting go a later one
    // too early.
    after(0, this, [this, number] {
      if (m_release && number == m_number) letGo(false);
    });
  });
  return true;
}

void KeyRepeatFilter::letGo(bool isRepeat) {
  // Taken out first, so that a timer firing while the copy is handled finds nothing to send again.
  const auto release = std::move(m_release);
  if (m_window) send(m_window, *release, isRepeat);
}

void KeyRepeatFilter::send(QObject* window, const QKeyEvent& event, bool isRepeat) {
  // The copy passes this filter at the window once more, and the flag keeps it from being held
  // again.
  const QScopedValueRollback sending(m_isSending, true);
  QKeyEvent copy(event.type(), event.key(), event.modifiers(), event.nativeScanCode(), event.nativeVirtualKey(),
                 event.nativeModifiers(), event.text(), isRepeat, quint16(event.count()), event.device());
  copy.setTimestamp(event.timestamp());
  QCoreApplication::sendEvent(window, &copy);
}
