#include "formula/engine/chart_calculation.h"

#include <algorithm>

#include "formula/engine/storage/formula_store.h"

namespace formula {
namespace {

constexpr std::size_t kLines = 6;
constexpr std::size_t sizeFor(std::size_t bars) { return bars * kLines + 2; }

}  // namespace

OutputBuffer LineBuffers::take(std::size_t bars) {
  const auto isFree = [](const Buffer& buffer) { return !buffer.isLent; };
  auto free = std::ranges::find_if(
      buffers_, [&](const Buffer& buffer) { return isFree(buffer) && buffer.values.size() == sizeFor(bars); });
  if (free == buffers_.end()) {
    free = std::ranges::find_if(buffers_, isFree);
    if (free == buffers_.end()) free = buffers_.emplace(buffers_.end());
    free->values.resize(sizeFor(bars));
    free->values.back() = kLines;  // none is clear yet
  }
  free->isLent = true;
  return free->values;
}

void LineBuffers::giveBack(OutputBuffer buffer) {
  for (Buffer& each : buffers_)
    if (each.isLent && each.values.data() == buffer.data()) each.isLent = false;
}

}  // namespace formula

using namespace formula;

int CIndexCalc::SetData(std::string_view code, int setcode, int periodCode, std::span<const tag_BarInfo> bars,
                        int adjustment) {
  if (periodCode < 0 || periodCode > period::highest || bars.empty()) return 0;
  code_ = TClibStr(code);
  setcode_ = setcode;
  period_ = periodCode;
  adjustment_ = adjustment;
  bars_ = bars;
  return int(bars.size());
}

OutputBuffer CIndexCalc::GetOutLineBuf(std::size_t bars) { return engine_.lineBuffers().take(bars); }
void CIndexCalc::ReleaseOutLineBuf(OutputBuffer buffer) { engine_.lineBuffers().giveBack(buffer); }

int CIndexCalc::Calc(int kind, int number, std::span<const OutputBuffer> buffers, CalculationMode mode,
                     std::span<SignalWord> signals, int runTag) {
  if (number < 0) {
    stop_ = true;
    return 0;
  }
  std::vector<BlockPointer> lines(CCalcContext::kMostLines);
  int count = -1;
  if (!bars_.empty()) {
    stop_ = false;
    context_.PrepareStock(code_, setcode_, period_, bars_, adjustment_);
    context_.nRunTag = runTag;
    context_.pSignals = signals.size() >= bars_.size() ? signals.first(bars_.size()) : std::span<SignalWord>();
    count = mode == CalculationMode::barByBar ? context_.CalcFormulaByBars(kind, number, lines, stop_)
                                              : context_.CalcFormula(kind, number, lines);
  }
  for (std::size_t i = 0; i < buffers.size(); ++i)
    copyLine(count < 0 || i >= lines.size() ? nullptr : lines[i].get(), buffers[i]);
  return count;
}

void CIndexCalc::copyLine(const Block* block, OutputBuffer buffer) const {
  if (buffer.size() < sizeFor(bars_.size())) return;
  if (block && block->bars() != bars_.size()) block = nullptr;  // a run that was stopped ends before the last bar
  const OutputBuffer words = buffer.last(2);
  const Series values = block ? block->all() : Series();
  const std::size_t filledBefore = std::size_t(words[1]) * (buffer.size() / kLines);
  std::ranges::copy(values, buffer.begin());
  if (filledBefore > values.size()) std::ranges::fill(buffer.first(filledBefore).subspan(values.size()), kInvalid);
  words[0] = block ? float(block->kind) : 0;
  words[1] = block ? float(block->lines()) : 0;
}
