// Functions over the bars themselves: prices, dates, other securities and what a chart answers.
#include <gtest/gtest.h>

#include <map>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

tag_BarInfo at(int date, int time = 0, float close = 1) {
  tag_BarInfo bar{.year = std::uint16_t(date / 10000),
                  .month = std::uint8_t(date / 100 % 100),
                  .day = std::uint8_t(date % 100),
                  .hour = std::uint8_t(time / 100),
                  .minute = std::uint8_t(time % 100)};
  bar.open = bar.high = bar.low = bar.close = bar.amount = bar.volume = close;
  return bar;
}

template <typename Number>
void put(std::vector<std::byte>& record, std::size_t offset, Number value) {
  record.resize(std::max(record.size(), offset + sizeof value));
  std::memcpy(record.data() + offset, &value, sizeof value);
}

// Answers with records by kind of data, and with bars by code.
struct Chart {
  std::map<int, std::vector<std::byte>> records;
  std::map<std::string, std::vector<tag_BarInfo>> bars;

  void answer(Calculation& calculation) {
    calculation.engine.SetDataCallbacks(
        [this](const DataQuestion& question, std::span<std::byte> buffer) {
          const std::string asked = std::to_string(question.setcode) + "_" + std::string(question.code);
          const auto answer = question.dataType <= period::highest
                                  ? std::as_bytes(std::span(bars[asked]))
                                  : std::as_bytes(std::span(records[question.dataType]));
          std::ranges::copy(answer.first(std::min(answer.size(), buffer.size())), buffer.begin());
          return answer.empty() ? 0 : std::max(1, int(answer.size() * std::size_t(question.count) / buffer.size()));
        },
        {}, {}, {});
    const CCalcContext& context = calculation.context;
    calculation.context.PrepareStock(TClibStr(context.szCode), context.nSetCode, context.nPeriod, calculation.bars, 1);
  }
};

}  // namespace

TEST(Prices, ComeInTheUnitsOfTheMarket) {
  struct Market {
    const char* code;
    int setcode;
    float volume, amount;
  };
  for (const Market& market :
       {Market{"600000", 1, 2, 200}, {"113001", 1, 200, 200}, {"999999", 1, 200, 200}, {"HSI", 27, 2e6f, 2e8f}}) {
    Calculation calculation({at(20240102, 0, 200)}, period::day, market.code, market.setcode);
    EXPECT_FLOAT_EQ(calculation.call("VOL")[0], market.volume) << market.code;
    EXPECT_FLOAT_EQ(calculation.call("AMOUNT")[0], market.amount) << market.code;
    EXPECT_EQ(calculation.call("VOLINSTK")[0], 0);
  }
}

TEST(Prices, OfFuturesHoldTheOpenInterest) {
  tag_BarInfo bar = at(20240102);
  bar.amount = std::bit_cast<float>(std::uint32_t(70000));
  Calculation calculation({bar}, period::day, "IFL8", 47);
  Chart chart;
  put(chart.records[data::finance], 200, char(0));
  put(chart.records[data::finance], 40, char(1));
  chart.answer(calculation);
  EXPECT_EQ(calculation.call("AMOUNT")[0], 70000);
  EXPECT_EQ(calculation.call("VOLINSTK")[0], 70000);
}

TEST(Prices, OfAnotherSecurityStandAtTheEnd) {
  Calculation calculation(Values{1, 2, 3});
  Chart chart;
  chart.bars["0_000014"] = {at(20240102, 0, 500), at(20240103, 0, 700)};
  chart.answer(calculation);
  calculation.context.bOther = true;
  calculation.context.szOther = "SZ000014";
  EXPECT_EQ(calculation.call("CLOSE"), Values({none, 500, 700}));
  EXPECT_EQ(calculation.call("VOL"), Values({none, 5, 7})) << "lots of the other security";
  EXPECT_EQ(calculation.call("DHIGH"), Values({none, 700, 700}));
  EXPECT_FALSE(calculation.context.bAbort);
  calculation.context.szOther = "SZ000015";
  EXPECT_EQ(calculation.call("CLOSE"), Values({none, none, none}));
  EXPECT_EQ(calculation.call("VOL"), Values({none, none, none}));
  EXPECT_FALSE(calculation.context.bAbort);
}

TEST(Prices, RunInOneDirection) {
  Calculation calculation(Values{10, 11, 12, 11, 11, 13});
  EXPECT_EQ(calculation.call("DCLOSE"), Values({12, 12, 12, 11, 11, 13}));
  EXPECT_EQ(calculation.call("DOPEN"), Values({10, 10, 10, 11, 11, 13}));
  EXPECT_EQ(calculation.call("DVOL"), Values({300, 300, 300, 200, 200, 100}));
}

TEST(Dates, OfBars) {
  Calculation calculation({at(20231231, 1500), at(20240101, 931), at(18991130)}, period::minutes5);
  const std::pair<const char*, Values> cases[] = {
      {"DATE", {1231231, 1240101, 1130}}, {"TIME", {1500, 931, 0}},
      {"TIME2", {150000, 93100, 0}},      {"PERIOD", {1, 1, 1}},
      {"TOTALFZNUM", {240, 240, 240}},
  };
  for (const auto& [name, expected] : cases) EXPECT_EQ(calculation.call(name), expected) << name;
  EXPECT_EQ(Calculation({at(20231231), at(20240101), at(20240107)}).call("WEEKDAY"), Values({0, 1, 0}));
  EXPECT_EQ(Calculation({at(20231231), at(20240101), at(20240107)}).call("WEEKOFYEAR"), Values({53, 1, 2}));
}

