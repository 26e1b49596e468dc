// The shipped indicators give the values that investors know.
#include <gtest/gtest.h>

#include <cmath>

#include "formula/support/calculation.h"
#include "foundation/system/files.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "support/paths.h"

using namespace formula;
using namespace formula::test;

namespace {

// Rounds in double and narrows to float last, so 11.45999 becomes the float nearest to 11.46.
float fourDecimals(double price) { return float(std::round(price * 1e4) / 1e4); }

// Daily bars of a Shanghai share that goes up and down.
std::vector<tag_BarInfo> shareBars(int count) {
  std::vector<tag_BarInfo> bars;
  double previous = 10;
  for (int i = 0; i < count; ++i) {
    // The remainder runs through a cycle of 13 bars on top of a slow rise. Bar 59 has 413 % 13 =
    // 10, so it closes at 10 + 1 + 1.18 = 12.18.
    const double close = 10 + 0.1 * ((7 * i) % 13) + 0.02 * i;
    const double open = i == 0 ? 10 : previous + 0.03 * (i % 5 - 2);
    // Every month has 28 days and every year 336 bars, which keeps the dates valid and rising: bar
    // 59 falls on 4 March 2020, bar 336 on 1 January 2021.
    tag_BarInfo bar{
        .year = std::uint16_t(2020 + i / 336), .month = std::uint8_t(1 + i / 28 % 12), .day = std::uint8_t(1 + i % 28)};
    bar.open = fourDecimals(open);
    bar.close = fourDecimals(close);
    // High and low lie at least 0.05 beyond open and close, so no bar has a zero range.
    bar.high = fourDecimals(std::max(open, close) + 0.05 * (1 + i % 3));
    bar.low = fourDecimals(std::min(open, close) - 0.05 * (1 + (i + 1) % 3));
    bar.volume = float(100000 + 1000 * ((5 * i) % 17));
    bar.amount = float(bar.volume * close);
    bars.push_back(bar);
    previous = close;
  }
  return bars;
}

struct Indicator {
  const char* name;
  Values lastValues;  // with the default parameters
};

// The order is that of the engine's formulas, since the test pairs them by position. The values
// belong to the last of 60 bars and can be checked by hand: the last five closes, 11.9, 11.32,
// 12.04, 11.46 and 12.18, average 11.78, the first MA value; MTM starts with 12.18 - 11.34 = 0.84,
// the change over 12 bars. Lines marked none must have no value there.
const Indicator indicators[] = {
    {"MA", {11.78f, 11.67f, 11.58f, 11.1767f, none, none}},
    {"EMA", {11.8004f, 11.6993f, 11.5861f, 11.1857f}},
    {"BBI", {11.6994f}},
    {"ENE", {12.2409f, 10.8551f, 11.548f}},
    {"BOLLM", {11.58f, 12.3667f, 10.7933f}},
    {"分时图", {12.18f, 0}},
    {"VOL", {1060, 1062, 1073}},
    {"AMO", {129.108f, 125.146f, 125.242f}},
    {"MACD", {0.151007f, 0.134425f, 0.0331642f}},
    {"KDJ", {63.0093f, 54.4974f, 80.0331f}},
    {"RSI", {57.5631f, 54.7076f, 57.3891f}},
    {"BOLL", {11.58f, 12.3667f, 10.7933f}},
    {"SAR", {11.31f}},
    {"WR", {11.6438f, 11.0294f}},
    {"CCI", {145.023f}},
    {"DMI", {10.1821f, 5.21523f, 29.2754f, 28.7747f}},
    {"OBV", {-2970, -2597.67f}},
    {"BIAS", {4.28082f, 4.22133f, 5.5688f}},
    {"PSY", {50, 45.8333f}},
    {"ROC", {7.40741f, 1.79775f}},
    {"MTM", {0.84f, 0.19f}},
    {"TRIX", {0.155535f, 0.17745f}},
    {"DMA", {0.386f, 0.412f}},
    {"VR", {88.0968f, 87.7777f}},
    {"BRAR", {105.725f, 104.692f}},
    {"CR", {115.359f, 113.697f}},
    {"EMV", {0.270982f, 0.150189f}},
    {"ASI", {18.3677f, 19.4542f}},
    {"ATR", {0.87f, 0.862857f}},
    {"MFI", {50.6645f}},
};

// The lines of a shipped formula at the last bar.
Values lastValues(CMainCalcInterface& engine, const tag_INDEXINFO& record, const std::vector<tag_BarInfo>& bars) {
  CCalcContext context(engine);
  context.PrepareStock("600000", 1, period::day, bars, 0);
  std::vector<BlockPointer> blocks(CCalcContext::kMostLines);
  Values last;
  // The returned count says how many blocks hold a line. A count of zero or less gives an empty
  // result, which the caller's size check reports.
  for (int i = 0, count = context.CalcFormula(record, blocks); i < count; ++i)
    last.push_back(blocks[std::size_t(i)]->line().back());
  return last;
}

}  // namespace

