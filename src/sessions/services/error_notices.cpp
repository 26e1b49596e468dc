#include "sessions/services/error_notices.h"

using namespace vyr::mobile;

CErrorService::CErrorService(const std::shared_ptr<IMBClient>&, IAppCore& core)
    : CDataServiceBase(nullptr, core, "ErrorSvc", 0),
      interval_(core.GetSystemCfg()->GetInt("Public", "ErrReNotifyTime")) {
  if (interval_.count() == 0) interval_ = std::chrono::seconds(4);
}

bool CErrorService::takeTurn(const std::string& text, std::chrono::steady_clock::time_point now) {
  const std::lock_guard held(toldLock_);
  std::erase_if(told_, [&](const auto& entry) { return now - entry.second > interval_; });
  return told_.emplace(text, now).second;
}

HookResult CErrorService::OnJobAnswer(ISession&, const SessionMessage& message) {
  if (!message.job || !message.job->error().failed()) return HookResult::pass;
  const bool isNotice = message.job->name() == "Local:CacheNotify";
  if (!isNotice && message.job->kind() != vyr::ulmex::JobKind::redirect) return HookResult::pass;
  const vyr::ulmex::JobError& error = message.job->error();
  if (takeTurn(error.info, std::chrono::steady_clock::now()))
    PostLocalNotify(message.session, {.error = {error.type, error.type, error.info}, .name = "ErrorNotify"});
  return isNotice ? HookResult::taken : HookResult::pass;
}
