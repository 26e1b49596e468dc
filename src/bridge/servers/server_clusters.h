// The clusters of the server list, with the user's own choice of hosts.
#pragma once

#include <QHash>
#include <QVariantMap>

#include "bridge/servers/server_list.h"

struct ServerCluster {
  QString id{}, name{};
  QString defaultHost{};  // its ID
  QString balance{};      // "YES" or "NO" when the user chose, else as the list has it
  QList<ServerHost> hosts{};

  // "address:port" of the default host; empty when it isn't listed.
  QString defaultAddress() const;
};

QString namePort(const ServerHost& host);  // "name(address:port)"

class XmlDocument;
XmlDocument parseServerList(const QString& document);

// By ID; none when the document doesn't parse. `choices` is the bridge's `GetUlmexSetJson`.
QHash<QString, ServerCluster> LoadUlMEXXml(const QString& document, const QVariantMap& choices);
