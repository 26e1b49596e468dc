// The query list against a centre that the test plays.
#include "ui/trading/query/query_list.h"

#include <gtest/gtest.h>

#include "marketdata/base_quote.h"
#include "marketdata/order_book.h"
#include "platform/base/activity.h"
#include "support/alerts.h"
#include "support/fakes/fake_login.h"
#include "support/screen_fixture.h"
#include "support/trade_tables.h"
#include "trading/login_notices.h"
#include "ui/shell/shell_notices.h"
#include "ui/trading/account/borrow_panel.h"
#include "ui/trading/account/credit_figures.h"
#include "ui/trading/forms/ticket_controls.h"
#include "ui/trading/screens/query_screen.h"
#include "ui/web/notice_form.h"

namespace {

// The fixture is the page around the list: it takes the messages the list pushes, and has an
// ordinary and a credit account logged in from the start.
struct QueryList : testing::Test, ScreenFixture, VyrVCProtocol, Receiver {
  // Notes the request for a notice window instead of opening one; `confirmNotice` later plays the
  // user's consent from it.
  struct NoticeWindows : FakeApplication {
    using FakeApplication::FakeApplication;
    void PopDetailWebView(const QVariantMap& request) override { shown << request; }
    QList<QVariantMap> shown;
  };

  // In the run tag the second number is the list and the third the side, with 1 for credit. The
  // broker has to be set before the list is built. The first query goes out through
  // `refreshpage3`, the quiet refresh of the timer, so failures in it show no alert. A second call
  // replaces the former list.
  void open(const QString& runTag, const QString& broker = "VYR") {
    settings.m_qsjc = broker;
    list = std::make_unique<ETradeUserInfoView>(QuerySetup::ofRunTag(runTag));
    list->vcdelegate = this;
    list->setFrame({0, 0, 1200, 600});
    showAndSettle(*list);
    list->viewDidAppear();
    list->refreshpage3();
  }
  void OnPushVC(const PageMessage& message) override { messages << message; }

  vyr::test::FakeCentre& centre() { return (list->side() == HostType::credit ? credit : ordinary).centre; }
  // The number of the latest request, or 0 when all have been answered, so `asked() == 0` means
  // that the list is waiting for nothing.
  int asked() { return centre().unanswered() ? centre().last().functionNo : 0; }
  // The number of the latest request comes first and then the named fields, as in "3242 10001". A
  // field that is empty or wasn't sent leaves just its blank.
  QString sent(std::initializer_list<int> fields) {
    QStringList values{QString::number(centre().last().functionNo)};
    for (const int field : fields) values << centre().last().value(field);
    return values.join(u' ');
  }
  // Columns as for `tableOf`.
  void reply(const QString& columns, const QStringList& rows) {
    // "1227=参数" is field 1227 with the title 参数; without "=" the title is empty. Cells are parted
    // by "|", so none may contain one.
    QList<vyr::test::FakeCentre::Column> fields;
    for (const QString& column : columns.split(u' '))
      fields.append({column.section(u'=', 0, 0).toInt(), column.section(u'=', 1)});
    QList<QStringList> cells;
    for (const QString& row : rows) cells << row.split(u'|');
    centre().answer(fields, cells);
    settle();
  }

  // Reads the rows as the user sees them, after sorting and with what was entered, not as the
  // centre sent them.
  QString column(int field) const {
    QStringList cells;
    for (const TradeRowPtr& row : list->showDataArray()) cells << row->shown(field);
    return cells.join(u' ');
  }
  void click(int row, int field, bool twice = false) {
    // The place is looked up by the number of the field, so the field must be among the columns
    // shown; otherwise the click hits no cell.
    const auto place = std::ranges::find(list->columns(), field, &TradeColumn::ncolid) - list->columns().begin();
    const QRect cell = list->table()->visualRect(list->table()->model()->index(row, int(place)));
    const QPoint point(cell.right() - 8, cell.center().y());
    QTest::mouseClick(list->table()->viewport(), Qt::LeftButton, {}, point);
    // A real double click is a click followed by the double click, so handlers of the single one
    // run as well.
    if (twice) QTest::mouseDClick(list->table()->viewport(), Qt::LeftButton, {}, point);
    settle();
  }
  void edit(int row, int field, const QString& text, bool ends = true) {
    click(row, field);
    auto* editor = list->table()->findChild<QLineEdit*>();
    ASSERT_TRUE(editor && editor->isVisible());
    editor->selectAll();
    QTest::keyClicks(editor, text);
    // With `ends` = false the editor stays open with its text, for tests of what happens while
    // someone is still typing.
    if (ends) QTest::keyClick(editor, Qt::Key_Return);
    settle();
  }
  void press(BarButton button) {
    QTest::mouseClick(list->barView()->button(button), Qt::LeftButton);
    settle();
  }
  void confirmNotice(QLatin1String name) {
    // The notice goes out with the identity that came with the last window, so that only the list
    // which asked takes it as its own. A window must have been shown before.
    NotificationCenter::shared().post(name, windows.shown.last()["URGENT_ZQXZ_VIEW"].toString());
    settle();
  }

