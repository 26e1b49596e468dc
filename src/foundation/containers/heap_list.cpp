#include "foundation/containers/heap_list.h"

#include <algorithm>
#include <new>
#include <utility>

bool THeapManager::charge(uint64_t bytes) {
  int64_t before = bytes_;
  do {
    const int limit = limit_;
    if (limit >= 0 && ((before + int64_t(bytes)) >> 20) > limit) return false;
  } while (!bytes_.compare_exchange_weak(before, before + int64_t(bytes)));
  return true;
}

THeapList::THeapList(std::string name, const Layout& layout, THeapManager* owner)
    : name_(std::move(name)), layout_(layout), owner_(owner) {
  layout_.elementsPerBlock = std::max(layout_.elementsPerBlock, 1u);
  layout_.elementSize = std::max(layout_.elementSize, 1u);
  const int perBlock = int(layout_.elementsPerBlock);
  if (layout_.maxElements > 0) layout_.maxElements = (layout_.maxElements + perBlock - 1) / perBlock * perBlock;
  for (int i = 0; i < layout_.initialBlocks; ++i)
    if (!addBlock()) break;
}

THeapList::~THeapList() {
  if (owner_) owner_->release(blocks_.size() * blockBytes());
}

void* THeapList::Alloc() {
  const std::lock_guard guard(lock_);
  if (free_.empty()) {
    if (layout_.maxElements > 0 && int(used_.size()) >= layout_.maxElements) return nullptr;
    if (!addBlock()) return nullptr;
  }
  void* const element = free_.back();
  free_.pop_back();
  used_.insert(element);
  return element;
}

void THeapList::Free(void* element) {
  const std::lock_guard guard(lock_);
  if (used_.erase(element) > 0) free_.push_back(element);
}

bool THeapList::addBlock() {
  if (owner_ && !owner_->charge(blockBytes())) return false;
  std::unique_ptr<std::byte[]> block(new (std::nothrow) std::byte[blockBytes()]);
  if (!block) {
    if (owner_) owner_->release(blockBytes());
    return false;
  }
  for (uint32_t i = layout_.elementsPerBlock; i-- > 0;) free_.push_back(&block[uint64_t(i) * layout_.elementSize]);
  blocks_.push_back(std::move(block));
  return true;
}

int THeapList::GetBlockCount() const {
  const std::lock_guard guard(lock_);
  return int(blocks_.size());
}

int THeapList::GetCapacity() const { return GetBlockCount() * int(layout_.elementsPerBlock); }

int THeapList::GetUsedCount() const {
  const std::lock_guard guard(lock_);
  return int(used_.size());
}

int THeapList::GetFreeCount() const {
  const std::lock_guard guard(lock_);
  return int(free_.size());
}

std::vector<void*> THeapList::GetUsed() const {
  const std::lock_guard guard(lock_);
  return {used_.begin(), used_.end()};
}
