#include "platform/double_click.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>

bool DoubleClickFilter::eventFilter(QObject* receiver, QEvent* event) {
  if (!receiver->isWidgetType()) return false;
  auto* widget = static_cast<QWidget*>(receiver);
  if (event->type() == QEvent::Show && widget->isWindow() && widget->windowType() != Qt::ToolTip) m_sinceOpened.start();
  if (event->type() == QEvent::MouseButtonRelease) return m_isWithheld;
  if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseButtonDblClick) return false;
  const auto& press = *static_cast<QMouseEvent*>(event);
  m_isWithheld = isRepeated(press) && !isMeantFor(*widget->window());
  m_place = press.globalPosition();
  m_time = press.timestamp();
  if (m_isWithheld || event->type() == QEvent::MouseButtonDblClick) return m_isWithheld;
  m_pressed = widget;
  m_window = widget->window();
  return false;
}

// A third press comes as a single one again. And who waits for a question may click once more just when it opens.
bool DoubleClickFilter::isRepeated(const QMouseEvent& press) const {
  const QStyleHints& hints = *QGuiApplication::styleHints();
  const int interval = hints.mouseDoubleClickInterval();
  return press.type() == QEvent::MouseButtonDblClick ||
         ((press.globalPosition() - m_place).manhattanLength() <= hints.mouseDoubleClickDistance() &&
          (press.timestamp() - m_time < quint64(interval) ||
           (m_sinceOpened.isValid() && !m_sinceOpened.hasExpired(interval))));
}

// A list that drops down belongs to the click that opened it.
bool DoubleClickFilter::isMeantFor(const QWidget& window) const {
  return m_window && m_window->isVisible() && (!m_pressed || m_pressed->isVisible()) &&
         (&window == m_window || window.windowType() == Qt::Popup);
}
