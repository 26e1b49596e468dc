/*
 * Keeps the core running and holds the table of open sessions, keyed by type. Init must succeed
 * before a session can be opened. ConnectSession creates a client in the core, gives its session
 * the edition's settings and enters it in the table. After that, send submits jobs to it and notes
 * in the reply table who waits for each number. QuitSession undoes both, and shutdown does so for
 * every open session before it stops the core.
 */
#include "bridge/session_manager.h"

#include <algorithm>

#include "bridge/answer.h"
#include "bridge/core_text.h"
#include "bridge/servers/host_information.h"
#include "bridge/servers/server_list.h"
#include "bridge/session_kinds.h"
#include "bridge/session_notifier.h"
#include "ix/tagged_items.h"
#include "platform/base/timers.h"
#include "sessions/core.h"
#include "settings/broker_config.h"

using vyr::Values;
using vyr::mobile::ISession;

namespace {

constexpr int kLongConnection = 16, kShortConnection = 64;
constexpr int kTradeReconnectPause = 5;  // seconds

QString editionText(const char* section, const char* key, const QString& fallback = {}) {
  return VyrQsCfg::sharedInstance().GetValue(QString::fromLatin1(section), QString::fromLatin1(key), fallback);
}
int editionNumber(const char* section, const char* key, int fallback) {
  // The fallback serves only when the setting is missing; a value that isn't a number becomes 0.
  return editionText(section, key, QString::number(fallback)).toInt();
}

// The client's name for itself; servers choose upgrades and rights by it.
QString clientFamily() { return editionText("Public", "ClientFamily", "iMac"); }

std::string buildName(int cluster) {
  // BuildName_IOS takes precedence, then BuildName; with neither, the family stands alone.
  QString name = clientFamily() + editionText("Public", "BuildName_IOS", editionText("Public", "BuildName"));
  if (cluster == 400) name += "#L2";
  // Cut after the suffix was added, so "#L2" counts towards the 31 characters.
  return coreText(name.left(31));
}

int connectionOptions(const SessionSetup& setup) {
  // Both conditions are needed for a short connection. Type 7 gets one by default and a long one
  // when the edition sets TPSer2LongCon to 1; type 0 is long in either case.
  return setup.mayBeShort && editionNumber("Frame", "TPSer2LongCon", 0) <= 0 ? kShortConnection : kLongConnection;
}

}  // namespace

// The core works with a reference to the CAppInfo. Members are destroyed in reverse order of
// declaration, so m_appInfo has to stay declared before m_core to outlive it.
SessionMgr::SessionMgr(std::unique_ptr<vyr::mobile::IAppCore> core)
    : m_appInfo(std::make_unique<CAppInfo>()), m_core(std::move(core)) {}

SessionMgr::~SessionMgr() { shutdown(); }

// A repeated call while the core runs keeps the first version. m_running is set only after the
// core has started, so after a failure the other methods act as if there had been no start.
bool SessionMgr::Init(const QString& version) {
  if (m_running) return true;
  if (m_core->Init(*m_appInfo) != 0) return false;
  m_running = true;
  m_version = version;
  readEdition();
  return true;
}

// Clears the list first, because a start after a shutdown reads it again.
void SessionMgr::readEdition() {
  m_tradingFunctions.clear();
  const int count = editionNumber("Frame", "SCNTR_NUM", 0);
  // The cap keeps the number within the four digits of the key: 12 becomes "SCNTR0012". Empty
  // entries are skipped, so the list can be shorter than the count.
  for (int i = 1; i <= std::min(count, 9999); ++i) {
    const QString function = editionText("Frame", QByteArray("SCNTR") + QByteArray::number(i).rightJustified(4, '0'));
    if (!function.isEmpty()) m_tradingFunctions.append(function);
  }
}

void SessionMgr::setExiting() {
  if (m_running) m_core->GetSessionManager().SetExiting();
}

// Also true before Init and after shutdown, when there is no running core to ask.
bool SessionMgr::isExiting() const { return !m_running || m_core->GetSessionManager().IsExiting(); }

void SessionMgr::shutdown() {
  if (!m_running) return;
  // Comes before the sessions are closed: QuitSession then drops the waiting receivers without
  // telling them. Each QuitSession removes its entry, so the loop takes the first one anew every
  // time and keeps no iterator.
  setExiting();
  while (!m_connections.empty()) QuitSession(m_connections.begin()->first);
  m_core->Exit();
  m_running = false;
}

