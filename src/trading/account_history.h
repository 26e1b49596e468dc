// The accounts that were used before, never their passwords. They lie in tradehisacc.plist of the user's folder, a list
// of dictionaries with "QSID", "ACCOUNT", "HOSTTYPE", "ACCOUNTTYPE" and "BRANCHID". Every change is written at once.
#pragma once

#include <QList>

#include "settings/configuration_records.h"

struct HistoryAccount {
  unsigned qsid = 0;
  QString account{};
  HostType hosttype = HostType::ordinary;
  int accounttype = kFundsAccountLogin;
  QString branchid{};

  // Whatever the branch.
  bool isSameAs(const HistoryAccount& other) const {
    return qsid == other.qsid && account == other.account && hosttype == other.hosttype &&
           accounttype == other.accounttype;
  }
};

class AccountHistory {
 public:
  void LoadHistAccountInfo();
  // Last used first.
  QList<HistoryAccount> GetHistAccounts(unsigned brokerId) const;
  // Moves the account to the front; the 21st account drops the oldest.
  void AddHistAccount(const HistoryAccount& entry);
  void RemoveHistAccount(const HistoryAccount& entry);

 private:
  bool dropFromHistory(const HistoryAccount& entry);
  void saveHistory() const;

  QList<HistoryAccount> m_history;
};
