// From an empty state folder to the main window, through its tabs, menus and keys, and back after a restart.
#include "foundation/diagnostics/log_file.h"
#include "support/alerts.h"
#include "support/program_fixture.h"
#include "ui/quotes/lists/list_messages.h"
#include "ui/quotes/lists/stock_grid.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/shell/shell_notices.h"
#include "ui/widgets/segment_bar.h"
#include "ui/widgets/windows/status_bar.h"
#include "ui/widgets/windows/window_host.h"

namespace {

// Runs the whole program against a market on loopback and judges it by its window, by the requests
// the market has recorded and by its files. Settings and files meant to take effect at a start are
// written before start is called, and a second start in a test is a restart on the same folders.
// asksFor keeps a mark in the market's record, so the order of its calls matters.
struct FirstStart : testing::Test, ProgramFixture {
  QString tab() { return mainWindow().currentPage()->GetItem().title; }
  QString connectionNotice() { return window().mainTitleBar().notice(); }
  bool hasQuotes() { return window().statusBar()->indexes()->quote(0).has_value(); }
  // Whether the market was asked about a security since the last call.
  bool asksFor(const std::string& code) {
    // Every poll moves m_seen to the present end and looks only at what came since the poll
    // before. With 40 requests marked and 43 recorded, it looks at the last three and marks 43. A
    // request passed over in a search for another code is not found by a later call.
    return reaches([&] {
      const std::vector<market::Seen> all = market.seen();
      return std::ranges::any_of(
          all.begin() + std::ptrdiff_t(std::exchange(m_seen, all.size())), all.end(),
          [&](const market::Seen& seen) { return seen.function == 4653 && seen.body.find(code) != std::string::npos; });
    });
  }
  // The share of light pixels in the window, 0 to 1.
  double lightShare() {
    // A pixel is light when its grey value, 0 to 255, is above 160.
    const QImage picture = window().grab().toImage();
    int light = 0;
    for (int y = 0; y < picture.height(); ++y)
      for (int x = 0; x < picture.width(); ++x) light += qGray(picture.pixel(x, y)) > 160;
    // Without the conversion the integer division would give 0 for any picture that is not light
    // throughout.
    return double(light) / (picture.width() * picture.height());
  }

 private:
  std::size_t m_seen = 0;
};

}  // namespace

TEST_F(FirstStart, EveryTabAndSegmentHasItsPageAndKeepsIt) {
  ASSERT_TRUE(start());
  EXPECT_EQ(answerAlert(), "");
  EXPECT_EQ(tab(), "自选");
  EXPECT_TRUE(reaches([&] { return hasQuotes(); }));

  QHash<QString, Page*> firstVisit;
  for (const QString& title : QStringList{"行情", "个股", "自选"}) {
    ASSERT_TRUE(clickTab(title));
    ASSERT_EQ(tab(), title);
    firstVisit[title] = mainWindow().currentPage();
    // Choosing a segment may delete or hide the bar being walked through. QPointer then turns
    // null, and the condition, tested before every step, ends the loop.
    for (const QPointer<TabrelControl> bar : allShown<TabrelControl>())
      for (int segment = 0; bar && bar->isVisible() && segment < bar->sectionTitles().size(); ++segment) {
        bar->setSelectedIndex(segment);
        settle();
        // A view with this prefix in its accessible name says that it cannot be displayed.
        for (const View* view : allShown<View>()) ASSERT_FALSE(view->accessibleName().startsWith("无法显示"));
      }
  }
  for (const QString& title : QStringList{"行情", "个股", "自选"}) {
    ASSERT_TRUE(clickTab(title));
    // The same object has to come back: a page built anew would fail even if it looked alike.
    EXPECT_EQ(mainWindow().currentPage(), firstVisit[title]);
  }
}

TEST_F(FirstStart, OffersOnlyTheTradingThatTheBrokerHas) {
  ASSERT_TRUE(launch());
  QString brokers = QString::fromStdString(folders.read(folders.root() + "/data/home/jycfg/eTrade.xml"));
  // The changed broker list goes to data/updates and the one in data/home stays as it is. With the
  // flag at 1 instead of 3, the tab for ordinary trading remains and the one for credit trading is
  // gone.
  brokers.replace("JyFlag=\"3\"", "JyFlag=\"1\"");
  folders.write("data/updates/jycfg/eTrade.xml", brokers.toStdString());
  ASSERT_TRUE(start());
  EXPECT_TRUE(clickTab("交易"));
  EXPECT_FALSE(clickTab("信用交易"));
}

