/*
 * Runs CalcChip on a pool thread, one request at a time, and takes the result back on the main
 * thread. Requests that arrive meanwhile replace each other in m_newest, and OnCalcResult launches
 * the last of them.
 */
#include "ui/charts/kline/chips/chip_memo.h"

#include <QThreadPool>
#include <algorithm>

#include "platform/base/timers.h"

void ChipMemo::ask(std::span<const Analyse_Unit> bars, const ChipOptions& options) {
  if (m_newest && m_newest->options == options && std::ranges::equal(m_newest->bars, bars)) return;
  m_newest = std::make_shared<Request>(Request{{bars.begin(), bars.end()}, options});
  if (!m_running) launch();
}

void ChipMemo::forget() {
  m_newest.reset();
  // The running task isn't stopped: its result is dropped on arrival, and m_running stays set
  // until then, which keeps `ask` from starting a second.
  m_dropsRunning = true;
  m_result = std::make_shared<ChipDistribution>();
}

void ChipMemo::launch() {
  m_running = m_newest;
  m_dropsRunning = false;
  QThreadPool::globalInstance()->start([request = m_running, reply = Callback<Result>(this, &ChipMemo::OnCalcResult)] {
    onMainThread(reply, Result(std::make_shared<ChipDistribution>(CalcChip(request->bars, request->options))));
  });
}

// A result is shown even if a newer request is waiting; else the picture would freeze while the pointer moves.
void ChipMemo::OnCalcResult(const Result& result) {
  const bool isNewest = std::exchange(m_running, nullptr) == m_newest;
  if (!m_dropsRunning) m_result = result;
  if (m_newest && !isNewest) launch();
  onResult();
}