TEST(Dates, TurnIntoNumbersAndBack) {
  const std::tuple<const char*, float, float> cases[] = {
      {"DATETODAY", 901219, 0},       {"DATETODAY", 910101, 13},    {"DATETODAY", 1000229, 3359},
      {"DATETODAY", 1000230, none},   {"DATETODAY", 1001301, none}, {"DATETODAY", 1350101, none},
      {"DAYTODATE", 0, 901219},       {"DAYTODATE", 12, 901231},    {"DAYTODATE", 13, 910101},
      {"DAYTODATE", 3359, 1000229},   {"DAYTODATE", -1, none},      {"DAYTODATE", 100000, none},
      {"TIMETOSEC", 93000.4f, 34200}, {"TIMETOSEC", 96000, none},   {"TIMETOSEC", 240000, none},
      {"SECTOTIME", 34200, 93000},    {"SECTOTIME", 86400, none},   {"SECTOTIME", -2, none},
  };
  for (const auto& [name, argument, expected] : cases)
    EXPECT_EQ(Calculation(Values{1}).call(name, {{argument}})[0], expected) << name << " " << argument;
}

TEST(Dates, KnowHowLongTheMarketHasBeenOpen) {
  Calculation calculation(Values{1});
  EXPECT_EQ(calculation.call("FROMOPEN")[0], none) << "no chart";
  Chart chart;
  chart.answer(calculation);
  EXPECT_EQ(calculation.call("FROMOPEN")[0], 240) << "the chart doesn't know";
  put(chart.records[data::currentTime], 95, char(0));
  put(chart.records[data::currentTime], 76, 100500);
  EXPECT_EQ(calculation.call("FROMOPEN")[0], 36);
  put(chart.records[data::currentTime], 0, char(1));
  EXPECT_EQ(calculation.call("FROMOPEN")[0], 240) << "a quote of another day";
}

TEST(IndexSeries, StandBesideTheBarsOfTheirDay) {
  const std::tuple<const char*, int, const char*> indexes[] = {
      {"600000", 1, "1_999999"}, {"688001", 1, "1_000688"}, {"300001", 0, "0_399006"}, {"000001", 0, "0_399001"},
      {"399006", 0, "0_399006"}, {"00700", 31, "27_HSI"},   {"IF2401", 47, "47_IF"},
  };
  for (const auto& [code, setcode, index] : indexes) {
    Calculation calculation({at(20240102), at(20240103), at(20240104), at(20240105)}, period::day, code, setcode);
    Chart chart;
    chart.bars[index] = {at(20240101, 0, 1), at(20240102, 0, 2), at(20240104, 0, 4), at(20240105, 0, 0)};
    chart.answer(calculation);
    EXPECT_EQ(calculation.call("INDEXC"), Values({2, 0, 4, 4})) << code;
  }
}

TEST(IndexSeries, StandBesideTheBarsOfTheirMinutes) {
  Calculation calculation({at(20240102, 1040), at(20240102, 1045)}, period::minutes5);
  Chart chart;
  chart.bars["1_999999"] = {at(20240102, 935, 1), at(20240102, 1040, 2), at(20240102, 1045, 3)};
  chart.answer(calculation);
  EXPECT_EQ(calculation.call("INDEXC"), Values({2, 3}));
}

TEST(References, KnowSplitsAndDividends) {
  Calculation calculation({at(20240102), at(20240103), at(20240105), at(20240108)});
  Chart chart;
  chart.answer(calculation);
  for (const char* function : {"SPLIT", "DIVFACTOR"})
    EXPECT_EQ(calculation.call(function, {{1}, {0}}), Values(4, none)) << "the chart doesn't know them";
  std::vector<std::byte>& records = chart.records[data::exRights];
  const std::tuple<int, float, float> events[] = {{20240103, 5, 10}, {20240104, 0, 10}};
  for (const auto& [date, cash, bonus] : events) {
    const std::size_t start = records.size();
    put(records, start + 28, char(0));
    put(records, start + 8, date);
    put(records, start + 12, char(1));
    put(records, start + 13, cash);
    put(records, start + 21, bonus);
  }
  EXPECT_EQ(calculation.call("SPLIT", {{0}, {0}}), Values({0, 0.5f, 0.5f, 0.5f}));
  EXPECT_EQ(calculation.call("SPLIT", {{0}, {1}}), Values({0, 0.5f, 0.5f, 0.5f}));
  EXPECT_EQ(calculation.call("SPLITBARS", {{0}, {0}}), Values({none, 0, 1, 2}));
  EXPECT_EQ(calculation.call("SPLITBARS", {{1}, {0}}), Values({none, none, 1, 2}));
  EXPECT_EQ(calculation.call("DIVFACTOR", {{0}}), Values({0.25f, 0.5f, 1, 1}))
      << "no bar on the day of the second split";
  EXPECT_EQ(calculation.call("DIVFACTOR", {{2}}), Values({1, 2, 4, 4}));
}
