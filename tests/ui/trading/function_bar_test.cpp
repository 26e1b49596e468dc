// The faces of the function bar, its dates, and its lines of money.
#include "ui/trading/bar/function_bar.h"

#include <gtest/gtest.h>

#include "support/alerts.h"
#include "support/fakes/fake_login.h"
#include "support/screen_fixture.h"
#include "ui/trading/bar/bar_dates.h"
#include "ui/trading/forms/ticket_menus.h"

namespace {

// Buttons with their tags; "_" is a field or a choice.
QString planText(const BarKind& kind) {
  // A button is written as its title and its tag, so "查询5" is the button 查询 with tag 5. Other
  // titles are cut to four characters, which is why an expected plan reads "不选择展" for a longer
  // caption, and an untitled control becomes "_". Items of the kind `count` are left out, so a
  // plan says nothing of them.
  QStringList parts;
  for (const BarItem& item : barPlan(kind))
    if (item.control == BarItem::button)
      parts << item.title + QString::number(int(item.tag));
    else if (item.control != BarItem::count)
      parts << (item.title.isEmpty() ? QString("_") : item.title.left(4).trimmed());
  return parts.join(' ');
}

// The fixture is itself the delegate of each bar it builds, so a press reaches `getButtonClick`
// and its tag is kept in `clicks` in the order of arrival. `fake` and `trading` belong to a base
// and so exist before `account` is built from them and outlive it.
struct FunctionBar : testing::Test, ScreenFixture, barViewDelegate, Receiver {
  void getButtonClick(BarButton button) override { clicks << int(button); }
  QList<int> clicks;
  FakeLogin account{fake, trading, "10001"};
};

}  // namespace

TEST(BarPlan, ControlsAndDatesByQueryAndBroker) {
  constexpr HostType cash = HostType::ordinary, credit = HostType::credit;
  const QString dates = "起始日期 _ 终止日期 _ ";
  const struct {
    BarKind kind;
    QString plan;
    // Days counted from today, negative for the past. They are checked even where the plan has no
    // date fields: {143, "VUKA"} shows none and still starts at -720.
    int start = 0, end = 0;
  } cases[] = {
      {{7}, "刷新5 撤单6 全选中3 全不选1 导出10"},
      {{228}, "刷新5"},
      {{57, "", cash, true}, dates + "查询5 导出10", -7},
      {{57, "VETU", cash, true}, dates + "查询5 导出10", -7, -1},
      {{58, "VUTE", cash, true}, dates + "查询5 导出10", -32, -1},
      {{246, "VUKA", cash, true}, dates + "查询5 导出10"},
      {{61, "VAKE", credit, true}, dates + "查询5 导出10", -20},
      {{60, "VUKA", cash, true}, dates + "币种: _ 查询5 导出10", -7},
      {{142, "VUKA", cash, true, true}, dates + "查询5 导出10", -7},
      {{208}, "刷新5 导出10"},
      {{107, "VETU"}, "证券代码 _ 查询5 查全部2 导出10"},
      {{143, "", cash, true}, "_ " + dates + "查询5 导出10", -7},
      {{143, "VUKA"}, "查询5 导出10", -720},
      {{146, "", cash, false, false, true}, "刷新5 修改成本价2 导出10"},
      {{151}, "保存优先级调整2 全部清空3 顺序优先级设置1 刷新5"},
      {{185}, "展期2 全选中3 全不选1 刷新5 展期至 _ 不选择展 _ 自动展期 _ 天 设置自动展期标志7 导出10", 0, 7},
      {{188, "", credit, false, false, false, true}, "点击选择 选择文件9 导出10 批量展期11"},
      {{193, "VOBE", credit, true}, dates + "查询5 展期天数 _ 天 展期申请2 全选中3 全不选1 导出10", 0, 90},
      {{232}, "查询5 一键申购2 全选中3 全不选1"},
      {{232, "VUKA"}, "_ _ 查询5 全选3 重置1 批量申购2"},
  };
  // A fixed day keeps the result independent of the clock. From it -7 is 2026-02-23, -32 is
  // 2026-01-29 and +90 is 2026-05-31, so the offsets also cross the ends of months.
  const QDate today(2026, 3, 2);
  for (const auto& [kind, plan, start, end] : cases) {
    // The trace names the type alone, and 57, 143 and 232 each stand in the table twice; the
    // differing plans tell their rows apart.
    SCOPED_TRACE(kind.showType);
    EXPECT_EQ(planText(kind), plan);
    // The last member of `BarDates` is expected to be true where the range ends today or earlier.
    // It is false for 185, which ends 7 days ahead, and for 193, which ends 90 days ahead.
    EXPECT_EQ(defaultBarDates(kind, today), (BarDates{today.addDays(start), today.addDays(end), end <= 0}));
  }
}

