#include "platform/double_click.h"

#include <QGuiApplication>
#include <QMouseEvent>
#include <QStyleHints>

bool DoubleClickFilter::eventFilter(QObject* receiver, QEvent* event) {
  if (!receiver->isWidgetType()) return false;
  if (event->type() == QEvent::MouseButtonRelease) return m_isWithheld;
  if (event->type() != QEvent::MouseButtonPress && event->type() != QEvent::MouseButtonDblClick) return false;
  const auto& press = *static_cast<QMouseEvent*>(event);
  auto* widget = static_cast<QWidget*>(receiver);
  m_isWithheld = isRepeated(press) && !isMeantFor(*widget->window());
  m_place = press.globalPosition();
  m_time = press.timestamp();
  if (m_isWithheld || event->type() == QEvent::MouseButtonDblClick) return m_isWithheld;
  m_pressed = widget;
  m_window = widget->window();
  return false;
}

// A third press comes as a single one again.
bool DoubleClickFilter::isRepeated(const QMouseEvent& press) const {
  const QStyleHints& hints = *QGuiApplication::styleHints();
  return press.type() == QEvent::MouseButtonDblClick ||
         (press.timestamp() - m_time < quint64(hints.mouseDoubleClickInterval()) &&
          (press.globalPosition() - m_place).manhattanLength() <= hints.mouseDoubleClickDistance());
}

// A list that drops down belongs to the click that opened it.
bool DoubleClickFilter::isMeantFor(const QWidget& window) const {
  return m_window && m_window->isVisible() && (!m_pressed || m_pressed->isVisible()) &&
         (&window == m_window || window.windowType() == Qt::Popup);
}
