/*
 * Clicks on a row of period tabs and checks what its owner is told and where the tabs lie. The
 * fixture is the owner, and four tabs of 45 points don't fit its 100.
 */
#include "ui/charts/parts/period_tabs.h"

#include <gtest/gtest.h>

#include "support/screen_fixture.h"

namespace {

struct PeriodTabs : testing::Test, ScreenFixture, Receiver, CheckViewDelegate {
  PeriodTabs() {
    tabs->m_delegate = this;
    tabs->SetSegWidth(45);
    tabs->setFrame({0, 0, 100, 26});
  }
  void OnClick(int tag, int index) override {
    clicks.push_back({tag, index});
    // Replaces the tabs from within their own callback, so the click's handler must not rely on
    // the old ones afterwards.
    if (index == 0) tabs->ResetTitle({"周线"}, 5);
  }
  void click(int index) { QTest::mouseClick(tabs.get(), Qt::LeftButton, {}, tabs->tabFrame(index).center().toPoint()); }

  std::unique_ptr<EFxtSegment> tabs =
      std::make_unique<EFxtSegment>(QStringList{"分时", "五日", "日线", "月线"}, &core.GetFxtColorData(), 0, 7);
  std::vector<std::pair<int, int>> clicks;
};

TEST_F(PeriodTabs, OnlyClicksAreReportedAndTheOwnerMayReplaceTheTabsThen) {
  tabs->SelSegment(1);
  click(1);
  click(0);
  EXPECT_EQ(clicks, (std::vector<std::pair<int, int>>{{7, 1}, {7, 0}}));
  EXPECT_EQ(tabs->GetTitle(tabs->ncurindex()), "周线");
  EXPECT_EQ(tabs->GetTitle(1), "");
}

TEST_F(PeriodTabs, TheCurrentTabIsBroughtIntoView) {
  tabs->SelSegment(3);
  // The tabs take 180 points and scroll by 80, which puts the fourth at 135 - 80 = 55.
  EXPECT_EQ(tabs->tabFrame(3), QRectF(55, 0, 45, 26));
  tabs->setBfillresetflag(true);
  tabs->setFrame({0, 0, 300, 26});
  EXPECT_EQ(tabs->tabFrame(0).left(), 3);
  // When filling, the tabs start at 3, and the last one stretches from 3 + 3 × 45 = 138 to the
  // edge.
  EXPECT_EQ(tabs->tabFrame(3), QRectF(138, 0, 162, 26));
}

}  // namespace
