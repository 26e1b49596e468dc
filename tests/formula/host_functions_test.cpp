// Functions over texts, and over what a chart knows beside the bars: identity, finance, live quote, external data.
#include <gtest/gtest.h>

#include <map>

#include "formula/engine/signal_filter.h"
#include "formula/functions/frame/numbered_items.h"
#include "formula/support/calculation.h"
#include "support/byte_fixtures.h"

using namespace formula;
using namespace formula::test;

namespace {

// Returns a string of its own, since the view would dangle once the temporary TClibStr is gone.
std::string inGbk(std::string_view text) { return std::string(TClibStr::FromUTF8(text).view()); }

// A chart of eight days, from 1 January 2024 on, that answers with records by their kind.
struct Host {
  explicit Host(const char* code = "600000", int setcode = 1) : code(code), setcode(setcode) {
    engine.SetDataCallbacks(
        [this](const DataQuestion& question, std::span<std::byte> buffer) { return answer(question, buffer); }, {}, {},
        {});
  }

  // A count of -1 asks how many items there are, and nothing is written. Otherwise the record size
  // follows from the buffer: 400 bytes for 2 records make 200 each. Longer items are cut, and
  // bytes beyond a shorter one stay as they were. The result is the number of items held, which
  // may exceed the number asked for.
  int answer(const DataQuestion& question, std::span<std::byte> buffer) {
    // Finance questions are not noted, so that they can't replace the question a test wants to
    // look at. The code is copied into a string that outlasts the call.
    if (question.dataType != data::finance) last = {std::string(question.code), question};
    // A kind that no test has filled gets an empty list here and so answers 0.
    const std::vector<std::string>& items = records[question.dataType];
    if (question.count == -1 || items.empty()) return int(items.size());
    const std::size_t size = buffer.size() / std::size_t(question.count);
    for (std::size_t i = 0; i < std::min(items.size(), std::size_t(question.count)); ++i)
      std::memcpy(buffer.data() + i * size, items[i].data(), std::min(size, items[i].size()));
    return int(items.size());
  }

  // The values of the formula's first line; empty when it fails.
  Values line(const std::string& source, int periodCode = period::day) {
    tag_INDEXINFO record;
    record.lpszDefTxt = TClibStr::FromUTF8(source);
    const auto lines = runFormula(engine, record, bars, periodCode, code, setcode);
    return lines.empty() ? Values() : lines.front();
  }
  // Bar 7 is the last of the eight. If the formula fails, `at` throws instead of reading beyond an
  // empty line.
  float value(const std::string& expression) { return line("X:" + expression + ";").at(7); }
  // A text travels through a formula as a number under which the engine keeps it. The engine is a
  // member and outlives the run, so the text can still be looked up afterwards.
  std::string text(const std::string& expression) {
    const TClibStr* found = engine.texts().find(truncated(value(expression)));
    return found ? found->ToUTF8() : "(none)";
  }

  const char* code;
  int setcode;
  CMainCalcInterface engine;
  std::vector<tag_BarInfo> bars = dailyBars({10, 11, 12, 11, 10, 11, 12, 13});
  std::map<int, std::vector<std::string>> records;
  std::pair<std::string, DataQuestion> last;  // with its code
};

}  // namespace

TEST(Texts, AreCutJoinedAndCompared) {
  Host host;
  // SUBSTR counts from 1: a start of 0 is taken as 1, and one beyond the end as the last
  // character. In the REF case each bar has its own text, and the bar before the last closed at
  // 12, hence 12.0元. A number that stands for no text, such as the 0 in STRCAT('a',0), adds
  // nothing.
  for (const auto& [expression, text] :
       std::vector<std::pair<std::string, std::string>>{{"SUBSTR('abcde',0,3)", "abc"},
                                                        {"SUBSTR('abcde',4,10)", "de"},
                                                        {"SUBSTR('abcde',9,1)", "e"},
                                                        {"SUBSTR('abcde',2,0)", ""},
                                                        {"STRCAT('收:',CON2STR(C,7))", "收:13.0000"},
                                                        {"STRCAT('a',0)", "a"},
                                                        {"STRSPACE('a')", "a "},
                                                        {"CON2STR(DRAWNULL,2)", "-"},
                                                        {"REF(VARCAT(VAR2STR(C,1),'元'),1)", "12.0元"},
                                                        {"VARCAT(IF(ISLASTBAR,0,'a'),'b')", "b"}})
    EXPECT_EQ(host.text(expression), text) << expression;
  // STRLEN counts bytes, two for each of these characters, and STRCMP answers 1 for equal texts,
  // unlike its namesake in C. The second byte of 東 in GBK is that of '|', so a search byte by byte
  // would wrongly find it.
  for (const auto& [expression, value] : std::vector<std::pair<std::string, float>>{{"STRLEN('一二三')", 6},
                                                                                    {"STR2CON('-2.5x')", -2.5f},
                                                                                    {"STRCMP('a','a')", 1},
                                                                                    {"STRCMP('a','b')", 0},
                                                                                    {"FINDSTR('多头开仓','开仓')", 1},
                                                                                    {"FINDSTR('東','|')", 0},
                                                                                    {"FINDSTR('a',99999)", none}})
    EXPECT_EQ(host.value(expression), value) << expression;
}

