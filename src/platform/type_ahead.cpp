#include "platform/type_ahead.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>
#include <utility>

#include "platform/base/timers.h"

namespace {

constexpr double kLongestWait = 1;  // seconds

class TypeAhead : public QObject {
 public:
  explicit TypeAhead(QWidget& window)
      : QObject(&window), m_window(window), m_formerWindow(QApplication::activeWindow()) {
    if (const QPointer<TypeAhead> former = std::exchange(current(), this); former && !former->m_hasEnded) {
      m_formerWindow = &former->m_window;
      former->end();
    }
    qApp->installEventFilter(this);
    after(kLongestWait, this, &TypeAhead::end);
  }

  static QWidget* windowWaitedFor() { return current() && !current()->m_hasEnded ? &current()->m_window : nullptr; }

 protected:
  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (m_hasEnded) return false;
    if (receiver == &m_window && event->type() == QEvent::Hide) end();
    if (event->type() == QEvent::WindowActivate) OnActivated(QApplication::activeWindow());
    const bool isClick = event->type() == QEvent::MouseButtonPress;
    if ((!isClick && event->type() != QEvent::KeyPress) || !receiver->isWindowType()) return false;
    if (isClick || isBehindAnother()) end();
    if (m_hasEnded) return false;
    m_keys.emplace_back(event->clone());
    return true;
  }

 private:
  static QPointer<TypeAhead>& current() {
    static QPointer<TypeAhead> latest;
    return latest;
  }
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
  void end() {
    m_hasEnded = true;
    deleteLater();
  }
  void give() {
    if (m_hasEnded) return;
    end();
    for (const auto& key : m_keys)
      if (QWindow* handle = m_window.windowHandle()) QCoreApplication::sendEvent(handle, key.get());
  }

  QWidget& m_window;
  const QWidget* m_formerWindow;  // had the keys or was to get them, and may still become active for a moment
  std::vector<std::unique_ptr<QEvent>> m_keys;
  bool m_hasEnded = false;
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

void EarlyKeys::wait(const QKeyEvent& first) {
  m_keys.emplace_back(first.clone());
  qApp->installEventFilter(this);
}

bool EarlyKeys::eventFilter(QObject* receiver, QEvent* event) {
  if (event->type() != QEvent::KeyPress || receiver != m_widget.window()->windowHandle()) return false;
  m_keys.emplace_back(event->clone());
  return true;
}

void EarlyKeys::act() {
  const bool isStillMeant = typingWindow() == m_widget.window();
  const auto keys = std::exchange(m_keys, {});
  drop();
  if (!isStillMeant) return;
  for (const auto& key : keys)
    if (QWidget* window = typingWindow()) QCoreApplication::sendEvent(window->windowHandle(), key.get());
}

void EarlyKeys::drop() {
  m_keys.clear();
  qApp->removeEventFilter(this);
}
