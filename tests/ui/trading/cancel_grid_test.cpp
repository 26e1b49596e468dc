// The lists of orders and their cancels, and with them what both trading grids share.
#include "ui/trading/cancel/cancel_grid.h"

#include <gmock/gmock.h>

#include <numeric>

#include "support/alerts.h"
#include "support/fakes/fake_login.h"
#include "support/screen_fixture.h"
#include "support/trade_tables.h"
#include "trading/login_notices.h"
#include "ui/trading/cancel/order_cancel.h"
#include "ui/trading/grid/cell_order.h"
#include "ui/trading/screens/cancel_screen.h"
#include "ui/trading/ticket_notices.h"

namespace {

// Fixture for the cancel screen: it opens the list for a frame id, works it with real mouse events
// on the table and the bar, and plays the broker through the fake login. Lists and cancels share
// one queue of requests, so the order of the answers in a test follows the order in which the grid
// asks.
struct CancelGrid : testing::Test, ScreenFixture {
  void open(const QString& id = "ComboJY_Cancel") {
    screen.emplace(VyrItemInfo{.itemID = id, .runTag = "0,0"});
    screen->view()->setFrame({0, 0, 900, 400});
    showAndSettle(*screen->view());
  }
  TradeGrid& grid() { return *screen->grid(); }

  // Order n buys 100 n shares at 16 yuan.
  static void list(FakeLogin& login, const QList<int>& numbers, const QString& state = "已报") {
    // The quantity grows with the order number, so a sort by field 144 is also a sort by number.
    // The answer goes to the login passed in, which lets a test deliver rows late, for an account
    // that is no longer shown.
    QList<QStringList> rows;
    for (const int n : numbers)
      rows.append({QString::number(n), "600000", "蓝豆电子", "买入", QString::number(100 * n), state, "A10001", "1",
                   "0", "1", "16.00"});
    login.centre.answer({146, 140, 141, 131, 144, 163, 123, 125, 130, 100, 145}, rows);
    settle();
  }
  // Order numbers from top to bottom, with a ✓ after the marked ones, so that one comparison
  // covers both the sequence and the marks.
  QStringList shownOrders() {
    QStringList numbers;
    for (const TradeRowPtr& row : grid().showDataArray())
      numbers << row->text(146) + (row->isChecked ? QString("✓") : "");
    return numbers;
  }
  // A point 10 pixels below the top of the row, in viewport coordinates. An x of 12 hits the check
  // box and 120 the cells beside it, so the row must be scrolled into view.
  QPoint pointOf(int row, int x) { return {x, grid().table()->rowViewportPosition(row) + 10}; }
  void tick(int row, Qt::KeyboardModifiers held = {}) {
    QTest::mouseClick(grid().table()->viewport(), Qt::LeftButton, held, pointOf(row, 12));
  }
  void doubleClick(int row) {
    // A single click goes first, because the grid takes a double click to mean the order that was
    // under the pointer at the click before.
    QTest::mouseClick(grid().table()->viewport(), Qt::LeftButton, {}, pointOf(row, 120));
    QTest::mouseDClick(grid().table()->viewport(), Qt::LeftButton, {}, pointOf(row, 120));
  }
  void press(BarButton button) { QTest::mouseClick(grid().barView()->button(button), Qt::LeftButton); }
  // A field without a column gives the number of columns, which is no valid index.
  int columnOf(int field) {
    return int(std::ranges::find(grid().columns(), field, &TradeColumn::ncolid) - grid().columns().begin());
  }
  // Collects the order numbers of the requests with function 200 that went to the first account.
  // Cancels of other lists use other functions, such as 1384, and are not found here. It settles
  // first, as the next cancel of a run may go out from the event loop.
  QStringList cancelled() {
    settle();
    QStringList numbers;
    for (size_t at = 0; at < account.centre.count(); ++at)
      if (account.centre.request(at).functionNo == 200) numbers << account.centre.request(at).value(146);
    return numbers;
  }

