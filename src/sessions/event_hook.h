// Who may see a job before it goes and after it came: services and client contexts.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "sessions/session.h"

namespace vyr::mobile {

enum class HookResult { pass, taken };

// Called on any thread, without a lock of the session held.
class IEventHook {
 public:
  virtual ~IEventHook() = default;

  virtual std::string GetName() const = 0;
  // Hooks of a lower kind see a job first and its answer last: 0 client contexts, 1 rights and receipts, 2 caches.
  virtual std::int32_t GetKind() const = 0;

  virtual void OnSessionNotify(ISession&) {}  // the session has logged in
  virtual void OnSessionExit(ISession&) {}

  // `taken`: the hook answers the job itself, exactly once, or sends it later.
  virtual HookResult OnBeforeSubmit(ISession&, const SessionMessage&) { return HookResult::pass; }
  // A job that all hooks let pass was refused by the session: no answer will come for it.
  virtual void OnNotSent(ISession&, const SessionMessage&) {}
  // `taken`: the answer ends here and the owner doesn't see it.
  virtual HookResult OnJobAnswer(ISession&, const SessionMessage&) { return HookResult::pass; }
};

class CEventHookBase : public IEventHook {
 public:
  CEventHookBase(std::string_view name, std::int32_t kind) : name_(name), hookKind_(kind) {}
  std::string GetName() const override { return name_; }
  std::int32_t GetKind() const override { return hookKind_; }

 private:
  const std::string name_;
  const std::int32_t hookKind_;
};

}  // namespace vyr::mobile
