/*
 * Checks CIXCommon from both ends: the exact text that a writer makes, and what a reader gets from
 * such text. A writer is opened by a CreateStructTo...Write call, takes values, closes each row
 * with AddEOL and ends with SetEOR for a request or SetReturn for an answer. A reader is opened on
 * a whole text and moves from row to row. Further tests carry values from an answer to the next
 * request through a cache or a cookie store.
 */
#include "ix/record.h"

#include <gtest/gtest.h>

#include "ix/record_texts.h"
#include "support/test_folders.h"

using namespace std::string_literals;

namespace {

// An answer of version 2 with field definitions, as a server writes it.
std::string answer(const std::vector<std::vector<std::string>>& rows, std::string_view nextPage = "") {
  // The columns are added before the rows, and SetReturn3 ends the answer with the row count in
  // its summary. 0x912 is 2322, the SPEC that the requests below carry.
  CIXCommon record;
  record.CreateStructToHostWrite("203", 1 << 20, 0x912);
  for (const int fieldId : {140, 141}) {
    const ix::FieldInfo info{.fieldId = std::uint16_t(fieldId), .name = TClibStr::FromUTF8("代码"), .showFlag = 1};
    record.AddFieldDynamic(info.fieldId, &info);
  }
  for (const auto& row : rows) {
    for (const std::string& value : row) record.AddItemValue(value);
    record.AddEOL();
  }
  EXPECT_TRUE(record.SetReturn3(0, "", int(rows.size()), "", nextPage));
  return record.GetBuffer();
}

}  // namespace

TEST(IxRequest, HasItsLinesByteForByte) {
  CIXCommon record;
  ASSERT_TRUE(record.CreateStructToNodeWrite(1122, 256));
  ASSERT_TRUE(record.SetItemValue(123, "A1") && record.SetItemLongValue(125, 0));
  // SetEOR puts the header and the column line in front; until then GetBuffer gives the rows
  // alone.
  ASSERT_TRUE(record.AddEOL() && record.SetEOR());
  EXPECT_EQ(record.GetBuffer(), "IX,SPEC=2322,STRUCT=1122\r\n123|125|\r\nA1|0|\r\n");
  EXPECT_EQ(record.GetBufferSize(), record.GetDataLen() + 1);

  // Opening the record again starts it afresh: nothing of the first request may show in the second
  // text.
  ASSERT_TRUE(record.CreateStructToNodeWrite(1122, 256));
  record.ModifyPkgOpt(ix::option::keys, 0);
  ASSERT_TRUE(record.AddFieldDynamic(123, nullptr, "khh") && record.AddFieldDynamic(125, nullptr, "lx"));
  // Keys are matched without regard to case, so KHH finds khh. The added keys option raises SPEC
  // by 512, from 2322 to 2834.
  ASSERT_TRUE(record.SetItemValue("KHH", "A1") && record.SetItemLongValue("lx", 0));
  ASSERT_TRUE(record.AddEOL() && record.SetEOR());
  EXPECT_EQ(record.GetBuffer(), "IX,SPEC=2834,STRUCT=1122\r\n123,khh|125,lx|\r\nA1|0|\r\n");
}

TEST(IxRequest, OnlyTheFirstRowAddsColumns) {
  CIXCommon record;
  ASSERT_TRUE(record.CreateStructToNodeWrite("9", 256));
  // Setting 125 twice in the open row replaces 1 by long and keeps its place before 123.
  EXPECT_TRUE(record.SetItemValue(125, "1") && record.SetItemValue(123, "2") && record.SetItemValue(125, "long"));
  EXPECT_TRUE(record.AddEOL());
  EXPECT_FALSE(record.SetItemValue(7, "x"));
  EXPECT_FALSE(record.SetItemValue("key", "x"));  // this record carries no keys
  // The refused calls don't spoil the record. This row doesn't set 125, so that cell is empty:
  // |3|.
  EXPECT_TRUE(record.SetItemValue(123, "3") && record.AddEOL() && record.SetEOR());
  EXPECT_EQ(record.GetBuffer(), "IX,SPEC=2322,STRUCT=9\r\n125|123|\r\nlong|2|\r\n|3|\r\n");
}