TEST(Identity, ComesFromProfileAndExtras) {
  Host host;
  host.records[data::finance] = {inGbk("蓝豆电子")};
  host.records[data::profile] = {ByteFixture(200).text(8, inGbk("蓝豆电子")).text(81, inGbk("电子")).u32(151, 21)};
  // Each of the two lists holds one code, which is why GNBKZSCODE(2) finds nothing.
  host.records[data::extras] = {ByteFixture(512).u8(115, 1).u8(116, 1).u32(117, 880501).u32(121, 880801)};
  for (const auto& [expression, text] : std::vector<std::pair<std::string, std::string>>{{"CODE", "600000"},
                                                                                         {"STKNAME", "蓝豆电子"},
                                                                                         {"HYBLOCK", "电子"},
                                                                                         {"HYZSCODE", "880021"},
                                                                                         {"DYBLOCK", "(none)"},
                                                                                         {"GNBKZSCODE(1)", "880501"},
                                                                                         {"GNBKZSCODE(2)", "(none)"},
                                                                                         {"FGBKZSCODE(1)", "880801"},
                                                                                         {"DPZSNAME", "上证指数"}})
    EXPECT_EQ(host.text(expression), text) << expression;
  // The weights 1, 2, 4 and 8 show each answer in the sum: 13 = 1 + 4 + 8, so just CODELIKE('601')
  // is false.
  EXPECT_EQ(host.value("CODELIKE('600')+2*CODELIKE('601')+4*NAMELIKE('蓝')+8*NAMEINCLUDE('电')"), 13);
  // The value doesn't matter here. What counts is that the question goes out under the code of the
  // industry's index, 880021, and not under the share's own.
  host.value("HYSYL");
  EXPECT_EQ(host.last.first, "880021");
  EXPECT_EQ(Host("00700", 31).text("DPZSNAME"), "恒生指数");
  EXPECT_EQ(Host("300001", 0).text("DPZSCODE"), "399006");
}

TEST(Identity, AsksAboutBlocks) {
  Host host;
  std::string asked;
  // Notes the request, whose bytes need not outlast the call, and answers with a count of 3 at
  // offset 1 and the names, parted by '|', at offset 3.
  const auto blocks = [&](int, std::span<const std::byte> request, std::span<std::byte> answer) {
    asked.assign(reinterpret_cast<const char*>(request.data()), request.size());
    const std::string bytes = ByteFixture(20).u8(0, 1).u16(1, 3).text(3, inGbk("東|b|c"));
    std::memcpy(answer.data(), bytes.data(), bytes.size());
    return 1;
  };
  host.engine.SetDataCallbacks({}, {}, blocks, {});
  // The separators become spaces, but the equal byte inside 東 must stay or the character would
  // break.
  EXPECT_EQ(host.text("FGBLOCK"), "東 b c");
  EXPECT_EQ(asked, std::string(ByteFixture(89).u16(0, 1).text(2, "600000").u16(84, 4).u8(86, 2).u16(87, 2)));
  // 4 is the 3 that the answer gives as its count, plus 1 for being in the block.
  EXPECT_EQ(host.value("GNBLOCKNUM+INBLOCK('ab')"), 4);
  // INBLOCK asked last, so `asked` holds its request. The length 3 keeps the closing zero in the
  // expected string, which would otherwise end at "ab".
  EXPECT_EQ(asked.substr(33, 3), std::string("ab\0", 3));
}

