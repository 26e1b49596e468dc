// Requests to a trading centre, on any session of that kind. Screens use the forms of trading_sessions.h.
//
// A call gives true when the request was taken. Then its answer comes exactly once, from the event loop: `keyData` has
// the table (trade_table.h) when the broker sent one, and `tradeOutcomeOf` (trade_outcome.h) says how it ended. After a
// false nothing was sent and no answer comes: there is no field, GBK lacks a character, or the session is missing or
// hasn't logged in yet.
//
// Fields 134 to 137, 158, 229 and 1104, and 1227 of functions 106 and 346, are enciphered whether or not they are
// marked. A request with field 1207 gets all pages of its answer as one.
#pragma once

#include <QString>
#include <QStringList>

#include "bridge/records/request_field.h"
#include "bridge/trading/trade_outcome.h"
#include "platform/base/callback.h"

class SessionMgr;

// Which part of a login a check call does.
enum class CheckStage {
  whole = 0,
  keysOnly = 1,    // ends when the keys are agreed
  simpleCall = 2,  // a function that needs the keys, but no login
  afterKeys = 3,   // the rest of a login that began with `keysOnly`
};

class TradeCalls {
 public:
  explicit TradeCalls(SessionMgr& sessions) : m_sessions(sessions) {}
  TradeCalls(const TradeCalls&) = delete;
  TradeCalls& operator=(const TradeCalls&) = delete;

  // The login, function 100. It passes before the session has logged in.
  bool Call5xHCheck(int functionNo, const RequestFields& fields, int sessionType, const SessionCallParam& callback,
                    CheckStage stage = CheckStage::whole);
  bool Call5xHJob(int functionNo, const RequestFields& fields, int sessionType, const SessionCallParam& callback);

  // For callers that have nothing but the line form, F120=..&F125=.., with values escaped as `GetMobIXStr` does.
  static RequestFields fieldsOfText(const QString& text);

  // Only the client that trades over HTTP answers these.
  bool Call5xhSSLShake(int sessionType, const SessionCallParam& callback);
  bool Call5xhSSLTouch(int sessionType, const SessionCallParam& callback);

  // --- values that need no server ---

  // 32 lower-case digits; empty when the file can't be read.
  static QString GetMd5Str(const QString& path);
  static QString GetMd5Value(const QString& text);
  // The branch of an account by the broker's ranges in jycfg/eTrade.xml; -1 when unknown.
  static qint64 UseMapFindYYBID(qint64 brokerId, const QString& account);
  // The upper and the lower price limit; zeros without a code or a name.
  static QStringList GetSecuZDT(const QString& code, const QString& name, int market, double previousClose,
                                int decimals = 2);

 private:
  SessionMgr& m_sessions;
};
