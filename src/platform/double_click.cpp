#include "platform/double_click.h"

#include <QEvent>

bool DoubleClickFilter::eventFilter(QObject* receiver, QEvent* event) {
  if (!receiver->isWidgetType()) return false;
  switch (event->type()) {
    case QEvent::MouseButtonPress:
      m_pressed = static_cast<QWidget*>(receiver);
      m_window = m_pressed->window();
      return m_isWithheld = false;
    case QEvent::MouseButtonDblClick:
      return m_isWithheld = !m_window || !m_window->isVisible() || (m_pressed && !m_pressed->isVisible());
    case QEvent::MouseButtonRelease: return m_isWithheld;
    default: return false;
  }
}
