/*
 * Paints the three window buttons and carries out their actions on whatever window they stand in.
 * The window's state is asked for at each press, paint and tooltip rather than stored, so the zoom
 * button follows it however it was changed. Hover, activation, enabling and palette events just
 * cause a repaint, and draw works out the look from the current state.
 */
#include "ui/widgets/windows/window_buttons.h"

#include <QMouseEvent>
#include <QPainter>

#include "ui/theme/colour_set.h"
#include "ui/widgets/paint.h"

CalmothWindowButton::CalmothWindowButton(Kind kind) : ClickableView(QRectF({0, 0}, kSize)), m_kind(kind) {
  setUserInteractionEnabled(true);
  // Without this Qt sends no HoverEnter and HoverLeave, on which event relies for repainting.
  setAttribute(Qt::WA_Hover);
  setToolTip(kind == Kind::close      ? QStringLiteral("关闭")
             : kind == Kind::minimise ? QStringLiteral("最小化")
                                      : QStringLiteral("最大化"));
  setAccessibleName(toolTip());
  setAction(this, &CalmothWindowButton::press);
}

void CalmothWindowButton::press() {
  QWidget& top = *window();
  switch (m_kind) {
    case Kind::close: top.close(); return;
    case Kind::minimise: return top.showMinimized();
    case Kind::zoom: return top.isMaximized() ? top.showNormal() : top.showMaximized();
  }
}

void CalmothWindowButton::draw(Canvas& canvas) {
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  QPainter& painter = canvas.painter();
  // The pressed look needs this too: when the pointer is dragged off a held button, the background
  // goes away.
  const bool isHot = isEnabled() && underMouse();
  QColor line = colors.GetColor("TOPBAR", isEnabled() && isActiveWindow() ? "TxtColor" : "SubTxtColor");
  if (!isEnabled()) line.setAlphaF(0.4F);
  if (isHot) {
    const bool warns = m_kind == Kind::close;
    const QColor back = warns ? QColor(214, 48, 60) : colors.GetColor("Default", "BtnbackColor_Sel");
    if (warns) line = Qt::white;
    FillRoundRect(painter, m_isPressed ? back.darker(120) : back, 3, {0, 1, 14, 14});
  }
  painter.setPen(QPen(line, 1.2, Qt::SolidLine, Qt::RoundCap));
  painter.setBrush(Qt::NoBrush);
  // Its centre is (7, 8), the middle of the 14 by 16 button.
  const QRectF sign(3.5, 4.5, 7, 7);
  switch (m_kind) {
    case Kind::close:
      painter.drawLine(sign.topLeft(), sign.bottomRight());
      painter.drawLine(sign.topRight(), sign.bottomLeft());
      return;
    case Kind::minimise: return painter.drawLine(QPointF(3.5, 8.5), QPointF(10.5, 8.5));
    case Kind::zoom:
      if (!window()->isMaximized()) return painter.drawRect(sign);
      // Maximised: a smaller square in front and the visible corner of a second one behind it, as
      // a click now restores the window.
      painter.drawRect(QRectF(3.5, 6.5, 5, 5));
      return painter.drawPolyline(QPolygonF{{5.5, 4.5}, {10.5, 4.5}, {10.5, 9.5}});
  }
}

bool CalmothWindowButton::event(QEvent* event) {
  switch (event->type()) {
    case QEvent::ToolTip:
      // Set just before the base class handles the event, so the tip shown fits the window's
      // present state.
      if (m_kind == Kind::zoom) setToolTip(window()->isMaximized() ? QStringLiteral("还原") : QStringLiteral("最大化"));
      break;
    case QEvent::HoverEnter:
    case QEvent::HoverLeave:
    case QEvent::EnabledChange:
    case QEvent::WindowActivate:
    case QEvent::WindowDeactivate:
    case QEvent::PaletteChange: redraw(); break;
    default: break;
  }
  return ClickableView::event(event);
}

// Accept the press, or the title bar would begin to move the window.
void CalmothWindowButton::mousePressEvent(QMouseEvent* event) {
  m_isPressed = event->button() == Qt::LeftButton;
  redraw();
}

void CalmothWindowButton::mouseReleaseEvent(QMouseEvent* event) {
  // Reset before the base class handles the release, which may run press and so close or resize
  // the window.
  m_isPressed = false;
  redraw();
  ClickableView::mouseReleaseEvent(event);
}