  NoticeWindows windows{fake.bridge};
  FakeLogin ordinary{fake, trading, "10001"}, credit{fake, trading, "20001", HostType::credit};
  QList<PageMessage> messages;
  // Stands last so that the list is destroyed before the accounts, the windows and the messages it
  // uses.
  std::unique_ptr<ETradeUserInfoView> list;
};

const QString kPositionColumns = "140 141 202 205 123 125 100 173";
// 600000 is held twice, under A1 and A2, so its code alone doesn't name a row. The values 1000,
// 500 and 100 are worth 1600 together; with 100 in cash the total is 1700.
const QStringList kPositions = {"600000|甲|10|1000|A1|1|1|S1", "000001|乙|20|500|01|0|0|S0",
                                "600000|甲|11|100|A2|1|1|S2"};

}  // namespace

TEST_F(QueryList, PositionsShowAtOnceAndTheMoneyFollows) {
  open("2,146,1");
  reply(kPositionColumns, kPositions);
  EXPECT_EQ(column(140), "600000 000001 600000");
  EXPECT_EQ(asked(), 3218);
  // A failure of this step must not stop the chain: the funds, 104 for a credit account, are asked
  // for next.
  centre().refuse(-1, "忙");
  settle();
  ASSERT_EQ(asked(), 104);
  reply("132 301", {"0|100"});
  // 1000 + 500 + 100 from the positions and 100 from the funds.
  EXPECT_TRUE(list->barView()->lines().first().contains("总资产:1700.00"));

  list->refreshpage();
  EXPECT_EQ(column(140), "600000 000001 600000") << "until the new ones are there";
  reply(kPositionColumns, kPositions);
  reply("296 1193", {"1|2"});
  reply("132 301", {"0|100"});
  EXPECT_TRUE(list->barView()->lines().first().contains("总资产:1700.00"));
  EXPECT_TRUE(list->barView()->lines().first().contains("总负债:2.00"));
  EXPECT_FALSE(list->isBusy());
}

TEST_F(QueryList, PositionsComeBackWhileTheFundsAreStillOut) {
  open("2,146,0");
  reply(kPositionColumns, kPositions);
  list->viewDidDisappear();
  list->viewDidAppear();
  list->refreshpage3();
  // The funds asked for before the list was left are still out, and the positions are asked for
  // again only after them. The answers therefore come in the order funds, positions.
  ASSERT_EQ(asked(), 1114);
  reply("132 301", {"0|100"});
  reply(kPositionColumns, kPositions);
  EXPECT_EQ(column(140), "600000 000001 600000");
}

TEST_F(QueryList, FundsThatFailDoNotReadAsNoMoney) {
  open("2,146,0");
  reply(kPositionColumns, kPositions);
  EXPECT_TRUE(list->barView()->lines().first().contains("可用:--"));
  centre().timeOut();
  settle();
  // Without any money known so far the whole line gives way to the failure, as zeros would read
  // like an empty account.
  EXPECT_EQ(list->barView()->lines(), QStringList{"资金查询失败:请求超时"});
  // The successful pass has to come first: the failure after it then keeps the 100.00 that is
  // known and adds a remark.
  for (const bool fails : {false, true}) {
    list->refreshpage();
    reply(kPositionColumns, kPositions);
    fails ? centre().refuse(-1, "忙") : reply("132 301", {"0|100"});
    settle();
    EXPECT_TRUE(list->barView()->lines().first().contains("可用:100.00"));
    EXPECT_EQ(list->barView()->lines().first().contains("失败"), fails);
  }
}

TEST_F(QueryList, NewMoneyIsNotAddedToOldHoldings) {
  open("2,146,0");
  const auto failPositions = [&] {
    centre().refuse(-1, "忙");
    settle();
  };
  failPositions();
  reply("132 301", {"0|100"});
  // The cash is known and shown, while each figure that needs the holdings is "--" instead of
  // being counted without them.
  EXPECT_EQ(list->barView()->lines(),
            QStringList{"人民币: 余额:0.00  可用:100.00  可取:0.00  股票市值:--  资产:--  盈亏:--  持仓查询失败:忙"});
  for (const bool fails : {false, true}) {
    list->refreshpage();
    fails ? failPositions() : reply(kPositionColumns, kPositions);
    // When the positions fail after a success, no answer for the funds is given and the list must
    // still be idle. The total stays at 1700.00 from the last complete pass.
    if (!fails) reply("132 301", {"0|100"});
    EXPECT_TRUE(list->barView()->lines().first().contains("资产:1700.00"));
    EXPECT_EQ(list->barView()->lines().first().contains("持仓查询失败"), fails);
    EXPECT_FALSE(list->isBusy());
  }
}

TEST_F(QueryList, AQueryWithoutAnAnswerKeepsOnlyRowsOfTheSameDays) {
  const auto refreshInVain = [&] {
    list->refreshpage();
    centre().timeOut();
    settle();
  };
  open("2,57,0");
  reply("140 141", {"600000|甲"});
  // The same days are asked for again, so the old row still answers the question and stays, with a
  // remark that it wasn't updated.
  refreshInVain();
  EXPECT_EQ(column(140), "600000");
  EXPECT_EQ(list->barView()->countText(), "查询失败:请求超时,数据未更新");
  const DateSave days = list->barView()->saveDate;
  // The end now lies before the start. The timer leaves the rows alone in this state, whereas
  // `refreshpage` below reports the dates as wrong and sends nothing.
  list->barView()->saveDate.nEndDate = 20170101;
  list->refreshpage3();
  EXPECT_EQ(column(140), "600000") << "the timer doesn't disturb who is entering dates";
  list->barView()->saveDate = days;
  // One less is enough to make another range. The old row doesn't belong to it and must go, so the
  // failure is told in place of the rows.
  --list->barView()->saveDate.nStartDate;
  refreshInVain();
  EXPECT_EQ(column(140), "");
  EXPECT_EQ(list->tip(), "查询失败:请求超时");
  list->barView()->saveDate.nEndDate = 20170101;
  list->refreshpage();
  EXPECT_EQ(asked(), 0);
  EXPECT_EQ(list->tip(), "时间设置错误");
}

