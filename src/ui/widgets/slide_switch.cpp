#include "ui/widgets/slide_switch.h"
#include "ui/widgets/flat_button.h"

#include <QMouseEvent>
#include <QPainterPath>

namespace {

QColor greyOf(float level) { return QColor::fromRgbF(level, level, level); }

// Shaded from the top down, with its outline inside.
void drawTile(QPainter& painter, const QRectF& frame, double radius, float top, float bottom, const QColor& outline) {
  QLinearGradient shade(frame.topLeft(), frame.bottomLeft());
  shade.setStops({{0, greyOf(top)}, {1, greyOf(bottom)}});
  painter.setBrush(shade);
  painter.setPen(outline);
  painter.drawRoundedRect(frame.adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
}

}  // namespace

DravikSelectOneSegmentedControl::DravikSelectOneSegmentedControl(std::vector<Segment> segments, const QRectF& frame)
    : View(frame), m_segments(std::move(segments)) {
  m_slide.setEasingCurve(QEasingCurve::InOutQuad);
  connect(&m_slide, &QVariantAnimation::valueChanged, this, [this](const QVariant& x) {
    if (m_slide.state() != QAbstractAnimation::Running) return;
    m_knobX = x.toDouble();
    redraw();
  });
}

void DravikSelectOneSegmentedControl::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  setKnobXPosition(xPositionForSegment(m_selected));
}

void DravikSelectOneSegmentedControl::setKnobXPosition(double x, bool animated) {
  if (x < 0 || x > xPositionForSegment(count() - 1)) return;
  m_slide.stop();
  if (!animated || animationDuration <= 0) {
    m_knobX = x;
    return redraw();
  }
  m_slide.setDuration(int(animationDuration * 1000));
  m_slide.setStartValue(m_knobX);
  m_slide.setEndValue(x);
  m_slide.start();
}

void DravikSelectOneSegmentedControl::setSelectedSegment(int segment, bool animated) {
  if (segment < -1 || segment >= count()) return;
  setKnobXPosition(xPositionForSegment(segment), animated);
  m_selected = segment;
  redraw();
}

// --- dragging ---

void DravikSelectOneSegmentedControl::mousePressEvent(QMouseEvent* event) {
  const double x = event->position().x();
  if (event->button() == Qt::LeftButton && x >= m_knobX && x < m_knobX + segmentWidth()) m_dragX = x;
}

void DravikSelectOneSegmentedControl::mouseMoveEvent(QMouseEvent* event) {
  if (!m_dragX || m_segments.empty()) return;
  const double x = event->position().x(), moved = x - std::exchange(*m_dragX, x);
  setKnobXPosition(std::clamp(m_knobX + moved, 0.0, xPositionForSegment(count() - 1)));
}

void DravikSelectOneSegmentedControl::mouseReleaseEvent(QMouseEvent* event) {
  if (event->button() != Qt::LeftButton || !std::exchange(m_dragX, std::nullopt)) return;
  const int segment = segmentForXPosition(m_knobX);
  setSelectedSegment(segment < count() && m_segments[std::size_t(segment)].isEnabled ? segment : m_selected);
}

// --- painting ---

void DravikSelectOneSegmentedControl::draw(Canvas& canvas) {
  QPainter& painter = canvas.painter();
  painter.setRenderHint(QPainter::Antialiasing);
  const bool isKey = isActiveWindow();
  const QColor outline = greyOf(isKey ? 0.37f : 0.68f);
  const QRectF box = bounds().adjusted(0, 0, 0, -1);
  drawTile(painter, box, roundedCornerRadius, isKey ? 0.75f : 0.8f, isKey ? 0.6f : 0.77f, outline);
  for (int segment = 0; segment < count(); ++segment)
    drawImageForSegment(painter, segment, {segment * segmentWidth(), 0, segmentWidth(), box.height()}, false);

  const int covered = segmentForXPosition(m_knobX);
  if (covered >= count()) return;
  const QRectF knob = QRectF(m_knobX, 0, segmentWidth(), box.height()) & box;
  drawTile(painter, knob, 3, isKey ? 0.68f : 0.76f, isKey ? 0.91f : 0.9f, outline);
  drawImageForSegment(painter, covered, knob, true);
}

void DravikSelectOneSegmentedControl::drawImageForSegment(QPainter& painter, int segment, const QRectF& frame,
                                                          bool inKnob) const {
  const auto& [image, isEnabled] = m_segments[std::size_t(segment)];
  const QPixmap shown = !isEnabled                        ? tintedImage(image, Qt::red)
                        : inKnob && segment == m_selected ? tintedImage(image, Qt::blue)
                                                          : image;
  QRectF place({}, image.deviceIndependentSize());
  place.moveCenter(frame.center());
  painter.setOpacity(!isActiveWindow() ? 0.25 : isEnabled ? 1 : 0.1);
  painter.drawPixmap(place.topLeft(), shown);
  painter.setOpacity(1);
}
