/*
 * Follows the stock groups from the notices they send to the files they leave on disk, together
 * with the smaller lists around them: recent stocks, the local list, periods and the code
 * dictionary. Adding a stock takes two steps, an immediate change with its notice and a price that
 * arrives later, so the tests play the quote server through answer(). Dialogs are worked through
 * answerAlert(). Several tests build a second object or read the file itself, to see what was
 * really saved.
 */
#include <gtest/gtest.h>

#include <QDate>
#include <QFile>

#include "bridge/notices/popup_notice.h"
#include "marketdata/order_book.h"
#include "settings/home_paths.h"
#include "settings/state_file.h"
#include "support/alerts.h"
#include "support/qt_printers.h"
#include "support/screen_fixture.h"
#include "trading/account_records.h"
#include "ui/shell/core/code_dictionary.h"
#include "ui/shell/core/order_book_fetch.h"
#include "ui/shell/core/period_list.h"
#include "ui/shell/groups/added_prices.h"
#include "ui/shell/groups/group_menu.h"
#include "ui/shell/groups/local_list.h"
#include "ui/shell/groups/new_group_dialog.h"
#include "ui/shell/groups/recent_stocks.h"
#include "ui/shell/groups/user_identity.h"

namespace {

using namespace VyrZXGManager;
using marketdata::OrderBookAnswer;

// The four group notices are written to `heard` as name and group, in the order they come. Other
// notices, such as popups, have to be observed by the test that needs them.
struct StockGroups : testing::Test, ScreenFixture, Receiver {
  StockGroups() {
    for (const QString& name :
         {GroupNotice::changed, GroupNotice::added, GroupNotice::addedQuietly, GroupNotice::deleted})
      NotificationCenter::shared().observe(
          this, name, [this](const Notice& notice) { heard << notice.name + ' ' + groupOfNotice(notice); });
  }

  void answerPrice(float last) {
    answer(OrderBookAnswer{.security = {1, "600000"}, .quote = marketdata::Quote{.last = last}});
  }
  // Reads the prices from disk, not from memory. A missing file yields an empty map.
  QVariantMap additions(const QString& group) {
    return readStateFile(fake.bridge.GetZxgPath() + group + ".blkdict").toMap();
  }