  FakeLogin account{fake, trading, "10001"};
  std::optional<VyrCancelController> screen;
};

// Leaves out what comes before the given field and then keeps the rest in order, so the expected
// texts also fix the sequence of the fields.
QString fieldsText(const RequestFields& fields, int first) {
  QStringList parts;
  for (const RequestField& field : fields)
    if (!parts.isEmpty() || field.fieldId == first) parts << QString("%1=%2").arg(field.fieldId).arg(field.value);
  return parts.join(' ');
}

}  // namespace

TEST(CellOrder, NumbersGoByValueAndBeforeTexts) {
  // Signs, percent signs, units and thousands separators do not hinder the comparison by value.
  // The two numbers of twenty digits differ in the last one only, which a double could not hold.
  // Times and 1.2.3 count as texts.
  const QStringList ascending{"-3",
                              "0.5",
                              "9.1%",
                              "12.50%",
                              "99",
                              "100股",
                              "1,234.00",
                              "1234567.89",
                              "1234567.93",
                              "123456789",
                              "10000000000000000001",
                              "10000000000000000002",
                              "",
                              "-",
                              "09:30:01",
                              "1.2.3",
                              "买",
                              "卖"};
  QStringList cells(ascending.rbegin(), ascending.rend()), sorted;
  for (const int place : sortedPlaces(cells, false)) sorted << cells[place];
  EXPECT_EQ(sorted, ascending);
  // Gives the places of the cells, not the cells: 10 is at place 2. The equal 2 and 2.0 keep their
  // order, and the empty cell stays behind the numbers in descending order too.
  EXPECT_EQ(sortedPlaces({"", "2", "10", "2.0"}, true), (std::vector{2, 1, 3, 0}));
}

TEST_F(CancelGrid, EachListAsksAndCancelsInItsOwnWay) {
  // A query reads as query index, function and the fields from 1207 on; a cancel as function and
  // the fields from 146 on. An empty cancel means that its request is not compared.
  const struct {
    QString id, broker, query, cancel;
  } cases[] = {
      {"Cancel", "", "7 1100 1207=P", "200 146=7 140=600000 130=0 100=1"},
      {"DRWT", "VUKA", "12 1102 1207=P 113=", ""},
      {"XGSGWT", "", "12 1102 1207=P 1227=1 113=1", ""},
      {"DBPHZCancel", "", "120 3260 1207=P 126=20260101 127=20260102", ""},
      {"PHCancel", "", "138 1544 1207=P 362=PC.Stock.KCB_wtcd",
       "1384 146=7 140=600000 130=0 100=1 362=PC.Stock.KCB_wtcd"},
      {"CybPHDRWT", "", "169 1560 1207=P 362=PC.Stock.drwtcx_cybph", ""},
      {"SGTCancel", "", "202 1460 1207=P 397=12 362=PC.StockSGT.CDCX",
       "1450 146=7 140=600000 130=2 113=1 234=3 144=500 145=16.00 1227=CANCEL 362=PC.StockSGT.CDCX"},
      {"BJSCancel", "", "219 1412 1207=P 362=PC.Stock.XSBWTCD_bjs",
       "200 146=7 140=600000 130=0 100=1 362=PC.Stock.XSBWTCD_bjs"},
      {"XSBDRWT", "", "208 1414 1207=P 362=PC.Stock.XSBWTCXEX 127=20260411 126=20260101",
       "200 146=7 140=600000 130=0 100=1"},
      {"BJSDRWT", "VUKA", "218 1414 1207=P 362=PC.Stock.XSBLSWTCX_bjs 126=20260101 127=20260102", ""},
  };
  // One row serves all the lists. Its 333 goes out as 234 in the SGTCancel request, which also
  // sends 2 for 130 where the row has 0.
  const TradeRowPtr row =
      rowsOf(tableOf("146 140 130 100 123 125 144 145 333", {"7|600000|0|1|A10001|1|500|16.00|3"})).at(0);
  for (const auto& [id, broker, query, cancel] : cases) {
    CancelMode mode = CancelMode::ofFrameId("ComboJY_" + id);
    mode.broker = broker;
    // The last argument stands for today. The XSBDRWT query ends on that day, 20260411, and not on
    // the chosen end date 20260102.
    const OrderListQuery asked = *orderListQuery(mode, {.nStartDate = 20260101, .nEndDate = 20260102}, {2026, 4, 11});
    EXPECT_EQ(QString("%1 %2 ").arg(mode.GetQueryindexFromTag()).arg(asked.function) + fieldsText(asked.fields, 1207),
              query);
    const Submission sent = *cancelOf(row, mode, account.session, {});
    if (!cancel.isEmpty())
      EXPECT_EQ(QString("%1 ").arg(sent.function) + fieldsText(sent.request.fields(), 146), cancel);
    EXPECT_THAT(cancelSummary({.confirmed = 1, .m_nfail = 1, .m_errinfo = "已成交"}, mode).toStdString(),
                testing::AllOf(testing::StartsWith("撤单失败"), testing::EndsWith("已成交")));
  }
  const ParseRecv afterHours = tableOf("144 152 167", {"100|100|0", "100|0|1", "300|100|0"});
  EXPECT_EQ(getCXInfo(afterHours, CancelMode::ofFrameId("ComboJY_PHCancel")).size(), 1u);
}

