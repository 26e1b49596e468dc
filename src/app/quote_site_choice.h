// The choice among the quote servers for a client that connects by itself: where it logs in, and where it goes on after
// a failure. The engine's own sessions don't ask here.
#pragma once

#include <optional>

#include "bridge/servers/server_clusters.h"
#include "platform/weak.h"

class SessionMgrBridge;

struct TradeSiteHq {
  QString ip{}, sname{};
  int nport = 0;
};

// Such a client.
struct EComm {
  virtual void closeServer() = 0;
  virtual void setConnFlag(bool isConnected) = 0;
  virtual void sendnextreq() = 0;

 protected:
  ~EComm() = default;
};

class QuoteSiteChoice {
 public:
  explicit QuoteSiteChoice(SessionMgrBridge& bridge);

  int m_ncurhqsite = 0;
  bool m_bfindbestflag = false;  // a search for the fastest host has chosen it
  Weak<EComm> pHqComm;

  // Nothing without hosts. The first one reads the user's choice anew, and makes its answer the current site.
  std::optional<TradeSiteHq> GetHqLoginSite();
  std::optional<TradeSiteHq> getCurHqLoginSite() const { return siteAt(m_ncurhqsite); }
  std::optional<TradeSiteHq> getNextHqLoginSite() const { return siteAt(m_ncurhqsite + 1); }
  void dealChangeNextHqSite();

  // The extended quotes have no choice of their own here, and the client needs no proxy and no other time.
  static std::optional<TradeSiteHq> GetsfHqLoginSite() { return {}; }
  static std::optional<TradeSiteHq> getCursfHqLoginSite() { return {}; }
  static std::optional<TradeSiteHq> getNextsfHqLoginSite() { return {}; }
  static void dealChangeNextsfHqSite() {}
  static bool IsNetWorkOk() { return true; }
  static bool IsHttpProxyWork() { return false; }
  static int getHourDiff() { return 0; }
  static int getMinuteDiff() { return 0; }
  static int getSecondDiff() { return 0; }

  // The place of the fastest host, "-1" for none; sessions then prefer it to the default host.
  void DoAfterFindHqBest(const QString& place);

 private:
  void readCluster();
  bool hasHost(int place) const { return place >= 0 && place < m_cluster.hosts.size(); }
  std::optional<TradeSiteHq> siteAt(int place) const;

  SessionMgrBridge& m_bridge;
  ServerCluster m_cluster;
};
