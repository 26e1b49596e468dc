/*
 * Checks that the pages of one answer join into a single record. Each test writes page texts with
 * page, reads them with opened, adds them in order with MergeTo, and opens the joined text again
 * to count its rows.
 */
#include "ix/page_merge.h"

#include <gtest/gtest.h>

#include "ix/record.h"

namespace {

std::string page(int first, int last, const std::string& nextPage, const std::string& fields = "1|") {
  std::string text = "IX,SPEC=34,STRUCT=204\r\n0||45||" + nextPage + "|\r\n" + fields + "\r\n";
  for (int row = first; row <= last; ++row) text += std::to_string(row) + "|\r\n";
  return text;
}

CIXCommon opened(const std::string& text) {
  CIXCommon record;
  EXPECT_TRUE(record.CreateStructToNodeRead("", text));
  return record;
}

}  // namespace

TEST(IxPages, KeepEveryRowInOrder) {
  ix::MergedPages pages;
  ASSERT_TRUE(opened(page(1, 20, "P20")).MergeTo(pages));
  ASSERT_TRUE(opened(page(21, 40, "P40")).MergeTo(pages));
  // The refused page must leave the others as they were: the same rows are merged right after it,
  // and 45 are expected in all.
  EXPECT_FALSE(opened(page(41, 45, "", "2|")).MergeTo(pages));  // other columns
  ASSERT_TRUE(opened(page(41, 45, "")).MergeTo(pages));

  CIXCommon merged = opened(pages.text());
  EXPECT_EQ(merged.GetDataLineCount(), 45u);
  EXPECT_EQ(merged.GetNextPageID(), "");
  int row = 0;
  for (bool more = merged.MoveToLine(1); more; more = merged.MoveNext())
    EXPECT_EQ(merged.GetItemValueFromID(1)->view(), std::to_string(++row));
  EXPECT_EQ(row, 45);
}

TEST(IxPages, JoinAttachments) {
  ix::MergedPages pages;
  // The length of the attachment in four bytes, lowest first, then 0C. The explicit 5 keeps the
  // zero bytes in the string.
  const std::string end("\x02\0\0\0\x0C", 5);
  ASSERT_TRUE(opened(page(1, 1, "") + '\0' + "ab" + end).MergeTo(pages));
  ASSERT_TRUE(opened(page(2, 2, "") + '\0' + "cd" + end).MergeTo(pages));
  const CIXCommon merged = opened(pages.text());
  EXPECT_EQ(merged.GetDataLineCount(), 2u);
  EXPECT_EQ(merged.GetAttachment(), "abcd");
}