TEST(FundsLines, WordsFollowBrokerAndAccount) {
  // The three numbers come out as 净资产, 总负债 and 可用保证金, and just in the line of the credit account;
  // the ordinary line built from the same summary leaves them out.
  FundsSummary funds{.stzjgfex = {11, 12, 13, true}};
  // The loss of -0.001 is there for the rounding: it has to read "0.00" and not "-0.00".
  funds.stzjgf[0] = {.ye = 1, .keyong = 2, .kqzj = 3, .zsz = 4, .fdyk = -0.001, .zzc = 5, .xy_rqmcsyzj = 6};
  funds.stzjgf[2] = {.ztzj = 7, .bzflag = true};
  EXPECT_EQ(funds.FormatZjgf({146}, 0), "人民币: 余额:1.00  可用:2.00  可取:3.00  股票市值:4.00  资产:5.00  盈亏:0.00");
  EXPECT_EQ(funds.FormatZjgf({146, "", HostType::credit}, 0),
            "人民币: 余额:1.00  可用:2.00  证券市值:4.00  总资产:5.00  盈亏:0.00  融券卖出剩余金额:6.00  净资产:11.00  "
            "总负债:12.00  可用保证金:13.00");
  // Currency 1 was never filled in, so its line shows zeros. This broker has its own wording, with
  // three decimals in most places and two for 可取 and 参考市值.
  EXPECT_EQ(funds.FormatZjgf({146, "VUJI"}, 1),
            "美   元: 余额:0.000  可用:0.000 可取:0.00 参考市值:0.000  资产:0.000  盈亏:0.000");
  // Currency 0 is listed though its `bzflag` was not set, 2 is listed because its flag is, and 1
  // is skipped. With `IsGGTFlag` the flag of currency 2 no longer counts.
  EXPECT_EQ(funds.shownCurrencies({146}), (QList{0, 2}));
  EXPECT_EQ(funds.shownCurrencies({.showType = 146, .IsGGTFlag = true}), QList{0});
  EXPECT_EQ(funds.FormatZjgfArr({146}).size(), 3);
  const QList<QStringList> unlike = funds.FormatZjgfArr({146, "VOMI"});
  // Here the second currency has a row of titles of its own at index 2 and its values at index 3.
  // `value` gives an empty result for an index that is missing, so a shorter table fails the
  // comparison instead of ending the program.
  EXPECT_EQ(unlike.value(2).value(4) + unlike.value(3).value(4), "在途7.00") << "other words get their own titles";
}

TEST(BarDates, TodayIsTheDayOfTheExchanges) {
  // At UTC+8 this moment is 10:00 on 2 March, a day later than the date written in the text. The
  // next one is 23:30 on 2 March, a day earlier than its text says.
  EXPECT_EQ(exchangeDate(QDateTime::fromString("2026-03-01T21:00:00-05:00", Qt::ISODate)), QDate(2026, 3, 2));
  EXPECT_EQ(exchangeDate(QDateTime::fromString("2026-03-03T00:30:00+09:00", Qt::ISODate)), QDate(2026, 3, 2));
}

TEST_F(FunctionBar, NothingLeavesANarrowBarAndAResizeKeepsTheDates) {
  ETradeFuncBarView bar({60, "VUKA", HostType::ordinary, true}, this, {2026, 3, 2});
  // The date is set as a Qt property because `control` hands out a general widget, whose type has
  // no setter for dates.
  bar.control(BarItem::startDate)->setProperty("date", QDate(2026, 1, 5));
  EXPECT_GT(bar.wantedHeight(400), bar.wantedHeight(1200));
  bar.setFrame({0, 0, 400, bar.wantedHeight(400)});
  // A control with an empty frame takes no room and is let through; one that has a frame must lie
  // wholly inside the bar.
  for (const Element* control : bar.subviews())
    EXPECT_TRUE(control->frame().isEmpty() || bar.bounds().contains(control->frame()));
  bar.ResetMaxDate({2026, 3, 2});
  // One notch of the wheel downwards, sent straight to the date field. The start date must still
  // be 5 January afterwards, as must be the case after `ResetMaxDate` with an unchanged day.
  QWheelEvent turn({5, 5}, {5, 5}, {}, {0, -120}, Qt::NoButton, {}, Qt::NoScrollPhase, false);
  QCoreApplication::sendEvent(bar.control(BarItem::startDate), &turn);  // in passing
  EXPECT_EQ(bar.saveDate.nStartDate, 20260105);
  // The end date stood on the former day, 2 March, and moves along with the new one.
  bar.ResetMaxDate({2026, 3, 3});
  EXPECT_EQ(bar.saveDate.nEndDate, 20260303);
}

