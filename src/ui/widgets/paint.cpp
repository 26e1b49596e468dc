#include "ui/widgets/paint.h"

#include <QLinearGradient>
#include <QPainter>
#include <QPainterPath>
#include <algorithm>

namespace {

enum class Corners { all, left, right };

QPainterPath roundedPath(const QRectF& rect, double radius, Corners corners) {
  const double r = std::clamp(radius, 0.0, std::min(rect.width(), rect.height()) / 2);
  QPainterPath path;
  if (r <= 0) {
    path.addRect(rect);
    return path;
  }
  if (corners == Corners::all) {
    path.addRoundedRect(rect, r, r);
    return path;
  }
  const double d = 2 * r;
  const QRectF corner(0, 0, d, d);
  if (corners == Corners::left) {
    path.moveTo(rect.topRight());
    path.lineTo(rect.left() + r, rect.top());
    path.arcTo(corner.translated(rect.topLeft()), 90, 90);
    path.arcTo(corner.translated(rect.left(), rect.bottom() - d), 180, 90);
    path.lineTo(rect.bottomRight());
  } else {
    path.moveTo(rect.bottomLeft());
    path.lineTo(rect.right() - r, rect.bottom());
    path.arcTo(corner.translated(rect.right() - d, rect.bottom() - d), 270, 90);
    path.arcTo(corner.translated(rect.right() - d, rect.top()), 0, 90);
    path.lineTo(rect.topLeft());
  }
  path.closeSubpath();
  return path;
}

void drawRounded(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, const QRectF& rect,
                 Corners corners) {
  if (rect.isEmpty()) return;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(stroke.alpha() > 0 ? QPen(stroke, 1) : QPen(Qt::NoPen));
  painter.setBrush(fill);
  painter.drawPath(roundedPath(rect.adjusted(0.5, 0.5, -0.5, -0.5), radius, corners));
  painter.restore();
}

QRectF inset(const QRectF& rect, double x, double y) { return rect.adjusted(x, y, -x, -y); }

}  // namespace

void DrawGradientRect(QPainter& painter, const QColor& first, const QColor& second, const QRectF& rect) {
  QLinearGradient gradient(rect.center().x(), rect.top(), rect.center().x(), rect.bottom());
  gradient.setColorAt(0, first);
  gradient.setColorAt(1, second);
  painter.fillRect(rect, gradient);
}

void DrawGradientPath(QPainter& painter, const QColor& first, const QColor& second, const QPainterPath& path,
                      const QPointF& start, const QPointF& end) {
  QLinearGradient gradient(start, end);
  gradient.setColorAt(0, first);
  gradient.setColorAt(0.9999, second);
  gradient.setColorAt(1, Qt::transparent);  // goes on past the end
  painter.fillPath(path, gradient);
}

void DrawLine1px(QPainter& painter, const QColor& color, double x0, double y0, double x1, double y1) {
  painter.save();
  painter.setPen(QPen(color, 1, Qt::SolidLine, Qt::SquareCap));
  painter.drawLine(QPointF(x0 + 0.5, y0 + 0.5), QPointF(x1 + 0.5, y1 + 0.5));
  painter.restore();
}

void FillRoundRect(QPainter& painter, const QColor& color, double radius, const QRectF& rect) {
  if (rect.isEmpty() || color.alpha() == 0) return;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.fillPath(roundedPath(rect, radius, Corners::all), color);
  painter.restore();
}

void DrawRoundRect(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, const QRectF& rect) {
  drawRounded(painter, fill, stroke, radius, rect, Corners::all);
}

void DrawRoundRectInset(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, double insetX,
                        double insetY, const QRectF& rect) {
  drawRounded(painter, fill, stroke, radius, inset(rect, insetX, insetY), Corners::all);
}

void DrawLeftRoundRect(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, double insetX,
                       double insetY, const QRectF& rect) {
  drawRounded(painter, fill, stroke, radius, inset(rect, insetX, insetY), Corners::left);
}

void DrawRightRoundRect(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, double insetX,
                        double insetY, const QRectF& rect) {
  drawRounded(painter, fill, stroke, radius, inset(rect, insetX, insetY), Corners::right);
}