TEST_F(FirstStart, MenusAndKeysSwitchThePages) {
  ASSERT_TRUE(start());
  ASSERT_TRUE(chooseFromMenu({"行情", "个股分析"}));
  EXPECT_TRUE(asksFor("999999"));
  ASSERT_TRUE(clickTab("行情"));
  press(Qt::Key_F4);
  EXPECT_EQ(tab(), "个股");
  // The call for 999999 moved the mark, so this one needs a request made after that search ended.
  EXPECT_TRUE(asksFor("399001"));

  NotificationCenter::shared().post(notice::kRankingAll);
  CalmothEx& ranking = VyrWindowController3::sharedInstance().myWindow();
  EXPECT_TRUE(ranking.isVisible());
  EXPECT_EQ(ranking.windowTitle(), "综合排名 - 全部A股");
  // The key goes to the main window, yet it hides the ranking window and also leads back from the
  // stock page to the tab where F4 was pressed.
  QTest::keyClick(&window(), Qt::Key_Escape);
  EXPECT_FALSE(ranking.isVisible());
  EXPECT_EQ(tab(), "行情");
  QTest::keyClick(&window(), Qt::Key_F6);
  EXPECT_EQ(tab(), "自选");

  ASSERT_TRUE(chooseFromMenu({"系统", "系统状态"}));
  EXPECT_TRUE(readMessages().contains("127.0.0.1:" + QString::number(market.ports().quotes)));
}

TEST_F(FirstStart, FunctionKeyOpensTheChosenRowWhereverTheKeysAre) {
  QObject listener;
  QString opened;
  NotificationCenter::shared().observe(&listener, notice::kStockPageSwitched,
                                       [&](const Notice& notice) { opened = notice.userInfo["ZQCODE"].toString(); });
  // Finds the list by the window it stands in, as the main window and the ranking window can both
  // show one. The holder must already show its list.
  const auto listIn = [](const QWidget& holder) {
    const std::vector<StockGrid*> lists = allShown<StockGrid>();
    return *std::ranges::find(lists, &holder, &QWidget::window);
  };
  const auto chooseRow = [&](const QWidget& holder, int row) {
    StockGrid* list = listIn(holder);
    // A row can exist before its stock is known, and the code read below needs the stock.
    EXPECT_TRUE(reaches([&] { return list->stockAt(row) != nullptr; }));
    QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, list->visualRect(list->model()->index(row, 1)).center());
    settle();
    return std::pair(list, QString(list->stockAt(row)->stock.code));
  };
  ASSERT_TRUE(start());
  ASSERT_TRUE(clickTab("行情"));
  const QString quoted = chooseRow(window(), 9).second;
  // Sent to the window instead of the list, so the chosen row has to be found without the focus.
  QTest::keyClick(&window(), Qt::Key_F10);  // as after a click beside the list
  EXPECT_TRUE(reaches([&] { return opened == quoted && tab() == "个股"; }));

  ASSERT_TRUE(clickTab("行情"));
  NotificationCenter::shared().post(notice::kRankingAll);
  settle();
  const CalmothEx& rankings = VyrWindowController3::sharedInstance().myWindow();
  const auto [ranking, ranked] = chooseRow(rankings, 2);
  // opened still holds the first code; were the two equal, the wait below would end without a
  // second notice.
  ASSERT_NE(ranked, quoted);
  QTest::keyClick(ranking, Qt::Key_F10);
  EXPECT_TRUE(reaches([&, code = ranked] { return opened == code; }));

  NotificationCenter::shared().post(notice::kRankingShanghai);
  StockGrid* list = listIn(rankings);
  ASSERT_TRUE(reaches([&] { return rankings.isActiveWindow() && list->stockAt(0); }));
  const QString first = list->stockAt(0)->stock.code;
  ASSERT_NE(first, opened);
  // The keys go to the native window, so the focus decides who gets them. Down moves onto the
  // first row, which F10 then opens.
  for (const Qt::Key key : {Qt::Key_Down, Qt::Key_F10}) QTest::keyClick(rankings.windowHandle(), key);
  EXPECT_TRUE(reaches([&] { return opened == first; })) << "over the stock page, without a click";
}

