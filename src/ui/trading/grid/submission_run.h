// Several confirmed requests, sent one after the other and counted: cancels, subscriptions, extensions.
//
//   std::vector<Submission> confirmed;                     // made before the question is asked
//   for (const TradeRowPtr& row : checkedRows()) confirmed.push_back({requestFor(*row), 202, {row}});
//   ...
//   submit(confirmed, [](const RunResult& result) { return runSummary("新股申购申请", result); });   // of `TradeGrid`
//
// A run keeps itself and its requests alive: sorting, marking, refreshing or closing the list doesn't affect it. A
// refusal is counted and the run goes on. It stops at a request whose outcome is unknown and at one that can't be sent.
// Rows whose request was refused or not sent keep their marks.
#pragma once

#include <functional>
#include <vector>

#include "trading/trade_request.h"
#include "ui/trading/grid/trade_rows.h"

struct Submission {
  TradeRequest request;
  int function = 0;
  TradeRows rows{};  // whose marks and edits it carries out
  QString name{};    // tells it from the others in a report, such as "600000 蓝豆电子"
};

struct RunResult {
  int confirmed = 0;
  int m_nsuc = 0, m_nfail = 0;  // done, refused
  QString m_errinfo{};          // the broker's reasons; of several requests a line each, with the name
  QString last{};               // the name of the request that was answered last, or at which the run stopped
  // `done` when every request was answered; else `unknown` or `notSent`, of the request at which the run stopped.
  TradeOutcome end = TradeOutcome::done;
  QString stopReason{};  // why that one wasn't sent

  int unknown() const { return end == TradeOutcome::unknown; }
  int m_ntotalnum() const { return m_nsuc + m_nfail + unknown(); }  // sent
  bool mayHaveActed() const { return m_nsuc > 0 || unknown() > 0; }
};

class SubmissionRun {
 public:
  // `onAnswer` comes after each answer, `onEnd` once; neither comes for an empty list.
  static void start(std::vector<Submission> submissions, Callback<> onAnswer,
                    std::function<void(const RunResult&)> onEnd);

 private:
  static void sendNext(const std::shared_ptr<SubmissionRun>& run);
  static void OnTradeRecv(const TradeResult& result, const std::shared_ptr<SubmissionRun>& run);

  std::vector<Submission> m_submissions;
  size_t m_ncurindex = 0;
  RunResult m_result;
  Callback<> m_onAnswer;
  std::function<void(const RunResult&)> m_onEnd;
};

// What the user is told of a run that has stopped early, with the counts so far; empty for any other.
QString stoppedRunText(const QString& business, const RunResult& result);
// That, or "新股申购申请已提交,发送3笔,成功3笔" and its like for the `business` "新股申购申请".
QString runSummary(const QString& business, const RunResult& result);
