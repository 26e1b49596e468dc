// `CMBClient`: one session of the program with its user, folder and services.
//
// The core owns the contexts. The session ends with its context.
#pragma once

#include <mutex>

#include "sessions/core.h"

class CAppCore;
class CVYRSession;

class CMBClient final : public vyr::mobile::IMBClient,
                        public vyr::mobile::CEventHookBase,
                        public std::enable_shared_from_this<CMBClient> {
 public:
  CMBClient(CAppCore& core, std::int32_t kind, std::string_view name, std::shared_ptr<vyr::mobile::ISession> session);
  ~CMBClient() override;

  std::shared_ptr<vyr::mobile::ISession> GetSession() const override { return session_; }
  std::int32_t GetKind() const override { return kind_; }
  std::string GetName() const override { return session_->GetName(); }

  // The user's folder is made when it is missing, and the context becomes the core's current one.
  void SetUserInfo(std::string_view userKey, std::string_view userId, std::string_view branchId,
                   std::int32_t brokerId) override;
  std::string GetUserKey() const override { return user().key; }
  std::string GetUserID() const override { return user().id; }
  std::string GetBranchID() const override { return user().branchId; }
  std::int32_t GetBrokerID() const override { return user().brokerId; }

  std::string GetUserPath() const override;
  std::shared_ptr<vyr::mobile::ILocalCfg> GetUserSetCfg() override;
  std::shared_ptr<vyr::mobile::ILocalCfg> GetCacheCfg() override;
  std::shared_ptr<vyr::mobile::ILocalCfg> GetMemCacheCfg() override;
  std::shared_ptr<vyr::mobile::ILocalCfg> GetUserCfg(std::string_view fileName, vyr::mobile::CfgKind kind,
                                                     bool readOnly = false) override;
  std::shared_ptr<vyr::mobile::IDataService> GetService(std::string_view name) override;

  // A session that has logged in without a user answers its requests with an error.
  vyr::mobile::HookResult OnBeforeSubmit(vyr::mobile::ISession& session,
                                         const vyr::mobile::SessionMessage& message) override;

 private:
  struct User {
    std::string key, id, branchId;
    std::int32_t brokerId = 0;
  };
  User user() const;

  CAppCore& core_;
  const std::int32_t kind_;
  const std::shared_ptr<vyr::mobile::ISession> session_;
  mutable std::mutex lock_;
  std::optional<User> user_;
};
