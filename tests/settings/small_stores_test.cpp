#include <gtest/gtest.h>

#include <QFile>

#include "platform/base/property_list.h"
#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "settings/page_records.h"
#include "settings/secrets/secret_store.h"
#include "settings/security_names.h"
#include "settings/view_states.h"
#include "support/test_folders.h"

using std::chrono::seconds;

TEST(VyrQsCfg, ReadsTheEditionAndChangesItsOwnCopy) {
  const TestFolders folders;
  VyrQsCfg& config = VyrQsCfg::sharedInstance();
  EXPECT_EQ(config.GetValue("Frame", "QSID"), "999");
  EXPECT_EQ(config.GetValue("Frame", "none"), "");
  EXPECT_EQ(config.GetValue("Public", "BuildName", "usual"), "usual") << "an empty value counts as none";
  EXPECT_EQ(config.GetValue("", "QSID", "usual"), "usual");

  const std::string shipped = TestFolders::read(folders.root() + "/data/home/syscfg/qscfg.ini");
  EXPECT_TRUE(config.SetValue("Frame", "QSID", "15\n[Frame2]"));
  EXPECT_EQ(config.GetValue("Frame", "QSID"), "15 [Frame2]");
  EXPECT_EQ(TestFolders::read(folders.root() + "/data/home/syscfg/qscfg.ini"), shipped);
  EXPECT_FALSE(config.SetValue("Frame", "", "1"));
  EXPECT_FALSE(config.SetValueDomain("/proc/none/x.ini", "Frame", "QSID", "1"));
}

TEST(ZQNameCache, KeepsTheLatestNameOfEachSecurity) {
  const TestFolders folders;
  const QString file = userFile("zqnamecache.plist");
  const ZQNameCache::Time start{seconds(100)};
  {
    ZQNameCache names;
    names.UpdateZQInfo("600000", 1, "甲");
    names.UpdateZQInfo("600000", 0, "乙");
    names.flush(start);
    names.UpdateZQInfo("600000", 1, "丙");
    names.UpdateZQInfo("600000", 1, "");
    names.flush(start + seconds(4));
    EXPECT_EQ(PropertyList::read(file).list()[0], QVariant(QVariantList{"600000", "1", "甲"})) << "not again so soon";
    names.flush(start + seconds(5));
    EXPECT_EQ(PropertyList::read(file).list()[1], QVariant(QVariantList{"600000", "1", "丙"}));
    names.UpdateZQInfo("000001", 0, "丁");
  }
  const ZQNameCache names;  // the end saves what was still due
  EXPECT_EQ(names.GetZQName("600000", 1) + names.GetZQName("600000", 0) + names.GetZQName("000001", 0), "丙乙丁");
  EXPECT_EQ(names.GetZQName("600001", 1), "");
}

TEST(HQUnitViewCloseStatuCache, RemembersClosedViews) {
  const TestFolders folders;
  HQUnitViewCloseStatuCache states;
  EXPECT_TRUE(states.isClose("view", true));
  ASSERT_TRUE(states.setClose("view", false));
  EXPECT_FALSE(HQUnitViewCloseStatuCache().isClose("view", true));
}

TEST(SecretStore, OpensOnlyWithItsOwnKeyAndName) {
  const TestFolders folders;
  EXPECT_FALSE(storedSecret("Proxy"));
  ASSERT_TRUE(storeSecret("Proxy", "密码 =;\0 x"));
  ASSERT_TRUE(storeSecret("Empty", ""));
  EXPECT_EQ(storedSecret("Proxy"), QByteArray("密码 =;\0 x"));
  EXPECT_EQ(storedSecret("Empty"), QByteArray());
  EXPECT_EQ(QFile::permissions(configFile("secrets.ini")) & (QFile::ReadGroup | QFile::ReadOther), 0);
  EXPECT_EQ(QFile::permissions(configFile("install.key")) & (QFile::ReadGroup | QFile::ReadOther), 0);

  VyrQsCfg& file = VyrQsCfg::sharedInstance();
  const QString sealed = file.GetValueDomain("secrets.ini", "Secrets", "Proxy");
  ASSERT_TRUE(file.SetValueDomain("secrets.ini", "Secrets", "Other", sealed));
  EXPECT_FALSE(storedSecret("Other")) << "moved under another name";
  EXPECT_TRUE(forgetSecret("Other"));
  ASSERT_TRUE(QFile::remove(configFile("install.key")));
  EXPECT_FALSE(storedSecret("Proxy"));
  ASSERT_TRUE(storeSecret("Proxy", "new"));
  EXPECT_EQ(storedSecret("Proxy"), QByteArray("new"));
}

TEST(PageRecords, AreCopiedWithoutTheirViews) {
  QObject view;
  const EVyrSegDict entry{.name = "entry", .poemview = &view, .psegarr = {{.name = "deep"}}};
  const EVyrSegDict menu{.name = "menu", .poemview = &view, .psegarr = {entry}};
  EVyrSegDict copy = menu.deepcopy();
  EXPECT_FALSE(copy.poemview || copy.psegarr[0].poemview);
  EXPECT_EQ(copy.psegarr[0].psegarr[0].name, "deep");
  copy.psegarr[0].name = "changed";
  EXPECT_EQ(menu.psegarr[0].name, "entry");
}
