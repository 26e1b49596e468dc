// "ErrorSvc": tells the owner of a session of failed quote requests with the local answer "ErrorNotify", once for each
// error text within "Public"/"ErrReNotifyTime" seconds. The failed request still reaches whoever waits for it.
#pragma once

#include <chrono>
#include <map>

#include "sessions/core.h"

class CErrorService final : public CDataServiceBase {
 public:
  CErrorService(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);

  void OnRegistered() override { HearAllSessions(); }
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession& session,
                                      const vyr::mobile::SessionMessage& message) override;

  // Whether an error with this text is to be told now; then it counts as told.
  bool takeTurn(const std::string& text, std::chrono::steady_clock::time_point now);

 private:
  std::chrono::seconds interval_;
  std::mutex toldLock_;
  std::map<std::string, std::chrono::steady_clock::time_point> told_;
};
