#include "ui/widgets/clickable.h"

#include <QMouseEvent>
#include <QPainter>

#include "platform/presses.h"
#include "ui/theme/colour_set.h"
#include "ui/widgets/paint.h"

void ClickableView::setUserInteractionEnabled(bool enabled) {
  m_interactive = enabled;
  setAttribute(Qt::WA_Hover, enabled);
}

void ClickableView::drawPlateUnderPointer(Canvas& canvas) const {
  if (!m_interactive || !underMouse()) return;
  FillRoundRect(canvas.painter(), VyrColorSet::sharedInstance().GetColor("GGBAR", "BtnbackColor_Sel"), 4,
                bounds().adjusted(1, 1, -1, -1));
}

bool ClickableView::isClick(const QMouseEvent& event) const {
  return event.button() == Qt::LeftButton && rect().contains(event.position().toPoint());
}

void ClickableView::mouseReleaseEvent(QMouseEvent* event) {
  if (!m_interactive) return View::mouseReleaseEvent(event);
  if (isClick(*event)) OnAction();
}

void ClickableView::OnAction() {
  if (m_interactive) performLater(m_action);
}

void ClickableView::performLater(const Action& action) {
  if (action) afterPress({this, [this, action] { action(this); }});
}

void VyrNSView::setFrame(const QRectF& frame) {
  ClickableView::setFrame(frame);
  send(m_delegate, &VyrNSViewDelegate::ResetFrame2, frame);
}

void VyrNSImageView::setImage(const QPixmap& image) {
  if (image.cacheKey() == m_image.cacheKey()) return;
  m_image = image;
  redraw();
}

void VyrNSImageView::draw(Canvas& canvas) {
  drawPlateUnderPointer(canvas);
  if (m_image.isNull()) return;
  QSizeF size = m_image.deviceIndependentSize();
  const QRectF area = bounds();
  if (size.width() > area.width() || size.height() > area.height()) size.scale(area.size(), Qt::KeepAspectRatio);
  // On whole points, or the image would be blurred.
  const QPointF corner(std::floor((area.width() - size.width()) / 2), std::floor((area.height() - size.height()) / 2));
  canvas.painter().setRenderHint(QPainter::SmoothPixmapTransform);
  canvas.painter().drawPixmap(QRectF(corner, size), m_image, m_image.rect());
}

// The release comes to the view that took the press.
void VyrAlphaView::mousePressEvent(QMouseEvent* event) { event->accept(); }

void VyrAlphaView::mouseReleaseEvent(QMouseEvent* event) {
  event->accept();
  if (event->button() == Qt::LeftButton) send(m_delegate, &VyrAlphaDelegate::OnClickAlpha2);
}
