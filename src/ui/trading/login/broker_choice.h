// Lets the user choose among the brokers of the trading file.
#pragma once

#include <memory>

#include "trading/trading_core.h"

class QListWidget;
class QWidget;

class BrokerChoice : public Receiver {
 public:
  struct Outcomes {
    Callback<> changed;  // the settings name another broker now
    Callback<> restart;  // the same, and all accounts are logged out: the program has to start again
  };

  BrokerChoice(VyrJyCoreV2& core, Outcomes outcomes);
  ~BrokerChoice();

  // Screens that exist were built for the former broker: then the user is asked whether to restart.
  void open(QWidget* window, bool screensExist);

 private:
  void OnChosen(int button, QWidget* window, bool screensExist);
  bool store(const JYQSInfo& broker, QWidget* window);

  VyrJyCoreV2& m_core;
  const Outcomes m_outcomes;
  QPointer<QListWidget> m_list;  // lies in the alert while that is open
};
