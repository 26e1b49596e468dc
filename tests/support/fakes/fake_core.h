// A core whose sessions a test answers, for the bridge and for every screen that asks servers.
//
//   FakeBridge fake;                                   // running, without a server
//   fake.connect(SessionType::quotes);
//   fake.bridge.CallRedirectJob(...);
//   fake.session(SessionType::quotes).answer(recordedQuotes);
//   settle();                                          // answers come from the event loop
#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "bridge/session_bridge.h"
#include "sessions/core.h"
#include "sessions/watchlists/group_commands.h"
#include "support/fakes/fake_session.h"

namespace vyr::test {

// Keeps what was set; answers what the test prepared.
class FakeService : public mobile::IDataService {
 public:
  // Set, Get and Execute share this list, so it shows their calls in the order in which they came.
  // Execute is entered under its own name with its text as the argument.
  std::vector<std::pair<std::string, Values>> commands;
  std::map<std::string, Values> answers;

  std::int32_t Set(std::string_view key, const Values& arguments) override {
    commands.emplace_back(key, arguments);
    return 0;
  }
  Values Get(std::string_view key, const Values& arguments) override {
    commands.emplace_back(key, arguments);
    // A key without a prepared answer gives default Values, and is entered in the map by the
    // lookup.
    return answers[std::string(key)];
  }
  std::int32_t Execute(std::int32_t, std::string_view text, std::int32_t) override {
    commands.emplace_back("Execute", Values{std::string(text)});
    return 1;
  }
};

// Holds one fake session and gives back the user data that was set. It has no settings files or
// services: those getters give null.
class FakeClient : public mobile::IMBClient {
 public:
  FakeClient(std::int32_t kind, std::string name)
      : m_kind(kind), m_session(std::make_shared<FakeSession>(std::move(name))) {}

  // Open to the test, which can read what SetUserInfo stored or put values here directly.
  std::string userKey, userId, branchId;
  std::int32_t brokerId = 0;

  FakeSession& session() { return *m_session; }
  std::shared_ptr<mobile::ISession> GetSession() const override { return m_session; }
  std::int32_t GetKind() const override { return m_kind; }
  // The session keeps the only copy of the name, so client and session can't differ. FakeCore
  // finds a session's client by it.
  std::string GetName() const override { return m_session->GetName(); }
  void SetUserInfo(std::string_view key, std::string_view id, std::string_view branch, std::int32_t broker) override {
    userKey = key, userId = id, branchId = branch, brokerId = broker;
  }
  std::string GetUserKey() const override { return userKey; }
  std::string GetUserID() const override { return userId; }
  std::string GetBranchID() const override { return branchId; }
  std::int32_t GetBrokerID() const override { return brokerId; }
  std::string GetUserPath() const override { return {}; }
  std::shared_ptr<mobile::ILocalCfg> GetUserCfg(std::string_view, mobile::CfgKind, bool) override { return {}; }
  std::shared_ptr<mobile::ILocalCfg> GetUserSetCfg() override { return {}; }
  std::shared_ptr<mobile::ILocalCfg> GetCacheCfg() override { return {}; }
  std::shared_ptr<mobile::ILocalCfg> GetMemCacheCfg() override { return {}; }
  std::shared_ptr<mobile::IDataService> GetService(std::string_view) override { return {}; }

 private:
  std::int32_t m_kind;
  std::shared_ptr<FakeSession> m_session;
};

// Core and session manager in one object. Sessions don't come from CreateSession, which gives
// null, but with the clients that CreateClient makes and keeps under their names. PopMessage has
// nothing to give, so what a test wants to arrive goes through the fake sessions.
class FakeCore : public mobile::IAppCore, public mobile::ISessionManager {
 public:
  // --- for the test ---
  std::map<std::string, std::shared_ptr<FakeClient>> clients;
  std::map<std::string, std::shared_ptr<FakeService>>
      services;                      // by name; others are missing, but for the real watch lists
  // Start, end, ticks, removed clients and cleared caches are entered; the making of a client is
  // not.
  std::vector<std::string> journal;  // what happened in which order
  // Read in Init, so a change takes effect at the next start only.
  bool starts = true;
  // When false, CreateClient gives null and leaves the known clients as they are.
  bool makesClients = true;

