// "CacheUserInfo": where the user is, as the section "Region" of datacache.json had it at the last login of a session.
//
//   Get "Country", "Region", "City", "ISP"
#pragma once

#include <map>

#include "sessions/core.h"

class CCacheUserInfo final : public CDataServiceBase {
 public:
  CCacheUserInfo(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
      : CDataServiceBase(client, core, "CacheUserInfo", 0) {}

  vyr::Values Get(std::string_view key, const vyr::Values& = {}) override;

  void OnRegistered() override { HearAllSessions(); }
  void OnSessionNotify(vyr::mobile::ISession&) override;

 private:
  std::mutex regionLock_;
  std::map<std::string_view, std::string> region_;
};