TEST_F(QueryList, AListOfThePastIsNotAskedForEachMinute) {
  VyrQueryController page({.itemID = "ComboJY_Query", .runTag = "2,57,0"});
  showAndSettle(*page.view());
  ordinary.centre.answer({140, 141}, {{"600000", "甲"}});
  settle();
  // The regular refresh of the page sends nothing for a list between two past dates.
  page.RefreshView2();
  EXPECT_EQ(ordinary.centre.unanswered(), 0u);
}

TEST_F(QueryList, TheOrdinaryAccountOfATransferGoesWithItsCreditAccount) {
  open("2,111,1", "VOBE");
  list->SetDbp_dfkhh("10001");
  EXPECT_EQ(sent({298}), "3242 10001");
  // The new login becomes the active credit account, but the ordinary account 10001 was set for
  // the former one. The refresh must therefore not ask under the new account.
  FakeLogin other(fake, trading, "30001", HostType::credit);
  list->refreshpage();
  EXPECT_EQ(other.centre.count(), 0u);
}

TEST_F(QueryList, OnlyTheUsersOwnRefreshAlertsOfAFailure) {
  open("2,57,0");
  // The first query came from the timer, so its failure shows in the list alone. After a press of
  // the button the same failure also brings an alert with its number.
  centre().refuse(-7, "柜台维护");
  EXPECT_EQ(answerAlert(), "");
  EXPECT_EQ(list->tip(), "查询失败:柜台维护");
  press(BarButton::refresh);
  centre().refuse(-7, "柜台维护");
  EXPECT_EQ(answerAlert(), "提示|错误信息:-7,柜台维护");
  press(BarButton::refresh);
  // The number -1 is read as an answer without rows, so even the user's own refresh gives a quiet
  // remark.
  centre().refuse(-1, "无此功能");
  EXPECT_EQ(answerAlert(), "");
  EXPECT_EQ(list->tip(), "没有相应的查询信息");
}

TEST_F(QueryList, APanelFillsInStepsAndForgetsAFormerAccount) {
  const auto values = [&] {
    QStringList all;
    for (const auto& figure : list->panel()->figures()) all << figure.second;
    return all.join(u',');
  };
  open("2,235,1");
  // The figures come from three requests in turn, and each answer fills its own places; the others
  // stay empty until the end.
  reply("1173 5513", {"1|2"});
  EXPECT_EQ(asked(), 3218);
  reply("1172 1193", {"150.5%|3"});
  reply("301", {"4"});
  EXPECT_EQ(values(), "150.5%,3,1,,,,,4,2");
  list->session()->m_bconlogflag = false;
  // Without a connection nothing can be asked, so the panel says why its figures are old.
  list->refreshpage();
  EXPECT_EQ(list->panel()->failure(), "交易连接已断开,数据未更新");
  list->session()->m_bconlogflag = true;

  list->refreshpage();
  FakeLogin other(fake, trading, "30001", HostType::credit);
  // The answer is for the account that was active when the question was sent. It is dropped, the
  // nine figures are empty, and the chain isn't continued.
  reply("1173", {"9"});
  EXPECT_EQ(values(), ",,,,,,,,");
  EXPECT_EQ(asked(), 0);
}

TEST_F(QueryList, TheInterestSummaryTakesTwoAnswers) {
  open("2,228,1");
  reply("1192", {"1.5"});
  ASSERT_EQ(asked(), 3262);
  reply("5522 5526 5546 5547 5524", {"0|1|2|3|4", "1|10|20|30|40", "1|0|0|100|0"});
  QStringList values;
  // Three characters are the point and two decimals, so 1.50 is compared as 1.
  for (const auto& figure : list->panel()->figures()) values << figure.second.chopped(3);
  EXPECT_EQ(values.join(u' '), "1 2 3 103 4 0 4 0 1 10 20 30 40 0 40");
}

TEST_F(QueryList, AnswersForTheOtherDirectionOfCollateralAreDropped) {
  open("2,8,1");
  list->SetHzfx(1);
  list->refreshpage();
  EXPECT_EQ(sent({166}), "3240 1");
  // Answers reach the requests in the order of asking. The first one still belongs to the
  // direction before `SetHzfx` and must not be shown; the second is for direction 1.
  reply("140 201 101", {"600000|1|上海A股"});
  EXPECT_EQ(column(140), "");
  reply("140 201 101", {"600001|200|上海A股"});
  const QVariantMap row = list->GetZqInfo("600001", {});
  const auto save = row["saveDate"].value<DateSave>();
  // The row is handed on as a list of texts, and `m_nkmslindex` says at which place the quantity
  // stands, here 200.
  EXPECT_EQ(row["arrayDataDBPHZ"].toStringList().value(save.m_nkmslindex) + u' ' + save.DBPHZ_zhlb, "200 1");
}

