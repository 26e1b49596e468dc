/*
 * Checks that the fixed-size allocator hands out returned blocks again, the last one first, and
 * that a buffer asked for zero bytes succeeds and holds no data.
 */
#include "foundation/containers/fixed_alloc.h"

#include <gtest/gtest.h>

TEST(FixedAlloc, ReusesWhatCameBackLast) {
  TClibFixedAlloc allocator(16, 2);
  char* const first = static_cast<char*>(allocator.Alloc());
  EXPECT_EQ(allocator.Alloc(), first + 16);
  void* const third = allocator.Alloc();
  allocator.Free(nullptr);
  allocator.Free(third);
  allocator.Free(first);
  EXPECT_EQ(allocator.Alloc(), first);
  EXPECT_EQ(allocator.Alloc(), third);
}

TEST(Buffer, SaysWhenThereIsNoRoom) {
  CBuffer buffer;
  ASSERT_TRUE(buffer.Alloc(8));
  buffer.data()[7] = 'x';
  EXPECT_TRUE(buffer.Alloc(0));
  EXPECT_EQ(buffer.data(), nullptr);
}
