/*
 * Builds the labels of the figures above the chart. klineTitleLabels picks one of two ways: a
 * caption with named figures, laid out by quoteCaptionLabels, or two plain rows that are filled
 * here. Both take their prices from titlePricesOf, which chooses between the bar at the cursor and
 * the quote, so texts and colours rest on the same reference price. The quote is checked once at
 * the entrance and then dereferenced freely, and both ways test for an empty series before they
 * read a bar.
 */
#include "ui/charts/kline/captions/title_row.h"

#include <algorithm>
#include <cmath>

#include "settings/user_settings.h"
#include "ui/charts/indicators/indicator_panes.h"
#include "ui/charts/indicators/pane_look.h"
#include "ui/charts/kline/chart_state.h"
#include "ui/charts/kline/layout/axis_texts.h"
#include "ui/charts/parts/quote_caption.h"
#include "ui/theme/chart_colour_keys.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr int kPlainRowFont = 11;

struct TitlePrices {
  float open = 0, high = 0, low = 0, last = 0, reference = 0;
};

// The reference is the close of the bar before; the first bar has none and is measured against its
// own close.
TitlePrices titlePricesOf(const KlineTitleSources& sources) {
  const KlineState& state = sources.state;
  const Analyse_Unit& bar = state.series[state.window.cursor];
  TitlePrices prices{bar.openp, bar.highp, bar.lowp, bar.closep,
                     state.series[std::max(state.window.cursor - 1, 0)].closep};
  if (!state.showsLatest()) return prices;
  // The quote's prices aren't adjusted.
  const EVyrSinHqInfo& quote = *state.quote;
  const bool isAdjusted = offersAdjustment(state) && state.adjustment != PriceAdjustment::none;
  // Under an adjustment the bar's own prices stay, as the quote's would not fit the candles,
  // unless the setting asks for the quote.
  if (!isAdjusted || sources.settings.m_bherititle_jshq)
    prices = {quote.openP, quote.maxP, quote.minP, quote.nowP, quote.closeP};
  // Without a trade there is no high or low yet; this also clears those of a bar whose prices were
  // kept above.
  if (quote.volume <= 0) prices.high = prices.low = 0;
  return prices;
}

// Amounts from 1e8 up are counted in 亿, smaller ones in 万: 2.5e8 becomes 2.5 亿 and 3.6e7 becomes
// 3600 万. An index without an amount still gets its unit, other securities a bare 0.
QString liveAmountText(const KlineState& state) {
  const KlineMarketType market = getMarketTypeFromSetCode(state.security);
  const bool isExact = state.isIndex() || market == KlineMarketType::mainland || market == KlineMarketType::hongKong;
  const double amount = state.quote->amount;
  if (amount <= 0 && !state.isIndex()) return priceText(0, isExact ? 2 : 1);
  return amount >= 1e8 ? priceText(amount / 1e8, isExact ? 2 : 1) + "亿"
                       : priceText(amount / 1e4, isExact ? 2 : 1) + "万";
}

