#include "platform/double_click.h"

#include <QEvent>

bool DoubleClickFilter::eventFilter(QObject* receiver, QEvent* event) {
  if (!receiver->isWidgetType()) return false;
  if (event->type() == QEvent::MouseButtonPress) {
    m_pressed = static_cast<QWidget*>(receiver);
    m_window = m_pressed->window();
  }
  if (event->type() != QEvent::MouseButtonDblClick) return false;
  return !m_window || !m_window->isVisible() || (m_pressed && !m_pressed->isVisible());
}
