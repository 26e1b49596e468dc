/*
 * Tests the watch list pages by clicking on real widgets and comparing the stored groups, the tab
 * titles and the chosen row afterwards. The fixture is the host of the pages and also plays the
 * quote server: requests pile up in `quotes.submitted` until answerQuotes answers them, so a test
 * decides what happens before, between and after the answers. Stored groups, settings and notices
 * are shared between pages, which is why some tests open two pages or change a group without
 * touching a page. settle() lets pending work finish before a check.
 */
#include <gtest/gtest.h>

#include <QContextMenuEvent>
#include <QDate>
#include <QFile>
#include <QScrollBar>

#include "foundation/bytes/compressed.h"
#include "foundation/text/base64.h"
#include "support/alerts.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "trading/account_records.h"
#include "ui/quotes/selfselected/group_view.h"
#include "ui/quotes/selfselected/holding_quotes.h"
#include "ui/quotes/selfselected/selfselected_page.h"
#include "ui/quotes/selfselected/sync_dialog.h"
#include "ui/widgets/flat_button.h"
#include "ui/widgets/label.h"
#include "ui/widgets/list_notices.h"

namespace {

using namespace VyrZXGManager;
using marketdata::BaseQuoteRequest;

// The last three digits of a code are its place in the list, so 600017 is at index 17.
// answerQuotes turns these digits into cents, which makes each price show whose it is.
QList<GroupStock> shanghaiShares(int count) {
  QList<GroupStock> stocks;
  for (int i = 0; i < count; ++i) stocks.append({1, QString::number(600000 + i)});
  return stocks;
}

// Goes through all child widgets with dynamic_cast, so T needs no meta-object of its own.
// isVisible is false below a hidden parent, so a hidden page yields an empty list.
template <class T>
QList<T*> shownViews(QWidget& within) {
  QList<T*> found;
  for (QWidget* widget : within.findChildren<QWidget*>())
    if (auto* view = dynamic_cast<T*>(widget); view && widget->isVisible()) found.append(view);
  return found;
}

// A page on screen, and what the user does to it.
struct ShownWatchList : VyrZXGViewController {
  explicit ShownWatchList(VyrVCProtocol* host, bool isCompact = false) {
    vcdelegate = host;
    m_bgggnflag = isCompact;
    view()->setFrame({0, 0, isCompact ? 240.0 : 900.0, 400});
    showAndSettle(*view());
  }

  StockGrid& table() { return groupView()->currentTable().tableView(); }
  // Five pixels below the row's top edge, in coordinates of the viewport. Scrolling moves the row,
  // so the point has to be taken afterwards.
  QPoint placeOfRow(int row) { return {10, table().rowViewportPosition(row) + 5}; }
  // Joins the shown tabs in one string with a star before the chosen one, as in "*自选股(1) 满(700)".
  // An empty group has no number.
  QString tabs() {
    QStringList titles;
    for (const MirfelButton* tab : shownViews<MirfelButton>(*view()))
      titles << (tab->state() ? '*' + tab->title() : tab->title());
    return titles.join(' ');
  }
  // Compares the whole text and returns null if no such label is shown, which tests use to check
  // that a label is missing.
  NSLabelEx* label(const QString& text) {
    for (NSLabelEx* each : shownViews<NSLabelEx>(*view()))
      if (each->text() == text) return each;
    return nullptr;
  }
  // The context menu event is sent by hand after the click, with the point in the widget's own and
  // in global coordinates. The result is null where no menu opens, as on the first tab.
  static QMenu* rightClick(QWidget* widget, const QPoint& at = {5, 5}) {
    QTest::mouseClick(widget, Qt::RightButton, {}, at);
    QContextMenuEvent event(QContextMenuEvent::Mouse, at, widget->mapToGlobal(at));
    QApplication::sendEvent(widget, &event);
    return openMenu();
  }
  QMenu* menuOfRow(int row) { return rightClick(table().viewport(), placeOfRow(row)); }
};

struct SelfSelected : testing::Test, ScreenFixture, Receiver, VyrVCProtocol {
  // Keeps the code of each security that a page passes to its host. An emptied list passes one
  // without a code, which is stored as "".
  void OnPushVC(const PageMessage& message) override { reported << securityOf(message).code; }

