#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <filesystem>

#include "foundation/text/gbk.h"
#include "sessions/watchlists/group_commands.h"
#include "sessions/watchlists/name_initials.h"
#include "support/core_fixture.h"

namespace {

using namespace watchlists;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
namespace fs = std::filesystem;

std::string inGbk(std::string_view utf8) { return std::string(clibUtf8ToMultiByte(utf8).view()); }

TEST(ListText, ReadsLinesOfBothFormsAndTellsDamage) {
  const ParsedList list = parseList("1600000\r\n\r\n31#00700\n2430047\r\r\n7#IO2306-C-4000");
  EXPECT_EQ(list.entries, (Entries{{1, "600000"}, {31, "00700"}, {2, "430047"}, {7, "IO2306-C-4000"}}));
  EXPECT_FALSE(list.isDamaged);
  for (const std::string& line : {std::string("x600000"), {"1"}, {"#700"}, {"3x#700"}, {"-1#700"}, {"16\0\0", 4}})
    EXPECT_TRUE(parseList(line).isDamaged) << line;
  for (const Entry& entry : Entries{{-1, "600000"}, {1, ""}, {1, "6#0"}, {1, "6\r\n0000001"}})
    EXPECT_FALSE(isWritable(entry)) << entry.code;
}

TEST(ListText, MergesWholeLines) {
  EXPECT_FALSE(FindListLine("28#IF300\r\n", "8#IF300\r\n"));
  std::string target = "0000001";
  EXPECT_TRUE(MergeListLines("7#IO2306-C-4000\r\n0000001\r\n7#IO2306-C-4000", target, false));
  EXPECT_EQ(target, "0000001\r\n7#IO2306-C-4000\r\n");
  EXPECT_FALSE(MergeListLines("0000001\r\n", target, false));
  EXPECT_TRUE(MergeListLines("0000001\r\n", target, true));
  std::string empty;
  EXPECT_FALSE(MergeListLines("1600000\r\n", empty, true));
  EXPECT_EQ(empty, "1600000\r\n");
}

TEST(NameInitials, CoverBothLevelsOfTheCharacterSet) {
  const std::pair<const char*, const char*> cases[] = {
      {"自选股", "ZXG"},
      {"啊座", "AZ"},
      {"银行a-1", "YXA-1"},
      {"東方", ""},
      {"亍丌兀丐廿卅丕亘丞鬲孬噩丨禺丿匕乇夭爻卮", "CJWGNSPGCGNE[Y[BTYYZ"},
      {"鑫齄", "XZ"}};
  for (const auto& [name, initials] : cases) EXPECT_EQ(GetPinyinInitials(inGbk(name), true), initials) << name;
  EXPECT_EQ(GetPinyinInitials(inGbk("東方"), false), "#F");
}

struct ListeningAppInfo : vyr::test::TestAppInfo {
  void ShowMessage(std::int32_t, std::string_view text) override { told.push_back(clibMultiByteToUtf8(text)); }
  std::vector<std::string> told;
};

struct RecordingCloud : vyr::mobile::IDataService {
  RecordingCloud(const std::shared_ptr<vyr::mobile::IMBClient>&, vyr::mobile::IAppCore&) {}
  std::int32_t Set(std::string_view key, const vyr::Values& arguments) override {
    if (key == "SetPriInfo") changed.push_back(vyr::textAt(arguments, 0) + " " + vyr::textAt(arguments, 3));
    return 0;
  }
  vyr::Values Get(std::string_view, const vyr::Values&) override { return {}; }
  std::int32_t Execute(std::int32_t, std::string_view, std::int32_t) override { return 0; }
  std::vector<std::string> changed;
};

// While it lives no file can grow.
class FullDisk {
 public:
  FullDisk() {
    getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit none{0, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
  }
  ~FullDisk() {
    setrlimit(RLIMIT_FSIZE, &before_);
    std::signal(SIGXFSZ, handler_);
  }

 private:
  rlimit before_{};
  void (*handler_)(int) = std::signal(SIGXFSZ, SIG_IGN);
};

class WatchLists : public testing::Test {
 protected:
  WatchLists() {
    core.Init(appInfo);
    lists = std::dynamic_pointer_cast<CSelfStockDS>(core.GetService(nullptr, "SelfStockDS"));
  }

