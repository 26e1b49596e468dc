/*
 * Repaints in two steps, so that several changes cost one `prepare`. A change marks the view stale
 * and posts a single event; that event runs `prepare` and asks Qt for a paint, which calls `draw`
 * between background and border. A paint that comes earlier runs the pending `prepare` itself.
 * With a kept picture, `draw` fills a pixmap that later paints only copy.
 */
#include "platform/view.h"

#include <QCoreApplication>
#include <QEvent>
#include <QPaintEvent>
#include <QPainter>
#include <QScopedValueRollback>

static const auto kPrepareEvent = QEvent::Type(QEvent::registerEventType());
// Shared by all views: while one draws, `redraw` on another is caught as well.
static bool isDrawing = false;

View::View(const QRectF& frame, Origin origin) : Placed(origin) { Element::setFrame(frame); }

void View::setBackground(const QColor& color) {
  if (color == m_background) return;
  m_background = color;
  redraw();
}

void View::setBorder(const QColor& color, double width) {
  if (color == m_borderColor && width == m_borderWidth) return;
  m_borderColor = color;
  m_borderWidth = width;
  redraw();
}

void View::setCornerRadius(double radius) {
  if (radius == m_cornerRadius) return;
  m_cornerRadius = radius;
  redraw();
}

void View::keepPicture(bool keep) {
  m_keepsPicture = keep;
  // What `prepare` worked out still holds, so a plain `update` is enough.
  m_picture = {};
  update();
}

void View::redraw() {
  Q_ASSERT_X(!isDrawing, "View::redraw", "draw() only paints: change things in prepare()");
  // Changes made by `prepare` itself are part of the current round; scheduling them would make a
  // view that sets its colours there prepare itself forever.
  if (m_isPreparing) return;
  m_isStale = true;
  schedule();
}

// A hidden view is prepared when it is shown.
void View::schedule() {
  if (m_isScheduled || !isVisible()) return;
  m_isScheduled = true;
  QCoreApplication::postEvent(this, new QEvent(kPrepareEvent));
}

void View::prepareOnce() {
  if (!m_isStale || m_isPreparing) return;
  const QScopedValueRollback preparing(m_isPreparing, true);
  prepare();
  // Until the picture is dropped here, paints would go on copying the old content.
  m_isStale = false;
  m_picture = {};
}

bool View::event(QEvent* event) {
  if (event->type() == kPrepareEvent) {
    m_isScheduled = false;
    // Hidden since the event was posted: the view stays stale, and the next Show schedules it
    // again.
    if (!isVisible()) return true;
    prepareOnce();
    update();  // also when `prepare` ran early: that paint may have covered only a part
    return true;
  }
  const bool done = Placed::event(event);
  if (event->type() == QEvent::Resize)
    redraw();
  else if (event->type() == QEvent::Show && m_isStale)
    schedule();
  return done;
}

void View::paintEvent(QPaintEvent* event) {
  prepareOnce();  // a paint came before the scheduled `prepare`: `draw` must not see half a change
  QPainter painter(this);
  if (!m_keepsPicture) return paintContent(painter);
  const double scale = devicePixelRatioF();
  // The size needs no check, because a resize makes the view stale and so empties the picture. At
  // a ratio of 2, a view of 200 by 100 gets 400 by 200 pixels but is still painted in its own
  // coordinates.
  if (m_picture.isNull() || m_picture.devicePixelRatio() != scale) {
    m_picture = QPixmap(size() * scale);
    m_picture.setDevicePixelRatio(scale);
    // A new pixmap has undefined content, which would show wherever nothing is painted.
    m_picture.fill(Qt::transparent);
    QPainter picturePainter(&m_picture);
    paintContent(picturePainter);
  }
  // Qt copies a picture quickly only when the clip is a single rectangle.
  for (const QRect& part : event->region()) {
    painter.setClipRect(part);
    painter.drawPixmap(0, 0, m_picture);
  }
}

void View::paintContent(QPainter& painter) {
  const bool hasBorder = m_borderColor.isValid() && m_borderWidth > 0;
  // A pen paints half its width to either side of the line: a border of 3 runs 1.5 inside the edge
  // and so covers 0 to 3.
  const double inset = hasBorder ? m_borderWidth / 2 : 0;
  const QRectF outline = QRectF(rect()).adjusted(inset, inset, -inset, -inset);
  painter.setRenderHint(QPainter::Antialiasing, m_cornerRadius > 0);
  if (m_background.isValid()) {
    painter.setPen(Qt::NoPen);
    painter.setBrush(m_background);
    painter.drawRoundedRect(m_cornerRadius > 0 ? outline : QRectF(rect()), m_cornerRadius, m_cornerRadius);
  }
  {
    const QScopedValueRollback drawing(isDrawing, true);
    Canvas canvas(painter, bounds().size(), origin());
    draw(canvas);
  }
  if (!hasBorder) return;
  if (m_cornerRadius > 0) {
    // `draw` used the same painter and may have left other settings behind.
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(m_borderColor, m_borderWidth));
    painter.setBrush(Qt::NoBrush);
    painter.drawRoundedRect(outline, m_cornerRadius, m_cornerRadius);
  } else {
    Canvas canvas(painter, rect().size(), Origin::topLeft);
    canvas.setStroke(m_borderColor, m_borderWidth);
    canvas.strokeRect(rect());
  }
}
