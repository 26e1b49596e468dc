#include <gtest/gtest.h>

#include <filesystem>

#include "foundation/archive/zip_extract.h"
#include "foundation/archive/zip_reader.h"
#include "foundation/archive/zip_writer.h"
#include "foundation/system/files.h"
#include "foundation/text/gbk.h"
#include "support/test_folders.h"

namespace fs = std::filesystem;
using namespace foundation;

namespace {

class Archive : public testing::Test {
 protected:
  void SetUp() override { fs::create_directories(folder_ + "target"); }

  std::string zip(const std::vector<std::pair<std::string, std::string>>& files) {
    ZipWriter writer(folder_ + "a.zip");
    for (const auto& [name, content] : files) writer.add(name, content);
    EXPECT_TRUE(writer.finish());
    return readFile(folder_ + "a.zip").value();
  }
  int filesBelowFolder() const {
    return int(std::distance(fs::recursive_directory_iterator(folder_), fs::recursive_directory_iterator()));
  }

  const TestFolders folders_;
  const std::string folder_ = folders_.root() + "/archive/";
};

std::string replaced(std::string text, std::string_view from, std::string_view to) {
  for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
  return text;
}

}  // namespace

TEST_F(Archive, GivesBackWhatWasPacked) {
  const std::string large(100'000, 'x');
  const std::string bytes = zip({{"home/a.txt", "text"}, {"home/买/b", large}, {"empty", ""}});
  EXPECT_EQ(zip({{"home/a.txt", "text"}, {"home/买/b", large}, {"empty", ""}}), bytes);

  for (const std::string& archive : {bytes, "a stub in front" + bytes}) {
    CUnzipFileEx reader;
    ASSERT_TRUE(reader.OpenBytes(archive));
    EXPECT_EQ(reader.GetCurrentFileSize(), 4u);
    EXPECT_EQ(reader.ReadFile("home/买/b"), large);
    EXPECT_EQ(reader.ReadFile("home/买/b", 99'999), std::nullopt);
    EXPECT_EQ(reader.ReadFile("empty"), "");
    EXPECT_EQ(reader.ReadFile("home/A.txt"), std::nullopt);
    ASSERT_TRUE(reader.LocateFile("home/a.txt") && reader.OpenCurrentFile());
    char buffer[4096];
    EXPECT_EQ(reader.ReadCurrentFile(buffer, sizeof buffer), 4);
    EXPECT_EQ(reader.ReadCurrentFile(buffer, sizeof buffer), 0);
    EXPECT_TRUE(reader.CloseCurrentFile());
    EXPECT_TRUE(reader.GoToNextFile() && reader.GoToNextFile() && !reader.GoToNextFile());
  }
  CUnzipFileEx fromFile;
  EXPECT_TRUE(fromFile.Open(folder_ + "a.zip"));
  EXPECT_FALSE(fromFile.Open(folder_ + "a.zip"));
  EXPECT_EQ(fromFile.ReadFile("home/买/b"), large);
}

TEST_F(Archive, ReadsOlderArchives) {
  std::string archive = replaced(zip({{"ab\\c.txt", "text"}}), "ab", std::string(clibUtf8ToMultiByte("买")));
  archive[archive.find("PK\3\4") + 7] = 0;  // names in GBK say so by not saying that they are in UTF-8
  archive[archive.find("PK\1\2") + 9] = 0;
  CUnzipFileEx reader;
  ASSERT_TRUE(reader.OpenBytes(archive));
  EXPECT_EQ(reader.ReadFile("买/c.txt"), "text");
}

TEST_F(Archive, ReadsStoredEntriesAndSizesBehindTheData) {
  const std::string seeds = sourceFolder() + "/tests/fuzz/seeds/zip/";
  CUnzipFileEx stored;
  ASSERT_TRUE(stored.Open(seeds + "two_entries.zip", true));
  EXPECT_EQ(stored.ReadFile("dir/a.txt"), "some text");
  CUnzipFileEx streamed;
  ASSERT_TRUE(streamed.Open(seeds + "sizes_behind_data.zip"));
  EXPECT_EQ(streamed.ReadFile("c")->substr(0, 16), "streamedstreamed");
}

TEST_F(Archive, ChecksWhatItReads) {
  const std::string good = zip({{"a", "some text"}, {"b", "other text"}});
  CUnzipFileEx reader;
  EXPECT_FALSE(reader.OpenBytes(""));
  EXPECT_FALSE(reader.OpenBytes("PK\5\6" + std::string(18, '\0')));
  for (std::size_t length = 0; length < good.size(); ++length)
    EXPECT_FALSE(reader.OpenBytes(good.substr(0, length))) << length;
  EXPECT_EQ(reader.LastError(), ZipError::badArchive);
  EXPECT_FALSE(reader.OpenBytes(replaced(good, "b", "a"))) << "two entries of one name";

  for (std::size_t at = 0; at < good.size(); ++at) {  // any changed byte: refused, or the content is right
    std::string damaged = good;
    damaged[at] ^= 0x55;
    if (!reader.OpenBytes(damaged)) continue;
    if (const auto content = reader.ReadFile("a")) EXPECT_EQ(*content, "some text") << at;
    reader.Close();
  }
}

TEST_F(Archive, UnpacksIntoAFolder) {
  folders_.write("archive/target/old", "old");
  zip({{"dir/a", "1"}, {"old", "new"}, {"folder/", ""}});
  EXPECT_TRUE(clibUnzipToDirectory(folder_ + "a.zip", folder_ + "target"));
  EXPECT_EQ(readFile(folder_ + "target/dir/a"), "1");
  EXPECT_EQ(readFile(folder_ + "target/old"), "new");
  EXPECT_TRUE(fs::is_directory(folder_ + "target/folder"));
  EXPECT_EQ(filesBelowFolder(), 6);
  EXPECT_FALSE(clibUnzipToDirectory(folder_ + "a.zip", folder_ + "nowhere"));
  EXPECT_EQ(unzipToNewFolder(folder_ + "a.zip", folder_ + "target"), UnzipResult::cannotWrite);
  EXPECT_EQ(unzipToNewFolder(folder_ + "a.zip", folder_ + "new", {.entries = 2}), UnzipResult::refused);
  EXPECT_EQ(unzipToNewFolder(folder_ + "a.zip", folder_ + "new", {.bytes = 3}), UnzipResult::refused);
  EXPECT_EQ(unzipToNewFolder(folder_ + "a.zip", folder_ + "new"), UnzipResult::done);
}

TEST_F(Archive, LeavesOutAnEntryWithAnUnsafeName) {
  for (const std::string name : {"../x", "..\\x", "/x", "a/../../x", ".", "a\nb"}) {
    zip({{"./good", "1"}, {name, "2"}});
    EXPECT_TRUE(clibUnzipToDirectory(folder_ + "a.zip", folder_ + "target")) << name;
    EXPECT_EQ(filesBelowFolder(), 3) << name;
    EXPECT_EQ(readFile(folder_ + "target/good"), "1") << name;
  }
}

TEST_F(Archive, LeavesNothingOfABadOne) {
  const std::string good = zip({{"first", "1"}, {"second", "the text"}});
  const std::size_t crc = good.find("PK\3\4", 1) + 14;
  const std::string wrongCrc = replaced(good, good.substr(crc, 4), "oops");
  folders_.write("archive/a.zip", wrongCrc);
  EXPECT_EQ(unzipToNewFolder(folder_ + "a.zip", folder_ + "new"), UnzipResult::cannotRead);
  zip({{"good", "1"}, {std::string(200, 'x') + "/" + std::string(99, 'y'), "2"}});
  EXPECT_EQ(unzipToNewFolder(folder_ + "a.zip", folder_ + "new"), UnzipResult::refused);
  EXPECT_EQ(filesBelowFolder(), 2);
}

TEST_F(Archive, AnUnfinishedOneLeavesTheOldFile) {
  const std::string old = zip({{"a", "1"}});
  { ZipWriter(folder_ + "a.zip").add("b", "2"); }
  EXPECT_EQ(readFile(folder_ + "a.zip"), old);
  EXPECT_EQ(filesBelowFolder(), 2);
  ZipWriter nowhere(folder_ + "no/a.zip");
  EXPECT_FALSE(nowhere.add("b", "2"));
  EXPECT_FALSE(nowhere.finish());
}
