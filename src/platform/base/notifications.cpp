/*
 * Keeps a list of observations per notice name and calls them in order. Delivery walks a copy of
 * the list, so handlers may add and remove observers meanwhile; the copy shares its observations,
 * so clearing a callback in `remove` also reaches a delivery under way.
 */
#include "platform/base/notifications.h"

#include <QCoreApplication>
#include <QThread>
#include <algorithm>

NotificationCenter& NotificationCenter::shared() {
  static NotificationCenter center;
  return center;
}

void NotificationCenter::add(const QString& name, const void* observer, Callback<const Notice&> callback) {
  Observations& observations = m_observations[name];
  // Entries whose receiver is gone are swept out here, when the next observer comes for the same
  // name.
  std::erase_if(observations, [](const auto& known) { return !known->callback; });
  observations.push_back(std::make_shared<Observation>(Observation{observer, std::move(callback)}));
}

void NotificationCenter::remove(const void* observer, const QString& name) {
  for (auto it = m_observations.begin(); it != m_observations.end(); ++it) {
    if (!name.isEmpty() && it.key() != name) continue;
    std::erase_if(it.value(), [&](const auto& known) {
      if (known->observer != observer) return false;
      known->callback = {};  // a notice under way skips it
      return true;
    });
  }
}

void NotificationCenter::deliver(const Notice& notice) {
  Q_ASSERT(!QCoreApplication::instance() || QThread::currentThread() == QCoreApplication::instance()->thread());
  const Observations observations = m_observations.value(notice.name);  // handlers may come and go meanwhile
  for (const auto& observation : observations) observation->callback(notice);
}
