// The operations of `Canvas` that paint many shapes at once.
#include <QPainter>
#include <QPainterPath>
#include <vector>

#include "platform/canvas.h"

namespace {

bool isPoint(const QPointF& point) { return std::isfinite(point.x()) && std::isfinite(point.y()); }

// No screen reaches that far, and the time for a line grows with its length.
constexpr double kReach = 20'000;

QPointF withinReach(const QPointF& point) {
  return {std::clamp(point.x(), -kReach, kReach), std::clamp(point.y(), -kReach, kReach)};
}

// Calls `visit` with both ends of each segment whose ends are numbers.
void forSegments(std::span<const QPointF> points, auto visit) {
  for (size_t i = 1; i < points.size(); ++i)
    if (isPoint(points[i - 1]) && isPoint(points[i])) visit(withinReach(points[i - 1]), withinReach(points[i]));
}

bool areCloserThan(std::span<const QPointF> points, double distance) {
  const auto first = std::ranges::find_if(points, isPoint);
  const auto last = std::find_if(points.rbegin(), points.rend(), isPoint);
  if (first == points.end()) return false;
  return std::abs(last->x() - first->x()) < distance * double(&*last - &*first);
}

// Gathers what a line covers of each column that it passes.
class LineColumns {
 public:
  explicit LineColumns(double width) : m_width(width) {}

  void moveTo(const QPointF& point) { begin(std::floor(point.x() / m_width) * m_width, point.y()); }
  void lineTo(const QPointF& from, const QPointF& to) {
    while (to.x() >= m_left + m_width && to.x() > from.x()) {
      const double edge = m_left + m_width;
      const double y = from.y() + (to.y() - from.y()) * (edge - from.x()) / (to.x() - from.x());
      cover(y);
      begin(edge, y);
    }
    cover(to.y());
  }
  std::vector<QRectF> spans() && {
    begin(0, 0);
    return std::move(m_spans);
  }

 private:
  void cover(double y) { m_top = std::min(m_top, y), m_bottom = std::max(m_bottom, y); }
  // A level line is as thick as a column is wide.
  void begin(double left, double y) {
    const double height = std::max(m_bottom - m_top, m_width);
    if (m_top <= m_bottom) m_spans.emplace_back(m_left, (m_top + m_bottom - height) / 2, m_width, height);
    m_left = left;
    m_top = m_bottom = y;
  }

  const double m_width;
  double m_left = 0, m_top = 1, m_bottom = 0;
  std::vector<QRectF> m_spans;
};

std::vector<QRectF> spansOfLine(std::span<const QPointF> points, double column) {
  LineColumns columns(column);
  const QPointF* last = nullptr;
  for (const QPointF& point : points) {
    const bool isThere = std::abs(point.x()) < kReach && std::isfinite(point.y());
    if (isThere && last) columns.lineTo(*last, point);
    if (isThere && !last) columns.moveTo(point);
    last = isThere ? &point : nullptr;
  }
  return std::move(columns).spans();
}

// The pattern goes on from segment to segment; Qt would begin it anew with each, and short ones would look solid.
std::vector<QLineF> dashesOfLine(std::span<const QPointF> points, const QList<double>& pattern) {
  std::vector<QLineF> dashes;
  const auto lengthOf = [&](qsizetype step) { return std::max(pattern[step % pattern.size()], 0.5); };
  qsizetype step = 0;
  double rest = lengthOf(0);
  forSegments(points, [&](const QPointF& from, const QPointF& to) {
    const QLineF segment(from, to);
    const double length = segment.length();
    for (double at = 0; at < length;) {
      const bool endsHere = rest <= length - at;
      const double end = endsHere ? at + rest : length;
      if (step % 2 == 0) dashes.emplace_back(segment.pointAt(at / length), segment.pointAt(end / length));
      rest = endsHere ? lengthOf(++step) : rest - (end - at);
      at = end;
    }
  });
  return dashes;
}

}  // namespace

bool safeMoveToPoint(QPainterPath& path, double x, double y) {
  if (!isPoint({x, y})) return false;
  path.moveTo(x, y);
  return true;
}

void safeAddLineToPoint(QPainterPath& path, double x, double y) {
  if (isPoint({x, y}) && path.elementCount() > 0) path.lineTo(x, y);
}

void Canvas::polyline(std::span<const QPointF> points) {
  const double width = std::max(m_width, m_pixel);
  const double column = std::max(snapped(std::min(width, 1.0)), m_pixel);
  constexpr size_t fewPoints = 300;  // their segments cost little, and look smoother than spans
  if (points.size() > fewPoints && areCloserThan(points, column))
    return fillRects(spansOfLine(points, column), m_stroke);

  std::vector<QLineF> lines;
  if (m_dashes.isEmpty()) {
    lines.reserve(points.size());
    forSegments(points, [&](const QPointF& from, const QPointF& to) { lines.emplace_back(from, to); });
  } else {
    lines = dashesOfLine(points, m_dashes);
  }
  // Square ends close the notches between the segments of a wide line.
  const bool hasNotches = m_dashes.isEmpty() && width > m_pixel;
  const QPen before = m_painter.pen();
  m_painter.setPen(QPen(m_stroke, width, Qt::SolidLine, hasNotches ? Qt::SquareCap : Qt::FlatCap));
  m_painter.drawLines(lines.data(), int(lines.size()));
  m_painter.setPen(before);
}

void Canvas::fillRects(std::span<const QRectF> rects, const QColor& color) {
  // Qt fills whole pixels without any scale several times faster than anything else.
  const QTransform world = m_painter.worldTransform();
  const double ratio = std::abs(m_painter.deviceTransform().m11() / world.m11());
  const QTransform toPixels = world * QTransform::fromScale(ratio, ratio);
  const double scaleX = toPixels.m11(), scaleY = toPixels.m22(), shiftX = toPixels.dx(), shiftY = toPixels.dy();
  const auto edges = [](double one, double other) {
    static constexpr double reach = 1e6;  // makes all relevant coordinates positive, so that truncation rounds down
    const auto whole = [](double edge) { return int(std::clamp(edge, -reach, reach) + reach + 0.5) - int(reach); };
    const int begin = whole(std::min(one, other)), end = whole(std::max(one, other));
    return end > begin ? std::pair(begin, end - begin) : std::pair(whole((one + other) / 2 - 0.5), 1);
  };
  std::vector<QRect> pixels;
  pixels.reserve(rects.size());
  for (const QRectF& rect : rects) {
    if (!std::isfinite(rect.right() + rect.bottom())) continue;
    const auto [left, width] = edges(rect.left() * scaleX + shiftX, rect.right() * scaleX + shiftX);
    const auto [top, height] = edges(rect.top() * scaleY + shiftY, rect.bottom() * scaleY + shiftY);
    pixels.emplace_back(left, top, width, height);
  }
  if (pixels.empty()) return;
  m_painter.save();
  m_painter.setWorldTransform(QTransform::fromScale(1 / ratio, 1 / ratio));
  m_painter.setRenderHint(QPainter::Antialiasing, false);
  m_painter.setPen(Qt::NoPen);
  m_painter.setBrush(color);
  m_painter.drawRects(pixels.data(), int(pixels.size()));
  m_painter.restore();
}

QRectF Canvas::upright(double x, double y1, double y2, double halfWidth) const {
  const double stick = std::max(snapped(0.75), m_pixel);
  const double side = std::floor(halfWidth / m_pixel + 0.01) * m_pixel;
  return {snapped(x - stick / 2) - side, std::min(y1, y2), stick + 2 * side, std::abs(y2 - y1)};
}
