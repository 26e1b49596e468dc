/*
 * Holds key presses back in event filters on the application and later sends them, in their order,
 * to a window's handle, where real keys arrive too. One filter waits for a window to become
 * active, the other for its owner to call `act`. They meet in `typingWindow`, which prefers a
 * window still being waited for to the active one.
 */
#include "platform/type_ahead.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>
#include <utility>

#include "platform/base/timers.h"

namespace {

constexpr double kLongestWait = 1;  // seconds

// Lives as long as it waits.
class TypeAhead : public QObject {
 public:
  // The former window is read before the earlier instance is deleted: if that one waited for B, B
  // counts as the former window here, though its keys are dropped.
  explicit TypeAhead(QWidget& window) : QObject(&window), m_window(window), m_formerWindow(typingWindow()) {
    delete std::exchange(current(), this);
    qApp->installEventFilter(this);
    after(kLongestWait, this, &TypeAhead::end);
  }

  static QWidget* windowWaitedFor() { return current() ? &current()->m_window : nullptr; }

 protected:
  bool eventFilter(QObject* receiver, QEvent* event) override {
    const bool isClick = event->type() == QEvent::MouseButtonPress && receiver->isWindowType();
    const bool isKey = event->type() == QEvent::KeyPress && receiver->isWindowType();
    const bool isHidden = event->type() == QEvent::Hide && receiver == &m_window;
    // After `end` this object is gone, so the way out from here touches no members.
    if (isHidden || isClick || (isKey && isBehindAnother()))
      end();
    else if (isKey)
      return m_keys.emplace_back(event->clone()), true;
    else if (event->type() == QEvent::WindowActivate)
      OnActivated(QApplication::activeWindow());
    return false;
  }

 private:
  static QPointer<TypeAhead>& current() {
    static QPointer<TypeAhead> latest;
    return latest;
  }
  // The former window, or none at all, becoming active changes nothing, and the wait goes on.
  void OnActivated(const QWidget* window) {
    if (window == &m_window)
      after(0, this, &TypeAhead::give);
    else if (window != m_formerWindow && window && window->isVisible())
      end();
  }
  bool isBehindAnother() const {
    const QWidget* modal = QApplication::activeModalWidget();
    return modal && modal != &m_window;
  }
  void end() { delete this; }
  void give() {
    // The keys move into a local and the filter goes first, or it would catch them again as they
    // are sent. A key may close the window, hence the check before each one.
    const QPointer<QWidget> window(&m_window);
    const auto keys = std::exchange(m_keys, {});
    end();
    for (const auto& key : keys)
      if (QWindow* handle = window ? window->windowHandle() : nullptr) QCoreApplication::sendEvent(handle, key.get());
  }

  QWidget& m_window;
  const QWidget* m_formerWindow;  // had the keys or was to get them, and may still become active for a moment
  std::vector<std::unique_ptr<QEvent>> m_keys;
};

}  // namespace

void holdKeysFor(QWidget& window) {
  if (!window.isActiveWindow()) new TypeAhead(window);
}

QWidget* typingWindow() {
  QWidget* opening = TypeAhead::windowWaitedFor();
  return opening ? opening : QApplication::activeWindow();
}

// --- keys that wait for an answer ---

void EarlyKeys::wait(const QKeyEvent* first) {
  if (first) m_keys.emplace_back(first->clone());
  // Calling this again while keys wait is harmless, as Qt keeps a filter only once per object.
  qApp->installEventFilter(this);
}

bool EarlyKeys::eventFilter(QObject* receiver, QEvent* event) {
  if (event->type() == QEvent::Hide && receiver == &m_widget) drop();
  if (receiver != m_widget.window()->windowHandle()) return false;
  if (event->type() == QEvent::WindowBlocked) drop();  // the alert swallows the rest, and all is typed anew behind it
  if (event->type() != QEvent::KeyPress) return false;
  m_keys.emplace_back(event->clone());
  return true;
}

void EarlyKeys::act() {
  const bool isStillMeant = typingWindow() == m_widget.window();
  const auto keys = std::exchange(m_keys, {});
  // Ends the filtering before anything is sent, or the keys would land in `m_keys` again. The loop
  // then uses locals only, and asks for the window anew each time: if Return opens another one,
  // the digits behind it go there.
  drop();
  if (!isStillMeant) return;
  for (const auto& key : keys)
    if (QWidget* window = typingWindow()) QCoreApplication::sendEvent(window->windowHandle(), key.get());
}

void EarlyKeys::drop() {
  m_keys.clear();
  qApp->removeEventFilter(this);
}
