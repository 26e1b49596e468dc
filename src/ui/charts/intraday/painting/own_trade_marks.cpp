/*
 * Turns the user's holding into pixel positions on one day's trend: a cost line, and an icon for
 * each minute that has trades. Trades are matched to a minute, summed by minute, and only then
 * placed, because the placer needs the points of both lines first. The result holds plain geometry
 * and icons; nothing is painted here.
 */
#include "ui/charts/intraday/painting/own_trade_marks.h"

#include <algorithm>
#include <map>

#include "ui/charts/indicators/label_placement.h"

namespace {

// The auctions of 09:25, 11:30 and 15:00 have no minute of their own, and count for the nearest one.
std::optional<int> minuteOfTrade(const std::vector<Minute_Unit>& minutes, const OwnTrade& trade) {
  constexpr int farthest = 5;
  // With a first minute numbered 571, a trade at 565 is 571 - 1 - 565 = 5 away and still counts;
  // one at 564 is dropped.
  const auto distance = [&](const Minute_Unit& minute) { return std::abs(minute.minute - 1 - trade.minute); };
  const auto nearest = std::ranges::min_element(minutes, {}, distance);
  // Without minutes the search returns the end, so that test must come before the dereference.
  if (nearest == minutes.end() || distance(*nearest) > farthest) return std::nullopt;
  return int(nearest - minutes.begin());
}

std::vector<QPointF> pointsOfBothLines(const TrendPicture& picture) {
  std::vector<QPointF> points;
  const std::vector<Minute_Unit>& minutes = picture.state.series.minutes;
  for (int index = 0; index < std::ssize(minutes); ++index)
    for (const float price : {minutes[std::size_t(index)].now, minutes[std::size_t(index)].average})
      if (price >= kLeastTrendPrice)
        points.emplace_back(picture.geometry.xOfMinute(index), picture.scales.yOfPrice(price));
  return points;
}

}  // namespace

ChartMarks trendTradeMarks(const TrendPicture& picture, const OwnHolding& holding) {
  const QRectF& pane = picture.geometry.pricePane();
  const TrendRanges& ranges = picture.scales.ranges();
  ChartMarks marks;
  // A cost of zero stands for no cost line, which is how the chart switches the line off.
  if (holding.cost > 0 && holding.cost >= ranges.lowestPrice && holding.cost <= ranges.highestPrice) {
    const double y = picture.scales.yOfPrice(float(holding.cost));
    marks.costLine = QLineF(pane.left() + 1, y, pane.right(), y);
  }

  const std::vector<Minute_Unit>& minutes = picture.state.series.minutes;
  std::map<int, TradeSums> byMinute;
  for (const OwnTrade& trade : holding.trades)
    if (const auto index = minuteOfTrade(minutes, trade); index && trade.date == picture.state.dayOfMinute(0).date)
      byMinute[*index].add(trade);
  if (byMinute.empty()) return marks;

  LabelPlacer placer(pane, pointsOfBothLines(picture));
  for (const auto& [index, sums] : byMinute) {
    // The first minute has no predecessor and is compared with itself.
    const float price = minutes[std::size_t(index)].now, before = minutes[std::size_t(std::max(index - 1, 0))].now;
    ChartMark& mark = marks.icons.emplace_back(sums.mark(picture.theme));
    mark.dot = QPointF(picture.geometry.xOfMinute(index), picture.scales.yOfPrice(price));
    // The frame brings its size from the icon; the placer then supplies the position.
    mark.frame = placer.place(*mark.dot, mark.frame.size(), sums.belongsBelow(price, before));
  }
  return marks;
}
