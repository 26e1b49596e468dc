/*
 * Drives the indicator picker with real clicks and reads the outcome from its rows, the panes'
 * formula names, the saved choices and the alerts. A pane's title action opens the picker, a tab
 * decides what a click on a formula means, and the chooser carries the choice to the panes. The
 * picker and the windows holding forms and alerts are shared instances that outlast a test, so the
 * fixture closes those windows at its end. Clicks settle the event loop before anything is
 * checked, because their effects may arrive later.
 */
#include <QDir>

#include "bridge/notices/popup_notice.h"
#include "formula/engine/storage/source_protection.h"
#include "pane_fixture.h"
#include "platform/base/notifications.h"
#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "support/forms.h"
#include "ui/charts/formulas/formula_choices.h"
#include "ui/charts/formulas/indicator_picker.h"
#include "ui/charts/formulas/pane_chooser.h"
#include "ui/charts/formulas/parameter_form.h"
#include "ui/shell/page/page_message.h"
#include "ui/widgets/text_fields.h"

namespace {

struct IndicatorPicker : PaneFixture, Receiver {
  enum Where { left, name, icon };

  ~IndicatorPicker() override {
    VyrWindowController2::sharedInstance().CloseWindow();
    VyrWindowController::sharedInstance().CloseWindow();
  }

  // Opens the picker the way a user does, by the title of that pane, so the rows suit the pane;
  // the tab can be clicked only once the picker is there.
  void openAt(int pane, PickerTab tab = PickerTab::choose) {
    chooser.titleActions()[std::size_t(pane)]();
    settle();
    clickSegment(picker.tabs(), int(tab));
  }
  void click(const QString& formula, Where where = name) {
    const QRectF place = picker.list().placeOf(formula);
    ASSERT_FALSE(place.isEmpty()) << formula.toStdString();
    // A row has three targets: 12 pixels from the left for deleting, 14 from the right for the
    // icon, and 50 from the right, clear of the icon, for the name.
    const double x = where == left ? place.left() + 12 : place.right() - (where == icon ? 14 : 50);
    QTest::mouseClick(&picker.list(), Qt::LeftButton, {}, QPointF(x, place.center().y()).toPoint());
    settle();
  }
  // "title: A B C/D"
  QStringList sections() const {
    QStringList texts;
    for (const PickerRow& row : picker.list().rows()) {
      if (row.formulas.empty()) texts << row.title + ':';
      // A row without formulas is a heading and starts a new text. The first row of formulas
      // follows its colon directly; further rows are set off by a slash, so the line breaks can be
      // checked too. A heading has to come first, as last() needs a text.
      if (!row.formulas.empty() && !texts.last().endsWith(':')) texts.last() += " /";
      for (const PickerFormula& formula : row.formulas) texts.last() += ' ' + formula.name;
    }
    return texts;
  }
  static EVyrZbEditViewController* form() {
    // Null when the window holds something else or nothing, which is how tests see that the form
    // has closed.
    return dynamic_cast<EVyrZbEditViewController*>(VyrWindowController2::sharedInstance().myWindow().content());
  }
  std::vector<float> parameters(const char* formula) {
    return choices.parametersOf(*engine.FindFormulaByName(0, formula));
  }

