// A compiled formula: instructions in the order of execution, each computing all bars at once.
#pragma once

#include <cstdint>
#include <vector>

#include "formula/engine/dates_and_periods.h"
#include "formula/engine/function_table.h"
#include "foundation/text/byte_text.h"

namespace formula {

struct Instruction {
  enum class Kind : std::uint8_t {
    number,         // `number`
    text,           // `number`, its place in the engine's list of texts
    parameter,      // value in use of parameter `parameter`
    function,       // `function` of `operands`
    store,          // a copy of its operand
    security,       // the functions up to the next `$` read the bars of `text`
    formulaOutput,  // line `line` of the formula `text`
  };

  Kind kind = Kind::number;
  std::uint8_t period = period::none;  // the result is turned into values of this longer period
  std::uint8_t parameter = 0;
  float number = 0;
  const Function* function = nullptr;
  std::vector<int> operands = {};  // instructions before this one
  TClibStr text = {};              // of a plug-in's function its name
  TClibStr line = {};
  int lastReader = 0;  // the last instruction that reads the result; its own number when none does

  friend bool operator==(const Instruction&, const Instruction&) = default;
};

struct Program {
  std::vector<Instruction> instructions;
  std::vector<int> lines;  // the instruction of each output line; all are different
  bool filtersSignals = false;
};

}  // namespace formula
