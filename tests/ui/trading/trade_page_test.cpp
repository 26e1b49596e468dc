// The trade pages with their lock, and where the composite screens put their parts.
#include "ui/trading/screens/trade_page.h"

#include <gtest/gtest.h>

#include "support/alerts.h"
#include "support/fakes/fake_login.h"
#include "support/screen_fixture.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/trading/screens/composite_layout.h"
#include "ui/trading/screens/lock_screen.h"
#include "ui/trading/trade_alerts.h"

namespace {

// Holds an ordinary and a credit page side by side in one window, so a test can act on one and
// read the effect on the other. The logins are members declared before the pages, so they exist
// when the pages are built. The credit login differs from the other two by its HostType.
struct TradePages : testing::Test, ScreenFixture {
  TradePages() {
    for (Page* page : {&ordinary, &credit}) window.addSubview(page->view());
    window.setFrame({0, 0, 1000, 600});
    for (Page* page : {&ordinary, &credit}) page->view()->setFrame(window.bounds());
    showAndSettle(window);
  }
  static void post(QLatin1String name) { NotificationCenter::shared().post(name); }
  // Returns the text of the alert that the attempt raised. The right password gives an empty
  // string, so a caller can tell success from refusal by the text alone.
  static QString tryPassword(VyrJyComboController& page, const QString& password) {
    page.lockScreen()->passwordText->setText(password);
    page.lockScreen()->doneButtonClick();
    return answerAlert();
  }

  FakeLogin first{fake, trading, "10001"}, second{fake, trading, "40001"},
      margin{fake, trading, "20001", HostType::credit};
  View window;
  VyrJyComboController ordinary{{.itemID = "PTJYCOMBO"}}, credit{{.itemID = "XYJYCOMBO"}};
};

}  // namespace

TEST_F(TradePages, TheSelectorNamesTheAccountThatIsTraded) {
  // The flags decide the side: 10002 has none and goes to the ordinary list, 10003 has xyjyflag
  // and goes to the credit list, and 10004 has qqflag and must appear in neither.
  first.session->subzjzh = {{.account = "10002", .accountname = "张三"},
                            {.account = "10003", .accountname = "张三", .xyjyflag = 1},
                            {.account = "10004", .qqflag = 1}};
  // Posted by hand after the session's list is changed, so that listeners see the added accounts.
  post(notice::kTradeLoggedIn);
  // The later login, 40001, comes first, and 10002 follows the login it belongs to.
  EXPECT_EQ(ordinary.accountTitles(), (QStringList{"40001  张三", "10001  张三", "10002  张三"}));
  EXPECT_EQ(credit.accountTitles(), (QStringList{"20001  张三 (信用)", "10003  张三 (信用)"}));

  ordinary.OnLoginComboLabelClick();
  ASSERT_TRUE(chooseEntry(openMenu(), {"10002  张三"}));
  EXPECT_EQ(ordinary.shownAccount(), "10002  张三");
  // Choosing a sub-account makes its login the active one for that side and sets the account
  // within it. The credit side keeps its own choice.
  EXPECT_EQ(trading.GetActiveClientInfo(HostType::ordinary)->curptzjzh, "10002");
  EXPECT_EQ(credit.shownAccount(), "20001  张三 (信用)") << "that login serves both sides";
  EXPECT_EQ(trading.GetActiveClientInfo(HostType::credit)->curxyzjzh, "20001");

  // The login is found by SessionID. Its sub-account 10002, which was the chosen one, has to
  // vanish with it, while the other side is left alone.
  NotificationCenter::shared().post(notice::kTradeLoggedOut, QString("10001  张三"), {{"SessionID", first.id}});
  EXPECT_EQ(ordinary.accountTitles(), QStringList{"40001  张三"});
  EXPECT_EQ(credit.shownAccount(), "20001  张三 (信用)");
}