  std::string path(const std::string& name) const { return appInfo.GetUserPath() + name; }
  std::string file(const std::string& name) const { return TestFolders::read(path(name)); }
  void put(const std::string& name, const std::string& bytes) const { folders.write(path(name), bytes); }
  std::vector<std::string> titles() const {
    std::vector<std::string> all;
    const GroupRecords groups = lists->GetAllGroup().value();
    for (const GroupRecord& group : groups) all.push_back(group.title);
    return all;
  }

  TestFolders folders;
  ListeningAppInfo appInfo;
  CAppCore core;
  std::shared_ptr<CSelfStockDS> lists;
};

TEST_F(WatchLists, KeepsEntriesNewestFirstAndCountsThem) {
  for (const Entry& entry : Entries{{0, "000001"}, {1, "600000"}, {31, "00700"}, {1, "999999"}})
    EXPECT_EQ(lists->AddZXG("zxg", entry), Outcome::done);
  EXPECT_EQ(lists->AddZXG("zxg", {1, "600000"}), Outcome::unchanged);
  EXPECT_EQ(file("zxg.blk"), "1999999\r\n31#00700\r\n1600000\r\n0000001\r\n");
  for (const auto& [category, count] : {std::pair{"", 4}, {"沪深京", 2}, {"港股", 1}, {"美股", 0}, {"指数", 1}})
    EXPECT_EQ(lists->GetAllZXGNum("zxg", inGbk(category)), count) << category;
  EXPECT_EQ(lists->DelZXG("zxg", {1, "00700"}), Outcome::unchanged);
  EXPECT_EQ(lists->DelZXG("zxg", {31, "00700"}), Outcome::done);
  EXPECT_EQ(file("zxg.blk"), "1999999\r\n1600000\r\n0000001\r\n");
}

TEST_F(WatchLists, RepairsWhatOtherProgramsWrote) {
  put("ZXG.blk", "1600000\r\n0000001\r\n1600000");
  EXPECT_EQ(lists->GetAllZXG("zxg"), (Entries{{1, "600000"}, {0, "000001"}}));
  EXPECT_EQ(file("zxg.blk"), "1600000\r\n0000001\r\n");
  lists->DelAllZXG("zxg", false);
  EXPECT_EQ(lists->GetAllZXG("zxg"), Entries()) << "the other spelling doesn't come back";
  EXPECT_THAT(appInfo.told, IsEmpty());
}

TEST_F(WatchLists, DamagedFilesAreKeptAsideAndTheirSoundPartsUsed) {
  const std::string list("1600000\r\n\0\0\0\0\r\n0000001\r\n", 24);
  const std::string index = indexBytes(GroupRecords{{"a", "A"}}) + std::string(130, '\0');
  put("zxg.blk", list);
  put("blocknew.cfg", index);
  EXPECT_EQ(lists->AddZXG("zxg", {1, "600010"}), Outcome::done);
  EXPECT_EQ(lists->CreateGroup("b"), Outcome::done);
  EXPECT_EQ(file("zxg.blk"), "1600010\r\n1600000\r\n0000001\r\n");
  EXPECT_EQ(file("zxg.blk.bad"), list);
  EXPECT_EQ(file("blocknew.cfg.bad"), index);
  lists->ResetZxgData();
  EXPECT_THAT(titles(), ElementsAre("A", "B"));
  EXPECT_THAT(appInfo.told, ElementsAre(HasSubstr("zxg.blk.bad"), HasSubstr("blocknew.cfg.bad")));
}

TEST_F(WatchLists, HalfACodeAtTheEndIsDamageButAMissingLineEndIsNot) {
  put("zxg.blk", "1600000\r\n0000");
  put("a.blk", "1600000\r\n0000001");
  EXPECT_EQ(lists->GetAllZXG("zxg"), (Entries{{1, "600000"}}));
  EXPECT_EQ(file("zxg.blk.bad"), "1600000\r\n0000");
  EXPECT_EQ(lists->GetAllZXG("a"), (Entries{{1, "600000"}, {0, "000001"}}));
  EXPECT_THAT(appInfo.told, ElementsAre(HasSubstr("zxg.blk.bad")));
}

TEST_F(WatchLists, AnUnreadableListIsNotAnEmptyOne) {
  fs::create_directories(appInfo.GetUserPath());
  fs::create_symlink(path("on-a-disk-that-is-away"), path("zxg.blk"));
  EXPECT_EQ(lists->GetAllZXG("zxg"), std::nullopt);
  EXPECT_EQ(lists->AddZXG("zxg", {1, "600000"}), Outcome::failed);
  EXPECT_EQ(lists->SetAllZXG("zxg", {{1, "600000"}}), Outcome::failed);
  EXPECT_TRUE(fs::is_symlink(path("zxg.blk")));
  EXPECT_THAT(appInfo.told, ElementsAre(HasSubstr("无法读取")));
}

TEST_F(WatchLists, AFullDiskChangesNothing) {
  lists->CreateGroup("a");
  lists->CreateGroup("b");
  lists->AddZXG("A", {1, "600000"});
  std::vector<Outcome> outcomes;
  {
    const FullDisk full;
    outcomes = {lists->AddZXG("A", {0, "000001"}), lists->DelGroup("A"), lists->ReNameGroup("a", "c")};
  }
  EXPECT_THAT(outcomes, testing::Each(Outcome::failed));
  EXPECT_EQ(lists->GetAllZXG("A"), (Entries{{1, "600000"}}));
  EXPECT_EQ(file("A.blk"), "1600000\r\n");
  EXPECT_THAT(titles(), ElementsAre("A", "B"));
  EXPECT_THAT(appInfo.told, testing::Contains(HasSubstr("保存失败")));
}

TEST_F(WatchLists, GroupsAreMadeRenamedAndDeletedWithTheirLists) {
  EXPECT_EQ(lists->CreateGroup(inGbk("科技")), Outcome::done);
  EXPECT_EQ(file("blocknew.cfg"), inGbk("科技") + std::string(46, '\0') + "KJ" + std::string(68, '\0'));
  for (const char* taken : {"kj", "空军", "自选股", "zjll"})
    EXPECT_EQ(lists->CreateGroup(inGbk(taken)), Outcome::taken);
  EXPECT_EQ(lists->CreateGroup(inGbk("東")), Outcome::invalid);

  lists->AddZXG("KJ", {1, "600000"});
  EXPECT_EQ(lists->ReNameGroup("none", "x"), Outcome::notFound);
  EXPECT_EQ(lists->ReNameGroup(inGbk("科技"), "zxg"), Outcome::taken);
  EXPECT_EQ(lists->ReNameGroup(inGbk("科技"), inGbk("电子")), Outcome::done);
  EXPECT_FALSE(fs::exists(path("KJ.blk")));
  lists->AddZXG("zxg", {0, "000001"});
  lists->CopyGroup("zxg", "DZ");
  EXPECT_EQ(file("zxg.blk"), "0000001\r\n1600000\r\n");

  EXPECT_EQ(lists->DelGroup("dz"), Outcome::done);
  EXPECT_THAT(titles(), IsEmpty());
  EXPECT_EQ(lists->GetAllZXG("DZ"), Entries());
}

TEST_F(WatchLists, NoNameReachesAnotherFile) {
  lists->AddZXG("zxg", {1, "600000"});
  for (const char* name : {"*", "../x", "a\\b"}) EXPECT_EQ(lists->CreateGroup(name), Outcome::done) << name;
  EXPECT_THAT(titles(), ElementsAre("*", "_._X", "A_B"));
  for (const std::string& title : titles()) EXPECT_EQ(lists->DelGroup(title), Outcome::done);
  EXPECT_EQ(lists->DelGroup("ZXG"), Outcome::invalid);
  EXPECT_EQ(lists->CreateGroup("x", "../x"), Outcome::invalid);
  EXPECT_EQ(lists->SetAllGroup({{"x", "/tmp/x"}}), Outcome::invalid);
  EXPECT_EQ(lists->AddZXG("../x", {1, "600000"}), Outcome::invalid);
  EXPECT_EQ(file("zxg.blk"), "1600000\r\n");
}

TEST_F(WatchLists, AChineseTitleBecomesInitialsAndKeepsItsStocks) {
  put("blocknew.cfg", indexBytes(GroupRecords{{"kj", "KJ"}, {inGbk("科技"), inGbk("科技"), "42"}, {"up", "../up"}}));
  put("科技.blk", "1600000\r\n");
  EXPECT_THAT(titles(), ElementsAre("KJ", "KJ1", "UP"));
  EXPECT_EQ(file("KJ1.blk"), "1600000\r\n");
  EXPECT_EQ(file("blocknew.cfg").substr(220, 3), std::string("42\0", 3));
}

TEST_F(WatchLists, LimitsRefuseAndSaySoButSpareLocalLists) {
  Entries many;
  for (int i = 0; i < 800; ++i) many.push_back({1, std::to_string(600000 + i)});
  EXPECT_EQ(lists->AddZxgArr("zxg", many), Outcome::done);
  EXPECT_EQ(lists->AddZXG("zxg", {0, "000001"}), Outcome::overLimit);
  lists->AddZxgArr("JY_WDCC", many);
  EXPECT_EQ(lists->AddZXG("JY_WDCC", {0, "000001"}), Outcome::done);
  for (int i = 0; i < 60; ++i) lists->AddZXG("zjll", many[std::size_t(i)]);
  EXPECT_EQ(file("zjll.blk").size(), 495u);
  EXPECT_TRUE(file("zjll.blk").starts_with("1600059"));

  GroupRecords groups;
  for (int i = 0; i < 150; ++i) groups.push_back({"g", std::to_string(i)});
  EXPECT_EQ(lists->SetAllGroup(groups), Outcome::done);
  EXPECT_EQ(lists->Set("CreateGroup", {"more", ""}), 1);
  EXPECT_THAT(appInfo.told, ElementsAre(HasSubstr("分组 [自选股] 添加失败"), HasSubstr("创建分组失败")));
}

TEST_F(WatchLists, CommandsByNameSpeakJsonAndTellTheCloud) {
  core.RegisterService(vyr::mobile::serviceClass<RecordingCloud>("CCloudSvc", "CloudSvc"));
  const auto cloud = std::dynamic_pointer_cast<RecordingCloud>(core.GetService(nullptr, "CloudSvc"));
  EXPECT_EQ(lists->Set("CreateGroup", {"holdings", "JY_WDCC"}), -1);
  EXPECT_EQ(lists->Set("SetAllGroup", {R"([{"Name":"h","GroupName":"JY_WDCC"}])"}), 0);
  EXPECT_EQ(lists->Set("SetAllGroup", {R"([{"Name":"a","GroupName":"A"}])"}), 0);
  EXPECT_THAT(titles(), ElementsAre("A", "JY_WDCC"));
  EXPECT_EQ(lists->Set("SetAllZXG", {"A", R"([["1","600000"],[31,"00700"]])"}), 0);
  EXPECT_EQ(lists->Set("SetAllZXG", {"A", "[[1,"}), 1);
  EXPECT_EQ(lists->Set("AddZXG", {"zxg", "000001", 0}), 0);
  EXPECT_EQ(lists->Set("AddZXG", {"zjll", "000001", 0}), 0);
  EXPECT_EQ(lists->Set("ExistZXG", {"A", "00700", 31}), 1);
  EXPECT_EQ(vyr::textAt(lists->Get("GetAllZXG", {"A"}), 0), R"([["1","600000"],["31","00700"]])");
  EXPECT_EQ(vyr::numberAt(lists->Get("GetGroupItemNum", {"A", "[0,1]"}), 0), 1);
  EXPECT_THAT(cloud->changed,
              ElementsAre("blocknew.cfg_2 blocknew.cfg", "blocknew.cfg_2 blocknew.cfg", "A_3 A.blk", "zxg_1 zxg.blk"));
  lists->Set("FroceUp", {1});
  EXPECT_EQ(lists->syncOptions().mergeDown, 0);
  lists->Set("MergeDown", {1});
  EXPECT_FALSE(lists->syncOptions().forceUp);
}

}  // namespace
