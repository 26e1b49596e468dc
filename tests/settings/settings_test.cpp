#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QVariant>

#include "platform/base/property_list.h"
#include "settings/broker_codes.h"
#include "settings/broker_config.h"
#include "settings/controller_settings.h"
#include "settings/home_paths.h"
#include "settings/user_settings.h"
#include "support/test_folders.h"

static QVariantMap contentOf(const QString& name) { return PropertyList::read(userFile(name)).map(); }

TEST(CustomSetting, KeepsWhatTheUserSetAndKeysOfOthers) {
  const TestFolders folders;
  {
    CustomSetting settings;
    EXPECT_EQ(settings.m_qsjc, "VYR");
    EXPECT_TRUE(settings.m_blp_ftmax) << "the shipped file says so";
    settings.m_nscheme = 1;
    settings.m_nfqflag = 2;
    settings.m_qsjc = "VOBE";
    settings.bautoRefHq = false;
    ASSERT_TRUE(settings.flush());
  }
  QVariantMap file = contentOf("customsetting.plist");
  EXPECT_EQ(file.size(), 56);
  file["FromANewerVersion"] = "stays";
  ASSERT_TRUE(PropertyList::write(userFile("customsetting.plist"), file));

  CustomSetting settings;
  EXPECT_EQ(settings.m_nscheme, 1);
  EXPECT_EQ(settings.nfqflag, 2) << "one key feeds both";
  EXPECT_FALSE(settings.bautoRefHq);
  EXPECT_TRUE(isOneOf(settings.m_qsjc, {edition::VUKA, edition::VOBE}));
  settings.m_nscheme = 0;
  ASSERT_TRUE(settings.flush());
  EXPECT_EQ(contentOf("customsetting.plist").value("FromANewerVersion"), "stays");

  const std::string path = userFile("customsetting.plist").toStdString(), longer = folders.read(path) + "\n";
  folders.write("data/user/customsetting.plist", longer);
  ASSERT_TRUE(settings.flush());
  EXPECT_EQ(folders.read(path), longer) << "nothing has changed, and the file wasn't written";
}

TEST(CustomSetting, BringsShippedValuesIntoTheirRanges) {
  const TestFolders folders;
  CustomSetting settings;
  const auto load = [&](const QVariantMap& file) {
    const QString path = userFile("edition.plist");
    ASSERT_TRUE(PropertyList::write(path, file));
    settings.LoadConfig2(path);
  };
  load({{"pinchrate", 25}, {"njhjjrate", 1}, {"fchip_sjxs", 20.5}, {"nfqflag", 3}, {"binitlrflag", 1}, {"Title", 5}});
  EXPECT_EQ(settings.npinchrate, 10);
  EXPECT_EQ(settings.njhjjrate, 4);
  EXPECT_EQ(settings.fchip_sjxs, 10);
  EXPECT_EQ(settings.nfqflag, 3);
  EXPECT_EQ(settings.m_nfqflag, 0);
  EXPECT_FALSE(settings.m_bzstinitlrflag) << "off when only its gate is there";
  EXPECT_EQ(settings.title, "Orvane") << "a number is no text";
  EXPECT_TRUE(settings.m_bzs3fxt_ydyflag);
  load({{"pinchrate", "0"}, {"bzstinitlrflag2", 0}});
  EXPECT_EQ(settings.npinchrate, 1);
  EXPECT_TRUE(settings.m_bzstinitlrflag2) << "its gate is missing";
}

TEST(CustomSetting, SurvivesDamageAndAFullDisk) {
  const TestFolders folders;
  folders.write("data/user/customsetting.plist", "<plist version=\"1.0\"><dict><key>SYSSCH");
  CustomSetting settings;
  EXPECT_EQ(settings.m_nscheme, 0);
  EXPECT_TRUE(QFile::exists(userFile("customsetting.plist.bad")));
  ASSERT_TRUE(settings.flush());

  const QVariantMap before = contentOf("customsetting.plist");
  settings.m_nscheme = 1;
  // A folder that can't be written stands for the full disk; root may write everywhere, so the name is taken instead.
  ASSERT_TRUE(QFile::rename(userFile("customsetting.plist"), userFile("kept")));
  ASSERT_TRUE(QDir().mkpath(userFile("customsetting.plist/taken")));
  EXPECT_FALSE(settings.flush());
  EXPECT_EQ(contentOf("kept"), before);
}

