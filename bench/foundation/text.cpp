// Text and JSON of the core, each against a known library in the same run.
#include <benchmark/benchmark.h>
#include <iconv.h>
#include <json/json.h>
#include <malloc.h>

#include <climits>
#include <sstream>

#include "foundation/config/json/json_parser.h"
#include "foundation/text/gbk.h"

namespace {

// A quote list as services send it: names, codes and prices.
const std::string& quotesInUtf8() {
  // Built by the first call and then shared by reference, so the benchmarks read the same text.
  // Rows are added until 10,000,000 bytes are reached; the first has code 600000 and volume
  // 60000000.
  static const std::string text = [] {
    std::string json = "{\"rows\": [";
    for (int i = 0; json.size() < 10'000'000; ++i) {
      const std::string number = std::to_string(600000 + i);
      if (i > 0) json += ",";
      json +=
          "{\"code\": \"" + number + "\",\"name\": \"浦发银行·東方\",\"price\": 12.34,\"volume\": " + number + "00}";
    }
    return json + "]}";
  }();
  return text;
}

const TClibStr& quotesInGbk() {
  static const TClibStr text = TClibStr::FromUTF8(quotesInUtf8());
  return text;
}

// Almost pure Chinese, unlike the quotes, which are mostly ASCII. One round of the four names is
// 58 bytes in UTF-8 and 40 in GBK, so this text is shorter in GBK than the loop's limit.
const TClibStr& namesInGbk() {
  static const TClibStr text = [] {
    std::string names;
    while (names.size() < 10'000'000) names += "平安银行,万科企业,国农科技,东方海外国际,";
    return TClibStr::FromUTF8(names);
  }();
  return text;
}

// The callers pass the size of their input, not of what they produce. The same quotes have fewer
// bytes in GBK than in UTF-8, so compare our JSON with JsonCpp by time rather than by bytes per
// second.
void countBytes(benchmark::State& state, size_t size) {
  state.SetBytesProcessed(int64_t(state.iterations()) * int64_t(size));
}

void gbkToUtf8(benchmark::State& state, const TClibStr& text) {
  for (auto _ : state) benchmark::DoNotOptimize(text.ToUTF8());
  countBytes(state, text.view().size());
}

void gbkToUtf8WithIconv(benchmark::State& state, const TClibStr& text) {
  const iconv_t converter = iconv_open("UTF-8", "GBK");
  for (auto _ : state) {
    // A two-byte GBK character becomes at most three bytes of UTF-8 and ASCII stays one byte, so
    // half as much again is enough: 40 bytes get room for 61. With less room iconv would stop
    // early and fail.
    std::string out(text.view().size() * 3 / 2 + 1, '\0');
    // iconv wants a pointer to non-const input, though it only moves the pointer and leaves the
    // text alone.
    char* from = const_cast<char*>(text.c_str());
    char* to = out.data();
    size_t fromLeft = text.view().size(), toLeft = out.size();
    if (iconv(converter, &from, &fromLeft, &to, &toLeft) == size_t(-1)) state.SkipWithError("iconv failed");
    // iconv counts toLeft down as it writes, so the difference is the length of the result.
    out.resize(out.size() - toLeft);
    benchmark::DoNotOptimize(out);
  }
  iconv_close(converter);
  countBytes(state, text.view().size());
}

void readJson(benchmark::State& state) {
  for (auto _ : state)
    if (!clibJsonParseText(quotesInGbk())) state.SkipWithError("not read");
  countBytes(state, quotesInGbk().view().size());
}

void readJsonWithJsoncpp(benchmark::State& state) {
  const std::unique_ptr<Json::CharReader> reader(Json::CharReaderBuilder().newCharReader());
  const std::string& text = quotesInUtf8();
  for (auto _ : state) {
    // A new root for each pass, so freeing the parsed tree is part of the time.
    Json::Value root;
    if (!reader->parse(text.data(), text.data() + text.size(), &root, nullptr)) state.SkipWithError("not read");
  }
  countBytes(state, text.size());
}

void writeJson(benchmark::State& state) {
  // Parsed once before the loop; only the writing is timed.
  const JsonHandle root = clibJsonParseText(quotesInGbk());
  for (auto _ : state) benchmark::DoNotOptimize(clibJsonToText(root));
  countBytes(state, quotesInGbk().view().size());
}

void writeJsonWithJsoncpp(benchmark::State& state) {
  Json::Value root;
  std::istringstream(quotesInUtf8()) >> root;
  Json::StreamWriterBuilder builder;
  builder["indentation"] = "";
  builder["emitUTF8"] = true;
  for (auto _ : state) benchmark::DoNotOptimize(Json::writeString(builder, root));
  countBytes(state, quotesInUtf8().size());
}

// Looks up the member that was added last. Runs with 6 and 6,000 members show how the lookup grows
// with the size of the object.
void findMember(benchmark::State& state) {
  const JsonHandle root = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  const int members = int(state.range(0));
  for (int i = 0; i < members; ++i) clibJsonNewChild(root, std::to_string(i), JT_STRING);
  const std::string last = std::to_string(members - 1);
  for (auto _ : state) benchmark::DoNotOptimize(clibJsonGetChild(root, last));
}

// Appends 13 characters at a time until the length is reached: for 1,000,000 that is 76,924
// appends and 1,000,012 characters. If growing the text copied it at each append, the run ten
// times as long would take far more than ten times the time.
void buildText(benchmark::State& state) {
  for (auto _ : state) {
    TClibStr text;
    while (text.GetLength() < state.range(0)) text += "600000|12.34|";
    benchmark::DoNotOptimize(text);
  }
  countBytes(state, size_t(state.range(0)));
}

}  // namespace

BENCHMARK_CAPTURE(gbkToUtf8, names, namesInGbk());
BENCHMARK_CAPTURE(gbkToUtf8WithIconv, names, namesInGbk());
BENCHMARK_CAPTURE(gbkToUtf8, json, quotesInGbk());
BENCHMARK_CAPTURE(gbkToUtf8WithIconv, json, quotesInGbk());
BENCHMARK(readJson);
BENCHMARK(readJsonWithJsoncpp);
BENCHMARK(writeJson);
BENCHMARK(writeJsonWithJsoncpp);
BENCHMARK(findMember)->Arg(6)->Arg(6000);
BENCHMARK(buildText)->Arg(1'000'000)->Arg(10'000'000);

int main(int argc, char** argv) {
  // Freed memory stays with the process, or the first one to use it again would be measured fetching it.
  mallopt(M_TRIM_THRESHOLD, INT_MAX);
  // Blocks under 32 MiB come from the heap instead of a mapping of their own, which free would
  // hand back to the system at once. The texts of about 10 MB here fall under that limit.
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  benchmark::Initialize(&argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}
