#include "formula/engine/calculation_context.h"

#include <algorithm>

#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/host_data.h"

using namespace formula;

namespace {

std::uint64_t timeOf(const tag_BarInfo& bar) {
  return std::uint64_t(bar.year) | std::uint64_t(bar.month) << 16 | std::uint64_t(bar.day) << 24 |
         std::uint64_t(bar.hour) << 32 | std::uint64_t(bar.minute) << 40 | std::uint64_t(bar.second) << 48;
}

// Where the chart delivers no trading times, the exchanges of the mainland have theirs and all others clock minutes:
// else a whole day would be one five-minute period.
TradingTimes tradingTimes(const FinanceRecord& finance, int setcode) {
  TradingTimes times;
  for (std::size_t i = 0; i < times.segments.size(); ++i)
    times.segments[i] = {finance.u16(15 + 4 * i), finance.u16(17 + 4 * i)};
  times.start = finance.u16(31);
  times.end = finance.u16(33);
  times.delay = finance.u16(35);
  if (times.minutes() > 0) return times;
  const bool mainland = setcode >= 0 && setcode <= 2;
  times.segments = mainland ? std::array<TradingTimes::Segment, 4>{{{570, 690}, {780, 900}}}
                            : std::array<TradingTimes::Segment, 4>{{{0, 1440}}};
  return times;
}

}  // namespace

void CCalcContext::setBars(std::span<const tag_BarInfo> bars) {
  pBars = bars;
  nBars = int(bars.size());
  range1 = bars.empty() ? 0 : timeOf(bars.front());
  range2 = bars.empty() ? 0 : timeOf(bars.back());
  levelTwo.clear();
}

int CCalcContext::PrepareStock(std::string_view code, int setcode, int periodCode, std::span<const tag_BarInfo> bars,
                               int adjustment) {
  szCode = TClibStr(code);
  nSetCode = setcode;
  nPeriod = periodCode;
  nAdjust = adjustment;
  bAbort = bSkipRest = bOther = false;
  setBars(bars);
  finance = fetchRecord<FinanceRecord>(*this);
  times = tradingTimes(finance, setcode);
  return nBars;
}

BlockPointer CCalcContext::AllocOutputLines(int lines) {
  BlockPointer block = takeLines(lines);
  if (block) std::ranges::fill(block->all(), kInvalid);
  return block;
}

BlockPointer CCalcContext::takeLines(int lines) {
  BlockPointer block = engine.blocks().take(pBars.size(), lines);
  if (const MessageCallback& show = engine.facts().message; !block && show) {
    const std::string name = running_.empty() ? std::string() : running_.back()->acCode.ToUTF8();
    show("运算[" + name + "]时出错,请优化此公式,适当减少输出线!");
  }
  return block;
}

void CCalcContext::ReserveBars(int count) { fetchBars.assign(std::size_t(std::max(count, 0)), {}); }

CCalcContext& CCalcContext::EnsureSubContext() {
  if (!sub_) {
    sub_ = std::make_unique<CCalcContext>(engine);
    sub_->outer_ = this;
  }
  return *sub_;
}

int CCalcContext::FetchData(int dataType, std::span<std::byte> data, int count, std::string_view code,
                            int setcode) const {
  if (count < 1) return 0;
  const std::size_t recordSize = data.size() / std::size_t(count);
  DataQuestion question = questionOf(*this, dataType);
  question.count = question.last = count;
  TClibStr other;
  if (!code.empty()) {
    question.code = code;
  } else if (bOther && dataType <= period::highest) {
    ParseMarketCode(szOther, question.setcode, other);
    question.code = other;
  }
  if (setcode != -1 && setcode != 255) question.setcode = setcode;
  return askHost(*this, question, data, recordSize);
}