TEST_F(TradePages, AllShareOneLockAndItsTries) {
  int answered = -1;
  showAlert(tradeQuestion("买入?"), &window, [&](int button) { answered = button; });
  trading.LockTrade();
  EXPECT_EQ(answered, 1) << "an open question is declined";
  EXPECT_FALSE(ordinary.screens()->view()->isOnScreen());
  // An empty password is refused without costing a try: the wrong one after it still reports four
  // left, which is five less one.
  EXPECT_TRUE(tryPassword(ordinary, "").contains("请输入交易密码解锁!"));
  EXPECT_TRUE(tryPassword(ordinary, "1").contains("还有4次"));
  // Unlocked on the credit page, yet the ordinary page shows its screens again, because the lock
  // belongs to the trading object and not to a page.
  EXPECT_EQ(tryPassword(credit, "123456"), "");
  EXPECT_TRUE(ordinary.screens()->view()->isOnScreen());
  EXPECT_FALSE(trading.isLocked());

  trading.LockTrade();
  // A page made while the lock holds must start locked, though it did not exist when LockTrade was
  // called.
  VyrJyComboController later({.itemID = "GGTJYCOMBO"});
  later.view();
  ASSERT_TRUE(later.isLocked());
  int quits = 0;
  NotificationCenter::shared().observe(&window, notice::kUnlockQuit, [&] { ++quits; });
  // Starting at 4 again shows that the successful unlock reset the count. The tries alternate
  // between the pages (4 and 2 on the ordinary one, 3 and 1 on the credit one), and the fifth, on
  // the later page, asks to quit exactly once.
  for (const int left : {4, 3, 2, 1})
    EXPECT_TRUE(tryPassword(left % 2 ? credit : ordinary, "1").contains(QString("还有%1次").arg(left)));
  EXPECT_TRUE(tryPassword(later, "1").contains("超过5次"));
  EXPECT_EQ(quits, 1);
}

TEST(CompositeLayout, FollowsRunTagAndGeneration) {
  using enum ScreenGeneration;
  using enum CompositePlan::Arrangement;
  // In these rows a filled fourth field of the run tag names the tabs. Otherwise they are UPQUERY,
  // or UPQUERY_XY when the third field is 1, except that a sixth field of 1 leaves them empty and
  // the ticket grows from 250 to 423. The generation matters too: 29,29,1 gives a ticket 280 wide
  // in the newest and 230 in the second.
  const struct {
    ScreenGeneration generation;
    QString runTag;
    CompositePlan::Arrangement arrangement;
    QSizeF ticket;
    QString tabs;
  } cases[] = {
      {newest, "0,0,0", quotesAndList, {280, 250}, "UPQUERY"},
      {newest, "0,0,0,,,1", quotesAndList, {280, 423}, ""},
      {newest, "24,24,0,X,,1", listBelow, {280, 250}, "X"},
      {newest, "24,24,0,X,,3", listBelow, {690, 280}, "X"},
      {third, "24,24,0,,,3", listBelow, {560, 423}, "UPQUERY"},
      {newest, "29,29,1", listAtRight, {280, 250}, "UPQUERY_XY"},
      {second, "29,29,1", listAtRight, {230, 250}, "UPQUERY_XY"},
      {newest, "22,22,1", ticketAlone, {280, 250}, "UPQUERY_XY"},
      {newest, "49,49,0", quotesAndList, {560, 250}, "UPQUERY"},
      {second, "22,22,0", bookAndChart, {310, 250}, "UPQUERY"},
  };
  for (const auto& each : cases) {
    const CompositePlan plan = compositePlan(each.generation, {.runTag = each.runTag}, "", 20);
    EXPECT_EQ(std::tie(plan.arrangement, plan.ticket, plan.tabsId), std::tie(each.arrangement, each.ticket, each.tabs))
        << each.runTag.toStdString();
    const CompositeFrames frames = compositeFrames(plan, {1200, 600});
    const QRectF parts[] = {frames.ticket, frames.quotes, frames.chart, frames.tabs, frames.lowerTabs};
    // A part with an area intersects itself, so it counts one, and an empty part counts none. Two
    // would mean that it overlaps another part; parts that merely share an edge do not count.
    for (const QRectF& part : parts)
      EXPECT_LE(std::ranges::count_if(parts, [&](const QRectF& other) { return part.intersects(other); }), 1);
  }
}
