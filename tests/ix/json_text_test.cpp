/*
 * Checks that records keep their contents when they are written as JSON or converted between GBK
 * and UTF-8, and read back. JSON comes in two shapes, chosen by rowObjects: a table of arrays with
 * a head, keys, field descriptions and rows, or an array with one object per row. The loaded and
 * saved helpers report a failed step themselves, so the tests can chain them into round trips.
 * Values that are hard to escape come from trickyValues, and texts are compared byte for byte.
 */
#include <gtest/gtest.h>

#include "foundation/config/json/json_parser.h"
#include "ix/record.h"
#include "ix/record_code_page.h"
#include "ix/record_texts.h"

namespace {

// Uses EXPECT because ASSERT can't stand in a function that returns a value. After a failed load
// the record is still returned, and the test goes on with it.
CIXCommon loaded(bool rowObjects, const std::string& json) {
  CIXCommon record;
  EXPECT_TRUE(record.LoadFromJSONMIX(rowObjects, "9", json)) << json;
  return record;
}

std::string saved(const CIXCommon& record, bool rowObjects, const char* name = "") {
  std::string text;
  EXPECT_TRUE(record.SaveToJSONMIX(rowObjects, name, text));
  return text;
}

}  // namespace

TEST(IxJson, TablesComeBackWhole) {
  const std::string json = R"([[0,"",7,"c","20"],["khh","x"],[[123,"khh","n",10,2,300,1,0],[125]],)"
                           R"(["A1",null],["B",12]])";
  const CIXCommon record = loaded(false, json);
  // The total is the 7 of the head, although only two rows follow. Saving writes the number of
  // rows instead, hence the 2 in the head compared below.
  EXPECT_EQ(record.GetTotalReturn(), 7);
  EXPECT_EQ(record.GetNextPageID(), "P20");
  // The key is khh in the JSON and is found in capitals as well.
  EXPECT_EQ(*record.GetItemValueByKey("KHH"), "A1");
  EXPECT_EQ(*record.GetItemValueByKey("x"), "<null>");
  // The description of the field says 300, of which one byte is kept: 300 - 256 = 44.
  EXPECT_EQ(record.GetFieldInfoAt(0)->extendedType, 44);
  const JsonHandle again = clibJsonParseText(saved(record, false));
  // The head, the keys, the field descriptions and two rows.
  EXPECT_EQ(clibJsonGetCount(again), 5);
  EXPECT_EQ(clibJsonToText(clibJsonGetItem(again, 0)), clibJsonToText(clibJsonParseText(R"([0,"",2,"c","20"])")));
  // The number 12 comes back as a text.
  EXPECT_EQ(clibJsonToText(clibJsonGetItem(again, 4)), clibJsonToText(clibJsonParseText(R"(["B","12"])")));
}

TEST(IxJson, FailedAnswersAndShortHeads) {
  const CIXCommon record = loaded(false, R"([[-3],["1"],[]])");
  EXPECT_EQ(record.GetReturnNo(), -3);
  EXPECT_EQ(record.GetNextPageID(), "");  // not one more page
  // The head held no message for the return number -3, so saving puts in the text for an unknown
  // error, in GBK.
  EXPECT_EQ(clibJsonGetString(clibJsonGetItem(clibJsonGetItem(clibJsonParseText(saved(record, false)), 0), 1)).view(),
            gbk("未知错误"));
  CIXCommon reused = record;
  EXPECT_FALSE(reused.LoadFromJSONMIX(false, "9", "[[0"));
  EXPECT_EQ(reused.GetReturnNo(), CIXCommon().GetReturnNo()) << "not that of the former answer";
}

TEST(IxJson, RowObjectsKeepEveryValue) {
  CJson json(JT_ARRAY);
  const JsonHandle row = clibJsonNewChild(json.root, "", JT_OBJECT);
  for (size_t i = 0; i < trickyValues().size(); ++i)
    clibJsonSetChild(row, "k" + std::to_string(i), clibJsonNewString(TClibStr(trickyValues()[i])));
  const CIXCommon record = loaded(true, *json.Write(JsonLayout::compact));
  // Goes through the JSON twice, so the values have to survive saving as well as loading. The name
  // given to the saving returns as the structure id.
  const CIXCommon again = loaded(true, saved(record, true, "login"));
  EXPECT_EQ(again.GetStructID(), "login");
  for (size_t i = 0; i < trickyValues().size(); ++i)
    if (trickyValues()[i].find('\0') == std::string::npos)  // texts of JSON end there
      EXPECT_EQ(again.GetItemValueByKey("K" + std::to_string(i))->view(), trickyValues()[i]) << i;
}

TEST(IxCodePage, ConvertsValueByValue) {
  CIXCommon request;
  ASSERT_TRUE(request.CreateStructToNodeWrite("9", 4096));
  std::uint16_t fieldId = 0;
  for (const std::string& value : trickyValues()) ASSERT_TRUE(request.SetItemValue(++fieldId, value));
  ASSERT_TRUE(request.AddEOL() && request.SetEOR());
  const std::string utf8 = ix::recordToUtf8(request.GetBuffer());
  // In GBK the second byte of 誠 is 5C, the code of the backslash. A conversion by single bytes
  // would see a backslash right before the separator.
  EXPECT_NE(utf8.find("股东姓名誠|"), std::string::npos);
  EXPECT_EQ(ix::recordFromUtf8(utf8), request.GetBuffer());
  // 16402 is 18 + 16384. With it both conversions leave the text as it is; with 18, as below, the
  // text is converted, and the emoji makes that fail because GBK has no code for it.
  const std::string declared = "IX,SPEC=16402,STRUCT=9\r\n1|\r\n资金不足|\r\n";
  EXPECT_EQ(ix::recordToUtf8(declared), declared);
  EXPECT_EQ(ix::recordFromUtf8(declared), declared);
  EXPECT_FALSE(ix::recordFromUtf8("IX,SPEC=18\r\n1|\r\n😀|\r\n"));
  // JSON is converted too. Here 誠 stands directly before the real backslash of an escape, which
  // must stay intact.
  EXPECT_EQ(ix::recordToUtf8(gbk("{\"name\":\"誠\\n\"}")), "{\"name\":\"誠\\n\"}");
}
