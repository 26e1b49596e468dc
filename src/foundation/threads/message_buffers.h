// Packet buffers in five sizes, under a limit of memory.
//
//   pool      0 small   1 medium   2 large   3 huge   4 swap
//   bytes     base/64   base/16    base/4    base     2 x base    (whole fours, at least 16)
//
// A buffer lies in the smallest pool that holds its size with a tenth to spare; above the huge pool it
// comes from the heap, up to 5 MB. A growing or shrinking buffer moves to the pool that fits and takes
// along the bytes that the caller wants to keep.
#pragma once

#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "foundation/containers/heap_list.h"

// A buffer and where it came from; the empty one holds nothing. Whoever has it gives it back with
// `FreeBuffer`.
struct BUFSLOT {
  static constexpr int kNone = -1;
  static constexpr int kHeap = 10000;

  std::byte* buffer = nullptr;
  uint32_t capacity = 0;
  int pool = kNone;
};

struct HEAPLISTINFO {
  std::string name;
  uint32_t flags = 0;
  uint32_t elementSize = 0;
  int used = 0, free = 0, maximum = 0;
};

class CMessageBuffers {
 public:
  static constexpr int kPools = 5;
  static constexpr uint32_t kWatched = 1 | 16;  // flags of a heap list whose filling `CheckMemoryLevel` watches

  CMessageBuffers() = default;
  virtual ~CMessageBuffers() = default;
  CMessageBuffers(const CMessageBuffers&) = delete;
  CMessageBuffers& operator=(const CMessageBuffers&) = delete;

  // Settings; they take effect with `ResetPools`, before the threads start that use the pools.
  void SetPoolBaseSize(uint32_t base);
  void SetPoolLimits(int reserve, int maximum);  // elements of every pool; maximum 0: no limit
  void SetPoolLimit(int pool, int reserve, int maximum);
  void CreatePools();
  void ReleasePools();
  void ResetPools() { CreatePools(); }
  uint32_t GetPoolBaseSize() const { return baseSize_; }
  uint32_t GetPoolElementSize(int pool) const;
  THeapList* GetPool(int pool) const;         // null before `ResetPools`
  uint32_t GetPoolBlockSize(int pool) const;  // of an element, as the pool itself has it; 0 without that pool
  bool GetPoolUsage(int pool, int& used, int& free, int& maximum) const;

  // Memory limits in megabytes: of the general heap lists, and of the pools.
  void SetHeapLimit(int megabytes) { general_.SetLimit(megabytes); }
  void SetPoolHeapLimit(int megabytes) { pooled_.SetLimit(megabytes); }
  int GetHeapLimit() const { return general_.GetLimit(); }
  int GetHeapUsageMB() const { return general_.GetUsageMB(); }
  int GetPoolHeapLimit() const { return pooled_.GetLimit(); }
  int GetPoolHeapUsageMB() const { return pooled_.GetUsageMB(); }
  void AddExternalUsage(int amount) { external_ += amount; }
  void SubExternalUsage(int amount) { external_ -= amount; }
  int GetExternalUsage() const { return external_; }

  // The pool for a buffer of `size` bytes; nothing when even the huge pool is too small.
  std::optional<int> ChoosePool(uint32_t size) const;
  // The same, with the heap for what no pool holds.
  std::optional<int> SelectPool(uint32_t size) const;

  // All of these leave a buffer as it was when they fail.
  BUFSLOT AllocFromPool(int pool);     // empty when the pool is exhausted
  BUFSLOT AllocBuffer(uint32_t size);  // empty when there is no room
  void FreeBuffer(BUFSLOT& slot);
  bool EnsureBuffer(BUFSLOT& slot, uint32_t size, uint32_t keptBytes);
  bool ReserveBuffer(BUFSLOT& slot, uint32_t size, uint32_t keptBytes);  // the size may be below the kept bytes
  bool ShrinkBuffer(BUFSLOT& slot, uint32_t size);
  bool MoveBuffer(BUFSLOT& slot, int pool, uint32_t keptBytes);

  // Heap lists that show up in the reports. Flag bit 0 charges the general account, otherwise the pools'.
  // Freed with `DeleteHeapList`, at the latest with this object.
  THeapList* NewHeapList(const std::string& name, THeapList::Layout layout);
  void DeleteHeapList(THeapList* list);
  std::vector<HEAPLISTINFO> GetHeapListInfo() const;

  // Looks how full the watched heap lists are, in steps of 20 percent; true when the step changed.
  bool CheckMemoryLevel();

 protected:
  virtual void OnMemoryLevel(int /*before*/, int /*now*/) {}

 private:
  struct Pool {
    uint32_t elementSize = 0;
    int reserve = 0;
    int maximum = 0;
    THeapList* list = nullptr;
  };

  bool rebind(BUFSLOT& slot, int pool, uint32_t capacity, uint32_t keptBytes);

  uint32_t baseSize_ = 0;
  std::array<Pool, kPools> pools_;
  THeapManager general_{512};
  THeapManager pooled_{1024};
  std::atomic<int> external_ = 0;

  mutable std::mutex listsLock_;  // guards what follows; never held while calling out
  std::vector<std::unique_ptr<THeapList>> lists_;
  int lastLevel_ = -1;
};
