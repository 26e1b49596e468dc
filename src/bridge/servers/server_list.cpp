/*
 * Reads the server list into clusters with their hosts and answers lookups by number. The
 * constructor does all the parsing; the lookups only walk the stored lists and return copies.
 * Incomplete hosts are stored too, and each lookup leaves them out by its own test.
 */
#include "bridge/servers/server_list.h"

#include "platform/base/xml_nodes.h"

ServerList::ServerList(const QByteArray& document) {
  for (const XmlNode& cluster : XmlDocument::parse(document).root().select("//Cluster")) {
    // Appended before its hosts are read, because they go to the last cluster. One without hosts
    // stays, so hosts() gives an empty list for it and not nullopt.
    m_clusters.append(Cluster{cluster.GetAttrbuteIntValue("ID"), {}});
    for (const XmlNode& node : cluster.children("Host")) {
      const auto text = [&node](const char* name) { return node.GetAttributeStringValue(QString::fromLatin1(name)); };
      const ServerHost host{text("ID"), text("Name"), text("Addr"), text("Port")};
      m_clusters.last().hosts.append(Host{host, text("AddrIPV6"), node.GetAttrbuteBoolValue("UseIPV6")});
    }
  }
}

QList<qint64> ServerList::clusterIds() const {
  QList<qint64> ids;
  for (const Cluster& cluster : m_clusters) ids.append(cluster.id);
  return ids;
}

std::optional<QList<ServerHost>> ServerList::hosts(qint64 clusterId) const {
  for (const Cluster& cluster : m_clusters) {
    if (cluster.id != clusterId) continue;
    QList<ServerHost> complete;
    // Appending copies just the ServerHost part: the address is the one from Addr, also for a host
    // that uses IPv6.
    for (const Host& host : cluster.hosts)
      if (!host.ip.isEmpty() && !host.port.isEmpty() && !host.name.isEmpty()) complete.append(host);
    return complete;
  }
  return std::nullopt;
}

std::optional<ServerHost> ServerList::host(qint64 clusterId, qint64 hostId) const {
  for (const Cluster& cluster : m_clusters) {
    // Unlike hosts(), the search goes on into later clusters with the same id when this one has no
    // match.
    if (cluster.id != clusterId) continue;
    for (const Host& host : cluster.hosts) {
      const ServerHost found{host.id, host.name, host.usesIPv6 ? host.ipv6 : host.ip, host.port};
      const bool isComplete = !found.name.isEmpty() && !found.ip.isEmpty() && !found.port.isEmpty();
      // An empty ID would convert to 0 and match hostId 0, hence the test for emptiness.
      if (host.id.toLongLong() == hostId && !host.id.isEmpty() && isComplete) return found;
    }
  }
  return std::nullopt;
}