  // --- IAppCore ---
  std::int32_t Init(mobile::IAppInfo& appInfo) override {
    // Kept as a pointer, even when the start fails. The object must outlive its use here, and Init
    // must come before the path getters, which go through it.
    m_appInfo = &appInfo;
    journal.push_back(starts ? "started" : "not started");
    return starts ? 0 : 1;
  }
  void Exit() override { journal.push_back("ended"); }
  void OnTimer(std::int64_t) override { journal.push_back("tick"); }
  mobile::IAppInfo& GetAppInfo() override { return *m_appInfo; }
  std::string GetHomePath() const override { return m_appInfo->GetHomePath(); }
  std::string GetUserPath() const override { return m_appInfo->GetUserPath(); }
  std::string GetTmpPath() const override { return m_appInfo->GetTmpPath(); }
  std::string GetLogPath() const override { return m_appInfo->GetLogPath(); }
  std::string GetDataPath() const override { return m_appInfo->GetDataPath(); }
  // Names are appended to the home path as they are, so it has to end with a slash: "/tmp/a/"
  // gives "/tmp/a/hqcfg/".
  std::string GetHQCfgPath() const override { return GetHomePath() + "hqcfg/"; }
  std::string GetSystemFilePath() const override { return GetHomePath() + "sysfile/"; }
  std::int32_t GetQSID() const override { return 999; }
  std::string GetAppName() const override { return "vyr"; }
  std::string GetDeviceName() const override { return "Linux"; }
  std::uint32_t GetMachFlag() const override { return 0; }
  std::shared_ptr<mobile::ILocalCfg> GetSystemCfg() override {
    return GetLocalCfg("syscfg.json", mobile::CfgKind::json);
  }
  std::shared_ptr<mobile::ILocalCfg> GetUlmexCfg() override {
    return GetLocalCfg("syscfg/ulmex.xml", mobile::CfgKind::xml);
  }
  std::shared_ptr<mobile::ILocalCfg> GetMemCacheCfg() override { return {}; }
  std::shared_ptr<mobile::ILocalCfg> GetDataCacheCfg() override { return {}; }
  std::shared_ptr<mobile::ILocalCfg> GetLocalCfg(std::string_view name, mobile::CfgKind kind,
                                                 std::string_view folder = {}, bool = false) override {
    // Files are remembered by name alone. A second request for the same name gets the first file,
    // even with another kind or folder.
    auto& file = m_files[std::string(name)];
    // An empty entry is opened now, and again at the next request if opening gave null. Files are
    // opened read-only whatever the caller passes as the last argument. Without a folder the name
    // counts from the home path.
    if (!file)
      file = openLocalCfg(kind, (folder.empty() ? GetHomePath() : std::string(folder)) + std::string(name),
                          {.readOnly = true});
    return file;
  }
  void ReleaseLocalCfg(const std::string&) override {}
  void AddCfgHook(const std::shared_ptr<mobile::ICfgHook>&) override {}
  void RemoveCfgHook(const mobile::ICfgHook*) override {}
  std::int32_t RouteCfgData(const std::shared_ptr<mobile::IMBClient>&, std::string_view, const std::string&,
                            const Values&) override {
    return 0;
  }
  void RegisterService(mobile::ServiceClass) override {}
  std::shared_ptr<mobile::IDataService> GetService(const std::shared_ptr<mobile::IMBClient>&,
                                                   std::string_view name) override {
    // What the test has put in comes first, even a null entry, so a test can replace the watch
    // lists or take them away.
    const auto found = services.find(std::string(name));
    if (found != services.end()) return found->second;
    if (name != CSelfStockDS::kName) return nullptr;
    // Made at the first request and kept, so later requests see the same lists, whichever client
    // asks.
    if (!m_watchLists) m_watchLists = std::make_shared<CSelfStockDS>(nullptr, *this);
    return m_watchLists;
  }
  std::shared_ptr<mobile::IMBClient> CreateClient(std::int32_t kind, std::string_view name) override {
    if (!makesClients) return {};
    // A second client of the same name takes the place of the first, with a new session.
    // References to the old session hold only while someone still owns the old client.
    return clients[std::string(name)] = std::make_shared<FakeClient>(kind, std::string(name));
  }
  void RemoveClient(std::string_view name) override {
    // Entered even if there is no client of that name.
    journal.push_back("quit " + std::string(name));
    clients.erase(std::string(name));
  }
  std::shared_ptr<mobile::IMBClient> FindClientBySession(const mobile::ISession& session) const override {
    // The search goes by name and not by object: the session of a replaced client finds the new
    // client.
    return FindClientBySessionName(session.GetName());
  }
  std::shared_ptr<mobile::IMBClient> FindClientBySessionName(std::string_view name) const override {
    const auto found = clients.find(std::string(name));
    return found == clients.end() ? nullptr : found->second;
  }
  std::shared_ptr<mobile::IMBClient> FindClientByUserKey(std::string_view) const override { return {}; }
  // No client is ever the current one, and GetClients stays empty even when `clients` is not.
  std::shared_ptr<mobile::IMBClient> GetCurrentClient() const override { return {}; }
  std::vector<std::shared_ptr<mobile::IMBClient>> GetClients() const override { return {}; }
  void AddEventHook(const std::shared_ptr<mobile::IEventHook>&) override {}
  void RemoveEventHook(const mobile::IEventHook*) override {}
  // No timer is kept, so none fires.
  std::uint32_t SetTimer(std::int32_t, std::weak_ptr<mobile::IMBTimer>) override { return 0; }
  void KillTimer(std::uint32_t) override {}
  // Stored for the test to read in `values`; GetV doesn't give it back.
  void SetV(std::string_view key, const Values& arguments) override { values[std::string(key)] = arguments; }
  Values GetV(std::string_view, const Values&) const override { return {}; }
  void SelectHost(std::string_view, std::string_view, bool) override {}
  std::optional<HostChoice> GetSelectedHost(std::string_view) const override { return {}; }
  void ReloadServerList() override {}
  // Always 0, so numbers from here can't tell requests apart.
  std::int32_t NextSequence() override { return 0; }
  void ClearCache() override { journal.push_back("cache cleared"); }
  mobile::ISessionManager& GetSessionManager() override { return *this; }
  CSysRSManager& GetRSManager() override { std::abort(); }  // a fake core has no threads
  std::map<std::string, Values> values;

