// `SessionMgrBridge`: the only interface between the screens and the core.
//
// Screens reach it through `appServices().GetSessionMgr()`. What it can do stands in the headers of its parts:
//
//   requests.h        asking a server
//   quote_calls.h     quotes and searches by dictionaries
//   notices.h         hearing what servers and services tell by themselves; quote subscriptions
//   stored_values.h   values left in the core
//   core_options.h    options by name, cloud commands
//   group_commands.h  the user's watch lists
//   login/            logins: to the user's services, of unified trading, to servers that test rights, of guests
//   trade_calls.h, trading_sessions.h   logins, orders and queries at trading centres
//   terminal/terminal_text.h   what logins tell of this machine
//   usage_calls.h     the log of what the user does
//   here              start, end, and the sessions (session_kinds.h)
//
// Everything is called, and every callback is called, on the main thread. A callback may do anything.
#pragma once

#include <QList>
#include <QString>
#include <memory>
#include <optional>

#include "bridge/core_options.h"
#include "bridge/group_commands.h"
#include "bridge/login/account_logins.h"
#include "bridge/login/checked_user_logins.h"
#include "bridge/login/service_login.h"
#include "bridge/login/session_identity.h"
#include "bridge/message_pump.h"
#include "bridge/notices/notices.h"
#include "bridge/quote_calls.h"
#include "bridge/requests.h"
#include "bridge/servers/server_list.h"
#include "bridge/session_kinds.h"
#include "bridge/session_manager.h"
#include "bridge/stored_values.h"
#include "bridge/terminal/terminal_text.h"
#include "bridge/trading/trade_calls.h"
#include "bridge/trading/trading_sessions.h"
#include "bridge/usage_calls.h"
#include "platform/base/timers.h"

class SessionMgrBridge : public Notices,
                         public Requests,
                         public QuoteCalls,
                         public StoredValues,
                         public CoreOptions,
                         public GroupCommands,
                         public ServiceLogin,
                         public SessionIdentity,
                         public AccountLogins,
                         public CheckedUserLogins,
                         public TradeCalls,
                         public TradingSessions,
                         public TerminalText,
                         public UsageCalls,
                         public Receiver {
 public:
  // `sessions` belongs to the application, too, and outlives the bridge. `clock` measures the turns of the event loop.
  explicit SessionMgrBridge(SessionMgr& sessions, MessagePump::Clock clock = std::chrono::steady_clock::now);
  ~SessionMgrBridge();

  // --- start and end ---

  // Starts the core and its tick of one second. True when it runs, also when it did before.
  bool Init(const QString& version);
  // No callback is called after this.
  void OnSysWillTerminate();
  // `OnSysWillTerminate`, then stops the tick, the sessions and the core in this order. Nothing runs when it returns.
  void shutdown();
  int GetMachFlag2() const;
  void ClearCache();

  // --- sessions ---

  // Connects a session to its usual cluster, or to another one. True when it is connected or on the way; the outcome
  // comes to the callback, and again each time that the connection breaks or is restored. When the session was open
  // before, the former callback stays.
  bool ConnectSession(int sessionType, const ConnectedCallback& connected);
  bool ConnectSession(int sessionType, const ConnectedCallback& connected, const QString& clusterId);
  bool HasHQ2Session() const;
  // These close a session; whoever waits for one of its answers is told that it was cancelled.
  void HQQuit();
  void HQ2Quit() { HQQuit(); }
  void CTPQuit();
  void ZXQuit();

  // On an open session; else nothing happens.
  void DisConnectSession(int sessionType);
  void ActivationSession(int sessionType);
  void ReConnectSession(int sessionType);

  // --- servers ---

  // The host and the cluster of a session; -1 without one.
  qint64 GetCurentConnectID(int sessionType) const;
  qint64 GetGroupID(int sessionType) const;
  bool SetGroupID(int sessionType, qint64 clusterId);
  // Which host of a cluster new connections take: this one, or with `isBalanced` the best.
  void SetSessionPolicy(const QString& clusterId, bool isBalanced, const QString& hostId);
  std::optional<ServerHost> GetCurentConnectAddr(int sessionType) const;
  QList<qint64> GetAllClusterID() const;
  std::optional<QList<ServerHost>> GetCfgAddr(qint64 clusterId) const;

 private:
  void OnTimer();
  void OnCoreNotice(int kind, const QString& text);

  SessionMgr& m_sessions;
  MessagePump m_pump;
  Timer m_tick;
};