TEST(CustomSetting, LeavesDamagedShippedFilesWhereTheyAre) {
  const TestFolders folders;
  std::filesystem::remove_all(folders.root() + "/data/home");
  const std::string file = folders.write("data/home/user/customsetting.plist", "noise");
  EXPECT_EQ(CustomSetting().m_qsjc, "VYR");
  EXPECT_EQ(TestFolders::read(file), "noise");
}

TEST(CustomSetting, FindsToolBarsAndMemberLists) {
  const TestFolders folders;
  const CustomSetting settings;
  const auto items = settings.GetToolBarInfoDict("HS");
  ASSERT_FALSE(items.isEmpty());
  EXPECT_EQ(items[0].code + items[0].setCode + items[0].name + items[0].zqName, "9999991沪上证指数");
  EXPECT_TRUE(settings.GetToolBarInfoDict("none").isEmpty());
  EXPECT_EQ(CustomSetting::GetCfgDomain("399001", 0), 30001);
  EXPECT_EQ(CustomSetting::GetCfgDomain("600000", 1), -1);
}

TEST(ControllerCustomSetting, KeepsEachSettingInItsFile) {
  const TestFolders folders;
  ASSERT_TRUE(
      PropertyList::write(userFile("controllercustomsetting.plist"),
                          QVariantMap{{"schemeType", 2}, {"bHidePUL", -1}, {"bQueryNotice", -1}, {"Other", "stays"}}));
  ControllerCustomSetting settings(1);
  EXPECT_EQ(settings.schemeType, 2);
  EXPECT_FALSE(settings.bHidePUL);
  EXPECT_TRUE(settings.bQueryNotice);
  EXPECT_EQ(settings.dpjkConfigDataArray.size(), 36);
  EXPECT_EQ(settings.getObjectForKey("Other"), "stays");

  settings.schemeType = 3;
  settings.bindphone = "13800000000";
  settings.zdzqDataArray[2] = QVariantMap{{"Name", "周期3"}, {"Value", "15"}, {"Type", 0}};
  settings.zdzqDataArray[3] = QVariantMap{{"Name", "周期4"}, {"Value", "15"}, {"Type", 1}};
  ASSERT_TRUE(settings.flush());
  const QVariantMap first = contentOf("controllercustomsetting.plist");
  EXPECT_FALSE(first.contains("schemeType"));
  EXPECT_EQ(first["Other"], "stays");
  EXPECT_EQ(contentOf("controllercustomsetting_userdata.plist")["schemeType"], 3);
  EXPECT_EQ(ControllerCustomSetting(1).bindphone, "13800000000");

  const VyrQsCfg& ini = VyrQsCfg::sharedInstance();
  const QString periods = userFile("zdyzq.ini");
  EXPECT_EQ(ini.GetValueDomain(periods, "ZDYZQ2", "A") + ini.GetValueDomain(periods, "ZDYZQ2", "N"),
            "LAB_FXT_MINN15分");
  EXPECT_EQ(ini.GetValueDomain(periods, "ZDYZQ3", "A") + ini.GetValueDomain(periods, "ZDYZQ3", "N"),
            "LAB_FXT_DAYN15日");
}

TEST(ControllerCustomSetting, MovesPasswordsOutOfTheClear) {
  const TestFolders folders;
  const QString file = userFile("controllercustomsetting_userdata.plist");
  ASSERT_TRUE(PropertyList::write(file, QVariantMap{{"pulAccountPwdDic", QVariantMap{{"8001", "old-password"}}}}));
  {
    ControllerCustomSetting settings;
    EXPECT_EQ(settings.pulAccountPwdDic["8001"], "old-password");
    settings.pulAccountPwdDic["8002"] = "新密码";
    ASSERT_TRUE(settings.flush());
  }
  for (const char* place : {"/data/user/controllercustomsetting_userdata.plist", "/config/secrets.ini"}) {
    const std::string content = TestFolders::read(folders.root() + place);
    EXPECT_FALSE(content.empty()) << place;
    EXPECT_EQ(content.find("password"), std::string::npos) << place;
  }
  ControllerCustomSetting settings;
  EXPECT_EQ(settings.pulAccountPwdDic, (QVariantMap{{"8001", "old-password"}, {"8002", "新密码"}}));
  settings.pulAccountPwdDic.clear();
  ASSERT_TRUE(settings.flush());
  EXPECT_TRUE(ControllerCustomSetting().pulAccountPwdDic.isEmpty());
}
