#include "settings/screen_texts.h"

#include <gtest/gtest.h>

#include "settings/home_paths.h"
#include "settings/machine_facts.h"
#include "settings/market_tests.h"
#include "support/test_folders.h"

using namespace VyrUtil;

TEST(ScreenTexts, ShowAccountsByTheirEnds) {
  const TestFolders folders;
  folders.write("config/syscfg/qscfg.ini", "[Frame]\nQSID=1\n");
  EXPECT_EQ(FormatAccountTitle("12345678", 2, 4), "12****78");
  EXPECT_EQ(FormatAccountTitle("12", 3, 4), "12");
  EXPECT_EQ(FormatAccountTitle("12345", 3, 4), "123****");
  folders.write("config/syscfg/qscfg.ini", "[Frame]\nJYACCSTARLASTSHOW=3\n");
  EXPECT_EQ(FormatAccountTitle("12345678", 2, 4), "12****678");
}

TEST(ScreenTexts, ReadParametersAndPackedTexts) {
  EXPECT_EQ(GetRunParamValue("b", "a:1;b:2"), "2");
  EXPECT_EQ(GetRunParamValue("b", "b:2:3"), "");
  EXPECT_EQ(GetRunParamValue("b", "B:2"), "");
  EXPECT_TRUE(isPhoneNum(""));
  EXPECT_FALSE(isPhoneNum("138 0000"));
  EXPECT_EQ(ChangeZipBase64ToStr("no such text"), "");
  EXPECT_EQ(DPYDTransform({QVariantMap{{"Name1", "甲"}, {"Zaf1", 2.5}, {"Other", 1}}}),
            (QVariantList{QVariantMap{{"N1", "甲"}, {"Z1", 2.5}}}));
  EXPECT_EQ(Utf8ToGbk("中a😀b"),
            "\xd6\xd0"
            "a");
}

TEST(ScreenTexts, BecomeTraditionalWhenTheUserWantsIt) {
  const TestFolders folders;
  std::filesystem::remove_all(folders.root() + "/data/home");
  folders.write("data/home/misc/FT2JT.dat", "買买\n賣卖\n\nx\n卖买\n");
  EXPECT_EQ(F("买卖😀1"), "买卖😀1");
  SetFTFlag(true);
  EXPECT_EQ(F("买卖😀1"), "買賣😀1");
  SetFTFlag(false);
}

TEST(HomePaths, StayInTheirFolders) {
  const TestFolders folders;
  EXPECT_TRUE(homeFile("syscfg/UIConfig.xml").endsWith("data/home/syscfg/UIConfig.xml"));
  EXPECT_EQ(homeFile("../user/x"), "");
  EXPECT_EQ(GetWebPath(), GetHomePath() + "webApp/app");
  const std::string page = folders.write("data/updates/webApp/app/new.html", "");
  EXPECT_EQ(GetWebPath().toStdString() + "/new.html", page);
  const QString folder = userFile("a/b/c");
  EXPECT_TRUE(CreatePath(folder));
  EXPECT_FALSE(CreatePath(folder));

  folders.write("cache/PeLno_Cache/1.TCS", "x");
  folders.write("cache/CacheData.db-wal", "x");
  folders.write("data/user/zxg.blk", "x");
  deleteCache();
  EXPECT_FALSE(std::filesystem::exists(folders.root() + "/cache/PeLno_Cache/1.TCS"));
  EXPECT_TRUE(std::filesystem::exists(folders.root() + "/cache/CacheData.db-wal"));
  EXPECT_TRUE(std::filesystem::exists(folders.root() + "/data/user/zxg.blk"));
}

TEST(MarketTests, KnowSharesIndexesAndMarkets) {
  EXPECT_EQ(GetMarketDes("600000", 1), "上海A股");
  EXPECT_EQ(GetMarketDes("", 1), "");
  EXPECT_TRUE(IsSHZSAg("300001", 0));
  EXPECT_TRUE(IsSHZSBg("900001", 1));
  EXPECT_TRUE(IsABzs("399001", 0));
  EXPECT_FALSE(IsABzs("899001", 44));
  EXPECT_TRUE(IsGzZs("899001", 44));
  const struct {
    QString code;
    int setcode;
    bool isShare;
  } cases[] = {{"00700", 0, false},  {"131810", 0, false}, {"000001", 0, true},  {"580000", 1, true},
               {"510050", 1, false}, {"600000", 1, true},  {"000001", 1, false}, {"600000", 31, false}};
  for (const auto& one : cases) EXPECT_EQ(IsABGG(one.code, one.setcode), one.isShare) << one.code.toStdString();
  EXPECT_EQ(GetSetcode("00700", 31), 71);
  EXPECT_EQ(GetSetcode("899000", 2), 44);
  EXPECT_EQ(GetSetcode("920001", 2), 44);
  EXPECT_EQ(GetSetcode("200002", 1), 0);
  EXPECT_EQ(GetSetcode("600000", 1), 1);
}
