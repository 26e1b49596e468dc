// Turns the source of a formula into a program and its output lines, or tells what is wrong and where.
#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "formula/engine/compile_error.h"
#include "formula/engine/plug_ins.h"
#include "formula/engine/program.h"
#include "formula/engine/storage/formula_record.h"
#include "formula/engine/syntax.h"
#include "formula/engine/text_list.h"

namespace formula {

struct CompilerSurroundings {
  TextList& texts;  // takes the texts of the formula
  const PlugInSlots& plugIns;
  // Whether a formula has an output line of this name: `none`, or what is wrong with it.
  std::function<Fault(std::string_view formula, std::string_view line)> findLine;
};

struct Compiled {
  std::shared_ptr<const Program> program = {};  // null when something is wrong
  std::vector<tag_LineInfo> lines = {};
  SuperAnaly error = {};
};

// Also text that somebody sends can be compiled: it takes a limited amount of memory and depth.
Compiled compileFormula(const tag_INDEXINFO& record, const CompilerSurroundings& surroundings);

// What the user reads of a fault; `word` is GBK.
TClibStr describeFault(Fault fault, std::string_view word = {}, int number = 0);

// The name of an output line as records hold it.
TClibStr lineName(std::string_view name);

}  // namespace formula
