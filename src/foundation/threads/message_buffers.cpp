#include "foundation/threads/message_buffers.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <new>
#include <utility>

namespace {

constexpr uint32_t kBlockBytes = 1 << 20;
constexpr uint32_t kHeapFallbackLimit = 5 << 20;
constexpr uint32_t kLargestBase = 1 << 30;
constexpr std::array<const char*, CMessageBuffers::kPools> kPoolNames = {"spread-small", "spread-medium",
                                                                         "spread-large", "spread-huge", "spread-swap"};

uint32_t wholeFours(uint32_t size) { return std::max((size + 3) & ~3u, 16u); }

uint32_t elementsPerBlock(uint32_t elementSize) {
  return std::bit_ceil(std::clamp(kBlockBytes / std::max(elementSize, 1u), 1u, 512u));
}

}  // namespace

void CMessageBuffers::SetPoolBaseSize(uint32_t base) {
  baseSize_ = std::min(base, kLargestBase);
  for (int i = 0; i < 4; ++i) pools_[i].elementSize = wholeFours(baseSize_ >> (6 - 2 * i));
  pools_[4].elementSize = 2 * baseSize_;
}

void CMessageBuffers::SetPoolLimits(int reserve, int maximum) {
  for (int i = 0; i < kPools; ++i) SetPoolLimit(i, reserve, maximum);
}

void CMessageBuffers::SetPoolLimit(int pool, int reserve, int maximum) {
  if (pool < 0 || pool >= kPools) return;
  pools_[pool].reserve = reserve;
  pools_[pool].maximum = maximum;
}

void CMessageBuffers::CreatePools() {
  for (int i = 0; i < kPools; ++i) {
    Pool& pool = pools_[i];
    DeleteHeapList(pool.list);
    const uint32_t perBlock = elementsPerBlock(pool.elementSize);
    const uint32_t blocks = (uint32_t(std::max(pool.reserve, 0)) + perBlock - 1) / perBlock;
    pool.list = NewHeapList(kPoolNames[i], {.flags = 16,
                                            .initialBlocks = int(blocks),
                                            .elementsPerBlock = perBlock,
                                            .elementSize = pool.elementSize,
                                            .maxElements = pool.maximum});
  }
}

void CMessageBuffers::ReleasePools() {
  for (Pool& pool : pools_) DeleteHeapList(std::exchange(pool.list, nullptr));
}

uint32_t CMessageBuffers::GetPoolElementSize(int pool) const {
  return pool >= 0 && pool < kPools ? pools_[pool].elementSize : 0;
}

THeapList* CMessageBuffers::GetPool(int pool) const { return pool >= 0 && pool < kPools ? pools_[pool].list : nullptr; }

uint32_t CMessageBuffers::GetPoolBlockSize(int pool) const {
  const THeapList* const list = GetPool(pool);
  return list ? list->GetElementSize() : 0;
}

bool CMessageBuffers::GetPoolUsage(int pool, int& used, int& free, int& maximum) const {
  const THeapList* const list = GetPool(pool);
  used = list ? list->GetUsedCount() : 0;
  free = list ? list->GetFreeCount() : 0;
  maximum = list ? list->GetMaxCount() : 0;
  return list;
}

std::optional<int> CMessageBuffers::ChoosePool(uint32_t size) const {
  const uint64_t roomy = uint64_t(size) * 11 / 10;
  for (int i = 0; i < 4; ++i)
    if (pools_[i].elementSize >= roomy) return i;
  if (pools_[3].elementSize >= size) return 3;
  return std::nullopt;
}

std::optional<int> CMessageBuffers::SelectPool(uint32_t size) const {
  if (const auto pool = ChoosePool(size)) return pool;
  if (size >= kHeapFallbackLimit) return std::nullopt;
  return BUFSLOT::kHeap;
}

BUFSLOT CMessageBuffers::AllocFromPool(int pool) {
  THeapList* const list = GetPool(pool);
  auto* const element = list ? static_cast<std::byte*>(list->Alloc()) : nullptr;
  if (!element) return {};
  return {element, list->GetElementSize(), pool};
}

