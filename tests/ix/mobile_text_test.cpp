/*
 * Checks the line forms of CIXCommon records: requests such as F1=a&F2=b and answers whose cells
 * end in |. loaded turns a text into a record and saved gives its text again, so a test can
 * compare the two byte for byte. The values of trickyValues put separators, escapes and line ends
 * inside the cells.
 */
#include "ix/mobile_text.h"

#include <gtest/gtest.h>

#include "foundation/text/gbk.h"
#include "ix/record.h"
#include "ix/record_texts.h"

namespace {

CIXCommon loaded(bool request, std::string_view text, bool utf8 = false) {
  CIXCommon record;
  EXPECT_TRUE(record.LoadFromMOBIX(request, "0", text, utf8)) << text;
  return record;
}

std::string saved(const CIXCommon& record, bool request) {
  std::string text;
  EXPECT_TRUE(record.SaveToMIX(request, text));
  return text;
}

}  // namespace

TEST(IxLineForm, NoValueOfARequestBecomesAnotherField) {
  std::string line;
  std::uint16_t fieldId = 0;
  // Fields count from 1: the first value gives F1=, the next &F2=. An empty value still gets its
  // field, so the counts below must agree.
  for (const std::string& value : trickyValues())
    line += (fieldId ? "&F" : "F") + std::to_string(fieldId + 1) + '=' + ix::lineValue(value), ++fieldId;

  const CIXCommon record = loaded(true, line + "\r\n");
  EXPECT_EQ(saved(record, true), line + "\r\n");
  const auto fields = ix::fieldsOfLine(line);
  ASSERT_EQ(fields.size(), trickyValues().size());
  ASSERT_EQ(record.GetFieldNum(), trickyValues().size());
  for (size_t i = 0; i < fields.size(); ++i) {
    EXPECT_EQ(fields[i], std::pair(std::uint16_t(i + 1), trickyValues()[i]));
    EXPECT_EQ(record.GetItemValueByExtIndex(i)->view(), trickyValues()[i]);
  }
}

TEST(IxLineForm, ReadsRequestsOfOtherWriters) {
  // The blank line is no row, and neither the blanks around F1 nor the empty part in && do harm.
  // %20 is read as a blank.
  CIXCommon record = loaded(true, " F1 = a&F2=b%20c&&F3\r\n\r\nF1=d");
  EXPECT_EQ(record.GetDataLineCount(), 2u);
  EXPECT_EQ(*record.GetItemValueFromID(2), "b c");
  EXPECT_TRUE(record.MoveToLine(2));
  EXPECT_EQ(*record.GetItemValueFromID(1), "d");

  std::string tooMany;
  for (int i = 1; i <= 129; ++i) tooMany += "F" + std::to_string(i) + "=x&";
  EXPECT_FALSE(CIXCommon().LoadFromMOBIX(true, "0", tooMany));
}

// An answer crosses to the screens as one text: nothing may change when that is converted to UTF-8.
TEST(IxLineForm, AnswersKeepEveryValueInBothCodePages) {
  auto values = trickyValues();
  for (auto& value : values) value.erase(0, value.find_first_not_of(' '));  // this form has no leading blanks
  std::string fields, row;
  for (size_t i = 1; i <= values.size(); ++i) {
    // The second byte of 東 is that of |, so a reader that splits by bytes would cut this name in
    // two.
    fields += "F" + std::to_string(i) + "|" + gbk("東名") + "|1|";
    row += ix::escape(values[i - 1], ix::EscapeBy::gbkCharacter) + '|';
  }
  const std::string text = "0|2|" + gbk("東") + "|\r\n" + fields + "\r\n" + row + "\r\n" + row + "\r\n";
  const CIXCommon inGbk = loaded(false, text);
  // This record gets only the UTF-8 conversion of what the first one saved, so names, message and
  // values must all survive the change of code page.
  const CIXCommon inUtf8 = loaded(false, clibMultiByteToUtf8(saved(inGbk, false)), true);
  EXPECT_EQ(saved(inGbk, false), text);
  EXPECT_EQ(saved(inUtf8, false), clibMultiByteToUtf8(text));
  for (const CIXCommon* record : {&inGbk, &inUtf8}) {
    EXPECT_EQ(record->GetTotalReturn(), 2);
    EXPECT_EQ(record->GetErrmsg()->view(), gbk("東"));
    EXPECT_EQ(record->GetFieldInfoAt(0)->name.view(), gbk("東名"));
    for (size_t i = 0; i < values.size(); ++i) EXPECT_EQ(record->GetItemValueByExtIndex(i)->view(), values[i]) << i;
  }
}

TEST(IxLineForm, SkipsBlanksBeforeCells) {
  const CIXCommon record = loaded(false, "0|1||\r\nF1|a|1|F2|b|1|\r\n  600000|\tx y|\r\n");
  EXPECT_EQ(*record.GetItemValueByExtIndex(0), "600000");
  EXPECT_EQ(*record.GetItemValueByExtIndex(1), "x y");
}

TEST(IxLineForm, WideAnswersLoadInBothCodePages) {
  std::string text = "0|0||\r\n";
  // Each name has ten characters, 20 bytes in GBK but 30 in UTF-8, so the names alone take 2700
  // bytes.
  for (int i = 1; i <= 90; ++i) text += "F" + std::to_string(i) + "|一二三四五六七八九十|1|";
  EXPECT_EQ(loaded(false, text + "\r\n", true).GetFieldNum(), 90u);
}

TEST(IxLineForm, HeadsTellFailures) {
  const CIXCommon failed = loaded(false, "E|5|x|");
  // After E the number is given as a negative: 5 becomes -5, while -1 below stays as it is.
  EXPECT_EQ(failed.GetReturnNo(), -5);
  EXPECT_EQ(*failed.GetErrmsg(), "x");
  EXPECT_EQ(saved(failed, false), "E|5|x|");
  EXPECT_EQ(saved(loaded(false, "I|0||"), false), "I|0||");
  EXPECT_EQ(loaded(false, "E|-1|x|").GetReturnNo(), -1);
  EXPECT_EQ(loaded(false, "-7|0|text").GetReturnNo(), -7);
  EXPECT_EQ(loaded(false, "0|0||\r\nFsKHH|x|1|").GetFieldIDAt(0), 120);
}
