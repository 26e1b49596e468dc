// "BehaviorAnalysisSvc": the log of what the user does (usage_store.h). It does nothing and makes no file unless the
// settings turn on "Public"/"BehaviorAnalysisSync", which uploads finished records, or "PugCount", which keeps them for
// statistics. It speaks only through the context that `SetCurClient` gave it.
//
//   Set "ClientOperInfo"    page id, page name, function id, function name, type, parameter, unused, 1 to put the
//                           former page before the id, static information, 1 to count
//   Set "ClientLoginInfo"   function id, function name, parameter; sent at once
//   Set "PCClientOperInfo"  JSON: "OperType", "FuncType", "PageID", "PageName", "FuncID", "OperParam", "StaticInfo";
//                           each "FuncType" has an open page of its own, and "Login" is a login
//   Set "RecentBrowsing"    JSON (recent_browsing.h); sent at once; 1 when it is no JSON
//   Set "Account" (text), "Clear"
//   Get "QueryPugByTime", "QueryPugByOpNum"  start of the page ids  -> JSON; only these wait for the file
//
// Commands come from one thread. The work is done on that of the database.
#pragma once

#include <atomic>

#include "sessions/core.h"
#include "sessions/usage/recent_browsing.h"
#include "sessions/usage/usage_store.h"

class CBehaviorAnalysisSvc final : public CDataServiceBase, public vyr::mobile::IMBTimer {
 public:
  CBehaviorAnalysisSvc(
      const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core,
      std::function<std::time_t()> clock = [] { return std::time(nullptr); });

  std::int32_t Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;
  // Returns when all commands so far are carried out.
  void flush();

  void OnRegistered() override;
  void Shutdown() override;
  void OnSessionNotify(vyr::mobile::ISession& session) override;
  vyr::mobile::HookResult OnJobAnswer(vyr::mobile::ISession&, const vyr::mobile::SessionMessage& message) override {
    return takeOwnAnswer(message);
  }
  void OnTimer(std::uint32_t timerId) override;

 private:
  using Operation = vyr::mobile::UserOperation;
  using Connection = vyr::mobile::Database::Connection;

  // Who sends a record, as it was when the command came.
  struct Sender {
    std::weak_ptr<vyr::mobile::ISession> session;
    std::string userId, loginAccount, account, machine, device;
    std::int64_t network;
  };
  std::optional<Sender> sender();
  void send(const Sender& from, std::string_view call, const JsonHandle& records, std::uint64_t context = 0);

  void logOpening(const Operation& operation);
  void logClosing(const Operation& operation);
  void OnClientOperation(const vyr::Values& arguments);
  void OnPCOperation(std::string_view json);
  void SendLoginRecord(const std::string& pageId, const std::string& functionId, const std::string& parameter);
  bool OnRecentBrowsing(const std::string& json);
  void reportBrowsing(const Sender& from, const std::string& json, std::time_t now);
  void UploadBatch();
  void sendBatch(const Sender& from, const std::vector<vyr::mobile::UsageStore::Record>& records);
  void OnJobSuccess(const vyr::ulmex::IJob& job, std::uint64_t batch) override;
  bool OnJobError(const vyr::ulmex::IJob&, std::uint64_t) override { return true; }

  const std::function<std::time_t()> clock_;
  const std::shared_ptr<vyr::mobile::ILocalCfg> state_;
  const bool uploads_, keepsStatistics_;
  const int windowSeconds_;
  int uploadSeconds_;
  std::uint32_t uploadTimer_ = 0, tidyTimer_ = 0;
  std::atomic<bool> hasReconnected_ = false, hasEnded_ = false;
  std::atomic<std::time_t> foundNothingAt_;

  // Of the commands' thread.
  std::optional<Operation> openPage_;
  std::string openPageId_;  // without the former page before it
  std::map<std::string, Operation> openPageOfType_;

  std::mutex logLock_;  // guards the next three
  std::string account_;
  std::uint64_t batch_ = 0;
  std::vector<std::int64_t> batchIndexes_;

  // Of the database's thread.
  vyr::mobile::UsageStore store_;
  std::optional<vyr::mobile::RecentBrowsing> browsing_;
  std::optional<vyr::mobile::Database> file_;  // the last member: its thread ends first
};
