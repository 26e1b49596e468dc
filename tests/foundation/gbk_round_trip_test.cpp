// Every character of GBK comes back unchanged from every form in which texts are kept or sent.
#include <gtest/gtest.h>

#include "foundation/config/ini/ini_file.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/config/xml/xml.h"
#include "foundation/text/base64.h"
#include "foundation/text/escapes.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_table.h"

using namespace foundation;

namespace {

// The characters of one lead byte, with ASCII marks in between, that their second bytes may look like.
TClibStr charactersOf(int lead) {
  TClibStr text;
  for (int trail = kFirstGbkTrail; trail <= kLastGbkTrail; ++trail) {
    // A question mark in the table stands for a pair of bytes without a character. Such a pair
    // could not come back from Unicode, so it is left out.
    if (kGbkRows[size_t(lead - kFirstGbkLead)].units[trail - kFirstGbkTrail] == u'?') continue;
    text += char(lead);
    text += char(trail);
    // The marks come after a character whose second byte divides by 16, which spreads them over
    // the text. They are special in JSON, XML or paths, so code that looks at single bytes would
    // confuse them with second bytes.
    if (trail % 16 == 0) text += "\\\"/<&";
  }
  return text;
}

std::vector<TClibStr> everyCharacter() {
  std::vector<TClibStr> texts;
  for (int lead = kFirstGbkLead; lead <= kLastGbkLead; ++lead) texts.push_back(charactersOf(lead));
  return texts;
}

}  // namespace

TEST(GbkRoundTrip, Conversions) {
  for (const TClibStr& text : everyCharacter()) {
    // The characters come from the table itself, so none may be reported as lying outside GBK.
    EXPECT_EQ(firstOutsideGbk(text.ToUTF8()), "");
    EXPECT_EQ(TClibStr::FromUTF8(text.ToUTF8()), text);
    EXPECT_EQ(clibWideToGbk(clibGbkToWide(text)), text);
  }
}

TEST(GbkRoundTrip, Escapes) {
  for (const TClibStr& text : everyCharacter()) {
    EXPECT_EQ(clibJsonUnescape(clibJsonEscape(text)), text);
    // The marks make the escaping do real work, while the bytes of the two-byte characters must
    // pass through untouched.
    EXPECT_EQ(clibXmlUnescape(clibXmlEscape(text)), text.view());
    EXPECT_EQ(clibUrlDecode(clibUrlEncode(text)), text.view());
    EXPECT_EQ(clibBase64Decode(clibBase64Encode(text)), text.view());
  }
}

TEST(GbkRoundTrip, Fields) {
  const std::vector<TClibStr> texts = everyCharacter();
  TClibStr joined;
  // "|" is also a possible second byte. A search for the bare byte would cut characters in half
  // and give more fields than there are texts.
  for (const TClibStr& text : texts) joined += (joined.IsEmpty() ? "" : "|") + text;
  EXPECT_EQ(clibSplitString(joined, '|'), texts);
  TClibStr token;
  for (const TClibStr& text : texts) {
    // ExtractToken takes each field off the front of `joined`, so this loop has to come after the
    // split above, which needs the whole text.
    ASSERT_TRUE(joined.ExtractToken('|', token));
    EXPECT_EQ(token, text);
  }
}

TEST(GbkRoundTrip, Json) {
  CJson document(JT_OBJECT);
  const std::vector<TClibStr> texts = everyCharacter();
  // Each text serves as name and value at once, so both ways of writing are covered.
  for (const TClibStr& text : texts) clibJsonSetChild(document.root, text, clibJsonNewString(text));
  // JSON text does not declare its encoding, so the parser is told the same code page that was
  // used for writing.
  for (const int codePage : {936, 65001, 1200}) {
    CJson again;
    ASSERT_TRUE(again.Parse(*document.Write(JsonLayout::indented, codePage), codePage));
    for (const TClibStr& text : texts) EXPECT_EQ(clibJsonGetString(clibJsonGetChild(again.root, text)), text);
  }
}

TEST(GbkRoundTrip, Xml) {
  for (const TClibStr& text : everyCharacter()) {
    CXML document("a", kGbkPage);
    document.SetAttribute(document.GetRootElement(), "b", text);
    // No code page is passed on loading, because the saved text declares its own. Both trees keep
    // GBK, so the values can be compared directly even after a detour through UTF-8.
    for (const int codePage : {kGbkPage, kUtf8Page}) {
      CXML again("a", kGbkPage);
      ASSERT_TRUE(again.LoadFromBuffer(*document.SaveToBuffer(codePage)));
      EXPECT_EQ(*again.GetAttribute(again.GetRootElement(), "b"), text);
    }
  }
}

TEST(GbkRoundTrip, Ini) {
  IniFile file;
  const std::vector<TClibStr> texts = everyCharacter();
  // The INI file takes UTF-8, so here the marks are what could do harm: quotes, slashes and
  // backslashes in names and values must survive being written and parsed again.
  for (const TClibStr& text : texts) ASSERT_TRUE(file.set("names", text.ToUTF8(), text.ToUTF8()));
  const IniFile again(file.content());
  for (const TClibStr& text : texts) EXPECT_EQ(again.value("names", text.ToUTF8()), text.ToUTF8());
}
