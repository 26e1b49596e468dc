#include "bridge/records/ix_common.h"

#include <gtest/gtest.h>

#include "bridge/records/json_answer.h"
#include "ix/mobile_text.h"
#include "ix/record.h"
#include "support/qt_printers.h"
#include "support/test_folders.h"

namespace {

const QStringList kTricky = {"", "a&F146=1&b=c%d", "%41", "a|b\\c", "x\r\ny", " blank ", "東|誠\\東", "\\s"};

IXCommon request() {
  IXCommon record;
  EXPECT_TRUE(record.WriteInit("0", 8192));
  for (int i = 0; i < kTricky.size(); ++i) EXPECT_TRUE(record.SetItemValue2(120 + i, kTricky[i], i == 1));
  EXPECT_TRUE(record.AddEOL() && record.SetEOR());
  return record;
}

}  // namespace

TEST(ScreenRecord, SendsWhatWasTyped) {
  const TestFolders folders;
  const RequestFields fields = request().GetFieldList();
  ASSERT_EQ(fields.size(), kTricky.size());
  for (int i = 0; i < kTricky.size(); ++i) EXPECT_EQ(fields[i], (RequestField{120 + i, kTricky[i], i == 1})) << i;

  IXCommon line;
  ASSERT_TRUE(line.WriteInit("0", 256) && line.SetItemValue2(134, "a&b=c%d") && line.SetItemValue2(120, "1"));
  ASSERT_TRUE(line.AddEOL() && line.SetEOR());
  EXPECT_EQ(line.GetMobIXStr(), "F134=a%26b%3Dc%25d&F120=1");
  EXPECT_EQ(line.GetIXStr(), "IX,SPEC=2834,STRUCT=0\r\n134|120|\r\na&b=c%d|1|\r\n");
}

TEST(ScreenRecord, RefusesInsteadOfCutting) {
  IXCommon record;
  EXPECT_FALSE(record.WriteInit("0", 0) || record.WriteInit("0", 65536));
  ASSERT_TRUE(record.WriteInit("0", 65535) && record.SetItemValue2(1, "😀") && record.SetItemValue2(2, "x"));
  ASSERT_TRUE(record.AddEOL() && record.SetEOR());
  EXPECT_TRUE(record.GetMobIXStr().isNull());

  ASSERT_TRUE(record.WriteInit("0", 256) && record.SetItemValue2(1, "a") && record.AddEOL());
  ASSERT_TRUE(record.SetItemValue2(1, "b") && record.AddEOL() && record.SetEOR());
  EXPECT_TRUE(record.GetFieldList().isEmpty()) << "a list of fields holds one row";

  ASSERT_TRUE(record.WriteInit("0", 20));
  EXPECT_FALSE(record.SetItemValue2(1, QString(30, u'x')));
  EXPECT_FALSE(record.SetItemValue2(2, "x") || record.AddEOL() || record.SetEOR());
  EXPECT_TRUE(record.GetFieldList().isEmpty() && record.GetIXStr().isNull() && record.GetMobIXStr().isNull());
}

TEST(ScreenRecord, KeepsChineseKeys) {
  const QString text = "IX,SPEC=802,STRUCT=9\r\n0||1|||\r\n1,名称|\r\n值|\r\n";
  EXPECT_TRUE(IXCommon::GetJsonMIXStr(text).contains("\"名称\"")) << IXCommon::GetJsonMIXStr(text).toStdString();
  IXCommon answer;
  ASSERT_TRUE(answer.ReadInitIXStr("", text));
  EXPECT_EQ(answer.GetFieldKeyAt(0), "名称");
  EXPECT_EQ(answer.GetItemValue("名称"), "值");
}

TEST(ScreenRecord, ReadsNamedAnswers) {
  IXCommon answer;
  ASSERT_TRUE(answer.ReadInitIXStr("",
                                   "IX,SPEC=1826,STRUCT=ACL.checkuser\r\n0|好\\srest|2|||\r\n"
                                   "1,Token,令牌,10,2,0,1,0|5,,x|50|\r\n東\\s|own|15=a,5=b#2Cc#233D|\r\n"
                                   "x|second|15=c|\r\n"));
  EXPECT_EQ(answer.GetReturnNo(), 0);
  EXPECT_EQ(answer.GetErrInfo(), "好");
  EXPECT_EQ(answer.GetStructStrID(), "ACL.checkuser");
  EXPECT_EQ(answer.GetItemValue("token"), "東|");
  EXPECT_EQ(answer.GetItemValue("token", false, 2), QString());  // no half characters
  EXPECT_EQ(answer.GetItemValue2(5), "b,c#3D");
  EXPECT_EQ(answer.GetItemValue3(1), "own");
  EXPECT_EQ(answer.GetItemValue2(1), "東|");
  EXPECT_TRUE(answer.MoveNext());
  EXPECT_EQ(answer.GetItemValue2(5), "second");
  EXPECT_EQ(answer.GetItemValue2(15), "c");
  EXPECT_TRUE(answer.MoveToFirst());
  EXPECT_EQ(answer.GetFieldInfoByID(1)["FieldName"].toString(), "令牌");
  EXPECT_TRUE(answer.GetItemValue("nothing").isNull());
  EXPECT_EQ(IXCommon().GetReturnNo(), -1);
}