TEST(Finance, AndLiveQuoteItemsHaveTheirUnits) {
  Host host;
  host.records[data::finance] = {
      ByteFixture(201).f32(49, 2000).f32(61, 5000).f32(81, 1000).f32(89, 200).f32(121, 50).f32(165, 500).f32(185,
                                                                                                             0.2f)};
  host.records[data::quote] = {ByteFixture(103).f32(2, 10).f32(55, 10.5f).f32(79, 10.5f).u32(34, 30).u32(38, 60)};
  host.records[data::fiveLevels] = {ByteFixture(161).f32(155, 2.5f).u32(137, 7)};
  host.records[data::extendedQuote] = {ByteFixture(512).u32(140, 30814).u32(244, std::uint32_t(-20240101))};
  // Several values are worked out from the records. DYNAINFO(14) is (10.5 - 10) / 10 = 0.05,
  // BUYVOL - SELLVOL is 60 - 30 and would turn negative if the two were swapped, and 30814 splits
  // into 3, 08 and 14, which the last formula joins to 3 * 1000 + 8 * 100 + 14 = 3814.
  for (const auto& [expression, value] : std::vector<std::pair<std::string, float>>{
           {"CAPITAL", 20},         {"TOTALCAPITAL", 50},
           {"VOL/CAPITAL*100", 5},  {"MINDIFF", 0.00001f},
           {"FINANCE(3)", 1},       {"FINANCE(9)", 75},
           {"FINANCE(37)", 2},      {"FINANCE(38)", 0.1f},
           {"FINANCE(39)", 50000},  {"FINANCE(40)", 20000},
           {"FINANCE(41)", 40000},  {"FINANCE(60)", 1},
           {"FINANCE(88)", none},   {"FINANCE(89)>300", 1},
           {"DYNAINFO(7)", 10},     {"DYNAINFO(12)", 0},
           {"DYNAINFO(14)", 0.05f}, {"DYNAINFO(18)", none},
           {"DYNAINFO(37)", 0.05f}, {"DYNAINFO(39)", 50},
           {"DYNAINFO(51)", 0.5f},  {"DYNAINFO(63)", 0.025f},
           {"DYNAINFO(86)", 7},     {"MAINZSHQ(1,9)", 2.5f},
           {"BUYVOL-SELLVOL", 30},  {"SHAPE_SHORT*1000+SHAPE_MID*100+SHAPE_LONG", 3814}})
    EXPECT_FLOAT_EQ(host.value(expression), value) << expression;
  // Without a quote the whole formula fails and has no lines, whereas the expressions below run
  // and give gaps.
  EXPECT_TRUE(Host().line("X:BUYVOL;").empty()) << "it needs a quote";
  // Missing data must not read as a number. FINANCE(9) and DYNAINFO(12) are also in the list
  // above, where records make them 75 and 0. The last but one shows that a gap in MINDIFF carries
  // on through the arithmetic.
  for (const char* unanswered :
       {"DYNAINFO(8)",   "DYNAINFO(12)", "DYNAINFO(62)",     "DYNAINFO(64)",         "MAINZSHQ(1,0)",
        "MAINZSHQ(1,8)", "SHAPE_LONG",   "FINANCE(4)",       "FINANCE(7)",           "FINANCE(9)",
        "FINANCE(33)",   "FINANCE(42)",  "FINANCE(52)",      "MULTIPLIER",           "LOCALDAYNUM",
        "INBLOCK('a')",  "GNBLOCKNUM",   "BLOCKSETNUM('a')", "HORCALC('a',103,0,0)", "GETNAMEOFCODE(1,'600001')",
        "C-5*MINDIFF",   "COST(50)"})
    EXPECT_EQ(Host().value(unanswered), none) << unanswered;
}

TEST(Finance, AndLiveQuoteKnowExactlyTheItemsWithACaption) {
  Host host;
  // A known item gives a line even without records, if only of gaps, so an empty line means that
  // the formula was refused. Asking for exactly one caption also catches an item that is listed
  // twice.
  for (const auto& [name, captions] : {std::pair{"FINANCE", financeCaptions()}, {"DYNAINFO", liveQuoteCaptions()}})
    for (int item = 0; item <= 112; ++item)
      EXPECT_EQ(!host.line("X:" + std::string(name) + "(" + std::to_string(item) + ");").empty(),
                std::ranges::count(captions, item, &ItemCaption::number) == 1)
          << name << " " << item;
}

