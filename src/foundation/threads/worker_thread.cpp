#include "foundation/threads/worker_thread.h"

#include <algorithm>
#include <utility>

#include "foundation/threads/thread_register.h"

THDINFO::Activity THDINFO::activity() const {
  const std::lock_guard guard(activityLock_);
  return activity_;
}

void THDINFO::setActivity(Activity activity) {
  const std::lock_guard guard(activityLock_);
  activity_ = std::move(activity);
}

bool CThdCtx::sleep(int ms) const {
  if (!info.stopAsked) info.wake.Wait(ms);
  return !info.stopAsked;
}

CLiteThread::CLiteThread(ThreadKind kind, std::string name, std::shared_ptr<CMultiEvent> notify)
    : kind_(kind), name_(std::move(name)), notify_(std::move(notify)) {}

bool CLiteThread::Start(CSysRSManager& manager, ThreadRoutine routine) {
  if (info_) return false;
  auto info = std::make_shared<THDINFO>();
  info->kind = kind_;
  info->name = name_;
  if (!manager.CreateThread(info, std::move(routine))) return false;
  info_ = std::move(info);
  return true;
}

bool CLiteThread::Stop(CSysRSManager& manager, unsigned seconds) {
  if (!info_) return true;
  const std::shared_ptr<THDINFO> info = std::exchange(info_, nullptr);
  info->stopAsked = true;
  info->wake.SetEvent();
  if (notify_) notify_->SetEvent(0);
  if (seconds > 0 && !info->exit.Wait(int(std::min(seconds, 1'000'000u)) * 1000)) {
    manager.TerminateThread(info);
    return false;
  }
  manager.JoinThread(info);
  return true;
}

void CLiteThread::Wake() {
  if (notify_)
    notify_->SetEvent(0);
  else if (info_)
    info_->wake.SetEvent(true);
}