TEST(ScreenRecord, TradingAnswersReachPagesWhole) {
  const QString text = "0|9|ok||\r\nF140|代码|1|F141|名称|1|\r\n600000|東a\\sb|\r\n600001|x\\ny|\r\n";
  IXCommon answer;
  ASSERT_TRUE(answer.ReadInitHttp5XStr("0", text));
  EXPECT_EQ(answer.GetTotalReturn(), 9);
  EXPECT_EQ(answer.GetItemValue2(141), "東a|b");

  const auto json = VyrJsonDataRecv::unpackJsonDataRecvArray(IXCommon::GetJsonStrHttp5XStr(text));
  ASSERT_TRUE(json);
  EXPECT_EQ(json->headInfo.Num, 2);  // the rows that are there, not those of the whole query
  EXPECT_EQ(json->headInfo.errorInfo, "ok");
  EXPECT_EQ(json->fieldNames, QStringList({"F140", "F141"}));
  EXPECT_EQ(json->getValue(0, "F141").toString(), "東a|b");
  EXPECT_EQ(json->getValue(1, "F141").toString(), "x<br>y");
  EXPECT_FALSE(json->getValue(2, "F141").isValid() || json->getValue(0, "F1").isValid());

  EXPECT_EQ(IXCommon::GetJsonStrHttp5XStr("E|1|x|"), R"([["-1","x","0","","x"],[],[]])");
}

TEST(ScreenRecord, PagesBuildRequests) {
  EXPECT_EQ(IXCommon::GetIXFromJsonStr("9", R"({"a":"x|y","b":12,"c":[1,"z"],"d":null})"),
            "IX,SPEC=2834,STRUCT=9\r\n1,a|2,b|3,c|4,d|\r\nx\\sy|12|[1,\"z\"]||\r\n");
  EXPECT_EQ(IXCommon::GetJsonMIXStr("IX,SPEC=546,STRUCT=9\r\n0||1|||\r\n1,k|\r\n東|\r\n"),
            R"([{"k": "東","@FIELDSEQ": ["k"]}])");
  EXPECT_EQ(IXCommon::UpdateVersionDwordStringFormat(IXCommon::UpdateVersionFormat("6.25.3")), "6.25.3");
}

TEST(JsonAnswer, IsWrittenAsItIsRead) {
  VyrJsonDataRecv answer;
  EXPECT_EQ(answer.toString(), R"([[0,"",0,"","0"],[],[],[]])");
  answer.AddColumn("a");
  answer.AddColumn("b");
  answer.AddRowData(QVariantList{"1", 2});
  answer.AddRowData("text");
  answer.AddRowData(QVariantList{"3", 4});
  EXPECT_EQ(answer.toString(), R"([[0,"",2,"","0"],["a","b"],[],["1",2],["3",4]])");

  const auto read = VyrJsonDataRecv::unpackJsonDataRecvArray(R"([["-7","no",3,"c","P12"],["a"],[],["1"]])");
  ASSERT_TRUE(read);
  EXPECT_EQ(read->headInfo.errorCode, -7);
  EXPECT_EQ(read->headInfo.pos, 0);
  EXPECT_EQ(read->headInfo.posStr, "P12");
  EXPECT_EQ(read->getValue(0, "a").toString(), "1");
  EXPECT_EQ(VyrJsonDataRecv::unpackJsonDataRecv(R"([[0],["a"],[],[["1"],["2"]]])")->getValue(1, "a").toString(), "2");
  EXPECT_TRUE(VyrJsonDataRecv::unpackJsonDataRecvArray(R"([[0],["a"],[],[]])")->data.isEmpty());
  EXPECT_FALSE(VyrJsonDataRecv::unpackJsonDataRecvArray("{}") || VyrJsonDataRecv::unpackJsonDataRecvArray("["));
}
