#include "ui/widgets/flat_button.h"

#include <QMouseEvent>
#include <QPainter>

#include "platform/activity.h"
#include "platform/timers.h"

QPixmap tintedImage(QPixmap image, const QColor& color) {
  if (!color.isValid() || image.isNull()) return image;
  QPainter painter(&image);
  painter.setCompositionMode(QPainter::CompositionMode_SourceIn);
  painter.fillRect(image.rect(), color);
  painter.end();
  return image;
}

FlatButtonLayout flatButtonLayout(const QSizeF& button, const QSizeF& image, const QSizeF& title,
                                  ImagePosition position, double spacing, bool hug) {
  const auto centred = [&](const QSizeF& size) {
    return QPointF(button.width() - size.width(), button.height() - size.height()) / 2;
  };
  // Two things after each other along one side.
  const auto spread = [&](double side, double first, double second, double& firstAt, double& secondAt) {
    firstAt = hug ? (side - first - second) / 2 - spacing : spacing;
    secondAt = side - firstAt - second;
  };
  FlatButtonLayout at{centred(image), centred(title)};
  switch (position) {
    case ImagePosition::left: spread(button.width(), image.width(), title.width(), at.image.rx(), at.title.rx()); break;
    case ImagePosition::right:
      spread(button.width(), title.width(), image.width(), at.title.rx(), at.image.rx());
      break;
    case ImagePosition::above:
      spread(button.height(), image.height(), title.height(), at.image.ry(), at.title.ry());
      break;
    case ImagePosition::below:
      spread(button.height(), title.height(), image.height(), at.title.ry(), at.image.ry());
      break;
    default: break;
  }
  return {at.image.toPoint(), at.title.toPoint()};
}

void MirfelButton::setTitle(const QString& title) {
  if (std::exchange(m_title, title) != title) redraw();
}

void MirfelButton::setImage(const QPixmap& image, ImagePosition position, double spacing, bool hugsTitle) {
  m_image = image;
  m_position = image.isNull() ? ImagePosition::none : position;
  m_spacing = spacing;
  m_hugsTitle = hugsTitle;
  redraw();
}

void MirfelButton::setColors(const FlatButtonColors& normal, const FlatButtonColors& highlight) {
  if (normal == m_normal && highlight == m_highlight) return;
  m_normal = normal;
  m_highlight = highlight;
  showColors();
}

void MirfelButton::setBorderWidth(double width) {
  m_outline = width;
  showColors();
}

void MirfelButton::setState(bool isOn) {
  if (std::exchange(m_isOn, isOn) != isOn) showColors();
}

void MirfelButton::showColors() {
  const FlatButtonColors& colors = m_isOn ? m_highlight : m_normal;
  setBackground(colors.background);
  setBorder(colors.border, m_outline);
  redraw();
}

void MirfelButton::draw(Canvas& canvas) {
  const FlatButtonColors& colors = m_isOn ? m_highlight : m_normal;
  const QSizeF title = textSize(m_title, font(), 1e4).boundedTo(bounds().size());
  const auto at =
      flatButtonLayout(bounds().size(), m_image.deviceIndependentSize(), title, m_position, m_spacing, m_hugsTitle);
  canvas.painter().setOpacity(isEnabled() ? 1 : 0.5);
  if (m_position != ImagePosition::none) canvas.painter().drawPixmap(at.image, tintedImage(m_image, colors.image));
  if (m_position == ImagePosition::only) return;
  canvas.text(m_title, QRectF(at.title, title + QSizeF(1, 0)), font(),
              colors.title.isValid() ? colors.title : palette().color(QPalette::ButtonText),
              Qt::AlignLeft | Qt::AlignVCenter, Qt::ElideRight);
}

void MirfelButton::mousePressEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return View::mousePressEvent(event);
  stampUserActivity();
  const bool opensMenu = m_bmenuflag && m_menu;  // which then gets the release
  m_isHeld = !opensMenu;
  if (!opensMenu || !momentary) setState(!m_isOn);
  if (opensMenu) m_menu->popup(event->globalPosition().toPoint());
}

void MirfelButton::mouseMoveEvent(QMouseEvent* event) {
  if (!m_isHeld || bounds().contains(event->position())) return;
  m_isHeld = false;
  setState(!m_isOn);
}

void MirfelButton::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton) return View::mouseReleaseEvent(event);
  mouseMoveEvent(event);
  if (!std::exchange(m_isHeld, false)) return;
  if (momentary) setState(!m_isOn);
  after(0, this, [this, action = m_action] { action(this); });
}

void MirfelButton::contextMenuEvent(QContextMenuEvent* event) {
  if (!m_menu) return View::contextMenuEvent(event);
  stampUserActivity();
  m_menu->popup(event->globalPos());
}

void MirfelButton::changeEvent(QEvent* event) {
  View::changeEvent(event);
  if (event->type() == QEvent::FontChange || event->type() == QEvent::EnabledChange) redraw();
}

void MyNsButton::mousePressEvent(QMouseEvent* event) {
  stampUserActivity();
  if (m_bmenuflag && menu()) menu()->popup(event->globalPosition().toPoint());
}