  QStringList heard;
};

TEST_F(StockGroups, AnAdditionShowsAtOnceAndGetsItsPriceLater) {
  EXPECT_TRUE(AddZXG("600000", 1, {}, {}));
  // An empty group means the default one, so this repeats the line above. It succeeds without a
  // second notice.
  EXPECT_TRUE(AddZXG("600000", 1, {}, kDefaultGroup));
  EXPECT_EQ(heard, QStringList{"Notification_ZXGChange zxg"});
  EXPECT_TRUE(isInZXG("600000", 1, "8003"));
  answerPrice(10);
  // The key is the market followed by the code, and the value is the exchange's date and the price
  // with two decimals.
  EXPECT_EQ(additions("zxg"), (QVariantMap{{"1600000", exchangeDate().toString("yyyyMMdd") + "|10.00"}}));

  EXPECT_TRUE(deleteZXGFromGroup({kDefaultGroup}, "600000", 1));
  EXPECT_TRUE(additions("zxg").isEmpty());
  AddZXG("600000", 1, {}, {});
  deleteZXGFromGroup({kDefaultGroup}, "600000", 1);
  // The stock was removed while its price was still on the way. If the late answer were written
  // down, an entry for a stock outside the group would remain.
  answerPrice(11);
  EXPECT_TRUE(additions("zxg").isEmpty()) << "the price came too late";
}

TEST_F(StockGroups, AShareOfHongKongIsOneWhateverMarketItIsTradedBy) {
  const GroupStock own{31, "00001"}, byConnect{71, "00001"};
  AddZXG("00001", 71, {}, {});
  AddZXG("00001", 31, {}, {});
  // Market 71 is stored as 31, so the second addition finds the share already there.
  EXPECT_EQ(stocksOf({}), QList{own});
  EXPECT_EQ(getZXGGroupName("00001", 71), QStringList{kDefaultGroup});
  replaceStocks({}, {own, byConnect});  // from elsewhere
  // With both forms in the list, the one with the exact market goes first. Only when that is gone
  // does 71 also match the entry under 31, as the next deletion shows.
  deleteZXGFromGroup({kDefaultGroup}, "00001", 71);
  EXPECT_EQ(stocksOf({}), QList{own});
  deleteZXGFromGroup({kDefaultGroup}, "00001", 71);
  EXPECT_TRUE(stocksOf({}).isEmpty());
}

TEST_F(StockGroups, ARefusedAdditionLeavesNoTrace) {
  QList<GroupStock> stocks;
  for (int i = 0; i < 700; ++i) stocks.append({0, QString::number(300000 + i)});
  replaceStocks(kDefaultGroup, stocks);
  // Filling the group may send notices too, and only those of the refused addition matter here.
  heard.clear();
  EXPECT_FALSE(AddZXG("600000", 1, {}, {}));
  EXPECT_TRUE(heard.isEmpty());
  // With 700 stocks the group is full. The refusal has to come before the price is requested, or a
  // quote would be fetched for a stock that is not in the group.
  EXPECT_TRUE(quotes.submitted.empty());
}

TEST_F(StockGroups, ADeletedGroupTakesItsFilesAlongAndSwallowsNothing) {
  const StockGroup group = createGroup("科技").value();
  AddZXG("600000", 1, {}, group.key);
  // The price is what gets KJ.blkdict written, so that its removal can be checked below.
  answerPrice(10);
  EXPECT_EQ(getZXGGroupName("600000", 1), QStringList{"KJ"});
  heard.clear();
  EXPECT_TRUE(deleteGroup(group));
  EXPECT_EQ(heard, (QStringList{"DELZXGROUP KJ", "Notification_ZXGChange KJ"})) << "quote panels follow the latter";
  for (const QString& name : QStringList{"KJ.blk", "KJ.blkdict"})
    EXPECT_FALSE(QFile::exists(fake.bridge.GetZxgPath() + name));
  // The key no longer belongs to a group. The stock goes to the default group instead of being
  // lost or bringing the old files back.
  AddZXG("600000", 1, {}, group.key);
  EXPECT_EQ(getZXGGroupName("600000", 1), QStringList{kDefaultGroup});
}

TEST_F(StockGroups, PricesOfAnUnsafeKeyStayOffTheDisk) {
  const auto prices = AddedPrices::ofGroup("../outside");
  prices->note({1, "600000"}, QDate(2024, 1, 5), "10.00");
  prices->save();
  // This is where "../outside" would lead from the folder of the groups.
  EXPECT_FALSE(QFile::exists(userFile("outside.blkdict")));
}

TEST_F(StockGroups, DamagedPricesAreKeptAsideAndToldOnce) {
  NotificationCenter::shared().observe(this, kPopupInfo,
                                       [this](const Notice& notice) { heard << notice.object.toString(); });
  const std::string path =
      folders.write(fake.bridge.GetZxgPath().toStdString() + "zxg.blkdict", "<plist><dict><key>16");
  // The first read moves the damaged file aside, so the second finds none and has nothing to
  // report.
  for (int time = 0; time < 2; ++time) EXPECT_FALSE(AddedPrices::ofGroup(kDefaultGroup)->find({1, "600000"}));
  EXPECT_EQ(heard.filter("zxg.blkdict.bad").size(), 1);
  // The contents are kept byte for byte, which leaves the user a chance to rescue them.
  EXPECT_EQ(TestFolders::read(path + ".bad"), "<plist><dict><key>16");
}

TEST_F(StockGroups, TheDialogSaysWhyANameIsRefused) {
  // Needed for the last case: 空军 and 科技 share the initials KJ, which serve as the key.
  createGroup("科技");
  const std::pair<QString, QString> refused[] = {{"  ", "输入不合规范，添加分组失败!"},
                                                 {"科技（长线）", "输入不合规范，添加分组失败!"},
                                                 {QString(17, u'股'), "输入不合规范，添加分组失败!"},
                                                 {"SYS_a", "SYS_ 前缀是系统内部使用分组，添加分组失败!"},
                                                 {"空军", "添加失败，已有相同组名或拼音首字母相同!"}};
  for (const auto& [name, reason] : refused) {
    AddNewZxgGroup(NewGroup::shown);
    // Two alerts follow each other: the first asks for the name, the second gives the reason for
    // refusing it.
    EXPECT_EQ(answerAlert("确定", name), "请输入分组名称");
    EXPECT_EQ(answerAlert(), reason);
  }
  AddNewZxgGroup(NewGroup::shown);
  answerAlert("取消", "a");
  AddNewZxgGroup(NewGroup::shown);
  answerAlert("确定", " b ");
  // The spaces around the name are kept, also in the key, which is the name in capitals. Only the
  // blank name counts as empty.
  EXPECT_EQ(customGroups(), (QList<StockGroup>{{"KJ", "科技"}, {" B ", " b "}}));
  // The list was not cleared, so this also shows that createGroup(), the refusals and the
  // cancelled dialog send no group notice.
  EXPECT_EQ(heard, QStringList{"ADDZXGROUP  B "});
}

TEST_F(StockGroups, TheMenuTicksMembersAndEndsAtEightGroups) {
  // The ticks are set while the menu is built, so each check needs a new one.
  const auto menuOfShare = [] {
    auto menu = std::make_unique<QMenu>();
    appendGroupMenu(*menu, "600000", 1);
    return menu;
  };
  EXPECT_EQ(menuText(*menuOfShare()), "添加到自选股 添加到分组(新建分组)");
  chooseEntry(menuOfShare().get(), {"添加到自选股"});
  // Creating a group from the menu also puts the share into it, hence the tick at "a" below, and
  // it sends the quiet notice in place of the usual one.
  chooseEntry(menuOfShare().get(), {"添加到分组", "新建分组"});
  answerAlert("确定", "a");
  createGroup("b");
  EXPECT_EQ(menuText(*menuOfShare()), "✓添加到自选股 添加到分组(✓a b - 新建分组)");
  EXPECT_TRUE(heard.contains("ADDZXGROUP2 A"));

  for (const QChar name : QString("cdefgh")) createGroup(name);
  // Eight groups are the limit, so the entry for a new one disappears along with its separator.
  EXPECT_EQ(menuText(*menuOfShare()), "✓添加到自选股 添加到分组(✓a b c d e f g h)");
  AddNewZxgGroup(NewGroup::shown);
  EXPECT_EQ(answerAlert(), "目前只支持8组自定义分组!");
}

TEST_F(StockGroups, AFetchedQuoteHasLimitsAndOnlyTheLevelsThatMayBeSeen) {
  FetchedQuote fetched;
  const FetchedQuoteCallback keep(this, [&](const FetchedQuote& quote) { fetched = quote; });
  OrderBookAnswer book{.security = {1, "510050"}, .name = "基金", .decimals = 3, .levels = std::vector<MmpInfo>(5)};
  book.quote = marketdata::Quote{.previousClose = 2.345f, .last = 2.4f};
  core.FetchHqInfo(1, "510050", 5, keep);
  answer(book);
  // The limits are 10 percent either way, rounded to the three decimals of the security: 2.345 *
  // 1.1 = 2.5795 gives 2.580, and 2.345 * 0.9 = 2.1105 gives 2.111.
  EXPECT_EQ((QStringList{fetched.close, fetched.now, fetched.top, fetched.low}),
            (QStringList{"2.345", "2.400", "2.580", "2.111"}));
  EXPECT_EQ(fetched.levels.size(), 5u);

  core.FetchHqInfo(71, "00700", 5, keep);
  // The request for market 71 goes out under 31.
  EXPECT_EQ(lastRequest<marketdata::OrderBookRequest>()->security.market, 31);
  answer(OrderBookAnswer{.security = {31, ""}, .levels = std::vector<MmpInfo>(5)});
  // The answer carries no code, so this one must come from the request.
  EXPECT_EQ(fetched.code, "00700");
  EXPECT_EQ(fetched.top, "0.00");
  EXPECT_EQ(fetched.levels.size(), 1u);

  for (const bool hasLevel2 : {false, true}) {
    core.SetL2Hqflag(hasLevel2);
    core.FetchHqInfo(74, "ABCD", 5, keep);
    answer(OrderBookAnswer{.security = {74, "ABCD"}, .levels = std::vector<MmpInfo>(5)});
    EXPECT_EQ(fetched.levels.size(), hasLevel2 ? 1u : 5u);
  }
}

QVariantMap listEntry(int number, int target = 0) {
  return {{"ZQCODE", QString::number(600000 + number)}, {"ZQSETCODE", 1}, {"TARGET", target}};
}

TEST_F(StockGroups, RecentStocksKeepTwentyAcrossRuns) {
  {
    VYRLastedReviewImp recent;
    // That is 21 stocks, so 600000 drops out. Reviewing number 5 again moves it to the front
    // without adding an entry, which leaves 600001 at the end.
    for (int i = 0; i <= 20; ++i) recent.Review(listEntry(i));
    recent.Review(listEntry(5));
  }
  // The first object is gone by now, so the list can only come from the disk.
  const QVariantList kept = VYRLastedReviewImp().GetReviews();
  ASSERT_EQ(kept.size(), 20);
  EXPECT_EQ(kept.first().toMap()["ZQCODE"], "600005");
  EXPECT_EQ(kept.last().toMap()["ZQCODE"], "600001");
}

TEST_F(StockGroups, TheLocalListBeginsWithTwoIndexesAndTellsSecuritiesApart) {
  VYRZXGMgr& list = core.GetZXGProtocol();
  // A market of -1 matches whichever market the code is listed under.
  EXPECT_TRUE(list.IsInZXG2("399001", -1));
  EXPECT_FALSE(list.IsInZXG2("399001", 1));
  EXPECT_TRUE(list.AddZXG(listEntry(0)));
  EXPECT_FALSE(list.AddZXG(listEntry(0)));
  // The target is part of the identity, so the same code and market can be listed twice.
  EXPECT_TRUE(list.AddZXG(listEntry(0, 1)));
  EXPECT_TRUE(list.DelZXG(listEntry(0)));
  EXPECT_FALSE(list.ReplaceZXG(QVariantList(701, listEntry(0))));
  // Two indexes plus the entry with target 1. The refused replacement of 701 entries must leave
  // the list as it was, and the new object reads what was saved.
  EXPECT_EQ(VYRZXGMgr().GetAllZXG().size(), 3);
}

TEST_F(StockGroups, PeriodListsFallBackOnTheBuiltInOnes) {
  writeStateFile(userFile("hqzqlb.plist"), QVariantList());
  // An empty list in the file counts as none, so the ten built-in periods are used.
  ASSERT_EQ(LoadFxtZq().size(), 10);
  EXPECT_EQ(LoadFxtZq()[8], (PeriodRow{"季线", 10}));
  writeStateFile(userFile("zstzqlb.plist"),
                 QVariantList{QVariantMap{{"ZQNAME", "3日"}, {"MULNUM", 3}, {"SYSFLAG", 0}}});
  EXPECT_EQ(LoadZstZq(), (QList<PeriodRow>{{"3日", 0, 3, false}}));
}

TEST_F(StockGroups, TheCodeDictionaryIsReadAgainOnlyWhenItWasMarked) {
  CodeDictionary& dictionary = CodeDictionary::sharedInstance();
  folders.write("data/updates/syscfg/hspy.dat", "1|600000|OLD\r\n1|600001\r\n1|600000|LDDZ\r\n0|000001|ZYYH\r\n");
  NotificationCenter::shared().post("ACTION_HQDML");
  // The file is there, but the notice alone does not cause a read; the flag has to be set as well.
  EXPECT_TRUE(dictionary.find("6", 20).isEmpty());
  dictionary.m_bdmlflag = true;
  NotificationCenter::shared().post("ACTION_HQDML");
  // The line without a name is skipped, and of the two lines for 600000 the later one holds.
  EXPECT_EQ(dictionary.find("6", 20), (QList<CodeDictionary::Entry>{{1, "600000", "LDDZ"}}));
  EXPECT_EQ(dictionary.find("zy", 20), (QList<CodeDictionary::Entry>{{0, "000001", "ZYYH"}}));
}

}  // namespace

