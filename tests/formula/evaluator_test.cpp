#include <gtest/gtest.h>

#include "formula/engine/program.h"
#include "formula/engine/signal_filter.h"
#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

// The lines of a formula over seven days from a Monday on.
struct FormulaRun {
  CMainCalcInterface engine;
  std::vector<Values> lines;

  explicit FormulaRun(const char* source, const Values& closes = {1, 2, 3, 4, 5, 6, 7}) { run(source, closes); }
  void run(const char* source, const Values& closes = {1, 2, 3, 4, 5, 6, 7}) {
    tag_INDEXINFO record;
    record.acCode = "TEST";
    record.lpszDefTxt = source;
    lines = runFormula(engine, record, dailyBars(closes));
  }
};

// Marks the bars at which the condition holds and notes what it says of the latest one.
void buyWhere(CCalcContext& context, Block& out, Arguments in) {
  std::ranges::copy(in[0], out.line().begin());
  if (!context.pSignals.empty() && lastValue(in[0]) == 1) context.pSignals[out.bars() - 1].signals |= signal::buy;
}

// Lets a compiled formula buy where it calls `MAX`.
void makeTradingSystem(tag_INDEXINFO& record, bool filtersSignals) {
  static constexpr Function buy{.name = "buy", .shape = Shape::buy, .body = buyWhere};
  Program program = *record.program;
  for (Instruction& instruction : program.instructions)
    if (instruction.function == functionTable().find("MAX")) instruction.function = &buy;
  program.filtersSignals = filtersSignals;
  record.program = std::make_shared<const Program>(std::move(program));
}

}  // namespace

TEST(Evaluator, EndsWhereTheFormulaSaysSo) {
  const FormulaRun run("A:CLOSE*2;B:=CLOSE*2;TESTSKIP(CLOSE=7);C1:CLOSE*2;");
  ASSERT_EQ(run.lines.size(), 2u);
  EXPECT_EQ(run.lines[0].back(), 14);
  EXPECT_TRUE(run.lines[1].empty());
  EXPECT_EQ(FormulaRun("A:CLOSE;B:000014$VOL;").lines.size(), 2u) << "an unknown security spoils only its own line";
}

TEST(Evaluator, TurnsFunctionsIntoLongerPeriodsByTheirKind) {
  const FormulaRun run("A:VOL#WEEK;B:\"VOL#WEEK\";X:=CLOSE;C1:X#WEEK;D:X;");
  ASSERT_EQ(run.lines.size(), 4u);
  EXPECT_EQ(run.lines[0], Values({1, 2, 3, 4, 5, 6, 1}));
  EXPECT_EQ(run.lines[1], run.lines[0]);
  EXPECT_EQ(run.lines[2], Values({6, 6, 6, 6, 6, 6, 7}));
  EXPECT_EQ(run.lines[3], Values({1, 2, 3, 4, 5, 6, 7})) << "the variable stays as it was";
}

TEST(Evaluator, ReadsOtherSecuritiesOnlyBehindTheirCode) {
  FormulaRun run("A:CLOSE;");
  run.engine.SetDataCallbacks(
      [](const DataQuestion& question, std::span<std::byte> records) {
        if (question.dataType != period::day || question.code != "000014" || question.setcode != 0) return 0;
        const auto bars = dailyBars({30, 40});
        std::ranges::copy(std::as_bytes(std::span(bars)), records.begin());
        return 2;
      },
      {}, {}, {});
  run.run("A:SZ000014$CLOSE-CLOSE;B:SZ000014$MA(C,2);C1:CLOSE;");
  ASSERT_EQ(run.lines.size(), 3u);
  EXPECT_EQ(run.lines[0], Values({none, none, none, none, none, 24, 33}));
  EXPECT_EQ(run.lines[1].back(), 35);
  EXPECT_EQ(run.lines[2].front(), 1);
}

TEST(Evaluator, FiltersSignalsLineByLine) {
  CMainCalcInterface engine;
  tag_INDEXINFO record;
  record.lpszDefTxt = "A:MAX(CLOSE>2,CLOSE);B:A;";
  ASSERT_EQ(engine.CompileFormula(record), 1);
  makeTradingSystem(record, true);
  const auto bars = dailyBars({1, 3, 4, 1});
  CCalcContext context(engine);
  context.PrepareStock("600000", 1, period::day, bars, 0);
  std::vector<BlockPointer> lines(2);
  ASSERT_EQ(context.CalcFormula(record, lines), 2);
  EXPECT_TRUE(std::ranges::equal(lines[0]->line(), Values({0, 1, 0, 0})));
  EXPECT_TRUE(std::ranges::equal(lines[1]->line(), Values({0, 0, 0, 0}))) << "the position is open";
}

TEST(Evaluator, RunsTradingSystemsBarByBar) {
  CMainCalcInterface engine;
  tag_INDEXINFO record;
  record.acCode = "X";
  record.lpszDefTxt = "MAX(CLOSE>2,CLOSE);";
  ASSERT_EQ(engine.AddUserFormula(&record), 1);
  makeTradingSystem(*engine.GetFormula(0, 0), false);
  const auto calculation = engine.NewIndexCalc();
  const auto bars = dailyBars({1, 3, 1, 4});
  calculation->SetData("600000", 1, period::day, bars, 0);
  std::vector<SignalWord> words(4);
  EXPECT_EQ(calculation->Calc(0, 0, {}, CalculationMode::barByBar, words), 1);
  EXPECT_EQ(words[0].signals, 0);
  EXPECT_EQ(words[1].signals, signal::buy);
  EXPECT_EQ(words[2].signals, 0);
  EXPECT_EQ(words[3].signals, signal::buy);
}

TEST(Evaluator, KeepsNoMoreBlocksThanAreOpen) {
  std::string source = "A:=CLOSE;";
  for (int i = 1; i <= 400; ++i) source += "A:=A*2-A+" + std::to_string(i) + ";";
  const FormulaRun run((source + "B:A;").c_str());
  ASSERT_EQ(run.lines.size(), 1u);
  EXPECT_EQ(run.lines[0].front(), 1 + 400 * 401 / 2);
}
