/*
 * Paints the price pane in three separate passes: the area under the price line, the auction's
 * prices, and the lines of the minutes. Each pass turns prices into pixel points through the
 * geometry and scales of the picture, leaving out values below the least price. The points then go
 * through one stroking helper, except for the area, which is filled as a polygon. The passes share
 * no state, so their stacking depends on the order in which the chart calls them.
 */
#include "ui/charts/intraday/painting/price_painter.h"

#include <QLinearGradient>
#include <QPainter>
#include <algorithm>
#include <cmath>
#include <vector>

#include "platform/canvas.h"
#include "securities/market_numbers.h"
#include "ui/charts/indicators/bar_shapes.h"
#include "ui/theme/chart_colours.h"

namespace {

using LinePoints = std::vector<QPointF>;

// A flat stretch is drawn as one segment: the overlapping ends of many would show as dots.
void extendLine(LinePoints& line, const QPointF& point) {
  // Of three points at the same height the middle one goes: the last two are equal to the new one,
  // so the former end is replaced and the stretch keeps its start and its new end.
  if (line.size() >= 2 && line.back().y() == point.y() && line[line.size() - 2].y() == point.y()) line.pop_back();
  line.push_back(point);
}

// The line is drawn across minutes without a value, and across the first minute of each later day.
LinePoints pointsOfLine(const TrendPicture& picture, float Minute_Unit::*value) {
  const TrendSeries& series = picture.state.series;
  const bool severalDays = picture.state.mode.showsSeveralDays();
  LinePoints points;
  // One more than the minutes, for the opening price or the second point of a lone minute.
  points.reserve(series.minutes.size() + 1);
  for (int index = 0; index < int(series.minutes.size()); ++index) {
    const float price = series.minutes[std::size_t(index)].*value;
    // With 241 minutes a day, index 241 and 482 are skipped while index 0 stays. A skipped minute
    // leaves no break, since its neighbours are joined directly.
    if (price < kLeastTrendPrice || (severalDays && index > 0 && index % series.minutesADay == 0)) continue;
    extendLine(points, {picture.geometry.xOfMinute(index), picture.scales.yOfPrice(price)});
  }
  if (points.size() == 1) points.push_back(points[0] + QPointF(1, 0));  // a lone minute is still to be seen
  return points;
}

// Needs at least one minute and a quote. The opening price goes in front at offset 0, but only for
// a single day whose first minute has both volume and a price; otherwise the line starts at its
// first valid minute.
LinePoints pricesFromOpen(const TrendPicture& picture) {
  const TrendState& state = picture.state;
  LinePoints points = pointsOfLine(picture, &Minute_Unit::now);
  const Minute_Unit& first = state.series.minutes.front();
  const float open = state.series.quote->openP;
  if (!state.mode.showsSeveralDays() && open > kLeastTrendPrice && first.nowvol != 0 && first.now > kLeastTrendPrice)
    points.insert(points.begin(), {picture.geometry.xOfOffset(0), picture.scales.yOfPrice(open)});
  return points;
}

// The overlay must be present, so the caller checks for it first. Its prices are converted to the
// scale of the charted security before they are placed; the test for a missing value is made on
// the raw price.
LinePoints pointsOfOverlay(const TrendPicture& picture) {
  const TrendOverlay& index = *picture.state.series.overlay;
  LinePoints points;
  const auto add = [&](double x, float value) {
    if (value >= kLeastTrendPrice) extendLine(points, {x, picture.scales.yOfPrice(picture.state.overlaidPrice(value))});
  };
  add(picture.geometry.xOfOffset(0), index.quote.openP);
  // The place advances for skipped minutes too, so a gap in the overlay doesn't shift what follows
  // to the left.
  for (int place = 0; const Minute_Unit& minute : index.minutes) add(picture.geometry.xOfMinute(place++), minute.now);
  return points;
}

// Where the minutes are dense, a wide line would hide its own turns.
double lineWidthOf(const TrendPicture& picture, double ofOneDay, double ofSeveralDays) {
  // The broker edition's 0.5 takes precedence over both widths. The cap only narrows: at a step
  // below 2, a width of 1.5 becomes 1 and 0.5 stays.
  const TrendState& state = picture.state;
  const double width = state.options.brokerEdition ? 0.5 : state.mode.showsSeveralDays() ? ofSeveralDays : ofOneDay;
  return picture.geometry.minuteStep < 2 ? std::min(width, 1.0) : width;
}

double priceLineWidth(const TrendPicture& picture) {
  return lineWidthOf(picture, picture.metrics.GGK_fst_xjx, picture.metrics.GGK_drfst_xjx);
}

// Horizontal segments are snapped to whole pixel rows; between two rows they would be blurred.
void strokeLine(Canvas& canvas, const LinePoints& points, const QColor& colour, double width) {
  // Heights are compared in the untouched points and changed in the copy; a height already snapped
  // would no longer equal its neighbour's. The upper edge of the stroke is what gets snapped: if y
  // - width / 2 snaps to 10 and the width is 1, the line runs at 10.5 and fills one row.
  LinePoints crisp = points;
  for (std::size_t i = 1; i < points.size(); ++i)
    if (points[i].y() == points[i - 1].y())
      crisp[i].ry() = crisp[i - 1].ry() = canvas.snapped(points[i].y() - width / 2) + width / 2;
  canvas.setStroke(colour, width);
  canvas.polyline(crisp);
}

// Gives the opaque colour that a translucent one would show over the background. With an alpha of
// 0.25, a channel of 1.0 below and 0.2 above becomes 0.8.
QColor blendedOnto(const QColor& background, const QColor& colour) {
  const auto mix = [share = colour.alphaF()](float below, float above) { return std::lerp(below, above, share); };
  return QColor::fromRgbF(mix(background.redF(), colour.redF()), mix(background.greenF(), colour.greenF()),
                          mix(background.blueF(), colour.blueF()));
}

bool hasLeadBars(const TrendState& state) {
  static constexpr const char* codes[] = {"000016", "000010", "000905", "000017", "999999", "999998", "999997",
                                          "000001", "000002", "000003", "000300", "000903", "399106", "399905",
                                          "399107", "399108", "399001", "399002", "399003", "399101", "399006",
                                          "399004", "399100", "399300", "399903", "399102", "000688"};
  const QString& code = state.security.code;
  // The code alone isn't enough, as the same digits may belong to a share or to another market;
  // hence the tests of kind and market before the list.
  if (!state.isIndex() || !securities::isMainland(state.security.market) || state.mode.showsSeveralDays()) return false;
  return code.startsWith(u"880") || code.startsWith(u"881") ||
         std::ranges::any_of(codes, [&](const char* listed) { return code == QLatin1StringView(listed); });
}

// The lead bars rise and fall from the middle line; the longest takes a third of its half of the pane.
void paintLeadBars(Canvas& canvas, const TrendPicture& picture) {
  const std::vector<Minute_Unit>& minutes = picture.state.series.minutes;
  // A minute without a price has no lead either, so a stale value in it can't stretch the scale of
  // the others.
  const auto leadOf = [](const Minute_Unit& minute) { return minute.now >= kLeastTrendPrice ? minute.lead : 0.0f; };
  double largest = 0;
  for (const Minute_Unit& minute : minutes) largest = std::max<double>(largest, std::abs(leadOf(minute)));
  const QRectF& pane = picture.geometry.pricePane();
  const double middle = pane.center().y();
  // Bars that touch form an area, which must not be brighter than the lines.
  const double opacity = picture.geometry.minuteStep < 2 ? 0.8 : 1;
  const QColor rise = EVyrGetData::GetNSColor3(picture.colours.HQ_KPCOLOR, opacity);
  const QColor fall = EVyrGetData::GetNSColor3(picture.colours.HQ_KNCOLOR2, opacity);
  const BarAxis axis = picture.geometry.axisOfMinutes(int(minutes.size()));
  BarShapes rising(canvas, axis, CandleStyle::solid, {}), falling(canvas, axis, CandleStyle::solid, {});
  for (int index = 0; index < int(minutes.size()); ++index) {
    const double lead = leadOf(minutes[std::size_t(index)]);
    // This also protects the division below: a bar that gets past it has a lead of at least
    // 0.0001, and the largest can't be smaller. In a pane 300 high with a largest lead of 6, a
    // lead of 3 gives a bar of 3 / 6 * 300 / 6 = 25, and the longest is 50.
    if (std::abs(lead) < 0.0001) continue;
    (lead > 0 ? rising : falling)
        .stick(picture.geometry.xOfMinute(index), middle, middle - lead / largest * pane.height() / 6,
               lead > 0 ? rise : fall);
  }
}

// Currencies and most foreign indexes have no turnover to average over.
bool hasAverageLine(const TrendSecurity& security) {
  constexpr int currencies = 4, indexes = 5, hongKongIndexMarket = 27;
  const int marketClass = securities::marketClass(security.market);
  // Of the indexes only those of market 27 keep the line; the two codes below lose it whatever
  // their market.
  if (marketClass == currencies || (marketClass == indexes && security.market != hongKongIndexMarket)) return false;
  return security.code != u"IF300" && security.code != u"399005";
}

}  // namespace

