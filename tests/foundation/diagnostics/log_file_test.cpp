/*
 * Checks which messages reach a log file, by writing at several levels and reading the file back.
 * A message is kept if its level is not above the log's limit.
 */
#include "foundation/diagnostics/log_file.h"

#include <gtest/gtest.h>

#include "foundation/system/clock.h"
#include "support/test_folders.h"

TEST(LogFile, LeavesOutHigherLevels) {
  const TestFolders folders;
  XLog log;
  // No file has been set yet, so this message must simply vanish.
  log.write(0, "nowhere");
  log.Init(1, folders.root() + "/", "DataCache.log");
  log.write(1, "first");
  log.write(2, "details");
  log.setLevel(2);
  log.write(2, "second");
  const std::string content = TestFolders::read(folders.root() + "/DataCache.log");
  EXPECT_TRUE(content.ends_with(" second\n")) << content;
  EXPECT_NE(content.find(" first\n"), content.npos);
  EXPECT_EQ(content.find("details"), content.npos);

  // The last argument puts today's date in front of the name, and the missing slash is added.
  log.Init(1, folders.root(), ".log", true);
  EXPECT_EQ(log.path(), folders.root() + '/' + clibFormatDateNumber(clibGetToday()) + ".log");
}

TEST(ProcessLog, TakesErrorsBeforeAnybodyOpenedItAndAtEveryLevel) {
  const TestFolders folders;
  // Even at level 0 the shared log keeps errors of level 1, but not warnings.
  XLog::SetLogLevel(0);
  XLog::shared().write(1, "a damaged file");
  XLog::shared().write(2, "a warning");
  const std::string log = TestFolders::read(foundation::appDirectories().log("vyr.log"));
  EXPECT_TRUE(log.ends_with(" a damaged file\n")) << log;
}
