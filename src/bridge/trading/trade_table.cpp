/*
 * Writes the answer of a trading job as the one text that screens read, and notes how the job
 * ended. `readTradeAnswer` stores the outcome for every job first, then adds a table only when the
 * delivery was answered. Jobs in line form hand over their body; the others hand over a record,
 * which `GetIXString` writes as a head line, a field line and row lines. Names, values and the
 * error text all pass through `appendTableText`, so that no text can break the columns or lines.
 */
#include "bridge/trading/trade_table.h"

#include <algorithm>

#include "access/job.h"
#include "access/trade_job.h"
#include "bridge/core_text.h"
#include "bridge/trading/trade_outcome.h"
#include "ix/record.h"
#include "marketdata/wire_text.h"

namespace {

// Appends a GBK text as UTF-8. It is converted first: the second byte of a GBK character may look like `|` or `\`.
void appendTableText(std::string& table, std::string_view gbk) {
  // Such bytes mean the same in GBK and UTF-8 and need no escape, so most codes and numbers skip
  // the conversion. 0x7C is `|` itself; `}` and `~` lie above it and take the longer way, which
  // leaves them unchanged.
  const auto isPlain = [](char byte) { return byte >= ' ' && byte < 0x7C && byte != '\\'; };
  if (std::ranges::all_of(gbk, isPlain)) return void(table += gbk);
  for (const char byte : marketdata::documentFromGbk(gbk)) {
    switch (byte) {
      case '\r': table += "<v8q&br1>"; break;
      case '\n': table += "<v8q%br2>"; break;
      case '\\': table += "\\\\"; break;
      case '|': break;
      default: table += byte;
    }
  }
}

void appendFieldLine(std::string& table, const CIXCommon& record) {
  for (std::size_t column = 0; column < record.GetFieldNum(); ++column) {
    const ix::FieldInfo* info = record.GetFieldInfoAt(column);
    // A field without information still gets all its parts: number 140 becomes `F140||0|`, so the
    // reader's count of three parts for each field holds.
    table += 'F' + std::to_string(record.GetFieldIDAt(column)) + '|';
    if (info) appendTableText(table, info->name);
    table += '|' + std::to_string(info ? info->showFlag : 0) + '|';
  }
  table += "\r\n";
}

// The record is taken by value because walking through the lines moves its position, and the
// caller's record is const.
void appendRowLines(std::string& table, CIXCommon record) {
  for (bool more = record.MoveToLine(1); more; more = record.MoveNext()) {
    for (std::size_t column = 0; column < record.GetFieldNum(); ++column) {
      // A missing value still gets its `|`; without it the later values of the row would slide one
      // column to the left.
      if (const auto value = record.GetItemValueByExtIndex(column)) appendTableText(table, *value);
      table += '|';
    }
    table += "\r\n";
  }
}

bool answersInLineForm(vyr::ulmex::JobKind kind) {
  using enum vyr::ulmex::JobKind;
  return kind == tcMobileLogin || kind == tcMobileSimpleCall || kind == tcMobileCall || kind == tcMobileMultiPage;
}

// The delivery is asked first, because the error and the return number tell a refusal only once an
// answer has come. After that either of them is enough for `refused`; an answer with neither, even
// one without a record, is `done`.
TradeOutcome outcomeOfJob(const vyr::ulmex::IJob& job, const vyr::ulmex::ITradeJob& trade) {
  using vyr::ulmex::Delivery;
  if (trade.delivery() == Delivery::notSent) return TradeOutcome::notSent;
  if (trade.delivery() == Delivery::unanswered) return TradeOutcome::unknown;
  const CIXCommon* record = trade.ResultSet();
  return job.error().failed() || (record && record->GetReturnNo() != 0) ? TradeOutcome::refused : TradeOutcome::done;
}

}  // namespace

QString GetIXString(const CIXCommon* record) {
  if (!record) return QString("");
  const bool hasFields = record->GetFieldNum() > 0;
  std::string table = std::to_string(record->GetReturnNo()) + '|';
  // Without fields no row lines follow, so the count is 0 whatever the record says.
  table += std::to_string(hasFields ? record->GetDataLineCount() : 0) + '|';
  appendTableText(table, record->GetErrmsg().value_or(TClibStr()));
  table += "\r\n";
  if (hasFields) {
    appendFieldLine(table, *record);
    appendRowLines(table, *record);
  }
  return QString::fromStdString(table);
}

void readTradeAnswer(const vyr::ulmex::IJob& job, const vyr::ulmex::ITradeJob& trade, Answer& answer) {
  answer.values.insert(kTradeOutcomeKey, int(outcomeOfJob(job, trade)));
  // After a failure, the pages received so far aren't returned as the answer.
  if (trade.delivery() != vyr::ulmex::Delivery::answered) return;
  if (!answersInLineForm(job.kind())) {
    const CIXCommon* record = trade.ResultSet();
    // A failed job gives its record only with a negative return number, so that the head line can
    // carry the reason. With 0 or a positive number `keyData` stays as it was.
    if (record && (!job.error().failed() || record->GetReturnNo() < 0)) answer.keyData = GetIXString(record);
  } else if (!job.body().empty()) {
    answer.keyData = screenText(job.body());
  }
}