TEST_F(CancelGrid, ARunSendsWhatWasConfirmedOneAfterTheOther) {
  open();
  list(account, {1, 2, 3, 4});
  press(BarButton::cancel);
  EXPECT_EQ(answerAlert(), "撤单确认|请先勾选要撤销的委托!");
  for (const int row : {0, 1, 3}) tick(row);
  press(BarButton::cancel);
  EXPECT_EQ(answerAlert(),
            "撤单确认|共有3笔委托需要撤单,请确认\n\n"
            "买入:   600000 蓝豆电子 价格16.00 数量100\n"
            "买入:   600000 蓝豆电子 价格16.00 数量200\n"
            "买入:   600000 蓝豆电子 价格16.00 数量400");
  // Three orders were confirmed but just the first is sent; the next one waits for its answer.
  EXPECT_EQ(cancelled(), QStringList{"1"});

  grid().sortBy(columnOf(144));
  // The rows now stand as 4, 3, 2, 1, so this marks order 3. It was not part of the question and
  // must not join the run.
  tick(1);
  EXPECT_EQ(shownOrders(), (QStringList{"4✓", "3✓", "2✓", "1✓"}));
  // Neither button may disturb the run: the next three answers all have to meet the cancels of 1,
  // 2 and 4.
  press(BarButton::cancel);
  press(BarButton::refresh);
  account.centre.answer({146}, {{"1"}});
  settle();
  account.centre.refuse(-1, "委托已成交");
  settle();
  // Row 2 of the new sorting is order 2, so the failure is attached to the order and not to its
  // former position.
  EXPECT_TRUE(grid().showDataArray()[2]->hasFailed);
  account.centre.answer({146}, {{"4"}});
  EXPECT_EQ(nextAlert(), "提示|撤单已提交2笔,失败1笔,原因是:\n600000 蓝豆电子 合同编号2: 委托已成交");
  EXPECT_EQ(cancelled(), (QStringList{"1", "2", "4"}));
  list(account, {3, 5});
  EXPECT_EQ(shownOrders(), (QStringList{"5", "3✓"})) << "the sort stays, and what was marked meanwhile";
}

TEST_F(CancelGrid, ARunStopsAtAnUnknownOutcomeAndAtTheLockAndOutlivesItsList) {
  open();
  list(account, {1, 2, 3});
  // On this screen BarButton::previous marks the rows of the list, so the run covers all three
  // orders.
  for (const BarButton button : {BarButton::previous, BarButton::cancel}) press(button);
  answerAlert();
  account.centre.answer({146}, {{"1"}});
  settle();
  account.centre.timeOut();
  // The counts add up to the three confirmed: 1 submitted, 1 unknown and 1 not sent. After an
  // unknown outcome the run does not go on to order 3.
  EXPECT_EQ(nextAlert(), "提示|" + kOutcomeUnknownText.toString() +
                             "\n\n共3笔,已提交1笔,失败0笔,结果未知1笔(600000 蓝豆电子 合同编号2),未发送1笔");

  list(account, {2, 3});
  for (const BarButton button : {BarButton::previous, BarButton::cancel}) press(button);
  answerAlert();
  screen.reset();
  // The lock falls between two cancels, with the list already destroyed. The answer for order 2
  // still counts, but order 3 is held back and reported as not sent.
  trading.LockTrade();
  account.centre.answer({146}, {{"2"}});
  EXPECT_THAT(nextAlert().toStdString(), testing::ContainsRegex("未提交.*已锁定.*已提交1笔,失败0笔,未发送1笔"));
  // Order 2 appears twice because it was confirmed in both runs. Order 3 was never sent.
  EXPECT_EQ(cancelled(), (QStringList{"1", "2", "2"}));
}

