// Named notices between screens that don't know each other.
#pragma once

#include <QHash>
#include <QString>
#include <QVariantMap>
#include <memory>
#include <vector>

#include "platform/base/callback.h"

// The address of the whole object, whichever of its bases the pointer names.
template <class T>
const void* wholeObject(const T* object) {
  if constexpr (std::is_polymorphic_v<T>)
    return dynamic_cast<const void*>(object);
  else
    return object;
}

// What an observer is told.
struct Notice {
  QString name;
  QVariant object;  // what the notice is about, when that is a value: a text, a number
  QVariantMap userInfo;
  const void* sender = nullptr;

  // Whether `object` posted it, or was given as its object.
  template <class T>
  bool isFrom(const T* object) const {
    return object && sender == wholeObject(object);
  }
};

// Notices are delivered at once, in order of registration, on the main thread. Observers are held
// weakly; one that leaves while a notice is under way hears no more of it, one that comes hears the next.
class NotificationCenter {
 public:
  static NotificationCenter& shared();

  // `operation`: void OnLogin(), or (const Notice&).
  template <class T, class Operation>
  void observe(T* observer, const QString& name, Operation operation) {
    add(name, wholeObject(observer), Callback<const Notice&>(observer, std::move(operation)));
  }
  // The observer hears no more notices of this name, or of any.
  template <class T>
  void forget(const T* observer, const QString& name = {}) {
    remove(wholeObject(observer), name);
  }

  void post(const QString& name) { deliver({.name = name, .object = {}, .userInfo = {}}); }
  void post(const QString& name, std::nullptr_t, const QVariantMap& userInfo = {}) {
    deliver({.name = name, .object = {}, .userInfo = userInfo});
  }
  void post(const QString& name, const QString& object, const QVariantMap& userInfo = {}) {
    deliver({.name = name, .object = object, .userInfo = userInfo});
  }
  template <class T>
  requires std::is_class_v<T>
  void post(const QString& name, const T* sender, const QVariantMap& userInfo = {}) {
    deliver({.name = name, .object = {}, .userInfo = userInfo, .sender = wholeObject(sender)});
  }

 private:
  struct Observation {
    const void* observer;
    Callback<const Notice&> callback;
  };
  using Observations = std::vector<std::shared_ptr<Observation>>;

  void add(const QString& name, const void* observer, Callback<const Notice&> callback);
  void remove(const void* observer, const QString& name);
  void deliver(const Notice& notice);

  QHash<QString, Observations> m_observations;
};