  // --- ISessionManager ---
  std::shared_ptr<mobile::ISession> CreateSession(std::string_view, bool) override { return {}; }
  std::shared_ptr<mobile::ISession> FindSession(std::string_view) const override { return {}; }
  void CloseSession(std::string_view) override {}
  std::optional<mobile::SessionMessage> PopMessage() override { return {}; }
  std::int32_t GetBestHostID(std::int32_t) const override { return 0; }
  // Stays set for the life of the core; Init doesn't take it back.
  void SetExiting() override { m_exiting = true; }
  bool IsExiting() const override { return m_exiting; }

 private:
  mobile::IAppInfo* m_appInfo = nullptr;
  std::map<std::string, std::shared_ptr<mobile::ILocalCfg>> m_files;
  std::shared_ptr<CSelfStockDS> m_watchLists;
  bool m_exiting = false;
};

// The real bridge over such a core. A clock that stands still lets it deliver everything in one turn.
struct FakeBridge {
  explicit FakeBridge(MessagePump::Clock clock = [] { return std::chrono::steady_clock::time_point(); })
      : FakeBridge(std::make_unique<FakeCore>(), std::move(clock)) {}

  // Opens a session that is logged in.
  FakeSession& connect(int type, ConnectedCallback connected = {}) {
    // The client must exist once ConnectSession returns, because its session is looked up right
    // after.
    sessions.ConnectSession(type, "100", std::move(connected));
    return session(type);
  }
  // Throws std::out_of_range when there is no client for the type, as when makesClients is false.
  // After a new connection ask again, since the session is another object.
  FakeSession& session(int type) { return core.clients.at(sessionName(type))->session(); }

  // Refers to the object that `sessions` owns.
  FakeCore& core;
  SessionMgr sessions;
  SessionMgrBridge bridge;

 private:
  // Takes the core as an argument so that the reference is bound before the pointer moves on. This
  // rests on `core` being declared before `sessions`, as members are initialised in that order.
  FakeBridge(std::unique_ptr<FakeCore> made, MessagePump::Clock clock)
      : core(*made), sessions(std::move(made)), bridge(sessions, std::move(clock)) {
    bridge.Init("1.00");
  }
};

}  // namespace vyr::test
