// Painting in two steps, kept pictures, and what a canvas puts on which pixel.
#include "platform/view.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QPaintEvent>
#include <QPainter>
#include <limits>

#include "support/screens.h"

namespace {

struct Chart : View {
  using View::View;
  void prepare() override {
    ++prepared;
    if (label) label->setText(QString::number(prepared));
    redraw();  // would never end if it counted
  }
  void draw(Canvas& canvas) override {
    ++drawn;
    canvas.line(0, 5, bounds().width(), 5);
  }
  QLabel* label = nullptr;
  int prepared = 0;
  int drawn = 0;
};

}  // namespace

TEST(View, PaintsOnceForManyRedrawsAndThenRests) {
  Chart chart({0, 0, 100, 100});
  chart.label = new QLabel(&chart);
  EXPECT_EQ(chart.prepared, 0);
  showAndSettle(chart);
  const int before = chart.prepared;
  for (int i = 0; i < 10; ++i) chart.redraw();
  settle();
  EXPECT_EQ(chart.prepared, before + 1);
  const int drawn = chart.drawn;
  settle();
  EXPECT_EQ(chart.prepared, before + 1);
  EXPECT_EQ(chart.drawn, drawn);
  chart.hide();
  chart.redraw();
  settle();
  EXPECT_EQ(chart.prepared, before + 1);
  chart.show();
  settle();
  EXPECT_EQ(chart.prepared, before + 2);
}

TEST(View, NeverDrawsUnpreparedAlsoForAPictureBeforeItsTurn) {
  Chart chart({0, 0, 100, 100});
  chart.grab();
  EXPECT_EQ(chart.prepared, 1);
  EXPECT_EQ(chart.drawn, 1);
}

TEST(View, IsPaintedWholeAlsoWhenAPartWasPaintedBeforeItsTurn) {
  struct : Chart {
    void paintEvent(QPaintEvent* event) override {
      painted += event->region();
      Chart::paintEvent(event);
    }
    QRegion painted;
  } chart;
  chart.resize(100, 100);
  showAndSettle(chart);
  chart.painted = {};
  chart.redraw();
  chart.repaint(0, 0, 10, 10);
  settle();
  EXPECT_EQ(chart.painted, QRegion(chart.rect()));
}

TEST(View, CrossHairLeavesTheChartAlone) {
  View page({0, 0, 300, 200});
  auto* chart = new Chart(QRectF(0, 0, 300, 200));
  chart->keepPicture(true);
  page.addSubview(chart);
  struct Line : View {
    void draw(Canvas& canvas) override { canvas.fillRect(bounds()); }
  };
  auto *above = new Line, *within = new Line;
  page.addSubview(above);
  chart->addSubview(within);
  for (Line* line : {above, within}) line->setAttribute(Qt::WA_TransparentForMouseEvents);
  showAndSettle(page);
  ASSERT_GT(chart->drawn, 0);
  const int prepared = chart->prepared, drawn = chart->drawn;
  for (int i = 0; i < 200; ++i) {
    above->setFrame({double(i), 0, 1, 200});
    within->setFrame({0, double(i), 300, 1});
    page.grab();
  }
  settle();
  EXPECT_EQ(chart->prepared, prepared);
  EXPECT_EQ(chart->drawn, drawn);
  chart->redraw();
  settle();
  EXPECT_EQ(chart->drawn, drawn + 1);
}

namespace {

QImage painted(Origin origin, double scale, const std::function<void(Canvas&)>& paint) {
  QImage image(QSize(40, 40) * scale, QImage::Format_RGB32);
  image.setDevicePixelRatio(scale);
  image.fill(Qt::white);
  QPainter painter(&image);
  Canvas canvas(painter, QSizeF(40, 40), origin);
  paint(canvas);
  return image;
}

QRect inked(const QImage& image) {
  QRect result;
  for (int y = 0; y < image.height(); ++y)
    for (int x = 0; x < image.width(); ++x)
      if (image.pixelColor(x, y) != Qt::white) result |= QRect(x, y, 1, 1);
  return result;
}

}  // namespace

TEST(Canvas, PutsLinesOnWholePixelsFromBothCorners) {
  const double huge = 1e30, none = std::numeric_limits<double>::quiet_NaN();
  struct Case {
    Origin origin;
    double scale;
    std::array<double, 4> line;
    QRect ink;
  };
  const Case cases[] = {
      {Origin::topLeft, 1, {0, 5, 40, 5}, {0, 5, 40, 1}},       {Origin::bottomLeft, 1, {0, 0, 40, 0}, {0, 39, 40, 1}},
      {Origin::topLeft, 2, {0, 5, 40, 5}, {0, 10, 80, 2}},      {Origin::bottomLeft, 2, {3, 0, 3, 10}, {6, 60, 2, 20}},
      {Origin::topLeft, 1, {2.6, 0, 2.6, 8}, {3, 0, 1, 8}},     {Origin::topLeft, 1, {none, 5, 40, 5}, {}},
      {Origin::topLeft, 1, {-huge, 5, huge, 5}, {0, 5, 40, 1}},
  };
  for (const Case& c : cases) {
    const auto& [x1, y1, x2, y2] = c.line;
    EXPECT_EQ(inked(painted(c.origin, c.scale, [&](Canvas& canvas) { canvas.line(x1, y1, x2, y2); })), c.ink)
        << x1 << " " << y1 << " scale " << c.scale;
  }
  const QRect dashes = inked(painted(Origin::topLeft, 1, [](Canvas& canvas) {
    canvas.setStroke(Qt::black, 1, {2, 3});
    canvas.line(1, 1, 10, 1);
  }));
  EXPECT_EQ(dashes, QRect(1, 1, 7, 1));
}

TEST(Canvas, KeepsTextsUpright) {
  const auto letter = [](Canvas& canvas) { canvas.text("L", QRectF(10, 10, 20, 20), systemFont(16)); };
  const QImage top = painted(Origin::topLeft, 1, letter), bottom = painted(Origin::bottomLeft, 1, letter);
  EXPECT_EQ(top, bottom);
  EXPECT_FALSE(inked(top).isEmpty());
}

TEST(TextSize, BreaksLinesAtTheWidth) {
  EXPECT_EQ(textSize(""), QSizeF(0, 0));
  const QSizeF line = textSize("测试股份"), lines = textSize(QString("测试股份").repeated(20));
  EXPECT_LE(lines.width(), 310);
  EXPECT_GT(lines.height(), 2 * line.height());
  EXPECT_GT(textSize("测试股份", systemFont(24)).width(), 1.5 * line.width());
}
