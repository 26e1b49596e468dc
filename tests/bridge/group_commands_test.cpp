#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "bridge/notices/popup_notice.h"
#include "platform/base/notifications.h"
#include "support/fakes/fake_core.h"
#include "support/qt_printers.h"
#include "support/test_folders.h"

namespace {

using testing::ElementsAre;

class GroupCommandsOfBridge : public testing::Test, public Receiver {
 protected:
  GroupCommandsOfBridge() {
    for (const QString& name : QStringList{"MSG_ZXG_ADD", "MSG_ZXG_DEL", "MSG_ZXG_CHANGE", kPopupInfo})
      NotificationCenter::shared().observe(this, name, [this](const Notice& notice) { heard.append(notice.name); });
  }

  QVariant run(const QString& type, QVariantMap command = {}, const QString& group = "zxg") {
    command.insert({{"MSGTYPE", type}, {"GroupName", group}});
    return fake.bridge.OperateZXG(command);
  }
  static QVariantMap share(const QString& code, int market = 1) { return {{"ZQCODE", code}, {"ZQSETCODE", market}}; }
  static QVariantMap shares(int count, int first = 600000) {
    QVariantList pairs;
    for (int i = 0; i < count; ++i) pairs.append(QVariant(QVariantList{1, QString::number(first + i)}));
    return {{"SECUARR", pairs}};
  }

  TestFolders folders;
  vyr::test::FakeBridge fake;
  QStringList heard;
};

TEST_F(GroupCommandsOfBridge, PostsOnlyWhatHappened) {
  EXPECT_EQ(run("ExistZXG", share("00700", 31)), false);
  EXPECT_EQ(run("AddZXG", share("00700", 31)), true);
  EXPECT_EQ(run("AddZXG", share("00700", 31)), true);
  EXPECT_EQ(run("AddZXG2", share("600000")), true);
  EXPECT_EQ(run("AddZXG", share("")), false);
  EXPECT_EQ(run("AddZXG", share("600000"), "../x"), false);
  EXPECT_EQ(run("ExistZXG", share("00700", 31)), true);
  EXPECT_EQ(run("GetAllZXG").toList(), (QVariantList{QVariantList{"1", "600000"}, QVariantList{"31", "00700"}}));
  EXPECT_EQ(run("DelZXG", share("600010")), true);
  EXPECT_EQ(run("DelZXG", share("00700", 31)), true);
  EXPECT_EQ(run("ExistZXG", share("00700", 31)), false);
  EXPECT_EQ(run("SetAllZXG"), true);
  EXPECT_EQ(run("GetAllZXGNum"), 0);
  EXPECT_FALSE(run("addzxg", share("600000")).isValid());
  EXPECT_EQ(heard, (QStringList{"MSG_ZXG_ADD", "MSG_ZXG_DEL", "MSG_ZXG_CHANGE"}));
}

TEST_F(GroupCommandsOfBridge, AGroupHolds700) {
  EXPECT_EQ(run("AddZXGArr", shares(700)), false);
  EXPECT_EQ(run("AddZXGArr", shares(699)), true);
  EXPECT_EQ(run("AddZXG", share("000001", 0)), true);
  EXPECT_EQ(run("AddZXG", share("000002", 0)), false);
  EXPECT_EQ(heard, (QStringList{kPopupInfo, "MSG_ZXG_ADD", "MSG_ZXG_ADD", kPopupInfo}));

  const QVariant all = run("GetAllZXG");
  EXPECT_EQ(run("SetAllZXG", {{"SECUARR", all}}), true);
  run("ResetZxgData");
  EXPECT_EQ(run("GetAllZXG"), all);
  EXPECT_EQ(run("GetGroupItemNum", {{"SETCODEARR", QVariantList{1}}}), 699);
}

TEST_F(GroupCommandsOfBridge, NamesOfGroupsTravelWholeOrNotAtAll) {
  EXPECT_EQ(run("CreateGroup", {}, QString(17, u'股')), false);
  EXPECT_EQ(run("CreateGroup", {}, "科技🚀"), false);
  EXPECT_EQ(run("CreateGroup", {}, QString(16, u'股')), true);
  EXPECT_EQ(run("ReNameGroup", {{"GroupNameNew", "科技"}}, QString(16, u'股')), true);
  EXPECT_EQ(run("GetAllGroup").toList(), (QVariantList{QVariantMap{{"Name", "科技"}, {"GroupName", "KJ"}}}));
}

TEST_F(GroupCommandsOfBridge, WithoutTheStoreNothingSucceeds) {
  const auto other = fake.core.services["SelfStockDS"] = std::make_shared<vyr::test::FakeService>();
  EXPECT_EQ(run("AddZXG", share("600000")), false);
  EXPECT_TRUE(heard.isEmpty());

  EXPECT_FALSE(fake.bridge.StockDSMerge({}, SessionType::quotes, "u1"));
  fake.connect(SessionType::quotes);
  EXPECT_TRUE(fake.bridge.StockDSMerge({}, SessionType::quotes, "u1"));
  using Command = std::pair<std::string, vyr::Values>;
  EXPECT_THAT(other->commands,
              ElementsAre(Command{"GroupName", {"zxg", 0}}, Command{"FroceUp", {0}}, Command{"MergeDown", {1}},
                          Command{"UserID", {"u1"}}, Command{"Execute", {""}}));
}

}  // namespace
