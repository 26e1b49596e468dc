// "TPMSvc": registers this device with the push server, and hands that server's pushes to a listener. It has three
// sessions of its own:
//
//   BackstageTP   connected -> "ACL.checkuser" -> logged in
//   TPMLink       then connected -> touch -> "SSO:applysso" (backstage) -> 10200 -> "PUL:update_device_info"
//   (backstage,
//                 when the server wants it) -> logged in
//   PushSwapLink  never connected: the listener takes the pushes from it
//
//   10200   0 [33] machine, 33 u32 vendor, 37 u32 application, 41 u64 device token, 49 [65] token of "SSO:applysso"
//   answer  0 u64 device token, 73 u8 1: tell the device's information
//
// A step that fails closes its connection. The device token lasts in datacache.json.
//
//   Set "RunParam"  JSON {"Token", "OID", "ClustreID"}, before the start
#pragma once

#include "sessions/core.h"

class CTPMSvc final : public CDataServiceBase {
 public:
  CTPMSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
      : CDataServiceBase(client, core, "TPMSvc", 0) {}

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  // 0 when it runs, also when it did before; 1 without a listener, and when a session can't be made.
  std::int32_t Start(const std::shared_ptr<vyr::mobile::IMsgNotify>& listener);
  // Where the listener finds the pushes; null before the start.
  std::shared_ptr<vyr::mobile::ISession> GetPushSession() const;

 private:
  using Message = vyr::mobile::SessionMessage;
  using Client = std::shared_ptr<vyr::mobile::IMBClient>;
  class Inbox;

  struct State {
    std::string token, oid, clusterId;  // given
    std::string userKey, account;       // of the account check
    std::weak_ptr<vyr::mobile::IMBClient> backstage, link, swap;
  };
  State state() const;

  Client openLink(std::string_view name, std::int32_t options, std::string_view clusterId,
                  void (CTPMSvc::*handler)(const Message&));
  std::string terminalField(int number) const;
  int publicNumber(std::string_view key) const;
  void logIn(const Client& client) const;

  void OnBackstageMessage(const Message& message);
  void OnCheckUserAnswer(const Message& message);
  void OnLinkMessage(const Message& message);
  void SendApplySSO();
  void OnApplySSOAnswer(const vyr::ulmex::IJob& job);
  void OnDeviceTokenAnswer(const Message& message);

  std::vector<std::shared_ptr<Inbox>> inboxes_;  // of the caller's thread
  mutable std::mutex stateLock_;
  State state_;
};
