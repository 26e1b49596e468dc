// "HQFileSvc": named files of the quote servers, fetched in parts and kept in HQFileCache/, with their digests in
// HQFileInfo.json. A file that hasn't changed costs one small request.
//
//   Set "DownFile"  name, flag for the server, the caller's job data
//   Execute         that job data     1 without such a task or a session; else the local answer "Local:HQFileSvc"
//                                     follows, with the file's bytes or an error
//
// A name may have folders, but stays inside the cache. Only a whole file with the server's digest is kept or given.
#pragma once

#include <map>

#include "sessions/core.h"

class CHQFileSvc final : public CDataServiceBase {
 public:
  CHQFileSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  std::int32_t Execute(std::int32_t caller, std::string_view, std::int32_t) override;
  void OnRegistered() override { HearAllSessions(); }

 private:
  struct HQFileTask {
    std::string name;  // UTF-8
    std::uint32_t flag = 0;
    std::uint64_t caller = 0;
    std::string path{}, md5{}, data{};
    std::size_t length = 0;
  };

  void OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t) override;
  bool OnJobError(const vyr::ulmex::IJob& job, std::uint64_t) override;
  void ask(HQFileTask task, const std::optional<std::string>& request);
  void takeInformation(HQFileTask task, std::string_view answer);
  void takePart(HQFileTask task, std::string_view answer);
  void askForPart(HQFileTask task);
  void keep(const HQFileTask& task);
  void refuse(const HQFileTask& task, std::string_view reason);

  const std::shared_ptr<vyr::mobile::ILocalCfg> information_;
  std::mutex namedLock_;
  std::map<std::uint64_t, HQFileTask> named_;   // not yet begun, by caller
  vyr::mobile::PendingJobs<HQFileTask> tasks_;  // a task travels with its one request
};
