// A running application core in folders of its own, over the real engine or the one that the test gives.
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "sessions/core/app_core.h"
#include "support/test_folders.h"

namespace vyr::test {

class TestAppInfo : public mobile::IAppInfo {
 public:
  std::string GetHomePath() const override { return foundation::appDirectories().home() + "/"; }
  std::string GetLogPath() const override { return foundation::appDirectories().log() + "/"; }
  std::string GetDataPath() const override { return GetHomePath(); }
  std::string GetTmpPath() const override { return foundation::appDirectories().cache() + "/"; }
  std::string GetUserPath() const override { return foundation::appDirectories().user() + "/user_guest/"; }
  std::string GetDownloadPath() const override { return GetTmpPath(); }
  std::string GetServerListText() const override { return serverList; }
  std::string GetMachineInfoText() const override { return {}; }
  void ShowMessage(std::int32_t, std::string_view) override {}

  std::string serverList;
};

// Folders, application information and core, in the order in which they need each other.
struct CoreFixture {
  explicit CoreFixture(mobile::EngineFactory makeEngine = {}) : core(std::move(makeEngine)) {}

  TestFolders folders;
  TestAppInfo appInfo;
  CAppCore core;
};

}  // namespace vyr::test
