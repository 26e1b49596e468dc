#include "marketdata/symbol_search.h"

#include "bridge/quote_calls.h"
#include "bridge/quotes/record_values.h"
#include "bridge/requests.h"
#include "marketdata/base_quote.h"
#include "securities/market_numbers.h"

namespace {

// The field of the two leading indexes that has the day's three counts, in three digits each.
constexpr auto kNewIssuesField = marketdata::QuoteField::openInterest;

QVariantList symbolsOf(const marketdata::SymbolSearchAnswer& answer) {
  QVariantList symbols;
  for (const auto& symbol : answer.symbols)
    symbols.append(QVariantMap{{"ZQCODE", QString::fromStdString(symbol.security.code)},
                               {"ZQNAME", QString::fromStdString(symbol.name)},
                               {"ZQSETCODE", symbol.security.market},
                               {"TARGET", symbol.security.market >= securities::kBeijing ? 1 : 0}});
  return symbols;
}

// An answer that breaks off before its first security doesn't say that none was found.
void takeSymbols(Answer& answer) {
  const QByteArray bytes = answer.keyData.toByteArray();
  const auto found = marketdata::read<marketdata::SymbolSearchAnswer>({bytes.data(), size_t(bytes.size())});
  const bool isDamaged = found ? found->cut && found->symbols.empty() : !bytes.isEmpty();
  if (isDamaged && answer.usable()) answer = {.errType = -1, .errCode = -1, .errInfo = "行情主站应答异常"};
  answer.keyData = symbolsOf(found.value_or(marketdata::SymbolSearchAnswer{}));
}

QVariantMap newIssueCountsOf(const marketdata::BaseQuoteAnswer& answer) {
  if (answer.rows.empty() || !answer.fields.has(kNewIssuesField)) return {};
  const auto counts = qint64(answer.rows.back().value(kNewIssuesField));
  return {{"SGSL", int(counts / 1'000'000)}, {"XGSL", int(counts % 1'000'000 / 1000)}, {"ZQSL", int(counts % 1000)}};
}

}  // namespace

std::optional<QByteArray> QuoteCalls::GetSymbolData(const QVariantMap& param) {
  const auto bit = [&](const QString& key) { return (intOf(param[key]) & 1) != 0; };
  return recordBytes(marketdata::SymbolSearchRequest{
      .text = textOf(param["Code"]).toStdString(),
      .offset = intOf(param["Offset"]),
      .wanted = intOf(param["WantCount"]),
      .restricted = bit("Restrict"),
      .byClass = bit("FindByClass"),
      .mainland = bit("FindSHSZ"),
      .hongKong = bit("FindHK"),
      .futures = bit("FindQH"),
      .unitedStates = param.contains("FindUS") ? bit("FindUS") : bit("FindMG"),
      .others = bit("FindALLOTHER"),
      .reserved = bit("CReserved"),
      .market = intOf(param["UseSetCode"]) > 0 ? std::optional(intOf(param["SetCode"])) : std::nullopt,
      .hongKongFirst = intOf(param["GGFirst"]) > 0});
}

bool QuoteCalls::GetSymbol(const QVariantMap& param, quint64 /*target*/, quint64 /*useBridge*/, int sessionType,
                           const SessionCallParam& callback) {
  const auto record = GetSymbolData(param);
  return record && m_requests.CallRaw(marketdata::SymbolSearchRequest::command, {}, *record, sessionType,
                                      decodedReply(callback, takeSymbols));
}

bool QuoteCalls::GetXGNum(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                          const SessionCallParam& callback) {
  const marketdata::SecurityKey index = intOf(param["GetGG"]) == 1
                                            ? marketdata::SecurityKey{securities::kShenzhen, "399001"}
                                            : marketdata::SecurityKey{securities::kShanghai, "999999"};
  const marketdata::BaseQuoteRequest request{.fields = {kNewIssuesField}, .securities = {index}};
  return sendRecord(request.function, recordBytes(request), target, useBridge, sessionType,
                    convertedReply<marketdata::BaseQuoteAnswer>(callback, newIssueCountsOf, true));
}
