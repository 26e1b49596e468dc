// One run of a formula for a chart's pane.
//
//   const auto calculation = engine.NewIndexCalc();
//   calculation->SetData(code, setcode, period::day, bars, adjustment);
//   std::array<OutputBuffer, 3> lines;                        // as many as the formula has
//   for (OutputBuffer& line : lines) line = calculation->GetOutLineBuf(bars.size());
//   calculation->Calc(0, record->nIndexNo, lines);
//   ...
//   for (const OutputBuffer& line : lines) calculation->ReleaseOutLineBuf(line);
//
// The buffer of an output line holds six lines of n numbers: a plain series fills the first, drawings fill more. Two
// words follow: the kind of drawing, 0 for a plain series, and how many lines it fills. Only `Calc` writes there: it
// clears what the run before has filled and no more.
#pragma once

#include <span>
#include <string_view>
#include <vector>

#include "formula/engine/bar.h"
#include "formula/engine/calculation_context.h"

namespace formula {

using OutputBuffer = std::span<float>;

// The buffers that charts borrow, used again and again.
class LineBuffers {
 public:
  OutputBuffer take(std::size_t bars);
  void giveBack(OutputBuffer buffer);  // others than borrowed ones are ignored

 private:
  struct Buffer {
    std::vector<float> values;
    bool isLent = false;
  };
  std::vector<Buffer> buffers_;
};

enum class CalculationMode { allBars, barByBar };

}  // namespace formula

class CIndexCalc {
 public:
  explicit CIndexCalc(CMainCalcInterface& engine) : engine_(engine), context_(engine) {}

  // Gives the number of bars; 0, and the old ones stay, for none or for a period outside 0 to 24. They belong to the
  // caller and outlive the calculation.
  // `adjustment`: 0 prices as traded, 1 adjusted forward, 2 backward.
  int SetData(std::string_view code, int setcode, int periodCode, std::span<const tag_BarInfo> bars, int adjustment);

  formula::OutputBuffer GetOutLineBuf(std::size_t bars);
  void ReleaseOutLineBuf(formula::OutputBuffer buffer);

  // Fills the buffers of the output lines and gives their number; -1 when the formula fails. What isn't computed is
  // invalid, so that it draws nothing. A trading system is run bar by bar, with a signal word a bar that outlives it.
  // A negative number ends such a run.
  int Calc(int kind, int number, std::span<const formula::OutputBuffer> buffers,
           formula::CalculationMode mode = formula::CalculationMode::allBars,
           std::span<formula::SignalWord> signals = {}, int runTag = 0);

 private:
  void copyLine(const formula::Block* block, formula::OutputBuffer buffer) const;

  CMainCalcInterface& engine_;
  CCalcContext context_;
  TClibStr code_;
  int setcode_ = 0, period_ = 0, adjustment_ = 0;
  std::span<const tag_BarInfo> bars_;
  bool stop_ = false;
};