TEST_F(FunctionBar, ADateIsTypedOverTheFormerOneAndReturnAsks) {
  ETradeFuncBarView bar({57, "VYR", HostType::ordinary, true}, this, {2026, 12, 27});
  bar.setFrame({0, 0, 800, 60});
  showAndSettle(bar);
  QWidget* start = bar.control(BarItem::startDate);
  auto* text = start->findChild<QLineEdit*>();
  start->setFocus();
  // With the whole text selected, eight digits replace it; the dashes are not typed.
  text->selectAll();
  QTest::keyClicks(start, "20261105");
  EXPECT_EQ(bar.saveDate.nStartDate, 20261105);
  // In "2026-11-05" the positions 8 and 9 are the day. The release of the mouse tells the field
  // that its user has clicked there, and the two digits then replace only the day.
  text->setCursorPosition(9);
  QTest::mouseRelease(text, Qt::LeftButton);
  QTest::keyClicks(start, "12");
  QTest::keyClick(start, Qt::Key_Return);
  EXPECT_EQ(bar.saveDate.nStartDate, 20261112);
  EXPECT_EQ(clicks, QList{int(BarButton::refresh)});

  // Who types a whole date means that one, whichever part he has clicked.
  for (const int place : {2, 6, 9}) {
    // The three places lie in the year, the month and the day. Eight digits must give the same
    // date from each of them.
    text->setCursorPosition(place);
    QTest::mouseRelease(text, Qt::LeftButton);
    QTest::keyClicks(start, "20261201");
    EXPECT_EQ(bar.saveDate.nStartDate, 20261201);
    // 31 February is refused: the stored date stays at 1 December, and the whole text is selected
    // so that the next digits replace it.
    QTest::keyClicks(start, "20260231");
    EXPECT_EQ(bar.saveDate.nStartDate, 20261201);
    EXPECT_EQ(text->selectedText(), "2026-12-01") << "there is no such day";
  }

  // On the way to its last part a date may lie after today.
  for (const int typed : {20261130, 20261205, 20261231}) {
    text->selectAll();
    QTest::keyClicks(start, QString::number(typed));
    // The bar was built for 27 December, so 20261231 is stored as 20261227. 20261205 is accepted
    // although the field still held the 30th when its month was typed, which for a moment makes a
    // date after today.
    EXPECT_EQ(bar.saveDate.nStartDate, std::min(typed, 20261227));
  }
  QTest::mouseClick(bar.button(BarButton::refresh), Qt::LeftButton);
  EXPECT_EQ(text->text(), "2026-12-27") << "what is asked for is shown, though the field keeps the keys";
}

TEST_F(FunctionBar, BanksAndShareholdersAreThoseOfTheActiveAccount) {
  ETradeFuncBarView banks({143}, this), shares({232, "VUKA"}, this);
  showAndSettle(banks);
  // Repeated logins while the query of the banks is still out must not send it again.
  for (int times = 0; times < 3; ++times) banks.OnUserLogin();
  EXPECT_EQ(account.centre.count(), 1u);

  // A login makes its account the active one, so from here on the bar belongs to 40001 and the
  // query for 10001 is out of date.
  FakeLogin other(fake, trading, "40001");
  other.session->gdinfo << GDInfo{.gddm = "A2", .zhlb = AccountCategory::shanghaiA, .yxgflag = 1};
  banks.OnUserLogin();
  // The bank comes twice and has to be listed once. The answer for the former account arrives
  // last, and its 8001 must not replace the list.
  other.centre.answer({1101, 1102}, {{"8002", "乙银行"}, {"8002", "乙银行"}});
  account.centre.answer({1101, 1102}, {{"8001", "甲银行"}});
  settle();
  EXPECT_EQ(static_cast<TicketChoice*>(banks.control(BarItem::bank))->titles(), QStringList{"8002  乙银行"});
  EXPECT_EQ(banks.GetYhdm(), "8002");
  // Tag 5 is that of 查询: the bar asks for the list by itself, once, when the banks of the active
  // account have arrived.
  EXPECT_EQ(clicks, QList{5});

  shares.OnUserLogin();
  // Index 0 gives the code for Shenzhen and 1 the one for Shanghai. A2, which has `yxgflag` set,
  // is proposed before the account's own A40001.
  EXPECT_EQ(shares.getGddm(0) + " " + shares.getGddm(1), "040001 A2");
  // Choosing entry 0 takes A40001, and a further `OnUserLogin` must keep that choice instead of
  // proposing A2 again.
  static_cast<TicketChoice*>(shares.control(BarItem::shanghaiAccount))->onChoice(0);
  shares.OnUserLogin();
  EXPECT_EQ(shares.getGddm(1), "A40001");
}

TEST_F(FunctionBar, AfterATransferItsBankIsChosen) {
  ETradeFuncBarView banks({143}, this);
  showAndSettle(banks);
  banks.OnUserLogin();
  // The bank is named before the list has arrived, so the bar has to remember the code until it
  // can be chosen.
  banks.chooseBank("8002");
  account.centre.answer({1101, 1102}, {{"8001", "甲银行"}, {"8002", "乙银行"}});
  settle();
  // The steps build on each other: an empty code leaves 8002, 8001 is taken, and 8003, which is
  // not in the list, leaves 8001.
  for (const auto& [code, chosen] : {std::pair<QString, QString>{"", "8002"}, {"8001", "8001"}, {"8003", "8001"}}) {
    banks.chooseBank(code);
    EXPECT_EQ(banks.GetYhdm(), chosen);
  }
}