void paintPriceArea(Canvas& canvas, const TrendPicture& picture) {
  if (picture.state.mode.form == TrendForm::classic || picture.state.mode.isCompact) return;
  LinePoints outline = pointsOfLine(picture, &Minute_Unit::now);
  if (outline.empty()) return;
  // Heights grow downwards, so the smallest y is the highest price. The gradient starts there and
  // not at the top of the pane, which gives the peak the full first colour.
  const double top = std::ranges::min(outline, {}, &QPointF::y).y(), bottom = picture.geometry.pricePane().bottom();
  // Two corners on the bottom edge close the shape, the right one first; the other order would
  // make the outline cross itself.
  outline.insert(outline.end(), {{outline.back().x(), bottom}, {outline.front().x(), bottom}});

  // Qt fills a vertical gradient of opaque colours row by row, several times faster than a translucent one.
  const ChartColours& colours = picture.colours;
  QLinearGradient gradient(0, top, 0, bottom);
  gradient.setColorAt(0, blendedOnto(colours.HQ_BACKCOLOR, colours.HQ_ZSTZONECOLOR));
  gradient.setColorAt(1, blendedOnto(colours.HQ_BACKCOLOR, colours.HQ_ZSTZONECOLOR2));
  QPainter& painter = canvas.painter();
  // The changes to pen, brush and smoothing are undone by the restore, so that later painters find
  // the state they left.
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing, false);
  painter.setPen(Qt::NoPen);
  painter.setBrush(gradient);
  painter.drawPolygon(outline.data(), int(outline.size()));
  painter.restore();
}