BUFSLOT CMessageBuffers::AllocBuffer(uint32_t size) {
  BUFSLOT slot;
  EnsureBuffer(slot, size, 0);
  return slot;
}

void CMessageBuffers::FreeBuffer(BUFSLOT& slot) {
  if (slot.pool == BUFSLOT::kHeap)
    delete[] slot.buffer;
  else if (THeapList* const list = GetPool(slot.pool))
    list->Free(slot.buffer);
  slot = {};
}

bool CMessageBuffers::EnsureBuffer(BUFSLOT& slot, uint32_t size, uint32_t keptBytes) {
  return ReserveBuffer(slot, std::max(size, keptBytes), keptBytes);
}

bool CMessageBuffers::ReserveBuffer(BUFSLOT& slot, uint32_t size, uint32_t keptBytes) {
  const auto pool = SelectPool(size);
  return pool && rebind(slot, *pool, size, keptBytes);
}

bool CMessageBuffers::ShrinkBuffer(BUFSLOT& slot, uint32_t size) {
  return slot.pool == 0 || EnsureBuffer(slot, size, size);
}

bool CMessageBuffers::MoveBuffer(BUFSLOT& slot, int pool, uint32_t keptBytes) {
  if (pool == BUFSLOT::kNone) {
    FreeBuffer(slot);
    return true;
  }
  return rebind(slot, pool, slot.capacity, keptBytes);
}

// Moves the buffer to `pool`; `capacity` is what a heap block shall hold.
bool CMessageBuffers::rebind(BUFSLOT& slot, int pool, uint32_t capacity, uint32_t keptBytes) {
  const bool stays = slot.buffer && slot.pool == pool;
  if (stays && (pool != BUFSLOT::kHeap || slot.capacity >= capacity)) return true;

  BUFSLOT moved;
  if (pool == BUFSLOT::kHeap)
    moved = {new (std::nothrow) std::byte[capacity], capacity, pool};
  else
    moved = AllocFromPool(pool);
  if (!moved.buffer) return false;

  const uint32_t kept = std::min(keptBytes, slot.capacity);
  if (kept > moved.capacity) {
    FreeBuffer(moved);
    return false;
  }
  if (kept > 0) std::memcpy(moved.buffer, slot.buffer, kept);
  FreeBuffer(slot);
  slot = moved;
  return true;
}

THeapList* CMessageBuffers::NewHeapList(const std::string& name, THeapList::Layout layout) {
  if (layout.flags & 16) layout.flags |= 2;
  auto list = std::make_unique<THeapList>(name, layout, layout.flags & 1 ? &general_ : &pooled_);
  const std::lock_guard guard(listsLock_);
  lists_.push_back(std::move(list));
  return lists_.back().get();
}

void CMessageBuffers::DeleteHeapList(THeapList* list) {
  std::unique_ptr<THeapList> removed;  // destroyed after the lock is released
  const std::lock_guard guard(listsLock_);
  const auto found = std::ranges::find(lists_, list, &std::unique_ptr<THeapList>::get);
  if (found == lists_.end()) return;
  removed = std::move(*found);
  lists_.erase(found);
}

std::vector<HEAPLISTINFO> CMessageBuffers::GetHeapListInfo() const {
  std::vector<HEAPLISTINFO> result;
  const std::lock_guard guard(listsLock_);
  for (const auto& list : lists_)
    result.push_back({list->GetName(), list->GetFlags(), list->GetElementSize(), list->GetUsedCount(),
                      list->GetFreeCount(), list->GetMaxCount()});
  return result;
}

bool CMessageBuffers::CheckMemoryLevel() {
  int fullest = 0;
  for (const HEAPLISTINFO& list : GetHeapListInfo())
    if ((list.flags & kWatched) == kWatched && list.maximum > 0)
      fullest = std::max(fullest, int(int64_t(list.used) * 100 / list.maximum));
  const int level = fullest / 20;
  int before = level;
  {
    const std::lock_guard guard(listsLock_);
    std::swap(before, lastLevel_);
  }
  if (before == level) return false;
  OnMemoryLevel(before, level);
  return true;
}
