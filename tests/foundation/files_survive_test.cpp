// Full disks, damaged files and names that want to leave their folder.
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <filesystem>

#include "foundation/config/ini/ini_cache.h"
#include "foundation/diagnostics/append_log.h"
#include "foundation/diagnostics/diagnostic_log.h"
#include "foundation/system/directories.h"
#include "foundation/system/replace_file.h"
#include "foundation/system/safe_path.h"
#include "support/test_folders.h"

namespace fs = std::filesystem;
using namespace foundation;

namespace {

// Lets this process write no file beyond `bytes`, as a full disk would.
class FullDisk {
 public:
  // A write beyond the limit raises SIGXFSZ, which would end the process. While it is ignored, the
  // write fails with an error instead, and that is what the code under test has to handle.
  explicit FullDisk(rlim_t bytes) : handler_(std::signal(SIGXFSZ, SIG_IGN)) {
    getrlimit(RLIMIT_FSIZE, &before_);
    // Only the soft limit is lowered. The hard limit stays, because a process without privileges
    // could not raise it again in the destructor.
    const rlimit limit{bytes, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &limit);
  }
  ~FullDisk() {
    // The limit is lifted before the signal handler returns, so that no write in between can raise
    // the signal with its old effect.
    setrlimit(RLIMIT_FSIZE, &before_);
    std::signal(SIGXFSZ, handler_);
  }

