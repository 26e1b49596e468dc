// One security and its bars while formulas run over them: all that function bodies may see.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "formula/engine/bar.h"
#include "formula/engine/block.h"
#include "formula/engine/dates_and_periods.h"
#include "formula/functions/frame/host_records.h"
#include "formula/functions/frame/money_flow_record.h"
#include "foundation/text/byte_text.h"

class CMainCalcInterface;
struct tag_INDEXINFO;

namespace formula {

struct Instruction;
struct Program;

// What a trading system decided at a bar: the bits of its signals.
struct SignalWord {
  std::int32_t signals = 0;
  std::int32_t reserved = 0;
};

}  // namespace formula

class CCalcContext {
 public:
  static constexpr int kMostLines = 100;

  explicit CCalcContext(CMainCalcInterface& engine) : engine(engine) {}
  CCalcContext(const CCalcContext&) = delete;

  CMainCalcInterface& engine;  // callbacks, texts and formulas

  // The security, as `PrepareStock` describes it.
  TClibStr szCode;
  int nSetCode = 0;
  int nPeriod = formula::period::day;
  int nAdjust = 0;                       // prices: 0 as traded, 1 adjusted forward, 2 backward
  std::span<const tag_BarInfo> pBars;    // oldest first; they belong to the caller
  int nBars = 0;                         // the length of every series
  std::uint64_t range1 = 0, range2 = 0;  // times of the first and the last bar, as `DataQuestion::from`
  formula::FinanceRecord finance;
  formula::TradingTimes times;

  // What the caller may give with it.
  std::span<formula::SignalWord> pSignals;  // one a bar, or none
  std::uint64_t tradingHost = 0;
  std::int32_t nRunTag = 0;

  // What function bodies say and leave to each other.
  bool bAbort = false;     // the run fails
  bool bSkipRest = false;  // the run ends here, with the lines it has
  bool bOther = false;     // price functions read the bars of `szOther`, as in 000014$CLOSE
  TClibStr szOther;
  static constexpr bool bTail = false;             // always false: there is no mode that calculates only the last bars
  std::vector<tag_BarInfo> fetchBars;              // bars of other securities
  std::vector<formula::MoneyFlowRecord> levelTwo;  // one a bar, once they are loaded
  const formula::Instruction* instruction = nullptr;  // the one that is executed

  // A block of lines, every value invalid; null, and the user is told, when a run takes too much memory. It returns to
  // the pool when the last pointer to it is dropped, or by `ReleaseOutputLines`.
  formula::BlockPointer AllocOutputLines(int lines = 1);
  // The same with uninitialised values: for callers that write them all.
  formula::BlockPointer takeLines(int lines);
  void ReleaseOutputLines(formula::BlockPointer& block) { block.reset(); }

  // `fetchBars` holds at least `count` records, all zero.
  void ReserveBars(int count);

  // The context for calculations over another security; made on first use.
  CCalcContext& EnsureSubContext();

  // Describes a security, and asks the chart for its finance record. `bars` outlive the calculation.
  int PrepareStock(std::string_view code, int setcode, int periodCode, std::span<const tag_BarInfo> bars,
                   int adjustment);

  // Runs a formula: `lines` gets the block of each output line, or null where the run ended before it. Gives the
  // number of lines, and -1 when it failed, when there is no such formula, and when it is already running here or in
  // an outer context: two formulas can refer to each other.
  int CalcFormula(int kind, int number, std::span<formula::BlockPointer> lines);
  int CalcFormula(const tag_INDEXINFO& record, std::span<formula::BlockPointer> lines);

  // The same bar by bar: over the first bar, the first two, and so on. Gives the lines of the last run.
  int CalcFormulaByBars(int kind, int number, std::span<formula::BlockPointer> lines, const bool& stop);

  // Asks the chart; `data` is as long as `count` records. Gives the number of records, 0 without an answer.
  // An empty code is the own security or, for bars, the referenced one.
  int FetchData(int dataType, std::span<std::byte> data, int count, std::string_view code = {}, int setcode = -1) const;

  // A line of another formula over the same bars; null when there is none. For the evaluator.
  formula::BlockPointer lineOfFormula(std::string_view name, std::string_view line);

 private:
  void setBars(std::span<const tag_BarInfo> bars);
  bool mayRun(const tag_INDEXINFO& record) const;

  std::unique_ptr<CCalcContext> sub_;
  const CCalcContext* outer_ = nullptr;
  std::vector<const tag_INDEXINFO*> running_;
  // Lines of formulas that others refer to, kept until the outermost run ends.
  std::map<const tag_INDEXINFO*, std::vector<formula::BlockPointer>> referenced_;
};
