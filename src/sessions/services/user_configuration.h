// "CfgService": the user's own values of settings, and commands that read or write any configuration file.
//
//   Set "SetUserCfg"  section, key, value, file name
//   Get "GetUserCfg"  section, key, default, file name   -> the value
//   Get "CfgData"     command                            -> 0 or 1 (no such file, or not written), the value read
//
// A command is an object in JSON: "CfgType" (CfgKind), "RelativeName", "Path", "Key", "Index"; "OperActive" "Set" with
// "Value" and "Flush", or anything else with "Reload". The file lies in the folder of the user "VYRID", or else in the
// folder "CfgHomeType". No command reaches a file outside the folders of the program.
#pragma once

#include "sessions/core.h"

class CCfgService final : public CDataServiceBase {
 public:
  CCfgService(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core)
      : CDataServiceBase(client, core, "CfgService", 0) {}

  // What the user has in place of a setting of `fileName`, such as "syscfg.json". Kept in UserSetCfg.json.
  void SetUserCfg(std::string_view section, std::string_view key, std::string_view value, std::string_view fileName);
  std::string GetUserCfg(std::string_view section, std::string_view key, std::string_view otherwise,
                         std::string_view fileName);

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;

 private:
  std::shared_ptr<vyr::mobile::ILocalCfg> userValues();
  std::shared_ptr<vyr::mobile::ILocalCfg> fileOf(const std::shared_ptr<clibJsonValue>& command, bool writes);
  vyr::Values runCommand(std::string_view text);
};
