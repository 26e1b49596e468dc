// Shapes that several widgets paint: rounded rectangles, gradients of two colours, sharp thin lines.
//
// They paint with the painter's coordinates and leave it as it was. Borders lie inside their rectangle, so that they
// are sharp and never cut off by the widget's edge.
#pragma once

#include <QColor>
#include <QRectF>

class QPainter;
class QPainterPath;

// From the first colour at the top to the second at the bottom.
void DrawGradientRect(QPainter& painter, const QColor& first, const QColor& second, const QRectF& rect);
// Inside `path`, along the line between two points. Before the start everything has the first colour; past the end
// nothing is painted.
void DrawGradientPath(QPainter& painter, const QColor& first, const QColor& second, const QPainterPath& path,
                      const QPointF& start, const QPointF& end);

// A line 1 point wide along the row or column of points that begins at the given coordinates.
void DrawLine1px(QPainter& painter, const QColor& color, double x0, double y0, double x1, double y1);

void FillRoundRect(QPainter& painter, const QColor& color, double radius, const QRectF& rect);
void DrawRoundRect(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, const QRectF& rect);
// The rectangle gets smaller by the insets on either side.
void DrawRoundRectInset(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, double insetX,
                        double insetY, const QRectF& rect);
// Only the left, or only the right corners are round.
void DrawLeftRoundRect(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, double insetX,
                       double insetY, const QRectF& rect);
void DrawRightRoundRect(QPainter& painter, const QColor& fill, const QColor& stroke, double radius, double insetX,
                        double insetY, const QRectF& rect);
