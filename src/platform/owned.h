// A child that is taken out, put back or replaced. It is deleted with this member, unless its parent has deleted it
// first.
//
//   Owned<View> m_tip;
//   m_tip = new View;  addSubview(m_tip.get());  m_tip->removeFromSuperview();  m_tip.reset();
#pragma once

#include <utility>

#include "platform/weak.h"

template <class T>
class Owned {
 public:
  Owned() = default;
  Owned(T* object) : m_object(object), m_life(object) {}
  Owned(Owned&& other) noexcept
      : m_object(std::exchange(other.m_object, nullptr)), m_life(std::exchange(other.m_life, {})) {}
  Owned& operator=(Owned other) noexcept {
    std::swap(m_object, other.m_object);
    std::swap(m_life, other.m_life);
    return *this;
  }
  ~Owned() { delete get(); }

  void reset(T* object = nullptr) { *this = Owned(object); }
  T* get() const { return m_life.lasts() ? m_object : nullptr; }
  T* operator->() const { return get(); }
  T& operator*() const { return *get(); }
  explicit operator bool() const { return get() != nullptr; }

 private:
  T* m_object = nullptr;
  Life m_life;
};
