// The growable array of plug-ins; the rooms use the standard library's containers. New elements are empty (zero).
// Arrays of plain values, which may hold packets and passwords, clear every byte that they give up. A wrong index or
// size is reported and changes nothing.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <span>
#include <type_traits>
#include <utility>
#include <vector>

#include "foundation/diagnostics/report.h"

// Clears memory before it goes back to the system.
template <class Element>
struct WipingAllocator {
  using value_type = Element;

  WipingAllocator() = default;
  template <class Other>
  WipingAllocator(const WipingAllocator<Other>&) {}

  Element* allocate(std::size_t count) { return std::allocator<Element>().allocate(count); }
  void deallocate(Element* data, std::size_t count) {
    ::explicit_bzero(static_cast<void*>(data), count * sizeof(Element));
    std::allocator<Element>().deallocate(data, count);
  }
  bool operator==(const WipingAllocator&) const { return true; }
};

template <class Element>
class CArray {
  static constexpr bool kPlain = std::is_trivially_copyable_v<Element>;
  using Elements = std::conditional_t<kPlain, std::vector<Element, WipingAllocator<Element>>, std::vector<Element>>;

 public:
  int GetSize() const { return int(elements_.size()); }
  bool IsEmpty() const { return elements_.empty(); }
  Element* GetData() { return elements_.data(); }
  const Element* GetData() const { return elements_.data(); }
  Element& operator[](int index) { return elements_[index]; }
  const Element& operator[](int index) const { return elements_[index]; }
  std::span<const Element> view() const { return elements_; }

  void SetSize(int size) {
    if (!check(size >= 0, "nNewSize>=0")) return;
    if constexpr (kPlain)
      if (size < GetSize()) std::fill(elements_.begin() + size, elements_.end(), Element{});
    elements_.resize(size);
    if (size == 0) Elements().swap(elements_);
  }
  // Grows the array when the index lies after its end; returns the index.
  int SetAtGrow(int index, Element value) {
    if (!check(index >= 0, "nIndex>=0")) return index;
    if (index >= GetSize()) SetSize(index + 1);
    elements_[index] = std::move(value);
    return index;
  }
  int Add(Element value) { return SetAtGrow(GetSize(), std::move(value)); }

  // Returns the index of the first appended element. The source may lie in this array.
  int Append(const CArray& other) { return Append(other.GetData(), other.GetSize()); }
  int Append(const Element* data, int length) {
    const int before = GetSize();
    if (length <= 0) return before;
    const Elements copy(data, data + length);
    elements_.insert(elements_.end(), copy.begin(), copy.end());
    return before;
  }
  void Copy(const CArray& other) { elements_ = other.elements_; }
  void SetData(const Element* data, int length) { elements_ = length > 0 ? Elements(data, data + length) : Elements(); }
  void RemoveAt(int index, int count = 1) {
    if (!check(index >= 0, "nIndex>=0") || !check(count >= 0, "nCount>=0") ||
        !check(count <= GetSize() - index, "nIndex+nCount<=m_nSize"))
      return;
    std::move(elements_.begin() + index + count, elements_.end(), elements_.begin() + index);
    SetSize(GetSize() - count);
  }

 private:
  static bool check(bool holds, const char* expression) {
    if (!holds) clibVerifyFailed("", 0, expression);
    return holds;
  }

  Elements elements_;
};