CaptionFigure turnoverOrVolume(const KlineTitleSources& sources) {
  const KlineState& state = sources.state;
  const Analyse_Unit& bar = state.series[state.window.cursor];
  // The turnover rate needs the setting and a mainland share that isn't an index. The volume is
  // shown otherwise: a bar's is divided by volumeUnit, the quote's is taken as it comes.
  if (!sources.settings.m_bfxhs_hslflag || state.isIndex() || !isMainlandShare(state.security.kind))
    return {"成交量",
            volumeText(state.showsLatest() ? double(state.quote->volume) : bar.volumn / state.security.volumeUnit)};
  const float today = state.floatCapital > 0 ? state.floatCapital : state.quote->ActiveCapital;
  // Where volumes are adjusted to today's shares, the bar's own count would not match them, so
  // bvolTQ rules it out. Both counts are in 10,000 shares: 3,000,000 traded of 10,000 such units
  // give 3%, and a count of 0 gives 0.
  const double shares = !sources.settings.bvolTQ && bar.fSettle != 0 ? std::abs(bar.fSettle) : today;
  return {"换手率", percentText(shares > 0 ? bar.volumn / (shares * 10'000) * 100 : 0)};
}

// The time is in seconds since midnight: 34,200 gives 9 hours and 1,800 / 60 = 30 minutes, so
// 09:30.
QString barTimeText(const Analyse_Unit& bar) {
  return QString::asprintf("%02i:%02i", bar.time / 3600, bar.time % 3600 / 60);
}

// Under the prices, between the first and the last date.
ChartLabel landscapeDateTag(const KlineTitleSources& sources) {
  constexpr int font = 10;
  const KlineState& state = sources.state;
  const Analyse_Unit& bar = state.series[state.window.cursor];
  QString text = QString::asprintf("%02i/%02i/%02i/", bar.date / 10000 % 100, bar.date / 100 % 100, bar.date % 100) +
                 GetWeekStr(bar.date);
  if (IsMinutePeriod(state.period.unit)) text += ' ' + barTimeText(bar);
  const QRectF& row = state.layout.dates;
  const double width = labelWidth(text, font) + 6, dateRoom = labelWidth("2000/00/00") + 5;
  // Centred under the bar, but clear of the dates at both ends. In a row from 0 to 400, with
  // dateRoom 65 and width 80, a bar at 390 wants x = 350 and gets 400 - 65 - 80 = 255. The left
  // limit is applied last and wins where the row is too narrow for both.
  const double x = std::min(state.axis.centreOf(state.window.cursor) - width / 2, row.right() - dateRoom - width);
  return {.text = text,
          .frame = {std::max(x, row.left() + dateRoom), row.top() + 1, width, row.height()},
          .colour = sources.colours.HQ_TIMECOLOR2,
          .fontSize = font,
          .alignment = Qt::AlignHCenter};
}

ChartLabels labelledTitle(const KlineTitleSources& sources) {
  const KlineState& state = sources.state;
  const EVyrSinHqInfo& quote = *state.quote;
  const bool brokerProfile = state.options.layout.brokerProfile, isLatest = state.showsLatest();
  const CaptionLook look{
      sources.colours, sources.theme, brokerProfile, brokerProfile && state.mode.landscape,
      std::min(state.layout.size.width() - state.panes.sidePanel - 45, state.layout.prices().right() - 12)};
  // Trade analysis leaves out the name, and the code too as soon as the title tells of a bar
  // instead of the quote.
  QuoteCaption caption{.name = state.mode.tradeAnalysis ? QString() : quote.gpname,
                       .code = state.mode.tradeAnalysis && !isLatest ? QString() : quote.gpcode,
                       .decimals = state.decimals(),
                       .badges = captionBadges(state.security.kind, sources.baseQuote ? *sources.baseQuote : quote)};
  if (state.series.empty()) return quoteCaptionLabels(caption, look);

  const int cursor = state.window.cursor;
  const TitlePrices prices = titlePricesOf(sources);
  // The last daily bar is worded as today's, with 昨收 and 今开, even when the cross-hair points at
  // it.
  const bool isToday = isLatest || (state.period.unit == BarPeriod::day && cursor == state.series.size() - 1);
  const auto figure = [&](const QString& name, float price) {
    return CaptionFigure{name, priceText(price, caption.decimals),
                         colourAgainst(price, prices.reference, sources.colours)};
  };
  // The reference of the first bar is its own close, hence 收盘 and not the name of an earlier
  // close.
  const CaptionFigure close{cursor == 0 && !isLatest ? "收盘"
                            : isToday                ? "昨收"
                                                     : "前收",
                            priceText(prices.reference, caption.decimals)};
  const CaptionFigure amount{"成交额", isLatest ? liveAmountText(state) : turnoverText(state.series[cursor].amount)};
  caption.price = prices.last;
  caption.reference = prices.reference;
  caption.pairs = {{close, figure(isToday ? "今开" : "开盘", prices.open)},
                   {figure("最高", prices.high), figure("最低", prices.low)},
                   {amount, turnoverOrVolume(sources)}};
  ChartLabels labels = quoteCaptionLabels(caption, look);
  if (state.cross.shown && !brokerProfile) labels.push_back(landscapeDateTag(sources));
  return labels;
}

// The unit's number is the index, so the names must stay in the order of BarPeriod; units past the
// seventh have no title.
QString periodTitle(const KlineState& state) {
  constexpr const char* byCode[] = {"5分钟", "15分钟", "30分钟", "60分钟", "日线", "周线", "月线"};
  if (state.period.unit == BarPeriod::day && state.mode.showsNetValues) return "净值";
  return std::size_t(state.period.unit) < std::size(byCode) ? QString::fromUtf8(byCode[std::size_t(state.period.unit)])
                                                            : QString();
}

void addAverages(LabelRow& row, const KlineTitleSources& sources) {
  constexpr std::size_t most = 4;
  const IndicatorOutput* output = sources.panes.output(kPricePane);
  // The averages may cover fewer bars than the series, and a cursor past their end would read
  // outside the lines.
  if (!output || !output->isAverages() || sources.state.window.cursor >= output->bars) return;
  for (std::size_t line = 0; line < std::min({most, output->parameters.size(), output->lines.size()}); ++line) {
    const float value = zb_Unit(output->lines[line], sources.state.window.cursor).GetValue();
    row.add(QString("MA%1 ").arg(int(output->parameters[line])) +
                priceText(formula::isValid(value) ? value : 0, sources.state.decimals()),
            GetLineColor(*output, int(line), sources.colours), 10);
  }
}

// Date and change take the place of the first and the last date.
void addPlainCrossTags(ChartLabels& labels, const KlineTitleSources& sources, const TitlePrices& prices) {
  const KlineState& state = sources.state;
  const Analyse_Unit& bar = state.series[state.window.cursor];
  const QString date = IsMinutePeriod(state.period.unit)
                           ? QString::asprintf("%02i/%02i ", bar.date / 100 % 100, bar.date % 100) + barTimeText(bar)
                           : QString::number(bar.date);
  // Without a positive reference a percentage means nothing, so the text stays empty.
  const QString change = prices.reference > 0 ? percentText(percentChange(prices.last, prices.reference)) : QString();
  const QRectF dates = state.layout.dates.adjusted(0, 1, 2, 1);
  const double width = labelWidth(date + change, kPlainRowFont) + 6;
  const double x = std::min(state.axis.centreOf(state.window.cursor) - width / 2, dates.right() - width);
  // Goes in ahead of the texts, to blank the dates that they replace.
  labels.push_back({.frame = dates, .background = sources.colours.HQ_BACKCOLOR});
  LabelRow row(labels, {std::max(x, dates.left()), dates.top(), width, dates.height()}, kPlainRowFont);
  row.add(date, sources.colours.HQ_TIMECOLOR2, 4);
  row.add(change, colourAgainst(prices.last, prices.reference, sources.colours));
}

ChartLabels plainTitle(const KlineTitleSources& sources, double rowEnd) {
  const KlineState& state = sources.state;
  if (state.series.empty()) return {};
  const TitlePrices prices = titlePricesOf(sources);
  // The title is split into two equal rows; drawCaption counts on the same half when it puts the
  // price legend into the second.
  QRectF first = state.layout.title;
  first.setHeight(first.height() / 2);
  first.setRight(rowEnd);

  ChartLabels labels;
  LabelRow row(labels, first, kPlainRowFont);
  for (const auto& [name, price] :
       {std::pair(QString("开 "), prices.open), {" 高 ", prices.high}, {" 低 ", prices.low}, {" 收 ", prices.last}}) {
    row.add(name, sources.colours.HQ_GRAPHCOLOR);
    row.add(priceText(price, state.decimals()), colourAgainst(price, prices.reference, sources.colours), 10);
  }
  if (state.showsLatest()) return labels;  // the second row is the legend's
  LabelRow second(labels, first.translated(0, first.height()), kPlainRowFont);
  second.add(periodTitle(state), sources.colours.HQ_GRAPHCOLOR, 10);
  addAverages(second, sources);
  if (state.cross.shown) addPlainCrossTags(labels, sources, prices);
  return labels;
}

}  // namespace

ChartLabels klineTitleLabels(const KlineTitleSources& sources, double rowEnd) {
  if (sources.state.layout.title.isNull() || !sources.state.quote) return {};
  return sources.state.mode.hasFixedPanes() ? plainTitle(sources, rowEnd) : labelledTitle(sources);
}