void paintAuctionPrices(Canvas& canvas, const TrendPicture& picture) {
  if (picture.geometry.auctionWidth <= 0) return;
  LinePoints points;
  std::vector<QRectF> dots;
  for (const Jhjj_Unit& point : picture.state.series.auction) {
    if (point.fPrice < kLeastTrendPrice) continue;
    extendLine(points, {picture.geometry.xOfAuctionSecond(point.Second), picture.scales.yOfPrice(point.fPrice)});
    // The new point is the last of the line even when a flat stretch was shortened. So each valid
    // price has its dot, while the line may have fewer points.
    dots.emplace_back(points.back() - QPointF(1, 1), QSizeF(2, 2));
  }
  if (dots.empty()) return;
  strokeLine(canvas, points, picture.colours.HQ_NOWLINECOLOR, priceLineWidth(picture));
  // Dots that overlap would only make the line look ragged.
  constexpr double leastPitch = 4;
  // The average distance decides for all dots together: ten of them need at least 36 pixels from
  // first to last. A single dot passes, as 0 is not less than 0.
  if (dots.back().x() - dots.front().x() >= leastPitch * double(dots.size() - 1))
    canvas.fillRects(dots, picture.colours.HQ_NOWLINECOLOR);
}

void paintPriceLines(Canvas& canvas, const TrendPicture& picture) {
  const TrendState& state = picture.state;
  if (state.series.minutes.empty()) return;
  // The bars come first so that the lines stay visible on top of them. The view that shows moves
  // only drops both the bars and the average line.
  if (hasLeadBars(state) && !state.mode.showsMovesOnly) paintLeadBars(canvas, picture);
  strokeLine(canvas, pricesFromOpen(picture), picture.colours.HQ_NOWLINECOLOR, priceLineWidth(picture));
  if (state.IsRightLay())
    strokeLine(canvas, pointsOfOverlay(picture), picture.theme.PZDJSZ_ZstDjColor1, priceLineWidth(picture));
  if (!hasAverageLine(state.security) || state.mode.showsMovesOnly) return;
  strokeLine(canvas, pointsOfLine(picture, &Minute_Unit::average), picture.colours.HQ_JUNXIANCOLOR,
             lineWidthOf(picture, picture.metrics.GGK_fst_jjx, picture.metrics.GGK_drfst_jjx));
}
