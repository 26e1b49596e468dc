#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "foundation/diagnostics/bounded_format.h"
#include "foundation/diagnostics/report.h"

TEST(Report, IsSilentUntilSwitchedOn) {
  testing::internal::CaptureStderr();
  clibVerifyFailed("", 0, "pData!=NULL");
  VerifyReport("a.cpp", 7, "size>0");
  EXPECT_EQ(testing::internal::GetCapturedStderr(), "");

  char* text = nullptr;
  size_t size = 0;
  FILE* stream = open_memstream(&text, &size);
  SetVerifyTrace(true, stream);
  clibVerifyFailed("", 0, "pData!=NULL");
  VerifyReport("a.cpp", 7, "size>0");
  SetVerifyTrace(false);
  fclose(stream);
  EXPECT_THAT(text, testing::AllOf(testing::HasSubstr("CLIBVERIFY: \tFILE: LINE:0 EXCEPTION: pData!=NULL\n"),
                                   testing::HasSubstr("]VERIFY: \tFILE:a.cpp LINE:7 EXCEPTION: size>0\n")));
  free(text);
}

TEST(BoundedFormat, CutsAndTerminates) {
  char buffer[8] = "";
  EXPECT_EQ(clibSnprintf(buffer, 8, "%s", "1234567"), 7);
  EXPECT_EQ(clibSnprintf(buffer, 8, "%s", "12345678"), 7);
  EXPECT_STREQ(buffer, "1234567");
  EXPECT_EQ(clibSnprintfCat(buffer, 8, "%d", 1), 0);
  EXPECT_EQ(clibSnprintf(buffer, 0, "%d", 1), 0);
  EXPECT_EQ(clibSnprintf(buffer, 8, "%.1f", 2.5), 3);
  EXPECT_EQ(clibSnprintfCat(buffer, 8, "%s", "abcdef"), 4);
  EXPECT_STREQ(buffer, "2.5abcd");
}
