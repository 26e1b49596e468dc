// The check that the drivers hold the broker against: it has to fail when it should, and only then.
#include "support/confirmations.h"

#include <gtest/gtest-spi.h>

#include "support/order_fixture.h"

namespace {

// Places and cancels orders through the real ticket, then replays the last recorded request
// straight at the broker, so that the check is seen both silent and complaining. What the broker
// has recorded is the shared state: sendAgain copies from it, and the audit behind complaints
// judges it. An account must be logged in before sendAgain, which uses the active session.
struct ConfirmedOrders : testing::Test, OrderFixture {
  // The last request of a function once more, past every question.
  void sendAgain(int function, int changedField, const QString& value) {
    const ClientInfoPtr session = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(HostType::ordinary);
    TradeRequest again = *VyrJyCoreV2::sharedInstance().Create5XCommon(session->sessionid, HostType::ordinary);
    const std::vector<market::Seen> before = market.seen({.function = function});
    // A field recorded as "***" keeps what Create5XCommon put there; copied, the asterisks
    // themselves would be sent.
    for (const auto& [field, text] : before.back().fields)
      if (text != "***") again.set(field, QString::fromStdString(text));
    again.set(changedField, value).send(function, {});
    // The copy must be on the broker's record before the next audit.
    ASSERT_TRUE(reaches([&] { return market.seen({.function = function}).size() > before.size(); }));
  }
  int complaints() {
    testing::TestPartResultArray found;
    // While the reporter lives, failures of this thread land in the array, so they can be counted
    // without failing the test.
    const testing::ScopedFakeTestPartResultReporter reporter(
        testing::ScopedFakeTestPartResultReporter::INTERCEPT_ONLY_CURRENT_THREAD, &found);
    confirmations.audit();
    return found.size();
  }

  Confirmations confirmations{market};
};

}  // namespace

TEST_F(ConfirmedOrders, AreHeldAgainstTheBroker) {
  ASSERT_TRUE(logIn("10001") && open({"普通交易", "更多业务", "批量委托", "批量买入"}) && enter("600000"));
  // At 16.00 the first part of 200 costs 3200 and is refused; the remaining 100 cost 1600 and fit
  // into 2000.
  market.run("account 10001 funds=2000");
  user().type(price, "16.00");
  user().type(partQuantity, "200");
  user().type(quantity, "300");
  EXPECT_TRUE(says(confirm(), {"提交2次,成功1次"}));
  EXPECT_EQ(complaints(), 0) << "the broker took the second part alone";
  EXPECT_EQ(confirmations.counts().booked, 1);

  market.run("account 10001 funds=1000000");
  for (const QString& quantity : QStringList{"100", "400"}) {
    sendAgain(202, OrderField::quantity, quantity);
    EXPECT_EQ(complaints(), 2) << "the request and the booked order";
  }

  ASSERT_TRUE(enter("688001"));
  user().type(partQuantity, "300");
  user().type(quantity, "751");
  // Cut plainly, 751 would leave 300, 300 and 151, so the last two parts divide the 451 after the
  // first.
  EXPECT_TRUE(says(confirm(), {"提交3次,成功3次"}));
  EXPECT_EQ(complaints(), 0) << "the last two parts share what is left";

  ASSERT_TRUE(open({"普通交易", "撤单"}) && pick("600000"));
  EXPECT_TRUE(says(nextAlert(), {"撤单确认"}) && says(nextAlert(), {"撤单已提交"}));
  EXPECT_EQ(complaints(), 0);
  const QString number = QString::fromStdString(sent(200, {OrderField::contractNumber}));
  for (const QString& cancelled : {number, QString("99")}) {
    sendAgain(200, OrderField::contractNumber, cancelled);
    EXPECT_EQ(complaints(), 1);
  }
}