TEST_F(QueryList, ListsOfSeveralRequestsComeWhole) {
  open("2,252,0", "VUKA");
  // The first answer describes the columns and the second brings the rows. Only the entry with
  // 13003 makes a column; 13004 names field 173, which isn't shown.
  reply("1 2 3 4", {"13003|114|x|渠道", "13004|173|x|席位"});
  reply("114 173", {"a|b"});
  ASSERT_EQ(list->columns().size(), 1u);
  EXPECT_EQ(list->columns()[0].title, "渠道");

  open("2,60,0", "VUGE");
  // 300 rows are taken as a full page, so the next one is asked for from 301, the value of field
  // 1289. The single row after it ends the query with 301 rows.
  reply("303 1289", QStringList(300, "1|301"));
  EXPECT_EQ(sent({1287}), "514 301");
  reply("303 1289", {"2|301"});
  EXPECT_EQ(list->showDataArray().size(), 301u);
}

TEST_F(QueryList, EachDoubleClickHandsOnItsOwnRow) {
  QStringList picked;
  NotificationCenter::shared().observe(this, notice::kHoldingPicked, [&](const Notice& notice) {
    picked << notice.userInfo["ZQCODE"].toString() + u' ' + notice.userInfo["saveDate"].value<DateSave>().strgddm;
  });
  open("2,146,0");
  reply(kPositionColumns, kPositions);
  click(1, 141, true);
  // The second pick must carry A2, the holder of the clicked row, though the first row has the
  // same code.
  click(2, 141, true);
  EXPECT_EQ(picked, (QStringList{"000001 01", "600000 A2"}));
  EXPECT_EQ(list->GetZqInfo("600000", "A2")["saveDate"].value<DateSave>().xwdm, "S2");
  // An unknown holder falls back to the first row with the code, seat S1. An unknown code gives an
  // empty map.
  EXPECT_EQ(list->GetZqInfo("600000", "A9")["saveDate"].value<DateSave>().xwdm, "S1");
  EXPECT_TRUE(list->GetZqInfo("600009", {}).isEmpty());
}

TEST_F(QueryList, ARowWithoutAMarketIsHandedOnUnlessTheUserHasGoneOn) {
  QStringList picked;
  NotificationCenter::shared().observe(
      this, notice::kHoldingPicked, [&](const Notice& notice) { picked << notice.userInfo["ZQSETCODE"].toString(); });
  open("2,146,0");
  // The answer has no field for the market, so the list has to look it up by an order book before
  // it can hand the row on.
  reply("140 141", {"600000|甲"});
  for (const bool goesOn : {true, false}) {
    click(0, 141, true);
    // Counts as another press of the user before the answer arrives. The row must then not be
    // handed on, as it would disturb what he is doing now.
    if (goesOn) countPress();
    answer(marketdata::OrderBookAnswer{.security = {1, "600000"}});
    EXPECT_EQ(picked, goesOn ? QStringList() : QStringList{"1"});
  }
}

TEST_F(QueryList, ARefreshLeavesTheSelectionAtTheSameFillOfAnOrder) {
  // Three fills of the same order look alike in each field, so only their place among each other
  // can tell which was selected.
  const QStringList fills(3, "600000|甲|7");
  open("2,211,0");
  reply("140 141 146", fills);
  click(1, 141);
  list->refreshpage();
  reply("140 141 146", fills);
  ASSERT_TRUE(list->selectedRow());
  // The middle one again, not the first that matches.
  EXPECT_EQ(list->selectedRow()->answerRow, 1);
}

TEST_F(QueryList, ATransferChoosesItsBankForItsOwnAccount) {
  open("2,143,0");
  const auto bankAfterTransferOf = [&](const QString& account) {
    NotificationCenter::shared().post(notice::kTransferSent, nullptr, {{"YHDM", QString("8002")}, {"ZJZH", account}});
    return list->barView()->GetYhdm();
  };
  while (centre().unanswered() > 0) reply("1101 1102", {"8001|甲银行", "8002|乙银行"});
  // A transfer of another account must not change the bank; the same notice with the list's own
  // account chooses 8002.
  EXPECT_EQ(bankAfterTransferOf("40001"), "8001");
  EXPECT_EQ(bankAfterTransferOf("10001"), "8002");
}

TEST_F(QueryList, TransfersSayWhyNoBankCanBeChosen) {
  open("2,143,0");
  EXPECT_EQ(list->tip(), "正在查询银行信息,请稍候");
  centre().refuse(-1, "忙");
  settle();
  EXPECT_EQ(list->tip(), "查询银行信息失败");
  // The refresh asks for the banks again after the failure. An answer without rows is told
  // differently from a failed one.
  press(BarButton::refresh);
  reply("1101 1102", {});
  EXPECT_EQ(list->tip(), "没有对应的银行信息");
}

