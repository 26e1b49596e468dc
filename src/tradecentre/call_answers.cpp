// The answers that carry a record. Its structure has the function's number plus one.
//
//   prefix     only under the codes 3019 to 3021: u8 flags, u8 its length; with flag 1 an extra u32 follows
//   login      u32 status, u32 server start time
//   simple     [4]
//   all        i32 result of the counter's interface, u32 length, record
//
// A raw call is answered with i32 return code, u32 length and the bytes.
#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "tradecentre/client.h"
#include "tradecentre/job.h"

using namespace tradecentre;
using foundation::ByteReader;

// A missing code reads as -1 and one that is no number as 0: a damaged answer would be mistaken for a refusal or a
// success.
static bool hasReturnCode(const CIXCommon& record) {
  const std::optional<std::string> text = record.GetSummary(ix::Summary::returnCode);
  return text && text->find_first_of("0123456789") != text->npos &&
         text->find_first_not_of("+- 0123456789") == text->npos;
}

std::optional<CTcJob::CallAnswer> CTcJob::readCallAnswer(const Packet& answer) {
  CallAnswer call;
  ByteReader in(answer.body);
  if (peer_->server().formOf(sent_.kind).hasPrefix) {
    const std::uint8_t flags = in.u8(), length = in.u8();
    if (flags & 1) call.extra = in.u32();
    in.seek(length);
  }
  if (sent_.kind == CallKind::simple) in.skip(4);
  if (sent_.kind == CallKind::login) {
    call.status = in.u32();
    call.serverStartTime = in.u32();
  }
  const std::int32_t interfaceCode = in.i32();
  std::optional<CIXCommon> record = openRecord(in, interfaceCode);
  if (!record || !callHook(*record, false, call.extra)) return std::nullopt;
  call.record = std::move(*record);
  return call;
}

// Rows may be shorter than their structure, but one without its line end was cut: half a position would pass for a
// whole one. A second answer that was joined to the first begins with the same lines. The first of them alone proves
// nothing: a sound row may read like the summary.
static bool hasDamagedRow(const CIXCommon& record) {
  const auto firstLine = [](std::string_view lines) { return lines.substr(0, lines.find_first_of("\r\n")); };
  const auto otherLines = [&](std::string_view lines) {
    lines.remove_prefix(firstLine(lines).size());
    return lines.substr(std::min(lines.find_first_not_of("\r\n"), lines.size()));
  };
  const std::string_view content = record.GetContent(), all = content.substr(0, content.find('\0'));
  for (std::string_view rows = all; !rows.empty(); rows = otherLines(rows)) {
    const std::string_view row = firstLine(rows), next = otherLines(rows);
    const auto values = std::size_t(std::ranges::count(row, '|'));
    if (row.size() == rows.size() && values < record.GetFieldNum()) return true;
    const bool goesOnLikeAnswer = !next.empty() && firstLine(next) == firstLine(all);
    if (row == firstLine(record.GetHeader()) && (values != record.GetFieldNum() || goesOnLikeAnswer)) return true;
  }
  return false;
}

std::optional<CIXCommon> CTcJob::openRecord(ByteReader& in, std::int32_t interfaceCode) {
  const std::string_view text = in.bytes(in.u32());
  if (text.empty() || text.size() > UINT16_MAX) return fail(Failure::badLength), std::nullopt;
  if (interfaceCode < 0) return fail(interfaceError(interfaceCode)), std::nullopt;
  if (dictionary_) {
    CIXCommon record(&dictionary_->dictionary, sent_.kind == CallKind::function ? &dictionary_->cacheFields : nullptr);
    if (record.CreateStructToNodeRead(sent_.id + 1u, std::string(text)) && hasReturnCode(record)) {
      if (record.GetReturnNo() >= 0 && hasDamagedRow(record)) return fail(Failure::badLength), std::nullopt;
      return record;
    }
  }
  return fail(resultOf(Failure::noAnswerStructure, sent_.type, sent_.id + 1)), std::nullopt;
}

bool CTcJob::isAccepted(const CIXCommon& record) {
  if (record.GetReturnNo() >= 0) return true;
  return fail({Result::refusedByRecord, record.GetReturnNo(), std::string(record.GetErrmsg().value_or("").view())});
}

bool CTcJob::appendPage(const CIXCommon& page) {
  return resultSet_.AppendAnswer(page, dictionary_) ||
         fail(resultOf(Failure::noAnswerStructure, sent_.type, sent_.id + 1));
}

void CTcJob::OnRawCallAnswer(const Packet& answer) {
  ByteReader in(answer.body);
  const std::int32_t returnCode = in.i32();
  const std::string_view bytes = in.bytes(in.u32());
  if (!in.ok()) return void(fail(Failure::badLength));
  resultSet_.SetRawContent(returnCode, bytes);
  CompleteOK();
}

void CTcJob::OnSimpCallAnswer(const Packet& answer) {
  const std::optional<CallAnswer> call = readCallAnswer(answer);
  if (!call || !appendPage(call->record) || !isAccepted(call->record)) return;
  client_->ParseLoginSummary(call->record);
  CompleteOK();
}

void CTcJob::OnFuncCallAnswer(const Packet& answer) {
  const std::optional<CallAnswer> call = readCallAnswer(answer);
  if (!call) return;
  // A list that counts rows and brings none has lost them: positions would seem sold, a suitability check passed. An
  // order may count a row without sending it.
  const CIXCommon& page = call->record;
  const bool isEmpty = page.GetDataLineCount() == 0;
  if (followsPages && isEmpty && page.GetReturnNo() >= 0 && page.GetTotalReturn() > 0 && resultSet_.GetRowNum() == 0)
    return void(fail(Failure::badLength));
  if (!appendPage(page)) return;
  // A request without a page field can't ask for the next page: resending it would repeat the rows, or the order.
  if (followsPages && sent_.namesPage && resultSet_.GetReturnNo() >= 0 && !isEmpty && resultSet_.HasMoreRows())
    submitCall(CallKind::function, Cookie::functionCall, sent_.type, sent_.id);
  else
    CompleteOK();
}

void CTcJob::TellPushed(CTcClient& client, std::string_view body) {
  ByteReader in(body);
  CTcJob job(Type::pushed);
  job.Attach(client);
  job.sent_.type = job.functionType = in.u8();
  job.sent_.id = job.functionId = std::uint16_t(in.u16() - 1);
  job.dictionary_ = client.GetFuncTypeDict(job.functionType);
  in.seek(26);
  const std::optional<CIXCommon> record = job.openRecord(in);
  if (record && job.isAccepted(*record) && job.appendPage(*record)) job.CompleteOK();
  job.tell(JobEvent::pushed);
}
