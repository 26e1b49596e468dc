// Conversion between GBK, UTF-8 and UTF-16.
#include "foundation/text/gbk.h"

#include <gtest/gtest.h>

#include "foundation/text/encoding.h"
#include "foundation/text/gbk_table.h"

using namespace foundation;

TEST(Gbk, HasEveryPublishedCharacterAndTheUsersOwn) {
  const auto characters = std::count_if(kGbkCodes.begin(), kGbkCodes.end(), [](uint16_t code) { return code != 0; });
  EXPECT_EQ(characters, 126 * 190);
}

TEST(Gbk, ConvertsTellingTexts) {
  const struct {
    const char *utf8, *gbk;
  } cases[] = {
      {"", ""},
      {"啊a",
       "\xB0\xA1"
       "a"},
      {"古丽·买买提", "\xB9\xC5\xC0\xF6\xA1\xA4\xC2\xF2\xC2\xF2\xCC\xE1"},
      {"刘䶮€", "\xC1\xF5\xFE\x9F\xA2\xE3"},
      {"東|誠\\", "\x96\x7C|\xD5\x5C\\"},
      {"\uE000\uE4C6", "\xAA\xA1\xA1\x40"},
  };
  for (const auto& [utf8, gbk] : cases) {
    EXPECT_EQ(TClibStr::FromUTF8(utf8), gbk) << utf8;
    EXPECT_EQ(TClibStr(gbk).ToUTF8(), utf8);
  }
}

TEST(Gbk, ReadsFourByteCodes) {
  const std::string_view text = "\x81\x39\xEE\x39|\x95\x34\xB2\x35|\x81\x39";
  EXPECT_EQ(clibMultiByteToUtf8(text), "㐀|𠮷|€9");
  EXPECT_EQ(clibGbkToWide(text), u"㐀|𠮷|€9");
  EXPECT_EQ(clibMultiByteToUtf8("\x81\x36\xA7\x31|600000"), " |600000") << "else it reads 000006";
}

TEST(Gbk, SaysWhichCharacterGbkLacks) {
  EXPECT_EQ(firstOutsideGbk("中😀文"), "😀");
  EXPECT_EQ(utf8ToGbkExactly("𠮷"), std::nullopt);
  EXPECT_EQ(utf8ToGbkExactly("a\xE4\xB8"), std::nullopt);
  EXPECT_EQ(utf8ToGbkExactly("中文"), TClibStr("\xD6\xD0\xCE\xC4"));
  EXPECT_EQ(TClibStr::FromUTF8("中😀文"), "\xD6\xD0\xCE\xC4");
}

TEST(Gbk, BrokenCharactersSwallowNothing) {
  EXPECT_EQ(TClibStr("\xB0,\xB0").ToUTF8(), "€,€");
  const struct {
    const char* utf8;
    std::u16string units;
  } cases[] = {
      {"\xE4\xB8<", u"\uFFFD<"},   {"\x80<", u"\uFFFD<"}, {"\xC0\xBC", u"\uFFFD\uFFFD"}, {"😀", u"😀"},
      {"\xED\xA0\x80", u"\uFFFD"},
  };
  for (const auto& [utf8, units] : cases) EXPECT_EQ(clibUtf8ToWide(utf8), units) << utf8;
  EXPECT_EQ(clibWideToUtf8(std::u16string{0xD83D, 'a'}), "\uFFFDa");
  EXPECT_EQ(clibWideToUtf8(u"😀"), "😀");
}

TEST(Gbk, TellsItsWordsFromUtf8) {
  for (const char* word : {"系统通知", "证券", "债券", "中文", "a=证券"}) {
    const TClibStr gbk = TClibStr::FromUTF8(word);
    EXPECT_EQ(encodingOf(gbk), kGbkPage) << word;
    EXPECT_EQ(readAsUtf8(gbk), word);
  }
  for (const char* text : {"", "abc", "证券", "Köln, Łódź", "ئۇيغۇر 中文"}) EXPECT_EQ(readAsUtf8(text), text);
}

TEST(Gbk, ConvertsBetweenCodePages) {
  EXPECT_EQ(clibConvertText("\xD6\xD0", 936, 65001), "中");
  EXPECT_EQ(clibConvertText("中", 65001, 1201), "\x4E\x2D");
  EXPECT_EQ(clibConvertText("\x2D\x4E", 1200, 0), "\xD6\xD0");
  EXPECT_EQ(clibConvertText("\xD6\xD0", 936, 54936), "\xD6\xD0");
  EXPECT_EQ(clibConvertText("\xA4\xA4", 950, 936), std::nullopt);
}
