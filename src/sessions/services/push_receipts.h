// "PushMsgBackSvc": confirms the pushed messages that ask for it ("recv_type" 1) with the call "CMS.1040", on the
// session that brought them. The push goes on to the owner, and nobody hears how the call ended.
#pragma once

#include "sessions/core.h"

class CPushMsgBackSvc final : public CDataServiceBase {
 public:
  CPushMsgBackSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
      : CDataServiceBase(client, core, "PushMsgBackSvc", 1) {}

  void OnRegistered() override { HearAllSessions(); }
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession& session,
                                      const vyr::mobile::SessionMessage& message) override;

 private:
  bool OnJobError(const vyr::ulmex::IJob&, std::uint64_t) override { return true; }
};