bool SessionMgr::ConnectSession(int type, const QString& clusterId, ConnectedCallback connected) {
  const SessionSetup* setup = sessionSetup(type);
  if (!m_running || !setup) return false;
  // The session keeps its cluster as well: clusterId has no effect on one that is open.
  if (m_connections.contains(type)) return true;

  const std::string name = sessionName(type);
  const int options = connectionOptions(*setup);
  const auto client = m_core->CreateClient(options, name);
  const auto session = client ? client->GetSession() : nullptr;
  const auto notifier = std::make_shared<CMsgNotify>(m_drain, type);
  // These settings are made before Open, those of setUpLogin only after it has succeeded.
  if (session) setUp(*session, type, clusterId);
  if (!session || !session->Open(notifier, options, clusterId.toStdString())) {
    // Takes the client out of the core again. Nothing was entered in m_connections yet, so a later
    // call starts afresh under the same name.
    m_core->RemoveClient(name);
    return false;
  }
  setUpLogin(*session, type);
  // Entered before Connect, so that whatever the connection reports finds its notifier and
  // callback here. Only types 5 and 1000 to 1999 get a trade cache.
  m_connections[type] = {notifier, session, std::move(connected),
                         setup->keepsTradeCache ? std::make_shared<CWtCache>() : nullptr};
  session->Connect();
  return true;
}

// The type must be one that sessionSetup knows, as its result is used without a test;
// ConnectSession has checked that.
void SessionMgr::setUp(ISession& session, int type, const QString& clusterId) const {
  const SessionSetup& setup = *sessionSetup(type);
  const bool quotes = type == SessionType::quotes || type == SessionType::information;
  // Sessions with a client class of their own, the trading centres and futures, open with another
  // job than the rest.
  session.Set("OpenJobName", {setup.clientClass.empty() ? "CTAJob_OpenEx" : "CTAJob_Open"});
  session.Set("LazyTimeOut", {30});
  session.Set("UseJobCache", {setup.mayBeShort});
  session.Set("PushQueueTag", {1});
  if (quotes) {
    const auto system = m_core->GetSystemCfg();
    const int jobTimeOut = system->GetIntDef("Public", "HQJobTimeOut", -1);
    const int timeOuts = system->GetIntDef("Public", "HQMaxTimeOutTimes", -1);
    // A missing, zero or negative setting gives 8000.
    session.Set("JobTimeOut", {jobTimeOut > 0 ? jobTimeOut : 8000});
    // Fewer than 2 counts as 1: a setting of 3 stays 3, while 0 or a missing one becomes 1.
    session.Set("MaxTimeOutTimes", {timeOuts >= 2 ? timeOuts : 1});
  }
  // The values are told apart only by their position, so the empty texts and the zero have to keep
  // their places.
  session.Set("ClientInfo",
              {coreText(clientFamily()), buildName(clusterId.toInt()), editionNumber("Public", "ClientTypeCode", 39),
               coreText(m_version), 0, quotes ? "HQ" : "VYR", "", "", quotes ? 0 : 2});
  // An account without a connection can't cancel its orders, so it retries sooner than other sessions.
  if (setup.kind == SessionKind::tradingCentre) session.Set("TimingTime", {kTradeReconnectPause});
  if (!setup.clientClass.empty()) session.Set("ClassName", {std::string(setup.clientClass)});
}

void SessionMgr::setUpLogin(ISession& session, int type) const {
  // On only when the edition's file says 0 outright. A missing setting reads as -1 and leaves it
  // off.
  session.Set("UseBGBalance", {m_core->GetSystemCfg()->GetIntDef("Public", "NoUseBGBalance", -1) == 0});
  const auto client = session.GetClient();
  if (!client) return;
  // A broker named by setBroker replaces name and number together; otherwise both come from the
  // edition. It also decides VyrPName below.
  const Broker broker =
      m_broker.value_or(Broker{editionText("Frame", "QSTag", "Orvane"), editionNumber("Frame", "QSID", 999)});
  client->Set("VyrPName", {coreText(m_broker ? "ALL#MAC" : editionText("Frame", "VyrPName", "VOSU"))});
  client->Set("QSID", {broker.id, coreText(broker.shortName)});
  client->Set("TradeVer", {editionNumber("Frame", "TradeVer", 2)});
  if (type == SessionType::quotes && editionNumber("HQ", "HQ2NOSIGN", 0) > 0) client->Set("VerifySignOfServ", {0});
}

