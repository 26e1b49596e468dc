// What all logins of the bridge's own making share: a login belongs to one session, hears each of its connections,
// and ends with it.
//
//   connect -> OnConnected -> request -> answer -> the caller hears;   after every reconnection the same again
//
// A login is the receiver of its own callbacks: what is still on its way when it ends reaches nobody, also when a new
// login has taken its number.
#pragma once

#include <QDate>
#include <QString>
#include <map>
#include <memory>

#include "bridge/answer.h"
#include "platform/base/callback.h"

class IXCommon;
class LoginTable;
class SessionMgr;
class SessionMgrBridge;

class LoginFlow : public Receiver {
 public:
  LoginFlow(LoginTable& table, int sessionType, SessionCallParam caller);
  virtual ~LoginFlow() = default;

  int sessionType() const { return m_sessionType; }
  // A null text means that the connection is established.
  virtual void OnConnected(const QString& error) = 0;

 protected:
  SessionMgr& sessions() const;
  SessionMgrBridge& bridge() const;
  bool hasLoggedIn() const;

  // "***wwipreplaceflag****" becomes this machine's internet address.
  QString withAddress(QString request) const;
  // As a login, in GBK. False: no answer comes.
  bool sendLogin(const QString& name, const QString& request, const SessionCallParam& answered) const;
  // Whether the server agreed; `record` then stands on the answer's row.
  static bool readAgreed(const Answer& answer, const QString& structure, IXCommon& record);
  // With "CON_ERR". A null text: the request couldn't be sent.
  Answer notConnected(const QString& error) const;
  // Some servers want the first login of a day to be a new one.
  static bool mayReconnect(QDate lastLoginDay);

  // These call the caller, who may destroy this object.
  void tell(const Answer& answer) const { m_caller(answer); }
  // The login ends first, so that the caller may start another one from its callback.
  void fail(const Answer& answer);
  virtual void quit();

 private:
  LoginTable& m_table;
  const int m_sessionType;
  const SessionCallParam m_caller;
};

// The logins of one family, by the types of their sessions.
class LoginTable {
 public:
  LoginTable(SessionMgr& manager, SessionMgrBridge& door) : sessions(manager), bridge(door) {}

  int firstFree(int sessionType) const;
  // Connects the login's session. False, and nothing is kept, when that can't be begun or the session is open already.
  bool start(std::unique_ptr<LoginFlow> login, const QString& clusterId);
  // Ends the login and its session; nothing happens without one.
  void quit(int sessionType);

  // Null without one. The family knows the class of its logins.
  template <class Login>
  Login* find(int sessionType) const {
    const auto entry = m_logins.find(sessionType);
    return entry == m_logins.end() ? nullptr : static_cast<Login*>(entry->second.login.get());
  }
  // The first for which `fits` holds.
  template <class Login, class Test>
  Login* findIf(Test fits) const {
    for (const auto& [type, entry] : m_logins)
      if (auto* login = static_cast<Login*>(entry.login.get()); fits(*login)) return login;
    return nullptr;
  }

  SessionMgr& sessions;
  SessionMgrBridge& bridge;

 private:
  struct Entry {
    std::unique_ptr<LoginFlow> login;
    std::weak_ptr<void> session;
  };
  std::map<int, Entry> m_logins;
};