TEST_F(FirstStart, HiddenPagesAskNothing) {
  ASSERT_TRUE(start());
  application->SWitchGg("600000", 1, "");
  ASSERT_TRUE(asksFor("600000"));
  ASSERT_TRUE(clickTab("自选"));
  // Requests of this function serve as a clock: they go on whichever tab is shown.
  const auto strips = [&] { return market.seen({.function = 4651}).size(); };
  const auto asked = [&] {
    return std::ranges::count_if(
        market.seen(), [](const market::Seen& seen) { return seen.body.find("600000") != std::string::npos; });
  };
  // The count is taken when the wait begins, so every call waits for a further request.
  const auto awaitRoundOfTheStrip = [&] { return reaches([&, before = strips()] { return strips() > before; }); };
  // Waited out before counting, so that requests still under way from the stock page at the change
  // of tab don't count as new.
  ASSERT_TRUE(awaitRoundOfTheStrip());
  const auto before = asked();
  ASSERT_TRUE(awaitRoundOfTheStrip());  // it takes two rounds of the stock page
  EXPECT_EQ(asked(), before);
}

TEST_F(FirstStart, SchemeReachesPagesSeenBeforeAndOutlivesTheProgram) {
  ASSERT_TRUE(start());
  // All three pages have to exist before the scheme changes; pages made afterwards would have the
  // new colours anyway.
  for (const QString& title : QStringList{"行情", "个股", "自选"}) ASSERT_TRUE(clickTab(title));
  ASSERT_TRUE(chooseFromMenu({"系统", "界面风格", "圣洁白"}));
  for (const QString& title : QStringList{"行情", "个股", "自选"}) {
    ASSERT_TRUE(clickTab(title));
    EXPECT_GT(lightShare(), 0.9) << title.toStdString();
  }
  // A restart, after which the window must be light without the scheme being chosen again.
  ASSERT_TRUE(start());
  EXPECT_GT(lightShare(), 0.9);
  ASSERT_TRUE(chooseFromMenu({"系统", "界面风格", "经典黑"}));
  EXPECT_LT(lightShare(), 0.1);
}

TEST_F(FirstStart, SaysWhatIsWrongWithItsFiles) {
  // The first start is a sound one; the files are spoiled only afterwards, for the second start to
  // find.
  ASSERT_TRUE(start());
  // One server list breaks off inside a tag and the other is empty, so no quote server is left.
  // That is why both the alert and the title bar speak of it.
  folders.write("config/ulmex.xml", "<Optional><TAEng");
  folders.write("data/home/syscfg/ulmex.xml", "");
  folders.write("data/updates/syscfg/UIConfig.xml", "noise");
  std::filesystem::remove_all(folders.root() + "/data/user");
  folders.write("data/user", "no folder");  // unlike rights, this stops the superuser as well
  ASSERT_TRUE(start());
  const QString told = answerAlert();
  for (const QString& text : QStringList{"/data/user", "本机的服务器列表已损坏", "没有可用的行情服务器", "界面配置"})
    EXPECT_TRUE(told.contains(text)) << text.toStdString();
  EXPECT_EQ(connectionNotice(), "没有可用的行情服务器");
}

TEST_F(FirstStart, LostConnectionIsLoggedOnceAndShownOnEveryTab) {
  const std::string port = std::to_string(market.ports().quotes);
  market.run("refuse " + port);
  // Set up before the start, so that the lost connection is written to a log in the test's own
  // folder.
  XLog::shared().Init(1, folders.root(), "test.log");
  ASSERT_TRUE(start());
  ASSERT_TRUE(reaches([&] { return !connectionNotice().isEmpty(); }));
  ASSERT_TRUE(clickTab("个股"));
  EXPECT_EQ(connectionNotice(), "行情连接中断，正在重新连接");
  // Must be in place before the port accepts again. It keeps one command unanswered, so there is a
  // stretch with a connection but no quotes.
  const market::FaultId silence = market.fault({.command = 9908}, {market::Fault::silence});
  market.run("accept " + port);
  // A request that arrives proves the connection is back, so the notice checked next isn't just a
  // leftover of the refusal.
  EXPECT_TRUE(asksFor("999999"));
  EXPECT_EQ(connectionNotice(), "行情连接中断，正在重新连接") << "connected, but without quotes";
  market.clear(silence);
  EXPECT_TRUE(reaches([&] { return connectionNotice().isEmpty(); }));
  // The whole outage, from the refusal to the silent stretch, leaves one line in the log.
  EXPECT_EQ(QString::fromStdString(TestFolders::read(XLog::shared().path())).count("no quote connection: "), 1);
}
