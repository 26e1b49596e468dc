#include "ui/widgets/windows/title_bar_window.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QResizeEvent>
#include <QWindow>

#include "platform/base/values.h"
#include "ui/services/app_services.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/windows/status_bar.h"
#include "ui/widgets/windows/window_notices.h"

namespace {

constexpr int kEdge = 4, kCorner = 12;

// A strip along an edge or a corner: the window's outline, and the handle that resizes it.
class WindowEdge : public QWidget {
 public:
  WindowEdge(QWidget* parent, Qt::Edges edges) : QWidget(parent), m_edges(edges) {}

  void place(bool isHandle) {
    const int w = window()->width(), h = window()->height();
    const bool isLevel = m_edges & (Qt::TopEdge | Qt::BottomEdge), isUpright = m_edges & (Qt::LeftEdge | Qt::RightEdge);
    QRect area(0, 0, isUpright ? kEdge : w, isLevel ? kEdge : h);
    if (isLevel && isUpright) area.setSize({kCorner, kCorner});
    if (m_edges & Qt::RightEdge) area.moveRight(w - 1);
    if (m_edges & Qt::BottomEdge) area.moveBottom(h - 1);
    setGeometry(area);
    if (isLevel && isUpright) {  // only the angle, not what lies within it
      const QRect inner = QRect(QPoint(), area.size())
                              .adjusted(m_edges & Qt::LeftEdge ? kEdge : 0, m_edges & Qt::TopEdge ? kEdge : 0,
                                        m_edges & Qt::RightEdge ? -kEdge : 0, m_edges & Qt::BottomEdge ? -kEdge : 0);
      setMask(QRegion(rect()) - inner);
    }
    setAttribute(Qt::WA_TransparentForMouseEvents, !isHandle);
    setCursor(!isHandle    ? Qt::ArrowCursor
              : !isUpright ? Qt::SizeVerCursor
              : !isLevel   ? Qt::SizeHorCursor
              : m_edges == (Qt::TopEdge | Qt::LeftEdge) || m_edges == (Qt::BottomEdge | Qt::RightEdge)
                  ? Qt::SizeFDiagCursor
                  : Qt::SizeBDiagCursor);
    raise();
  }

 protected:
  void paintEvent(QPaintEvent*) override {
    QPainter painter(this);
    const QColor color = VyrColorSet::sharedInstance().GetColor("TOPBAR", "BorderColor");
    if (m_edges & Qt::TopEdge) painter.fillRect(0, 0, width(), 1, color);
    if (m_edges & Qt::BottomEdge) painter.fillRect(0, height() - 1, width(), 1, color);
    if (m_edges & Qt::LeftEdge) painter.fillRect(0, 0, 1, height(), color);
    if (m_edges & Qt::RightEdge) painter.fillRect(width() - 1, 0, 1, height(), color);
  }
  void mousePressEvent(QMouseEvent* event) override {
    if (event->button() == Qt::LeftButton) window()->windowHandle()->startSystemResize(m_edges);
  }

 private:
  const Qt::Edges m_edges;
};

}  // namespace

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
                                    if (m_zoomButton->isEnabled()) m_zoomButton->OnAction();
                                  }});
  // Corners last: they lie above the sides.
  const Qt::Edges top = Qt::TopEdge, bottom = Qt::BottomEdge, left = Qt::LeftEdge, right = Qt::RightEdge;
  const Qt::Edges edges[] = {top, bottom, left, right, top | left, top | right, bottom | left, bottom | right};
  for (size_t i = 0; i < m_edges.size(); ++i) m_edges[i] = new WindowEdge(this, edges[i]);
  SetWindowTitle({});
}

void TitleBarWindow::SetWindowTitle(const QString& title) {
  m_titleBar->setStrtitle(title);
  setWindowTitle(title.isEmpty() ? QGuiApplication::applicationDisplayName() : title);
}

void TitleBarWindow::setTitleBarHeight(double height, bool adjustWindowFrame) {
  if (height == m_titleBarHeight) return;
  const int growth = pixelOf(height) - pixelOf(m_titleBarHeight);
  m_titleBarHeight = height;
  if (adjustWindowFrame && !isMaximized() && !isFullScreen()) resize(width(), this->height() + growth);
  AutoRefresh();
}

