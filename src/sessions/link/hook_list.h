// The hooks of a session, lower kinds first and of one kind the older ones first. Kept weakly.
#pragma once

#include <algorithm>
#include <memory>
#include <mutex>
#include <vector>

#include "sessions/event_hook.h"

namespace vyr::mobile {

class HookList {
 public:
  struct Entry {
    std::weak_ptr<IEventHook> hook;
    const IEventHook* address;
    std::int32_t kind;
  };
  using Entries = std::vector<Entry>;

  // False when the hook is there already.
  bool add(const std::shared_ptr<IEventHook>& hook) {
    const Entry entry{hook, hook.get(), hook->GetKind()};
    return change([&](Entries& entries) {
      std::erase_if(entries, [](const Entry& e) { return e.hook.expired(); });
      if (std::ranges::find(entries, entry.address, &Entry::address) != entries.end()) return false;
      entries.insert(std::ranges::upper_bound(entries, entry.kind, {}, &Entry::kind), entry);
      return true;
    });
  }
  void remove(const IEventHook* hook) {
    const auto isHook = [hook](const Entry& entry) { return entry.address == hook; };
    change([&](Entries& entries) { return std::erase_if(entries, isHook) > 0; });
  }
  void clear() {
    change([](Entries& entries) { return entries.clear(), true; });
  }

  // The hooks of one moment. It keeps its list alive, so hooks may come and go while it is walked.
  struct Snapshot {
    std::shared_ptr<const Entries> list;

    auto begin() const { return list->begin(); }
    auto end() const { return list->end(); }
    auto rbegin() const { return list->rbegin(); }
    auto rend() const { return list->rend(); }
  };
  Snapshot entries() const {
    const std::lock_guard held(lock_);
    return {entries_};
  }

 private:
  template <typename Change>
  bool change(Change apply) {
    const std::lock_guard held(lock_);
    auto changed = std::make_shared<Entries>(*entries_);
    if (!apply(*changed)) return false;
    entries_ = std::move(changed);
    return true;
  }

  mutable std::mutex lock_;
  std::shared_ptr<const Entries> entries_ = std::make_shared<Entries>();
};

}  // namespace vyr::mobile
