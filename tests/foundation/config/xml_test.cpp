/*
 * Checks the XML tree: parsing text into nodes, finding and changing them, and writing them out
 * again. Most tests load a short text or build a tree, then compare the saved text, or load it
 * into a second document and compare the values there. Names of elements and attributes are
 * matched without regard to letter case. The trees keep their texts in one code page, whatever
 * encoding the text was read from or is written in, so expected values are converted to GBK first.
 */
#include "foundation/config/xml/xml.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "crypto/cipher/text_keyed_des.h"
#include "foundation/text/gbk.h"
#include "support/test_folders.h"

namespace {

std::string gbk(const char* utf8) { return std::string(clibUtf8ToMultiByte(utf8)); }

bool loads(std::string_view text) { return CXMLPro("ROOT").LoadFromBuffer(text); }

}  // namespace

TEST(Xml, KeepsTheTreeThroughSavingAndLoading) {
  std::string list =
      "<?xml version=\"1.0\" encoding=\"GBK\"?><!-- servers --><List note=\"" + std::string(10'000, 'x') + "\">";
  for (int i = 0; i < 6000; ++i)
    list += "<Host ID=\"" + std::to_string(i) + "\" Name=\"" + gbk("東方|誠 古丽·买买提") +
            "\" Url='http://a/?b=1&c=2&amp;d&#61;3'/>";
  // The character data holds "]]" followed by a blank, which must not end it; only "]]>" does.
  list += "<Empty></Empty><Text> a &lt; b </Text><![CDATA[ <raw>" + gbk("誠") + "]] ]]></List>";

  CXMLPro first("ROOT");
  ASSERT_TRUE(first.LoadFromBuffer(list));
  const auto saved = first.SaveToBuffer();
  CXMLPro second("ROOT");
  ASSERT_TRUE(second.LoadFromBuffer(saved.value()));
  // The second saving is compared with the first, not with the input, because saving settles
  // quotes, line breaks and character references into one form. From then on the text must stay
  // the same.
  EXPECT_EQ(second.SaveToBuffer(), saved);

  const XMLNODE* root = second.GetRootElement();
  EXPECT_EQ(second.GetAttribute(root, "NOTE")->GetLength(), 10'000);
  // Indexes start at 0, so 5999 is the last of the 6000 hosts.
  const XMLNODE* host = second.FindNthChild(second.GetRootElement(), "host", 5999);
  EXPECT_EQ(*second.GetAttribute(host, "Name"), gbk("東方|誠 古丽·买买提").c_str());
  // A lone "&" that starts no known reference stays as it is, while "&amp;" and "&#61;" become "&"
  // and "=".
  EXPECT_EQ(*second.GetAttribute(host, "Url"), "http://a/?b=1&c=2&d=3");
  // Blanks around plain text are dropped on loading, but those inside character data are kept, as
  // the next check shows.
  EXPECT_EQ(*second.GetElementText(second.FindPath("//Text")), "a < b");
  EXPECT_EQ(root->lastChild->text, (" <raw>" + gbk("誠") + "]] ").c_str());
}

TEST(Xml, WritesOneLineForEachElement) {
  CXMLPro document("ROOT");
  ASSERT_TRUE(document.LoadFromBuffer("<a><b x='1'/><c>t</c><!--n--><d><e></e></d></a>"));
  // Children go on lines of their own, with one tab for each level, while an element holding just
  // text stays on one line. An element without content is shortened, so "<e></e>" becomes "<e/>".
  EXPECT_EQ(document.SaveToBuffer(),
            "<?xml version=\"1.0\" encoding=\"GB2312\"?>\r\n<a>\r\n\t<b x=\"1\"/>\r\n\t<c>t</c>\r\n\t<!--n-->\r\n"
            "\t<d>\r\n\t\t<e/>\r\n\t</d>\r\n</a>\r\n");
}

TEST(Xml, KeepsBlanksAndOddNames) {
  // This name would not be legal XML, yet the parser must give it back unchanged. The blanks
  // around the text need care too: loading trims plain text, so saving has to write them in a form
  // that survives.
  CXMLPro document("!a = b?");
  XMLNODE* root = document.GetRootElement();
  document.SetElementText(root, "  a b ");
  document.SetAttribute(root, "x/y", " ");
  CXMLPro loaded("x");
  ASSERT_TRUE(loaded.LoadFromBuffer(*document.SaveToBuffer()));
  EXPECT_EQ(loaded.GetRootElement()->text, "!a = b?");
  EXPECT_EQ(*loaded.GetElementText(loaded.GetRootElement()), "  a b ");
  EXPECT_EQ(*loaded.GetAttribute(loaded.GetRootElement(), "x/y"), " ");
}

TEST(Xml, NumbersOfCharactersFollowTheTreesCodePage) {
  // Character 20013 is U+4E2D. The tree must hold it as GBK bytes under code page 936 and as UTF-8
  // under 65001, so the same input gives different bytes.
  for (const auto& [codePage, name] : {std::pair(936, gbk("中")), std::pair(65001, std::string("中"))}) {
    CXML document("x", codePage);
    ASSERT_TRUE(document.LoadFromBuffer("<a b='&#20013;'/>"));
    EXPECT_EQ(document.GetAttribute(document.GetRootElement(), "b")->view(), name);
  }
}

TEST(Xml, ReadsEveryEncodingThatItWrites) {
  // The Windows code pages for GBK, UTF-8 and UTF-16 with the low or the high byte first. The
  // loader gets no hint about the encoding and must find it from the text itself.
  for (const int encoding : {936, 65001, 1200, 1201}) {
    CXMLPro document("ROOT");
    document.SetAttribute(document.GetRootElement(), "Name", gbk("买·东"));
    const auto text = document.SaveToBuffer(encoding);
    CXMLPro loaded("x");
    ASSERT_TRUE(text && loaded.LoadFromBuffer(*text)) << encoding;
    EXPECT_EQ(*loaded.GetAttribute(loaded.GetRootElement(), "Name"), gbk("买·东").c_str()) << encoding;
  }
  CXMLPro undeclared("x");
  // With neither a declaration nor a byte order mark, these UTF-8 bytes must be recognised and
  // converted to GBK.
  ASSERT_TRUE(undeclared.LoadFromBuffer("<a Name='行情'/>"));
  EXPECT_EQ(*undeclared.GetAttribute(undeclared.GetRootElement(), "Name"), gbk("行情").c_str());
  const std::string mark = "\xEF\xBB\xBF";
  EXPECT_TRUE(loads(mark + "<a/>"));
  EXPECT_TRUE(loads(mark + "<?xml version='1.0' encoding='utf-8'?><a/>"));
  // A mark for UTF-8 and a declaration of GBK contradict each other, so the text is refused. So is
  // a declaration of UTF-16 in a text of single bytes, and a UTF-16 mark with nothing behind it.
  EXPECT_FALSE(loads(mark + "<?xml version=\"1.0\" encoding=\"GBK\"?><a/>"));
  EXPECT_FALSE(loads("<?xml version=\"1.0\" encoding=\"UTF-16\"?><a/>"));
  EXPECT_FALSE(loads("\xFF\xFE"));
  // An encoding that cannot be written gives an empty result instead of a text in some other
  // encoding.
  EXPECT_FALSE(CXMLPro("a").SaveToBuffer(65000));
}

TEST(Xml, RefusesWhatIsNotWellFormed) {
  for (const char* text : {"<a>", "<a></b>", "</a>", "<a/>text", "text", "<a", "<a x></a>", "<a x=1/>", "<a x='1/>",
                           "<a ='1'/>", "<a &x;='1'/>", "<&x;/>", "< />", "<?xml version='1.0'>", "<a ?>", "<!-- <a/>",
                           "<a><![CDATA[</a>", "<!DOCTYPE a><a/>"})
    EXPECT_FALSE(loads(text)) << text;
  // The parser is more lenient than the standard here: it takes an empty text, an end tag that
  // differs in letter case and an attribute given twice.
  for (const char* text : {"", " <a/> ", "<a></A>", "<a x='\"' x=\"'\"/>", "<a >\n</a >", "<a><?pi x='1'?></a>"})
    EXPECT_TRUE(loads(text)) << text;

  std::string deep, ends;
  // Elements may be nested 256 deep; one more level around the same text is refused.
  for (int i = 0; i < 256; ++i) deep += "<a>", ends += "</a>";
  EXPECT_TRUE(loads(deep + ends));
  EXPECT_FALSE(loads("<a>" + deep + ends + "</a>"));

  CXMLPro document("ROOT");
  // A refused text does not leave the old tree in place: the root already bears the new name "a",
  // but the unfinished child b is gone.
  EXPECT_FALSE(document.LoadFromBuffer("<a><b>"));
  EXPECT_EQ(document.SaveToBuffer(), "<?xml version=\"1.0\" encoding=\"GB2312\"?>\r\n<a/>\r\n");
}

TEST(Xml, HasOneRootElement) {
  CXMLPro document("ROOT");
  XMLNODE* root = document.GetRootElement();
  // Null as the parent stands for the document itself. Since it already has a root, that one is
  // renamed and returned, and no second one is added.
  EXPECT_EQ(document.FindOrCreateChild(nullptr, "Config"), root);
  EXPECT_EQ(root->text, "Config");
  ASSERT_TRUE(document.LoadFromBuffer("<a><x/></a><b><y/></b>"));
  // Two elements at the top are accepted on loading. The last counts as the root, but "//" reaches
  // the children of both.
  EXPECT_EQ(document.GetRootElement()->text, "b");
  EXPECT_TRUE(document.FindPath("//x") && document.FindPath("//y"));
  // Clear leaves an empty root behind, whereas DeleteAllNodes leaves nothing at all.
  document.Clear();
  EXPECT_TRUE(document.GetRootElement() && !document.GetRootElement()->firstChild);
  document.DeleteAllNodes();
  EXPECT_EQ(document.GetFirstChild(nullptr), nullptr);
}

TEST(Xml, MakesAndDeletesNodes) {
  CXMLPro document("ROOT");
  // The kind applies to the last element of the path; "a", made on the way, becomes an ordinary
  // element.
  XMLNODE* b = document.CreatePath("//a/b", XmlKind::emptyElement);
  // "//a/b" leaves out the name of the root. The longer path names it, and blanks around the parts
  // do not matter.
  EXPECT_EQ(b, document.FindPath(" / /root/ a /b "));
  EXPECT_EQ(b->parent->kind, XmlKind::element);
  // An element of the empty kind takes no children by path, so c is not made. SetElementText below
  // can still give b a text.
  EXPECT_EQ(document.CreatePath("//a/b/c"), nullptr);
  EXPECT_EQ(document.CreatePath("second")->previous, document.GetRootElement());

  document.SetElementText(b, "text");
  EXPECT_EQ(*document.GetElementText(b), "text");
  // The first child of b is a text node, which cannot have children.
  EXPECT_EQ(document.FindOrCreateChild(b->firstChild, "x"), nullptr);
  // Unwrapping removes b but moves its children up, so its text now belongs to a.
  document.UnwrapNode(b);
  EXPECT_EQ(*document.GetElementText(document.FindPath("//a")), "text");

  XMLNODE* a = document.FindPath("//a");
  for (const char* id : {"1", "2", "1"}) {
    // Without kAlwaysNew the second and third round would find the first Item again and overwrite
    // its ID.
    XMLNODE* item = document.FindOrCreateChild(a, "Item", XmlKind::element, CXMLCore::kAlwaysNew);
    document.SetAttribute(item, "ID", id);
  }
  const TClibStr one("1");
  // Both items with ID 1 go, the first and the last, and the one between them must stay linked.
  document.DeleteChildrenByAttr(a, "item", "id", &one);
  EXPECT_EQ(*document.GetAttribute(document.FindChild(a, "Item"), "ID"), "2");
  document.DeleteChildren(a, "Item");
  EXPECT_EQ(document.FindChild(a, "Item"), nullptr);

  document.AppendAttr(a);
  document.SetAttribute(a, "k", "1");
  // "K" means the attribute "k", so the new value comes from the very attribute that is being
  // written.
  document.SetAttribute(a, "K", *document.GetAttribute(a, "k"));
  EXPECT_EQ(*document.GetAttribute(a, "k"), "1");
  document.RemoveAttr(a, "k");
  EXPECT_EQ(document.FindAttr(a, "k"), nullptr);
  // Taking away the last attribute must also move lastAttribute back to the one before it.
  EXPECT_EQ(a->lastAttribute, a->firstAttribute);
}

TEST(Xml, ReadsEncipheredFiles) {
  const std::string text = "<Site Name=\"a\"/>";
  // The cipher works on blocks of 8 bytes, so the 16 bytes of text are filled up to 24. The number
  // 16 in front of the file, low byte first, tells the loader where the text ends; the filler
  // would otherwise be refused as text behind the root.
  std::string content = text + std::string(24 - text.size(), '?');
  ASSERT_TRUE(CDes3("secret").Encrypt(content));
  const TestFolders folders;
  const std::string path = folders.write("enciphered.xml", std::string("\x10\0\0\0", 4) + content);

  CXMLPro document("ROOT");
  EXPECT_TRUE(document.LoadFile(path, "secret"));
  EXPECT_EQ(*document.GetAttribute(document.GetRootElement(), "name"), "a");
  EXPECT_FALSE(document.LoadFile(path, "other"));
  // The file has 4 + 24 = 28 bytes. Cutting off one leaves the last block incomplete.
  std::filesystem::resize_file(path, 27);
  EXPECT_FALSE(document.LoadFile(path, "secret"));
  EXPECT_FALSE(document.LoadFile(path + ".missing"));
}
