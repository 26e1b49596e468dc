#include "bridge/quote_calls.h"
#include "bridge/quotes/alert_texts.h"
#include "bridge/quotes/record_values.h"
#include "marketdata/list_answers.h"

namespace {

QString textOfRecord(const std::string& utf8) { return QString::fromStdString(utf8); }

template <class Number>
Number numberOr(const QVariant& value, Number usual) {
  const Number given = std::is_integral_v<Number> ? Number(intOf(value)) : Number(doubleOf(value));
  return given != 0 ? given : usual;
}

// --- alerts and signals ---

QVariantMap alertOf(const marketdata::Alert& alert, int decimals, bool isCompact) {
  const AlertTexts texts = alertTexts(alert, decimals);
  const QString time = QString::asprintf("%02d:%02d:%02d", alert.hour, alert.minute, alert.second);
  QVariantMap entry{{"Code", textOfRecord(alert.security.code)},
                    {"SetCode", alert.security.market},
                    {"Color", QString::fromLatin1(texts.colour)}};
  if (isCompact) {
    entry.insert({{"Time", time}, {"Value", texts.value}});
    if (!texts.label.isEmpty()) entry.insert("WarnDes", texts.label);
    return entry;
  }
  entry.insert({{"Time", time.section(u':', 0, 1)},
                {"DetailTime", time},
                {"WarnType", alert.type},
                {"WarnID", alert.id},
                {"Description", texts.label},
                {"BigVolDescription", texts.value}});
  if (texts.kind) entry.insert("WarnMoreType", *texts.kind);
  return entry;
}

QVariantList alertsOf(const marketdata::AlertsAnswer& answer, int decimals, bool isCompact) {
  const QStringList names = answer.names.empty() ? QStringList() : textOfRecord(answer.names).split(u',');
  QVariantList entries;
  for (const marketdata::Alert& alert : answer.alerts) {
    QVariantMap entry = alertOf(alert, decimals, isCompact);
    if (names.size() >= std::ssize(answer.alerts)) entry.insert("Name", names[entries.size()]);
    entries << entry;
  }
  return entries;
}

QVariantMap signalOf(const marketdata::MarketSignal& signal) {
  QVariantMap entry{{"SignalType", signal.type},
                    {"SignalTime", signal.time},
                    {"Name", textOfRecord(signal.name)},
                    {"SignalDesc", textOfRecord(signal.text)},
                    {"BkType", signal.blockType},
                    {"Bkzscode", signal.blockIndex},
                    {"Data", signal.value}};
  for (int place = 0; const marketdata::MarketSignal::Leader& leader : signal.leaders) {
    const QString number = QString::number(++place);
    entry.insert({{"SetCode" + number, leader.security.market},
                  {"Code" + number, textOfRecord(leader.security.code)},
                  {"Zaf" + number, leader.rise},
                  {"Name" + number, textOfRecord(leader.name)}});
  }
  return entry;
}

QVariantMap signalsOf(const marketdata::MarketSignalsAnswer& answer) {
  if (answer.promised < 0 || answer.promised > answer.mostSignals)
    return {{"TotalNum", answer.all}, {"GetNum", answer.promised}};
  return {{"TotalNum", answer.all}, {"GetNum", int(answer.signals.size())}, {"Data", listOf(answer.signals, signalOf)}};
}

// --- lists ---

QVariantMap namedSecurity(const marketdata::SecurityKey& security, QVariantMap more) {
  more.insert({{"SETCODE", security.market}, {"CODE", textOfRecord(security.code)}});
  return more;
}

QVariantList shapeMatchesOf(const marketdata::ShapeMatchAnswer& answer) {
  return listOf(answer.matches, [](const marketdata::ShapeMatch& match) {
    return namedSecurity(match.security, {{"NAME", textOfRecord(match.name)}, {"MATCH", match.likeness}});
  });
}

QVariantMap tipOf(const marketdata::TipAnswer& answer) {
  QVariantMap tip = namedSecurity(answer.security, {{"TYPE", answer.type}, {"TXTLEN", answer.promised}});
  if (!answer.text.empty() || answer.promised == 0) tip.insert("TXT", textOfRecord(answer.text));
  return tip;
}

QVariantMap seatsOf(const marketdata::SeatsAnswer& answer) {
  return namedSecurity(answer.security, {{"NUMB", answer.bids},
                                         {"NUMS", answer.asks},
                                         {"SEATNO", listOf(answer.numbers, textOfRecord)},
                                         {"SEATSTR", listOf(answer.names, textOfRecord)}});
}

QVariantMap blockTextOf(const marketdata::BlockAnswer& answer) {
  QVariantMap block{
      {"blocktype", answer.type}, {"blockstyle", answer.style}, {"totalrow", answer.rows}, {"num", answer.promised}};
  insertUnlessEmpty(block, "blockid", answer.id);
  if (!answer.cut) insertUnlessEmpty(block, "buf", answer.text);
  return block;
}

QVariantList foundSecuritiesOf(const marketdata::ConditionSearchAnswer& answer) {
  return listOf(answer.securities, [](const marketdata::SecurityKey& found) {
    return QVariantMap{{"market", found.market}, {"code", textOfRecord(found.code)}};
  });
}

QVariantList datesOf(const marketdata::TradingDaysAnswer& answer) { return listOf(answer.dates, std::identity()); }

QVariantMap hotSecuritiesOf(const marketdata::HotSecuritiesAnswer& answer) {
  const auto entryOf = [](const marketdata::HotSecurity& hot) {
    return namedSecurity(hot.security, {{"NAME", textOfRecord(hot.name)}, {"RATE", hot.rate}});
  };
  return {{"DATE", answer.date}, {"DATA", listOf(answer.securities, entryOf)}};
}

QVariantList optionsOf(const marketdata::OptionsAnswer& answer) {
  return listOf(answer.options(), [](const marketdata::SecurityKey& option) {
    return QVariantMap{{"ZQCODE", textOfRecord(option.code)}, {"ZQSETCODE", option.market}};
  });
}

}  // namespace

