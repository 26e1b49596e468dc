// Today's trades and the cost prices of the active account, for the marks in the charts. It asks the broker only while
// a chart wants them, keeps them in memory only, and tells nothing while trading is locked or nobody is logged in.
#pragma once

#include <chrono>
#include <map>
#include <vector>

#include "trading/trade_request.h"

namespace notice {

inline constexpr QLatin1String kOwnTradesChanged("MSG_OWN_TRADES");

}  // namespace notice

struct OwnTrade {
  int date = 0;    // 20240305
  int minute = 0;  // of the day
  bool sells = false;
  double price = 0, quantity = 0;
};

struct OwnHolding {
  double cost = 0;  // of a share; 0 without a position
  std::vector<OwnTrade> trades{};
};

class OwnTrades : public Receiver {
 public:
  using Clock = std::chrono::steady_clock;
  static constexpr std::chrono::seconds kFreshFor{30};  // brokers push no fills

  OwnTrades();

  // What is known now. When that is stale it asks, and `notice::kOwnTradesChanged` follows.
  OwnHolding holdingOf(int market, const QString& code, Clock::time_point now = Clock::now());

 private:
  using Key = std::pair<int, QString>;
  struct Account {
    int sessionId = 0;
    HostType side = HostType::ordinary;
    QString fundsAccount{};

    bool operator==(const Account&) const = default;
  };

  static std::optional<Account> activeAccount();
  void forget();
  void expire();
  void ask();
  void OnFills(const TradeResult& result, int round);
  void OnPositions(const TradeResult& result, int round);

  std::optional<Account> m_account;
  std::optional<Clock::time_point> m_asked;
  int m_round = 0;  // answers of earlier ones are dropped
  std::map<Key, std::vector<OwnTrade>> m_trades;
  std::map<Key, double> m_costs;
};
