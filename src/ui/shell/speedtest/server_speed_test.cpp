#include "ui/shell/speedtest/server_speed_test.h"

#include "bridge/session_bridge.h"
#include "platform/base/values.h"
#include "trading/trading_core.h"
#include "ui/services/app_services.h"

namespace {

QString clusterOf(ServerKind kind) {
  if (kind == ServerKind::quotes) return "100";
  if (kind == ServerKind::cloud) return "501";
  const JYQSInfo* broker = VyrJyCoreV2::exists() ? VyrJyCoreV2::sharedInstance().GetCurrentQSInfo() : nullptr;
  return !broker ? QString() : kind == ServerKind::trading ? broker->ptjysite : broker->xyjysite;
}

QList<int> sessionsOf(ServerKind kind) {
  if (kind == ServerKind::quotes) return {SessionType::quotes};
  QList<int> sessions;
  if (kind == ServerKind::cloud || !VyrJyCoreV2::exists()) return sessions;
  for (const ClientInfoPtr& session : VyrJyCoreV2::sharedInstance().GetAllClientInfo())
    if (kind == ServerKind::trading || session->khh.isFor(HostType::credit)) sessions << session->sessionid;
  return sessions;
}

}  // namespace

void ServerSpeedTest::OnKscs() {
  if (IsTestingFlag()) return;
  const SessionMgrBridge* bridge = appServices().GetSessionMgr();
  m_cluster = clusterOf(m_kind);
  m_hosts.clear();
  if (bridge && !m_cluster.isEmpty()) m_hosts = bridge->GetCfgAddr(longOf(m_cluster)).value_or(m_hosts);
  m_times.assign(std::size_t(m_hosts.size()), {});
  std::vector<TimedHost> hosts;
  for (const ServerHost& host : m_hosts) hosts.push_back({host.ip.toStdString(), intOf(host.port)});
  m_measuring.start(hosts, m_limit, {this, &ServerSpeedTest::DoAfterFindHqBest});
}

void ServerSpeedTest::DoAfterFindHqBest(const std::vector<ConnectTime>& times) {
  m_times = times;
  if (m_bautoxtcsflag) OnSelZz(fastestOf(times).value_or(-1));
  onResult();
}

bool ServerSpeedTest::OnSelZz(int row) {
  SessionMgrBridge* bridge = appServices().GetSessionMgr();
  if (!bridge || row < 0 || row >= m_hosts.size()) return false;
  const ServerHost& host = m_hosts[row];
  if (m_kind == ServerKind::cloud) appServices().setM_strcloudTp(host.ip + ':' + QString::number(intOf(host.port)));
  bridge->SetSessionPolicy(m_cluster, false, host.id);
  for (const int session : sessionsOf(m_kind)) bridge->ReConnectSession(session);
  return true;
}
