// `VyrJyCoreV2`: what all trading screens share. The sessions that are logged in, the brokers, the accounts used
// before, the market structures, the idle lock, and the beginning of every request.
//
// The application makes it after the settings and the bridge, and destroys it before them; a test gets one from
// `ScreenFixture`. Main thread only.
#pragma once

#include <QMap>
#include <chrono>

#include "platform/base/activity.h"
#include "platform/base/timers.h"
#include "trading/account_history.h"
#include "trading/broker_list.h"
#include "trading/market_structures.h"
#include "trading/trade_request.h"

class AlertText;
class SessionMgrBridge;

class VyrJyCoreV2 : public MarketStructures, public AccountHistory, public Receiver {
 public:
  static VyrJyCoreV2& sharedInstance();
  static bool exists();

  // Reads its files, and watches for idle time from now on. The settings take the current broker's short code.
  VyrJyCoreV2(CustomSetting& settings, SessionMgrBridge& bridge);
  ~VyrJyCoreV2();  // ends all sessions
  VyrJyCoreV2(const VyrJyCoreV2&) = delete;
  VyrJyCoreV2& operator=(const VyrJyCoreV2&) = delete;

  CustomSetting& settings() const { return m_settings; }
  SessionMgrBridge& bridge() const { return m_bridge; }

  // --- brokers ---

  void LoadTradeXML();
  const QList<JYQSInfo>& GetAllQSInfo() const { return m_brokers; }
  // Null when none is listed.
  const JYQSInfo* GetCurrentQSInfo() const { return currentBrokerOf(m_brokers, m_settings); }

  // --- sessions; null where there is none ---

  // All of them. First stands the one that was chosen last for this side, or for either.
  QList<ClientInfoPtr> GetAllClientInfo(HostType side = HostType::both) const { return m_sessions.value(side); }
  // The first that has a funds account of this side.
  ClientInfoPtr GetActiveClientInfo(HostType side) const;
  ClientInfoPtr GetClientInfo(int sessionId) const;
  // Chooses a logged-in session for one side, also one that was listed before. The other side keeps its account, even
  // when the session has one there, too.
  void AddClientInfo(const ClientInfoPtr& session, HostType side);

  // Closes the connection and overwrites the passwords, also of a session whose login isn't complete. Nobody is told.
  void QuitClient(ClientInfoPtr session);
  // `QuitClient` for all sessions; this also ends a lock.
  void QuitAllClient();

  // --- the lock ---

  static void UpdateOperTime() { stampUserActivity(); }
  bool isLocked() const;
  // Until `notice::kTradeUnlocked` or `notice::kUnlockQuit`; posts `notice::kTradeLocked`.
  void LockTrade();
  // True, and `notice::kTradeUnlocked` is posted, for the password of any session. Wrong ones are counted until the
  // lock ends; when no try is left, every password is refused.
  bool tryUnlock(const Password& typed);
  int unlockTriesLeft() const { return m_unlockTriesLeft; }
  // Locks when somebody is logged in and the user has been idle for the time of the settings.
  void OnTimer(std::chrono::seconds now);

  // --- outcomes that the user still has to hear ---

  // One is awaited for as long as the result lives.
  std::shared_ptr<const void> awaitOutcome() const { return m_awaitedOutcomes; }
  // An order, a cancel or a transfer has gone out, and the user hasn't been told yet what became of it.
  bool awaitsOutcome() const { return m_awaitedOutcomes.use_count() > 1; }

  // --- requests; nothing when no session has the number. They differ in the shareholder account that they name ---

  // The first one of the current funds account.
  std::optional<TradeRequest> Create5XCommon(int sessionId, HostType side);
  // None, and no funds account.
  std::optional<TradeRequest> Create5XCommon2(int sessionId, HostType side);
  std::optional<TradeRequest> Create5XCommon5(int sessionId, HostType side, const QString& shareholder, int category);
  // The first one of a category; with the flag one of the Beijing exchange before it.
  std::optional<TradeRequest> Create5XCommon6(int sessionId, HostType side, int category);
  std::optional<TradeRequest> Create5XCommon7(int sessionId, HostType side, int category, bool prefersBeijing);

 private:
  void OnUnlock();

  CustomSetting& m_settings;
  SessionMgrBridge& m_bridge;
  QList<JYQSInfo> m_brokers;
  QMap<HostType, QList<ClientInfoPtr>> m_sessions;  // the same ones, in the order of each side
  std::chrono::seconds m_lastTick = activityClock();
  static constexpr int kUnlockTries = 5;
  int m_unlockTriesLeft = kUnlockTries;
  Timer m_idleTimer;
  const std::shared_ptr<const void> m_awaitedOutcomes = std::make_shared<int>();
};

// For what may outlive the trading core, which then isn't locked.
inline bool isTradingLocked() { return VyrJyCoreV2::exists() && VyrJyCoreV2::sharedInstance().isLocked(); }

// Before a session ends: adds whose orders come next, on each side where it is the active one.
void nameNextAccounts(const ClientInfoPtr& leaving, AlertText& told);

// Names the account of an outcome, unless it is the only one that is logged in, or there was none.
QString outcomeOfAccount(const QString& text, const QString& fundsAccount);
