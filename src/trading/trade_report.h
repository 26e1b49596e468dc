// What has become of an order, a cancel or a transfer. The user may hear of it only later, and of others with it.
#pragma once

#include <QString>

struct TradeReport {
  QString text{};          // also says which one
  bool isDone = false;     // all of it; else he must read it
  int press = 0;           // his press that sent it
  QString fundsAccount{};  // whose it is
};
