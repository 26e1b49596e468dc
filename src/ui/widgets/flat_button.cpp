#include "ui/widgets/flat_button.h"

#include <QMouseEvent>
#include <QPainter>
#include <QVariantAnimation>
#include <cmath>

#include "platform/presses.h"

namespace {

QColor colorBetween(const QColor& from, const QColor& to, float share) {
  if (!from.isValid() || !to.isValid() || share >= 1) return to;
  return QColor::fromRgbF(std::lerp(from.redF(), to.redF(), share), std::lerp(from.greenF(), to.greenF(), share),
                          std::lerp(from.blueF(), to.blueF(), share), std::lerp(from.alphaF(), to.alphaF(), share));
}

}  // namespace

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
  animateColorWithState();
}

void MirfelButton::setBorderWidth(double width) {
  m_outline = width;
  showColors(m_shown);
}

void MirfelButton::setState(bool isOn) {
  if (std::exchange(m_isOn, isOn) != isOn) animateColorWithState();
}

void MirfelButton::animateColorWithState() {
  const FlatButtonColors wanted = m_isOn ? m_highlight : m_normal;
  const int milliseconds = int(1000 * (m_isOn ? onAnimateDuration : offAnimateDuration));
  delete std::exchange(m_animation, nullptr);
  if (milliseconds <= 0 || wanted == m_shown) return showColors(wanted);
  m_animation = new QVariantAnimation(this);
  m_animation->setDuration(milliseconds);
  m_animation->setStartValue(0.0F);
  m_animation->setEndValue(1.0F);
  connect(m_animation, &QVariantAnimation::valueChanged, this, [this, from = m_shown, wanted](const QVariant& value) {
    const auto at = [&](QColor FlatButtonColors::*part) {
      return colorBetween(from.*part, wanted.*part, value.toFloat());
    };
    using Colors = FlatButtonColors;
    showColors({at(&Colors::border), at(&Colors::background), at(&Colors::image), at(&Colors::title)});
  });
  m_animation->start();
}

void MirfelButton::showColors(const FlatButtonColors& colors) {
  m_shown = colors;
  setBackground(colors.background);
  setBorder(colors.border, m_outline);
  redraw();
}

void MirfelButton::draw(Canvas& canvas) {
  const FlatButtonColors& colors = m_shown;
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
  const bool opensMenu = m_bmenuflag && m_menu;  // the menu then gets the release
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
  afterPress({this, [this, action = m_action] { action(this); }});
}

void MirfelButton::contextMenuEvent(QContextMenuEvent* event) {
  if (!m_menu) return View::contextMenuEvent(event);
  m_menu->popup(event->globalPos());
}

void MirfelButton::changeEvent(QEvent* event) {
  View::changeEvent(event);
  if (event->type() == QEvent::FontChange || event->type() == QEvent::EnabledChange) redraw();
}

void MyNsButton::mousePressEvent(QMouseEvent* event) {
  if (m_bmenuflag && menu()) menu()->popup(event->globalPosition().toPoint());
}
