/*
 * Walks through the hosts of cluster "100" by place: a login starts at the user's default host, or
 * at the fastest one found, and `dealChangeNextHqSite` moves one place on. `m_ncurhqsite` keeps
 * the place between calls and may be out of range, since `siteAt` then takes host 0. The hosts are
 * read at construction and at each `GetHqLoginSite`; the other methods use what was read last.
 */
#include "app/quote_site_choice.h"

#include "bridge/session_bridge.h"
#include "platform/base/values.h"

QuoteSiteChoice::QuoteSiteChoice(SessionMgrBridge& bridge) : m_bridge(bridge) { readCluster(); }

void QuoteSiteChoice::readCluster() {
  m_cluster = LoadUlMEXXml(m_bridge.GetUlmexXML(), m_bridge.GetUlmexSetJson()).value("100");
}

std::optional<TradeSiteHq> QuoteSiteChoice::siteAt(int place) const {
  if (m_cluster.hosts.isEmpty()) return std::nullopt;
  const ServerHost& host = m_cluster.hosts[hasHost(place) ? place : 0];
  return TradeSiteHq{.ip = host.ip, .sname = host.name, .nport = intOf(host.port)};
}

std::optional<TradeSiteHq> QuoteSiteChoice::GetHqLoginSite() {
  readCluster();
  if (!m_cluster.hosts.isEmpty() && !(m_bfindbestflag && hasHost(m_ncurhqsite))) {
    const auto usual = std::ranges::find(m_cluster.hosts, m_cluster.defaultHost, &ServerHost::id);
    m_ncurhqsite = usual == m_cluster.hosts.end() ? 0 : int(usual - m_cluster.hosts.begin());
  }
  return getCurHqLoginSite();
}

void QuoteSiteChoice::dealChangeNextHqSite() {
  if (m_cluster.hosts.isEmpty()) return;
  // After the last host comes the first again: with three hosts, place 2 leads to 0.
  m_ncurhqsite = hasHost(m_ncurhqsite + 1) ? m_ncurhqsite + 1 : 0;
  send(pHqComm, &EComm::closeServer);
  send(pHqComm, &EComm::setConnFlag, false);
  send(pHqComm, &EComm::sendnextreq);
}

void QuoteSiteChoice::DoAfterFindHqBest(const QString& place) {
  // "-1" is stored too; the next `GetHqLoginSite` finds no such host and returns to the default
  // one.
  m_ncurhqsite = intOf(place);
  if (hasHost(m_ncurhqsite) && m_cluster.hosts[m_ncurhqsite].id != m_cluster.defaultHost)
    m_bridge.SetSessionPolicy(m_cluster.id, false, m_cluster.hosts[m_ncurhqsite].id);
}
