// The texts of a chart as plain records: scales, legends, marks and small buttons. A chart makes them in `prepare`,
// paints them in `draw` and asks them when it is clicked. As widgets they would be the slowest thing on screen.
//
//   labels.push_back({.text = "12.30", .frame = {x, y, 41, 20}, .colour = grey, .fontSize = 11});
//   paintLabels(canvas, labels);
//   if (const ChartLabel* label = labelAt(labels, point)) label->action();
//
// Texts are plain and of one line. Main thread only; for views that count from the top.
#pragma once

#include <QColor>
#include <QPixmap>
#include <QRectF>
#include <QString>
#include <span>
#include <vector>

#include "platform/base/callback.h"

class Canvas;

struct ChartLabel {
  QString text{};
  QRectF frame{};  // the text stands at half its height, and isn't cut off
  QColor colour{};
  int fontSize = 12;
  Qt::AlignmentFlag alignment = Qt::AlignLeft;  // or AlignRight, AlignHCenter
  QColor background{}, border{};                // none when invalid
  QPixmap leftImage{}, rightImage{};            // at the ends of the frame; the text stands between them
  Callback<> action{};                          // of a click
  QRectF clickArea{};                           // when it isn't the frame
  bool isBold = false;
};

using ChartLabels = std::vector<ChartLabel>;

// Later labels lie above earlier ones.
void paintLabels(Canvas& canvas, std::span<const ChartLabel> labels);
// The uppermost label with an action at this point, or nullptr.
const ChartLabel* labelAt(std::span<const ChartLabel> labels, const QPointF& point);

// Texts are laid out once and remembered, so these are cheap.
double labelWidth(const QString& text, int fontSize = 12);
double labelHeight(int fontSize = 12);
// The largest size, from `largest` down, in which the text is no wider than `width`; `smallest` when none is.
int fittedFontSize(const QString& text, double width, int largest, int smallest);
