// Runs programs: one instruction after the other, each for the whole series. A result goes back to the pool after its
// last reader, so that the memory in use follows the widest expression and not the length of the formula.
#include <algorithm>

#include "formula/engine/calculation_context.h"
#include "formula/engine/program.h"
#include "formula/engine/signal_filter.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/period_conversion.h"

using namespace formula;

namespace {

constexpr int kDeepestRun = 8;

// One run of one program in a context.
class Run {
 public:
  // Context, record and program are held by reference and must outlive the run. blocks_ has one
  // place per instruction, filled as the run goes on.
  Run(CCalcContext& context, const tag_INDEXINFO& record, const Program& program)
      : context_(context), record_(record), program_(program), blocks_(program.instructions.size()) {}

  // False when a function gave up or the memory ended.
  bool execute();
  // The entry in `lines` is the number of an instruction. Its block is null when bSkipRest ended
  // the run before that instruction.
  BlockPointer line(std::size_t number) const { return blocks_[std::size_t(program_.lines[number])]; }

 private:
  bool compute(const Instruction& instruction, BlockPointer& result);
  BlockPointer number(float value);
  BlockPointer copy(const Block& source);
  BlockPointer callFunction(const Instruction& instruction);
  float parameter(const Instruction& instruction) const;
  void releaseRead(int number);

  CCalcContext& context_;
  const tag_INDEXINFO& record_;
  const Program& program_;
  std::vector<BlockPointer> blocks_;
  std::vector<const Block*> operands_;
};

bool Run::execute() {
  for (int number = 0; number < int(program_.instructions.size()); ++number) {
    const Instruction& instruction = program_.instructions[std::size_t(number)];
    context_.instruction = &instruction;
    if (!compute(instruction, blocks_[std::size_t(number)]) || context_.bAbort) return false;
    // Counts as success: what has been computed so far stays available to line().
    if (context_.bSkipRest) return true;
    releaseRead(number);
  }
  return true;
}

bool Run::compute(const Instruction& instruction, BlockPointer& result) {
  switch (instruction.kind) {
    case Instruction::Kind::security:
      context_.bOther = true;
      context_.szOther = instruction.text;
      return true;
    case Instruction::Kind::number:
    case Instruction::Kind::text: result = number(instruction.number); break;
    case Instruction::Kind::parameter: result = number(parameter(instruction)); break;
    case Instruction::Kind::store: result = copy(*blocks_[std::size_t(instruction.operands[0])]); break;
    case Instruction::Kind::function: result = callFunction(instruction); break;
    case Instruction::Kind::formulaOutput:
      // The context keeps the block of lineOfFormula for further references, so the copy protects
      // it from the period conversion below. A reference without a result gets a newly allocated
      // block instead of ending the run.
      if (const BlockPointer line = context_.lineOfFormula(instruction.text, instruction.line))
        result = copy(*line);
      else
        result = context_.AllocOutputLines();
      break;
  }
  if (!result) return false;
  // The conversion works in place, after which the block no longer counts as a plain number.
  // Instructions without a function convert by lastOfPeriod.
  if (instruction.period != period::none) {
    ConvertToPeriod(context_, result->line(), instruction.period,
                    instruction.function ? instruction.function->periodMode : lastOfPeriod);
    result->isNumber = false;
  }
  return true;
}

BlockPointer Run::number(float value) {
  const BlockPointer block = context_.takeLines(1);
  if (!block) return nullptr;
  std::ranges::fill(block->line(), value);
  block->isNumber = true;
  return block;
}

BlockPointer Run::copy(const Block& source) {
  const BlockPointer block = context_.takeLines(source.lines());
  if (!block) return nullptr;
  std::ranges::copy(source.all(), block->all().begin());
  block->kind = source.kind;
  block->isNumber = source.isNumber;
  return block;
}

BlockPointer Run::callFunction(const Instruction& instruction) {
  const Function& function = *instruction.function;
  operands_.clear();
  for (const int operand : instruction.operands) operands_.push_back(blocks_[std::size_t(operand)].get());
  // A drawing among the operands is passed on: the first one with a kind above 0 is copied, and
  // the body does not run.
  if (function.shape == Shape::drawingOperation || function.passesDrawings)
    for (const Block* operand : operands_)
      if (operand->kind > 0) return copy(*operand);
  const ShapeFacts facts = factsOf(function.shape);
  // Depends on the order of Shape: operators have to stand from `operation` on.
  const bool isOperator = function.shape >= Shape::operation;
  const BlockPointer block = isOperator ? context_.takeLines(1) : context_.AllocOutputLines(facts.lines);
  if (!block) return nullptr;
  function.body(context_, *block, Arguments(operands_));
  block->kind = facts.kind;
  // A constant stays one through operators, as in 2 * 3. One operand that is no number ends that,
  // and so does a function that is no operator.
  block->isNumber = isOperator && std::ranges::all_of(operands_, &Block::isNumber);
  return block;
}

float Run::parameter(const Instruction& instruction) const {
  if (instruction.parameter >= record_.aPara.size()) return kInvalid;
  const tag_ParaInfo& parameter = record_.aPara[instruction.parameter];
  // Values in use are kept per period code, 0 to 24; outside that range the default applies.
  const bool hasPeriod = context_.nPeriod >= 0 && context_.nPeriod <= period::highest;
  return hasPeriod ? parameter.afValue[std::size_t(context_.nPeriod)] : parameter.nDefault;
}

void Run::releaseRead(int number) {
  const auto& instructions = program_.instructions;
  const auto release = [&](int block) {
    // When instruction 5 reads 2 and 3, whose last readers are 5 and 8, block 2 goes now and block
    // 3 waits. An operand read twice, as in X * X, is reset twice, which does nothing more.
    if (instructions[std::size_t(block)].lastReader == number) blocks_[std::size_t(block)].reset();
  };
  // A result that names its own instruction as last reader has no later one and goes at once.
  release(number);
  for (const int operand : instructions[std::size_t(number)].operands) release(operand);
}

}  // namespace