TEST_F(CancelGrid, TheNextCancelWaitsForNoReport) {
  open();
  list(account, {1, 2});
  doubleClick(0);
  answerAlert();
  QWindow* window = screen->view()->window()->windowHandle();
  QTest::mouseClick(window, Qt::LeftButton, {}, {1, 1});  // the user goes on before the broker has answered
  account.centre.answer({146}, {{"1"}});
  settle();
  doubleClick(1);
  // The question about order 2 comes up first, not the report on order 1. That report follows once
  // the question is closed, and it names its account because another one has logged in by then.
  EXPECT_TRUE(answerAlert("取消").endsWith("合同编号:   2"));
  const FakeLogin other(fake, trading, "40001");
  ASSERT_TRUE(QTest::qWaitFor(QApplication::activeModalWidget));
  EXPECT_EQ(answerAlert(), "提示|资金账号10001:\n600000 蓝豆电子 合同编号1:\n撤单已提交!");
}

TEST_F(CancelGrid, ACancelIsToldForItsAccountAlsoWhenThatHasEnded) {
  open();
  list(account, {1});
  doubleClick(0);
  const FakeLogin other(fake, trading, "40001");
  // The account ends while the question is still open. Confirming it afterwards must still lead to
  // a message that names account 10001.
  trading.QuitClient(account.session);
  NotificationCenter::shared().post(notice::kTradeLoggedOut);
  answerAlert();
  EXPECT_TRUE(nextAlert().startsWith("提示|资金账号10001:\n撤单 600000"));
}

TEST_F(CancelGrid, ARunLeavesNoListBlank) {
  open();
  list(account, {1, 2});
  doubleClick(0);
  answerAlert();
  grid().viewDidDisappear();
  // Showing the list again during a run brings back the rows instead of an empty table, and the
  // bar says that the run is still going on.
  grid().viewDidAppear();
  EXPECT_EQ(shownOrders(), (QStringList{"1", "2"}));
  EXPECT_EQ(grid().barView()->countText(), "提交中...");

  FakeLogin other(fake, trading, "40001");
  NotificationCenter::shared().post(notice::kTradeLoggedIn);
  // The new account's list is asked for at once, although the cancel of the first account has no
  // answer yet.
  ASSERT_EQ(other.centre.unanswered(), 1u) << "the run is the former account's";
  list(other, {8});
  EXPECT_EQ(grid().barView()->countText(), "共1条");
  account.centre.refuse(-1, "委托已成交");
  EXPECT_TRUE(nextAlert().startsWith("提示|资金账号10001:\n600000 蓝豆电子 合同编号1:\n撤单失败!"));
}

TEST_F(CancelGrid, ARunTellsTheTicketsAlsoWhenItsListIsGone) {
  open();
  list(account, {1});
  doubleClick(0);
  answerAlert();
  grid().viewDidDisappear();
  struct Ticket : Receiver {
  } ticket;
  int notices = 0;
  NotificationCenter::shared().observe(&ticket, notice::kListRefreshed, [&] { ++notices; });
  // The list is hidden by now, yet the tickets rely on the notice to learn that the orders
  // changed. It has to come exactly once.
  account.centre.answer({146}, {{"1"}});
  nextAlert();
  EXPECT_EQ(notices, 1);
}

TEST_F(CancelGrid, ADeclinedQuestionLeavesTheMarksAsTheyWere) {
  open();
  list(account, {1, 2});
  tick(1);
  // A double click asks about its own row and ignores the mark on order 2. Declining it leaves
  // that mark for the cancel button.
  doubleClick(0);
  EXPECT_TRUE(answerAlert("取消").endsWith("委托价格:   16.00\n委托数量:   100\n合同编号:   1"));
  press(BarButton::cancel);
  EXPECT_TRUE(answerAlert("取消").endsWith("合同编号:   2"));
  EXPECT_EQ(shownOrders(), (QStringList{"1", "2✓"}));
}

