// Functions that need more of the chart than its own security: blocks, level-2 days, positions.
#include <gtest/gtest.h>

#include <map>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

// The block "B" of three shares, of which 600002 begins later and lacks a day. The chart shows 600000.
struct BlockHost : testing::Test {
  BlockHost() {
    // The later day goes first: with the first bar erased before it, index 2 would be 4 January.
    // Of {1, 20, 1, 40} the bars of 2 and 4 January remain, 20 and 40.
    members["600002"].erase(members["600002"].begin() + 2);
    members["600002"].erase(members["600002"].begin());
    engine.SetDataCallbacks(std::bind_front(&BlockHost::answer, this), {}, std::bind_front(&BlockHost::list, this), {});
    addFormula("PRICE", "A:1;B:C;");
  }

  // Copies bytes because an offset such as 61 is not aligned for a float. A string literal binds
  // as an array, so its closing null is written too.
  template <class Value>
  static void put(std::span<std::byte> bytes, std::size_t offset, const Value& value) {
    std::memcpy(&bytes[offset], &value, sizeof value);
  }

  // Returns the number of records; a code without bars gets an empty series and so 0. Position 3
  // is given only for IF2401 in market 47, which proves that both were taken from the answer on
  // the traded security.
  int answer(const DataQuestion& question, std::span<std::byte> room) {
    const std::string code(question.code);
    switch (question.dataType) {
      case data::quote: return put(room, 2, 10.0f), 1;
      // 600001 weighs three times as much as the others, so HORCALC with weight 2 gives (10 + 3 *
      // 30) / 4 = 25 at bar 0, where 600002 has no bar yet.
      case data::finance: return put(room, 61, code == "600001" ? 3e4f : 1e4f), 1;
      case data::tradedSecurity: return put(room, 4, 12.5f), put(room, 8, std::int16_t(47)), put(room, 10, "IF2401"), 1;
      case data::position:
        return put(room, 44, code == "IF2401" && question.setcode == 47 ? 3 : -1), put(room, 92, 1e10), 1;
      case data::levelTwoDay: return give(days, room);
      default: return give(members[code], room);
    }
  }
  // Copies only the records that fit into the room but returns how many there are.
  template <class Record>
  static int give(const std::vector<Record>& records, std::span<std::byte> room) {
    for (std::size_t i = 0; i < std::min(records.size(), room.size() / sizeof(Record)); ++i)
      put(room, i * sizeof(Record), records[i]);
    return int(records.size());
  }
  // Knows only block 'B'. Byte 87 picks the form of the answer: 5 gets the bare count, other
  // values the count and three codes 15 bytes apart.
  int list(int type, std::span<const std::byte> request, std::span<std::byte> room) {
    if (type != 8 || request.size() != 89 || char(request[33]) != 'B') return 0;
    if (int(request[87]) == 5) return put(room, 1004, 3), 1;
    put(room, 1008, 3);
    put(room, 1012,
        "\001"
        "600000"),
        put(room, 1027,
            "\001"
            "600001"),
        put(room, 1042,
            "\001"
            "600002");
    return 1;
  }

  void addFormula(const char* name, const char* source) {
    tag_INDEXINFO record;
    record.acCode = name, record.lpszDefTxt = source;
    ASSERT_TRUE(engine.AddUserFormula(&record));
  }
  // The chart's bars are those in members, so a test that edits them edits the chart.
  Values line(const std::string& expression, int periodCode = period::day) {
    tag_INDEXINFO record;
    record.lpszDefTxt = TClibStr("X:" + expression + ";");
    return runFormula(engine, record, members["600000"], periodCode).at(0);
  }

  CMainCalcInterface engine;
  std::map<std::string, std::vector<tag_BarInfo>> members{{"600000", dailyBars({10, 20, 10, 5})},
                                                          {"600001", dailyBars({30, 15, 30, 6})},
                                                          {"600002", dailyBars({1, 20, 1, 40})}};
  std::vector<MoneyFlowRecord> days;
};

}  // namespace

