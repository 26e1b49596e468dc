// The resource manager of an engine: it knows the engine's threads by name, counts their work, and runs one
// daemon thread that looks once a second at the indicators and the machine. Packet buffers come with it.
//
// An engine derives from it and, before its own members are destroyed, stops the threads that use them. What then
// still runs is asked to end and joined by this class's destructor.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "foundation/threads/indicators.h"
#include "foundation/threads/message_buffers.h"
#include "foundation/threads/worker_thread.h"

class CSysRSManager : public CMessageBuffers {
 public:
  // How busy the machine was at the daemon's last look. Changes are against the look before.
  struct SystemSample {
    int loadPercent = 0, loadChange = 0;      // processors
    int memoryPercent = 0, memoryChange = 0;  // memory in use
    uint64_t physicalKB = 0, freeKB = 0;
    uint64_t diskTotalMB = 0, diskUsedMB = 0;  // of the file system that holds `path`
    int diskPercent = 0;
  };

  explicit CSysRSManager(std::string path = {});
  ~CSysRSManager() override;

  // --- threads ---
  // Starts `routine` on a thread of its own; false when the system has none left. `CLiteThread` is the
  // comfortable way to use these three.
  bool CreateThread(const std::shared_ptr<THDINFO>& info, ThreadRoutine routine);
  void JoinThread(const std::shared_ptr<THDINFO>& info);
  // Leaves a late thread to end by itself; it is joined as soon as it has.
  void TerminateThread(const std::shared_ptr<THDINFO>& info);
  std::vector<std::shared_ptr<THDINFO>> GetThreads() const;

  // A thread reports its work: an activity begins (and waits there while the thread is paused), ends, and
  // the thread is idle again.
  void BeginActivity(CThdCtx& context, uint16_t code, std::string_view text);
  void EndActivity(CThdCtx& context);
  void SetThreadIdle(CThdCtx& context) { context.info.busy = false; }
  void TouchThread(CThdCtx& context);

  void PauseThread(std::thread::id thread);
  void SetThreadMark(std::thread::id thread);
  void ResumeThread(std::thread::id thread);

  // Called on every thread that starts or ends here, in the order of registration. False when the name
  // (whatever its letter case) is taken.
  bool RegisterThreadHook(std::string name, std::function<void()> onStart, std::function<void()> onExit);
  bool UnregisterThreadHook(std::string_view name);

  // --- daemon ---
  bool StartDaemon();
  // Waits up to `seconds` (0: without limit) and logs a daemon that doesn't answer.
  void StopDaemon(unsigned seconds = 0);
  // What the daemon does once a second; `now` in milliseconds since 1970.
  void OnDaemonTick(int64_t now);
  SystemSample GetSystemSample() const;

  // --- indicators ---
  // The record stays its owner's, who unregisters it before destroying it.
  void RegisterIndicator(INDICATOR& indicator);
  void UnregisterIndicator(INDICATOR& indicator);
  INDICATOR* GetIndicator(std::string_view name) const;  // in any letter case; null when there is none
  std::vector<INDICATOR*> GetIndicators() const;

 private:
  struct ThreadHook {
    std::string name;
    std::function<void()> onStart, onExit;
  };

  void runThread(THDINFO& info, const ThreadRoutine& routine);
  std::vector<ThreadHook> hooks() const;
  void setFlag(std::thread::id thread, std::atomic<bool> THDINFO::*flag, bool value);
  INDIC_LV* kindIndicator(ThreadKind kind);
  void sampleSystem();
  void joinEndedThreads();

  const std::string path_;

  // Guards the registers below. Neither hooks nor routines are called under it.
  mutable std::mutex lock_;
  std::vector<std::shared_ptr<THDINFO>> threads_;
  std::vector<std::shared_ptr<THDINFO>> late_;
  std::vector<ThreadHook> hooks_;
  SystemSample sample_;

  mutable std::mutex indicatorLock_;  // held while the daemon advances them
  std::vector<INDICATOR*> indicators_;
  std::vector<std::unique_ptr<INDICATOR>> builtIn_;

  CLiteThread daemon_;
};
