// The HTTP proxy through which the program connects. The engine reads it from the server list, which holds it in memory
// only; between two starts it lies in `config`/proxy.ini, and its password with the other secrets.
#pragma once

#include <QString>

class SessionMgrBridge;

struct ProxySettings {
  bool isUsed = false;  // never without a server and a port
  QString server{}, port{};
  QString user{}, password{};  // the proxy is logged in to when there is a user

  bool operator==(const ProxySettings&) const = default;
};

ProxySettings proxyInUse(const SessionMgrBridge& bridge);

// New connections take it at once. False when it couldn't be kept for the next start.
[[nodiscard]] bool changeProxy(SessionMgrBridge& bridge, const ProxySettings& proxy);

// At the start, before anything connects. False when the file is damaged: it is set aside, and no proxy is used.
[[nodiscard]] bool useSavedProxy(SessionMgrBridge& bridge);
