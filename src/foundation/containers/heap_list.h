// Heaps of equal-sized elements: elements are cut from blocks, kept for reuse and counted, and the blocks
// are charged to an account that several heaps share.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_set>
#include <vector>

// How much memory the heaps that share this account may take together.
class THeapManager {
 public:
  explicit THeapManager(int limitMegabytes) : limit_(limitMegabytes) {}

  void SetLimit(int megabytes) { limit_ = megabytes; }  // below 0: no limit
  int GetLimit() const { return limit_; }
  int GetUsageMB() const { return int(bytes_ >> 20); }

  bool charge(uint64_t bytes);  // false when it would pass the limit
  void release(uint64_t bytes) { bytes_ -= int64_t(bytes); }

 private:
  std::atomic<int> limit_;
  std::atomic<int64_t> bytes_ = 0;
};

// Any thread may take and give back elements. Elements aren't cleared: a reused one holds what its last
// user left. Blocks go back to the system when the list is destroyed.
class THeapList {
 public:
  struct Layout {
    uint32_t flags = 0;  // for the holder; the list doesn't read them
    int initialBlocks = 0;
    uint32_t elementsPerBlock = 1;
    uint32_t elementSize = 0;
    int maxElements = 0;  // 0: no limit; otherwise rounded up to whole blocks
  };

  // `owner` may be null and must outlive the list.
  THeapList(std::string name, const Layout& layout, THeapManager* owner = nullptr);
  ~THeapList();
  THeapList(const THeapList&) = delete;
  THeapList& operator=(const THeapList&) = delete;

  void* Alloc();             // null when the list, its account or the machine is full
  void Free(void* element);  // an element that isn't in use here changes nothing

  const std::string& GetName() const { return name_; }
  uint32_t GetFlags() const { return layout_.flags; }
  uint32_t GetElementSize() const { return layout_.elementSize; }
  int GetMaxCount() const { return layout_.maxElements; }
  int GetBlockCount() const;
  int GetCapacity() const;
  int GetUsedCount() const;
  int GetFreeCount() const;
  std::vector<void*> GetUsed() const;  // the elements in use, in no order

 private:
  bool addBlock();
  uint64_t blockBytes() const { return uint64_t(layout_.elementsPerBlock) * layout_.elementSize; }

  const std::string name_;
  Layout layout_;
  THeapManager* const owner_;
  mutable std::mutex lock_;  // guards what follows; the account is charged under it
  std::vector<std::unique_ptr<std::byte[]>> blocks_;
  std::vector<void*> free_;
  std::unordered_set<void*> used_;
};
