#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <thread>

#include "foundation/config/ini/ini_cache.h"
#include "foundation/config/ini/ini_file.h"
#include "foundation/config/keys.h"
#include "foundation/text/gbk.h"
#include "support/test_folders.h"

using foundation::IniFile;
using testing::ElementsAre;

namespace {

const std::string kFile =
    "\xEF\xBB\xBF; proxy of this machine\n"
    "a=1\n"
    "\n"
    "[S]\n"
    "  Key  =  v  \n"
    ";c=old\n"
    "a line without sign\n"
    "=nameless\n"
    "quoted = \"two words \"\n"
    "\n"
    "[T]\n"
    "key=in T\n"
    "[unclosed\n"
    "lost=1\n";

std::string get(const char* section, const char* key, const char* fallback, const char* file, unsigned size = 64) {
  std::string buffer(size + 1, '#');
  const int length = GetPrivateProfileString(section, key, fallback, buffer.data(), size, file);
  EXPECT_EQ(buffer[size], '#') << "written behind the buffer";
  EXPECT_EQ(buffer[static_cast<size_t>(length)], '\0');
  return buffer.substr(0, static_cast<size_t>(length));
}

}  // namespace

TEST(IniFile, FindsValuesWhateverTheLetterCase) {
  const IniFile file(kFile);
  EXPECT_EQ(file.value("s", " KEY "), "v");
  EXPECT_EQ(file.value("S", "quoted"), "two words ");
  EXPECT_EQ(file.value("S", "a"), std::nullopt);
  EXPECT_EQ(file.value("S", "a line without sign"), std::nullopt);
  EXPECT_EQ(file.value("unclosed", "lost"), std::nullopt);
  EXPECT_THAT(file.sections(), ElementsAre("S", "T"));
  EXPECT_THAT(file.keys("S"), ElementsAre("Key", "quoted"));
}

TEST(IniFile, ChangesOneLineAndKeepsAllOthers) {
  IniFile file(kFile);
  EXPECT_EQ(file.content(), kFile.substr(3));
  EXPECT_TRUE(file.set("s", "key", "new\r\n[T]"));
  EXPECT_TRUE(file.set("S", "added", "1"));
  EXPECT_TRUE(file.set("U", "first", "沪深"));
  EXPECT_TRUE(file.removeKey("T", "KEY"));
  std::string expected = kFile.substr(3);
  expected.replace(expected.find("  Key  =  v  "), 13, "Key=new  [T]");
  expected.replace(expected.find("\n\n[T]"), 1, "\nadded=1\n");
  expected.replace(expected.find("key=in T\n"), 9, "[U]\nfirst=沪深\n");
  EXPECT_EQ(file.content(), expected);

  for (const char* key : {"", " ", "a=b", "[a", "a\nb"}) EXPECT_FALSE(file.set("S", key, "1")) << key;
  EXPECT_FALSE(file.set("a\n[b", "key", "1"));
  EXPECT_EQ(file.content(), expected);
  EXPECT_TRUE(file.removeSection("s"));
  EXPECT_FALSE(file.removeSection("s"));
}

TEST(IniFile, ReadsGbkAndWritesUtf8) {
  const std::string utf8 = "[名称]\r\n誠=東方|海外\r\n";
  const IniFile file(clibUtf8ToMultiByte(utf8).view());
  EXPECT_EQ(file.value("名称", "誠"), "東方|海外");
  EXPECT_EQ(file.content(), utf8);
}

TEST(PrivateProfile, ListsNamesAndCutsThem) {
  const TestFolders folders;
  const std::string path = folders.write("x.ini", "[AB]\nKey = v\n;c=1\n[CDEF]\n");
  const char* file = path.c_str();
  using namespace std::string_literals;
  EXPECT_EQ(get(nullptr, nullptr, nullptr, file), "AB\0CDEF\0"s);
  EXPECT_EQ(get(nullptr, nullptr, nullptr, file, 6), "AB\0C"s);
  EXPECT_EQ(get(nullptr, nullptr, nullptr, file, 9), "AB\0CDEF\0"s);
  EXPECT_EQ(get(nullptr, nullptr, nullptr, file, 1), "");
  EXPECT_EQ(get("ab", nullptr, nullptr, file), "Key\0"s);
  EXPECT_EQ(get("CDEF", nullptr, "'none'", file), "none");
  EXPECT_EQ(get("AB", "missing", "abc   ", file), "abc");
  EXPECT_EQ(get("AB", "missing", "   ", file), " ");
  EXPECT_EQ(get("AB", "key", "", file, 1), "");
  EXPECT_EQ(get("AB", "missing", "a沪深", file, 7), "a沪");
  EXPECT_EQ(GetPrivateProfileInt("AB", "key", 7, file), 0);
  EXPECT_EQ(GetPrivateProfileInt("AB", "missing", 7, file), 7);
}