TEST_F(CancelGrid, DatesChosenDuringAQueryAreAskedForAfterIt) {
  open("ComboJY_DBPHZCancel");
  grid().barView()->control(BarItem::startDate)->setProperty("date", QDate(2020, 1, 6));
  // The first query is still open, so the new start date cannot be asked for yet. Once that query
  // is answered, a second one has to follow with 126=20200106.
  press(BarButton::refresh);
  list(account, {1});
  EXPECT_EQ(account.centre.last().value(126), "20200106");
}

TEST_F(CancelGrid, MarksNoTransferOfAFormerDay) {
  open("ComboJY_DBPHZCancel");
  // The second row carries today's date by the exchange's calendar, not a fixed one, so the test
  // holds on whatever day it runs.
  account.centre.answer({146, 140, 142},
                        {{"1", "600000", "20200106"}, {"2", "600000", exchangeDate().toString("yyyyMMdd")}});
  settle();
  press(BarButton::previous);
  EXPECT_EQ(shownOrders(), (QStringList{"1", "2✓"})) << "it would keep the others from being cancelled";
}

TEST_F(CancelGrid, ADoubleClickCancelsOneOrderUnlessItIsOver) {
  open("ComboJY_DRWT");
  for (const QString& state : QStringList{"已撤", "已成", "废单"}) {
    list(account, {1}, state);
    doubleClick(0);
    EXPECT_EQ(answerAlert(), "提示|该记录不允许撤单!");
    // Sends the query that the next turn of the loop answers, or after the last turn the answer
    // with the other fields.
    press(BarButton::refresh);
  }
  // The order number is now in the third column and the quantity in the first. Reading by position
  // would cancel order 7 instead of 100.
  account.centre.answer({144, 140, 146}, {{"7", "600000", "100"}});  // the same widths, other fields
  settle();
  doubleClick(0);
  EXPECT_TRUE(answerAlert("取消").endsWith("证券代码:   600000\n委托数量:   7\n合同编号:   100")) << "no price";
  EXPECT_EQ(cancelled(), QStringList{});
  doubleClick(0);
  answerAlert();
  EXPECT_EQ(cancelled(), QStringList{"100"});
  account.centre.answer({146}, {{"100"}});
  EXPECT_TRUE(nextAlert().endsWith("100:\n撤单已提交!"));
}

TEST_F(CancelGrid, TheArrowsBeginWithTheFirstRow) {
  open();
  list(account, {1, 2, 3});
  screen->view()->window()->activateWindow();
  ASSERT_TRUE(QTest::qWaitFor([&] { return screen->view()->window()->isActiveWindow(); }));
  // Giving up the focus first makes sure that setFocus delivers a focus event. Even so the first
  // Down must choose row 0 and not row 1.
  grid().table()->clearFocus();
  grid().table()->setFocus();
  QStringList chosen;
  for (int times = 0; times < 2; ++times) {
    QTest::keyClick(grid().table(), Qt::Key_Down);
    chosen << grid().selectedRow()->text(146);
  }
  EXPECT_EQ(chosen, shownOrders().mid(0, 2));
}

TEST_F(CancelGrid, ADoubleClickMeansTheOrderThatWasUnderThePointerBefore) {
  open();
  list(account, {1, 2});
  QTest::mouseClick(grid().table()->viewport(), Qt::LeftButton, {}, pointOf(0, 120));
  press(BarButton::refresh);
  // Order 3 slides under the pointer between the two clicks. The first click met order 1, so the
  // double click fits neither and no question may open.
  list(account, {3, 1, 2});
  QTest::mouseDClick(grid().table()->viewport(), Qt::LeftButton, {}, pointOf(0, 120));
  EXPECT_FALSE(QApplication::activeModalWidget());
  EXPECT_EQ(shownOrders(), (QStringList{"3", "1", "2"}));
}