  // Answers the oldest requests: the previous close is 10, and the last price `base` and a cent for each step of the
  // code.
  void answerQuotes(double base = 10, size_t most = 1000) {
    // The size is read again on each turn, so requests added while the loop runs are answered too,
    // as far as `most` allows.
    for (; answered < quotes.submitted.size() && most > 0; --most) {
      // A body that is no base quote request is read as an empty one and gets an empty answer
      // below. It still counts, so `answered` stays in step with `submitted`.
      const auto request =
          marketdata::read<BaseQuoteRequest>(quotes.submitted[answered++]->body()).value_or(BaseQuoteRequest());
      marketdata::BaseQuoteAnswer rows{.fields = request.fields};
      for (const marketdata::SecurityKey& security : request.securities) {
        marketdata::QuoteRow& row = rows.rows.emplace_back();
        row.security = security;
        row.set(marketdata::QuoteField::previousClose, 10);
        // With base 10, 600017 gets 10 + 17 × 0.01 = 10.17. With base 0, 600000 gets a last price
        // of 0, as if it had not traded.
        row.set(marketdata::QuoteField::last, base + std::stoi(security.code) % 1000 * 0.01);
        for (const auto side : {marketdata::QuoteField::bid, marketdata::QuoteField::ask}) row.set(side, auctionMatch);
      }
      quotes.answer(request.securities.empty() ? "" : marketdata::write(rows).value());
    }
    settle();
  }

