#include "ui/trading/grid/submission_run.h"

void SubmissionRun::start(std::vector<Submission> submissions, Callback<> onAnswer,
                          std::function<void(const RunResult&)> onEnd) {
  if (submissions.empty()) return;
  const auto run = std::make_shared<SubmissionRun>();
  run->m_result.confirmed = int(submissions.size());
  run->m_submissions = std::move(submissions);
  run->m_onAnswer = std::move(onAnswer);
  run->m_onEnd = std::move(onEnd);
  sendNext(run);
}

void SubmissionRun::sendNext(const std::shared_ptr<SubmissionRun>& run) {
  const Submission& next = run->m_submissions[run->m_ncurindex];
  next.request.send(next.function, TradeReply(run, &SubmissionRun::OnTradeRecv, run));
}

void SubmissionRun::OnTradeRecv(const TradeResult& result, const std::shared_ptr<SubmissionRun>& run) {
  RunResult& counts = run->m_result;
  const Submission& sent = run->m_submissions[run->m_ncurindex++];
  for (const TradeRowPtr& row : sent.rows) {
    row->hasFailed = result.outcome == TradeOutcome::refused;
    if (mayHaveActed(result.outcome)) row->settle();
  }
  counts.last = sent.name;
  if (result.isDone()) {
    ++counts.m_nsuc;
  } else if (result.outcome == TradeOutcome::refused) {
    ++counts.m_nfail;
    if (!counts.m_errinfo.isEmpty()) counts.m_errinfo += '\n';
    if (counts.confirmed > 1 && !sent.name.isEmpty()) counts.m_errinfo += sent.name + ": ";
    counts.m_errinfo += result.reason;
  } else {
    counts.end = result.outcome;
    counts.stopReason = result.reason;
  }
  run->m_onAnswer();
  if (counts.end == TradeOutcome::done && run->m_ncurindex < run->m_submissions.size()) return sendNext(run);
  run->m_onEnd(counts);
}

QString stoppedRunText(const QString& business, const RunResult& result) {
  if (result.end == TradeOutcome::done) return {};
  QString text = result.unknown() ? kOutcomeUnknownText.toString() : "未登录或连接已断开,未提交\n" + result.stopReason;
  if (result.confirmed == 1) return (business + ' ' + result.last).trimmed() + ":\n" + text;
  text += QString("\n\n共%1笔,已提交%2笔,失败%3笔").arg(result.confirmed).arg(result.m_nsuc).arg(result.m_nfail);
  if (result.unknown()) text += ",结果未知1笔" + (result.last.isEmpty() ? QString() : "(" + result.last + ")");
  text += QString(",未发送%1笔").arg(result.confirmed - result.m_ntotalnum());
  return result.m_nfail > 0 ? text + ",失败原因是:\n" + result.m_errinfo : text;
}

QString runSummary(const QString& business, const RunResult& result) {
  if (result.end != TradeOutcome::done) return stoppedRunText(business, result);
  const int sent = result.m_ntotalnum();
  if (result.m_nfail == sent)
    return business + QString("处理失败,发送%1笔,失败%1笔,原因是:\n").arg(sent) + result.m_errinfo;
  const QString counts = QString("发送%1笔,成功%2笔").arg(sent).arg(result.m_nsuc);
  if (result.m_nfail == 0) return business + "已提交" + (sent == 1 ? QString() : "," + counts);
  return business + "已提交,部分申请处理失败," + counts + QString(",失败%1笔,原因是:\n").arg(result.m_nfail) +
         result.m_errinfo;
}
