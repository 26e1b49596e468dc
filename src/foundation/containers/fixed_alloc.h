// Memory for many records of one size, taken from the heap a block at a time.
// For plug-ins; the rooms use the standard library's containers.
#pragma once

#include <cstddef>
#include <memory>
#include <mutex>
#include <new>
#include <vector>

// Blocks that are given back all at once.
class CPlex {
 public:
  // Room for `count` elements, aligned for any type.
  std::byte* Create(size_t count, size_t elementSize) {
    return blocks_.emplace_back(std::make_unique_for_overwrite<std::byte[]>(count * elementSize)).get();
  }
  void FreeDataChain() { blocks_.clear(); }

 private:
  std::vector<std::unique_ptr<std::byte[]>> blocks_;
};

// Hands out elements and takes them back, from any thread; the one given back last is used first. The memory stays
// with the allocator until its end. Elements are aligned when their size is a multiple of their alignment.
class TClibFixedAlloc {
 public:
  TClibFixedAlloc(size_t elementSize, size_t elementsPerBlock) : size_(elementSize), perBlock_(elementsPerBlock) {}

  void* Alloc() {
    const std::lock_guard lock(lock_);
    if (free_.empty()) {
      std::byte* const block = blocks_.Create(perBlock_, size_);
      for (size_t i = perBlock_; i-- > 0;) free_.push_back(block + i * size_);
    }
    void* const element = free_.back();
    free_.pop_back();
    return element;
  }

  void Free(void* element) {
    const std::lock_guard lock(lock_);
    if (element) free_.push_back(element);
  }

 private:
  const size_t size_;
  const size_t perBlock_;
  std::mutex lock_;
  CPlex blocks_;
  std::vector<void*> free_;
};

// Scratch space whose size comes from outside: too much of it is a result, not an exception.
class CBuffer {
 public:
  // Replaces what was held; its content isn't set.
  [[nodiscard]] bool Alloc(size_t size) {
    data_.reset(size > 0 ? new (std::nothrow) char[size] : nullptr);
    size_ = data_ ? size : 0;
    return size_ == size;
  }
  void Free() { (void)Alloc(0); }

  char* data() { return data_.get(); }
  size_t size() const { return size_; }

 private:
  std::unique_ptr<char[]> data_;
  size_t size_ = 0;
};
