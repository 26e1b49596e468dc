// The speed test against the loopback market, with a dead host listed before each living one.
#include <QHeaderView>
#include <QRegularExpression>

#include "bridge/session_bridge.h"
#include "support/forms.h"
#include "support/program_fixture.h"
#include "ui/web/web_page_controller.h"
#include "ui/widgets/grid_rows.h"

namespace {

struct SpeedTest : testing::Test, ProgramFixture {
  SpeedTest() {
    QString list = QString::fromStdString(market.serverList());
    list.replace(QRegularExpression(R"re((<Cluster ID="(?:100|501)" [^>]*>)(\s*<Host ID=")1(" [^>]*>))re"),
                 R"(\1<Host ID="7" Name="dead" Addr="127.0.0.1" Port="1"/>\2)"
                 "8\\3\\21\\3");
    list.replace(QRegularExpression(R"re((<Cluster ID="501" [^>]*DefHost=")1)re"), "\\17");
    folders.write("config/ulmex.xml", list.toStdString());
  }

  static GridTable& table() { return *dynamic_cast<GridTable*>(form().findChild<QTableView*>()); }
  static TabbedForm& form() { return *shown<TabbedForm>(); }
  static QString cell(int row, int column) {
    return table().model()->index(row, column).data(GridRole::cell).value<GridCell>().text;
  }
  static bool isIdle() { return shownButton(form(), "开始测速")->isEnabled(); }
};

TEST_F(SpeedTest, TheStartFindsALivingCloudServerAndTheUserChoosesTheQuoteHost) {
  ASSERT_TRUE(start());
  const QString living = "127.0.0.1:" + QString::number(market.ports().quotes);
  EXPECT_TRUE(reaches([&] { return application->m_strcloudTp == living; }));
  EXPECT_EQ(application->CentervalueForKey(kCloudAddress), living) << "for web pages";

  ASSERT_TRUE(chooseFromMenu({"系统", "主站测速"}));
  ASSERT_TRUE(reaches(isIdle));
  EXPECT_EQ(cell(0, 0) + cell(0, 1), "dead-");
  EXPECT_TRUE(cell(1, 1).front().isDigit());
  clickSegment(form().tabs(), 0);
  EXPECT_TRUE(isIdle());
  EXPECT_FALSE(shownButton(form(), "使用所选")->isEnabled()) << "no host is chosen";

  SessionMgrBridge& bridge = *application->GetSessionMgr();
  const int other = bridge.GetCurentConnectID(SessionType::quotes) == 8 ? 2 : 1;
  table().selectRow(other);
  clickButton(form(), "使用所选");
  EXPECT_FALSE(shown<TabbedForm>());
  EXPECT_TRUE(reaches([&] { return bridge.GetCurentConnectID(SessionType::quotes) == (other == 1 ? 8 : 1); }));
}

TEST_F(SpeedTest, AnEditionMayBringItsOwnColumns) {
  ASSERT_TRUE(start());
  folders.write("data/updates/config/domaincol2.xml", R"(<Nodes><NodesCol ID="XTWLCS" SortColID="9993">
    <Node ColID="9991" Name="名称"/><Node ColID="9992" Name="主站负载" Width="120"/>
    <Node ColID="9993" Name="网络延时" Width="120"/></NodesCol></Nodes>)");
  ASSERT_TRUE(chooseFromMenu({"系统", "主站测速"}));
  ASSERT_TRUE(reaches(isIdle));
  EXPECT_EQ(table().model()->headerData(1, Qt::Horizontal), QString("主站负载(%)"));
  EXPECT_EQ(table().horizontalHeader()->sortIndicatorSection(), 2) << "which doesn't reorder the hosts";
  EXPECT_EQ(QStringList({cell(0, 0), cell(0, 1), cell(0, 2)}), QStringList({"dead", "", "-"}));
}

}  // namespace
