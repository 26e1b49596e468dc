#include <gtest/gtest.h>

#include <cstring>

#include "foundation/threads/message_buffers.h"

namespace {

class MessageBuffers : public ::testing::Test, public CMessageBuffers {
 protected:
  MessageBuffers() {
    SetPoolBaseSize(65536);
    SetPoolLimits(0, 10000);
    ResetPools();
  }
  void OnMemoryLevel(int before, int now) override { levels.push_back({before, now}); }

  std::vector<std::pair<int, int>> levels;
};

}  // namespace

TEST_F(MessageBuffers, ChooseTheSmallestPoolWithATenthToSpare) {
  struct Case {
    uint32_t size;
    std::optional<int> pool;
  };
  for (const auto& [size, pool] : std::initializer_list<Case>{{900, 0},
                                                              {1000, 1},
                                                              {60'000, 3},
                                                              {70'000, BUFSLOT::kHeap},
                                                              {6'000'000, {}},
                                                              {390'451'573, {}},
                                                              {0xFFFFFFFF, {}}})
    EXPECT_EQ(SelectPool(size), pool) << size;

  SetPoolBaseSize(1000);
  for (const auto& [pool, size] : {std::pair{0, 16u}, {1, 64u}, {2, 252u}, {3, 1000u}, {4, 2000u}, {5, 0u}})
    EXPECT_EQ(GetPoolElementSize(pool), size) << pool;
}

TEST_F(MessageBuffers, KeepTheirBytesWhenTheyMove) {
  BUFSLOT slot = AllocBuffer(100);
  ASSERT_TRUE(slot.buffer);
  EXPECT_EQ(slot.pool, 0);
  EXPECT_EQ(slot.capacity, 1024u);
  std::memset(slot.buffer, 7, 800);
  const auto keeps = [&] {
    return std::all_of(slot.buffer, slot.buffer + 800, [](std::byte b) { return b == std::byte(7); });
  };
  EXPECT_TRUE(ShrinkBuffer(slot, 10));
  for (const auto& [size, pool] :
       {std::pair{3000u, 1}, {200'000u, BUFSLOT::kHeap}, {400'000u, BUFSLOT::kHeap}, {50'000u, 3}}) {
    EXPECT_TRUE(EnsureBuffer(slot, size, 800)) << size;
    EXPECT_EQ(slot.pool, pool);
    EXPECT_GE(slot.capacity, size);
    EXPECT_TRUE(keeps()) << size;
  }
  EXPECT_FALSE(EnsureBuffer(slot, 6'000'000, 800));
  EXPECT_FALSE(MoveBuffer(slot, 0, 2000)) << "more to keep than the small pool holds";
  EXPECT_TRUE(keeps());
  EXPECT_EQ(GetPool(0)->GetUsedCount(), 0);
  EXPECT_EQ(GetPool(1)->GetUsedCount(), 0);
  FreeBuffer(slot);
  FreeBuffer(slot);
  EXPECT_EQ(GetPool(3)->GetUsedCount(), 0);
}

TEST_F(MessageBuffers, EndAtTheirLimits) {
  SetPoolHeapLimit(0);  // whole megabytes are refused
  BUFSLOT slot = AllocBuffer(100);
  EXPECT_TRUE(slot.buffer);
  EXPECT_FALSE(AllocBuffer(50'000).buffer);
  EXPECT_FALSE(EnsureBuffer(slot, 50'000, 100));
  EXPECT_EQ(slot.pool, 0) << "stays as it was";
  FreeBuffer(slot);

  SetPoolHeapLimit(-1);
  THeapList* const few =
      NewHeapList("few", {.flags = 1 | 16, .elementsPerBlock = 10, .elementSize = 8, .maxElements = 95});
  EXPECT_EQ(few->GetMaxCount(), 100);
  std::vector<void*> taken;
  for (int i = 0; i < 45; ++i) taken.push_back(few->Alloc());
  EXPECT_TRUE(CheckMemoryLevel());
  EXPECT_FALSE(CheckMemoryLevel());
  while (void* const element = few->Alloc()) taken.push_back(element);
  EXPECT_EQ(taken.size(), 100u);
  EXPECT_TRUE(CheckMemoryLevel());
  EXPECT_EQ(levels, (std::vector<std::pair<int, int>>{{-1, 2}, {2, 5}}));

  int foreign;
  few->Free(&foreign);
  few->Free(taken[3]);
  few->Free(taken[3]);
  EXPECT_EQ(few->GetUsedCount(), 99);
  EXPECT_EQ(few->GetFreeCount(), 1);
  EXPECT_EQ(GetHeapListInfo().back().name, "few");
  DeleteHeapList(few);
  EXPECT_EQ(GetHeapListInfo().size(), 5u);
}