TEST_F(QueryList, AHoldingOfHongKongGoesToItsTicketUnderItsOwnMarket) {
  QString picked;
  NotificationCenter::shared().observe(this, notice::kHoldingPicked, [&](const Notice& notice) {
    picked = notice.userInfo["ZQCODE"].toString() + u' ' + notice.userInfo["ZQSETCODE"].toString();
  });
  open("2,146,0,0,0,0,1");
  reply("140 141 125", {"00001|甲|40"});
  click(0, 141, true);
  // The answer gives market 40, but the ticket must receive 71.
  EXPECT_EQ(picked, "00001 71");
}

TEST_F(QueryList, ACostPriceIsConfirmedAndARefusalSaysSo) {
  open("2,146,0,1");
  reply(kPositionColumns, kPositions);
  reply("132", {"0"});
  // 10.00 is the price that is already there, merely written otherwise, so there is nothing to
  // confirm.
  edit(0, 202, "10.00");
  EXPECT_EQ(answerAlert(), "");
  edit(0, 202, "9.5");
  // The new price is brought to three decimals before the question, and the same 9.500 is sent, so
  // what is confirmed is what goes out.
  EXPECT_EQ(answerAlert(), "提示|确定要把 甲 600000 的成本价从 10 修改为 9.500 吗?");
  EXPECT_EQ(sent({100, 140, 202, 173, 123}), "1128 1 600000 9.500 S1 A1");
  centre().refuse(-1, "不允许");
  EXPECT_TRUE(answerAlert().contains("修改成本价失败"));
  // Nothing was changed, so the positions aren't asked for again.
  EXPECT_EQ(asked(), 0);
}

TEST_F(QueryList, SubscribesWhatWasConfirmed) {
  open("2,232,0");
  reply("140 418 131 101", {"732001|9.9|1000|上海A股", "001001|5.5|0|深圳A股", "301001|7.7|2000|创业板"});
  // After the issues the list asks for the quotas on its own.
  EXPECT_EQ(asked(), 1340);
  reply("125 5774", {"1|1000"});
  press(BarButton::next);
  EXPECT_EQ(nextAlert(), "提示|请选择要申购的新股!");

  // `previous` marks all rows here and `next` submits the marked ones.
  press(BarButton::previous);
  // The editor is left open on purpose: sorting and the timer come in between, and the 500 must
  // survive both.
  edit(2, 131, "500", false);
  list->sortBy(2);
  list->refreshpage3();
  EXPECT_EQ(column(131), "1000 500 0");
  press(BarButton::next);
  // The marks are taken away while the question is open. Still both issues are sent, since the run
  // works with what the question showed.
  list->OnCancelAll();
  // Two of three, because the row with the quantity 0 can't be subscribed.
  EXPECT_EQ(answerAlert(), "提示|共有2笔新股需要申购,请确认!");
  EXPECT_EQ(sent({1302, 140, 145, 144, 125, 362}), "202 39 732001 9.9 1000 1 MAC.Stock.singlexgsg");
  // The second request goes out only after the first has been answered, so the two are checked one
  // after the other.
  reply("146", {"1"});
  EXPECT_EQ(sent({140, 144, 125}), "202 301001 500 0");
  reply("146", {"2"});
  EXPECT_EQ(nextAlert(), "提示|资金账号10001:\n新股申购申请已提交,发送2笔,成功2笔");
  // After the run the issues are asked for again, without a press of the user.
  ASSERT_EQ(asked(), 1380);
}

TEST_F(QueryList, ALateAnswerLeavesWhatWasEnteredSinceItWasAskedFor) {
  const QStringList issues{"732001|9.9|1000|上海A股", "301001|7.7|2000|创业板"};
  open("2,232,0");
  reply("140 418 131 101", issues);
  reply("125 5774", {"1|1000"});
  // Entered before the refresh and therefore open to being replaced. The 500 and the 60 that
  // follow are entered after it was sent and must be kept.
  edit(1, 131, "700");
  press(BarButton::refresh);
  edit(0, 131, "500");
  edit(1, 131, "60", false);
  // The answer has the rows in another order, with 301001 first, while its editor is still open.
  // The "0" typed next must make 600 in that row and not in the one that has taken its former
  // place.
  reply("140 418 131 101", {issues[1], issues[0]});
  QTest::keyClicks(list->table()->findChild<QLineEdit*>(), "0");
  QTest::keyClick(list->table()->findChild<QLineEdit*>(), Qt::Key_Return);
  EXPECT_EQ(column(131), "600 500");

  reply("125 5774", {"1|1000"});
  press(BarButton::refresh);
  // Nothing was entered since this refresh was sent, so the quantities of the answer take over.
  reply("140 418 131 101", issues);
  EXPECT_EQ(column(131), "1000 2000") << "the user has asked for them anew";
}

TEST_F(QueryList, NumbersAreTypedDownAColumnWithReturnAndTab) {
  open("2,232,0");
  reply("140 418 131 101", {"732001|9.9|1000|上海A股", "732002|9.9|1000|上海A股", "301001|7.7|2000|创业板"});
  edit(0, 131, "100", false);
  // One editor serves all rows: the same object is used after each step, so it has to move down
  // the column without being replaced.
  auto* editor = list->table()->findChild<QLineEdit*>();
  QTest::keyClick(editor, Qt::Key_Tab);
  QTest::keyClicks(editor, "200");
  QTest::keyClick(editor, Qt::Key_Return);
  QTest::keyClicks(editor, "300");
  // There is no row below, yet Tab must still store the 300.
  QTest::keyClick(editor, Qt::Key_Tab);
  EXPECT_EQ(column(131), "100 200 300");
}

