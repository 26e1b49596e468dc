/*
 * Checks the rules for periods that users define, then drives the settings page with keys and
 * clicks. The fixture counts the notices of changed periods, and the tests read the lists back
 * through the loading functions, so both what is stored and what other screens are told is
 * covered. Ten K-line periods and two trend periods are there from the start.
 */
#include <QDir>

#include "platform/base/notifications.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"
#include "support/forms.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "ui/charts/periods/period_page.h"
#include "ui/widgets/grid_rows.h"

namespace {

TEST(PeriodRules, RefuseInTheirOrder) {
  using enum ChartKind;
  const QList<PeriodRow> rows{{"甲"}, {"乙"}};
  // The first case breaks two rules, a multiple of 1 and an empty name, and the multiple is what
  // gets reported. A new period on base 2 may have the multiple 1, on base 0 it needs 2, and so
  // does a changed one. modified is the row being changed, which may keep its own name but not
  // take another's.
  const struct {
    ChartKind chart;
    PeriodInput input;
    std::optional<int> modified;
    QString refusal;
  } cases[] = {{kline, {0, 1, ""}, {}, "分析周期倍数不合理(至少2,最多1000)!"},
               {kline, {2, 1001, "丙"}, {}, "分析周期倍数不合理(至少1,最多1000)!"},
               {kline, {2, 1, "丙"}, {}, ""},
               {kline, {2, 1, "丙"}, 0, "分析周期倍数不合理(至少2,最多1000)!"},
               {kline, {-1, 1000, "丙"}, {}, "请选择基本分析周期!"},
               {kline, {1, 3, ""}, {}, "请输入分析周期名称!"},
               {kline, {1, 3, "乙"}, 0, "存在相同名称的分析周期!"},
               {kline, {1, 3, "乙"}, 1, ""},
               {trend, {0, 5, "丙"}, {}, "多日周期倍数不合理(2-4)!"},
               {trend, {0, 5, "丙"}, 0, "多日周期倍数不合理(至少2,最多4)!"},
               {trend, {0, 3, "甲"}, {}, "相同名称的多日周期!"},
               {trend, {0, 3, "甲"}, 1, "存在相同名称的多日周期!"}};
  for (const auto& row : cases) EXPECT_EQ(periodRefusal(row.chart, row.input, rows, row.modified), row.refusal);
}

struct PeriodSettings : testing::Test, ScreenFixture, Receiver {
  PeriodSettings() {
    page.view()->resize(625, 370);
    showAndSettle(*page.view());
    NotificationCenter::shared().observe(this, kKlinePeriodsChanged, [this] { ++notices; });
  }
  // The multiple is typed key by key, so the field can turn characters away: "3x" leaves 3.
  void add(PeriodListEditor& editor, int base, const QString& multiple) {
    editor.baseField().setCurrentIndex(base);
    QTest::keyClicks(&editor.multipleField(), multiple);
    press("增加周期");
  }
  void press(const QString& title) { clickButton(*page.view(), title); }
  // Mouse events of a table belong to its viewport, and visualRect() gives positions in it.
  void clickRow(int row) {
    GridTable& table = kline().table();
    QTest::mouseClick(table.viewport(), Qt::LeftButton, {}, table.visualRect(table.model()->index(row, 0)).center());
  }
  PeriodListEditor& kline() { return page.editor(ChartKind::kline); }

  PeriodSettingsPage page;
  int notices = 0;
};

TEST_F(PeriodSettings, TheUsersPeriodsAreAddedChangedMovedAndDeleted) {
  // Base 2 is itself five units long, so the multiple 3 is stored as 15. The field shows 15 / 5 =
  // 3 again when the row is clicked, and a change to 4 stores 20 while the name stays.
  add(kline(), 2, "3x");
  EXPECT_EQ(readStateFile(userFile("hqzqlb.plist")).toList().value(10).toMap(),
            (QVariantMap{{"ZQNAME", "5秒线*15"}, {"PERIODINDEX", "13"}, {"MULNUM", 15}, {"SYSFLAG", 0}}));
  EXPECT_EQ(kline().multipleField().text(), "");
  // The new row is already the last, so moving it down changes nothing and sends no notice.
  press("后移");
  EXPECT_EQ(notices, 1);
  QTest::keyClicks(&kline().multipleField(), "7");
  press("前移");
  EXPECT_EQ(kline().multipleField().text(), "7") << "typed for the next one";
  clickRow(9);
  EXPECT_EQ(kline().multipleField().text(), "3");
  kline().multipleField().setText("4");
  press("修改周期");
  EXPECT_EQ(LoadFxtZq().value(9), (PeriodRow{"5秒线*15", 13, 20, false}));
  EXPECT_EQ(kline().multipleField().text(), "");

  // A built-in period can't be deleted, so 11 rows remain. The four notices at the end come from
  // adding, moving up, changing and deleting.
  clickRow(0);
  press("删除周期");
  EXPECT_EQ(LoadFxtZq().size(), 11);
  clickRow(9);
  press("删除周期");
  EXPECT_EQ(LoadFxtZq(), LoadDefHqzqlb());
  EXPECT_EQ(notices, 4);
}

TEST_F(PeriodSettings, APressDeletesOnePeriod) {
  const PeriodRow first{"甲", 9, 3, false}, second{"乙", 9, 4, false};
  ASSERT_TRUE(SaveHqZqlb({first, second}));
  kline().reload(1);
  press("删除周期");
  // The first press must leave no row chosen, or the second would delete 甲 too.
  press("删除周期");
  EXPECT_EQ(LoadFxtZq(), QList{first});
}

TEST_F(PeriodSettings, RestoringAsksAndHoldsForBothCharts) {
  add(kline(), 0, "600");
  EXPECT_EQ(LoadFxtZq().last().name, "日线*600");
  clickSegment(dynamic_cast<TabbedForm&>(*page.view()).tabs(), 1);
  add(page.editor(ChartKind::trend), 0, "3");
  EXPECT_EQ(LoadZstZq().last(), (PeriodRow{"1日*3", 0, 3, false}));
  // The button is pressed on the trend page but resets both lists: 11 and 3 rows after cancelling,
  // 10 and 2 after confirming.
  for (const auto& [button, added] : {std::pair<QString, int>{"取消", 1}, {"确定", 0}}) {
    press("恢复缺省");
    EXPECT_FALSE(answerAlert(button).isEmpty());
    EXPECT_EQ(LoadFxtZq().size(), 10 + added);
    EXPECT_EQ(LoadZstZq().size(), 2 + added);
  }
}

TEST_F(PeriodSettings, AFailedWriteIsToldAndChangesNothing) {
  // A folder with something in it takes the place of the file, so writing fails. The list, the
  // typed multiple and the notice count must stay as they were.
  QDir().mkpath(userFile("hqzqlb.plist/in the way"));
  add(kline(), 1, "3");
  EXPECT_EQ(answerAlert(), "周期设置未能保存。");
  EXPECT_EQ(kline().table().model()->rowCount(), 10);
  EXPECT_EQ(kline().multipleField().text(), "3");
  EXPECT_EQ(notices, 0);
}

}  // namespace