TEST_F(BlockHost, LinesOtherSecuritiesUpWithItsOwnBars) {
  // SELF asks for SELF on another share, which would recur without end; no value is expected.
  addFormula("SELF", "A:CALCSTOCKINDEX('SH600001','SELF',1);");
  const Values nothing(4, none);
  for (const auto& [expression, values] : std::vector<std::pair<std::string, Values>>{
           {"CALCSTOCKINDEX('SH600002','PRICE',2)", {none, 20, 20, 40}},
           {"CALCSTOCKINDEX('SH600002','PRICE',3)", nothing},
           {"CALCSTOCKINDEX('SH600009','PRICE',2)", nothing},
           {"CALCSTOCKINDEX('SH600001','SELF',1)", nothing},
           {"BLOCKSETNUM('B')", {3, 3, 3, 3}},
           {"BLOCKSETNUM('X')", nothing},
           {"INSORT('B','PRICE',2,0)", {2, 1, 3, 3}},
           {"INSORT('B','PRICE',2,1)", {1, 2, 1, 1}},
           {"INSUM('B','PRICE',2,0)", {40, 55, 60, 51}},
           {"INSUM('B','PRICE',1,1)", {2.0f / 3, 1, 1, 1}},
           {"INSUM('B','PRICE',2,3)", {10, 15, 10, 5}},
           {"INSUM('B','PRICE',2,4)", {1, 0, 1, 2}},
           {"HORCALC('B',103,0,0)", {40, 55, 60, 51}},
           {"HORCALC('B',103,2,0)", {25, 17, 24, 12.6f}},
           {"HORCALC('B',105,1,0)", {1, 1, 3, 2}},  // a fall is a value, and the own change counts
       })
    EXPECT_EQ(line(expression), values) << expression;
}

TEST_F(BlockHost, MergesLevel2DaysIntoBars) {
  for (const int date : {20231229, 20240101, 20240103}) {
    MoneyFlowRecord& day = days.emplace_back(MoneyFlowRecord{.date = date});
    // A figure is its index plus 0.25, so an expected 23.25 tells that figure 23 was read.
    for (int figure = 0; figure < MoneyFlowRecord::figureCount; ++figure) day.figures[figure] = float(figure) + 0.25f;
    day.figures[MoneyFlowRecord::averageBid] = 0;
  }
  // 2 January has no day and gets none, whereas the last bar, which has none either, still shows a
  // figure.
  EXPECT_EQ(line("L2_AMO(1,2)"), (Values{23.25f, none, 23.25f, 23.25f}));
  EXPECT_EQ(line("TRADEINNUM")[0], 69);  // 33.25 + 35.25, rounded
  EXPECT_EQ(line("ACTOUTVOL")[0], 41);
  EXPECT_EQ(line("AVGBIDPX")[0], 10) << "the bar's low";
  EXPECT_EQ(line("L2_VOL(0,4)")[0], none);
  EXPECT_EQ(line("TRADENUM", period::minutes5)[0], none);

  days.push_back(days.back());
  days.back().date = 20240104;
  // With 2 and 3 January gone from the chart, its last bar takes in the days of 3 and 4 January.
  // BIDCANCELVOL adds them up, CUR_BUYORDER does not.
  members["600000"].erase(members["600000"].begin() + 1, members["600000"].begin() + 3);
  EXPECT_EQ(line("BIDCANCELVOL", period::week), (Values{38.25f, 2 * 38.25f + 43.25f}));
  EXPECT_EQ(line("CUR_BUYORDER", period::week), (Values{43.25f, 43.25f}));
}

TEST_F(BlockHost, ReportsThePositionOfTheTradedSecurity) {
  EXPECT_EQ(line("TOTALPOSITION")[3], 3);
  EXPECT_EQ(line("CLOSEPROFIT")[0], 1e10f);
  EXPECT_EQ(line("MARGINRATE")[0], 12.5f);
  engine.SetDataCallbacks({}, {}, {}, {});
  EXPECT_EQ(line("TOTALPOSITION")[3], 0);
}