TEST_F(QueryList, EachRefusedSubscriptionIsNamedWithItsReason) {
  open("2,232,0");
  reply("140 141 418 131 101", {"732001|甲|9.9|1000|上海A股", "301001|乙|7.7|2000|创业板"});
  reply("125 5774", {"1|1000"});
  for (const BarButton button : {BarButton::previous, BarButton::next}) press(button);
  nextAlert();
  // The list is left in the middle of a run, and its rows must stay, since the result at the end
  // is told from them.
  list->viewDidDisappear();
  EXPECT_EQ(column(140), "732001 301001") << "its run is still under way";
  for (const QString& reason : QStringList{"额度不足", "未开通创业板"}) {
    // A refusal doesn't end the run. The next issue is still sent, and both reasons are told in a
    // single alert.
    centre().refuse(-1, reason);
    settle();
  }
  EXPECT_EQ(answerAlert(),
            "提示|资金账号10001:\n新股申购申请处理失败,发送2笔,失败2笔,原因是:\n732001 甲: 额度不足\n301001 乙: "
            "未开通创业板");
}

TEST_F(QueryList, ARefusedSubscriptionStaysAsItWasEntered) {
  const QStringList issues{"732001|甲|9.9|1000|上海A股", "301001|乙|7.7|2000|创业板"};
  open("2,232,0");
  reply("140 141 418 131 101", issues);
  reply("125 5774", {"1|1000"});
  // More than the quota, which the list lets through; it is the centre that refuses it.
  edit(1, 131, "9000");
  for (const BarButton button : {BarButton::previous, BarButton::next}) press(button);
  nextAlert();
  reply("146", {"1"});
  centre().refuse(-1, "超过上限");
  nextAlert();
  ASSERT_EQ(asked(), 1380);
  reply("140 141 418 131 101", issues);
  // The accepted issue is back at what the answer says and has lost its mark. The refused one
  // keeps 9000 and its mark, so the user can correct and send it again.
  EXPECT_EQ(column(131), "1000 9000");
  ASSERT_EQ(list->checkedRows().size(), 1u);
  EXPECT_EQ(list->checkedRows().front()->text(140), "301001");
}

TEST_F(QueryList, ATicketGetsAnIssueTogetherWithItsQuota) {
  const auto quotaOf = [&](const QString& code) {
    return list->GetZqInfo(code, {})["saveDate"].value<DateSave>().xgsg_ed_sh;
  };
  open("2,124,0");
  reply("140 101", {"732001|上海A股"});
  // While the quotas are still out the issue isn't handed on at all. After a timeout it is, with
  // the quota left empty.
  EXPECT_TRUE(list->GetZqInfo("732001", {}).isEmpty());
  centre().timeOut();
  settle();
  EXPECT_TRUE(list->GetZqInfo("732001", {}).contains("saveDate"));
  EXPECT_EQ(quotaOf("732001"), "") << "unknown isn't none";
  list->refreshpage();
  reply("140 101", {"732001|上海A股"});
  reply("125 5774", {"1|1000"});
  EXPECT_EQ(quotaOf("732001"), "1000");
}

TEST_F(QueryList, OneBrokersSubscriptionsWaitForTheQuotas) {
  open("2,232,1", "VUKA");
  reply("140 141 145 961 125", {"732001|甲|9.9|2000|1"});
  // This broker's rows are held back until the quotas are there, unlike the list above.
  EXPECT_EQ(column(140), "");
  reply("125 10031", {"1|3000"});
  // The quota is shown as 3000, while the quantity to subscribe is empty until the row is marked.
  EXPECT_EQ(column(965) + u'/' + column(223), "3000/");
  reply("149", {"额度说明"});
  // Marking fills in the quantity; the refresh then clears both. The row has to be marked again
  // before it can be sent.
  press(BarButton::previous);
  press(BarButton::refresh);
  reply("140 141 145 961 125", {"732001|甲|9.9|2000|1"});
  reply("125 10031", {"1|3000"});
  reply("149", {"额度说明"});
  EXPECT_TRUE(list->checkedRows().empty()) << "the quantity is empty again";
  press(BarButton::previous);
  press(BarButton::next);
  answerAlert();
  // The quantity is the 2000 of field 961 and not the quota of 3000.
  EXPECT_EQ(sent({578, 144, 130}), "202 67 2000 ");
  reply("146", {"1"});
  EXPECT_EQ(nextAlert(), "提示|资金账号20001:\n732001 甲:\n新股申购申请已提交");
}

TEST_F(QueryList, NothingIsSentForAnAccountThatChangedDuringTheQuestion) {
  open("2,193,1");
  reply("759 522 125", {"7|20240102|1"});
  click(0, 522, true);
  // The other account logs in while the question is on the screen. It must not receive the request
  // for a contract that isn't its own, and the former one gets nothing either.
  FakeLogin other(fake, trading, "30001", HostType::credit);
  EXPECT_EQ(nextAlert(), "合约展期信息确认|操作类别:   合约展期申请\n合约编号:   7\n展期天数:   20天");
  EXPECT_EQ(answerAlert(), "提示|未登录或连接已断开,未提交");
  EXPECT_EQ(asked() + other.centre.count(), 0u);
}

