#include "ui/widgets/label.h"

#include <QApplication>
#include <QFontInfo>
#include <QFontMetricsF>
#include <QMouseEvent>
#include <QPointer>
#include <cmath>

#include "platform/base/timers.h"
#include "platform/window.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/paint.h"

NSLabelEx::NSLabelEx(const QRectF& frame) : ClickableView(frame), m_font(systemFont(12)) {}

// --- text, colours, shapes ---

void NSLabelEx::changed() {
  if (static_cast<const LabelLook&>(*this) != m_shown) redraw();
}

void NSLabelEx::setText(const QString& text) {
  if (text == m_text) return changed();
  m_text = text;
  redraw();
}

void NSLabelEx::setTfont(const QFont& font) {
  if (font == m_font) return changed();
  m_font = font;
  redraw();
}

void NSLabelEx::setTalignment(LabelAlign alignment) {
  if (alignment == m_alignment) return changed();
  m_alignment = alignment;
  redraw();
}

void NSLabelEx::setTextColor(const QColor& color) {
  textColor1 = color;
  changed();
}

void NSLabelEx::setBackgroundColor(const QColor& color) {
  backgroundColor1 = color;
  changed();
}

void NSLabelEx::SetLeftSpan(double span) {
  m_fleftspan = std::max(0.0, span);
  changed();
}

void NSLabelEx::SetRightSpan(double span) {
  m_frightspan = span;
  changed();
}

void NSLabelEx::SetRoundInfo(double radius, bool flag) {
  m_fradius = radius;
  m_broundflag = flag;
  changed();
}

void NSLabelEx::SetRoundInfo2(double radius, bool flag, double lrinner, double udinner) {
  m_flrinneroffset = lrinner;
  m_fudinneroffset = udinner;
  SetRoundInfo(radius, flag);
}

void NSLabelEx::SetBorderColor1(const QColor& color, double width) {
  m_bborderlflag = true;
  borderColor = color;
  m_fborderwidth = width;
  changed();
}

void NSLabelEx::SetRoundRectInfo(const QColor& color, double width, double height, double radius, bool flag) {
  m_backcolor_rt = color;
  m_fwidth_rt = width;
  m_fheight_rt = height;
  m_fradius_ft = radius;
  m_btext_roundrectflag = flag;
  changed();
}

void NSLabelEx::SetAddSubMode(bool mode, double width, const QColor& color) {
  m_baddsubmode = mode;
  m_images[left].limit = m_images[right].limit = width;
  addsubbackColor = color;
  placeImage(left);
  placeImage(right);
  redraw();
}

// --- images ---

void NSLabelEx::SetLeftImage(const QString& name) { setImage(left, name); }
void NSLabelEx::SetRightImage(const QString& name) { setImage(right, name); }
void NSLabelEx::SetCenterImage(const QString& name) { setImage(center, name); }

void NSLabelEx::SetLeftImage2(const QString& name, double span) {
  m_fleftspan = span;
  SetLeftImage(name);
}

void NSLabelEx::SetLeftImage3(const QString& name, double imagespan) {
  m_fspan_imageedge = imagespan;
  SetLeftImage(name);
}

void NSLabelEx::SetRightImage3(const QString& name, double imagespan) {
  m_fspan_imageedge2 = imagespan;
  SetRightImage(name);
}

void NSLabelEx::setImage(Place place, const QString& name) {
  Image& image = m_images[place];
  image.name = name;
  const QPixmap picture = name.isEmpty() ? QPixmap() : VyrUtil::GetVyrSkinImg2(u"VyrController_Resource", name);
  image.shown = !picture.isNull();
  if (image.shown && !image.view) addSubview(image.view = new VyrNSImageView);
  if (image.view) image.view->setImage(picture);
  if (image.shown) {
    const double width = picture.deviceIndependentSize().width();
    if (place == left) image.limit = width + m_fspan_imageedge + m_fleftspan;
    if (place == right)
      image.limit = width + m_fspan_imageedge2 + (m_rightImageGap < 0 ? m_fleftspan : m_rightImageGap);
    placeImage(place);
  }
  redraw();
}

void NSLabelEx::placeImage(Place place) {
  const Image& image = m_images[place];
  if (!image.shown) return;
  const QSizeF size = image.view->image().deviceIndependentSize();
  const double space = bounds().width() - size.width();
  double x = space / 2;
  if (place == left) x = m_baddsubmode ? (image.limit - size.width()) / 2 : m_fspan_imageedge;
  if (place == right) x = space - (m_baddsubmode ? (image.limit - size.width()) / 2 : m_fspan_imageedge2);
  image.view->setFrame({{x, (bounds().height() - size.height()) / 2}, size});
}

double NSLabelEx::GetExtraWidth() const {
  return (m_images[left].shown ? m_images[left].limit : 0) + (m_images[right].shown ? m_images[right].limit : 0);
}