// What charts show at first, by pane and kind of security: <key>FXTZB1_BREED_IDX</key> <string>VOL</string>.
TEST(BuiltInIndicators, SuitThePanesThatShowThemAtFirst) {
  CMainCalcInterface engine;
  ASSERT_TRUE(engine.Init(sourceFolder() + "/resources/home/syscfg", {}));
  const std::string panes = *foundation::readFile(sourceFolder() + "/resources/home/config/zbtype.dict");
  int names = 0;
  // Each pass moves on to the closing tag of the string just read, so the next search starts
  // behind it.
  for (std::size_t at = 0; (at = panes.find("<string>", at)) != std::string::npos;) {
    // The key is the nearest one before the string. The offsets 5 and 8 skip the opening tags
    // themselves.
    const std::size_t key = panes.rfind("<key>", at) + 5, begin = at + 8, end = at = panes.find("</string>", at);
    const std::string pane = panes.substr(key, panes.find('<', key) - key);
    const bool isMainChart = pane.starts_with("ZSTZBZT_") || pane.starts_with("FXTZB0_") || pane == "FXTZTCYZB";
    // The file is UTF-8, but formulas are looked up by names in the multibyte encoding, so the
    // list is converted before it is split.
    const TClibStr list = clibUtf8ToMultiByte(panes.substr(begin, end - begin));
    for (const std::string_view name : foundation::splitGbk(list, ',')) {
      const tag_INDEXINFO* record = engine.FindFormulaByName(0, name);
      ASSERT_TRUE(record) << pane << ": " << clibMultiByteToUtf8(name);
      EXPECT_EQ(record->nDrawMode == 1, isMainChart) << pane << ": " << clibMultiByteToUtf8(name);
      ++names;
    }
  }
  // Without this the test would also pass if the scan found no names at all.
  EXPECT_GT(names, 50);
}

TEST(BuiltInIndicators, GiveTheKnownValues) {
  CMainCalcInterface engine;
  ASSERT_TRUE(engine.Init(sourceFolder() + "/resources/home/syscfg", {}));
  // A formula added to or dropped from the shipped set needs the same change in the table above.
  ASSERT_EQ(engine.GetFormulaCount(0), int(std::size(indicators)));
  const auto bars = shareBars(60), manyBars = shareBars(300);
  for (int number = 0; number < int(std::size(indicators)); ++number) {
    const Indicator& indicator = indicators[number];
    tag_INDEXINFO& record = *engine.GetFormula(0, number);
    EXPECT_EQ(record.acCode.ToUTF8(), indicator.name);
    ASSERT_EQ(engine.CompileFormula(record), 1) << indicator.name << ": " << engine.GetCompileError().detail.ToUTF8();
    const Values values = lastValues(engine, record, bars);
    // Stops here on a mismatch, as the loop below indexes the expected values by the calculated
    // lines.
    ASSERT_EQ(values.size(), indicator.lastValues.size()) << indicator.name;
    for (std::size_t line = 0; line < values.size(); ++line)
      EXPECT_NEAR(values[line], indicator.lastValues[line], std::abs(indicator.lastValues[line]) * 1e-4)
          << indicator.name << " line " << line;
    // With 300 bars the numbers differ, so only the presence of a value is compared: a line marked
    // none must stay empty however long the history is.
    const Values later = lastValues(engine, record, manyBars);
    for (std::size_t line = 0; line < later.size(); ++line)
      EXPECT_EQ(isValid(later[line]), isValid(indicator.lastValues[line])) << indicator.name << " line " << line;
  }
}

// Closes climb from 10 to 29, so the falling side of the money flow is zero. The result must still
// be 100, not an invalid value from dividing by that zero.
TEST(BuiltInIndicators, MoneyFlowIsAtItsTopWhenNoBarFell) {
  CMainCalcInterface engine;
  ASSERT_TRUE(engine.Init(sourceFolder() + "/resources/home/syscfg", {}));
  Values closes;
  for (int i = 0; i < 20; ++i) closes.push_back(10.0f + float(i));
  // Works on a copy, which leaves the engine's own record as it was.
  tag_INDEXINFO record = *engine.FindFormulaByName(0, "MFI");
  EXPECT_FLOAT_EQ(runFormula(engine, record, dailyBars(closes)).at(0).back(), 100);
}
