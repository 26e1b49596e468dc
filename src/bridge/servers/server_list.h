// The clusters of servers and their hosts, out of the server list's document.
#pragma once

#include <QByteArray>
#include <QList>
#include <QString>
#include <optional>

struct ServerHost {
  QString id;
  QString name;
  QString ip;
  QString port;
};

class ServerList {
 public:
  ServerList() = default;
  explicit ServerList(const QByteArray& document);

  // In the order of the document.
  QList<qint64> clusterIds() const;
  // The hosts of the first cluster with that id that have a name, an address and a port. Nothing without such a
  // cluster.
  std::optional<QList<ServerHost>> hosts(qint64 clusterId) const;
  // With its IPv6 address when it is used by that. Nothing unless all is known of it.
  std::optional<ServerHost> host(qint64 clusterId, qint64 hostId) const;

 private:
  struct Host : ServerHost {
    QString ipv6;
    bool usesIPv6 = false;
  };
  struct Cluster {
    qint64 id;
    QList<Host> hosts;
  };
  QList<Cluster> m_clusters;
};
