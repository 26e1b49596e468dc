// Reads every cell of an answer of 60 columns. Wanted: at most five times as long as one walk over its bytes in GBK
// steps, and ten times the rows in ten times the time.
#include <benchmark/benchmark.h>

#include "foundation/text/gbk_steps.h"
#include "ix/record.h"

namespace {

// Writes an answer through the record class once, then times two ways over the same text.
// WalkBytes goes through it character by character and sets the yardstick; ReadCells parses it and
// fetches each cell by its field id. The writer and the reader agree on ids 101 to 160, so a
// change of the numbering has to reach both.
constexpr int kColumns = 60;

std::string answer(std::int64_t rows) {
  CIXCommon record;
  record.CreateStructToHostWrite("203", 256 << 20, 0x912);
  for (int i = 1; i <= kColumns; ++i) {
    const ix::FieldInfo info{.fieldId = std::uint16_t(100 + i), .name = TClibStr::FromUTF8("成交数量")};
    record.AddFieldDynamic(info.fieldId, &info);
  }
  const TClibStr name = TClibStr::FromUTF8("浦发银行");
  for (std::int64_t row = 0; row < rows; ++row) {
    // Columns 0, 5, 10 and so on hold the name, 12 of the 60. Its four characters take 8 bytes in
    // GBK, as many as the number, so the cells are equally long.
    for (int i = 0; i < kColumns; ++i) record.AddItemValue(i % 5 == 0 ? name.view() : std::string_view("12345.67"));
    record.AddEOL();
  }
  record.SetReturn(0, {}, int(rows));
  return record.GetBuffer();
}

void WalkBytes(benchmark::State& state) {
  const std::string text = answer(state.range(0));
  for (auto _ : state) {
    std::size_t characters = 0;
    // The step is 1 or more bytes depending on the character at i, so the walk cannot skip ahead
    // without looking at it.
    for (std::size_t i = 0; i < text.size(); i += foundation::gbkCharacterSize(text, i)) ++characters;
    benchmark::DoNotOptimize(characters);
  }
  state.SetBytesProcessed(state.iterations() * std::int64_t(text.size()));
}

void ReadCells(benchmark::State& state) {
  const std::string text = answer(state.range(0));
  for (auto _ : state) {
    // The record is built anew in each pass, so taking in the text counts along with reading the
    // cells.
    CIXCommon record;
    record.CreateStructToNodeRead("203", text);
    for (bool more = record.MoveToLine(1); more; more = record.MoveNext())
      for (std::uint16_t id = 101; id <= 100 + kColumns; ++id) benchmark::DoNotOptimize(record.GetItemValueFromID(id));
  }
  state.SetItemsProcessed(state.iterations() * state.range(0) * kColumns);
  state.SetBytesProcessed(state.iterations() * std::int64_t(text.size()));
}

BENCHMARK(WalkBytes)->Arg(2000)->Unit(benchmark::kMicrosecond);
BENCHMARK(ReadCells)->Arg(2000)->Arg(20000)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
