#include "platform/type_ahead.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>
#include <memory>
#include <vector>

#include "platform/base/timers.h"

namespace {

constexpr double kLongestWait = 1;  // seconds

class TypeAhead : public QObject {
 public:
  explicit TypeAhead(QWidget& window) : QObject(&window), m_window(window) {
    qApp->installEventFilter(this);
    after(kLongestWait, this, &TypeAhead::end);
  }

 protected:
  bool eventFilter(QObject* receiver, QEvent* event) override {
    if (m_hasEnded) return false;
    if (receiver == &m_window && event->type() == QEvent::Hide) end();
    if (event->type() == QEvent::WindowActivate)
      QApplication::activeWindow() == &m_window ? after(0, this, &TypeAhead::give) : end();
    const bool isClick = event->type() == QEvent::MouseButtonPress;
    if ((!isClick && event->type() != QEvent::KeyPress) || !receiver->isWindowType()) return false;
    if (isClick || isBehindAnother()) end();
    if (m_hasEnded) return false;
    m_keys.emplace_back(event->clone());
    return true;
  }

 private:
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
  std::vector<std::unique_ptr<QEvent>> m_keys;
  bool m_hasEnded = false;
};

}  // namespace

void holdKeysFor(QWidget& window) {
  if (!window.isActiveWindow()) new TypeAhead(window);
}
