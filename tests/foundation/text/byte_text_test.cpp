// `TClibStr` and the steps through GBK characters that it takes.
#include "foundation/text/byte_text.h"

#include <gtest/gtest.h>

#include <unordered_map>

#include "foundation/text/gbk_steps.h"
#include "support/test_folders.h"

namespace {
const TClibStr kEast("\x96|");     // 東 ends like a `|`
const TClibStr kHonest("\xD5\\");  // 誠 ends like a `\`
const TClibStr kLetters(
    "\x81"
    "a\x81"
    "A");  // ends like letters
}  // namespace

TEST(ByteText, BuildsAndJoins) {
  TClibStr text(static_cast<const char*>(nullptr));
  EXPECT_TRUE(text.IsEmpty());
  text += "ab";
  text += 'c';
  text += text;
  EXPECT_EQ("<" + text + ">", "<abcabc>");
  text.ConcatInPlace(2, text.c_str() + 1);
  EXPECT_EQ(text, "abcabcbc");
  EXPECT_EQ(TClibStr('x', 3), "xxx");
  EXPECT_EQ(TClibStr("a\0b", 3).GetLength(), 3);
  EXPECT_LT(TClibStr("a"), TClibStr("b"));
  std::strcpy(text.GetBuffer(20), "written");
  EXPECT_EQ(text.ReleaseBuffer(), 7);
  EXPECT_EQ(text, "written");
}

TEST(ByteText, Formats) {
  EXPECT_EQ(TClibStr(STRPLH(), "%s %.2f", "x", 1.5), "x 1.50");
  TClibStr text("old");
  text.Format("%s", "");
  EXPECT_TRUE(text.IsEmpty());
  text.Format("%s|", std::string(1000, 'y').c_str());
  EXPECT_EQ(text.GetLength(), 1001);
}

TEST(ByteText, KeepsTheBytesOfAFile) {
  const TestFolders folders;
  const std::string path = folders.root() + "/text";
  TClibStr text("before");
  EXPECT_FALSE(text.LoadFromFile(path.c_str()));
  EXPECT_EQ(text, "before");
  EXPECT_TRUE(TClibStr("a\0\xD6", 3).SaveToFile(path.c_str()));
  EXPECT_TRUE(text.LoadFromFile(path.c_str()));
  EXPECT_EQ(text.view(), std::string_view("a\0\xD6", 3));
  EXPECT_FALSE(text.SaveToFile((path + "/below").c_str()));
}

TEST(ByteText, FindsCharactersNotHalves) {
  const TClibStr text = kEast + "|" + kHonest + "\\|";
  EXPECT_EQ(text.Find('|'), 2);
  EXPECT_EQ(text.Find('|', 3), 6);
  EXPECT_EQ(text.ReverseFind('|'), 6);
  EXPECT_EQ(text.Find("\\"), 5);
  EXPECT_EQ(kEast.Find('|'), -1);
  EXPECT_EQ(TClibStr("abcde").Find('x', 5), -1);
  EXPECT_EQ(TClibStr("abcde").Find("", 5), 5);
  EXPECT_EQ(TClibStr("abcde").Find("", 6), -1);
}

TEST(ByteText, CutsPieces) {
  const TClibStr text("abcdef");
  EXPECT_EQ(text.Mid(-3, 2), "ab");
  EXPECT_EQ(text.Mid(4, 10), "ef");
  EXPECT_EQ(text.Mid(7, 1), "");
  EXPECT_EQ(text.Left(-1), "");
  EXPECT_EQ(text.Right(2), "ef");
  EXPECT_EQ(text.Right(9), text);
}

TEST(ByteText, TakesTokensOffTheFront) {
  TClibStr rest = kEast + "|b||", token;
  for (const TClibStr& expected : {kEast, TClibStr("b"), TClibStr()}) {
    ASSERT_TRUE(rest.ExtractToken('|', token));
    EXPECT_EQ(token, expected);
  }
  EXPECT_FALSE(rest.ExtractToken('|', token));

  rest = "abc";
  EXPECT_TRUE(rest.ExtractToken('|', token, true));
  EXPECT_EQ(token + "," + rest, ",abc");
  EXPECT_TRUE(rest.ExtractToken('|', token));
  EXPECT_EQ(token + "," + rest, "abc,");

  rest = "a||b";
  EXPECT_TRUE(rest.ExtractTokenStr("||", token));
  EXPECT_EQ(token + "," + rest, "a,b");
}

TEST(ByteText, Replaces) {
  const struct {
    const char *text, *from, *to, *result;
    int count;
  } cases[] = {
      {"aaaa", "aa", "b", "bb", 2}, {"aa", "a", "aa", "aaaa", 2},      {"axbx", "x", nullptr, "ab", 2},
      {"abc", "", "x", "abc", 0},   {"\x96||", "|", "/", "\x96|/", 1},
  };
  for (const auto& c : cases) {
    TClibStr text(c.text);
    EXPECT_EQ(text.Replace(c.from, c.to), c.count) << c.text;
    EXPECT_EQ(text, c.result);
  }
  TClibStr path = kHonest + "\\x\\";
  EXPECT_EQ(path.Replace('\\', '|'), 2);
  EXPECT_EQ(path, kHonest + "|x|");
}

TEST(ByteText, TrimsAndChangesCaseOfWholeCharacters) {
  TClibStr text = " \t" + kEast + "|| \r\n";
  text.TrimLeft();
  text.TrimRight();
  text.TrimRight("|");
  EXPECT_EQ(text, kEast);
  TClibStr blank("   ");
  blank.TrimLeft();
  EXPECT_EQ(blank, "");

  TClibStr name = kLetters + "aZ";
  name.MakeUpper();
  EXPECT_EQ(name, kLetters + "AZ");
  name.MakeLower();
  EXPECT_EQ(name, kLetters + "az");
}

TEST(ByteText, HashesSignedBytes) {
  EXPECT_EQ(HashKey(""), 0u);
  EXPECT_EQ(HashKey("abc"), 108966u);
  EXPECT_EQ(HashKey("abc", 4), 6810u);
  EXPECT_EQ(HashKey("\xB0"), unsigned(-80));
  const std::unordered_map<TClibStr, int> map{{"a", 1}};
  EXPECT_TRUE(map.contains("a"));
}

TEST(GbkSteps, Splits) {
  using Parts = std::vector<std::string_view>;
  EXPECT_EQ(foundation::splitGbk("", '|'), Parts{""});
  EXPECT_EQ(foundation::splitGbk("|a\x96||", '|'), (Parts{"", "a\x96|", ""}));
}