// Follows the chain of outer contexts, so a formula that comes back to itself through others is
// refused, and so is a ninth nested run. Records are told apart by address.
bool CCalcContext::mayRun(const tag_INDEXINFO& record) const {
  int depth = 0;
  for (const CCalcContext* context = this; context; context = context->outer_) {
    if (std::ranges::count(context->running_, &record)) return false;
    depth += int(context->running_.size());
  }
  return depth < kDeepestRun;
}

// Gives the number of lines handed over, or -1. After a failure all of `lines` is null, because
// blocks are passed on only once the run has succeeded.
int CCalcContext::CalcFormula(const tag_INDEXINFO& record, std::span<BlockPointer> lines) {
  std::ranges::fill(lines, nullptr);
  const std::shared_ptr<const Program> program = record.program;  // lives on when the formula is compiled anew
  if (!program || !mayRun(record)) return -1;
  running_.push_back(&record);
  bAbort = bSkipRest = bOther = false;
  Run run(*this, record, *program);
  const bool succeeded = run.execute();
  instruction = nullptr;
  running_.pop_back();
  // Nested runs share the lines of referenced formulas. They are dropped with the outermost run,
  // so that the next one, perhaps on other bars, computes them afresh.
  if (running_.empty()) referenced_.clear();
  if (!succeeded) return -1;
  const std::size_t count = std::min(program->lines.size(), lines.size());
  for (std::size_t i = 0; i < count; ++i) lines[i] = run.line(i);
  if (program->filtersSignals) filterSignals(lines.first(count), pSignals, nBars);
  return int(count);
}

int CCalcContext::CalcFormula(int kind, int number, std::span<BlockPointer> lines) {
  const tag_INDEXINFO* record = engine.GetFormula(kind, number);
  return record ? CalcFormula(*record, lines) : -1;
}

// The first reference runs the whole formula; later ones take its lines from referenced_. A failed
// run is kept too, as null lines, and is not tried again before the outermost run ends.
BlockPointer CCalcContext::lineOfFormula(std::string_view name, std::string_view line) {
  const tag_INDEXINFO* record = engine.findReferenced(name);
  if (!record) return nullptr;
  auto known = referenced_.find(record);
  if (known == referenced_.end()) {
    // Save the state of the referring run, so that it continues unchanged and keeps its signal words.
    const auto outer = std::tuple(instruction, bAbort, bSkipRest, bOther, std::exchange(pSignals, {}));
    std::vector<BlockPointer> lines(kMostLines);
    CalcFormula(*record, lines);
    std::tie(instruction, bAbort, bSkipRest, bOther, pSignals) = outer;
    known = referenced_.emplace(record, std::move(lines)).first;
  }
  const int number = CMainCalcInterface::findLine(*record, line);
  return number < 0 ? nullptr : known->second[std::size_t(number)];
}

// Computes the formula on the first bar, then on the first two and so on, so that each run sees no
// later bars. `lines` holds the result of the last run. Without bars, or when stopped before the
// first, it gives -1.
int CCalcContext::CalcFormulaByBars(int kind, int number, std::span<BlockPointer> lines, const bool& stop) {
  const std::span<const tag_BarInfo> all = pBars;
  std::vector<SignalWord> ownSignals;
  const std::span<SignalWord> given = pSignals;
  // One set of signal words serves all the runs. ownSignals ends with this call, so pSignals has
  // to be set back below.
  if (given.empty()) pSignals = ownSignals = std::vector<SignalWord>(all.size());
  int count = -1;
  for (std::size_t bars = 1; bars <= all.size() && !stop; ++bars) {
    setBars(all.first(bars));
    count = CalcFormula(kind, number, lines);
    if (count < 0) break;
  }
  pSignals = given;
  return count;
}
