// What the login window shows while it connects to the servers of the extended quotes.
#pragma once

#include "platform/view.h"

class QLabel;
class QPushButton;
class SessionMgrBridge;

class QuoteHostLogin : public View {
 public:
  // `done` is called when the connection is established, and when the user gives up.
  QuoteHostLogin(SessionMgrBridge& bridge, Callback<> done);
  void OnConSfHq();

 private:
  void OnConnected(const QString& failure);

  SessionMgrBridge& m_bridge;
  const Callback<> m_done;
  QLabel* m_text;
  QPushButton* m_retry;
};