TEST(PrivateProfile, WritesAndSeesOtherWritersAtOnce) {
  const TestFolders folders;
  const std::string path = folders.root() + "/config/new.ini";
  ASSERT_TRUE(WritePrivateProfileString("S", "k", " v", "new.ini"));
  EXPECT_EQ(TestFolders::read(path), "[S]\r\nk=v\r\n");
  const auto before = std::filesystem::last_write_time(path);
  ASSERT_TRUE(WritePrivateProfileString("S", "k", "v", "new.ini"));
  EXPECT_EQ(std::filesystem::last_write_time(path), before);

  for (const std::string value : {"a", "b", "c"}) {  // same length, within the same second
    folders.write("config/new.ini", "[S]\r\nk=" + value + "\r\nother=1\r\n");
    EXPECT_EQ(get("S", "k", "", "new.ini"), value);
  }
  ASSERT_TRUE(WritePrivateProfileString("S", "k", nullptr, "new.ini"));
  EXPECT_EQ(TestFolders::read(path), "[S]\r\nother=1\r\n");
  EXPECT_FALSE(WritePrivateProfileString(nullptr, "k", "v", "new.ini"));
  EXPECT_FALSE(WritePrivateProfileString("S", "k", "v", "/proc/none/new.ini"));
}

TEST(PrivateProfile, SetsNoiseAsideInsteadOfCarryingItOn) {
  const TestFolders folders;
  const std::string noise = "[A]\r\na=1\r\n" + std::string("[\x81\0\x03=\xFF", 6) + "\r\nb=2\r\n[C]";
  const std::string path = folders.write("config/noise.ini", noise);
  ASSERT_TRUE(WritePrivateProfileString("A", "a", "\x01 3", "noise.ini"));
  EXPECT_EQ(TestFolders::read(path), "[A]\r\na=3\r\nb=2\r\n[C]\r\n");
  EXPECT_EQ(TestFolders::read(path + ".bad"), noise);
}

TEST(PrivateProfile, LosesNoChangeBetweenThreads) {
  const TestFolders folders;
  constexpr int kThreads = 4, kKeys = 10;
  std::vector<std::thread> threads;
  for (int thread = 0; thread < kThreads; ++thread)
    threads.emplace_back([thread] {
      for (int key = 0; key < kKeys; ++key) {
        const std::string name = std::to_string(thread) + "-" + std::to_string(key);
        EXPECT_TRUE(WritePrivateProfileString("S", name.c_str(), "v", "x.ini"));
        EXPECT_EQ(get("S", name.c_str(), "", "x.ini"), "v");
      }
    });
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(foundation::readIni("x.ini")->keys("S").size(), size_t{kThreads * kKeys});
}

TEST(PrivateProfile, KeepsTheShippedFile) {
  const TestFolders folders;
  const std::string shipped = *foundation::homeFile("syscfg/qscfg.ini");
  const std::string content = TestFolders::read(shipped);
  const auto ini = foundation::readIni("syscfg/qscfg.ini");
  ASSERT_FALSE(ini->sections().empty());
  ASSERT_TRUE(WritePrivateProfileString("Own", "k", "v", "syscfg/qscfg.ini"));
  EXPECT_EQ(TestFolders::read(shipped), content);
  EXPECT_EQ(foundation::readIni("syscfg/qscfg.ini")->value("Own", "k"), "v");
  EXPECT_EQ(foundation::readIni("syscfg/qscfg.ini")->sections().size(), ini->sections().size() + 1);
}

TEST(Keys, ComeFromTheShippedFile) {
  const TestFolders folders;
  const foundation::Keys keys;
  EXPECT_EQ(keys.find("TransportKey").value_or("").size(), 13u);
  EXPECT_EQ(keys.find("Missing"), std::nullopt);
  EXPECT_EQ(keys.find("FormulaPages", "Password"), std::nullopt) << "an empty key is none";
}
