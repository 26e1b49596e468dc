/*
 * Marks notable moves of the day on the price line, each with a dot and a named box. moveMarksOf
 * matches the moves to minutes by time and finds room for the boxes, and drawDpyd paints the
 * result. The work is split so that places are settled for the whole set before painting starts.
 */
#include "ui/charts/intraday/painting/move_marks.h"

#include <QPainter>
#include <algorithm>

#include "platform/canvas.h"
#include "ui/charts/indicators/label_placement.h"

std::vector<MoveMark> moveMarksOf(const TrendPicture& picture) {
  const TrendState& state = picture.state;
  if (state.series.moves.empty() || !state.mode.runsFormulas()) return {};
  // The two lists grow together, so a position found in the times is also the position of the
  // point. Minutes without a price are left out of both.
  std::vector<QPointF> line;
  std::vector<int> times;
  for (int index = 0; const Minute_Unit& minute : state.series.minutes) {
    const double x = picture.geometry.xOfMinute(index++);
    if (minute.now < kLeastTrendPrice) continue;
    line.emplace_back(x, picture.scales.yOfPrice(minute.now));
    // Signal times are written as hours times 100 plus minutes, and name the minute before the
    // stored count: 631 becomes 630, then 1030.
    const int begin = minute.minute - 1;
    times.push_back(begin / 60 * 100 + begin % 60);
  }

  const int wanted = int(picture.metrics.HQDPZSTSZ_TitleFont), font = wanted > 0 ? wanted : 11;
  LabelPlacer placer(picture.geometry.pricePane(), line);
  std::vector<MoveMark> marks;
  for (const Signal_Unit& move : state.series.moves) {
    const auto time = std::ranges::find(times, move.SignalTime);
    // A move whose time has no priced minute gets no mark.
    if (time == times.end()) continue;
    const QPointF dot = line[std::size_t(time - times.begin())];
    const QSizeF size(labelWidth(move.name, font) + 4, font + 4);
    marks.push_back({dot,
                     {.text = move.name,
                      .frame = placer.placeBeside(dot, size, marks.size() % 2 == 1),
                      .colour = picture.theme.HQDPYDJL_CtrlTxtColor,
                      .fontSize = font,
                      .alignment = Qt::AlignHCenter,
                      .background = move.isFalling() ? picture.theme.HQDPYDJL_Down : picture.theme.HQDPYDJL_Up,
                      .isBold = int(picture.metrics.HQDPZSTSZ_TitleFontBold) != 0}});
  }
  return marks;
}

void drawDpyd(Canvas& canvas, std::span<const MoveMark> marks) {
  ChartLabels boxes;
  for (const auto& [dot, box] : marks) {
    QPainter& painter = canvas.painter();
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(box.background);
    painter.setBrush(box.background);
    painter.drawEllipse(dot, 3.5, 3.5);
    painter.restore();
    // A mark without a place for its box keeps its dot.
    if (box.frame.isNull()) continue;
    canvas.setStroke(box.background);
    // The stem ends at the edge of the box that faces the dot: the bottom edge for a box above it,
    // else the top.
    canvas.line(dot, {dot.x(), box.frame.top() < dot.y() ? box.frame.bottom() : box.frame.top()});
    boxes.push_back(box);
  }
  // Painted after the loop, so that no later dot or stem crosses a box.
  if (!boxes.empty()) paintLabels(canvas, boxes);
}