void NSLabelEx::processimage(bool show) {
  for (const Image& image : m_images)
    if (image.shown) image.view->setVisible(show);
}

void NSLabelEx::changeEvent(QEvent* event) {
  if (event->type() == QEvent::PaletteChange) {
    changeScheme();
    if (m_text.isEmpty() && !textholder.isEmpty()) redraw();  // in the palette's grey
  }
  ClickableView::changeEvent(event);
}

// The images of the present scheme.
void NSLabelEx::changeScheme() {
  for (const Image& image : m_images)
    if (image.view) image.view->setImage(VyrUtil::GetVyrSkinImg2(u"VyrController_Resource", image.name));
}

void NSLabelEx::setFrame(const QRectF& frame) {
  ClickableView::setFrame(frame);
  for (const Place place : {left, center, right}) placeImage(place);
}

// --- where the text goes ---

QRectF NSLabelEx::textArea() const {
  QRectF area = bounds();
  if (m_alignment == LabelAlign::center && m_bcenterignorimageflag) return area;
  if (m_images[left].shown) area.setLeft(m_images[left].limit);
  if (m_images[right].shown) area.setRight(area.right() - m_images[right].limit);
  return area;
}

Qt::Alignment NSLabelEx::levelAlignment() const {
  switch (m_alignment) {
    case LabelAlign::left: return Qt::AlignLeft;
    case LabelAlign::right: return Qt::AlignRight;
    default: return Qt::AlignHCenter;
  }
}

static QSizeF lineSize(const QString& text, const QFont& font) { return textSize(text, font, 1e6); }

// The largest font in which the text takes less than `room`.
void NSLabelEx::fitFont(double room) {
  m_fitted = m_font;
  if (m_bsamefontflag || bbiglabel || lineSize(m_text, m_font).width() <= room) return;
  int size = QFontInfo(m_font).pixelSize();
  if (size <= 8) return;
  for (; size > 8; --size) {
    m_fitted.setPixelSize(size);
    if (lineSize(m_text, m_fitted).width() < room) return;
  }
  m_fitted.setPixelSize(8);
}

void NSLabelEx::prepare() {
  m_shown = *this;
  m_lines = {};
  m_plate = {};
  if (!m_paintsText) return;
  if (!m_text.isEmpty()) return layOutText();
  if (textholder.isEmpty()) return;
  m_fitted = systemFont(11);
  const QRectF area = textArea();
  const double height = lineSize(textholder, m_fitted).height();
  m_lines[0] = {QFontMetricsF(m_fitted).elidedText(textholder, Qt::ElideRight, area.width() - 5),
                {area.x() + 5, (area.height() - height) / 2, area.width() - 5, height},
                palette().color(QPalette::PlaceholderText),
                int(levelAlignment())};
}

static Qt::TextElideMode elideMode(LabelBreak mode) {
  switch (mode) {
    case LabelBreak::clip: return Qt::ElideNone;
    case LabelBreak::head: return Qt::ElideLeft;
    case LabelBreak::center: return Qt::ElideMiddle;
    default: return Qt::ElideRight;
  }
}

void NSLabelEx::layOutText() {
  const QRectF area = textArea();
  const double W = area.width();
  // A centred text spreads over the whole label, but not over the images.
  const double images = m_alignment == LabelAlign::center
                            ? 2 * std::max(m_images[left].shown ? m_images[left].limit : 0,
                                           m_images[right].shown ? m_images[right].limit : 0)
                            : 0;
  const double room = (m_bcenterignorimageflag ? W - images : W) - 3;
  fitFont(room);
  const double wrapWidth = std::min(room, W - 1 - m_fleftspan);
  const QSizeF size = bbiglabel ? textSize(m_text, m_fitted, wrapWidth) : lineSize(m_text, m_fitted);
  const double w = std::min(size.width(), std::max(room, 0.0));

  double y = btopflag ? 5 : (area.height() - size.height()) / 2;
  if (!btopflag && y < 0.5 && (blistflag || bbiglabel)) y = 0.5;

  double x = area.x() + m_fleftspan, width = W - 1 - m_fleftspan;
  int flags = int(levelAlignment());
  if (m_alignment == LabelAlign::center) {
    width = W + m_fleftspan;
  } else if (m_alignment == LabelAlign::right) {
    const double behind = m_frightspan > 0 ? 1 + m_frightspan : 2;
    x = blistflag ? area.x() + 1 : std::max(area.x() + 1, area.x() + W - w - behind);
    width = blistflag ? W - behind : w;
  } else if (m_alignment == LabelAlign::middle) {
    x = (W - w) / 2;
    width = w;
  }
  if (m_btext_roundrectflag)
    m_plate = {x + (width - m_fwidth_rt) / 2 + 2, y + (size.height() - m_fheight_rt) / 2 + 1, m_fwidth_rt,
               m_fheight_rt};
  if (m_bgpnamemode == 1 || m_bgpnamemode == 2) return layOutName(area, y, width, size.height());

  const QColor color = textColor1.isValid() ? textColor1 : QColor(Qt::red);
  if (bbiglabel) {
    flags |= tlineBreakMode == LabelBreak::charWrap ? Qt::TextWrapAnywhere : Qt::TextWordWrap;
    m_lines[0] = {m_text, {x, y, std::min(width, wrapWidth), size.height()}, color, flags};
  } else {
    const double visible = std::max(0.0, std::min(std::ceil(width), room + 2));
    const bool isTooWide = size.width() > visible;
    m_lines[0] = {isTooWide ? QFontMetricsF(m_fitted).elidedText(m_text, elideMode(tlineBreakMode), visible) : m_text,
                  {x, y, width, size.height()},
                  color,
                  flags};
  }
}

