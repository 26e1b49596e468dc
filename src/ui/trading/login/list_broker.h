// Lets the watch lists reach the broker who keeps their copy, through the application's object centre.
#pragma once

#include <QObject>

#include "trading/trading_core.h"
#include "ui/quotes/selfselected/cloud_copy.h"

class TradingListBroker : public QObject, public ListBroker {
 public:
  // It is registered in the object centre for as long as it lives.
  explicit TradingListBroker(VyrJyCoreV2& core);

  bool isLoggedIn() const override { return !m_core.GetAllClientInfo().isEmpty(); }
  bool call(int function, const RequestFields& fields, Callback<const BrokerAnswer&> answer) override;

 private:
  VyrJyCoreV2& m_core;
};
