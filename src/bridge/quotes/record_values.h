// Between the records of marketdata/ and the dictionaries of quote_calls.h.
#pragma once

#include <QByteArray>
#include <QVariantMap>
#include <functional>
#include <optional>

#include "bridge/quote_calls.h"
#include "bridge/quotes/decoded_reply.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"
#include "platform/base/values.h"

template <class Record>
std::optional<QByteArray> recordBytes(const Record& record) {
  const std::optional<std::string> bytes = marketdata::write(record);
  return bytes ? std::optional(QByteArray::fromStdString(*bytes)) : std::nullopt;
}

inline marketdata::SecurityKey securityKeyOf(const QVariantMap& param) {
  return {intOf(param["ZQSETCODE"]), textOf(param["ZQCODE"]).toStdString()};
}

inline void insertUnlessEmpty(QVariantMap& map, const QString& key, const std::string& text) {
  if (!text.empty()) map.insert(key, QString::fromStdString(text));
}

// Tells `receiver` the answer with `convert(record)` in place of its bytes. Bytes that are no record read as an empty
// one. An answer without bytes gets an empty container, unless it is to be converted `always`.
template <class Record, class Convert>
SessionCallParam convertedReply(const SessionCallParam& receiver, Convert convert, bool always = false) {
  return decodedReply(receiver, [convert, always](Answer& answer) {
    const QByteArray bytes = answer.keyData.toByteArray();
    using Container = std::invoke_result_t<Convert, const Record&>;
    answer.keyData = bytes.isEmpty() && !always
                         ? Container()
                         : convert(marketdata::read<Record>({bytes.data(), size_t(bytes.size())}).value_or(Record{}));
  });
}

template <class Entries, class Convert>
QVariantList listOf(const Entries& entries, Convert convert) {
  QVariantList list;
  for (const auto& entry : entries) list.append(QVariant(convert(entry)));
  return list;
}

template <class Request, class Convert>
bool QuoteCalls::ask(const Request& request, Convert convert, const Route& route) {
  const auto reply = [&]<class Result, class Record>(std::function<Result(const Record&)> typed) {
    return convertedReply<Record>(route.callback, typed);
  };
  return sendRecord(request.function, recordBytes(request), route.target, route.useBridge, route.sessionType,
                    reply(std::function(convert)));
}
