// `SessionMgr`: the core, the sessions that the screens opened, who waits for their answers, and the orderly end.
//
// The application makes it with a core whose services are registered, starts it with `Init`, and calls `shutdown`
// before the event loop is gone. Main thread only.
#pragma once

#include <QString>
#include <QStringList>
#include <map>
#include <memory>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "access/values.h"
#include "bridge/reply_table.h"
#include "platform/base/callback.h"

class CAppInfo;
class CMsgNotify;
class CWtCache;
class ServerList;

namespace vyr::mobile {
class IAppCore;
class IDataService;
class IMBClient;
class ISession;
}  // namespace vyr::mobile

// Reports the state of a connection: a null text when it is established or restored, else the reason for the failure.
// "E_PKickout" means that the server kicked the session out.
using ConnectedCallback = Callback<const QString&>;

// One request to a server: the class of its job and the job's parameters.
struct JobRequest {
  static constexpr int login = 2;  // passes before the session has logged in
  static constexpr int ordinary = 5;

  std::string_view jobClass;
  int jobType = ordinary;
  std::vector<std::pair<std::string_view, vyr::Values>> parameters{};
};

class SessionMgr {
 public:
  explicit SessionMgr(std::unique_ptr<vyr::mobile::IAppCore> core);
  ~SessionMgr();

  // True when the core runs, also when it did before.
  bool Init(const QString& version);
  bool isRunning() const { return m_running; }
  // No callback is called after this.
  void setExiting();
  bool isExiting() const;
  // Quits the sessions in the order of their types, then stops the core. Returns when nothing runs.
  void shutdown();

  // Called from the event loop with the type of a session that has messages.
  void setMessageHandler(Callback<int> drain) { m_drain = std::move(drain); }

  // Opens a session. True when it is open or opening, also when it was before: then `connected` isn't taken. After a
  // false everything is as before, and the next call tries again.
  bool ConnectSession(int type, const QString& clusterId, ConnectedCallback connected);
  // Closes a session and forgets it. Whoever waits for an answer gets one from the event loop: that it was cancelled.
  bool QuitSession(int type);

  // Sends a request. Its answer comes once, from the event loop, never before this returns. False when the session
  // refuses it, or when there is none: then no answer comes.
  bool send(int type, const JobRequest& request, const SessionCallParam& receiver);

  struct Connection {
    std::shared_ptr<CMsgNotify> notifier;
    std::shared_ptr<vyr::mobile::ISession> session;
    ConnectedCallback connected;
    std::shared_ptr<CWtCache> tradeCache;  // null for sessions that keep none
    SessionCallParam watcher{};            // hears the answers of named calls after their receivers
  };
  // Empty for a type that isn't open.
  Connection connection(int type) const;
  std::shared_ptr<vyr::mobile::ISession> session(int type) const { return connection(type).session; }

  // These do nothing for a type that isn't open.
  void watchNamedAnswers(int type, SessionCallParam watcher);
  void ResetTradeCache(int type);  // records that use the old cache keep it alive
  void ResetLogin(int type);       // the session's login has failed: it gives up its connection

  // Gives a session's user context its identity and declares the session logged in.
  bool SetLoginIdentity(std::string_view sessionName, const QString& serviceId, const QString& userId,
                        const QString& branchId, int brokerId);

  vyr::mobile::IAppCore& core() { return *m_core; }
  const vyr::mobile::IAppCore& core() const { return *m_core; }
  CAppInfo& appInfo() { return *m_appInfo; }
  ReplyTable& replies() { return m_replies; }
  // Null for a service that isn't there. With a session's name it is the one of that session's user.
  std::shared_ptr<vyr::mobile::IDataService> service(std::string_view name, std::string_view sessionName = {});

  // As the core has it now.
  ServerList serverList() const;

  // Upgrades ask in the way of older editions from now on.
  void useOldUpgrade() { m_usesOldUpgrade = true; }
  bool usesOldUpgrade() const { return m_usesOldUpgrade; }
  // Several brokers in one program: sessions opened from now on log in for this one.
  void setBroker(const QString& shortName, int id);

  // Read from the edition's files at the start.
  const QStringList& tradingFunctionsOfType1() const { return m_tradingFunctions; }
  // The short code of the broker that was logged in at last.
  const QString& brokerCode() const { return m_brokerCode; }
  void setBrokerCode(const QString& code) { m_brokerCode = code; }

 private:
  void readEdition();
  void setUp(vyr::mobile::ISession& session, int type, const QString& clusterId) const;
  void setUpLogin(vyr::mobile::ISession& session, int type) const;

  struct Broker {
    QString shortName;
    int id = 0;
  };

  std::unique_ptr<CAppInfo> m_appInfo;
  std::unique_ptr<vyr::mobile::IAppCore> m_core;
  bool m_running = false;
  QString m_version;
  std::optional<Broker> m_broker;
  QStringList m_tradingFunctions;
  QString m_brokerCode;
  bool m_usesOldUpgrade = false;
  Callback<int> m_drain;
  std::map<int, Connection> m_connections;
  ReplyTable m_replies;
};