TEST_F(CancelGrid, RefreshesKeepMarksAndNeverShowAnotherAccountsRows) {
  open();
  EXPECT_EQ(grid().barView()->countText(), "查询中...");
  list(account, {1, 2});
  tick(1);
  screen->RefreshView2();
  EXPECT_EQ(shownOrders(), (QStringList{"1", "2✓"}));
  // Order 2 moves from the second row to the first and its mark goes with it: marks follow the
  // order number.
  list(account, {2, 3});
  EXPECT_EQ(shownOrders(), (QStringList{"2✓", "3"}));
  tick(0, Qt::ControlModifier);
  EXPECT_EQ(shownOrders(), (QStringList{"2", "3"})) << "also with Ctrl, on the chosen row";
  tick(0);

  press(BarButton::refresh);
  FakeLogin other(fake, trading, "40001");
  NotificationCenter::shared().post(notice::kTradeLoggedIn);
  // The answer comes late, for the account that was left. Its rows must not show up under the new
  // one.
  list(account, {2, 3});
  EXPECT_EQ(shownOrders(), QStringList{});
  list(other, {});
  EXPECT_EQ(grid().tip(), "没有相应的查询信息");
  press(BarButton::refresh);
  other.centre.refuse(-9, "系统清算中");
  EXPECT_EQ(nextAlert(), "提示|错误信息:-9,系统清算中");
  EXPECT_EQ(grid().tip(), "查询失败:系统清算中");
  EXPECT_EQ(grid().barView()->countText(), "") << "there may well be orders";

  press(BarButton::refresh);
  list(other, {8});
  EXPECT_EQ(grid().barView()->countText(), "共1条");
  trading.QuitAllClient();
  // With no account left, the rows have to go as well.
  NotificationCenter::shared().post(notice::kTradeLoggedOut, notice::kAllAccountsQuit.toString());
  EXPECT_EQ(shownOrders(), QStringList{});
}

TEST_F(CancelGrid, TwoQuickClicksOnATitleSortTwice) {
  open();
  list(account, {2, 1, 3});
  QHeaderView* header = grid().table()->headerView();
  const QPoint title(header->sectionViewportPosition(columnOf(144)) + 20, 10);
  QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, title);
  EXPECT_EQ(shownOrders(), (QStringList{"3", "2", "1"}));
  // The header reports the second of two quick clicks as a double click. It must count as a click
  // of its own, so the sort turns from descending to ascending.
  QTest::mouseDClick(header->viewport(), Qt::LeftButton, {}, title);
  EXPECT_EQ(shownOrders(), (QStringList{"1", "2", "3"}));

  // Narrowing the last column leaves free space to the right of the titles; a click there must
  // change nothing.
  header->resizeSection(header->count() - 1, 1);
  QTest::mouseDClick(header->viewport(), Qt::LeftButton, {}, {header->length() + 5, 10});
  EXPECT_EQ(shownOrders(), (QStringList{"1", "2", "3"})) << "beside the titles";
  // The title point lies 20 pixels inside the column, so this is 1 pixel from its edge. The click
  // still counts, and as the third one it brings back the broker's order 2, 1, 3.
  QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, {title.x() - 19, 10});
  EXPECT_EQ(shownOrders(), (QStringList{"2", "1", "3"})) << "at the edge of one";
}

// Who is told to look here before he orders again has to find the order.
TEST_F(CancelGrid, AnOrderShowsAtOnceInALongListWithMarks) {
  open();
  QList<int> numbers(300);
  std::iota(numbers.begin(), numbers.end(), 1);
  list(account, numbers);
  tick(0);
  screen->RefreshView2();
  // With a mark in this long list RefreshView2 sends no query, while in the list of two rows it
  // does. The notice about a sent order has to ask all the same.
  EXPECT_EQ(account.centre.unanswered(), 0u);
  NotificationCenter::shared().post(notice::kOrderSent);
  ASSERT_EQ(account.centre.unanswered(), 1u);
  numbers << 301;
  list(account, numbers);
  EXPECT_EQ(shownOrders().first() + shownOrders().last(), "1✓301");
  // Row 300 is the 301st, the new order, so the table has scrolled to its end.
  EXPECT_GE(grid().table()->rowAt(grid().table()->viewport()->height() - 1), 300) << "the order is in sight";
  // Order 301 has the largest quantity and so comes first when sorted in descending order; the
  // table has to scroll back to the top for it.
  grid().sortBy(columnOf(144));
  EXPECT_EQ(grid().table()->rowAt(0), 0) << "also when it is the first of a new sorting";
}

