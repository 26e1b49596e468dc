/*
 * Checks the bytes of a CPolymer block, by filling one and attaching its block to another, and the
 * order and limits of CWtCache.
 */
#include "ix/tagged_items.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

TEST(TaggedItems, HaveTheirLayout) {
  // The block has one byte for the count and five for each place, a tag and a length, with places
  // added four at a time. Empty it takes 1 + 4 * 5 = 21 bytes, with 16 bytes of data 37. A fifth
  // item adds 20 for places and 1 for x, which makes 58; three more bytes would pass 60.
  CPolymer items(60);
  EXPECT_EQ(items.GetUsedSize(), 21u);
  for (const char tag : {1, 2, 3, 4}) EXPECT_TRUE(items.SetItem(std::uint8_t(tag), "abcd"));
  EXPECT_EQ(items.GetUsedSize(), 37u);
  EXPECT_TRUE(items.SetItem(9, "x"));
  EXPECT_EQ(items.GetUsedSize(), 58u);
  EXPECT_FALSE(items.SetItem(10, "xyz"));
  EXPECT_TRUE(items.SetItem(2, ""));

  const std::string block = items.GetBlock();
  EXPECT_EQ(block.size(), items.GetUsedSize());
  EXPECT_EQ(block.substr(0, 11), "\x05\x01\x04\0\0\0\x02\0\0\0\0"s);
  EXPECT_TRUE(block.ends_with("abcdabcdabcdx"));

  CPolymer read;
  ASSERT_TRUE(read.Attach(block));
  EXPECT_EQ(read.GetItem(4), "abcd");
  EXPECT_EQ(read.GetItem(2), "");
  EXPECT_FALSE(read.HasItem(5));
  EXPECT_EQ(read.GetBlock(), block);
}

TEST(TaggedItems, RefuseBlocksThatDoNotAddUp) {
  CPolymer items;
  ASSERT_TRUE(items.SetString(7, "abcdefgh", 5));
  const std::string block = items.GetBlock();
  // The 5 includes the ending zero, so four of the eight characters stay.
  EXPECT_EQ(items.GetItem(7), "abcd\0"s);
  EXPECT_EQ(items.GetString(7), "abcd");
  for (size_t length = 0; length < block.size(); ++length)
    EXPECT_FALSE(items.Attach(block.substr(0, length))) << length;
  EXPECT_FALSE(items.Attach(block + '\0'));
}

TEST(CacheFields, KeepTheirFirstOrder) {
  CWtCache cache;
  EXPECT_TRUE(cache.SetItem(30, "a") && cache.SetItem(20, "") && cache.SetItem(30, "b"));
  EXPECT_FALSE(cache.SetItem(1, std::string(65536, 'x')));
  // Setting 30 again changes its value but not its place.
  EXPECT_EQ(std::vector(cache.begin(), cache.end()), (std::vector<CWtCache::Item>{{30, "b"}, {20, ""}}));
  EXPECT_EQ(cache.GetItem(20), "");
  EXPECT_FALSE(cache.GetItem(1));
}