void TitleBarWindow::setBottomBarHeight(double height) {
  if (height == m_bottomBarHeight) return;
  m_bottomBarHeight = height;
  AutoRefresh();
}

void TitleBarWindow::setResizable(bool resizable) {
  m_isResizable = resizable;
  placeContent();
}

// --- layout ---

double TitleBarWindow::shownTitleHeight() const {
  return isFullScreen() && hideTitleBarInFullScreen ? 0 : m_titleBarHeight;
}

QRectF TitleBarWindow::contentFrame() const {
  return QRectF(rect()).adjusted(0, shownTitleHeight(), 0, -m_bottomBarHeight);
}

void TitleBarWindow::placeContent() {
  Window::placeContent();
  const QRectF area = rect();
  const double top = shownTitleHeight();
  m_titleBar->setFrame({0, 0, area.width(), top});
  m_bottomBar->setFrame({0, area.height() - m_bottomBarHeight, area.width(), m_bottomBarHeight});
  double x = 7;
  for (CalmothWindowButton* button : {m_closeButton, m_minimiseButton, m_zoomButton}) {
    button->setFrame(
        {{x, std::floor((m_titleBarHeight - CalmothWindowButton::kSize.height()) / 2)}, CalmothWindowButton::kSize});
    x += 20;
  }
  // A window that stays above another one has no place in the task bar, and would take that one along.
  m_minimiseButton->setEnabled(windowType() != Qt::Dialog);
  m_zoomButton->setEnabled(m_canZoom && m_isResizable);
  const bool hasEdges = !isMaximized() && !isFullScreen();
  for (QWidget* edge : m_edges) {
    edge->setVisible(hasEdges);
    static_cast<WindowEdge*>(edge)->place(m_isResizable);
  }
}

void TitleBarWindow::AutoRefresh() {
  placeContent();
  m_titleBar->redraw();
  m_bottomBar->redraw();
}

// --- events ---

void TitleBarWindow::keyPressEvent(QKeyEvent* event) {
  event->accept();
  appServices().ProcesskeyDown(event, 0, nullptr);
}

void TitleBarWindow::changeEvent(QEvent* event) {
  Window::changeEvent(event);
  if (event->type() == QEvent::ApplicationPaletteChange) ProcessDarkMode();
  if (event->type() == QEvent::WindowStateChange) AutoRefresh();
}

// --- the main window ---

Calmoth::Calmoth(QWidget* owner) : Calmoth(new CalmothBottomBarView, owner) {}

Calmoth::Calmoth(CalmothBottomBarView* statusBar, QWidget* owner)
    : TitleBarWindow(new CalmothTitlebarView, statusBar, owner), m_statusBar(statusBar) {
  NotificationCenter::shared().observe(this, notice::kSecurityTitle, &Calmoth::OnGgHqTitle);
}

void Calmoth::ProcessDarkMode() {
  m_statusBar->ProcessDarkMode();
  TitleBarWindow::ProcessDarkMode();
}

void Calmoth::resizeEvent(QResizeEvent* event) {
  TitleBarWindow::resizeEvent(event);
  if (event->oldSize().isValid() && event->oldSize().width() != event->size().width())
    NotificationCenter::shared().post(notice::kFrameWidthChanged);
}

// The title makes room for what the page itself shows in its place.
void Calmoth::OnGgHqTitle(const Notice& notice) {
  if (notice.userInfo.isEmpty()) return;
  const int view = intOf(notice.userInfo.value(QStringLiteral("ZQVIEWFLAG")));
  const bool hasQuoteBar = intOf(notice.userInfo.value(QStringLiteral("DGTLFLAG"))) != 0;
  const bool isTrading = appServices().IsJyGnTab(), hasPlace = appServices().GetGgTitlex() != 0;
  const bool resets = view == 2   ? !isTrading && hasPlace
                      : view == 1 ? !isTrading && hasPlace && !hasQuoteBar
                                  : isTrading || (!hasPlace && hasQuoteBar);
  if (!resets) return;
  mainTitleBar().m_ntitleflag = view;
  SetWindowTitle({});
}

// --- the others ---

CalmothEx::CalmothEx(QWidget* owner)
    : TitleBarWindow(new CalmothTitlebarViewEx,
                     new CalmothWindowBackgroundView(CalmothWindowBackgroundView::Edge::bottom), owner) {
  m_canZoom = false;
  setAttribute(Qt::WA_QuitOnClose, false);
}
