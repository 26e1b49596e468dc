// Trading pages that stay open over the close and over night.
#include "support/order_fixture.h"
#include "trading/trading_core.h"
#include "ui/trading/bar/function_bar.h"
#include "ui/trading/screens/lock_screen.h"

namespace {

struct NextDay : testing::Test, OrderFixture {};

}  // namespace

TEST_F(NextDay, ATicketWarnsOfTheNewDaysLimits) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "买入"}) && enter("600000"));
  // A reference into the lookup, so the limit that changes with the new day is seen here without
  // another lookup.
  const KnownSecurity& security = user().ticket.lookup().security();
  ASSERT_NEAR(security.upperLimit, 18.98, 0.001);
  user().type(price, "19.00");
  // A close of 18.00 gives a new upper limit of 18.00 * 1.1 = 19.80. The typed 19.00 lies above
  // the old limit of 18.98 and below the new one, and must stay as typed.
  market.run("price 600000 18.00");
  market.run("next-day");
  EXPECT_TRUE(reaches([&] { return std::abs(security.upperLimit - 19.80) < 0.001; }));
  EXPECT_EQ(user().text(price), "19.00");
}

TEST_F(NextDay, AnOrderForTheClosingPriceFollowsIt) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "更多业务", "盘后定价", "盘后买入"}) && enter("688001"));
  user().type(quantity, "200");
  market.run("price 688001 18.00");
  market.run("advance 18060");  // one minute past three
  EXPECT_TRUE(comesTo(price, "18.00"));
  EXPECT_TRUE(says(confirm(), {"18.00 元", "已提交"}));
}

TEST_F(NextDay, AQueryReachesUpToTheNewDayAfterTheUnlocking) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "查询", "历史委托"}));
  ETradeFuncBarView& bar = *shown<ETradeFuncBarView>();
  const int end = bar.saveDate.nEndDate;
  // Sets the last date back by a day, as on a page left open overnight. Unlocking must bring it up
  // to date.
  bar.ResetMaxDate(exchangeDate().addDays(-1));
  ASSERT_LT(bar.saveDate.nEndDate, end);
  VyrJyCoreV2::sharedInstance().LockTrade();
  shown<LockScreen>()->passwordText->setText("123456");
  shown<LockScreen>()->doneButtonClick();
  EXPECT_GE(bar.saveDate.nEndDate, end);
}
