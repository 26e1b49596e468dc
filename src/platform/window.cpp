#include "platform/window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QEventLoop>
#include <QHoverEvent>
#include <QWindow>
#include <utility>

Window::Window(const QString& title, QWidget* owner) : QWidget(owner, Qt::Window) { setWindowTitle(title); }

Window::~Window() {
  if (m_loop) m_loop->quit();
}

void Window::setContent(Element* content) {
  Element* old = m_content.get();
  if (content == old) return;
  if (old && old->widget()->parentWidget() == this) old->removeFromSuperview();
  m_content = content;
  if (!content) return;
  content->moveInto(*this);
  placeContent();
}

void Window::placeContent() {
  if (Element* content = m_content.get()) content->setFrame(contentFrame());
}

void Window::keepAbove(QWidget* other) {
  const Qt::WindowType type = other ? Qt::Dialog : Qt::Window;
  if (windowType() != type) {
    setWindowFlags((windowFlags() & ~Qt::WindowType_Mask) | type);
    placeContent();  // a dialog has other buttons
  }
  if (!other && !windowHandle()) return;
  winId();  // makes the handle
  windowHandle()->setTransientParent(other ? other->window()->windowHandle() : nullptr);
}

// Other windows may have been opened by this one, and lie above it.
void Window::showAnew(QWidget& widget) {
  QWidgetList above;
  for (QWidget* other : QApplication::topLevelWidgets())
    if (other->isVisible() && other->windowHandle() &&
        other->windowHandle()->transientParent() == widget.windowHandle())
      above << other;
  auto* window = dynamic_cast<Window*>(&widget);
  QEventLoop* loop = window ? std::exchange(window->m_loop, nullptr) : nullptr;  // a modal run goes on
  widget.hide();
  if (window) window->m_loop = loop;
  widget.show();
  for (QWidget* other : above) showAnew(*other);
}

void Window::bringToFront() {
  // Wayland doesn't let the program restore or raise a window, nor tells whether that is needed.
  if (m_isBehind && isVisible() && QGuiApplication::platformName().startsWith("wayland")) showAnew(*this);
  setWindowState(windowState() & ~Qt::WindowMinimized);
  show();
  raise();
  activateWindow();
}

void Window::runModal() {
  if (m_loop) m_loop->quit();
  const Qt::WindowModality modality = windowModality();
  const bool quits = testAttribute(Qt::WA_QuitOnClose);
  hide();  // a visible window can't become modal
  // If it lay behind the window that it blocks, it would look as if the program hung.
  QWidget* below = QApplication::activeModalWidget();
  if (!below) below = QApplication::activeWindow();
  if (below && below != this) keepAbove(below);
  setWindowModality(Qt::ApplicationModal);
  setAttribute(Qt::WA_QuitOnClose, false);  // the caller goes on, also when no other window is open yet
  QEventLoop loop;
  m_loop = &loop;
  const Life life(this);
  bringToFront();
  if (isVisible()) loop.exec(QEventLoop::DialogExec);
  if (!life.lasts()) return;
  if (m_loop == &loop) m_loop = nullptr;
  setWindowModality(modality);
  setAttribute(Qt::WA_QuitOnClose, quits);
}

bool Window::shouldClose() {
  WindowDelegate* delegate = m_delegate.get();
  return !delegate || delegate->shouldClose(this);
}

void Window::willClose() { send(m_delegate, &WindowDelegate::willClose, this); }

void Window::changeEvent(QEvent* event) {
  QWidget::changeEvent(event);
  if (event->type() == QEvent::ActivationChange) m_isBehind = isVisible() && !isActiveWindow();
  if (event->type() == QEvent::WindowStateChange && isMinimized()) m_isBehind = true;
}

// Qt doesn't tell this to what lies in a closing window: a tab or row would still be lit when it is opened again.
static void pointerLeaves(const Window& window) {
  for (QWidget* widget : window.findChildren<QWidget*>()) {
    if (!widget->underMouse()) continue;
    QEvent leave(QEvent::Leave);
    QCoreApplication::sendEvent(widget, &leave);
    QHoverEvent hoverLeave(QEvent::HoverLeave, QPointF(-1, -1), QPointF(), QPointF());
    if (widget->testAttribute(Qt::WA_Hover)) QCoreApplication::sendEvent(widget, &hoverLeave);
  }
}

// Nor does it when a menu or a list was open, to what lay below that.
void Window::enterEvent(QEnterEvent* event) {
  pointerLeaves(*this);
  QWidget::enterEvent(event);
}

void Window::closeEvent(QCloseEvent* event) {
  const Life life(this);
  const bool closes = shouldClose();
  event->setAccepted(closes);
  if (!closes || !life.lasts()) return;
  pointerLeaves(*this);
  willClose();
}

void Window::hideEvent(QHideEvent* event) {
  QWidget::hideEvent(event);
  m_isBehind = false;
  if (m_loop && !event->spontaneous()) m_loop->quit();
}

void Window::resizeEvent(QResizeEvent* event) {
  QWidget::resizeEvent(event);
  placeContent();
}