TEST(IxRequest, SaysWhenItDoesNotFit) {
  CIXCommon record;
  ASSERT_TRUE(record.CreateStructToNodeWrite("9", 12));
  EXPECT_TRUE(record.SetItemValue(1, "123456789"));
  // Nine characters fit into a size of 12 and ten don't. After this error AddEOL and InitBuffer
  // are refused too, until the record is opened again.
  EXPECT_FALSE(record.SetItemValue(1, "1234567890"));
  EXPECT_EQ(record.GetFatalError(), ix::FatalError::noRoom);
  EXPECT_FALSE(record.AddEOL() || record.InitBuffer());

  ASSERT_TRUE(record.CreateStructToNodeWrite("9", 1 << 20));
  // Room isn't the limit here: the buffer has 1048576 bytes, but a single value of 65535 is too
  // long.
  EXPECT_FALSE(record.SetItemValue(1, std::string(65535, 'x')));
  EXPECT_EQ(record.GetFatalError(), ix::FatalError::valueTooLong);
}

TEST(IxRecord, KeepsEveryValue) {
  const TestFolders folders;
  for (const bool secure : {false, true}) {
    CIXCommon request;
    ASSERT_TRUE(request.CreateStructToNodeWrite("9", 1 << 16));
    std::uint16_t fieldId = 0;
    for (const std::string& value : trickyValues()) ASSERT_TRUE(request.SetItemValue(++fieldId, value, secure));
    // The attachment has a | and a line end of its own. They must not be read as another row,
    // hence the count of 1 below.
    ASSERT_TRUE(request.AddEOL() && request.SetAttachAndEOR("bytes|\r\n"));

    CIXCommon read;
    ASSERT_TRUE(read.CreateStructToHostRead("", request.GetBuffer()));
    EXPECT_EQ(read.GetStructID(), "9");
    EXPECT_EQ(read.GetDataLineCount(), 1u);
    EXPECT_EQ(read.GetAttachment(), "bytes|\r\n");
    ASSERT_EQ(read.GetFieldNum(), trickyValues().size());
    for (size_t i = 0; i < trickyValues().size(); ++i)
      EXPECT_EQ(read.GetItemValueByExtIndex(i, secure)->view(), trickyValues()[i]) << i;
  }
}

TEST(IxRecord, SecureValuesHaveTheFormThatPeersRead) {
  const TestFolders folders;
  CIXCommon record;
  ASSERT_TRUE(record.CreateStructToNodeWrite("9", 256));
  ASSERT_TRUE(record.SetItemValue(1, "", true) && record.SetItemValue(2, "123456", true) &&
              record.SetItemValue(3, "1234567", true));
  // A round trip can't show a change that writer and reader share, so this compares with fixed
  // text. An empty value takes 12 characters, just as 123456 does, while 1234567 takes 24.
  EXPECT_EQ(record.GetBuffer(), "9LHe4/Z2uw0=|9sVGGFcNDCg=|iHsAEFwxVq68Rd1YFsyDDA==|");
}

TEST(IxAnswer, ReadsSummaryAndRows) {
  CIXCommon read;
  ASSERT_TRUE(read.CreateStructToNodeRead("", answer({{"600000", "A"}, {"600001", "B"}}, "20")));
  EXPECT_EQ(read.GetReturnNo(), 0);
  EXPECT_EQ(read.GetTotalReturn(), 2);
  // The answer was written with 20 as its next page, and the reader gives P20.
  EXPECT_EQ(read.GetNextPageID(), "P20");
  EXPECT_EQ(read.GetFieldInfoByID(141)->name, TClibStr::FromUTF8("代码"));
  std::string codes;
  // MoveNext gives false after the second row and leaves the record on no row, so the same field
  // has no value afterwards.
  for (bool more = read.MoveToLine(1); more; more = read.MoveNext()) codes += read.GetItemValueFromID(140)->view();
  EXPECT_EQ(codes, "600000600001");
  EXPECT_FALSE(read.GetItemValueFromID(140));
  EXPECT_FALSE(read.MoveToLine(3));
  EXPECT_FALSE(read.GetItemValueFromID(999));
}

