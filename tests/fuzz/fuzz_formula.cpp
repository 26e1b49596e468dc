// Formulas that somebody sends: the compiler takes any text, and what it accepts runs.
#include <cstdint>
#include <cstdlib>
#include <string_view>
#include <vector>

#include "formula/engine/calculation_context.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/series.h"

namespace {

std::vector<tag_BarInfo> someBars() {
  std::vector<tag_BarInfo> bars;
  for (int i = 0; i < 12; ++i) {
    tag_BarInfo bar{.year = 2024, .month = 2, .day = std::uint8_t(20 + i % 9)};
    // The closes run 10, 12, 14, 11, 13 and start again, which keeps them between the low of 9 and
    // the high of 16.
    bar.open = bar.close = 10 + float(i * 7 % 5);
    bar.high = 16;
    bar.low = 9;
    bar.amount = 1e9f;
    bar.volume = 1e7f;
    bars.push_back(bar);
  }
  return bars;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  // A new engine for each input, so that no formula or error is left from the one before.
  CMainCalcInterface engine;
  tag_INDEXINFO other;
  other.acCode = "KDJ";
  other.lpszDefTxt = "K:50;D:K+1;";
  engine.AddUserFormula(&other);

  tag_INDEXINFO record;
  record.acCode = "X";
  record.aPara = {{.acParaName = "N", .nDefault = 3}};
  record.lpszDefTxt = TClibStr(reinterpret_cast<const char*>(data), size);
  const bool accepted = engine.CompileFormula(record);
  const SuperAnaly& error = engine.GetCompileError();
  // The returned value, the error code and the compiled program must tell the same story: success
  // means code 0 and a program, failure means neither.
  if (accepted != (error.code == 0) || accepted != bool(record.program)) std::abort();
  if (!accepted) {
    const std::size_t end = std::size_t(error.start) + std::size_t(error.length);
    // A refusal needs a text, and the place it marks must lie within the source: with 10 bytes,
    // start 8 and length 2 pass, length 3 does not. Starts from 32767 on are exempt from the range
    // test.
    if (error.detail.IsEmpty() || (error.start < 32767 && end > size)) std::abort();
    return 0;
  }
  const std::vector<tag_BarInfo> bars = someBars();
  CCalcContext context(engine);
  context.PrepareStock("600000", 1, formula::period::day, bars, 0);
  std::vector<formula::BlockPointer> lines(CCalcContext::kMostLines);
  if (context.CalcFormula(record, lines) > record.nLineNum()) std::abort();
  // Lines without a block are skipped. A float differs from itself only when it is NaN, so a
  // single NaN in a result stops the run.
  for (const formula::BlockPointer& line : lines)
    if (line)
      for (const float value : line->all())
        if (value != value) std::abort();
  return 0;
}
