/*
 * Puts a title bar, a bottom bar, three buttons and eight edges around a window's content. Changes
 * of height, window state or resizability end in placeContent, which derives all positions from
 * the stored heights and flags. Keys go on to the application, except Escape in a modal window.
 * The main window also takes its title from notices and announces changes of its width, while
 * secondary windows give up zooming.
 */
#include "ui/widgets/windows/title_bar_window.h"

#include <QApplication>
#include <QKeyEvent>
#include <QResizeEvent>
#include <QWindow>

#include "platform/base/values.h"
#include "ui/services/app_services.h"
#include "ui/widgets/windows/status_bar.h"
#include "ui/widgets/windows/window_notices.h"
#include "ui/widgets/windows/window_parts.h"

TitleBarWindow::TitleBarWindow(CalmothTitlebarViewEx* titleBar, View* bottomBar, QWidget* owner)
    : Window({}, owner),
      m_titleBar(titleBar),
      m_bottomBar(bottomBar),
      m_closeButton(new CalmothWindowButton(CalmothWindowButton::Kind::close)),
      m_minimiseButton(new CalmothWindowButton(CalmothWindowButton::Kind::minimise)),
      m_zoomButton(new CalmothWindowButton(CalmothWindowButton::Kind::zoom)) {
  setWindowFlag(Qt::FramelessWindowHint);
  titleBar->moveInto(*this);
  bottomBar->moveInto(*this);
  for (Element* button : {m_closeButton, m_minimiseButton, m_zoomButton}) titleBar->addSubview(button);
  titleBar->setDoubleClickAction({m_zoomButton, [this] {
                                    // An invisible button means that this window can't be zoomed,
                                    // and the double click then does nothing.
                                    if (m_zoomButton->isVisible()) m_zoomButton->OnAction();
                                  }});
  // placeContent goes through m_edges, so the edges must exist before the first layout.
  m_edges = addWindowEdges(*this);
  SetWindowTitle({});
}

void TitleBarWindow::SetWindowTitle(const QString& title) {
  m_titleBar->setStrtitle(title);
  setWindowTitle(title.isEmpty() ? QGuiApplication::applicationDisplayName() : title);
}

void TitleBarWindow::setTitleBarHeight(double height, bool adjustWindowFrame) {
  if (height == m_titleBarHeight) return;
  // Taken between the two pixel heights, so the window follows what is shown on screen. From 30 to
  // 36, a window 480 high becomes 486 and the content keeps its height.
  const int growth = pixelOf(height) - pixelOf(m_titleBarHeight);
  m_titleBarHeight = height;
  // The desktop sets the size of a maximised or full-screen window, so there the content gives way
  // instead.
  if (adjustWindowFrame && !isMaximized() && !isFullScreen()) resize(width(), this->height() + growth);
  AutoRefresh();
}

void TitleBarWindow::setBottomBarHeight(double height) {
  if (height == m_bottomBarHeight) return;
  // Unlike the title bar's height, this never resizes the window; the content gives up the room.
  m_bottomBarHeight = height;
  AutoRefresh();
}

void TitleBarWindow::setResizable(bool resizable) {
  m_isResizable = resizable;
  // The edges, the zoom button and the content's right margin all depend on the flag.
  placeContent();
}

// --- layout ---

double TitleBarWindow::shownTitleHeight() const {
  // The stored height stays as it is, so the bar comes back when the window leaves full screen.
  return isFullScreen() && hideTitleBarInFullScreen ? 0 : m_titleBarHeight;
}

// The handle at the right edge would cover the scroll bars of lists.
QRectF TitleBarWindow::contentFrame() const {
  const bool hasHandles = m_isResizable && !isMaximized() && !isFullScreen();
  // With bars of 36 and 19, a window 600 high leaves the content 545, from y 36 to 581.
  return QRectF(rect()).adjusted(0, shownTitleHeight(), hasHandles ? -kWindowEdge : 0, -m_bottomBarHeight);
}