TEST(IxAnswer, FillingAfterTheLastLineIsNoRow) {
  CIXCommon read;
  ASSERT_TRUE(read.CreateStructToNodeRead("", answer({{"600000", "A"}}) + "\0\0\0"s));
  EXPECT_EQ(read.GetDataLineCount(), 1u);
  // An opened record stands on its first row, so no MoveToLine is needed here.
  EXPECT_EQ(*read.GetItemValueFromID(141), "A");
  EXPECT_FALSE(read.MoveNext());
}

TEST(IxAnswer, CanBeReadWhereItWasWritten) {
  CIXCommon record;
  ASSERT_TRUE(record.CreateStructToHostWrite("9", 100, 0x912));
  record.ModifyPkgOpt(0, ix::option::fieldInfos);
  ASSERT_TRUE(record.AddField("7") && record.AddItemValue("x") && record.AddEOL() && record.SetReturn(0));
  // The first argument adds options and the second takes them away, as in ModifyPkgOpt. The writer
  // becomes a reader of its own buffer.
  record.ModifyAccessOpt(ix::access::read, ix::access::write);
  EXPECT_EQ(record.GetReturnNo(), 0);
  EXPECT_EQ(*record.GetItemValueFromID(7), "x");
}

TEST(IxAnswer, WithoutRowsGivesNoValues) {
  CIXCommon read;
  ASSERT_TRUE(read.CreateStructToNodeRead("", "IX,SPEC=1314,STRUCT=9\r\n-1|no such account|0|||\r\n\r\n"));
  EXPECT_EQ(read.GetReturnNo(), -1);
  EXPECT_EQ(*read.GetErrmsg(), "no such account");
  EXPECT_FALSE(read.HasMoreLines() || read.MoveToLine(1));
}

TEST(IxAnswer, ThatCouldNotBeWrittenSaysSo) {
  CIXCommon record;
  ASSERT_TRUE(record.CreateStructToHostWrite("9", 100, 0x912));
  record.ModifyPkgOpt(0, ix::option::fieldInfos);
  ASSERT_TRUE(record.AddField("7"));
  EXPECT_FALSE(record.AddItemValue(std::string(100, 'x')));
  // SetReturn succeeds although the value didn't fit: it gives -2 and a message in place of the 0,
  // leaves no row and clears the error. The peer gets a complete answer that tells of the failure.
  EXPECT_TRUE(record.SetReturn(0));
  EXPECT_EQ(record.GetFatalError(), ix::FatalError::none);
  EXPECT_EQ(record.GetBuffer(), "IX,SPEC=2338,STRUCT=9\r\n" + gbk("-2|数据字典缓冲区溢出!(1)|0|||") + "\r\n7|\r\n");
}

TEST(IxReading, TakesWhatPeersWrite) {
  // An empty STRUCT leaves the id that was given to the call. The names in the header may be in
  // lower case and in either order, and the last id has 31 characters.
  const struct {
    const char* text;
    const char* structId;
    int fieldId;
    const char* key;
  } cases[] = {
      {"IX,SPEC=18,STRUCT=\n17|\nv|\n", "given", 17, nullptr},             // lines end in "\n"
      {"IX,SPEC=530,STRUCT=9\r\n 17 , name|\r\nv|\r\n", "9", 17, "name"},  // keys, with blanks
      {"IX,struct=abcdefghijklmnopqrstuvwxyzabcde,spec=18\r\n17|\r\nv|\r\n", "abcdefghijklmnopqrstuvwxyzabcde", 17,
       nullptr},
  };
  for (const auto& [text, structId, fieldId, key] : cases) {
    CIXCommon record;
    ASSERT_TRUE(record.CreateStructToHostRead("given", text)) << text;
    EXPECT_EQ(record.GetStructID(), structId);
    EXPECT_EQ(record.GetFieldIDAt(0), fieldId);
    EXPECT_EQ(record.GetFieldKeyAt(0).value_or(""), key ? key : "");
    EXPECT_EQ(*record.GetItemValueByExtIndex(0), "v") << text;
  }
}

