/*
 * Builds dictionaries byte by byte and checks that CIXDict imports them, refuses damaged ones, and
 * gives records their columns. The helpers lay out a small field list, which the tests pass to
 * ImportDictBuf before a CIXCommon gets the address of the dictionary. From then on a structure
 * number is enough for the record to find its fields by id. A second form of the buffer, imported
 * with false instead of true, carries arrangements that reorder and rename the columns of an
 * answer.
 */
#include "ix/field_dictionary.h"

#include <gtest/gtest.h>

#include "foundation/bytes/byte_writer.h"
#include "ix/record.h"

namespace {

// The order and widths of these writes are the layout that ImportDictBuf reads, so the two can
// only change together. A name that text() refuses fails the test here.
void writeInfo(foundation::ByteWriter& out, int fieldId, const char* name, int structId = 0, int cached = 0) {
  out.u16(std::uint16_t(fieldId));
  out.zeros(4);
  EXPECT_TRUE(out.text(name, 21));
  out.u8(1);
  out.u8(std::uint8_t(cached));
  out.u16(std::uint16_t(structId));
  out.zeros(4);
}

// Fields 1, 2, 3 with structure 203 of all three, in the field-list form.
std::string fieldList(const char* secondName = "b") {
  foundation::ByteWriter out;
  out.u16(3);
  writeInfo(out, 1, "a");
  writeInfo(out, 2, secondName);
  writeInfo(out, 3, "c");
  out.u16(1);
  // The structure has 3 columns and the number 203, and its columns are the fields 1, 2 and 3.
  for (const int number : {3, 203, 1, 2, 3}) out.u16(std::uint16_t(number));
  return out.take();
}

}  // namespace

TEST(IxDictionary, GivesVersion1RecordsTheirColumns) {
  CIXDict dict;
  size_t used = 0;
  ASSERT_TRUE(dict.ImportDictBuf(fieldList(), true, &used));
  EXPECT_EQ(used, fieldList().size());

  CIXCommon request(&dict);
  ASSERT_TRUE(request.CreateStructToNodeWrite(203, 256));
  ASSERT_TRUE(request.SetItemValue(2, "x") && request.AddEOL() && request.SetEOR());
  // Only field 2 was set, so columns 1 and 3 are written empty, each with its separator.
  EXPECT_EQ(request.GetBuffer(), "|x||\r\n");
  // Field 9 is not a column of structure 203.
  EXPECT_FALSE(request.SetItemValue(9, "x"));

  CIXCommon server(&dict);
  ASSERT_TRUE(server.CreateStructToHostWrite("203", 256, request.GetOptions()));
  // An answer is filled by position: A, B and C go to the fields 1, 2 and 3 without their ids.
  ASSERT_TRUE(server.AddItemValue("A") && server.AddItemValue("B") && server.AddItemValue("C") && server.AddEOL());
  // Called after the row, yet the return number stands in the summary line before it.
  ASSERT_TRUE(server.SetReturn(0));
  EXPECT_EQ(server.GetBuffer(), "0||0|||\r\nA|B|C|\r\n");

  CIXCommon answer(&dict);
  ASSERT_TRUE(answer.CreateStructToNodeRead(203, server.GetBuffer()));
  EXPECT_EQ(answer.GetTotalReturn(), 1);
  EXPECT_EQ(*answer.GetItemValueFromID(3), "C");
  EXPECT_EQ(answer.GetFieldInfoByID(2)->name, "b");

  CIXCommon empty(&dict), strange;
  ASSERT_TRUE(empty.CreateStructToNodeRead(203, "0||0|||\r\n"));
  EXPECT_EQ(empty.GetTotalReturn(), 0);
  EXPECT_FALSE(empty.GetItemValueFromID(1));  // the summary is no row
  // This record was made without a dictionary, so the number 203 tells it nothing. The dictionary
  // of the other one has no structure 204.
  EXPECT_FALSE(strange.CreateStructToNodeRead(203, "0||0|||\r\n"));
  EXPECT_FALSE(empty.CreateStructToNodeWrite(204, 256));
}

TEST(IxDictionary, RefusesWhatIsCutOrDouble) {
  const std::string whole = fieldList();
  // Cuts the buffer at every length from 0 to one byte short. Each cut gets a new dictionary, so
  // none can profit from an earlier import.
  for (size_t length = 0; length < whole.size(); ++length)
    EXPECT_FALSE(CIXDict().ImportDictBuf(whole.substr(0, length), true)) << length;

  CIXDict dict;
  const ix::FieldInfo one{.fieldId = 7, .name = "old"}, other{.fieldId = 7, .name = "new"};
  // Field 7 comes twice with different names: with false the second is refused, with true it is
  // taken.
  EXPECT_TRUE(dict.RegisterFieldInfos({{one}}, false));
  EXPECT_FALSE(dict.RegisterFieldInfos({{other}}, false));
  EXPECT_TRUE(dict.RegisterFieldInfos({{other}}, true));
}

TEST(IxDictionary, ArrangesTheColumnsOfAnswers) {
  for (const bool dropsOthers : {false, true}) {
    foundation::ByteWriter out;
    out.u16(3);  // no structures, with arrangements
    out.u16(0);
    out.u16(1);
    out.u16(77);  // sent with calls
    out.u32(0);
    out.u16(0);
    out.u16(0);
    out.u32(1);
    out.u16(9);
    for (const int number : {0, 2, 0, 1}) out.u32(std::uint32_t(number));
    out.u8(dropsOthers);
    // The two fields that come first, in their new order: 3, then 1. The row A|B|C therefore reads
    // C, A, and B follows only when the others aren't dropped.
    out.u32(2);
    out.u16(3);
    out.u16(1);
    // One field definition follows, which gives field 3 its new name; that field is now the first
    // column.
    out.u32(1);
    writeInfo(out, 3, "renamed");
    CIXDict dict;
    ASSERT_TRUE(dict.ImportDictBuf(out.bytes(), false));
    EXPECT_EQ(dict.GetSecondTail(), 77);

    CIXCommon answer(&dict);
    // The structure argument is empty, so the number 9 comes from the text itself. After the
    // summary, 1|2|3 are the field ids of the columns and A|B|C is the only row.
    ASSERT_TRUE(answer.CreateStructToNodeRead("", "IX,SPEC=1058,STRUCT=9\r\n0||1|||\r\n1|2|3|\r\nA|B|C|\r\n"));
    std::string row;
    for (size_t i = 0; i < answer.GetFieldNum(); ++i) row += answer.GetItemValueByExtIndex(i)->view();
    EXPECT_EQ(row, dropsOthers ? "CA" : "CAB");
    EXPECT_EQ(answer.GetFieldInfoAt(0)->name, "renamed");
  }
}
