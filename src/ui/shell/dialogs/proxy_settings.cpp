/*
 * Moves the proxy settings between three places: the engine's server list, an ini file, and the
 * secret store, which takes the password. `useSavedProxy` reads file and secret and hands them to
 * the engine, `changeProxy` hands new values to the engine and then saves them, and `proxyInUse`
 * reads back what the engine's list holds. The list is exchanged as whole XML text, in which only
 * the first proxy element is changed.
 */
#include "ui/shell/dialogs/proxy_settings.h"

#include <QFile>
#include <QUrl>

#include "bridge/servers/server_clusters.h"
#include "bridge/session_bridge.h"
#include "foundation/system/replace_file.h"
#include "platform/base/xml_nodes.h"
#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "settings/secrets/secret_store.h"

namespace {

const QString kProxyFile = QStringLiteral("proxy.ini"), kProxySecret = QStringLiteral("ProxyPassword");
constexpr const char* kProxyElement = "/Optional/TAEngine/Proxy";

void handProxyToEngine(SessionMgrBridge& bridge, const ProxySettings& proxy) {
  const XmlDocument list = parseServerList(bridge.GetUlmexXML());
  std::vector<XmlNode> elements = list.root().select(kProxyElement);
  // A list without the element is left as it is; there is then nowhere to put a proxy.
  if (elements.empty()) return;
  const std::pair<QString, QString> attributes[] = {
      {"Type", QString::number(proxy.isUsed)},
      {"Server", proxy.server},
      {"Port", proxy.port},
      {"Authorization", proxy.isUsed && !proxy.user.isEmpty() ? QString("YES") : QString("NO")},
      {"Username", proxy.user},
      {"Password", proxy.password}};
  for (const auto& [name, value] : attributes) elements.front().SetAttributeStringValue(name, value);
  bridge.SetUlmexXML2(QString::fromUtf8(list.toXml()));
}

// Values are percent-encoded, so that none can end its line. "Type" stands last: a file that was cut lacks it.
bool saveProxy(const ProxySettings& proxy) {
  // The password goes first: when it can't be stored, the file isn't written and the failure is
  // reported.
  if (proxy.password.isEmpty())
    forgetSecret(kProxySecret);
  else if (!storeSecret(kProxySecret, proxy.password.toUtf8()))
    return false;
  const QByteArray text =
      "[Proxy]\nServer=" + QUrl::toPercentEncoding(proxy.server) + "\nPort=" + QUrl::toPercentEncoding(proxy.port) +
      "\nUsername=" + QUrl::toPercentEncoding(proxy.user) + "\nType=" + QByteArray::number(proxy.isUsed) + '\n';
  return foundation::replaceFile(configFile(kProxyFile).toStdString(), text.toStdString()) ==
         foundation::ReplaceResult::done;
}

}  // namespace

ProxySettings proxyInUse(const SessionMgrBridge& bridge) {
  const std::vector<XmlNode> elements = parseServerList(bridge.GetUlmexXML()).root().select(kProxyElement);
  if (elements.empty()) return {};
  const auto text = [&](const QString& name) { return elements.front().GetAttributeStringValue(name); };
  // A proxy that is switched on but lacks a server or a port counts as unused; its texts are still
  // returned, so a form can show them.
  const bool isUsed = text("Type") == "1" && !text("Server").isEmpty() && !text("Port").isEmpty();
  return {isUsed, text("Server"), text("Port"), text("Username"), text("Password")};
}

bool changeProxy(SessionMgrBridge& bridge, const ProxySettings& proxy) {
  handProxyToEngine(bridge, proxy);
  return saveProxy(proxy);
}

bool useSavedProxy(SessionMgrBridge& bridge) {
  const QString path = configFile(kProxyFile);
  // A missing file is no failure: the engine's list stays as it is.
  if (!QFile::exists(path)) return true;
  const auto text = [&](const QString& key) {
    return QUrl::fromPercentEncoding(VyrQsCfg::sharedInstance().GetValueDomain(path, "Proxy", key).toUtf8());
  };
  // Settled before the engine is given anything, so a damaged file can't bring in half a proxy.
  if (text("Type") != "0" && text("Type") != "1") {
    std::ignore = foundation::setDamagedFileAside(path.toStdString());
    return false;
  }
  handProxyToEngine(bridge, {text("Type") == "1", text("Server"), text("Port"), text("Username"),
                             QString::fromUtf8(storedSecret(kProxySecret).value_or(QByteArray()))});
  return true;
}
