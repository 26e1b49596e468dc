// Computes chips off the main thread and remembers the result. One computation runs at a time; of the requests that
// come meanwhile only the newest is served, and one that repeats the last costs nothing. Main thread only.
#pragma once

#include <memory>

#include "platform/base/callback.h"
#include "ui/charts/kline/chips/chip_distribution.h"

class ChipMemo : public Receiver {
 public:
  Callback<> onResult;

  void ask(std::span<const Analyse_Unit> bars, const ChipOptions& options);  // the bars are copied
  // Drops the result, and the one that is under way.
  void forget();

  // Of an earlier request while `isBusy`; empty before the first.
  const ChipDistribution& result() const { return *m_result; }
  bool isBusy() const { return m_running != nullptr; }

 private:
  struct Request {
    std::vector<Analyse_Unit> bars;
    ChipOptions options;
  };
  using Result = std::shared_ptr<const ChipDistribution>;

  void launch();
  void OnCalcResult(const Result& result);

  std::shared_ptr<const Request> m_newest, m_running;
  bool m_dropsRunning = false;
  Result m_result = std::make_shared<ChipDistribution>();
};
