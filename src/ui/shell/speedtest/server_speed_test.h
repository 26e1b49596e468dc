// Times the hosts of one cluster of the server list, and makes one of them the host that new connections take.
#pragma once

#include <QList>

#include "bridge/servers/server_list.h"
#include "ui/shell/speedtest/connect_times.h"

enum class ServerKind { quotes, trading, creditTrading, cloud };

class ServerSpeedTest : public Receiver {
 public:
  explicit ServerSpeedTest(ServerKind kind, std::chrono::milliseconds limit = std::chrono::seconds(6))
      : m_kind(kind), m_limit(limit) {}

  // Starts a test with the present broker and server list; nothing while one runs.
  void OnKscs();
  bool IsTestingFlag() const { return m_measuring.isRunning(); }
  Callback<> onResult;
  bool m_bautoxtcsflag = false;  // the fastest host is applied when a test ends

  // Of the last test; no host has a time before that ends.
  const QList<ServerHost>& hosts() const { return m_hosts; }
  const std::vector<ConnectTime>& times() const { return m_times; }

  // Applies that host, and reconnects the sessions that use the cluster. False when there is no such row.
  bool OnSelZz(int row);

 private:
  void DoAfterFindHqBest(const std::vector<ConnectTime>& times);

  const ServerKind m_kind;
  const std::chrono::milliseconds m_limit;
  QString m_cluster;
  QList<ServerHost> m_hosts;
  std::vector<ConnectTime> m_times;
  ConnectTimes m_measuring;
};
