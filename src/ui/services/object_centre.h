// A table of named objects and values that is shared by screens that don't know each other: views that wait
// for answers, what the user chose for all pages. The application and the core object have one each.
#pragma once

#include <QHash>
#include <QString>
#include <QVariant>

#include "platform/weak.h"

class ObjectCentre {
 public:
  // Nothing for an unknown key, for an object that is gone, and for one that is no T (an interface or a class).
  template <class T = QObject>
  T* CenterobjectForKey(const QString& key) const {
    return dynamic_cast<T*>(m_objects.value(key).get());
  }
  QVariant CentervalueForKey(const QString& key) const { return m_values.value(key); }

  // Takes the place of what the key had. Objects are held weakly. Nothing happens without an object, a value or a key.
  void CenterSetObject(QObject* object, const QString& key) {
    if (!object || key.isEmpty()) return;
    m_values.remove(key);
    m_objects.insert(key, object);
  }
  void CenterSetObject(const QVariant& value, const QString& key) {
    if (!value.isValid() || key.isEmpty()) return;
    m_objects.remove(key);
    m_values.insert(key, value);
  }
  void CenterRemoveObjectForKey(const QString& key) {
    m_objects.remove(key);
    m_values.remove(key);
  }

 private:
  QHash<QString, Weak<QObject>> m_objects;
  QHash<QString, QVariant> m_values;
};
