// Escapes, base64, fields and numbers.
#include <gtest/gtest.h>

#include "foundation/text/base64.h"
#include "foundation/text/escapes.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/numbers.h"
#include "foundation/text/traditional.h"

TEST(Escapes, Urls) {
  EXPECT_EQ(clibUrlEncode("a .\xB0\xA1"), "a%20%2E%B0%A1");
  EXPECT_EQ(clibUrlDecode("a%41b+%4%zz%"), "aAb %4%zz%");
  TClibStr text("a%41b+%4");
  clibUrlDecodeInPlace(text);
  EXPECT_EQ(text, "aAb+%4");
}

TEST(Escapes, Json) {
  EXPECT_EQ(clibJsonEscape("\"/\\\n\x1F"), R"(\"\/\\\n\u001F)");
  EXPECT_EQ(clibJsonUnescape(R"(\u4e2d\x\u00b7\ud83d\u12)"), "\xD6\xD0?\xA1\xA4?12");
  EXPECT_EQ(clibJsonUnescape("a\\"), "a?");
  EXPECT_EQ(clibJsonUnescape("\\\xD5\\n"), "?n") << "a whole character is escaped, also one that ends like a backslash";
  // A name cut inside a character leaves the quote behind it a quote, for readers of UTF-8 too.
  EXPECT_EQ(clibJsonEscape("\xD6\""), "?\\\"");
  EXPECT_EQ(clibJsonEscape("\xD6\xD0\""), "\xD6\xD0\\\"");
}

TEST(Escapes, Xml) {
  EXPECT_EQ(clibXmlEscape("a<'\n"), "a&#60;'&#10;");
  const struct {
    const char *text, *gbk;
  } cases[] = {
      {"&lt;&GT;&amp;&apos;", "<>&'"},
      {"?a=1&b=2", "?a=1&b=2"},
      {"a&b;c", "ac"},
      {"&;&#;&", "&;&"},
      {"&#20013;&#x4E2D;&#xa;", "\xD6\xD0\xD6\xD0\n"},
      {"&#99999999999;", ""},
  };
  for (const auto& [text, gbk] : cases) EXPECT_EQ(clibXmlUnescape(text), gbk) << text;
  EXPECT_EQ(clibXmlUnescape("&#20013;&#x1F600;", foundation::kUtf8Page), "中😀");
}

TEST(Escapes, TerminalInformation) {
  EXPECT_EQ(clibEscapeText(FieldEscape::strict, "a:b\\\x7F"), "a\\u13Ab\\\\\\u17F");
  EXPECT_EQ(clibEscapeText(FieldEscape::strict, "\xD6\xD0\x96|\x81\x30\x81\x30\xB0"),
            "\xD6\xD0\\u2967C\x81\x30\x81\x30\\u1B0");
  EXPECT_EQ(clibEscapeText(FieldEscape::plain, "a:b\x96|"), "a\\:b\x96\\|");
  EXPECT_EQ(clibEscapeText(FieldEscape::plain, "ab:", 3), "ab");
}

TEST(Base64, KnownTexts) {
  EXPECT_EQ(clibBase64Encode("abc"), "YWJj");
  EXPECT_EQ(clibBase64Encode("ab"), "YWI=");
  EXPECT_EQ(clibBase64Encode("a"), "YQ==");
  EXPECT_EQ(clibBase64Decode(" YW\r\nJjYQ=="), "abca");
}

TEST(Fields, Split) {
  using Parts = std::vector<TClibStr>;
  EXPECT_EQ(clibSplitString("a, b\t,c", ','), (Parts{"a", "b", "c"}));
  EXPECT_EQ(clibSplitString("\x96||", '|'), (Parts{"\x96|", ""}));
  EXPECT_EQ(clibSplitString("x,[1,[2]],y", ',', {.brackets = true}), (Parts{"x", "1,[2]", "y"}));
  EXPECT_EQ(clibSplitString("x,[1", ',', {.brackets = true}), std::nullopt);
  EXPECT_EQ(clibSplitString("a,b,c", ',', {.most = 2}), std::nullopt);
  EXPECT_EQ(clibSplitByString("a||b||c", "||", {.most = 2, .stopAtMost = true}), (Parts{"a", "b"}));
}

