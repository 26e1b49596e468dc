// The texts with which a credit account's contracts get their order of repayment: "C12=0;C14=0;C12=2;C14=1". An entry
// is the broker's parameter for a contract and its priority; 0 is none. As no priority may occur twice, those that are
// given away are set to 0 first. Each text is empty when there is nothing to send.
#pragma once

#include <QList>
#include <QString>

struct ContractPriority {
  QString xtparam{};
  int oldvalue = 0, newvalue = 0;
};

QString SaveYxjSz(const QList<ContractPriority>& contracts);      // the changed ones
QString ClearAllYxjSz(const QList<ContractPriority>& contracts);  // none has one
QString SxYxjSz(const QList<ContractPriority>& contracts);        // 1, 2, 3 … in their order