  ZbxxInfo& choices = core.GetZbxxInfo();
  // The chooser is built from panes and chart and panes from choices, so these members have to
  // stay in this order.
  PaneFormulas panes{ChartKind::kline, engine, choices};
  View chart;
  PaneChooser chooser{ChartKind::kline, panes, chart};
  EVyrSelFxtZb& picker = EVyrSelFxtZb::sharedInstance();
};

TEST_F(IndicatorPicker, AnOwnerMayAskForASyncButtonOnTheEditTab) {
  int syncs = 0;
  // Without an editor the edit tab has no button for a new formula, and the loop below looks for
  // it.
  setFormulaEditor([](const FormulaEditRequest&) {});
  EVyrSelFxtZb own(Action(this, [&] { ++syncs; }));
  own.setFrame({0, 0, 600, 500});
  showAndSettle(own);
  clickSegment(own.tabs(), int(PickerTab::edit));
  // The point lies in the right half of the bottom edge, where the second button stands.
  QTest::mouseClick(own.childAt(450, 480), Qt::LeftButton);
  settle();
  EXPECT_EQ(syncs, 1);
  for (const QString& title : {QString("+ 新建指标"), QString("同步指标")}) {
    const auto* icon = dynamic_cast<VyrNSImageView*>(shownButton(own, title)->findChild<QWidget*>());
    ASSERT_TRUE(icon && !icon->image().isNull());
    EXPECT_NEAR(icon->frame().right(), 112, 15);
  }
}

TEST_F(IndicatorPicker, AsksItsPageToShareIndicators) {
  struct SharingPage : View, VyrVCProtocol {
    void OnPushVC(const PageMessage& message) override { type = messageType(message); }
    QString type;
  } page;
  picker.vcdelegate = &page;
  picker.OnYzb();
  EXPECT_EQ(page.type, "GG_ZB_SHARE");
}

TEST_F(IndicatorPicker, ListsWhatSuitsThePaneOnceAndTakesTheChoice) {
  addFormula("MINE", "X:C;");
  addFormula("OVER", "X:C;", 1);
  // GONE names no formula and MA belongs over the prices, so neither may appear for pane 2. KDJ is
  // a usual one and must not be repeated in its own group.
  choices.SetFxtFtCyZb("VOL,GONE,MACD,MA,KDJ,RSI");
  openAt(2);
  EXPECT_EQ(sections().mid(0, 2), QStringList({"常用指标: VOL MACD KDJ / RSI", "用户指标: MINE"}));
  EXPECT_EQ(sections().join(' ').count("KDJ"), 1);
  click("CCI");
  EXPECT_FALSE(picker.isVisible());
  EXPECT_EQ(panes.name(2), "CCI");
  // The choice is also saved as the default of the second lower pane for this group of securities.
  EXPECT_EQ(choices.GetFxtFt2Zb_Def("BREED_SZSH"), "CCI");

  openAt(kPricePane);
  EXPECT_EQ(sections().value(1), "用户指标: OVER");
  for (const QString& unsuited : {QString("CCI"), QString("分时图")})
    EXPECT_TRUE(picker.list().placeOf(unsuited).isEmpty());
  // Opened for managing, a click on a name explains itself and leaves the pane alone.
  picker.openForManaging(true);
  click("OVER");
  EXPECT_EQ(answerAlert(), "这里只管理公式。要换指标，请点图中指标名称左边的小三角。");
  EXPECT_EQ(panes.name(kPricePane), "MA");

  // The chart was not visible until now. Once it has been shown, hiding it takes the picker along.
  showAndSettle(chart);
  openAt(kPricePane);
  EXPECT_TRUE(picker.isVisible());
  chart.hide();
  EXPECT_FALSE(picker.isVisible()) << "nobody would see the choice";
}

TEST_F(IndicatorPicker, EachKindOfPaneChangesItsOwnUsualList) {
  // Three lists serve five panes: both charts share the one for the price pane, while their lower
  // panes have separate ones.
  choices.SetFxtZtCyZb("MA"), choices.SetFxtFtCyZb("VOL,MACD"), choices.SetZstFtCyZb("KDJ");
  const std::pair<PaneKind, QString> clicks[] = {{{ChartKind::kline, 0}, "BBI"},
                                                 {{ChartKind::trend, 0}, "ENE"},
                                                 {{ChartKind::kline, 3}, "CCI"},
                                                 {{ChartKind::kline, 1}, "VOL"},
                                                 {{ChartKind::trend, 2}, "RSI"}};
  for (const auto& [pane, formula] : clicks) {
    picker.open(pane, {}, {});
    clickSegment(picker.tabs(), int(PickerTab::usual));
    click(formula);
  }
  EXPECT_EQ(QStringList({choices.GetFxtZtCyZb(), choices.GetFxtFtCyZb(), choices.GetZstFtCyZb()}),
            QStringList({"MA,BBI,ENE", "MACD,CCI", "KDJ,RSI"}));
  // The next usual formula is taken from the changed list, so the one just added can be reached.
  EXPECT_TRUE(panes.OnSwitchNextCyzb(2));
  EXPECT_EQ(panes.name(2), "CCI");
}

TEST_F(IndicatorPicker, DeletesOnlyWhatIsNoDefaultAndOnlyWhenConfirmed) {
  addFormula("MINE", "X:C;");
  addFormula("NEXT", "X:O;");
  addFormula("READER", "X:MINE.X;", 1);
  choices.SetFxtFtCyZb("MINE,VOL");
  // While MINE is a saved default it cannot be deleted, and the alert names the default that
  // stands in the way.
  choices.SetZstFtZb_Def("MINE", "BREED_HK");
  panes.OnChangeZb("MINE", 4);
  panes.OnChangeZb("NEXT", 5);
  openAt(2, PickerTab::edit);
  click("MINE", left);
  EXPECT_EQ(answerAlert(), "MINE已经设定为港股个股分时图副图2缺省指标了,不能删除");
  choices.SetZstFtZb_Def("KDJ", "BREED_HK");
  click("MINE", left);
  // The question warns of READER, whose source uses MINE.X. Cancelling leaves the list as it was.
  EXPECT_EQ(answerAlert("取消"), "你确定要删除MINE指标吗?|以下指标引用了它，将不再有数据：READER");
  EXPECT_EQ(sections(), QStringList{"用户指标: MINE NEXT"});
  click("MINE", left);
  answerAlert();
  EXPECT_EQ(sections(), QStringList{"用户指标: NEXT"});
  // The pane that showed MINE falls back to MACD and the usual list loses the name. NEXT comes
  // after MINE in the engine, and its pane must still show NEXT.
  EXPECT_EQ(QStringList({panes.name(4), panes.name(5), choices.GetFxtFtCyZb()}), QStringList({"MACD", "NEXT", "VOL"}));
  // Reading the stored formulas again proves that the deletion was saved and not just made in
  // memory.
  EXPECT_TRUE(engine.ReloadUserFormulas());
  EXPECT_FALSE(engine.FindFormulaByName(0, "MINE"));
}

TEST_F(IndicatorPicker, AnImportedFormulaWithATakenNameHasToBeRenamedFirst) {
  tag_INDEXINFO record;
  record.acCode = "MACD", record.lpszDefTxt = "X:C;", record.nDrawMode = 2;
  // Added directly, because addFormula would first delete a MACD by name. Now two formulas share
  // it.
  ASSERT_EQ(engine.AddUserFormula(&record), 1);
  const QStringList usual = {choices.GetFxtFtCyZb()};
  for (const auto& [command, tab] : {std::pair(PickerCommand::choose, PickerTab::choose),
                                     {PickerCommand::parameters, PickerTab::choose},
                                     {PickerCommand::addToUsual, PickerTab::usual}}) {
    openAt(3, tab);
    EXPECT_TRUE(sections().contains("用户指标: MACD")) << "beside the usual MACD";
    // The command takes a number, since a name could not tell the two apart; the formula added
    // last has the highest one.
    picker.list().onCommand(command, engine.GetFormulaCount(0) - 1);
    settle();
    EXPECT_TRUE(answerAlert().contains("改名"));
  }
  EXPECT_EQ(panes.name(3), "KDJ");
  EXPECT_EQ(choices.GetFxtFtCyZb(), usual.front());
}

TEST_F(IndicatorPicker, AChoiceCountsForEveryChartOfItsKind) {
  PaneFormulas small(ChartKind::kline, engine, choices), trend(ChartKind::trend, engine, choices);
  // The choosers are not called again; it is enough that they exist for a choice in panes to reach
  // small. The trend chart is of another kind and keeps its formula.
  const PaneChooser smallChooser(ChartKind::kline, small, chart), trendChooser(ChartKind::trend, trend, chart);
  const QString before = trend.name(2);
  panes.OnChangeZb("RSI", 2);
  EXPECT_EQ(small.name(2), "RSI");
  EXPECT_EQ(trend.name(2), before);
}

TEST_F(IndicatorPicker, PanesAndListsFollowARenamedFormula) {
  addFormula("OLD", "X:C;");
  panes.OnChangeZb("OLD", 2);
  choices.SetZstFtCyZb("VOL,OLD,KDJ");
  // By now the engine knows only NEW. The saved choices are renamed first and the change is
  // announced afterwards, so panes that look up their formula find the new name. In the list NEW
  // keeps OLD's position.
  engine.DeleteFormulaByName(0, "OLD");
  addFormula("NEW", "X:C;");
  EXPECT_TRUE(choices.renameFormula("OLD", "NEW"));
  announceChangedFormulas();
  EXPECT_EQ(panes.name(2), "NEW");
  EXPECT_EQ(choices.GetZstFtCyZb(), "VOL,NEW,KDJ");
}

TEST_F(IndicatorPicker, TheEditorOpensOnlyWhatTheUserMayRead) {
  addFormula("MINE", "X:C;");
  // A reference into the engine, so the password and the status set further down apply to the
  // formula the picker opens.
  tag_INDEXINFO& mine = *engine.FindFormulaByName(0, "MINE");
  openAt(2, PickerTab::edit);
  EXPECT_FALSE(shownButton(picker, "+ 新建指标"));
  QStringList events;
  setFormulaEditor(
      [&](const FormulaEditRequest& request) { events << request.title + QString::number(request.number); });
  NotificationCenter::shared().observe(this, kPopupInfo, [&](const Notice& told) { events << told.object.toString(); });
  // Opened again, because the first time there was no editor and therefore no button.
  openAt(2, PickerTab::edit);
  clickButton(picker, "+ 新建指标");
  click("MINE");
  mine.lpszPassword = "secret";
  formula::protectSource(mine);
  // A wrong password and a cancelled question end in the same notice; only the right one,
  // confirmed, opens the editor.
  for (const auto& [button, entered] :
       {std::pair<QString, QString>{"确定", "wrong"}, {"取消", "secret"}, {"确定", "secret"}}) {
    click("MINE", icon);
    EXPECT_EQ(answerAlert(button, entered), "密码保护 - 请输入公式密码");
  }
  // This mark goes before the password: the formula is refused without a question.
  mine.nDelStatus |= tag_INDEXINFO::kNoSource;
  click("MINE");
  const QString opened = "修改公式" + QString::number(mine.nIndexNo), wrong = "公式 MINE 密码输入错误!";
  EXPECT_EQ(events, QStringList({"新建公式-1", opened, wrong, wrong, opened, "公式 MINE 已完全加密，不能修改!"}));
}

TEST(ParameterText, IsAWholeNumberWithinTheRange) {
  // Text that is no number gives the lower limit, decimals are cut off, and a number too large for
  // an integer gives the upper limit.
  const std::pair<QString, float> cases[] = {{"500", 100}, {"-3", 2}, {"abc", 2}, {"12.7", 12}, {"99999999999", 100}};
  for (const auto& [text, value] : cases) EXPECT_EQ(parameterFromText(text, 2, 100), value) << text.toStdString();
  // The lower limit of 0.5 is no whole number, so the result is the next one above it, 1.
  EXPECT_EQ(parameterFromText("0", 0.5, 3.5), 1);
}

TEST_F(IndicatorPicker, ParametersAreSavedWithinTheirRangeAndOnlyOnRequest) {
  for (const bool isCompact : {false, true}) {
    settings.bvobeflag = isCompact;
    openAt(2);
    click("MACD", icon);
    ASSERT_TRUE(form());
    // The text is selected on opening, so typing replaces it.
    EXPECT_EQ(form()->fields()[0]->selectedText(), form()->fields()[0]->text());
    form()->fields()[0]->setText("500");
    // Leaving the field brings 500 down to its limit of 200 before anything is saved.
    QTest::keyClick(form()->fields()[0], Qt::Key_Tab);
    EXPECT_EQ(form()->fields()[0]->text(), "200");
    form()->fields()[2]->setText("1");
    // Return saves from within the field, so the 1 must be raised to 2 although the field was
    // never left.
    QTest::keyClick(form()->fields()[2], Qt::Key_Return);
    settle();
    EXPECT_FALSE(form());
    EXPECT_EQ(parameters("MACD"), (std::vector<float>{200, 26, 2}));
  }
  click("MACD", icon);
  // This fills the fields and saves nothing; cancelling afterwards leaves the stored 200.
  clickButton(*form(), "恢复默认值");
  EXPECT_EQ(form()->fields()[0]->text(), "12");
  clickButton(*form(), "取 消");
  EXPECT_EQ(parameters("MACD").front(), 200);
  // Saved parameters count for both charts, so both files must have them.
  for (const QString& file : {userFile("zstZbParam.ini"), userFile("fxtZbParam.ini")})
    EXPECT_EQ(VyrQsCfg::sharedInstance().GetValueDomain(file, "MACD", "TOALL"), "200,26,2,");
}

TEST_F(IndicatorPicker, TheFormMayEndWhileAFieldHasTheFocus) {
  EVyrZbEditViewController alone(*engine.FindFormulaByName(0, "MACD"));
  alone.resize(480, 570);
  showAndSettle(alone);
  alone.activateWindow();
  alone.fields()[0]->setFocus();
  // A window gets the focus some time after asking for it, so the test waits.
  ASSERT_TRUE(QTest::qWaitFor([&] { return alone.fields()[0]->hasFocus(); }));
  // Nothing is checked after this. The form is destroyed while its field is being edited, and
  // losing the focus then must not reach a form that is already gone.
  QTest::keyClicks(alone.fields()[0], "5");
}

TEST_F(IndicatorPicker, ANewParameterHasItsOwnRangeAndAFailedWriteIsTold) {
  addFormula("MINE", "X:C;");
  // One value is saved while the formula now has two parameters. The second, P, has to come from
  // its own default of 2.5.
  choices.SetZbmx({.zbName = "MINE", .nParamarr = {7}});
  engine.FindFormulaByName(0, "MINE")->aPara = {{"N", 1, 1e8, 1, 5}, {"P", 0.5, 9, 1, 2.5}};
  openAt(2);
  click("MINE", icon);
  EXPECT_FALSE(form()->fields()[0]->visibleRegion().isEmpty()) << "also without a usage text";
  form()->fields()[0]->setText("20000000");
  QFile::remove(userFile("zbparam.dict"));
  // A folder with something in it takes the place of the file, so writing must fail. The file has
  // to go first, or the folder could not be made.
  QDir().mkpath(userFile("zbparam.dict/in the way"));
  clickButton(*form(), "确 定");
  EXPECT_TRUE(answerAlert().contains("未能保存"));
  // After a failed write the form stays open with what was typed, and the same button succeeds
  // once the folder is gone.
  ASSERT_TRUE(form());
  QDir(userFile("zbparam.dict")).removeRecursively();
  clickButton(*form(), "确 定");
  // Loading from the file shows that the values were written, 20000000 included.
  choices.loadZbxxFromFile(&engine);
  EXPECT_EQ(parameters("MINE"), (std::vector<float>{2e7, 2.5}));
}

}  // namespace
