// A hook that counts the answers of each job, by its number.
#pragma once

#include <map>
#include <mutex>

#include "sessions/event_hook.h"

namespace vyr::test {

class Witness : public mobile::CEventHookBase {
 public:
  Witness() : CEventHookBase("witness", 0) {}
  mobile::HookResult OnJobAnswer(mobile::ISession& session, const mobile::SessionMessage& message) override {
    if (message.kind != mobile::MessageKind::answer) return mobile::HookResult::pass;
    (void)session.GetState();  // nobody holds a lock now
    const std::lock_guard held(lock);
    ++answers[message.job->number()];
    return mobile::HookResult::pass;
  }
  std::mutex lock;
  std::map<std::uint64_t, int> answers;
};

}  // namespace vyr::test
