/*
 * Calls prepareHomeTree on a temporary folder and checks the state it returns together with what
 * it leaves on disk. FirstStart begins without a home tree, and each test then brings about one
 * condition: another version, another archive, a changed file, half an archive or the remains of a
 * killed run. Most tests call prepare more than once, since the answer depends on what the
 * previous call left behind. The archive is the one in the resources folder, until useArchive or
 * setAppDirectories points elsewhere.
 */
#include "app/home_tree.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <map>

#include "foundation/archive/zip_writer.h"
#include "foundation/system/replace_file.h"
#include "support/paths.h"
#include "support/test_folders.h"

namespace fs = std::filesystem;

namespace {

const ProgramVersion kVersion{"1.00.0", 10000};

// Without a tree, and with the archive that the build packed.
struct FirstStart {
  // The members are initialised before this body runs, so home is already known here.
  FirstStart() { fs::remove_all(home); }
  HomeTreeState prepare(const ProgramVersion& version = kVersion) {
    return prepareHomeTree(foundation::appDirectories(), version);
  }
  // The root stays the same and only the resources folder moves into it, so home remains the right
  // path afterwards.
  void useArchive(const std::string& content) {
    folders.write("resources/home.zip", content);
    foundation::setAppDirectories(foundation::AppDirectories::below(folders.root(), folders.root() + "/resources"));
  }

  // Must stay above home: members are initialised in the order of their declaration, and home is
  // read from the directories that are current at that moment.
  TestFolders folders;
  std::string home = foundation::appDirectories().home();
};

}  // namespace

TEST(HomeTree, IsUnpackedOnceForAVersion) {
  FirstStart start;
  EXPECT_EQ(start.prepare(), HomeTreeState::renewed);
  // The word struct is needed, because stat is also the name of the function called in the next
  // line.
  struct stat keys {};
  ASSERT_EQ(stat((start.home + "/syscfg/keys.ini").c_str(), &keys), 0);
  // The mask drops the bits for the kind of file; 0600 lets only the owner read and write the
  // keys.
  EXPECT_EQ(keys.st_mode & 0777, 0600u);
  for (const fs::path& folder : {fs::path(start.home), fs::path(start.home).parent_path()})
    EXPECT_EQ(fs::status(folder).permissions(), fs::perms::owner_all) << folder;
  EXPECT_EQ(start.prepare(), HomeTreeState::ready);

  // A package installed under the old version has to go when version 10001 replaces the tree.
  start.folders.write("data/updates/config/x.xml", "<a/>");
  EXPECT_EQ(start.prepare({"1.00.1", 10001}), HomeTreeState::renewed);
  EXPECT_FALSE(fs::exists(start.folders.root() + "/data/updates/config/x.xml"));
  EXPECT_FALSE(fs::exists(start.home + ".new"));
  EXPECT_FALSE(fs::exists(start.home + ".old"));
}

// The version stays the same and only the archive differs, so comparing versions alone would
// wrongly give ready.
TEST(HomeTree, FollowsAnotherBuildOfTheSameVersion) {
  FirstStart start;
  start.prepare();
  foundation::ZipWriter later(start.folders.root() + "/later.zip");
  // Packs the unpacked tree again under "home", so "<home>/syscfg/keys.ini" becomes
  // "home/syscfg/keys.ini".
  for (const auto& file : fs::recursive_directory_iterator(start.home))
    if (file.is_regular_file() && file.path().filename() != "version.plist")
      later.add("home" + file.path().string().substr(start.home.size()), TestFolders::read(file.path()));
  later.add("home/webApp/new.html", "new");
  ASSERT_TRUE(later.finish());
  start.useArchive(TestFolders::read(start.folders.root() + "/later.zip"));
  EXPECT_EQ(start.prepare(), HomeTreeState::renewed);
  EXPECT_EQ(TestFolders::read(start.home + "/webApp/new.html"), "new");
  EXPECT_EQ(start.prepare(), HomeTreeState::ready);
}

