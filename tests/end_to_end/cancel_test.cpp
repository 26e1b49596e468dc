// Orders are placed, seen and cancelled, and the password is changed, against the broker on loopback.
#include "support/live_ticket.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/trading/account/password_view.h"
#include "ui/trading/grid/trade_grid.h"

namespace {

// Each test starts logged in at a broker of its own fixture. The pages it opens share one slot,
// `screen`, while the static helpers work on whatever grid or alert is at hand.
struct Cancel : testing::Test, ProgramFixture {
  void SetUp() override {
    market.run("quiet");
    ASSERT_TRUE(launch() && logInAtBroker(*this, "10001"));
  }

  // Makes a page and shows it in a window of its own; the previous page is destroyed.
  template <class Part>
  Part& open(const QString& className, const QString& id, const QString& runTag = "0,0") {
    // The new page is made before the assignment destroys the old one. References that an earlier
    // open returned are dead after this.
    screen = PageRegistry::sharedInstance().make(className, {.itemID = id, .runTag = runTag});
    screen->view()->setFrame({0, 0, 1200, 500});
    showAndSettle(*screen->view());
    return dynamic_cast<Part&>(*screen->view()->subviews().front());
  }
  static QStringList column(TradeGrid& grid, int field) {
    // Rows may still be loading. The cells are sorted as text below, so tests don't depend on the
    // order of rows.
    EXPECT_TRUE(reaches([&] { return !grid.isBusy(); }));
    QStringList cells;
    for (const TradeRowPtr& row : grid.showDataArray()) cells << row->text(field);
    cells.sort();
    return cells;
  }
  static QString nextAlert() {
    // Without an alert in time the result is empty, which fails the callers' comparisons.
    return reaches(QApplication::activeModalWidget) ? answerAlert().section('|', 1) : QString();
  }
  static QString buy(const QString& quantity) {
    LiveTicket ticket(TicketKind{});
    if (!ticket.lookUp("600000")) return {};
    ticket.lookup.setPrice("16.00");
    return ticket.order(ticket.draft(quantity));
  }
  QString changePassword(const QStringList& typed) {
    auto& form = open<ETradePasswordView>("VyrPasswordController", "ComboJY_PassWord");
    // Entry 0 goes to the view with tag 1, and so on: the old password, the new one and the new
    // one again.
    for (int at = 0; at < 3; ++at) dynamic_cast<TicketEntry&>(*form.viewWithTag(at + 1)).setText(typed[at]);
    form.doneButtonClick();
    dynamic_cast<QMessageBox&>(*QApplication::activeModalWidget()).buttons().front()->click();
    return nextAlert();
  }

  std::unique_ptr<Page> screen;
};

}  // namespace

TEST_F(Cancel, ThreeOrdersOfWhichOneIsFilledMeanwhile) {
  for (const QString& quantity : QStringList{"100", "200", "1000"}) ASSERT_TRUE(buy(quantity).contains("委托已提交"));
  auto& open = this->open<TradeGrid>("VyrCancelController", "ComboJY_Cancel");
  ASSERT_EQ(column(open, 146), (QStringList{"1", "2", "3"}));

  // The grid has already listed all three orders. Now order 2 is filled whole, 200 of 200, and
  // order 3 in part, 300 of 1000. So cancelling works for 1 and 3 and fails for 2.
  market.run("fill 2 200");
  market.run("fill 3 300");
  for (const BarButton button : {BarButton::previous, BarButton::cancel})
    QTest::mouseClick(open.barView()->button(button), Qt::LeftButton);
  dynamic_cast<QMessageBox&>(*QApplication::activeModalWidget()).buttons().front()->click();
  EXPECT_TRUE(nextAlert().startsWith("撤单已提交2笔,失败1笔,原因是:\n"));
  EXPECT_EQ(column(open, 146), QStringList{});
  // The order that was already filled is sent for cancelling too, hence three requests.
  EXPECT_EQ(market.seen({.function = 200}).size(), 3u);

  // Order 1 ends as cancelled, 2 as filled and 3 as partly cancelled.
  const QStringList states = column(this->open<TradeGrid>("VyrCancelController", "ComboJY_DRWT"), 163);
  for (const QString& state : QStringList{"已撤", "已成", "部撤"})
    EXPECT_TRUE(states.contains(state)) << state.toStdString();
}

TEST_F(Cancel, TradingGoesOnWithANewPasswordButNotWithAnUncertainOne) {
  EXPECT_EQ(changePassword({"123456", "654321", "654321"}), "交易密码已经更改,请记住新交易密码!");
  EXPECT_TRUE(buy("100").contains("委托已提交"));

  market.run("fault function=106 times=1 cut 0");
  // 654321 is the old password by now. The change gets no clear answer, so the account is logged
  // out instead of going on with either password.
  EXPECT_TRUE(changePassword({"654321", "111111", "111111"}).contains("账户10001已退出"));
  EXPECT_TRUE(VyrJyCoreV2::sharedInstance().GetAllClientInfo().isEmpty());
}
