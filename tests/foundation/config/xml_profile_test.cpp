/*
 * Checks reading and writing of settings through path references, profiles and sections, on small
 * trees held in memory. A path item finds or makes an element below a document or another element,
 * and an attribute reference converts its text to numbers. A profile wraps a tree or starts its
 * own, and sections and enumerators taken from it work on the nodes of that tree. References that
 * found nothing can still be asked: they give defaults and refuse writes.
 */
#include "foundation/config/xml/xml_profile.h"

#include <gtest/gtest.h>

#include "foundation/config/xml/xml_path.h"
#include "foundation/text/gbk.h"

using Mode = CXMLProfile::Mode;

TEST(XmlPath, ReachesAndMakesElements) {
  CXMLPro document("ROOT");
  EXPECT_FALSE(CXMLItemRef(&document, CXMLPathItem("//A/B")));
  // SetInt on an attribute of a missing element stores nothing, so the chained GetInt gives 0
  // instead of 1.
  EXPECT_EQ(CXMLAttrRef(CXMLItemRef(&document, CXMLPathItem("//A/B")), "x").SetInt(1).GetInt(), 0);

  const CXMLItemRef b(&document, CXMLPathItem("//A/B", true));
  // Indexes start at 0, so asking for index 2 in an empty element makes three Host children and
  // returns the last.
  const CXMLItemRef third(b, CXMLPathItem("Host", 2, true));
  EXPECT_EQ(b.GetChildCount("host"), 3);
  EXPECT_EQ(third.node(), b.node()->lastChild);
  CXMLAttrRef(third, "Weight").SetDouble(0.5);
  EXPECT_EQ(CXMLAttrRef(third, "weight").GetString(), "0.500000");
  EXPECT_EQ(CXMLAttrRef(third, "Weight").GetDouble(), 0.5);
  // Reading a number skips blanks in front and stops at the first character that is no digit, so "
  // 42 lots" gives 42.
  EXPECT_EQ(CXMLAttrRef(third, "Count").SetString(" 42 lots").GetInt(), 42);
  EXPECT_FALSE(CXMLItemRef(b, CXMLPathItem("Host", 3)));
}

TEST(XmlPath, ElementsWithoutContentCanGetChildren) {
  CXMLPro document("ROOT");
  ASSERT_TRUE(document.LoadFromBuffer("<a><Group/></a>"));
  // Group was loaded in its short form, and the new child must still show up when the tree is
  // saved.
  CXMLItemRef(CXMLItemRef(&document, CXMLPathItem("Group")), CXMLPathItem("Host", 0, true));
  EXPECT_NE(document.SaveToBuffer()->find("<Host/>"), std::string::npos);
}

TEST(XmlProfile, ReadsValuesWithDefaults) {
  CXML document("ROOT", 936);
  ASSERT_TRUE(document.LoadFromBuffer(
      "<Optional><TAEngine Name='a' Mark='[DEFAULT]'><Proxy Port='0x1F90' Big='70000' On='yes'/>"
      "</TAEngine></Optional>"));
  CXMLProfile profile(document, Mode::reading);
  const auto engine = CXMLProfileSection::ByPath(profile, "//TAEngine");
  EXPECT_EQ(engine.GetString("name"), "a");
  EXPECT_EQ(engine.GetString("Mark"), "[DEFAULT]");
  // Hexadecimal text is understood: 0x1F90 is 8080.
  EXPECT_EQ(engine.GetWordVal("Proxy", "Port"), 8080);
  // Values too large for 16 bits wrap: 70000 - 65536 = 4464.
  EXPECT_EQ(engine.GetWordVal("Proxy", "Big"), 4464);
  EXPECT_TRUE(engine.GetBoolVal("Proxy", "On"));
  EXPECT_EQ(engine.GetStringVal("Proxy", "Server", "none"), "none");
  EXPECT_EQ(engine.GetIntVal("Nothing", "Port", 7), 7);

  const auto missing = CXMLProfileSection::ByName(profile, "Log");
  EXPECT_FALSE(missing);
  EXPECT_EQ(missing.GetInt("Level", 3), 3);
  // Writing to a missing section fails and does not make it; kCreate in the next line does, even
  // in reading mode.
  EXPECT_FALSE(CXMLProfileSection(missing).SetInt("Level", 4));
  EXPECT_TRUE(CXMLProfileSection::ByName(profile, "Log", CXMLProfileSection::kCreate));

  // With isMissing, an attribute holding "[DEFAULT]" counts as absent, while the profile above
  // returned it as plain text.
  CXMLProfile marked(document, Mode::reading, CXMLProfile::DefaultMark::isMissing);
  EXPECT_FALSE(CXMLProfileSection::ByPath(marked, "TAEngine").Find("Mark"));
}