 private:
  void (*handler_)(int);
  rlimit before_{};
};

int filesIn(const std::string& folder) {
  return static_cast<int>(std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
}

}  // namespace

TEST(ReplaceFile, KeepsTheOldFileWhenTheDiskIsFull) {
  const TestFolders folders;
  const std::string path = folders.root() + "/settings.ini";
  ASSERT_EQ(replaceFile(path, "old"), ReplaceResult::done);
  struct stat state {};
  ASSERT_EQ(stat(path.c_str(), &state), 0);
  // Only the owner may read and write the new file.
  EXPECT_EQ(state.st_mode & 0777, 0600u);
  const int files = filesIn(folders.root());
  {
    // The limit holds just inside this block, so the checks below can use files freely. Of the
    // 1000 bytes at most 100 fit, and since the old content must survive, it cannot be overwritten
    // in place.
    const FullDisk full(100);
    EXPECT_EQ(replaceFile(path, std::string(1000, 'x')), ReplaceResult::diskFull);
  }
  EXPECT_EQ(TestFolders::read(path), "old");
  EXPECT_EQ(filesIn(folders.root()), files) << "a temporary file stayed behind";
  EXPECT_EQ(replaceFile(folders.root() + "/missing/x", "new"), ReplaceResult::cannotCreate);
  // "data" is a folder, so the new file can be written beside it but cannot take its name.
  EXPECT_EQ(replaceFile(folders.root() + "/data", "new"), ReplaceResult::cannotRename);

  EXPECT_TRUE(setDamagedFileAside(path));
  EXPECT_EQ(TestFolders::read(path + ".bad"), "old");
  // The first call moved the file away, so there is nothing left to set aside.
  EXPECT_FALSE(setDamagedFileAside(path));
}

TEST(PrivateProfile, SurvivesAFullDisk) {
  const TestFolders folders;
  const std::string content = "; kept\n[S]\nk=" + std::string(200, 'v') + "\n";
  const std::string path = folders.write("config/x.ini", content);
  {
    // The file already has 214 bytes, so writing it anew with one more key cannot fit into 100.
    const FullDisk full(100);
    EXPECT_FALSE(WritePrivateProfileString("S", "k2", "v", "x.ini"));
  }
  EXPECT_EQ(TestFolders::read(path), content);
  EXPECT_TRUE(WritePrivateProfileString("S", "k2", "v", "x.ini"));
  // The new key goes to the end of its section, and the comment and the other key stay as they
  // were.
  EXPECT_EQ(TestFolders::read(path), content + "k2=v\n");
}

TEST(SafePath, StaysBelowItsFolder) {
  const TestFolders folders;
  const std::string folder = folders.root() + "/data/user";
  fs::create_directories(folder);
  // Three links with different roles: one inside the folder leads out of it, one leads to a target
  // that does not exist, and one outside is another name for the folder itself.
  fs::create_directory_symlink("/etc", folder + "/outside");
  fs::create_symlink("/tmp/vyr-missing", folder + "/dangling");
  fs::create_directory_symlink(folder, folders.root() + "/other-name");

  EXPECT_EQ(pathBelow(folder, "groups/自选 1.blk"), folder + "/groups/自选 1.blk");
  EXPECT_EQ(pathBelow(folder + "/", "a"), folder + "/a");
  // A link in the path of the folder is accepted and not resolved in the result; links below the
  // folder that lead elsewhere are refused.
  EXPECT_EQ(pathBelow(folders.root() + "/other-name", "a"), folders.root() + "/other-name/a");
  // The folder need not exist yet.
  EXPECT_EQ(pathBelow(folders.root() + "/not/yet/", "a"), folders.root() + "/not/yet/a");
  // Besides absolute paths and "..", empty parts, backslashes and control characters are refused.
  // "dangling" must fail although its target is missing, because writing to it would make a file
  // outside the folder.
  for (const std::string path :
       {"", "/etc/passwd", "..", "a/../../b", "a//b", "a/", "a\\b", "a\nb", "outside/passwd", "dangling"})
    EXPECT_EQ(pathBelow(folder, path), std::nullopt) << path;
  // File names on Linux may have up to 255 bytes.
  EXPECT_FALSE(isSafeName(std::string(256, 'a')));
  // The length is given because the view would otherwise end at the zero byte.
  EXPECT_FALSE(isSafeName(std::string_view("a\0b", 3)));
}

TEST(Directories, PreferUpdatedFilesAndForgiveLetterCase) {
  const TestFolders folders;
  const std::string home = folders.root() + "/data/home";
  EXPECT_EQ(homeFile("syscfg/timecfg.ini"), home + "/syscfg/timecfg.ini");
  // The result has the spelling found on disk, not the one asked for.
  EXPECT_EQ(homeFile("SysCfg/TimeCfg.INI"), home + "/syscfg/timecfg.ini");
  EXPECT_EQ(homeFile("syscfg/missing.ini"), std::nullopt);
  // This path would lead back to an existing file, but ".." is refused before that counts.
  EXPECT_EQ(homeFile("../home/syscfg/timecfg.ini"), std::nullopt);
  const std::string updated = folders.write("data/updates/syscfg/timecfg.ini", "");
  // The same name now exists in both places, and the one under updates wins.
  EXPECT_EQ(homeFile("syscfg/timecfg.ini"), updated);

  const std::string file = appDirectories().config("proxy.ini");
  EXPECT_EQ(file, folders.root() + "/config/proxy.ini");
  struct stat state {};
  ASSERT_EQ(stat((folders.root() + "/config").c_str(), &state), 0);
  EXPECT_EQ(state.st_mode & 0777, 0700u);
}

TEST(Directories, FollowTheEnvironment) {
  // Sets a variable, reads the directories from the environment and restores the variable, so that
  // other tests see no change. A variable that was set but empty is removed afterwards.
  const auto with = [](const char* name, const char* value) {
    const std::string before = std::getenv(name) ? std::getenv(name) : "";
    setenv(name, value, 1);
    auto result = AppDirectories::fromEnvironment();
    before.empty() ? unsetenv(name) : setenv(name, before.c_str(), 1);
    return result;
  };
  const TestFolders folders;
  EXPECT_EQ(with("VYR_ROOT", folders.root().c_str()).log("a"), folders.root() + "/log/a");
  EXPECT_EQ(with("VYR_RESOURCES", "/some/dir").resources(), "/some/dir");
}

TEST(DiagnosticLog, AppendsAndTurnsOver) {
  const TestFolders folders;
  clibSafeVCRTLog("%d%%;", 5);
  // With null as the format, the second text is written as it stands, so its "%d" is not filled
  // in.
  clibSafeVCRTLog(nullptr, "%d");
  const std::string path = appDirectories().log("SafeVCRT.log");
  EXPECT_EQ(TestFolders::read(path), "5%;%d");
  struct stat state {};
  ASSERT_EQ(stat(path.c_str(), &state), 0);
  EXPECT_EQ(state.st_mode & 0777, 0600u);

  // The file has 5 bytes and 6 more would pass the limit of 10, so the old content moves to ".1"
  // and a new file begins.
  EXPECT_TRUE(appendToLog(path, "123456", 10));
  EXPECT_EQ(TestFolders::read(path), "123456");
  EXPECT_EQ(TestFolders::read(path + ".1"), "5%;%d");
}