TEST_F(QueryList, TheQuestionNamesTheDaysOfASingleExtension) {
  open("2,193,1");
  reply("759 522 125", {"7|20240102|1"});
  click(0, 522, true);
  // After a refusal the mark that the double click had set is gone, so the contract can't slip
  // into a later batch.
  answerAlert("取消");
  nextAlert();
  EXPECT_TRUE(list->checkedRows().empty());
  click(0, 522, true);
  EXPECT_TRUE(answerAlert().endsWith("合约编号:   7\n展期天数:   20天"));
  EXPECT_EQ(sent({146, 144}), "202 7 20");
  // Asking for another extension before the answer is there must report that one is under way.
  EXPECT_TRUE(static_cast<WtTradeDelegate&>(*list).prepareExtension(20).isUnderWay);
  reply("146", {"7"});
  EXPECT_EQ(nextAlert(), "提示|资金账号20001:\n合约7:\n合约展期申请已提交");
}

TEST_F(QueryList, AnExtendedContractLosesItsMarkAlsoAfterARefreshDuringTheQuestion) {
  open("2,193,1");
  reply("759 522 125", {"7|20240102|1", "8|20240103|1"});
  // The mark is set directly on the row. The answer that arrives during the question replaces the
  // rows, so the mark has to pass to the new ones.
  list->showDataArray()[0]->isChecked = true;
  list->refreshpage();
  press(BarButton::next);
  reply("759 522 125", {"7|20240102|1", "8|20240103|1"});
  ASSERT_EQ(list->checkedRows().size(), 1u);
  nextAlert();
  reply("146", {"7"});
  nextAlert();
  // Sending began with the old row, but it is the present row of the same contract that must lose
  // its mark.
  EXPECT_TRUE(list->checkedRows().empty());
}

TEST_F(QueryList, BrokersExtendInTheirOwnWays) {
  open("2,193,1", "VOSU");
  reply("146 522 125", {"7|20240102|1", "8|20240103|0"});
  press(BarButton::previous);
  press(BarButton::next);
  // This broker tells of the interest first. Refusing there stops everything before the question
  // about the contracts.
  EXPECT_TRUE(answerAlert("取消").contains("结转本期利息"));
  EXPECT_EQ(answerAlert(), "提示|申请展期操作已取消!");
  press(BarButton::next);
  answerAlert();
  EXPECT_EQ(answerAlert(), "提示|共有2笔合约需要申请展期，请确认!");
  EXPECT_EQ(sent({130, 140, 146, 142, 144}), "202 93 7 7 20240102 20");
  // It is unknown whether the first contract was extended, so the run stops there. The contract
  // loses its mark and isn't sent twice by mistake, while the second stays marked.
  centre().timeOut();
  EXPECT_TRUE(answerAlert().contains(kOutcomeUnknownText));
  ASSERT_EQ(list->checkedRows().size(), 1u) << "the other one wasn't sent";
  EXPECT_EQ(list->checkedRows().front()->text(146), "8");
}

TEST_F(QueryList, AnExtensionWaitsForTheBrokersCheck) {
  open("2,193,1", "VOBE");
  reply("759 522 125", {"7|20240102|1"});
  // Takes the place of the 20 days that the other tests see.
  dynamic_cast<QLineEdit&>(*list->barView()->control(BarItem::days)).setText("30");
  press(BarButton::previous);
  for (const bool isAllowed : {false, true}) {
    press(BarButton::next);
    // Only when the notice has been read is the account checked, and only a check that succeeds
    // lets the confirmation send the extension. After a refusal the same confirmation sends
    // nothing.
    confirmNotice(notice::kExtensionNoticeRead);
    EXPECT_EQ(sent({1217}), "140 HYZQCXZG");
    isAllowed ? reply("149", {""}) : centre().refuse(-1, "无资格");
    EXPECT_EQ(nextAlert().contains("无资格"), !isAllowed);
    confirmNotice(notice::kExtensionConfirmed);
    EXPECT_EQ(asked(), isAllowed ? 202 : 0);
  }
  EXPECT_EQ(sent({146, 144}), "202 7 30");
  reply("146", {"1"});
  EXPECT_EQ(nextAlert(), "提示|资金账号20001:\n合约7:\n合约展期申请已提交");
}

TEST_F(QueryList, ARiskNoticeCannotBeSkipped) {
  // Parts of a notice are divided by "{T}"; the fourth is an address.
  const QString notice = "a{T}b{T}c{T}http://x.test/{T}e{T}f{T}风险{T}";
  open("2,193,1", "VETU");
  reply("149", {notice});
  ASSERT_EQ(windows.shown.size(), 1);
  // The address of the notice must not be handed to the window as a web page to open.
  EXPECT_FALSE(windows.shown[0]["OpenUrl"].toString().startsWith("http"));
  // The timer must leave the check alone while it is unanswered; the user's own refresh starts it
  // again from the beginning.
  list->refreshpage3();
  EXPECT_EQ(asked(), 0) << "a timer doesn't repeat the notice";
  press(BarButton::refresh);
  EXPECT_EQ(sent({1217}), "198 SDX.CHECK_RISK_ACCOUNT,");
  reply("149", {notice});
  confirmNotice(notice::kExtensionConfirmed);
  // The consent is reported first. The contracts, 3204, are asked for only when that report has
  // been answered.
  EXPECT_EQ(sent({1217}), "198 SDX.RZRQZQ.CONFIRM.MEM,");
  reply("149", {""});
  EXPECT_EQ(asked(), 3204);
}

