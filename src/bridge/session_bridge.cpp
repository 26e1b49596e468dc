/*
 * Joins the parts of the bridge into one object and runs the core's life for the screens. Init
 * starts the core and a timer that hands it the time each second; shutdown ends both. The session
 * calls look up a session by its type in SessionMgr and pass the work on to it, to its client or
 * to the core. The server calls read the list that the core holds at that moment. SessionMgr owns
 * the sessions, so nothing about them is stored here.
 */
#include "bridge/session_bridge.h"

#include <chrono>

#include "bridge/servers/host_information.h"
#include "sessions/core.h"

// The parts are built in the order in which the class lists its bases, whatever the order here.
// QuoteCalls needs Requests to stand before it.
SessionMgrBridge::SessionMgrBridge(SessionMgr& sessions, MessagePump::Clock clock)
    : Notices(sessions),
      Requests(sessions, targets()),
      QuoteCalls(static_cast<Requests&>(*this)),
      StoredValues(sessions),
      CoreOptions(sessions, *this, *this),
      GroupCommands(sessions, targets()),
      ServiceLogin(sessions, *this),
      SessionIdentity(sessions, *this),
      AccountLogins(sessions, *this),
      CheckedUserLogins(sessions, *this),
      TradeCalls(sessions),
      TradingSessions(sessions, *this),
      TerminalText(sessions, *this),
      UsageCalls(sessions),
      m_sessions(sessions),
      m_pump(sessions, targets(), std::move(clock)) {
  // Set here and not in Init, so that notices which the core sends while it starts already have a
  // receiver.
  m_sessions.appInfo().setNoticeReceiver(Callback<int, const QString&>(this, &SessionMgrBridge::OnCoreNotice));
}

SessionMgrBridge::~SessionMgrBridge() { shutdown(); }

// Calling it again while the core runs keeps the one timer; a second would double the ticks. After
// a failed start there is no timer, and a later call can try again.
bool SessionMgrBridge::Init(const QString& version) {
  const bool isRunning = m_sessions.Init(version);
  if (isRunning && !m_tick) m_tick = every(1.0, this, &SessionMgrBridge::OnTimer);
  LoadBreedTypeMap();
  return isRunning;
}

void SessionMgrBridge::OnTimer() {
  // A steady clock doesn't jump when the system time is changed. Its value counts from an
  // arbitrary start, so it is good for intervals and not as a date. Fractions are cut off: 7.9
  // seconds give 7.
  const auto now = std::chrono::steady_clock::now().time_since_epoch();
  m_sessions.core().OnTimer(std::chrono::duration_cast<std::chrono::seconds>(now).count());
}

void SessionMgrBridge::OnCoreNotice(int kind, const QString& text) {
  constexpr int kWatchListsChanged = 100;
  // Reset before the notice goes on, so that a listener that asks for the lists at once doesn't
  // get the cached ones. The notice itself is passed on for this kind, too.
  if (kind == kWatchListsChanged) ResetZXGCache();
  OnIOCtrlNotify(kind, text);
}

void SessionMgrBridge::OnSysWillTerminate() { m_sessions.setExiting(); }

// Exiting is declared first, so that the sessions closed below don't tell their waiting receivers.
// The timer goes before the core, or a tick could reach a core that has stopped. A second call, as
// from the destructor after an explicit one, does no harm: SessionMgr returns at once when it
// isn't running.
void SessionMgrBridge::shutdown() {
  OnSysWillTerminate();
  m_tick.reset();
  m_sessions.shutdown();
}

int SessionMgrBridge::GetMachFlag2() const { return int(m_sessions.core().GetMachFlag()); }
void SessionMgrBridge::ClearCache() { m_sessions.core().ClearCache(); }

// Type 3 goes to cluster "102", for example. A type without a usual cluster, such as 6, is refused
// by the overload below.
bool SessionMgrBridge::ConnectSession(int sessionType, const ConnectedCallback& connected) {
  const SessionSetup* setup = sessionSetup(sessionType);
  return setup && ConnectSession(sessionType, connected,
                                 QString::fromUtf8(setup->cluster.data(), qsizetype(setup->cluster.size())));
}

bool SessionMgrBridge::ConnectSession(int sessionType, const ConnectedCallback& connected, const QString& clusterId) {
  const SessionSetup* setup = sessionSetup(sessionType);
  // The test is for the type's usual cluster, not for clusterId: types that only a login connects
  // are refused here even when the caller names a cluster.
  return setup && !setup->cluster.empty() && m_sessions.ConnectSession(sessionType, clusterId, connected);
}

bool SessionMgrBridge::HasHQ2Session() const { return m_sessions.session(SessionType::quotes) != nullptr; }
void SessionMgrBridge::HQQuit() { m_sessions.QuitSession(SessionType::quotes); }
void SessionMgrBridge::CTPQuit() { m_sessions.QuitSession(SessionType::futures); }
void SessionMgrBridge::ZXQuit() { m_sessions.QuitSession(SessionType::information); }

void SessionMgrBridge::DisConnectSession(int sessionType) {
  // The empty receiver means that nobody hears the answer. The session stays registered in
  // SessionMgr, unlike after QuitSession, so ActivationSession still finds it.
  m_sessions.send(sessionType, {.jobClass = "CTAJob_CloseEx"}, {});
}

void SessionMgrBridge::ActivationSession(int sessionType) {
  if (const auto session = m_sessions.session(sessionType)) session->Reconnect();
}

void SessionMgrBridge::ReConnectSession(int sessionType) {
  if (const auto session = m_sessions.session(sessionType)) session->Set("DisConnect");
}

// Null both for a type that isn't open and for a session without a client, so callers need just
// one test.
static std::shared_ptr<vyr::ulmex::IClient> clientOf(const SessionMgr& sessions, int sessionType) {
  const auto session = sessions.session(sessionType);
  return session ? session->GetClient() : nullptr;
}

qint64 SessionMgrBridge::GetCurentConnectID(int sessionType) const {
  const auto client = clientOf(m_sessions, sessionType);
  return client ? client->hostId() : -1;
}

qint64 SessionMgrBridge::GetGroupID(int sessionType) const {
  const auto client = clientOf(m_sessions, sessionType);
  return client ? client->clusterId() : -1;
}

bool SessionMgrBridge::SetGroupID(int sessionType, qint64 clusterId) {
  const auto session = m_sessions.session(sessionType);
  // The id travels as text, not as a number. The result tells only that the session is open, not
  // that the cluster exists.
  if (session) session->Set("ClusterID", {std::to_string(clusterId)});
  return session != nullptr;
}

void SessionMgrBridge::SetSessionPolicy(const QString& clusterId, bool isBalanced, const QString& hostId) {
  // The core takes the host before the balance flag, the other way round than this method.
  if (!clusterId.isEmpty()) m_sessions.core().SelectHost(clusterId.toStdString(), hostId.toStdString(), isBalanced);
}

std::optional<ServerHost> SessionMgrBridge::GetCurentConnectAddr(int sessionType) const {
  const auto client = clientOf(m_sessions, sessionType);
  // The client knows only numbers; name and address come from the server list. The result is
  // therefore also empty when the list lacks that host or has it incomplete.
  return client ? m_sessions.serverList().host(client->clusterId(), client->hostId()) : std::nullopt;
}

QList<qint64> SessionMgrBridge::GetAllClusterID() const { return m_sessions.serverList().clusterIds(); }
std::optional<QList<ServerHost>> SessionMgrBridge::GetCfgAddr(qint64 clusterId) const {
  return m_sessions.serverList().hosts(clusterId);
}