TEST(IxReading, RefusesDamagedHeaders) {
  std::string many;
  for (int i = 0; i < 129; ++i) many += "1|";
  // Each text breaks one rule: no header, no column line, an item without =, a SPEC of 3, a field
  // id of 0 or x, 129 columns, or ix in lower case. The SPEC of 18 is not the reason, as the test
  // above reads it.
  for (const std::string& text :
       {""s, "IX,SPEC=18"s, "IX,SPEC\r\n1|\r\n"s, "IX,STRUCT\r\n1|\r\n"s, "IX,SPEC=3\r\n1|\r\n"s,
        "IX,SPEC=18\r\n0|\r\n"s, "IX,SPEC=18\r\nx|\r\n"s, "IX,SPEC=18\r\n" + many + "\r\n", "ix,SPEC=18\r\n1|\r\n"s}) {
    CIXCommon record;
    EXPECT_FALSE(record.CreateStructToHostRead("9", text)) << text;
    EXPECT_FALSE(record.GetItemValueByExtIndex(0));
  }
}

// Whatever is cut or claimed, nothing is read outside of the text.
TEST(IxReading, SurvivesEveryCut) {
  // The Chinese characters have two bytes each, so some of the cuts fall inside a character.
  const std::string whole = answer({{"a\\b", "c|d"}, {"e", gbk("東誠")}}) + "\0attached\x08\0\0\0\x0C"s;
  for (size_t length = 0; length <= whole.size(); ++length) {
    // The second tail claims an attachment of 4294967295 bytes, far more than the text has.
    for (const char* tail : {"", "\xFF\xFF\xFF\xFF\x0C"}) {
      CIXCommon record;
      // A cut text may be refused, but one that is accepted must stand every reading call below.
      // The rows have two columns, so the third index is past their end.
      if (!record.CreateStructToNodeRead("9", whole.substr(0, length) + tail)) continue;
      record.GetAttachment();
      record.GetErrmsg();
      for (bool more = record.MoveToLine(1); more; more = record.MoveNext())
        for (size_t column = 0; column < 3; ++column) record.GetItemValueByExtIndex(column);
    }
  }
}

TEST(IxRecord, HoldsRecordsInItsValues) {
  const std::string fields = "\x7B\0\x7D\0"s;  // 123, 125
  CIXCommon outer;
  ASSERT_TRUE(outer.CreateStructToNodeWrite("9", 4096));
  ASSERT_TRUE(outer.SetItemLongValue(1240, 1122) && outer.SetItemBinaryValue(1241, fields, false, true));
  // This text has | and line ends of its own, which must not break the row of the outer record.
  const char* inner = "IX,SPEC=50,STRUCT=1122\r\n0||1|||\r\n123|125|\r\nA1|0|\r\n";
  ASSERT_TRUE(outer.SetItemBinaryValue(1242, inner, false, false));
  ASSERT_TRUE(outer.AddEOL() && outer.SetEOR());
  CIXCommon read, child;
  ASSERT_TRUE(read.CreateStructToHostRead("", outer.GetBuffer()));
  ASSERT_TRUE(read.GetItemIXCommonValueFromID(0, 0, true, child));
  EXPECT_EQ(child.GetStructID(), "1122");
  EXPECT_EQ(*child.GetItemValueFromID(123), "A1");
}

TEST(IxRecord, SendsCacheFieldsAndCookiesAgain) {
  CWtCache cache;
  CIXCommon answer(nullptr, &cache);
  // The summary brings the cookies 12=abc and 13=, and x is skipped as it has no =. Column 50 ends
  // in 1 and is cached; 51 ends in 0 and is not.
  ASSERT_TRUE(answer.CreateStructToNodeRead(
      "", "IX,SPEC=1058,STRUCT=9\r\n0||1|12=abc&x&13=||\r\n50,,,10,2,0,1,1|51,,,10,2,0,1,0|\r\nkept|not|\r\n"));
  ASSERT_TRUE(answer.SaveCacheFieldsNow());

  CIXCommon request(nullptr, &cache);
  ASSERT_TRUE(request.CreateStructToNodeWrite("9", 256));
  // The request's own column comes first, then the cookies, then the cached field: 1, 12, 13, 50.
  ASSERT_TRUE(request.SetItemValue(1, "v") && request.SetCacheAndCookiesItems());
  ASSERT_TRUE(request.AddEOL() && request.SetEOR());
  EXPECT_EQ(request.GetBuffer(), "IX,SPEC=2322,STRUCT=9\r\n1|12|13|50|\r\nv|abc||kept|\r\n");
}

