/*
 * Checks how a chart's calculation object fills line buffers that it hands out itself: bars are
 * set first, then a formula is calculated into the buffers, whose contents and return codes are
 * compared. Failed calculations, spare buffers and buffers too short for the bars are covered as
 * well.
 */
#include "formula/engine/chart_calculation.h"

#include <gtest/gtest.h>

#include "formula/support/calculation.h"

using namespace formula;
using namespace formula::test;

namespace {

struct Pane {
  std::unique_ptr<CIndexCalc> calculation;
  std::vector<OutputBuffer> buffers;

  Pane(CMainCalcInterface& engine, std::size_t bars, std::size_t lines) : calculation(engine.NewIndexCalc()) {
    for (std::size_t i = 0; i < lines; ++i) buffers.push_back(calculation->GetOutLineBuf(bars));
  }
  // Runs before the members are destroyed, so the calculation still exists to take its buffers
  // back.
  ~Pane() {
    for (const OutputBuffer& buffer : buffers) calculation->ReleaseOutLineBuf(buffer);
  }
};

}  // namespace

TEST(ChartCalculation, FillsTheBuffersOfAPane) {
  CMainCalcInterface engine;
  tag_INDEXINFO record;
  record.acCode = "X";
  record.lpszDefTxt = "A:1;B:2;";
  ASSERT_EQ(engine.AddUserFormula(&record), 1);
  const auto bars = dailyBars({10, 11, 12});

  // One buffer more than the formula has lines, to show that the spare one is blanked.
  Pane pane(engine, 3, 3);
  EXPECT_EQ(pane.calculation->Calc(0, 0, pane.buffers), -1) << "no bars yet";
  EXPECT_EQ(pane.calculation->SetData("600000", 1, 25, bars, 0), 0);
  EXPECT_EQ(pane.calculation->SetData("600000", 1, period::day, bars, 0), 3);
  EXPECT_EQ(pane.calculation->Calc(0, 0, pane.buffers), 2);
  EXPECT_EQ(pane.buffers[1][2], 2);
  EXPECT_EQ(pane.buffers[1][3], kInvalid) << "a plain series fills one line";
  EXPECT_EQ(pane.buffers[1][18], 0);
  EXPECT_EQ(pane.buffers[2][0], kInvalid);

  EXPECT_EQ(pane.calculation->Calc(0, 0, pane.buffers, CalculationMode::barByBar), 2);
  EXPECT_EQ(pane.buffers[0][2], 1);

  // There is no formula 7. The 2 left by the last calculation must give way to kInvalid.
  EXPECT_EQ(pane.calculation->Calc(0, 7, pane.buffers), -1);
  EXPECT_EQ(pane.buffers[1][2], kInvalid) << "a formula that fails draws nothing";
  EXPECT_EQ(pane.buffers[1][18], 0);
  EXPECT_EQ(pane.calculation->Calc(0, -1, pane.buffers), 0);
}

TEST(ChartCalculation, LeavesShortBuffersAlone) {
  CMainCalcInterface engine;
  const auto bars = dailyBars({10, 11, 12});
  Pane pane(engine, 2, 1);
  pane.calculation->SetData("600000", 1, period::day, bars, 0);
  pane.calculation->Calc(0, 0, pane.buffers);
  // Room for 2 bars cannot take 3. A failed calculation would blank a fitting buffer with
  // kInvalid, so the 0 shows that this one was not written.
  EXPECT_EQ(pane.buffers[0][0], 0);
  // This address never came from GetOutLineBuf, so releasing it must not try to free it.
  float foreign = 0;
  pane.calculation->ReleaseOutLineBuf({&foreign, 1});
}
