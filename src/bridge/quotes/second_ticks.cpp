#include "bridge/quotes/second_ticks.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

#include "marketdata/trades.h"
#include "platform/base/values.h"

std::optional<SecondTicksCall> secondTicksCall(const QString& json) {
  const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8());
  if (!document.isObject()) return std::nullopt;
  const QVariantMap call = document.object().toVariantMap();
  const bool newestFirst = intOf(call["bReverse"]) == 1;
  const int start = intOf(call["startxh"]);
  const std::optional<std::string> record = marketdata::write(
      marketdata::SecondTicksRequest{.security = {intOf(call["setcode"]), call["code"].toString().toStdString()},
                                     .newestFirst = newestFirst,
                                     .start = newestFirst && start == 0 ? -1 : start,
                                     .wanted = intOf(call["wantNum"])});
  if (!record) return std::nullopt;
  return SecondTicksCall{quint64(longOf(call["target"])), QByteArray::fromStdString(*record)};
}

QString secondTicksJson(const QByteArray& answer) {
  QJsonObject result;
  if (const auto read = marketdata::read<marketdata::SecondTicksAnswer>({answer.data(), std::size_t(answer.size())})) {
    QJsonArray rows;
    for (const marketdata::SecondTick& tick : read->ticks)
      rows.append(QJsonArray{tick.second, tick.price, tick.volume, 0, 0, tick.side});
    result = {{"setcode", read->security.market},
              {"code", QString::fromStdString(read->security.code)},
              {"maxTic2Seq", read->highestNumber},
              {"listItemArray_Count", rows.size()},
              {"listHead", QJsonArray{"Second", "Now", "NowVol", "Rest", "RestVol", "InOutFlag"}},
              {"listItemArray", rows}};
  }
  return compactJson(QJsonDocument(result));
}