TEST_F(StockGroups, TheLocalListFollowsTheUser) {
  VyrCore& shared = VyrCore::sharedInstance();
  VyrUserInfo& user = shared.GetVyrUserInfo();
  EXPECT_EQ(shared.getLoginType(), UserLoginType::none);
  user.m_vyrid = "/../12345";
  // An ID that would lead out of the folder must not create a directory.
  EXPECT_FALSE(user.CreateUserDir());
  user.m_vyrid = "12345";
  user.m_token = "token";
  EXPECT_EQ(shared.getLoginType(), UserLoginType::identified);
  EXPECT_TRUE(user.CreateUserDir());
  // False also means that the directory exists already, so it is no sure sign of failure.
  EXPECT_FALSE(user.CreateUserDir());

  VYRZXGMgr& list = shared.GetZXGProtocol();
  // Nothing has been written for this user yet, so there is nothing to bring back.
  EXPECT_FALSE(user.FlushUserZxgPlist(list));
  list.AddZXG({{"ZQCODE", "00700"}, {"ZQSETCODE", 31}, {"TARGET", 0}});
  ASSERT_TRUE(user.FlushUserZxgBlk());
  QFile::remove(userFile("zxg_local.plist"));
  EXPECT_FALSE(user.FlushUserZxgBlk());
  // Newest first. A market of one digit stands directly before the code, one of two digits is set
  // off with "#". The failed call just above has not touched the file.
  EXPECT_EQ(TestFolders::read(userFile("user_12345/zxg.blk").toStdString()), "31#00700\r\n1999999\r\n0399001\r\n");

  list.ReplaceZXG({});
  ASSERT_TRUE(user.FlushUserZxgPlist(list));
  // The emptied list is filled again from the user's file, which closes the circle.
  EXPECT_TRUE(list.IsInZXG2("00700", 31) && list.IsInZXG2("399001", 0));
}