TEST(IxRecord, ACookieStoreTakesEachIdOnceWhileItHasRoom) {
  CookieStore store{.bytes = {}, .capacity = 19};
  CIXCommon answer(nullptr, nullptr, &store);
  ASSERT_TRUE(answer.CreateStructToNodeRead(
      "", "IX,SPEC=1058,STRUCT=9\r\n0||1|12=abc&x&13=||\r\n50,,,10,2,0,1,1|\r\nkept|\r\n"));
  ASSERT_TRUE(answer.SaveCacheFields());  // opening has saved the cookies
  // An entry is an id and a length of two bytes each, lowest first, then the value: 7 bytes for
  // abc, 4 for the empty one and 8 for kept, just the 19 of the capacity. Octal 14, 15 and 62 are
  // 12, 13 and 50.
  EXPECT_EQ(store.bytes, std::string("\14\0\3\0abc\15\0\0\0\62\0\4\0kept", 19));
  EXPECT_FALSE(answer.SaveCacheFields());
  EXPECT_TRUE(answer.SaveCacheFields(true));
  // Even an empty value needs four bytes, and none are left.
  EXPECT_FALSE(store.Add(14, "", true));

  CIXCommon request(nullptr, nullptr, &store);
  ASSERT_TRUE(request.CreateStructToNodeWrite("9", 256) && request.SetCacheAndCookiesItems() && request.AddEOL());
  EXPECT_EQ(request.GetBuffer(), "abc||kept|\r\n");
  EXPECT_FALSE(request.SetItemValue(7, "too late for a new column"));
  EXPECT_EQ(request.GetLastError(), ix::LastError::noSuchField);
  EXPECT_FALSE(request.AddItemValue("no answer"));
  EXPECT_EQ(request.GetLastError(), ix::LastError::notAllowed);
  // The last entry now claims four bytes but has three, and the call refuses such a store.
  store.bytes.pop_back();
  EXPECT_FALSE(request.SetCacheAndCookiesItems());
}

TEST(IxRecord, ADictionaryCarriesItsTailValues) {
  CIXDict dictionary;
  // The three values lie at bytes 4, 6 and 8, lowest byte first.
  ASSERT_TRUE(dictionary.ImportDictBuf(std::string("\0\0\0\0\1\0\2\0\3\0\0\0\0\0\0\0", 16), true));
  EXPECT_EQ(std::tuple(dictionary.GetFirstTail(), dictionary.GetSecondTail(), dictionary.GetThirdTail()),
            std::tuple(1, 2, 3u));
}

TEST(IxRecord, CallersMayWriteControlBytesInHex) {
  CIXCommon record;
  ASSERT_TRUE(record.CreateStructToNodeWrite("9", 256));
  record.ModifyAccessOpt(ix::access::hexEscapes, 0);
  // The second byte of 誠 is that of a backslash and must count as part of the character, not as
  // the start of an escape. An escape has two digits, so \0AB is a line feed and a B.
  ASSERT_TRUE(record.SetItemValue(1, gbk("誠") + "\\0d\\0AB") && record.AddEOL() && record.SetEOR());
  EXPECT_TRUE(record.GetBuffer().ends_with("\\\\\\r\\nB|\r\n"));

  CIXCommon read;
  ASSERT_TRUE(read.CreateStructToHostRead("", record.GetBuffer()));
  read.ModifyAccessOpt(ix::access::hexEscapes, 0);
  // The digits come back as capitals: \0d was given and \0D is read.
  EXPECT_EQ(read.GetItemRawBinaryValueByExtIndex(0), gbk("誠") + "\\0D\\0AB");
}
