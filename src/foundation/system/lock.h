// The core's lock: the thread that holds it may take it again, and leaves it as often as it took it.
// New code takes std::mutex and std::lock_guard instead.
#pragma once

#include <mutex>

using CRITICAL_SECTION = std::recursive_mutex;

// Holds a lock for a scope, or until `Unlock`. A null lock holds nothing.
class CAutoLock {
 public:
  explicit CAutoLock(CRITICAL_SECTION* lock = nullptr) { Lock(lock); }
  ~CAutoLock() { Unlock(); }
  CAutoLock(const CAutoLock&) = delete;
  CAutoLock& operator=(const CAutoLock&) = delete;

  // Releases what is still held first.
  void Lock(CRITICAL_SECTION* lock) {
    Unlock();
    m_pLock = lock;
    if (m_pLock) m_pLock->lock();
  }
  void Unlock() {
    if (m_pLock) m_pLock->unlock();
    m_pLock = nullptr;
  }

 private:
  CRITICAL_SECTION* m_pLock = nullptr;
};
