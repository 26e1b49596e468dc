/*
 * Draws lines, bars and column spans into small images and checks most of them by counting dark
 * pixels. seriesPicture makes a white image of the wanted density and lets the test paint on it in
 * points, while inkIn counts in device pixels, so expected places are multiplied by the scale.
 */
#include <gtest/gtest.h>

#include <QImage>
#include <QPainter>
#include <QPainterPath>
#include <functional>

#include "platform/canvas.h"
#include "platform/column_spans.h"

namespace {

// 40 by 20 points of white, with what `paint` adds.
QImage seriesPicture(double scale, const std::function<void(Canvas&)>& paint) {
  QImage image(QSize(40, 20) * scale, QImage::Format_RGB32);
  image.setDevicePixelRatio(scale);
  image.fill(Qt::white);
  QPainter painter(&image);
  Canvas canvas(painter, {40, 20}, Origin::topLeft);
  paint(canvas);
  return image;
}

int inkIn(const QImage& image, const QRect& pixels) {
  int ink = 0;
  // Green is low in black, red and blue alike, and a pixel half covered with black, at about 127,
  // still counts as ink.
  for (int y = pixels.top(); y <= pixels.bottom(); ++y)
    for (int x = pixels.left(); x <= pixels.right(); ++x) ink += qGreen(image.pixel(x, y)) < 160;
  return ink;
}

}  // namespace

TEST(CanvasSeries, MissingPointsLeaveAGapAtEveryDensity) {
  for (const double step : {4.0, 0.1}) {
    for (const int scale : {1, 2}) {
      std::vector<QPointF> points;
      for (double x = 0; x < 40; x += step) points.emplace_back(x, x > 15 && x < 25 ? NAN : 2 + x / 3);
      const QImage image = seriesPicture(scale, [&](Canvas& canvas) {
        canvas.setStroke(Qt::black);
        canvas.polyline(points);
      });
      for (int x = 0; x < 11 * scale; ++x) EXPECT_GT(inkIn(image, {x, 0, 1, 20 * scale}), 0) << step << " " << x;
      EXPECT_EQ(inkIn(image, {17 * scale, 0, 6 * scale, 20 * scale}), 0) << step;
      EXPECT_GT(inkIn(image, {30 * scale, 0, 1, 20 * scale}), 0) << step;
    }
  }
}

TEST(CanvasSeries, DashesGoOnOverShortSegments) {
  std::vector<QPointF> points;
  for (int x = 0; x <= 40; x += 2) points.emplace_back(x, 10);
  const QImage image = seriesPicture(2, [&](Canvas& canvas) {
    canvas.setStroke(Qt::black, 1, {5, 5});
    canvas.polyline(points);
  });
  // Points 10 to 15 carry a dash, 10 pixels wide and 2 high; points 15 to 20 are a gap. A pattern
  // begun anew at each 2-point segment would leave no gap.
  EXPECT_EQ(inkIn(image, {20, 0, 10, 40}), 20);
  EXPECT_EQ(inkIn(image, {30, 0, 10, 40}), 0);
}

TEST(CanvasSeries, BarsAreEquallyWideAndHaveTheirStickInTheMiddle) {
  for (const int scale : {1, 2}) {
    for (const double x : {10.0, 10.3, 10.5, 10.9}) {
      QRectF bar, stick;
      const QImage image = seriesPicture(scale, [&](Canvas& canvas) {
        bar = canvas.upright(x, 10, 5, 3), stick = canvas.upright(x, 0, 20);
        canvas.fillRects(std::array{bar, QRectF(30, 3, 0, 0), QRectF(NAN, 0, 5, 5), QRectF(1e30, 0, 1, 1)}, Qt::black);
      });
      EXPECT_EQ(bar.center().x(), stick.center().x());
      // A bar reaches 3 points to both sides of its 1-point stick, hence 7 by 5; of the three odd
      // rectangles only the one without size adds a pixel.
      EXPECT_EQ(inkIn(image, image.rect()), 7 * 5 * scale * scale + 1) << x;
    }
  }
}

TEST(CanvasSeries, LinesOfOneColumnBecomeOneSpanInTheColourOfTheLongest) {
  const QImage image = seriesPicture(1, [](Canvas& canvas) {
    ColumnSpans spans(canvas);
    spans.add(3.1, 2, 4, Qt::blue);
    spans.add(3.5, 15, 8, Qt::red);
    spans.add(3.9, 0, NAN, Qt::blue);
    spans.add(4.0, 5, 5, Qt::blue);
  });
  // Rows 2 to 4 and 15 to 8 join to 13 pixels from 2 to 15, red because 7 is longer than 2; the
  // line without length still makes one pixel.
  EXPECT_EQ(inkIn(image, image.rect()), 13 + 1);
  EXPECT_EQ(image.pixelColor(3, 2), QColor(Qt::red));
  EXPECT_EQ(image.pixelColor(4, 5), QColor(Qt::blue));
}

TEST(CanvasSeries, OutlinesSkipWhatIsNoNumber) {
  QPainterPath path;
  EXPECT_FALSE(safeMoveToPoint(path, NAN, 10));
  safeAddLineToPoint(path, 5, 5);
  EXPECT_EQ(path.elementCount(), 0);
  EXPECT_TRUE(safeMoveToPoint(path, -1, 0));
  safeAddLineToPoint(path, 10, NAN);
  safeAddLineToPoint(path, 20, 5);
  EXPECT_EQ(path.elementCount(), 2);
}
