// The core's list. A POSITION names one element and stays good until that element is removed; an empty one
// means none. The list doesn't own what a pointer points to, and has no lock.
// For plug-ins; the rooms use the standard library's containers.
#pragma once

#include <algorithm>
#include <list>
#include <optional>
#include <utility>

template <class Element>
class CList {
  using Elements = std::list<Element>;

 public:
  using POSITION = std::optional<typename Elements::iterator>;

  int GetCount() const { return int(elements_.size()); }
  bool IsEmpty() const { return elements_.empty(); }

  POSITION AddHead(Element value) { return elements_.insert(elements_.begin(), std::move(value)); }
  POSITION AddTail(Element value) { return elements_.insert(elements_.end(), std::move(value)); }
  // The other list's elements, in their order.
  void AddHead(const CList& other) { elements_.splice(elements_.begin(), Elements(other.elements_)); }
  void AddTail(const CList& other) { elements_.splice(elements_.end(), Elements(other.elements_)); }
  // Without a position: at the head, or at the tail.
  POSITION InsertBefore(POSITION position, Element value) {
    return elements_.insert(position.value_or(elements_.begin()), std::move(value));
  }
  POSITION InsertAfter(POSITION position, Element value) {
    return elements_.insert(position ? std::next(*position) : elements_.end(), std::move(value));
  }

  // An empty element when the list is empty.
  Element RemoveHead() {
    if (elements_.empty()) return Element{};
    Element head = std::move(elements_.front());
    elements_.pop_front();
    return head;
  }
  void RemoveAt(POSITION position) {
    if (position) elements_.erase(*position);
  }
  void RemoveAll() { elements_.clear(); }

  POSITION GetHeadPosition() { return at(elements_.begin()); }
  Element& GetAt(POSITION position) { return **position; }
  // The element at a position, which moves on to the next one.
  Element& GetNext(POSITION& position) {
    Element& element = **position;
    position = at(std::next(*position));
    return element;
  }
  POSITION FindIndex(int index) {
    if (index < 0 || index >= GetCount()) return {};
    return std::next(elements_.begin(), index);
  }
  // The first equal element after `startAfter`, or of the whole list.
  POSITION Find(const Element& value, POSITION startAfter = {}) {
    return at(std::find(startAfter ? std::next(*startAfter) : elements_.begin(), elements_.end(), value));
  }

 private:
  POSITION at(typename Elements::iterator element) {
    return element == elements_.end() ? POSITION() : POSITION(element);
  }

  Elements elements_;
};