TEST(XmlProfile, WritesSectionsAnew) {
  CXMLProfile profile("ClientConfig", 936, Mode::writing);
  auto section = CXMLProfileSection::ByName(profile, "Qos", CXMLProfileSection::kFresh);
  section.SetBool("Old", true);
  // Taking the section again with kFresh drops what it held, so "Old" must be gone afterwards.
  section = CXMLProfileSection::ByName(profile, "Qos", CXMLProfileSection::kFresh);
  section.SetUInt("Level", 4'000'000'000u);
  section.SetTime("Time", 86'400 * 365);
  EXPECT_FALSE(section.Find("Old"));
  EXPECT_EQ(section.GetString("Level"), "4000000000");
  EXPECT_EQ(section.GetString("Time").GetLength(), 19);

  // The second round asks for 3 items while 5 with an ID exist. The enumerator must leave exactly
  // 3, all without their old attributes.
  for (int count : {5, 3}) {
    CXMLProfileEnumerator items(section, "Item", count);
    EXPECT_EQ(items.GetCount(), count);
    for (XMLNODE* at = items.GetHeadPosition(); at;) {
      // GetNext moves `at` on to the next match before the item is used, and null ends the walk.
      CXMLProfileSection item = items.GetNext(at);
      EXPECT_FALSE(item.Find("ID"));
      item.SetInt("ID", --count);
    }
    EXPECT_EQ(count, 0);
  }
}

TEST(XmlProfile, FindsChildrenByPattern) {
  CXML document("ROOT", 936);
  ASSERT_TRUE(document.LoadFromBuffer("<a><ITEM/><!--ITEM--><Item/><Other/></a>"));
  CXMLProfile profile(document, Mode::reading);
  const CXMLProfileSection root(profile);
  // A plain name ignores letter case and finds both items, a pattern with a star respects it and
  // finds only ITEM, and an empty name takes all elements but not the comment.
  EXPECT_EQ(CXMLProfileEnumerator(root, "item").GetCount(), 2);
  EXPECT_EQ(CXMLProfileEnumerator(root, "IT*").GetCount(), 1);
  EXPECT_EQ(CXMLProfileEnumerator(root, "").GetCount(), 3);
}

TEST(XmlProfile, TakesInIniText) {
  CXMLProfile profile("ClientConfig", 936, Mode::writing);
  CXMLProfileSection configs = CXMLProfileSection::ByName(profile, "Configs");
  // Port occurs twice and the later value wins. "[ broken" has no closing bracket and opens no
  // section, so Host still lands in Net. Double quotes around a value come back as single ones,
  // with the blank behind them kept.
  const TClibStr text = clibUtf8ToMultiByte(
      "lost=1\r\n;note\n#note\n\\note\n [ Net ] rest\r\nPort = 8080\r\nName=\"東\" \nPort=9090\n[ "
      "broken\nHost=a\nnothing");
  ASSERT_TRUE(configs.ImportIniText(text));
  const CXMLProfileSection net = configs.Child("Net");
  EXPECT_EQ(net.GetWordVal("Port"), 9090);
  EXPECT_EQ(net.GetStringVal("Name"), clibUtf8ToMultiByte("'東' "));
  EXPECT_EQ(net.GetStringVal("Host"), "a");
  EXPECT_EQ(CXMLProfileEnumerator(configs, "").GetCount(), 1);
  EXPECT_FALSE(configs.ImportIniText(""));
}
