// JSON: reading, writing and changing values.
#include <gtest/gtest.h>

#include "foundation/config/json/json_parser.h"
#include "foundation/config/json/json_value.h"
#include "foundation/config/json/json_writer.h"
#include "support/test_folders.h"

namespace {

std::string compact(const JsonHandle& value) { return std::string(clibJsonToText(value).view()); }

// What the reader makes of a text, written again; "failed" when it gives up.
std::string reread(std::string_view text, int codePage = 936) {
  const JsonHandle root = clibJsonParseText(text, codePage);
  return root ? compact(root) : "failed";
}

}  // namespace

TEST(Json, ReadsAndWritesTheSame) {
  const std::string text = R"({"a": 1,"b": [true,null,-1.5e+05,[]],"c": {"d": "x\"\\\/\u0001"},"": " "})";
  EXPECT_EQ(reread(text), text);
  const CJson document = [&] {
    CJson json;
    json.Parse(text);
    return json;
  }();
  const std::string indented = *document.Write(JsonLayout::indented);
  EXPECT_TRUE(indented.starts_with("{\r\n  \"a\": 1,\r\n  \"b\": [\r\n    true,")) << indented;
  EXPECT_EQ(reread(indented), text);
}

TEST(Json, ForgivesAndGivesUp) {
  const struct {
    const char *text, *result;
  } cases[] = {
      {"{'a' 1 b:x c:'y', d}", R"({"a": 1,"b": x,"c": "y","d": null})"},
      {"[,1, a 2,' b ']", R"([null,1,2," b "])"},
      {"{' key ': ' v '}", R"({"key": " v "})"},
      {"{a:1,b:2,a:3}", R"({"a": 3,"b": 2})"},
      {"42", "42"},
      {" TRUE ", "true"},
      {"'x'", "\"x\""},
      {"{}", "{}"},
      {"", "failed"},
      {"  ", "failed"},
      {"42 x", "failed"},
      {"[1,]", "failed"},
      {"[1", "failed"},
      {"[1}", "failed"},
      {"[", "failed"},
      {"{a:'x}", "failed"},
      {"[@]", "failed"},
      {"{a:\"x\\", "failed"},
      {"{}}", "failed"},
  };
  for (const auto& [text, result] : cases) EXPECT_EQ(reread(text), result) << text;
}

TEST(Json, ReadsEveryCodePage) {
  const std::string gbk = "{\"a\": \"\xD6\xD0\"}";
  EXPECT_EQ(reread("{\"a\":\"中\"}", 65001), gbk);
  EXPECT_EQ(reread("\xEF\xBB\xBF{\"a\":\"中\"}"), gbk);
  EXPECT_EQ(reread(std::string_view("\xFF\xFE[\0]\0", 6)), "[]");
  EXPECT_EQ(reread(std::string_view("\xFE\xFF\0[\0]x", 7)), "[]");
}

TEST(Json, ReadsAFile) {
  const TestFolders folders;
  CJson document(JT_ARRAY);
  EXPECT_TRUE(document.ReadFile(*foundation::homeFile("syscfg.json"), 65001));
  EXPECT_EQ(clibJsonGetType(document.root), JT_OBJECT);
  EXPECT_FALSE(document.ReadFile(folders.root() + "/none"));
  EXPECT_EQ(document.root, nullptr);
}

TEST(Json, RefusesDeepNesting) {
  const auto nested = [](size_t depth) { return std::string(depth, '[') + std::string(depth, ']'); };
  EXPECT_EQ(reread(nested(256)), nested(256));
  EXPECT_EQ(reread(nested(257)), "failed");
  EXPECT_EQ(reread(std::string(1'000'000, '[')), "failed");
}

TEST(Json, MissingValuesComeWithTheirPath) {
  const JsonHandle root = clibJsonParseText("{a:1}");
  const JsonHandle name = clibJsonGetChild(clibJsonGetItem(clibJsonGetChild(root, "b", true), 2, true), "c", true);
  EXPECT_EQ(clibJsonGetType(name), JT_NULL);
  EXPECT_EQ(compact(root), R"({"a": 1})");
  EXPECT_TRUE(clibJsonAssign(name, clibJsonNewBool(true)));
  EXPECT_EQ(compact(root), R"({"a": 1,"b": [null,null,{"c": true}]})");
  EXPECT_FALSE(clibJsonAssign(clibJsonGetItem(clibJsonGetChild(root, "b"), -1, true), clibJsonNewInt(1)));
  EXPECT_EQ(clibJsonGetChild(clibJsonGetChild(root, "a"), "x", true), nullptr);
}

TEST(Json, CopiesAndShares) {
  const JsonHandle root = clibJsonParseText("{a:{b:1},c:[1,2]}");
  EXPECT_TRUE(clibJsonAssign(root, clibJsonGetChild(root, "a")));  // from inside itself
  EXPECT_EQ(compact(root), R"({"b": 1})");
  const JsonHandle copy = clibJsonClone(root);
  clibJsonSetChild(copy, "b", clibJsonNewDouble(2, 2.5));
  EXPECT_EQ(compact(root) + compact(copy), R"({"b": 1}{"b": 2.50})");

  const JsonHandle array = clibJsonConvertType(copy, JT_ARRAY);
  EXPECT_EQ(compact(array), "[2.50]");
  EXPECT_EQ(compact(clibJsonConvertType(array, JT_OBJECT)), compact(copy));
  EXPECT_EQ(clibJsonConvertType(copy, JT_STRING), nullptr);
  EXPECT_FALSE(clibJsonAddChild(clibJsonNewInt(1), copy));
}

TEST(Json, FindsAndReplacesAmongManyMembers) {
  const JsonHandle root = clibJsonNewChild(nullptr, {}, JT_OBJECT);
  for (int i = 0; i < 200; ++i) clibJsonSetChild(root, std::to_string(i % 100), clibJsonNewInt(i));
  EXPECT_EQ(clibJsonGetCount(root), 100);
  EXPECT_EQ(clibJsonGetInt(clibJsonGetChild(root, "7")), 107);
  EXPECT_EQ(clibJsonGetKey(clibJsonChildren(root)[7]), "7");
  EXPECT_EQ(clibJsonGetInt(clibJsonGetChild(clibJsonClone(root), "99")), 199);
}

TEST(Json, ReadsScalarsAsOtherTypes) {
  const JsonHandle root = clibJsonParseText("{n:null,f:1.9,h:0x10,t:TRUE,m:-1,y:yes,l:007,o:{}}");
  const struct {
    const char *key, *string, *text;
    int number;
    bool truth;
  } cases[] = {
      {"n", "", "null", 0, false},    {"f", "1.9", "1.9", 1, true}, {"h", "0x10", "0", 0, false},
      {"t", "TRUE", "true", 0, true}, {"m", "-1", "-1", -1, false}, {"y", "yes", "0", 0, false},
      {"l", "007", "7", 7, true},     {"o", "{}", "{}", 0, false},  {"?", "", "", 0, false},
  };
  for (const auto& c : cases) {
    const JsonHandle value = clibJsonGetChild(root, c.key);
    EXPECT_EQ(clibJsonGetString(value), c.string) << c.key;
    EXPECT_EQ(clibJsonToText(value), c.text) << c.key;
    EXPECT_EQ(clibJsonGetInt(value), c.number) << c.key;
    EXPECT_EQ(clibJsonGetBool(value), c.truth) << c.key;
  }
  EXPECT_EQ(clibJsonGetString(clibJsonGetChild(root, "n"), false), "<null>");
  EXPECT_DOUBLE_EQ(clibJsonGetDouble(clibJsonGetChild(root, "f")), 1.9);
}
