// What an order ticket asks of its neighbours: the query list on its screen, and the screen itself.
#pragma once

#include <QList>
#include <QVariantMap>

#include "platform/base/callback.h"
#include "trading/account_records.h"

class QLineEdit;

// What is wrong with the days of an extension; empty when nothing is.
inline QString faultOfExtension(int days) {
  return days >= 1 && days <= 365 ? QString() : QString("请输入正确的展期天数!");
}

// The contracts that were marked when it was made, whatever is marked later.
struct PreparedExtension {
  int contracts = 0;
  Callback<> send{};
  bool isUnderWay = false;  // an earlier one: until its outcome is known, nothing is asked or sent
};

// The query list beside or below the ticket.
//
// A row reaches a ticket as a security's dictionary ("ZQCODE", "ZQNAME", "ZQSETCODE") with "saveDate" (a `DateSave`
// that names the row's columns), the texts of the row under "arrayData" (a new share) or "arrayDataDBPHZ" (collateral),
// "querytag" (the list's index) and "userselflag".
struct WtTradeDelegate {
  // Of this code, by preference of this shareholder; empty when it isn't listed.
  virtual QVariantMap GetZqInfo(const QString& /*code*/, const QString& /*gddm*/) { return {}; }
  // The ticket holds this security now: its row is selected, or none.
  virtual void select(const QString& /*code*/, const QString& /*gddm*/) {}
  virtual PreparedExtension prepareExtension(int /*days*/) { return {}; }
  virtual void takeDaysFrom(const QLineEdit* /*field*/) {}  // for an extension by the list's own button
  virtual void SetDbp_dfkhh(const QString& /*account*/) {}  // the ordinary account of collateral transfers
  virtual void SetFilterStr(const QString& /*filter*/) {}   // "ZQ": bonds only

 protected:
  ~WtTradeDelegate() = default;
};

// The ordinary account that collateral goes to or comes from, once the broker has accepted its password.
struct UnlockedAccount {
  QList<GDInfo> shareholders{};
  QString account{};
  Password password{};
};

// The screen of a collateral transfer.
struct DbpTradeDelegate {
  virtual void tradeDBPHZunlockscreen(const UnlockedAccount& ordinary) = 0;  // from its unlock panel
  virtual void SwitchDbpLockScreen() = 0;                                    // the ticket has no such account
  virtual void SwitchDbpLockScreen2() = 0;                                   // it has one

 protected:
  ~DbpTradeDelegate() = default;
};
