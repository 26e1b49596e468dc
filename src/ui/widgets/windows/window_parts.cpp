#include "ui/widgets/windows/window_parts.h"

#include <QMouseEvent>
#include <QPainter>
#include <QTimer>
#include <QWindow>

#include "ui/theme/colour_set.h"
#include "ui/widgets/windows/window_buttons.h"

namespace {

constexpr int kCorner = 12;

// A strip along an edge or a corner: the window's outline, and the handle that resizes it.
class WindowEdge : public QWidget {
 public:
  WindowEdge(QWidget* parent, Qt::Edges edges) : QWidget(parent), m_edges(edges) {}

  void place(bool isHandle) {
    const int w = window()->width(), h = window()->height();
    const bool isLevel = m_edges & (Qt::TopEdge | Qt::BottomEdge), isUpright = m_edges & (Qt::LeftEdge | Qt::RightEdge);
    QRect area(0, 0, isUpright ? kWindowEdge : w, isLevel ? kWindowEdge : h);
    if (isLevel && isUpright) area.setSize({kCorner, kCorner});
    if (m_edges & Qt::RightEdge) area.moveRight(w - 1);
    if (m_edges & Qt::BottomEdge) area.moveBottom(h - 1);
    setGeometry(area);
    if (isLevel && isUpright) {  // only the angle, not what lies within it
      const QRect inner =
          QRect(QPoint(), area.size())
              .adjusted(m_edges & Qt::LeftEdge ? kWindowEdge : 0, m_edges & Qt::TopEdge ? kWindowEdge : 0,
                        m_edges & Qt::RightEdge ? -kWindowEdge : 0, m_edges & Qt::BottomEdge ? -kWindowEdge : 0);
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

// A desktop puts a new window into a frame of its own, also one that asked for none. If Qt asks for the position just
// then, the window's handle keeps (0, 0), and lists and menus open as if the window stood in the screen's corner.
class PositionKeeper : public QObject {
 public:
  using QObject::QObject;
  bool eventFilter(QObject* watched, QEvent* event) override {
    if (event->type() != QEvent::WindowActivate && event->type() != QEvent::Enter) return false;
    // Afterwards: when the user has just moved the window, the widget doesn't know its new position yet.
    QTimer::singleShot(0, watched, [window = static_cast<QWidget*>(watched)] {
      QWindow* handle = window->windowHandle();
      if (handle && handle->position().isNull() && !window->pos().isNull()) handle->setPosition(window->pos());
    });
    return false;
  }
};

}  // namespace

WindowEdges addWindowEdges(QWidget& window) {
  // Corners last: they lie above the sides.
  const Qt::Edges top = Qt::TopEdge, bottom = Qt::BottomEdge, left = Qt::LeftEdge, right = Qt::RightEdge;
  const Qt::Edges places[] = {top, bottom, left, right, top | left, top | right, bottom | left, bottom | right};
  WindowEdges edges;
  for (size_t i = 0; i < edges.size(); ++i) edges[i] = new WindowEdge(&window, places[i]);
  window.installEventFilter(new PositionKeeper(&window));
  return edges;
}

void placeWindowEdges(const WindowEdges& edges, bool resizes) {
  for (QWidget* edge : edges) {
    edge->setVisible(!edge->window()->isMaximized() && !edge->window()->isFullScreen());
    static_cast<WindowEdge*>(edge)->place(resizes);
  }
}

void placeWindowButtons(const std::array<Element*, 3>& buttons, double barHeight) {
  const QSizeF size = CalmothWindowButton::kSize;
  double x = 7;
  for (Element* button : buttons) {
    button->setFrame({{x, std::floor((barHeight - size.height()) / 2)}, size});
    x += 20;
  }
}