TEST(HomeTree, ARestoreThatWasKilledIsTakenBack) {
  FirstStart start;
  // The undo folder names in added what the restore created and keeps in old what it replaced.
  // Taking it back removes a.blk, returns zxg.blk to "old" and brings b.blk back.
  for (const auto& [name, content] : {std::pair("zxg.blk", "new"),
                                      {"a.blk", "new"},
                                      {".file-set.undo/added/a.blk", ""},
                                      {".file-set.undo/old/zxg.blk", "old"},
                                      {".file-set.undo/old/b.blk", "old"}})
    start.folders.write(std::string("data/user/guest/") + name, content);
  start.prepare();
  std::map<std::string, std::string> left;
  for (const auto& file : fs::directory_iterator(start.folders.root() + "/data/user/guest"))
    left[file.path().filename()] = TestFolders::read(file.path());
  // The undo folder itself has to be gone too, since the iterator would list it as a third entry.
  EXPECT_EQ(left, (decltype(left){{"b.blk", "old"}, {"zxg.blk", "old"}}));
}

TEST(HomeTree, RepairsAChangedFile) {
  FirstStart start;
  start.prepare();
  const std::string layout = start.home + "/syscfg/UIConfig.xml";
  const std::string shipped = TestFolders::read(layout);
  const std::string installed = start.folders.write("data/updates/config/x.xml", "<a/>");
  start.folders.write("data/home/syscfg/UIConfig.xml", "<Root/>");
  EXPECT_EQ(start.prepare(), HomeTreeState::renewed);
  EXPECT_EQ(TestFolders::read(layout), shipped);
  EXPECT_TRUE(fs::exists(installed)) << "packages go with their version only";
}

TEST(HomeTree, ABadArchiveKeepsTheOldTree) {
  FirstStart start;
  const std::string archive = TestFolders::read(foundation::appDirectories().resources() + "/home.zip");
  ASSERT_FALSE(archive.empty());
  // A ZIP file has its directory at the end, so the first half can't be read as an archive.
  start.useArchive(archive.substr(0, archive.size() / 2));
  EXPECT_EQ(start.prepare(), HomeTreeState::missing);

  start.useArchive(archive);
  EXPECT_EQ(start.prepare(), HomeTreeState::renewed);
  start.useArchive(archive.substr(0, archive.size() / 2));
  // The same broken archive gave missing above, when there was no tree to fall back on.
  EXPECT_EQ(start.prepare({"1.00.1", 10001}), HomeTreeState::keptOld);
  EXPECT_TRUE(fs::exists(start.home + "/syscfg/UIConfig.xml"));
  EXPECT_FALSE(fs::exists(start.home + ".new"));
}

TEST(HomeTree, AnInterruptedReplacementIsFinished) {
  FirstStart start;
  start.prepare();
  // The state of a run that ended after unpacking, but before the new tree took its place.
  fs::create_directory(start.home + ".new");
  fs::rename(start.home, start.home + ".new/home");
  // This resources folder holds no archive, so renewed can only come from the tree waiting in
  // ".new".
  foundation::setAppDirectories(
      foundation::AppDirectories::below(start.folders.root(), start.folders.root() + "/none"));
  start.folders.write("data/updates/config/x.xml", "<a/>");
  EXPECT_EQ(start.prepare(), HomeTreeState::renewed);
  EXPECT_FALSE(fs::exists(start.folders.root() + "/data/updates/config/x.xml"));
  EXPECT_EQ(start.prepare(), HomeTreeState::ready);
}

TEST(HomeTree, WhatAKillLeftBehindGoesAtTheNextStart) {
  FirstStart start;
  start.prepare();
  start.folders.write("data/home.old/syscfg.json", "{}");
  start.folders.write("data/user/guest/list.backup", "the user's");
  // Stays alive and unfinished while prepare runs. What it has put beside list must go, but the
  // user's own list.backup must stay although its name begins alike.
  foundation::FileReplacement unfinished(start.folders.root() + "/data/user/guest/list");
  const std::string cached = start.folders.write("cache/PeLno_Cache/1.TCS.writing-abcdef", "half");
  EXPECT_EQ(start.prepare(), HomeTreeState::ready);
  EXPECT_FALSE(fs::exists(cached));
  EXPECT_FALSE(fs::exists(start.home + ".old"));
  const std::vector<fs::path> left(fs::directory_iterator(start.folders.root() + "/data/user/guest"), {});
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0].filename(), "list.backup");
}
