/*
 * Writes the line or lines of figures above a trend chart. drawZsCaption is the way in: it returns
 * nothing without a caption area or a quote, so the functions behind it may dereference the quote
 * freely. A past day comes before the form, then the classic form gets its strips, and what
 * remains gets the shared quote caption. A cursor must be an index into the minutes, since it is
 * used unchecked. Prices are coloured against a previous close, taken from the quote or from the
 * day that the minute belongs to.
 */
#include "ui/charts/intraday/painting/captions.h"

#include "ui/charts/intraday/input/readouts.h"
#include "ui/charts/parts/chart_colour_sets.h"
#include "ui/charts/parts/quote_caption.h"
#include "ui/widgets/number_texts.h"

namespace {

ChartLabels landscapeCaption(const TrendPicture& picture, std::optional<int> cursor, bool hasArrow) {
  const TrendState& state = picture.state;
  const EVyrSinHqInfo& quote = *state.series.quote;
  // The base quote, if there is one, supplies the badges and the turnover rate; the prices still
  // come from the chart's own quote.
  const EVyrSinHqInfo& fullQuote = state.baseQuote ? *state.baseQuote : quote;
  // Before the first trade the day has no highest or lowest price, so 0 is passed for both.
  const bool brokerEdition = state.options.brokerEdition, hasTraded = quote.volume > 0;
  const auto figure = [&](const QString& name, float price) {
    return CaptionFigure{name, priceText(price, quote.dataPreMac), colourAgainst(price, quote.closeP, picture.colours)};
  };
  // Under the cursor both the price and its reference come from that minute. With several days on
  // the chart, the change is then measured from the close before that day, not from the latest
  // one.
  QuoteCaption caption{
      .name = state.mode.hidesTabs ? QString() : state.security.name,
      .code = state.mode.hidesTabs ? QString() : state.security.code,
      .price = cursor ? state.series.minutes[std::size_t(*cursor)].now : quote.nowP,
      .reference = cursor ? state.dayOfMinute(*cursor).previousClose : quote.closeP,
      .decimals = quote.xsflag,
      .hasArrow = hasArrow,
      .pairs = {{CaptionFigure{"昨收", priceText(quote.closeP, quote.dataPreMac)}, figure("今开", quote.openP)},
                {figure("最高", hasTraded ? quote.maxP : 0), figure("最低", hasTraded ? quote.minP : 0)}},
      .badges = captionBadges(state.security.kind, fullQuote)};
  // Below a hundred million the amount is given in ten thousands, however small: 250000000 reads
  // 2.50 with the larger unit, 5000 reads 0.50 with the smaller.
  const QString amount =
      quote.amount >= 1e8f ? priceText(quote.amount / 1e8, 2) + "亿" : priceText(quote.amount / 1e4, 2) + "万";
  if (!state.mode.hasShortCaption)
    caption.pairs.push_back(
        {CaptionFigure{"成交额", amount}, brokerEdition ? CaptionFigure{"成交量", volumeText(double(quote.volume))}
                                                        : CaptionFigure{"换手率", percentText(fullQuote.hsl)}});
  const double width = picture.geometry.caption.width();
  double right = width - (state.mode.hidesTabs ? 10 : 46);
  // The broker's edition also ends the caption 12 points before the right edge of the panes, if
  // that comes sooner.
  if (brokerEdition && !state.mode.hidesTabs) right = std::min(right, picture.geometry.right - 12);
  const ColourInfo& theme = chartTheme(state.mode.form == TrendForm::landscape);
  return quoteCaptionLabels(caption, {picture.colours, theme, brokerEdition, brokerEdition, right});
}

ChartLabels drawHisCaption(const TrendPicture& picture) {
  const TrendState& state = picture.state;
  const EVyrSinHqInfo& quote = *state.series.quote;
  // The date is one decimal number with four digits for the year and two each for month and day,
  // so division and remainder take it apart.
  const int date = state.dayOfMinute(0).date, year = date / 10000, month = date / 100 % 100, day = date % 100;
  if (state.mode.namesPastDay)
    return {{.text = state.security.name + "  " + state.security.code +
                     QString::asprintf("(%04i年%02i月%02i日)", year, month, day),
             .frame = picture.geometry.caption,
             .colour = picture.colours.HQ_GRAPHCOLOR,
             .alignment = Qt::AlignHCenter}};

  // A quote without a price falls back to the last minute, and a day without minutes to the
  // previous close, which then shows as no change.
  const float close = quote.closeP, lastMinute = state.series.minutes.empty() ? close : state.series.minutes.back().now;
  const float price = quote.nowP >= 0.0001f ? quote.nowP : lastMinute;
  ChartLabels labels;
  LabelRow row(labels, picture.geometry.caption.adjusted(picture.geometry.left, 0, 0, 0), 12);
  row.add(QString::asprintf("%04i-%02i-%02i", year, month, day), picture.colours.HQ_GRAPHCOLOR, 15);
  // Without a usable close the difference is given as 0, or the whole price would appear as a
  // gain.
  row.add("最新: " + priceText(price, quote.xsflag) + "     " +
              priceText(close > kLeastTrendPrice ? price - close : 0, 2) + "    " +
              percentText(percentChange(price, close)),
          colourAgainst(price, close, picture.colours));
  return labels;
}

ChartLabels AutoProcessTitle(const TrendPicture& picture, std::optional<int> cursor) {
  const TrendState& state = picture.state;
  const TrendGeometry& geometry = picture.geometry;
  if (state.series.minutes.empty()) return {};
  // Without a cursor the last minute is described. The check above keeps this index from becoming
  // -1.
  const int index = cursor.value_or(int(state.series.minutes.size()) - 1), decimals = state.series.quote->dataPreMac;
  const Minute_Unit& minute = state.series.minutes[std::size_t(index)];
  const float close = state.dayOfMinute(index).previousClose;
  const QColor& plain = picture.colours.HQ_GRAPHCOLOR;
  const auto add = [&](LabelRow& row, const QString& name, const QString& value, const QColor& colour) {
    row.add(name, plain);
    row.add(value, colour, 10);
  };

  ChartLabels labels;
  QRectF strip = geometry.withAuction(geometry.caption);
  LabelRow first(labels, strip, 12);
  const QColor tone = colourAgainst(minute.now, close, picture.colours);
  add(first, "时间 ", minuteOfDayText(minute.minute), plain);
  add(first, "价格 ", priceText(minute.now, decimals), tone);
  if (close > kLeastTrendPrice)
    add(first, "涨幅 ", percentText(percentChange(minute.now, close), decimals > 3 ? 3 : 2), tone);
  // The second strip belongs to the lower pane and goes with it.
  if (geometry.volumePane().isEmpty()) return labels;

  // The same strip is reused directly under the prices, where it keeps its width and height.
  strip.moveTop(geometry.pricePane().bottom());
  LabelRow second(labels, strip, 12);
  // Futures count in volume even when they are an index. Open interest is added just for those
  // that are not an index.
  const bool isFuture = state.security.marketKind() == TrendMarket::futures, isMoney = state.isIndex() && !isFuture;
  add(second, isMoney ? QString("成交额 ") : QString("成交量 "),
      cursor ? cursorVolumeText(state, index) : volumeText(state.tradedIn(minute)), picture.colours.HQ_VOLCOLOR);
  if (isFuture && !state.isIndex()) add(second, "持仓量 ", volumeText(minute.volinstock), picture.colours.HQ_VOLCOLOR);
  return labels;
}

}  // namespace

ChartLabels drawZsCaption(const TrendPicture& picture, std::optional<int> cursor, bool hasArrow) {
  if (picture.geometry.caption.isEmpty() || !picture.state.series.quote) return {};
  if (picture.state.mode.showsPastDay()) return drawHisCaption(picture);
  return picture.state.mode.form == TrendForm::classic ? AutoProcessTitle(picture, cursor)
                                                       : landscapeCaption(picture, cursor, hasArrow);
}
