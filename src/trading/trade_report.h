// What has become of an order, a cancel or a transfer. The user may hear of it only later, and of others with it.
#pragma once

#include "trading/trading_core.h"

struct TradeReport {
  QString text{};       // also says which one
  bool isDone = false;  // all of it; else he must read it
  int press = 0;        // his press that sent it
  // The account that it went out for; none when nothing has gone out.
  ClientInfoPtr session{};
  HostType side = HostType::ordinary;
  QString fundsAccount{};

  // With the account's name when he has switched to another one by now.
  QString textNow() const { return session ? outcomeOfAccount(text, session, side, fundsAccount) : text; }
};