TEST(Fields, ByNumberAndKey) {
  EXPECT_EQ(clibGetField("a;b;", 2, ';'), "b");
  EXPECT_EQ(clibGetField("a;b;", 0, ';'), "a");
  EXPECT_EQ(clibGetField("a;b;", 4, ';'), "");
  EXPECT_EQ(clibGetFieldByString("a\r\nb", 2, "\r\n"), "b");
  EXPECT_EQ(clibGetKeyValue("Host = a;Port=80", "port", ";", '='), "80");
  EXPECT_EQ(clibGetKeyValue("Host = a =b;Port=80", "HOST", ";", '='), "a =b");
  EXPECT_EQ(clibGetKeyValue("Host = a =b;Port=80", "HOST", ";", '=', false), " a ");
  EXPECT_EQ(clibGetKeyValue("Host=a;;Port=80", "Port", ";", '='), "");
  EXPECT_EQ(clibRemoveBlanks(" a \tb"), "ab");
  EXPECT_FALSE(clibEndsWithChar("\x96|", '|'));
  EXPECT_TRUE(clibEndsWithChar("\x96||", '|'));
  EXPECT_TRUE(
      equalsIgnoringCase("\x81"
                         "a-Host",
                         "\x81"
                         "a-hOST"));
  EXPECT_FALSE(
      equalsIgnoringCase("\x81"
                         "a",
                         "\x81"
                         "A"))
      << "two different characters";
}

TEST(Numbers, ReadAndWritten) {
  EXPECT_EQ(clibStrToInt(" 0x1F "), 31);
  EXPECT_EQ(clibStrToInt("12abc"), 12);
  EXPECT_EQ(clibStrToLong("-12"), -12);
  EXPECT_EQ(clibStrToLong("12-"), -12);
  EXPECT_EQ(uint64_t(clibStrToLong(clibUInt64ToString(UINT64_MAX))), UINT64_MAX);
  EXPECT_EQ(clibAtol("\n+5"), 5);
  EXPECT_EQ(clibAtol("-99999999999999999999"), INT64_MIN);
  EXPECT_EQ(clibAtof(" 1.5e1x"), 15);
  EXPECT_EQ(clibIntToString(5, true) + clibInt64ToString(-1, true), "+5-1");
  EXPECT_TRUE(clibStrToBool("yes") && clibStrToBool("True") && clibStrToBool("1") && !clibStrToBool("on"));
}

TEST(Numbers, Versions) {
  uint16_t build = 0;
  EXPECT_EQ(clibParseVersion("6.2.3", &build), 6 * 256 + 20);
  EXPECT_EQ(build, 3);
  EXPECT_EQ(clibParseVersion("6.25", &build), 6 * 256 + 25);
  EXPECT_EQ(clibParseVersion("1.2.3.4", &build), 0);
  EXPECT_EQ(build, 0);
  EXPECT_EQ(clibVersionFromFloat(6.25f), 6 * 256 + 25);
  EXPECT_EQ(clibFormatVersion(6 * 256 + 5, 12), "6.05.12");
  EXPECT_EQ(clibFormatVersionDword(clibParseVersionDword("6.05.12")), "6.05.12");
}

TEST(TraditionalTable, KeepsTheFirstOfTwoMappingsAndNamesTheOther) {
  testing::internal::CaptureStdout();
  const foundation::TraditionalTable table("發发\r\n買买\r\n髮发\r\n");
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "有冲突:髮发\n");
  EXPECT_TRUE(table.convert(u"发买") == u"發買");
}
