// "UpgradeService": asks which packages are due, fetches them in chunks from its session's server or over HTTP, and
// installs them (package_store.h). A download that was interrupted goes on where it stopped.
//
//   Set "Param"        1 for one named package, its name, the client's version
//   Set "ExpandParam"  1 to ask the server, 0 to fetch upgrade.json; 1 to ask for the program itself too
//   Execute            job data for the notices     1 while a run is under way
//
//   9911    0 [16] "Update", 16 [32] file, 48 u32 offset, 52 u16 wanted, 54 [20] the head of the last answer
//   answer  0 u32 length of the file, 4 [16] its MD5, 20 u16 n, 22 [n]
//
// Local answers: "UPDS_Start", "UPDS_progress" after each chunk, "UPDS_Done" after the mandatory packages and at the
// end (there with "AllDone"), and errors under the service's name. A package that can't be fetched is skipped. Nothing
// is installed without its digest; one over HTTP that has none only with "Public"/"AllowUnverifiedPackages".
#pragma once

#include <atomic>

#include "sessions/messages/calls.h"
#include "sessions/packages/http_download.h"
#include "sessions/packages/package_store.h"

class CUpgradeService final : public CDataServiceBase {
 public:
  CUpgradeService(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  std::int32_t Execute(std::int32_t caller, std::string_view, std::int32_t) override;
  void Shutdown() override { downloader_.Shutdown(); }

 private:
  using Package = packages::Package;
  using JobError = vyr::ulmex::JobError;

  struct Options {
    bool isNamed = false, asksServer = false, wantsFrame = false;
    std::string name, version;
  };
  struct Run {
    std::uint64_t caller = 0;
    bool isSingle = false;
    std::vector<Package> list{};
    std::size_t index = 0;
    std::uint32_t offset = 0;
    std::string head{};  // of the last chunk from the server
  };

  Options options() const;
  int setting(std::string_view key) const { return core().GetSystemCfg()->GetInt("Public", key); }
  bool send(const std::optional<messages::Call>& call);
  void OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t) override;
  bool OnJobError(const vyr::ulmex::IJob& job, std::uint64_t) override;

  void query();
  void takeInformation(const vyr::ulmex::IJob& job);

  Package& current() { return run_.list[run_.index]; }
  void beginPackage();
  void askForChunk();
  void takeServerChunk(std::string_view answer);
  void takeHttpChunk(const CHttpDownFile::Result& result);
  void takeChunk(std::int64_t length, const std::string& hash, std::string_view bytes);
  void goOn();
  void packageDone();
  void skipPackage(const JobError& error);

  LocalAnswer doneNotice(int state, bool isAll = false) const;
  void tell(LocalAnswer notice);
  void end(std::vector<LocalAnswer> notices);

  mutable std::mutex optionsLock_;
  Options options_;
  // A run has one request at a time, and is continued by the thread that delivers its answer.
  std::atomic<bool> isRunning_ = false;
  Run run_;
  packages::PackageStore store_;
  CHttpDownFile downloader_;
};
