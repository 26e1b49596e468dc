// The brokers that the user can log in to, from jycfg/eTrade.xml:
//
//   <ProfileOfSystem><Classification>
//     <ITEM QsId Name Qsjc JyFlag PtjySite XyjySite CliType TxPwdName>
//       <LoginMode><ITEM ID HostType Name/>…</LoginMode>
//       <Branch><ITEM ID Name HostType NoPrefix Prefix/>…</Branch>
#pragma once

#include <QList>

#include "settings/configuration_records.h"

class CustomSetting;

struct JYQSInfo {
  enum Offer { ordinaryOnly = 1, creditOnly = 2, ordinaryAndCredit = 3 };  // 0 counts as ordinary only

  unsigned qsid = 0;
  QString qsname{};
  QString qsjc{};  // short code, see settings/broker_codes.h
  int njyflag = 0;
  QString ptjysite{}, xyjysite{};  // the clusters of its ordinary and its credit servers
  int nclitype = 0;
  QString txpwdname{};            // what it calls its second password; empty when it asks for none
  QList<LoginMode> loginmodes{};  // never empty
  QList<Yybs> yybs{};

  QString clusterFor(HostType side) const;
  QList<Yybs> branchesFor(HostType side) const;
};

// In the file's order; none when it is missing or damaged.
QList<JYQSInfo> readBrokerList(const QString& path);
// The one that the user chose, else the first with the edition's short code, else the first; null for an empty list.
const JYQSInfo* currentBrokerOf(const QList<JYQSInfo>& brokers, const CustomSetting& settings);

// A value of [Trade] in the broker's syscfg/qs<id>/tradecfg.ini; empty when there is none.
QString brokerTradeSetting(unsigned brokerId, const QString& key);
