#include "sessions/core/client_context.h"

#include "sessions/core/app_core.h"
#include "sessions/link/session_results.h"

using namespace vyr::mobile;

namespace {

// Slashes and control characters would lead into other folders; ordinary keys stay as they are.
std::string folderName(std::string_view userKey) {
  static constexpr char kDigits[] = "0123456789ABCDEF";
  std::string name = "user_";
  if (userKey.empty()) return name + "guest";
  for (const char character : TClibStr(userKey).ToUTF8()) {
    const auto byte = static_cast<unsigned char>(character);
    if (byte >= 0x20 && byte != 0x7F && byte != '/' && byte != '\\' && byte != '%')
      name += character;
    else
      name += {'%', kDigits[byte >> 4], kDigits[byte & 0xF]};
  }
  return name;
}

constexpr int kLoggingIn = 19;  // session_results

}  // namespace

CMBClient::CMBClient(CAppCore& core, std::int32_t kind, std::string_view name, std::shared_ptr<ISession> session)
    : CEventHookBase(name, 0), core_(core), kind_(kind), session_(std::move(session)) {}

CMBClient::~CMBClient() { session_->Close(true); }

CMBClient::User CMBClient::user() const {
  const std::lock_guard held(lock_);
  return user_.value_or(User{});
}

void CMBClient::SetUserInfo(std::string_view userKey, std::string_view userId, std::string_view branchId,
                            std::int32_t brokerId) {
  {
    const std::lock_guard held(lock_);
    user_ = {std::string(userKey), std::string(userId), std::string(branchId), brokerId};
  }
  core_.SetCurrentClient(userKey);
}

std::string CMBClient::GetUserPath() const { return core_.GetUserPath() + folderName(user().key) + "/"; }

std::shared_ptr<ILocalCfg> CMBClient::GetUserCfg(std::string_view fileName, CfgKind kind, bool readOnly) {
  return core_.GetLocalCfg(fileName, kind, GetUserPath(), readOnly);
}
std::shared_ptr<ILocalCfg> CMBClient::GetUserSetCfg() { return GetUserCfg("userset.json", CfgKind::json); }
std::shared_ptr<ILocalCfg> CMBClient::GetCacheCfg() { return GetUserCfg("cache.json", CfgKind::json); }
std::shared_ptr<ILocalCfg> CMBClient::GetMemCacheCfg() { return GetUserCfg("memcache.json", CfgKind::jsonInMemory); }

std::shared_ptr<IDataService> CMBClient::GetService(std::string_view name) {
  return core_.GetService(shared_from_this(), name);
}

HookResult CMBClient::OnBeforeSubmit(ISession& session, const SessionMessage& message) {
  if (&session != session_.get() || !session.IsLoggedIn()) return HookResult::pass;
  {
    const std::lock_guard held(lock_);
    if (user_) return HookResult::pass;
  }
  message.job->setError({100, 20000, sessionResult(kLoggingIn).text});
  session.PostMessage({MessageKind::answer, session_, message.job});
  return HookResult::taken;
}
