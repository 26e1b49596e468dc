/*
 * Turns finished jobs of the core into the `Answer` and `Push` values that screens take.
 * `readAnswer` copies the error, then leaves trading jobs to `readTradeAnswer` and picks bytes or
 * text for the rest by job kind. `readPush` goes by source and push type, and may change the
 * source. Empty data of an answer becomes an invalid `QVariant`, which `toMap` leaves out.
 */
#include "bridge/answer_reader.h"

#include "access/trade_job.h"
#include "bridge/core_text.h"
#include "bridge/trading/trade_table.h"
#include "ix/record_code_page.h"

using vyr::textAt;
using vyr::ulmex::IJob;
using vyr::ulmex::JobKind;

namespace {

QVariant bytesOf(std::string_view body) {
  return body.empty() ? QVariant() : QVariant(QByteArray(body.data(), qsizetype(body.size())));
}

// Records come with a closing zero byte.
QVariant textOf(std::string_view gbk) {
  // Without a zero byte `find` gives npos, and the whole text is kept.
  gbk = gbk.substr(0, gbk.find('\0'));
  return gbk.empty() ? QVariant() : QVariant(QString::fromStdString(ix::recordToUtf8(gbk)));
}

QVariant dataOf(const IJob& job) {
  switch (job.kind()) {
    case JobKind::redirect:
    case JobKind::raw: return bytesOf(job.body());
    case JobKind::tfsDownloadEx:
    case JobKind::tfsUploadEx: return textOf(textAt(job.Get("TFSServerPath"), 0));
    case JobKind::httpTouch:
    case JobKind::httpShake: return {};
    // Among the remaining kinds, only a job whose JobDataString is `CallINetDataJob` gives bytes.
    default: return textAt(job.Get("JobDataString"), 0) == "CallINetDataJob" ? bytesOf(job.body()) : textOf(job.body());
  }
}

// Binary pushes begin with two bytes that are for the transport.
std::optional<Push> bytePush(int type, int sessionType, std::string_view body) {
  // Two bytes alone would leave no data, so three are the least; a body of 5 gives 3.
  if (body.size() < 3) return std::nullopt;
  return Push{.type = type, .sessionType = sessionType, .data = bytesOf(body.substr(2))};
}

}  // namespace

Answer readAnswer(const IJob& job) {
  Answer answer{.errType = job.error().type, .errCode = job.error().code};
  if (const auto* trade = dynamic_cast<const vyr::ulmex::ITradeJob*>(&job)) {
    readTradeAnswer(job, *trade, answer);
  } else if (!job.error().failed() || job.name().starts_with("Local:")) {
    // A failed job still has its request as its body, so it is skipped. Local answers of the core's services never had
    // a request, so theirs is always read.
    answer.keyData = dataOf(job);
  }
  // Runs for trading jobs too. A text is passed on even without a failure, and a failure without a
  // readable one gets the general wording.
  if (job.error().failed() || !job.error().info.empty()) answer.errInfo = errorText(job, "未知错误");
  return answer;
}

QString errorText(const IJob& job, const QString& otherwise) {
  const QString decoded = screenText(job.error().info);
  return decoded.isEmpty() ? otherwise : decoded;
}

SourcedPush readPush(const IJob& job, PushSource source, int sessionType) {
  const int type = int(vyr::numberAt(job.Get("PushType"), 0));
  const std::string body = textAt(job.Get("PushTQL"), 0);
  // The source changes even when the body is too short to give a push.
  if (source == PushSource::quotes && (type == 113 || type == 114))
    return {PushSource::quoteStream, bytePush(type, sessionType, body)};
  if (source == PushSource::quotes && type == 111) {
    // A view's bytes are in the job's body, not in PushTQL like those of the streams.
    auto push = bytePush(type, sessionType, job.body());
    const std::string viewId = textAt(job.Get("JobDataString"), 0);
    if (push && !viewId.empty()) push->viewId = screenText(viewId);
    return {source, push};
  }
  // A text over 65535 bytes is dropped whole, not cut; the push still goes out, with an empty
  // string.
  const std::string_view text = body.size() <= 65535 ? std::string_view(body) : std::string_view();
  return {source,
          Push{.type = type, .sessionType = sessionType, .data = QString::fromStdString(ix::recordToUtf8(text))}};
}