void TitleBarWindow::placeContent() {
  Window::placeContent();
  const QRectF area = rect();
  const double top = shownTitleHeight();
  m_titleBar->setFrame({0, 0, area.width(), top});
  m_bottomBar->setFrame({0, area.height() - m_bottomBarHeight, area.width(), m_bottomBarHeight});
  // Uses the stored height, not `top`, so the buttons keep their place within the bar even while
  // it is hidden.
  placeWindowButtons({m_closeButton, m_minimiseButton, m_zoomButton}, m_titleBarHeight);
  // A dialog has no entry in the task bar, and minimising it would minimise its parent too.
  m_minimiseButton->setVisible(windowType() != Qt::Dialog);
  m_zoomButton->setVisible(m_canZoom && m_isResizable);
  // Each edge raises itself when placed and so lies above the bars. Without resizing, the edges
  // remain as an outline and let the mouse through.
  placeWindowEdges(m_edges, m_isResizable);
}

void TitleBarWindow::AutoRefresh() {
  placeContent();
  m_titleBar->redraw();
  m_bottomBar->redraw();
}

// --- events ---

void TitleBarWindow::keyPressEvent(QKeyEvent* event) {
  // Accepted in any case, or Qt would offer the key to the parent widget as well.
  event->accept();
  if (event->key() == Qt::Key_Escape && isModal()) return void(close());  // the application takes no keys meanwhile
  appServices().ProcesskeyDown(event, 0, nullptr);
}

void TitleBarWindow::changeEvent(QEvent* event) {
  Window::changeEvent(event);
  if (event->type() == QEvent::ApplicationPaletteChange) ProcessDarkMode();
  // Maximising and full screen change the title's height, the content's margin and whether edges
  // show.
  if (event->type() == QEvent::WindowStateChange) AutoRefresh();
  if (event->type() != QEvent::ActivationChange || !isActiveWindow()) return;
  // Some desktops give the keyboard focus to a blocked window when it is clicked, where keys would be lost.
  QWidget* modal = QApplication::activeModalWidget();
  // Only a modal window that belongs directly to this one is brought forward.
  if (modal && modal->windowHandle()->transientParent() == windowHandle()) modal->activateWindow();
}

// --- the main window ---

Calmoth::Calmoth(QWidget* owner) : Calmoth(new CalmothBottomBarView, owner) {}

// The public constructor delegates here so that the same status bar can go to the base class as a
// View and be kept with its own type.
Calmoth::Calmoth(CalmothBottomBarView* statusBar, QWidget* owner)
    : TitleBarWindow(new CalmothTitlebarView, statusBar, owner), m_statusBar(statusBar) {
  NotificationCenter::shared().observe(this, notice::kSecurityTitle, &Calmoth::OnGgHqTitle);
}

void Calmoth::ProcessDarkMode() {
  // The status bar brings its text up to date first; the base class then lays out and repaints
  // both bars.
  m_statusBar->ProcessDarkMode();
  TitleBarWindow::ProcessDarkMode();
}

void Calmoth::resizeEvent(QResizeEvent* event) {
  TitleBarWindow::resizeEvent(event);
  // The first resize has no valid old size, and a change of height alone isn't announced either.
  if (event->oldSize().isValid() && event->oldSize().width() != event->size().width())
    NotificationCenter::shared().post(notice::kFrameWidthChanged);
}

// The page that comes on screen decides. Quote panels post too, but some of them stand in other windows.
void Calmoth::OnGgHqTitle(const Notice& notice) {
  constexpr int fromQuotePanel = 1, aboveSidePanel = 2;
  const int view = intOf(notice.userInfo.value(QStringLiteral("ZQVIEWFLAG")));
  if (notice.userInfo.isEmpty() || view == fromQuotePanel) return;
  // Set before the title, whose repaint asks titlePlace, which reads this flag.
  mainTitleBar().m_ntitleflag = view;
  // Only the bar's text changes here, not what the task bar says. A view of 2 shows the name;
  // others that get this far, 0 included, clear it.
  mainTitleBar().setStrtitle(view == aboveSidePanel ? notice.userInfo.value(QStringLiteral("ZQNAME")).toString()
                                                    : QString());
}

// --- the others ---

CalmothEx::CalmothEx(QWidget* owner)
    : TitleBarWindow(new CalmothTitlebarViewEx,
                     new CalmothWindowBackgroundView(CalmothWindowBackgroundView::Edge::bottom), owner) {
  // The base constructor has already run with true; the layouts that follow read this value and
  // hide the zoom button.
  m_canZoom = false;
  // An open secondary window doesn't keep the program running once the main window has closed.
  setAttribute(Qt::WA_QuitOnClose, false);
}