bool QuoteCalls::GetDeepWarn(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                             const SessionCallParam& callback) {
  marketdata::AlertsRequest request{.market = intOf(param["ZQSETCODE"]),
                                    .position = intOf(param["POSTION"]) > 0 ? intOf(param["POSTION"]) : -1,
                                    .wanted = intOf(param["WANTNUM"]),
                                    .filterCode = textOf(param["FILTERCODE"]).toStdString()};
  for (const QVariant& security : param["Secu"].toList()) request.securities.push_back(securityKeyOf(security.toMap()));
  const auto convert = [decimals = intOf(param["XSFLAG"]), isCompact = flagOf(param["ZSFLAG"])](
                           const marketdata::AlertsAnswer& answer) { return alertsOf(answer, decimals, isCompact); };
  return callback && ask(request, convert, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetMarketChange(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                                 const SessionCallParam& callback) {
  marketdata::MarketSignalsRequest request{
      .lastTime = intOf(param["LASTHMS"]), .position = intOf(param["WANTPOS"]), .date = intOf(param["DATE"])};
  if (intOf(param["REQ"]) > 0) request.function = quint16(intOf(param["REQ"]));
  return ask(request, signalsOf, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetKeyLine(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                            const SessionCallParam& callback) {
  const marketdata::ShapeMatchRequest usual;
  marketdata::ShapeMatchRequest request{.likeness = numberOr(param["MATCH"], usual.likeness),
                                        .dataType = numberOr(param["DATATPYE"], usual.dataType),
                                        .domain = intOf(param["DATADOMAIN"]),
                                        .reserved = intOf(param["RESERVEDNUM"]),
                                        .security = {intOf(param["SETCODE"]), textOf(param["CODE"]).toStdString()},
                                        .priceWeight = numberOr(param["WEIGHTPRICE"], usual.priceWeight),
                                        .volumeWeight = float(doubleOf(param["WEIGHTVOLUME"])),
                                        .changeWeight = float(doubleOf(param["WEIGHTZDF"])),
                                        .wanted = numberOr(param["DATANUM"], usual.wanted)};
  for (const QVariant& value : param["DATAS"].toList()) request.shape.push_back(float(doubleOf(value)));
  return ask(request, shapeMatchesOf, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetTipInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                            const SessionCallParam& callback) {
  return ask(marketdata::TipRequest{securityKeyOf(param), intOf(param["TYPE"])}, tipOf,
             {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetSeatInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                             const SessionCallParam& callback) {
  return ask(marketdata::SeatsRequest{securityKeyOf(param)}, seatsOf, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetXmlBlockInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                                 const SessionCallParam& callback) {
  const marketdata::BlockRequest request{securityKeyOf(param), intOf(param["BLOCKTYPE"]), intOf(param["BLOCKSTYLE"]),
                                         textOf(param["BLOCKID"]).toStdString()};
  return ask(request, blockTextOf, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetQQSearchInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                                 const SessionCallParam& callback) {
  marketdata::ConditionSearchRequest request{.security = {intOf(param["setcode"]), textOf(param["code"]).toStdString()},
                                             .price = float(doubleOf(param["now"]))};
  if (intOf(param["wantnum"]) > 0) request.wanted = intOf(param["wantnum"]);
  for (const QVariant& each : param["items"].toList()) {
    const QVariantMap item = each.toMap();
    request.conditions.push_back({intOf(item["type"]), intOf(item["relation"]), float(intOf(item["value1"])),
                                  float(intOf(item["value2"])), intOf(item["intvalue"])});
  }
  return ask(request, foundSecuritiesOf, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetCalcDate(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                             const SessionCallParam& callback) {
  marketdata::TradingDaysRequest request{intOf(param["basedate"]), intOf(param["forward_rule"]),
                                         intOf(param["during_rule"]), intOf(param["end_rule"])};
  for (const QVariant& days : param["day"].toList()) request.days.push_back(qint16(intOf(days)));
  return ask(request, datesOf, {target, useBridge, sessionType, callback});
}

bool QuoteCalls::GetHotInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                            const SessionCallParam& callback) {
  const marketdata::HotSecuritiesRequest request{intOf(param["TYPE"]), intOf(param["WANTNUM"])};
  return sendRecord(request.function, recordBytes(request), target, useBridge, sessionType,
                    convertedReply<marketdata::HotSecuritiesAnswer>(callback, hotSecuritiesOf, true));
}

bool QuoteCalls::GetOptionInfo(const QVariantMap&, quint64 target, quint64 useBridge, int sessionType,
                               const SessionCallParam& callback) {
  return ask(marketdata::OptionsRequest{}, optionsOf, {target, useBridge, sessionType, callback});
}
