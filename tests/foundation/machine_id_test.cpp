#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/system/machine_id.h"
#include "support/test_folders.h"

TEST(MachineId, StaysTheSameUnderItsKey) {
  const TestFolders folders;
  const std::string path = folders.root() + "/id";
  const auto load = [&](const char* key, bool piece = true) {
    return clibLoadMachineIdFile(path, piece, "<", ">", key).value();
  };
  const MachineId first = load("key");
  EXPECT_TRUE(first.isNew);
  EXPECT_THAT(first.text, testing::MatchesRegex("[0-9A-F]{8}-[0-9A-F]{4}-[0-9A-F]{4}-[0-9A-F]{16}"));
  const std::string record = TestFolders::read(path);
  EXPECT_EQ(record.size(), 260u);
  EXPECT_EQ(record.find(first.text), std::string::npos);

  const MachineId again = load("key");
  EXPECT_FALSE(again.isNew);
  EXPECT_EQ(again.text, first.text);
  EXPECT_TRUE(load("key", false).isNew);
  EXPECT_EQ(TestFolders::read(path + ".bad"), record);

  folders.write("id", "cut");
  EXPECT_TRUE(load("key").isNew);
  EXPECT_FALSE(load("key").isNew);
}
