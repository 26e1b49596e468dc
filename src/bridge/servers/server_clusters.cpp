/*
 * Turns the server list's XML into a table of clusters by ID and lays the user's choice of default
 * host and balancing over it. LoadUlMEXXml parses the text, builds a cluster from each matching
 * element and then changes the fields that the user's settings cover. The results are plain copies
 * with no link to the document.
 */
#include "bridge/servers/server_clusters.h"

#include <QRegularExpression>

#include "platform/base/values.h"
#include "platform/base/xml_nodes.h"

static ServerCluster clusterOf(const XmlNode& element) {
  ServerCluster cluster{element.GetAttributeStringValue("ID"), element.GetAttributeStringValue("Name"),
                        element.GetAttributeStringValue("DefHost"), element.GetAttributeStringValue("Balance")};
  for (const XmlNode& host : element.children("Host"))
    cluster.hosts.append({host.GetAttributeStringValue("ID"), host.GetAttributeStringValue("Name"),
                          host.GetAttributeStringValue("Addr"), host.GetAttributeStringValue("Port")});
  return cluster;
}

// A user's choice isn't checked against the hosts when it is loaded, so an ID that the cluster
// lacks shows only here, as an empty text.
QString ServerCluster::defaultAddress() const {
  const auto host = std::ranges::find(hosts, defaultHost, &ServerHost::id);
  return host == hosts.end() ? QString() : host->ip + u':' + host->port;
}

// One call with three arguments fills the places in a single pass, so a "%2" inside a host's name
// stays as it is.
QString namePort(const ServerHost& host) { return QStringLiteral("%1(%2:%3)").arg(host.name, host.ip, host.port); }

// The text is no longer in the encoding that it declares.
XmlDocument parseServerList(const QString& document) {
  // Without the multiline option, ^ matches only at the very start, so at most one declaration
  // goes. If it stayed, the parser could read the UTF-8 bytes in the wrong encoding.
  static const QRegularExpression declaration(QStringLiteral(R"(^\s*<\?xml[^>]*>)"));
  return XmlDocument::parse(QString(document).remove(declaration).toUtf8());
}

QHash<QString, ServerCluster> LoadUlMEXXml(const QString& document, const QVariantMap& choices) {
  const XmlDocument list = parseServerList(document);
  const QVariantMap chosenHosts = choices.value("HostSet").toMap();
  QHash<QString, ServerCluster> clusters;
  for (const XmlNode& element : list.root().select("/Optional/TAEngine/ClusterGroup/Cluster")) {
    ServerCluster cluster = clusterOf(element);
    if (chosenHosts.contains(cluster.id)) {
      const QVariantMap choice = chosenHosts[cluster.id].toMap();
      if (const QString host = textOf(choice.value("DefHost")); !host.isEmpty()) cluster.defaultHost = host;
      // Any text but "0" counts as YES. A cluster without an entry in HostSet keeps the list's own
      // value.
      cluster.balance = textOf(choice.value("Balance")) == "0" ? QStringLiteral("NO") : QStringLiteral("YES");
    }
    // A later cluster with the same ID replaces the earlier one.
    clusters.insert(cluster.id, cluster);
  }
  return clusters;
}