bool SessionMgr::QuitSession(int type) {
  // Taken out of the table before it is closed, so that anything that asks for this type meanwhile
  // finds it gone. The extracted entry keeps the notifier and the session alive until the end of
  // this method.
  const auto entry = m_connections.extract(type);
  if (!entry) return false;
  const auto session = entry.mapped().session;
  session->Close(true);
  m_core->RemoveClient(session->GetName());

  const Answer cancelled{
      .errType = vyr::ulmex::kEngineError, .errCode = vyr::ulmex::kCancelled, .errInfo = "连接已关闭"};
  // takeAll empties the table for this type even while the program exits, so no receiver is left
  // waiting there. The answers are queued for the event loop, so a receiver doesn't run in the
  // middle of the closing.
  for (const SessionCallParam& receiver : m_replies.takeAll(type))
    if (!isExiting()) onMainThread(receiver, cancelled);
  return true;
}

// The job number ties the answer to its receiver. It is drawn before the job exists, so a job that
// fails leaves a gap in the numbers, which does no harm.
bool SessionMgr::send(int type, const JobRequest& request, const SessionCallParam& receiver) {
  const auto session = this->session(type);
  if (!session) return false;
  const std::uint64_t number = m_replies.nextJobNumber();
  const auto job = session->CreateJob(request.jobClass, number, request.jobType);
  if (!job) return false;
  for (const auto& [key, values] : request.parameters) job->Set(key, values);
  // A request to a session that has lost its connection starts a new attempt and is submitted
  // without waiting for the outcome.
  if (!session->IsConnected()) session->Connect();
  if (session->SubmitJob(job) != vyr::mobile::SubmitResult::sent) return false;
  // Entered only when the job was sent, so a refused one leaves no receiver behind. The answer
  // can't slip in before this, as it is handled from the event loop of this same thread.
  m_replies.expect(number, type, receiver);
  return true;
}

// Returns a copy whose shared pointers keep session, notifier and cache alive, even if a callback
// quits the session while the caller still uses them.
SessionMgr::Connection SessionMgr::connection(int type) const {
  const auto entry = m_connections.find(type);
  return entry == m_connections.end() ? Connection() : entry->second;
}

void SessionMgr::watchNamedAnswers(int type, SessionCallParam watcher) {
  if (const auto entry = m_connections.find(type); entry != m_connections.end())
    entry->second.watcher = std::move(watcher);
}

void SessionMgr::ResetTradeCache(int type) {
  if (const auto entry = m_connections.find(type); entry != m_connections.end() && entry->second.tradeCache)
    entry->second.tradeCache = std::make_shared<CWtCache>();
}

void SessionMgr::ResetLogin(int type) {
  if (const auto open = session(type)) open->OnLoginFail();
}

bool SessionMgr::SetLoginIdentity(std::string_view sessionName, const QString& serviceId, const QString& userId,
                                  const QString& branchId, int brokerId) {
  const auto client = m_core->FindClientBySessionName(sessionName);
  if (!client) return false;
  // An empty serviceId leaves the user's data as they are, and the session is still declared
  // logged in.
  if (!serviceId.isEmpty()) client->SetUserInfo(coreText(serviceId), coreText(userId), coreText(branchId), brokerId);
  const auto session = client->GetSession();
  if (session) session->OnLoginOK();
  return session != nullptr;
}

std::shared_ptr<vyr::mobile::IDataService> SessionMgr::service(std::string_view name, std::string_view sessionName) {
  if (!m_running) return nullptr;
  if (sessionName.empty()) return m_core->GetService(nullptr, name);
  const auto client = m_core->FindClientBySessionName(sessionName);
  // A session name that the core doesn't know gives null; it doesn't fall back to the service
  // without a user.
  return client ? m_core->GetService(client, name) : nullptr;
}

// Parses the core's text anew at every call, so a caller with several lookups does better to keep
// the result. The list is empty when the core has no configuration.
ServerList SessionMgr::serverList() const {
  const auto list = m_core->GetUlmexCfg();
  return list ? ServerList(QByteArray::fromStdString(list->GetData())) : ServerList();
}

void SessionMgr::setBroker(const QString& shortName, int id) {
  // Read only by setUpLogin, so sessions that are already open keep the broker with which they
  // were set up.
  m_broker = Broker{shortName.isEmpty() ? QString("VYR") : shortName, id};
}
