#include "make/home_rules.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/test_folders.h"

namespace {

std::vector<std::string> faultsOf(const HomeTree& tree) {
  std::vector<std::string> faults;
  checkTree(tree, faults);
  return faults;
}

const std::string kXml = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";

}  // namespace

TEST(HomeRules, TheShippedTreeMayShip) {
  HomeTree tree;
  std::vector<std::string> faults;
  readTree(sourceFolder() + "/resources/home", tree, faults);
  EXPECT_GT(tree.size(), 30u);
  checkTree(tree, faults);
  EXPECT_THAT(faults, testing::IsEmpty());
}

TEST(HomeRules, NamesWhatMustNotShip) {
  for (const auto& [path, content] : HomeTree{
           {"syscfg/version.plist", kXml + "<plist><dict/></plist>"},
           {"user/zxg.blk", "x"},
           {"user/other.plist", kXml + "<plist><dict/></plist>"},
           {"drawtool/a.dict", kXml + "<plist><dict/></plist>"},
           {"a/DataCache.json", "{}"},
           {"lib/x.so", "x"},
           {"config/tool", "#!/bin/sh\n"},
           {"config/x.js", "x"},
           {"cert/x.pfx.pem", "x"},
           {"cert/x", "-----BEGIN PRIVATE KEY-----"},
           {"a b.txt", "x"},
           {"\xE4\xB9\xB0.txt", "x"},
           {"empty.txt", ""},
           {"mark.txt", "\xEF\xBB\xBFx"},
           {"gbk.txt", "\xC2\xF2"},
           {"lines.txt", "a\r\nb"},
           {"a.ini", "Host=10.1.2.3\n"},
           {"b.ini", "[broken\n"},
           {"c.ini", "Contact=someone@example.com\n"},
           {"a.xml", kXml + "<a><b></a>"},
           {"b.xml", "<a/>"},
           {"c.xml", kXml + "<a><Host Addr='quotes.example.com'/></a>"},
           {"d.xml", kXml + "<a><Proxy Server='' Password='x'/></a>"},
           {"a.dict", kXml + "<dict/>"},
           {"a.json", "{\"a\": {"},
       }) {
    const auto faults = faultsOf({{path, content}});
    ASSERT_EQ(faults.size(), 1u) << path;
    EXPECT_TRUE(faults[0].starts_with(path + ": ")) << faults[0];
  }
  EXPECT_EQ(faultsOf({{"a/X.txt", "1"}, {"A/x.txt", "2"}}).size(), 1u);
  EXPECT_THAT(
      faultsOf({{"user/customsetting.plist", kXml + "<plist><dict/></plist>"}, {"webApp/webs/js/page.js", "x"}}),
      testing::IsEmpty());
}

TEST(HomeRules, TakesOnlyPlainFiles) {
  const TestFolders folders;
  folders.write("tree/a.txt", "x");
  std::filesystem::create_symlink("a.txt", folders.root() + "/tree/link.txt");
  HomeTree tree;
  std::vector<std::string> faults;
  readTree(folders.root() + "/tree", tree, faults);
  EXPECT_EQ(faults.size(), 1u);
  readTree(folders.root() + "/tree", tree, faults);
  EXPECT_EQ(faults.size(), 3u) << "the same name from two folders";
  EXPECT_EQ(tree, (HomeTree{{"a.txt", "x"}}));
}