TEST_F(QueryList, PrioritiesGoOutWithTheirContracts) {
  open("2,151,1");
  reply("5671 140 1227=参数", {"1|600000|C1=", "2|000001|C2="});
  EXPECT_EQ(list->columns()[0].ncolid, 5671);
  edit(0, 5671, "2");
  // Return has moved the editor to the second row. The "1" is still being typed when the button is
  // pressed, and it has to be stored first.
  QTest::keyClicks(list->table()->findChild<QLineEdit*>(), "1");  // in the next row
  press(BarButton::next);
  // The two contracts change places. Both are set to 0 first and then given their new numbers, so
  // at no point do two have the same one.
  EXPECT_EQ(sent({113, 1285}), "170 13 C2=0;C1=0;C1=2;C2=1");
  centre().refuse(-1, "重复");
  EXPECT_TRUE(answerAlert().contains("保存优先级调整失败"));
  // After the failure the list is read again, this time without field 1227. That field holds what
  // a request is made of, so clearing is refused and nothing is sent.
  reply("5671 140", {"1|600000"});
  press(BarButton::previous);
  EXPECT_TRUE(nextAlert().contains("未返回合约参数"));
  EXPECT_EQ(asked(), 0);

  list->refreshpage();
  reply("5671 140 1227=参数", {"1|600000|C1="});
  press(BarButton::previous);
  // Whether the priorities were cleared can't be known, so the text says so instead of calling it
  // a failure, and the list is read again.
  centre().timeOut();
  EXPECT_EQ(nextAlert(), "提示|资金账号20001:\n优先级全部清空:\n" + kOutcomeUnknownText.toString());

  reply("5671 140 1227=参数", {"1|600000|C1="});
  edit(0, 5671, "3");
  press(BarButton::next);
  reply("146", {"1"});
  nextAlert();
  // The saved 3 must not cover the 4 that the centre now reports.
  reply("5671 140 1227=参数", {"4|600000|C1="});
  EXPECT_EQ(column(5671), "4") << "what was entered is done with";
}

TEST_F(QueryList, AChosenContractReachesThePage) {
  open("2,195,1,0,0,22");
  reply("140 141 146 522 5670 125", {"900901|丙|77|20240102|12.50|3"});
  click(0, 141, true);
  EXPECT_TRUE(nextAlert().contains("负债金额:   12.50"));
  ASSERT_EQ(messages.size(), 1);
  // The page gets the contract number 77, and 1 as the market for the 3 that the answer gave in
  // field 125.
  EXPECT_EQ(messages[0]["WTBH"].toString() + u' ' + messages[0]["ZQSETCODE"].toString(), "77 1");
}

TEST_F(QueryList, RowsOfABatchAreEditedSavedAndDeleted) {
  open("2,188,1");
  // The rows are put in directly, without a request, so no centre takes part in this test.
  list->showAnswer(tableOf("140 141 759 1 2", {"600000|甲|7|不自动展期|30", "000001|乙|8|不自动展期|60"}));
  // Column -4 starts the editing of a row and, on the second click, saves it.
  click(0, -4);
  edit(0, 2, "200");
  click(0, -4);
  click(1, -4);
  edit(1, 2, "5");
  click(1, -5);
  // The 200 was saved as 182, the most that is accepted. In the second row column -5 came before
  // saving, so the 5 is thrown away and 60 is back.
  EXPECT_EQ(column(2), "182 60");
  // On a row that isn't being edited the same column deletes it, which leaves contract 8.
  click(0, -5);
  EXPECT_EQ(column(759), "8");
}

TEST_F(QueryList, TheBorrowPanelLooksItsSecurityUp) {
  open("2,191,1");
  // The panel has no accessor in the list, so it is reached through its field. The cast to a
  // reference throws if the parent is something else.
  auto& panel = dynamic_cast<CTolvXyYdrqjrView&>(*list->findChild<QLineEdit*>()->parentWidget());
  // The sixth digit completes the code, and the panel asks for the quote without a further key.
  QTest::keyClicks(&panel.codeField(), "600000");
  marketdata::BaseQuoteAnswer quote;
  quote.rows.resize(1);
  quote.rows[0].security = {1, "600000"};
  quote.rows[0].name = "甲";
  answer(quote);
  // The name and market come from the quote, and then the centre is asked under A20001, the code
  // of the credit account.
  EXPECT_EQ(sent({140, 123}), "178 600000 A20001");
  // A refusal here doesn't keep the panel from asking for the margin next.
  centre().refuse(-1, "x");
  settle();
  reply("301", {""});
  EXPECT_EQ(panel.codeField().name() + panel.margin().text(), "甲0.00");

  trading.QuitAllClient();
  NotificationCenter::shared().post(notice::kTradeLoggedOut, notice::kAllAccountsQuit.toString());
  // When all accounts have quit, both the security and the margin of the former account must be
  // gone. The page is told as well, by a message that names no security.
  EXPECT_EQ(panel.codeField().text() + panel.margin().text(), "");
  EXPECT_TRUE(securityOf(messages.last()).isEmpty());
}
