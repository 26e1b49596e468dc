// A request of the catalogue while it is written. An entry reads as one sentence:
//
//   return query.range().setFor({VUJI}, 234, "0").call(1116);
#pragma once

#include "settings/broker_codes.h"
#include "trading/request_fields.h"
#include "ui/trading/query/query_catalogue.h"

namespace QueryField {

inline constexpr int subKind = 113, startDate = 126, endDate = 127, business = 130, currency = 132;
inline constexpr int direction = 166, feature = 362, connectMarket = 397, service = 1217, dictionary = 4188;

}  // namespace QueryField

struct QueryDraft {
  const QuerySetup& list;
  const QueryInput& input;
  RequestFields fields{};

  bool isFor(std::initializer_list<QLatin1String> brokers) const { return isOneOf(input.broker, brokers); }

  QueryDraft& set(int fieldId, const QString& value) {
    setRequestField(fields, {fieldId, value});
    return *this;
  }
  QueryDraft& set(int fieldId, int value) { return set(fieldId, QString::number(value)); }
  QueryDraft& setFor(std::initializer_list<QLatin1String> brokers, int fieldId, const QString& value) {
    return isFor(brokers) ? set(fieldId, value) : *this;
  }
  QueryDraft& feature(const QString& id) { return set(QueryField::feature, id); }

  QueryDraft& dates(int start, int end) { return set(QueryField::startDate, start).set(QueryField::endDate, end); }
  QueryDraft& range() { return dates(input.nStartDate, input.nEndDate); }
  QueryDraft& rangeIf(bool isWanted) { return isWanted ? range() : *this; }
  QueryDraft& rangeOfHistory() { return rangeIf(list.IsLscx(input.broker)); }
  QueryDraft& lastDays(int days) {
    const auto number = [](QDate date) { return date.toString("yyyyMMdd").toInt(); };
    return dates(number(input.today.addDays(-days)), number(input.today));
  }
  QueryDraft& today() { return lastDays(0); }

  bool hasWholeCode() const { return input.code && input.code->size() == 6; }
  static TradeQuery codeWanted() { return {.hint = "请输入6位证券代码"}; }

  TradeQuery call(int function) const { return {.function = function, .fields = fields}; }
};

// The three parts of the catalogue; each gives nothing for the indexes of the others.
std::optional<TradeQuery> cashQuery(int queryIndex, QueryDraft& query);
std::optional<TradeQuery> boardQuery(int queryIndex, QueryDraft& query);  // Hong Kong connect, NEEQ, Beijing
std::optional<TradeQuery> creditQuery(int queryIndex, QueryDraft& query);
