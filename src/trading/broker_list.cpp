/*
 * Turns the broker file into records and answers which broker, server cluster and branches apply
 * to a login. readBrokerList() makes a record of each ITEM through brokerOf(), which fills in the
 * login modes that an entry leaves out. currentBrokerOf() then picks a record by the user's
 * settings, and the record chooses cluster and branches for the side of the account.
 */
#include "trading/broker_list.h"

#include "platform/base/xml_nodes.h"
#include "settings/broker_config.h"
#include "settings/home_paths.h"
#include "settings/user_settings.h"

namespace {

HostType hostTypeOf(const XmlNode& item) { return HostType(item.GetAttrbuteIntValue("HostType")); }

// Stands in for a missing LoginMode list. The ordinary account is called 普通资金账号 where the credit
// account is offered beside it, and 资金账号 where it stands alone. An offer of 0, or one that `Offer`
// doesn't list, ends in the last line.
QList<LoginMode> usualLoginModes(int offer) {
  const LoginMode credit{kFundsAccountLogin, HostType::credit, "信用资金账号"};
  if (offer == JYQSInfo::creditOnly) return {credit};
  if (offer == JYQSInfo::ordinaryAndCredit) return {{kFundsAccountLogin, HostType::ordinary, "普通资金账号"}, credit};
  return {{kFundsAccountLogin, HostType::ordinary, "资金账号"}};
}

JYQSInfo brokerOf(const XmlNode& item) {
  JYQSInfo broker{.qsid = unsigned(item.GetAttrbuteIntValue("QsId")),
                  .qsname = item.GetAttributeStringValue("Name"),
                  .qsjc = item.GetAttributeStringValue("Qsjc"),
                  .njyflag = item.GetAttrbuteIntValue("JyFlag"),
                  .ptjysite = item.GetAttributeStringValue("PtjySite"),
                  .xyjysite = item.GetAttributeStringValue("XyjySite"),
                  .nclitype = item.GetAttrbuteIntValue("CliType"),
                  .txpwdname = item.GetAttributeStringValue("TxPwdName")};
  for (const XmlNode& mode : item.select("./LoginMode/ITEM"))
    broker.loginmodes.append({mode.GetAttrbuteIntValue("ID"), hostTypeOf(mode), mode.GetAttributeStringValue("Name")});
  // Keeps the promise that a broker has at least one login mode.
  if (broker.loginmodes.isEmpty()) broker.loginmodes = usualLoginModes(broker.njyflag);
  for (const XmlNode& branch : item.select("./Branch/ITEM"))
    broker.yybs.append({.noprefix = branch.GetAttrbuteIntValue("NoPrefix"),
                        .hosttype = hostTypeOf(branch),
                        .yybid = branch.GetAttributeStringValue("ID"),
                        .yybname = branch.GetAttributeStringValue("Name"),
                        .yybprefix = branch.GetAttributeStringValue("Prefix")});
  return broker;
}

}  // namespace

// A broker that names one cluster uses it for both sides; the answer is empty when it names
// neither.
QString JYQSInfo::clusterFor(HostType side) const {
  if (side == HostType::credit) return xyjysite.isEmpty() ? ptjysite : xyjysite;
  return ptjysite.isEmpty() ? xyjysite : ptjysite;
}

QList<Yybs> JYQSInfo::branchesFor(HostType side) const {
  QList<Yybs> branches = yybs;
  branches.removeIf([&](const Yybs& branch) { return !fitsHostType(branch.hosttype, side); });
  return branches;
}

QList<JYQSInfo> readBrokerList(const QString& path) {
  QList<JYQSInfo> brokers;
  for (const XmlNode& item : XmlDocument::read(path).root().select("/ProfileOfSystem/Classification/ITEM"))
    brokers << brokerOf(item);
  return brokers;
}

// The pointer leads into `brokers`, so it is good only while that list lives unchanged.
const JYQSInfo* currentBrokerOf(const QList<JYQSInfo>& brokers, const CustomSetting& settings) {
  if (brokers.isEmpty()) return nullptr;
  auto found = std::ranges::find(brokers, unsigned(settings.m_ncurqsid), &JYQSInfo::qsid);
  if (found == brokers.end()) found = std::ranges::find(brokers, settings.m_qsjc, &JYQSInfo::qsjc);
  return found == brokers.end() ? &brokers.first() : &*found;
}

QString brokerTradeSetting(unsigned brokerId, const QString& key) {
  const QString path = homeFile(QString("syscfg/qs%1/tradecfg.ini").arg(brokerId));
  return path.isEmpty() ? QString() : VyrQsCfg::sharedInstance().GetValueDomain(path, "Trade", key);
}
