/*
 * Paints volumes in the first lower pane, in two independent passes: one for the opening auction
 * and one for the minutes of the day. Both take positions from the picture's geometry and lengths
 * from its scales, and do nothing if the pane is empty. The minute pass adds a line of open
 * interest for a single day of futures or options.
 */
#include "ui/charts/intraday/painting/volume_painter.h"

#include <vector>

#include "platform/canvas.h"
#include "platform/column_spans.h"
#include "ui/charts/indicators/bar_shapes.h"

namespace {

// A quarter of the background: with more of it the bars could hardly be told from the auction's area.
QColor subduedOn(const QColor& background, const QColor& colour) {
  // With 0 below and 200 above the result is 150; the integer division rounds down.
  const auto mix = [](int below, int above) { return (below + 3 * above) / 4; };
  return {mix(background.red(), colour.red()), mix(background.green(), colour.green()),
          mix(background.blue(), colour.blue())};
}

// An unchanged price counts as a rise.
void paintVolumeBars(Canvas& canvas, const TrendPicture& picture, double base) {
  const std::vector<Minute_Unit>& minutes = picture.state.series.minutes;
  // The first bar is compared with the close before the first day shown, every later one with the
  // minute before it.
  float before = picture.state.dayOfMinute(0).previousClose;
  BarShapes bars(canvas, picture.geometry.axisOfMinutes(int(minutes.size())), CandleStyle::solid, {});
  for (int index = 0; index < int(minutes.size()); ++index) {
    const Minute_Unit& minute = minutes[std::size_t(index)];
    if (minute.nowvol != 0)
      bars.stick(picture.geometry.xOfMinute(index), base, picture.scales.yOfVolume(minute.nowvol),
                 minute.now >= before ? picture.colours.HQ_KPCOLOR : picture.colours.HQ_KNCOLOR2);
    // Done for minutes without volume too: they have no bar, but the next bar is still compared
    // with their price.
    before = minute.now;
  }
}

bool hasInterestLine(const TrendState& state) {
  return (state.security.marketKind() == TrendMarket::futures || state.security.kind == securities::Kind::QQGG) &&
         !state.isIndex() && !state.mode.showsSeveralDays();
}

void paintInterestLine(Canvas& canvas, const TrendPicture& picture) {
  const std::vector<Minute_Unit>& minutes = picture.state.series.minutes;
  std::vector<QPointF> points;
  // Minutes without a positive interest add no point, so the line joins the valid ones on either
  // side instead of falling to zero.
  for (int index = 0; index < int(minutes.size()); ++index)
    if (const int interest = minutes[std::size_t(index)].volinstock; interest > 0)
      points.emplace_back(picture.geometry.xOfMinute(index), picture.scales.yOfInterest(interest));
  canvas.setStroke(picture.colours.HQ_CCLCOLOR, 0.75);
  canvas.polyline(points);
}

}  // namespace

// Its bars stand so close that they would outshine the day; so their colours are subdued.
void paintAuctionVolumes(Canvas& canvas, const TrendPicture& picture) {
  const QRectF pane = picture.geometry.volumePane();
  if (picture.geometry.auctionWidth <= 0 || pane.isEmpty()) return;
  const ChartColours& colours = picture.colours;
  const double top = pane.top() + 0.5, bottom = pane.bottom();
  ColumnSpans matched(canvas), unmatched(canvas);
  for (const Jhjj_Unit& point : picture.state.series.auction) {
    // This skips the whole column: an unmatched quantity isn't shown where nothing was matched.
    if (point.dwVolume <= 0) continue;
    const double x = picture.geometry.xOfAuctionSecond(point.Second);
    // The sign of the quantity left over colours both bars of the column, the matched one as well;
    // zero takes the level colour.
    const QColor& colour = point.dwLeaveQty > 0   ? colours.HQ_KPCOLOR
                           : point.dwLeaveQty < 0 ? colours.HQ_KNCOLOR2
                                                  : colours.HQ_LEVELCOLOR;
    const QColor subdued = subduedOn(colours.HQ_BACKCOLOR, colour);
    matched.add(x, bottom, bottom - picture.scales.auctionBarLength(point.dwVolume), subdued);
    unmatched.add(x, top, top + picture.scales.auctionBarLength(point.dwLeaveQty), subdued);
  }
}

void paintMinuteVolumes(Canvas& canvas, const TrendPicture& picture) {
  const QRectF pane = picture.geometry.volumePane();
  // Without a lower pane there is nothing to scale the bars to, so neither they nor the interest
  // line are attempted.
  if (pane.isEmpty()) return;
  paintVolumeBars(canvas, picture, pane.bottom());
  if (hasInterestLine(picture.state)) paintInterestLine(canvas, picture);
}
