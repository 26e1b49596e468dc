#include "bridge/quote_calls.h"
#include "bridge/quotes/record_values.h"
#include "bridge/requests.h"
#include "marketdata/base_quote.h"

namespace {

// A name counts only in the list of its own mask.
marketdata::QuoteFields wantedFields(const QVariantMap& param) {
  const auto named = [&](const QString& key) {
    marketdata::QuoteFields fields;
    for (const QString& name : param[key].toStringList())
      if (const auto field = marketdata::quoteFieldByName(name.toStdString())) fields.add(*field);
    return fields;
  };
  return {named("WantCol").first(), named("WantCol2").second()};
}

QVariantList quoteTableOf(const marketdata::BaseQuoteAnswer& answer) {
  QVariantList titles{"ZQSETCODE", "ZQCODE", "ZQNAME"};
  std::vector<marketdata::QuoteField> fields;
  for (int bit = 0; bit < 64 && !answer.rows.empty(); ++bit) {
    const auto field = marketdata::QuoteField(bit);
    const std::string_view name = marketdata::quoteFieldInfo(field).answerName;
    if (!answer.fields.has(field) || name.empty()) continue;
    fields.push_back(field);
    titles.append(QString::fromLatin1(name.data(), qsizetype(name.size())));
  }
  QVariantList table{QVariant(titles)};
  for (const marketdata::QuoteRow& quote : answer.rows) {
    QVariantList row{quote.security.market, QString::fromStdString(quote.security.code),
                     QString::fromStdString(quote.name)};
    for (const marketdata::QuoteField field : fields) {
      const bool isReal = marketdata::quoteFieldInfo(field).type == marketdata::QuoteFieldType::real;
      row.append(isReal ? QVariant(float(quote.value(field))) : QVariant(qint64(quote.value(field))));
    }
    table.append(QVariant(row));
  }
  return table;
}

SessionCallParam quoteTableReply(const SessionCallParam& callback) {
  return convertedReply<marketdata::BaseQuoteAnswer>(callback, quoteTableOf);
}

}  // namespace

bool QuoteCalls::sendRecord(int function, const std::optional<QByteArray>& record, quint64 target, quint64 useBridge,
                            int sessionType, const SessionCallParam& callback) {
  return record && m_requests.CallRedirectJob(quint64(function), target, useBridge, *record, sessionType, callback);
}

std::optional<QByteArray> QuoteCalls::GetCombHQData(const QVariantMap& param) {
  marketdata::BaseQuoteRequest request{.fields = wantedFields(param)};
  for (const QVariant& security : param["Secu"].toList()) request.securities.push_back(securityKeyOf(security.toMap()));
  return request.securities.empty() ? std::nullopt : recordBytes(request);
}

std::optional<QByteArray> QuoteCalls::GetMultiHQData(const QVariantMap& param) {
  return recordBytes(marketdata::QuoteListRequest{.domain = intOf(param["SetDomain"]),
                                                  .subCode = textOf(param["SubCode"]).toStdString(),
                                                  .sortColumn = intOf(param["ColType"]),
                                                  .start = intOf(param["Startxh"]),
                                                  .wanted = intOf(param["WantNum"]),
                                                  .order = intOf(param["SortType"]),
                                                  .fields = wantedFields(param),
                                                  .withBeijing = intOf(param["HASBJS"]) != 0});
}

bool QuoteCalls::GetCombHQ(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                           const SessionCallParam& callback) {
  return sendRecord(marketdata::BaseQuoteRequest::function, GetCombHQData(param), target, useBridge, sessionType,
                    quoteTableReply(callback));
}

bool QuoteCalls::GetMultiHQ(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                            const SessionCallParam& callback) {
  return sendRecord(marketdata::QuoteListRequest::function, GetMultiHQData(param), target, useBridge, sessionType,
                    quoteTableReply(callback));
}

void QuoteCalls::OnCombHQRecive(const Answer& answer, const SessionCallParam& callback) {
  quoteTableReply(callback)(answer);
}