TEST(TradeSignals, AreNotedAndLookedBackAt) {
  Calculation calculation(Values{10, 11, 12, 13, 14, 15});
  // The context refers to these words without owning them, so they must live as long as the calls
  // below.
  std::vector<SignalWord> words{{}, {signal::buyShort | signal::buy}, {}, {signal::sell}, {}, {}};
  calculation.context.pSignals = words;
  // A signal counts from the bar after it. The buy on bar 1 shows from bar 2, and bar 3 still
  // reports it although it sells.
  EXPECT_EQ(calculation.call("ISLASTBUY"), Values({0, 0, 1, 1, 0, 0}));
  EXPECT_EQ(calculation.call("LASTSIGNAL"), Values({0, 0, 1, 1, 2, 2}));
  EXPECT_EQ(calculation.call("BUYBARS"), Values({0, 0, 1, 2, 3, 4}));
  // 13 is the close of bar 3, where the sell stands.
  EXPECT_EQ(calculation.call("SELLPRICE"), Values({0, 0, 0, 0, 13, 13}));
  // Comes after the calls that look back, because it writes signals into the same words. A gap in
  // the second condition gives 0 on its bar.
  EXPECT_EQ(calculation.call("SELL_SELLSHORT", {{1}, {1, none, 1, 1, 1, 1}}), Values({1, 0, 1, 1, 1, 1}));
  // The last bar had no signals before, so these bits come from the call above.
  EXPECT_EQ(words.back().signals, 0x110);

  // The close rises on bars 1, 2, 5, 6 and 7 and falls on 3 and 4. With buys and sells made to
  // alternate, the buys on 1 and 5 remain.
  EXPECT_EQ(Host().line("BUY(C>REF(C,1),L);SELL(C<REF(C,1),H);AUTOFILTER;"), Values({0, 1, 0, 0, 0, 1, 0, 0}));
}

TEST(TradeSignals, OrdersGoToATradingHostOnly) {
  Host host;
  EXPECT_EQ(host.value("ORDERBUY(1,0,100,0,10)"), none);
  std::string order;
  // With the fourth callback set, an order has somewhere to go. The answer is a text, here "7",
  // which the formula gets back.
  host.engine.SetDataCallbacks(
      {}, {}, {}, [&](int, std::string_view, int, std::span<const std::byte> request, std::span<std::byte> answer) {
        order.assign(reinterpret_cast<const char*>(request.data()), request.size());
        answer[0] = std::byte('7');
        return 1;
      });
  // A condition of 1.001 sends nothing, though it is not 0; the next line sends the order with
  // exactly 1.
  EXPECT_EQ(host.value("ORDERSELL(1.001,2,100,3,10)"), none);
  EXPECT_EQ(host.text("ORDERSELL(1,2,100,3,10)"), "7");
  // The request carries the arguments after the condition in their order: 2, 100, 3 and 10.
  EXPECT_EQ(order, std::string(ByteFixture(26).u16(0, 1).u32(2, 2).f32(6, 100).u32(10, 3).f32(14, 10)));
}

TEST(ExternalData, FillsTheBarsBetweenItsItems) {
  Host host;
  // The bars run from 1 January, so these two dates are bars 1 and 4. The second figure is the
  // negative of the first, which shows which of the two a function reads.
  for (const auto& [date, value] : {std::pair{20240102u, 2.0f}, {20240105u, 5.0f}}) {
    for (const int kind : {36, 171, 174})
      host.records[kind].push_back(ByteFixture(12).u32(0, date).f32(4, value).f32(8, -value));
    host.records[38].push_back(ByteFixture(12).u32(0, date).f32(8, value));
  }
  // The last argument of SIGNALS_USER picks what the bars between hold: 0 leaves gaps, 1 carries
  // the last value on, 2 puts 0. EXTDATA_USER(1,3) fills backwards instead, so bars 2 and 3
  // already show the 5 of bar 4 and nothing follows it.
  for (const auto& [expression, values] :
       std::vector<std::pair<std::string, Values>>{{"SIGNALS_USER(1,0)", {none, 2, none, none, 5, none, none, none}},
                                                   {"SIGNALS_USER(1,1)", {none, 2, 2, 2, 5, 5, 5, 5}},
                                                   {"SIGNALS_USER(1,2)", {0, 2, 0, 0, 5, 0, 0, 0}},
                                                   {"EXTDATA_USER(1,3)", {2, 2, 5, 5, 5, none, none, none}},
                                                   {"FINVALUE(1)", {0, 2, 2, 2, 5, 5, 5, 5}},
                                                   {"GPJYVALUE(1,2,0)", {0, -2, 0, 0, -5, 0, 0, 0}},
                                                   {"SCJYVALUE(1,1,1)", {0, 2, 2, 2, 5, 5, 5, 5}}})
    EXPECT_EQ(host.line("X:" + expression + ";"), values) << expression;
  // The last expression, SCJYVALUE, asks under this code instead of the chart's 600000.
  EXPECT_EQ(host.last.first, "999999");
  EXPECT_EQ(host.line("X:FINVALUE(1);", period::year).at(0), 5) << "a year's bar has the year's report";

  // Run for the question it sends, which the next lines check.
  EXPECT_EQ(host.value("FINONE(7,95,1231)"), none);
  EXPECT_EQ(host.last.second.last, 7);
  // The year 95 becomes 1995 in the low 16 bits, and 1231 is split into month 12 in the third byte
  // and day 31 in the highest.
  EXPECT_EQ(host.last.second.from, 1995u | 12 << 16 | 31 << 24);
}
