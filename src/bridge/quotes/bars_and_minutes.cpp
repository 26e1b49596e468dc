#include "bridge/quote_calls.h"
#include "bridge/quotes/record_values.h"
#include "marketdata/kline_bars.h"
#include "marketdata/trend_day.h"

namespace {

QVariantMap seriesOf(const marketdata::SecurityKey& security, const QVariantList& list, QVariantMap more) {
  more.insert({{"setcode", security.market}, {"num", int(list.size())}, {"list", list}});
  insertUnlessEmpty(more, "code", security.code);
  return more;
}

QVariantMap minutesOf(const marketdata::TrendDayAnswer& answer) {
  const auto minuteOf = [](const marketdata::TrendMinute& minute) {
    const bool isVolume = minute.volume >= 0 && minute.volume < 4'000'000'000;
    return QVariantMap{
        {"M", minute.minute}, {"N", minute.price}, {"A", minute.average}, {"NV", isVolume ? qint64(minute.volume) : 0}};
  };
  return seriesOf(answer.security, listOf(answer.minutes, minuteOf),
                  {{"ldate", answer.date}, {"fClose", answer.previousClose}});
}

QVariantMap barsOf(const marketdata::BarsAnswer& answer, bool hasFloatVolumes) {
  const auto barOf = [&](const marketdata::Bar& bar) {
    const qint64 volume = hasFloatVolumes ? longOf(double(bar.volume)) : bar.wholeVolume();
    return QVariantMap{{"ymd", bar.date},      {"second", bar.second}, {"open", bar.open},
                       {"high", bar.high},     {"low", bar.low},       {"close", bar.close},
                       {"amount", bar.amount}, {"volume", volume},     {"settle", bar.word}};
  };
  return seriesOf(answer.security, listOf(answer.bars, barOf),
                  {{"linetype", int(answer.period)}, {"startxh", answer.offset}});
}

}  // namespace

bool QuoteCalls::GetZSTInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                            const SessionCallParam& callback) {
  const marketdata::TrendDayRequest request{.security = securityKeyOf(param),
                                            .date = intOf(param["DATE"]),
                                            .trailer = intOf(param["ATTACHINFO"]) != 0,
                                            .untilHalfPastThree = intOf(param["GZHGTIME"]) != 0};
  return ask(request, minutesOf, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetFXTInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                            const SessionCallParam& callback) {
  const marketdata::BarsRequest request{.security = securityKeyOf(param),
                                        .period = marketdata::BarPeriod(intOf(param["LINETYPE"])),
                                        .multiple = intOf(param["MULNUM"]),
                                        .skip = intOf(param["STARTXH"]),
                                        .wanted = intOf(param["WANTNUM"]),
                                        .adjustment = intOf(param["TQFLAG"]),
                                        .trailer = intOf(param["ATTACHINFO"]) != 0,
                                        .floatVolumes = intOf(param["FLOATVOLUME"]) != 0,
                                        .adjustVolumes = intOf(param["VOLTQ"]) != 0,
                                        .floatCapital = intOf(param["HASLTGB"]) != 0};
  const auto convert = [floats = request.floatVolumes](const marketdata::BarsAnswer& answer) {
    return barsOf(answer, floats);
  };
  return ask(request, convert, {target, useBridge, sessionType, callback});
}
