/*
 * Turns one minute of a trend chart into the texts shown at its cross-hair, and the delay of its
 * quotes into a notice. minuteDetails fills the cursor box, while cursorTimeText and
 * cursorVolumeText serve the cross-hair's own labels. The functions keep no state and read
 * everything from the chart's state; those that take an index use it unchecked, so it must be that
 * of a held minute.
 */
#include "ui/charts/intraday/input/readouts.h"

#include "ui/charts/indicators/formula_bars.h"
#include "ui/charts/intraday/model/time_axis.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/widgets/number_texts.h"

namespace {

// Without a close there is nothing to compare with, and the tone is level.
MinuteDetail::Tone toneAgainst(float price, float close) {
  using enum MinuteDetail::Tone;
  return close < kLeastTrendPrice || price == close ? level : price > close ? up : down;
}

// An index counts its minutes in hundreds of yuan.
QString indexAmountText(const Minute_Unit& minute) { return QString::number(minute.nowvol / 100) + "万"; }

QString minuteAmountText(double amount) {
  // Above ten thousand the amount is told in units of 万: 25000 becomes 2.5万.
  return amount > 1e4 ? priceText(amount / 1e4, 1) + "万" : priceText(amount, 1);
}

}  // namespace

std::vector<MinuteDetail> minuteDetails(const TrendState& state, const ChartSecurity& security, int index) {
  using Tone = MinuteDetail::Tone;
  const Minute_Unit& minute = state.series.minutes[std::size_t(index)];
  // Among several days each minute is measured against the close before its own day, not before
  // the latest one.
  const float close = state.dayOfMinute(index).previousClose;
  const bool hasPrice = minute.now >= kLeastTrendPrice, hasClose = close >= kLeastTrendPrice;
  // A minute without a price takes the close for both price and average, so it shows no change
  // rather than a fall to zero.
  const float price = hasPrice ? minute.now : close, average = hasPrice ? minute.average : close;
  const int decimals = std::clamp(state.series.quote->xsflag, 0, 6);
  const Tone tone = toneAgainst(price, close);

  // These five come first and in every case; the box drops details from the end and keeps at least
  // five. A price of 10.50 against a close of 10.00 gives 0.50 and 5 percent, in the tone for up.
  std::vector<MinuteDetail> details{
      {"时间", minuteOfDayText(minute.minute)},
      {"价位", priceText(price, decimals), tone},
      {state.isIndex() ? QString("不加权") : QString("均价"), priceText(average, decimals),
       toneAgainst(average, close)},
      {"涨跌", hasClose ? priceText(price - close, decimals) : QString(), tone},
      {"涨幅", hasClose ? percentText(percentChange(price, close), std::clamp(decimals, 2, 3)) : QString(), tone}};
  if (!state.isIndex()) details.push_back({"成交量", QString::number(minute.nowvol), Tone::volume});
  if (IsVolInStock(security.kind)) return details;  // the amount needs the size of a contract, which no answer gives
  details.push_back({"成交额",
                     state.isIndex() ? indexAmountText(minute) : minuteAmountText(turnoverOfMinute(minute, security)),
                     Tone::volume});
  return details;
}

QString cursorTimeText(const TrendState& state, int index) {
  const QString time = minuteOfDayText(state.series.minutes[std::size_t(index)].minute);
  // trimmed() removes the leading space that would remain if the date's text were empty.
  return state.mode.showsSeveralDays() ? (monthAndDayText(state.dayOfMinute(index).date) + ' ' + time).trimmed() : time;
}

// The special markets and indexes must be sorted out first, because the steps below treat the
// number as a plain volume. Up to 100000 it is written in full; 250000 becomes 25万, and abroad
// 200000000 becomes 2亿.
QString cursorVolumeText(const TrendState& state, int index) {
  const Minute_Unit& minute = state.series.minutes[std::size_t(index)];
  const TrendMarket market = state.security.marketKind();
  if (market == TrendMarket::currencies || market == TrendMarket::globalIndexes) return turnoverText(minute.nowvol);
  if (state.isIndex() && market != TrendMarket::futures) return indexAmountText(minute);
  if (minute.nowvol <= 100'000) return QString::number(minute.nowvol);
  const bool isAbroad = market == TrendMarket::hongKong || market == TrendMarket::foreignShares;
  return isAbroad && minute.nowvol > 100'000'000 ? QString::number(minute.nowvol / 100'000'000) + "亿"
                                                 : QString::number(minute.nowvol / 10'000) + "万";
}

QString quoteDelayNotice(const TrendState& state, const QuoteSourceRules& rules) {
  const TrendMarket market = state.security.marketKind();
  if (market == TrendMarket::mainland || market == TrendMarket::futures || state.series.minutes.empty()) return {};
  const QString provider = "行情由Orvane公司提供";
  const bool namesProvider = rules.namesProvider && market == TrendMarket::hongKong;
  // A missing base quote counts as no delay.
  const std::int64_t delay = state.baseQuote ? state.baseQuote->ndelaymin : 0;
  // Without a delay the provider alone is named, and only for live quotes from Hong Kong. A delay
  // is mentioned only in the broker's edition.
  if (delay < 1) return namesProvider && rules.isHongKongLive ? provider : QString();
  if (!state.options.brokerEdition) return {};
  return namesProvider ? QString("数据至少延时%1分钟(%2)").arg(delay).arg(provider)
                       : QString("行情延时最少%1分钟").arg(delay);
}
