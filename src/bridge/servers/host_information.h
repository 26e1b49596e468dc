// `CAppInfo`: answers the core's questions about the host program, and passes its notices on to the screens.
#pragma once

#include <QString>
#include <mutex>
#include <string>
#include <string_view>

#include "platform/base/callback.h"
#include "sessions/core.h"

class CAppInfo : public vyr::mobile::IAppInfo {
 public:
  // Notices of the core, told from the event loop: their kind and their text.
  void setNoticeReceiver(Callback<int, const QString&> receiver);

  // The folder of a user, user_<id>; "guest" until another is named. False, with the former folder kept, for an id
  // that can't name one.
  bool SetUserDir(const QString& userId);
  // What logins tell of this machine.
  void setMachineInfo(std::string gbk);

  std::string GetHomePath() const override;
  std::string GetLogPath() const override;
  std::string GetDataPath() const override { return GetHomePath(); }
  std::string GetTmpPath() const override;
  std::string GetUserPath() const override;
  std::string GetDownloadPath() const override { return GetTmpPath(); }
  std::string GetServerListText() const override { return {}; }
  std::string GetMachineInfoText() const override;
  void ShowMessage(std::int32_t kind, std::string_view text) override;

 private:
  mutable std::mutex m_lock;
  std::string m_userFolder = "user_guest";
  std::string m_machineInfo;
  Callback<int, const QString&> m_receiver;
};