void NSLabelEx::layOutName(const QRectF& area, double y, double width, double height) {
  const qsizetype at = m_text.indexOf(m_bgpnamemode == 1 ? u' ' : u'|');
  const QString first = at < 0 ? m_text : m_text.left(at), second = at < 0 ? QString() : m_text.mid(at + 1);
  const QColor color = textColor1.isValid() ? textColor1 : QColor(Qt::red);
  const double taken = second.isEmpty() ? 0 : lineSize(second, m_fitted).width() + 6;
  m_lines[0] = {QFontMetricsF(m_fitted).elidedText(first, Qt::ElideRight, std::max(0.0, width - taken)),
                {area.x() + m_fleftspan, y, width, height},
                textColor2.isValid() ? textColor2 : color,
                Qt::AlignLeft};
  const double end = area.right() - m_fleftspan - (m_bgpnamemode == 2 ? 2 : 0);
  m_lines[1] = {second, {end - width, y, width, height}, textColor3.isValid() ? textColor3 : color, Qt::AlignRight};
}

// --- painting ---

void NSLabelEx::drawBackground(Canvas& canvas) const {
  const QRectF area = bounds();
  if (!m_broundflag) {
    if (backgroundColor1.alpha() > 0) {
      canvas.setFill(backgroundColor1);
      canvas.fillRect(area);
    }
    if (m_bborderlflag) {
      canvas.setStroke(borderColor, m_fborderwidth);
      canvas.strokeRect(area);
    }
    return;
  }
  QPainter& painter = canvas.painter();
  if (m_bborderlflag)
    DrawRoundRectInset(painter, backgroundColor1, borderColor, m_fradius, m_flrinneroffset, m_fudinneroffset, area);
  else
    FillRoundRect(painter, backgroundColor1, m_fradius, area);
  if (!m_baddsubmode) return;
  QRectF zone(0, 0, m_faddsubwidth, area.height());
  DrawLeftRoundRect(painter, addsubbackColor, borderColor, m_fradius, m_flrinneroffset, m_fudinneroffset, zone);
  zone.moveRight(area.right());
  DrawRightRoundRect(painter, addsubbackColor, borderColor, m_fradius, m_flrinneroffset, m_fudinneroffset, zone);
}

void NSLabelEx::draw(Canvas& canvas) {
  drawBackground(canvas);
  drawPlateUnderPointer(canvas);
  if (!m_plate.isEmpty()) FillRoundRect(canvas.painter(), m_backcolor_rt, m_fradius_ft, m_plate);
  for (const Line& line : m_lines) canvas.text(line.text, line.frame, m_fitted, line.color, line.flags);
}

// --- clicks ---

void NSLabelEx::setImageAction(Place place, Action action) {
  VyrNSImageView* view = m_images[place].view;
  if (!view) return;
  view->setUserInteractionEnabled(true);
  view->setAction(std::move(action));
}

void NSLabelEx::mouseReleaseEvent(QMouseEvent* event) {
  if (!userInteractionEnabled()) return ClickableView::mouseReleaseEvent(event);
  if (!isClick(*event)) return;
  const bool counts[] = {m_bleft_userInteractionEnabled, m_bright_userInteractionEnabled,
                         m_bcenter_userInteractionEnabled};
  bool onlyImages = false, onImage = false;
  for (const Place place : {left, right, center}) {
    if (!counts[place] || !m_images[place].shown) continue;
    onlyImages = true;
    onImage |= m_images[place].view->frame().adjusted(-5, -5, 5, 5).contains(event->position());
  }
  if (onlyImages && !onImage) return event->ignore();
  OnAction();
}

void NSLabelEx::OnAction() {
  if (!userInteractionEnabled() || !m_benableflag) return;
  auto* modal = std::exchange(m_bmodalflag, false) ? dynamic_cast<Window*>(QApplication::activeModalWidget()) : nullptr;
  if (!modal) return ClickableView::OnAction();
  modal->hide();
  // Events that are due in this turn of the event loop still run before `runModal` returns.
  after(0, this, [this] { ClickableView::OnAction(); });
}