  QStringList reported;
  // Index of the next request to answer. It lasts from call to call, so a test can answer one
  // request, act, and then answer the rest.
  size_t answered = 0;
  // Used for bid and ask alike. It must be set before answerQuotes is called.
  double auctionMatch = 0;
};

TEST_F(SelfSelected, DeletesTheRowThatWasClickedWhileAnswersReorderTheList) {
  replaceStocks(kDefaultGroup, shanghaiShares(45));
  ShownWatchList page(this);
  std::vector<size_t> sizes;
  for (const auto& job : quotes.submitted) sizes.push_back(job->body().size());
  // The list is asked for in three requests, so the steps below can answer one and hold back two.
  EXPECT_EQ(sizes, (std::vector<size_t>{504, 504, 144}));
  answerQuotes();
  EXPECT_EQ(reported, QStringList{"600000"});

  auto& list = page.groupView()->currentTable();
  list.source().SetSortColID(ColumnId::percent, SortType::descending);
  list.RefreshView();
  // One of three requests is answered, at 11 and some cents. The rows still stand in the old order
  // of falling prices, so the click on row 2 hits 600042, after 600044 and 600043.
  answerQuotes(11, 1);
  QMenu* menu = page.menuOfRow(2);
  // The other two answers, at 10 and some cents, bring the new order. 600000 to 600019 now lead
  // with 11.00 to 11.19, so row 2 is 600017, but the open menu must still act on 600042.
  answerQuotes();
  EXPECT_EQ(page.table().stockAt(2)->stock.code, "600017");
  // Noted before the deletion, because the row numbers shift with it.
  const StockKey below = page.table().stockAt(page.table().chosenRow() + 1)->stock;
  ASSERT_TRUE(chooseEntry(menu, {"删除"}));
  EXPECT_EQ(page.table().chosenStock(), below);
  // The stored group keeps its own order, since sorting concerns the view alone.
  QList<GroupStock> rest = shanghaiShares(45);
  rest.removeOne(GroupStock{1, "600042"});
  EXPECT_EQ(stocksOf(kDefaultGroup), rest);
  EXPECT_EQ(page.tabs(), "*自选股(44)");

  // A sorted view does not show the stored order, so moving a row to the front is refused and must
  // leave the group as it was.
  chooseEntry(page.menuOfRow(2), {"移到最前"});
  EXPECT_EQ(answerAlert(), "排序模式下不支持【移到最前】功能");
  EXPECT_EQ(stocksOf(kDefaultGroup), rest);

  // The right click has chosen row 2, so row 3 is the one that has to follow it.
  const StockKey chosen = *page.table().chosenStock(), next = page.table().stockAt(3)->stock;
  VyrZXGManager::deleteZXGFromGroup({kDefaultGroup}, chosen.code, chosen.setcode);
  EXPECT_EQ(page.table().chosenStock(), next) << "another page has removed it";

  page.view()->hide();
  settle();
  // The chosen row and the one after it go while the page is hidden. On its return the choice must
  // skip both and land on the first row that is left.
  const StockKey second = page.table().stockAt(page.table().chosenRow() + 1)->stock;
  const StockKey behind = page.table().stockAt(page.table().chosenRow() + 2)->stock;
  for (const StockKey& gone : {next, second})
    VyrZXGManager::deleteZXGFromGroup({kDefaultGroup}, gone.code, gone.setcode);
  page.view()->show();
  settle();
  EXPECT_EQ(page.table().chosenStock(), behind) << "while the list was off screen";
}

TEST_F(SelfSelected, BesideAChartTheArrowsGoOnWhereItsSecurityWasRemoved) {
  replaceStocks(kDefaultGroup, shanghaiShares(9));
  ShownWatchList side(this, true);
  answerQuotes();
  side.groupView()->currentTable().InitWithGGInfos({.code = "600003", .setcode = 1});
  // Going down from the removed 600003 leads to 600004. That one is removed next, and going up
  // from its place leads to 600002, as 600003 is already gone.
  for (const auto& [key, next] :
       {std::pair(notice::kListArrowDown, QString("600004")), {notice::kListArrowUp, "600002"}}) {
    const StockKey shown = *side.table().chosenStock();
    VyrZXGManager::deleteZXGFromGroup({kDefaultGroup}, shown.code, shown.setcode);
    answerQuotes();
    // The chart goes on showing the removed security, so it stays chosen. Naming it once more must
    // not lose its place, from which the arrow counts.
    EXPECT_EQ(side.table().chosenStock(), shown);
    side.groupView()->currentTable().InitWithGGInfos({.code = shown.code, .setcode = shown.setcode});
    NotificationCenter::shared().post(key);
    EXPECT_EQ(reported.last(), next);
  }
}

TEST_F(SelfSelected, ReordersByMenuAndByDraggingAndEmptiesAfterAQuestion) {
  const QList<GroupStock> shares = shanghaiShares(3);
  replaceStocks(kDefaultGroup, shares);
  ShownWatchList page(this);
  chooseEntry(page.menuOfRow(2), {"移到最前"});
  EXPECT_EQ(stocksOf(kDefaultGroup), (QList{shares[2], shares[0], shares[1]}));

  QWidget* rows = page.table().viewport();
  const auto drag = [&](const QPoint& target) {
    QTest::mousePress(rows, Qt::LeftButton, {}, page.placeOfRow(0));
    QTest::mouseMove(rows, target);
    QTest::mouseRelease(rows, Qt::LeftButton, {}, target);
  };
  // The page is 400 high, so 500 pixels above row 2 is outside the rows. A drop there must change
  // nothing.
  drag(page.placeOfRow(2) - QPoint(0, 500));
  EXPECT_EQ(stocksOf(kDefaultGroup), (QList{shares[2], shares[0], shares[1]})) << "on the tabs above the list";
  // The point is near the top of row 2, so the row lands before it: from 2, 0, 1 to 0, 2, 1.
  drag(page.placeOfRow(2));
  EXPECT_EQ(stocksOf(kDefaultGroup), (QList{shares[0], shares[2], shares[1]}));
  EXPECT_EQ(page.table().stockAt(1)->stock, shares[2]);

  chooseEntry(page.menuOfRow(0), {"全部删除"});
  // Declining the question must keep all three shares.
  EXPECT_EQ(answerAlert("取消"), "提示|你确定要删除【自选股】分组中的所有自选股吗?");
  EXPECT_EQ(stockCountOf(kDefaultGroup), 3);
  chooseEntry(page.menuOfRow(3), {"全部删除"});
  answerAlert();
  EXPECT_EQ(page.tabs(), "*自选股");
  EXPECT_EQ(reported.last(), "");
}

TEST_F(SelfSelected, ARowIsDroppedUnderThePointerAtTheEndOfALongList) {
  replaceStocks(kDefaultGroup, shanghaiShares(45));
  ShownWatchList page(this);
  StockGrid& table = page.table();
  table.verticalScrollBar()->setValue(table.verticalScrollBar()->maximum());
  // The first whole row starts below the top edge, so rows are not aligned with the viewport here.
  // A drop position counted in whole rows from the top would be wrong.
  ASSERT_GT(table.rowViewportPosition(table.GetFirstRow()), 0) << "a part of one more row is in sight";

  // placeOfRow is already 5 pixels down, so this adds up to one pixel above the middle of the row:
  // 5 + h / 2 - 6.
  const QPoint upperHalf = page.placeOfRow(43) + QPoint(0, table.rowHeight(43) / 2 - 6);
  QTest::mousePress(table.viewport(), Qt::LeftButton, {}, page.placeOfRow(40));
  QTest::mouseMove(table.viewport(), upperHalf);
  QTest::mouseRelease(table.viewport(), Qt::LeftButton, {}, upperHalf);
  // The row goes in before row 43. Taking it out at 40 moves row 43 up to 42, so it ends at index
  // 42.
  EXPECT_EQ(stocksOf(kDefaultGroup).indexOf(GroupStock{1, "600040"}), 42);
}

TEST_F(SelfSelected, ASecurityMovesOnlyIntoAGroupThatTakesIt) {
  const GroupStock share{0, "000001"};
  replaceStocks(kDefaultGroup, {share});
  replaceStocks(createGroup("满").value().key, shanghaiShares(700));
  ShownWatchList page(this);
  QMenu* menu = page.menuOfRow(0);
  EXPECT_EQ(menuText(*menu), "删除 - 复制到(满 - 新建分组) 移动到(满 - 新建分组) - 移到最前 - 全部删除");
  // The group with 700 shares takes no more. The share must stay where it was, so a move may not
  // delete it before the target has accepted it.
  chooseEntry(menu, {"移动到", "满"});
  EXPECT_EQ(page.tabs(), "*自选股(1) 满(700)");

  chooseEntry(page.menuOfRow(0), {"移动到", "新建分组"});
  answerAlert("确定", "科技");
  EXPECT_EQ(page.tabs(), "*自选股 满(700) 科技(1)");
  // Groups are stored under a key, not under their name: KJ are the pinyin initials of 科技.
  EXPECT_EQ(stocksOf("KJ"), QList{share});
}

TEST_F(SelfSelected, TheFirstQuoteBecomesThePriceOfAnAdditionAndIsWrittenOnce) {
  replaceStocks(kDefaultGroup, shanghaiShares(1));
  ShownWatchList page(this);
  answerQuotes(10);
  const QString file = fake.bridge.GetZxgPath() + "zxg.blkdict";
  // Succeeds if the first quote has written the file, and takes the file away so that a second
  // write would show as a new one.
  EXPECT_TRUE(QFile::rename(file, file + ".seen"));
  page.RefreshView();
  answerQuotes(10.55);
  const StockRow* row = page.table().stockAt(0);
  EXPECT_EQ(QString::number(row->addedDate), exchangeDate().toString("yyyyMMdd"));
  // From 10 to 10.55 is a gain of 5.5 percent, so the first price was kept.
  EXPECT_NEAR(row->addedReturn(), 5.5, 0.001);
  EXPECT_FALSE(QFile::exists(file));

  // A hidden table, whose answer comes after another screen has deleted the security.
  page.RefreshView();
  page.view()->hide();
  deleteZXGFromGroup({kDefaultGroup}, "600000", 1);
  // This answer belongs to a share that is no longer in the group. If its 11 were recorded, the
  // share added again below would start from 11 instead of 12.
  answerQuotes(11);
  AddZXG("600000", 1, {}, kDefaultGroup);
  showAndSettle(*page.view());
  answerQuotes(12);
  EXPECT_EQ(page.table().stockAt(0)->addedPrice, 12);
}

TEST_F(SelfSelected, NobodyPaidThePriceAtWhichAnAuctionWouldMatch) {
  AddZXG("600000", 1, {}, kDefaultGroup);
  ShownWatchList page(this);
  auctionMatch = 10.5;
  answerQuotes(0);
  // There is no last price, but bid and ask agree on 10.5. The list shows that price, while the
  // addition counts from the previous close of 10.
  EXPECT_EQ(page.table().stockAt(0)->last, 10.5);
  EXPECT_EQ(page.table().stockAt(0)->addedPrice, 10);
}

TEST_F(SelfSelected, AllOpenPagesFollowANewAndADeletedGroup) {
  for (const QString& name : QStringList{"a", "b"}) replaceStocks(createGroup(name).value().key, shanghaiShares(2));
  // The setting holds the key of a group, and the tabs show its name. It is set before the pages
  // are made, as they open with it.
  settings.m_zxgGroupName = "B";
  ShownWatchList page(this), side(this, true);
  EXPECT_EQ(page.tabs(), "自选股 a(2) *b(2)");
  QTest::mouseClick(side.label("分组"), Qt::LeftButton);
  answerAlert("确定", "c");
  EXPECT_EQ(page.tabs(), "自选股 a(2) b(2) *c");
  EXPECT_EQ(CustomSetting().m_zxgGroupName, "C");

  // A click on the name of the present group opens the list of groups, and a right click on it
  // offers to delete that group.
  QTest::mouseClick(side.label("c"), Qt::LeftButton);
  settle();
  ASSERT_TRUE(chooseEntry(openMenu(), {"a"}));
  ASSERT_TRUE(chooseEntry(side.rightClick(side.label("a")), {"删除分组"}));
  EXPECT_EQ(answerAlert(), "你确定要删除分组 a 吗?");
  EXPECT_EQ(page.tabs(), "*自选股 b(2) c");
  EXPECT_TRUE(side.label("自选股"));
  EXPECT_EQ(stocksOf("B"), shanghaiShares(2));

  const auto tabs = shownViews<MirfelButton>(*page.view());
  // The first tab is the default group, which cannot be deleted and has no menu.
  EXPECT_FALSE(page.rightClick(tabs[0]));
  ASSERT_TRUE(chooseEntry(page.rightClick(tabs[2]), {"删除分组"}));
  answerAlert();
  EXPECT_EQ(customGroups(), (QList<StockGroup>{{"B", "b"}}));
}

TEST_F(SelfSelected, APageThatComesBackShowsTheGroupThatWasChosenOnAnother) {
  createGroup("a");
  settings.m_zxgGroupName = "A";
  ShownWatchList side(this, true);
  side.view()->hide();
  ShownWatchList page(this);
  QTest::mouseClick(shownViews<MirfelButton>(*page.view())[0], Qt::LeftButton);
  settle();
  page.view()->hide();
  // The hidden page missed the click on the other one. It has to take up the chosen group when it
  // is shown again.
  side.view()->show();
  EXPECT_TRUE(side.label("自选股"));
  EXPECT_EQ(settings.m_zxgGroupName, kDefaultGroup);
}

TEST_F(SelfSelected, PagesFollowWhatAnotherDeviceHasDoneAndStayWithTheirGroup) {
  for (const QString& name : QStringList{"a", "b"}) replaceStocks(createGroup(name).value().key, shanghaiShares(3));
  settings.m_zxgGroupName = "B";
  ShownWatchList page(this);
  // Changes the groups behind the page's back. The notice is all that tells the page to read them
  // again.
  const auto synchronise = [&](const QVariantMap& change) {
    fake.bridge.OperateZXG(change);
    NotificationCenter::shared().post(GroupNotice::changed);
    settle();
  };
  synchronise({{"MSGTYPE", "DelGroup"}, {"GroupName", "A"}});
  EXPECT_EQ(page.tabs(), "自选股 *b(3)");
  // The chosen group gets another name, and the page must stay with it instead of falling back to
  // the default group.
  synchronise({{"MSGTYPE", "ReNameGroup"}, {"GroupName", "b"}, {"GroupNameNew", "c"}});
  EXPECT_EQ(page.tabs(), "自选股 *c(3)");
  synchronise({{"MSGTYPE", "DelGroup"}, {"GroupName", "C"}});
  EXPECT_EQ(page.tabs(), "*自选股");
}

TEST_F(SelfSelected, EveryTabStaysWithinReachHoweverLongTheNames) {
  // Each name has 16 characters, too long for nine tabs to stand at full length in a page 900
  // wide.
  for (const QChar letter : QString("abcdefgh")) createGroup(letter + QString(15, u'股'));
  ShownWatchList page(this);
  const auto tabs = shownViews<MirfelButton>(*page.view());
  ASSERT_EQ(tabs.size(), 9);
  EXPECT_LE(tabs.last()->frame().right() + 25, page.view()->width());
  QTest::mouseClick(tabs.last(), Qt::LeftButton);
  settle();
  EXPECT_TRUE(settings.m_zxgGroupName.startsWith('H'));
}

TEST_F(SelfSelected, ALongNameTakesNoRoomFromTheCompactListsFigures) {
  replaceStocks(kDefaultGroup, shanghaiShares(1));
  // Opens a new page for each name and answers its request by hand, as answerQuotes sends no
  // names. The cell keeps the whole name even where the column is too narrow.
  const auto widthOfNames = [&](const char* name) {
    ShownWatchList page(this, true);
    marketdata::BaseQuoteAnswer quote{.fields = lastRequest<BaseQuoteRequest>()->fields};
    quote.rows.emplace_back().security = {1, "600000"};
    quote.rows.back().name = name;
    answer(quote);
    EXPECT_EQ(page.table().cellAt(0, 0).text, QString::fromUtf8(name));
    return page.table().columnWidth(0);
  };
  const int ofSix = widthOfNames("蓝豆电子股份");
  EXPECT_EQ(widthOfNames("蓝豆电子股份有限公司债券"), ofSix);
}

TEST_F(SelfSelected, RestoredFilesShowAtOnce) {
  replaceStocks(kDefaultGroup, shanghaiShares(2));
  ShownWatchList page(this);
  // In the file the setcode stands right before the code: 0 and 000001.
  folders.write(fake.bridge.GetZxgPath().toStdString() + "zxg.blk", "0000001\r\n");
  NotificationCenter::shared().post(GroupNotice::restored);
  settle();
  EXPECT_EQ(page.tabs(), "*自选股(1)");
  EXPECT_EQ(page.table().stockAt(0)->stock.code, "000001");
}

TEST_F(SelfSelected, HoldingsGetTheirPricesOrThePreviousClose) {
  HoldingQuotes prices;
  prices.initGfcxData({{1, "600000"}, {31, "00700"}}, 7);
  prices.FetchInfo();
  EXPECT_EQ(quotes.submitted.size(), 2u);
  answerQuotes(0);
  // 600000 has a last price of 0 and falls back to the previous close, 10. 00700 gets 700 × 0.01 =
  // 7 as its last price.
  EXPECT_EQ(prices.array()[0].last, 10);
  EXPECT_EQ(prices.array()[1].last, 7);
}

// --- the broker's copy ---

struct RecordingListBroker : QObject, ListBroker {
  // Accepts each call and keeps its callback, so that the test chooses when and what the broker
  // answers. `fields` is not cleared between calls, so a later value replaces an earlier one of
  // the same number.
  bool isLoggedIn() const override { return true; }
  bool call(int number, const RequestFields& given, Callback<const BrokerAnswer&> answer) override {
    function = number;
    for (const RequestField& field : given) fields[field.fieldId] = field.value;
    reply = answer;
    return true;
  }
  int function = 0;
  QMap<int, QString> fields;
  Callback<const BrokerAnswer&> reply;
};

TEST_F(SelfSelected, TheBrokersCopyComesBackWholeOrChangesNothing) {
  const QList<GroupStock> mine = QList<GroupStock>{{0, "000001"}, {2, "430047"}, {31, "00700"}} + shanghaiShares(697);
  replaceStocks(kDefaultGroup, mine);
  ShownWatchList page(this);
  EXPECT_FALSE(page.label("同步"));
  RecordingListBroker broker;
  // The broker has to be registered before the login is announced. Until then the page shows no
  // 同步.
  application.CenterSetObject(&broker, ListBroker::centreKey);
  NotificationCenter::shared().post("MSG_LOGIN_OK");
  // Answers two alerts: the question before the transfer, and the result, whose text is returned.
  // The callback is taken out before it is called, so it cannot serve a second transfer.
  const auto transfer = [&](const QString& command, const BrokerAnswer& answer) {
    QTest::mouseClick(page.label("同步"), Qt::LeftButton);
    settle();
    chooseEntry(openMenu(), {command});
    answerAlert();
    std::exchange(broker.reply, {})(answer);
    return answerAlert();
  };
  using enum BrokerAnswer::State;

  EXPECT_EQ(transfer("上传自选股", {.state = done}), "自选股上传提示|自选股上传请求已提交!");
  EXPECT_EQ(broker.function, 346);
  const QString stored = broker.fields[1227];
  // Setcodes 0 and 1 stand directly before the code, while 2 and 31 are set off by "#".
  EXPECT_TRUE(foundation::uncompressed(clibBase64Decode(stored.toStdString()), 10000)
                  .value()
                  .starts_with("0000001\r\n2#430047\r\n31#00700\r\n1600000\r\n"));
  EXPECT_EQ(transfer("上传自选股", {.state = refused, .error = "未开通"}), "自选股上传提示|自选股上传请求失败: 未开通");
  EXPECT_TRUE(transfer("上传自选股", {.state = unknown}).contains("请重新上传"));

  // The group is made different from the stored copy, so a download that changes it by mistake is
  // noticed.
  replaceStocks(kDefaultGroup, shanghaiShares(1));
  const auto copy = [](const QString& list, const QString& isCompressed = "1", const QString& group = "自选股") {
    return BrokerAnswer{.state = done, .fields = {{1228, group}, {1227, list}, {113, isCompressed}}};
  };
  // In turn: a list cut short, an empty one, plain text that is no list, the list of another
  // group, and an answer without fields. Each must fail and leave the one share alone.
  for (const BrokerAnswer& bad :
       {copy(stored.chopped(40)), copy(""), copy("1234", "0"), copy(stored, "1", "别的"), BrokerAnswer()}) {
    EXPECT_TRUE(transfer("下载自选股", bad).contains("失败"));
    EXPECT_EQ(stocksOf(kDefaultGroup), shanghaiShares(1));
  }
  EXPECT_EQ(transfer("下载自选股", copy(stored)), "自选股下载提示|下载自选股数据成功");
  EXPECT_EQ(stocksOf(kDefaultGroup), mine);
  EXPECT_EQ(page.tabs(), "*自选股(700)");
}

TEST_F(SelfSelected, OnlyTheViewThatIsNamedStartsATransferAndItsDialogIsMadeOnce) {
  ShownWatchList page(this), other(this);
  // Both pages hear the notice, but it names one view. A second alert would still be open after
  // the first is answered.
  NotificationCenter::shared().post(notice::kUploadList, page.groupView());
  EXPECT_EQ(answerAlert(), "提示|没有自选股无法进行上传!");
  EXPECT_FALSE(QApplication::activeModalWidget());

  // The dialog is asked for again below, and the same object must come back.
  VyrZxgSyncViewController& dialog = page.groupView()->GenZxgSyncVc();
  dialog.ShowView();
  settle();
  EXPECT_EQ(VyrWindowController::sharedInstance().myWindow().content(), &page.groupView()->GenZxgSyncVc());
  EXPECT_EQ(shownViews<QPushButton>(dialog), (QList{dialog.m_zxg_merginbt, dialog.m_zxg_upbt, dialog.m_zxg_downbt}));
  // The window is shared by the program, so it is closed before the page with the dialog ends.
  VyrWindowController::sharedInstance().CloseWindow();
}

TEST_F(SelfSelected, QuietChangesAreWrittenAndTellNobody) {
  ShownWatchList page(this);
  // Done before the observers exist, so the notices of this ordinary addition are not counted.
  page.groupView()->currentTable().addToZXG({1, "600001"});
  int notices = 0;
  for (const QString& name : {GroupNotice::changed, QString("MSG_ZXG_ADD"), QString("MSG_ZXG_CHANGE")})
    NotificationCenter::shared().observe(page.groupView(), name, [&] { ++notices; });
  // Without a named group the share goes to the default one, at its front.
  EXPECT_TRUE(AddZXG2("000001", 0, {}, {}));
  EXPECT_EQ(stocksOf(kDefaultGroup), (QList<GroupStock>{{0, "000001"}, {1, "600001"}}));
  EXPECT_TRUE(deleteAllZXGFromGroup2({kDefaultGroup}));
  // Lets queued notices arrive, as the count of 0 would otherwise prove little.
  settle();
  EXPECT_EQ(stockCountOf(kDefaultGroup), 0);
  EXPECT_EQ(notices, 0);
}

}  // namespace