TEST_F(CancelGrid, AnOrderOfAPastDayIsNotCancelledByItsNumber) {
  const TradeRowPtr row = rowsOf(tableOf("146 140 142", {"7|920001|20260410"})).at(0);
  // The order dates from the day before the given one. The first two lists refuse it, while
  // ComboJY_Cancel does not go by the date. On its own day the first list allows it as well.
  for (const auto& [id, may] :
       {std::pair<QString, bool>{"ComboJY_BJSDRWT", false}, {"ComboJY_DBPHZCancel", false}, {"ComboJY_Cancel", true}})
    EXPECT_EQ(mayBeCancelled(*row, CancelMode::ofFrameId(id), {2026, 4, 11}), may) << id.toStdString();
  EXPECT_TRUE(mayBeCancelled(*row, CancelMode::ofFrameId("ComboJY_BJSDRWT"), {2026, 4, 10}));
}

TEST_F(CancelGrid, AnOrderThatCouldNotBeCancelledIsLookedUpAgain) {
  open();
  list(account, {1});
  tick(0);
  press(BarButton::cancel);
  answerAlert();
  account.centre.refuse(-1, "委托已成交");
  nextAlert();
  // Function 1100 is the query of this list: the failed run is followed by a fresh look at the
  // orders.
  ASSERT_EQ(account.centre.last().functionNo, 1100);
  list(account, {1, 2});
  EXPECT_EQ(shownOrders(), (QStringList{"1", "2"})) << "and not cancelled along with the next one";
}

TEST_F(CancelGrid, OldRowsAreCalledOldAndAskedForAfterAReconnection) {
  open();
  list(account, {1});
  screen->RefreshView2();
  account.centre.timeOut();
  settle();
  // A timeout keeps the old rows, but the bar says that they were not updated.
  EXPECT_EQ(grid().barView()->countText(), "查询失败:请求超时,数据未更新");

  grid().session()->m_bconlogflag = false;
  // Without a connection no query goes out. The rows stay, and the notice of the reconnection
  // makes up for it.
  press(BarButton::refresh);
  EXPECT_EQ(grid().barView()->countText(), "交易连接已断开,数据未更新");
  EXPECT_EQ(shownOrders(), QStringList{"1"});
  grid().session()->m_bconlogflag = true;
  NotificationCenter::shared().post(notice::kTradeReconnected);
  ASSERT_EQ(account.centre.unanswered(), 1u);
  list(account, {1, 2});
  EXPECT_EQ(grid().barView()->countText(), "共2条");

  NotificationCenter::shared().post(notice::kTradeReconnected);
  account.centre.timeOut();
  settle();
  // The query sent after the previous reconnection had no answer, so this one sends none.
  // Otherwise the two could follow each other without end.
  NotificationCenter::shared().post(notice::kTradeReconnected);
  EXPECT_EQ(account.centre.unanswered(), 0u) << "this query may be what breaks the line";
}

TEST_F(CancelGrid, AListLeftOpenOverNightAsksForTheNewDay) {
  open("ComboJY_DBPHZCancel");
  list(account, {1});
  ETradeFuncBarView& bar = *grid().barView();
  const int today = bar.saveDate.nEndDate;
  // Sets the bar back to yesterday, as if it had been left open overnight. The refresh has to move
  // the end date forward to the day noted above.
  bar.ResetMaxDate(exchangeDate().addDays(-1));
  screen->RefreshView2();
  EXPECT_EQ(account.centre.last().value(127).toInt(), today);
}

TEST_F(CancelGrid, AQueryWithoutAnAnswerKeepsNoRowsOfOtherDays) {
  open("ComboJY_DBPHZCancel");
  list(account, {1});
  grid().barView()->control(BarItem::startDate)->setProperty("date", QDate(2020, 1, 6));
  press(BarButton::refresh);
  account.centre.timeOut();
  nextAlert();
  // The rows belong to the former range of dates, while the bar already shows the new one. They
  // are dropped, unlike after a timeout with unchanged dates.
  EXPECT_EQ(shownOrders(), QStringList{});
}
