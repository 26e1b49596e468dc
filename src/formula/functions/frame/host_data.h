// Asks the chart for what the bars don't carry. Function bodies ask here and nowhere else: counts that come back are
// never larger than what was asked for, and never below 0.
//
//   const auto quote = fetchRecord<QuoteRecord>(context);   // nothing in it is known when the chart doesn't answer
//   const float previousClose = quote.f32(2);
#pragma once

#include <span>
#include <string_view>

#include "formula/engine/bar.h"
#include "formula/engine/calculation_context.h"
#include "formula/functions/frame/host_records.h"

namespace formula {

// Whose data; without a code that of the calculation's own security.
struct Security {
  std::string_view code = {};
  int setcode = -1;
};

// Whether the chart answers at all.
bool hasHostData(const CCalcContext& context);

// The question that a request for the context's own security asks, with room for one record. Kinds of data that want
// another security, adjustment or last number change it.
DataQuestion questionOf(const CCalcContext& context, int dataType);

// Fills `records`, which hold `question.count` records of `recordSize` bytes, and gives how many there are.
int askHost(const CCalcContext& context, const DataQuestion& question, std::span<std::byte> records,
            std::size_t recordSize);

// How many records there are.
int countHostRecords(const CCalcContext& context, int dataType);
int countHostRecords(const CCalcContext& context, DataQuestion question);

// One record. `answered` tells whether the chart had one.
template <typename Record>
Record fetchRecord(const CCalcContext& context, Security security = {}, bool* answered = nullptr) {
  Record record;
  const int count = context.FetchData(Record::type, record.bytes(), 1, security.code, security.setcode);
  if (answered) *answered = count > 0;
  return record;
}

// One record of exactly that security: setcode -1 means any market here.
template <typename Record>
Record fetchRecordOf(const CCalcContext& context, Security security) {
  DataQuestion question = questionOf(context, Record::type);
  question.code = security.code;
  question.setcode = security.setcode;
  question.last = 0;
  Record record;
  askHost(context, question, record.bytes(), sizeof record);
  return record;
}

// As many records as `records` has room for, from the front.
template <typename Record>
int fetchRecords(const CCalcContext& context, std::span<Record> records, Security security = {}) {
  return context.FetchData(Record::type, std::as_writable_bytes(records), int(records.size()), security.code,
                           security.setcode);
}

// The latest bars of the calculation's period, at most as many as fit: of the security, or of the one that a
// reference such as 000014$CLOSE names at the moment (`bOther`).
int fetchBars(const CCalcContext& context, std::span<tag_BarInfo> bars, Security security = {});

// Sends the chart a question about blocks or a calculation; 0 when it doesn't answer such questions.
int requestFromHost(const CCalcContext& context, int type, std::span<const std::byte> request,
                    std::span<std::byte> answer);

}  // namespace formula
