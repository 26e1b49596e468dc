// Objects that are held weakly: a message to a missing one does nothing and answers an empty value.
#pragma once

#include <QObject>
#include <QPointer>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

// Base of a class that others may hold weakly although it is no QObject: controllers of a part,
// shared objects, hosts. Every Element and ViewController is one. A copy is tracked separately from the original.
class Receiver {
 public:
  Receiver() = default;
  Receiver(const Receiver&) {}
  Receiver& operator=(const Receiver&) { return *this; }

 protected:
  ~Receiver() = default;
  // Call this first in a destructor that still calls out, so that no callback reaches the half-destroyed object.
  void endLife() { m_life.reset(); }

 private:
  friend class Life;
  mutable std::shared_ptr<char> m_life = std::make_shared<char>();
};

// Tells whether an object still lives. Asked on the main thread only, copied and dropped anywhere.
class Life {
 public:
  Life() = default;
  template <class T>
  explicit Life(T* object) {
    if (!object) return;
    if (const Receiver* receiver = baseOf<Receiver>(object))
      m_receiver = receiver->m_life;
    else
      m_object = const_cast<QObject*>(baseOf<QObject>(object));
    Q_ASSERT_X(lasts(), "Life", "the object is neither a Receiver nor a QObject, or is being destroyed");
  }

  bool lasts() const { return !m_receiver.expired() || m_object; }

 private:
  // Also finds the base of the whole object when the pointer names only an interface of it.
  template <class Base, class T>
  static const Base* baseOf(const T* object) {
    if constexpr (std::is_base_of_v<Base, T>)
      return object;
    else if constexpr (std::is_polymorphic_v<T>)
      return dynamic_cast<const Base*>(object);
    else
      return nullptr;
  }

  std::weak_ptr<char> m_receiver;
  QPointer<QObject> m_object;
};

// A delegate: an interface that another object implements and that may be gone at any time.
template <class Interface>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  template <class T>
  requires std::is_convertible_v<T*, Interface*> Weak(T* object) : m_object(object), m_life(object) {}

  Interface* get() const { return m_life.lasts() ? m_object : nullptr; }
  explicit operator bool() const { return get(); }
  bool operator==(const Interface* other) const { return get() == other; }

 private:
  Interface* m_object = nullptr;
  Life m_life;
};

// Calls an operation of the delegate. Without a delegate nothing happens and the answer is empty.
template <class Interface, class Operation, class... Arguments>
auto send(const Weak<Interface>& delegate, Operation operation, Arguments&&... arguments) {
  using Answer = std::decay_t<std::invoke_result_t<Operation, Interface*, Arguments...>>;
  Interface* object = delegate.get();
  if constexpr (std::is_void_v<Answer>) {
    if (object) std::invoke(operation, object, std::forward<Arguments>(arguments)...);
  } else {
    return object ? Answer(std::invoke(operation, object, std::forward<Arguments>(arguments)...)) : Answer{};
  }
}
