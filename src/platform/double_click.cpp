#include "platform/double_click.h"

#include <QEvent>

bool DoubleClickFilter::eventFilter(QObject* receiver, QEvent* event) {
  if (!receiver->isWidgetType()) return false;
  if (event->type() == QEvent::MouseButtonPress) m_pressed = static_cast<QWidget*>(receiver)->window();
  return event->type() == QEvent::MouseButtonDblClick && !(m_pressed && m_pressed->isVisible());
}
