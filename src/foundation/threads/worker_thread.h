// A thread that the resource manager knows by name, that can be woken, and that ends when asked to.
//
// The thread shares its record (`THDINFO`) with whoever started it, so that a thread which answers too
// late may outlive the object that started it: it still finds its events, sees that it shall stop, and
// ends. The resource manager joins it at the latest when it is destroyed itself.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

#include "foundation/threads/events.h"

class CSysRSManager;

// What a thread is for; from the third on, an indicator counts the busy threads of the kind.
enum class ThreadKind { service = 1, timer, groupN, groupP, download, io, groupC };

// The record of one thread.
struct THDINFO {
  // What the thread does now, or did last.
  struct Activity {
    int64_t start = 0;  // milliseconds since 1970
    uint16_t code = 0;
    std::string text;
  };

  ThreadKind kind = ThreadKind::service;
  std::string name;
  bool pausable = true;             // pausing has no effect on a thread that isn't
  std::shared_ptr<THDINFO> parent;  // counts its children that are inside an activity

  CSingleEvent wake;  // signalled to wake the thread or to stop it
  CSingleEvent exit;  // signalled when the routine has ended
  std::atomic<bool> stopAsked = false;
  std::atomic<bool> ended = false;

  std::atomic<int64_t> lastTime = 0;  // last sign of life, milliseconds since 1970
  std::atomic<bool> busy = false;
  std::atomic<bool> paused = false;
  std::atomic<bool> marked = false;
  std::atomic<uint32_t> busyChildren = 0;
  std::atomic<uint32_t> mostBusyChildren = 0;

  Activity activity() const;
  void setActivity(Activity activity);

 private:
  friend class CSysRSManager;
  mutable std::mutex activityLock_;
  Activity activity_;
  std::thread thread_;  // guarded by the resource manager
};

// What a running thread is given: the manager to report its work to, and its own record.
struct CThdCtx {
  CSysRSManager& model;
  THDINFO& info;

  bool stopAsked() const { return info.stopAsked; }
  // Sleeps until woken or until the time passed (-1: no limit); false once the thread shall end.
  bool sleep(int ms) const;
};

using ThreadRoutine = std::function<void(CThdCtx&)>;

// One thread with wake and stop, started and stopped by its owner's thread; it may be started again.
class CLiteThread {
 public:
  // With `notify`, waking signals event 0 of that set in place of the thread's own wake event.
  CLiteThread(ThreadKind kind, std::string name, std::shared_ptr<CMultiEvent> notify = nullptr);

  // False when it runs already or the system has no thread left. `routine` looks at `stopAsked()` and
  // returns soon after it is set.
  bool Start(CSysRSManager& manager, ThreadRoutine routine);

  // Asks the thread to end and waits for it; not to be called by the thread itself. With a limit
  // (`seconds` above 0) a thread that is late is left to end by itself and the result is false: what its
  // routine uses must then live as long as the manager.
  bool Stop(CSysRSManager& manager, unsigned seconds = 0);

  void Wake();
  bool isRunning() const { return info_ != nullptr; }

 private:
  const ThreadKind kind_;
  const std::string name_;
  const std::shared_ptr<CMultiEvent> notify_;
  std::shared_ptr<THDINFO> info_;
};
