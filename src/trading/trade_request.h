// The one way from a screen to the broker.
//
//   auto order = VyrJyCoreV2::sharedInstance().Create5XCommon5(session->sessionid, side, shareholder, category);
//   if (!order) return;                                      // nobody is logged in under that number
//   order->set(140, code).set(145, price).set(144, quantity);
//   order->send(202, {this, &Ticket::OnOrdered});            // void OnOrdered(const TradeResult& result)
//
// A request is a value: made before a question to the user, it holds what the user confirms. It belongs to the session
// that it was made for and never reaches a later one with the same number.
#pragma once

#include "bridge/records/request_field.h"
#include "bridge/trading/trade_outcome.h"
#include "platform/base/callback.h"
#include "trading/answer_parser.h"
#include "trading/trading_session.h"

class VyrJyCoreV2;

inline constexpr QStringView kTradingLockedText = u"交易已锁定，请先解锁交易!";

struct TradeResult {
  TradeOutcome outcome = TradeOutcome::notSent;
  QString reason{};           // for the user, unless it is done: the broker's words, or what went wrong on the way
  ParseRecv table{};          // rows only when it is done
  ClientInfoPtr session{};    // it may have ended meanwhile, or not be the active one any more
  bool isUnverified = false;  // the server couldn't show that it is the broker's, and got no login
  bool isKickOut = false;     // the session ends with this answer, and the user is told so without the receiver

  bool isDone() const { return outcome == TradeOutcome::done; }
  // Of the first row.
  QString field(int fieldId) const { return table.getFieldData(0, fieldId); }

  static TradeResult of(const Answer& answer, const QString& brokerCode, const ParseOptions& options = {});
};

using TradeReply = Callback<const TradeResult&>;

class TradeRequest {
 public:
  // Screens get theirs from the `Create5XCommon` operations of the trading core.
  TradeRequest(VyrJyCoreV2& core, ClientInfoPtr session, const RequestFields& accounts);

  // A field that is set again keeps its place; an empty value is a field, too. The bridge enciphers the usual password
  // fields by itself.
  TradeRequest& set(int fieldId, const QString& value, bool secure = false);
  TradeRequest& set(int fieldId, int value) { return set(fieldId, QString::number(value)); }
  TradeRequest& set(const RequestFields& fields);

  // The session's password isn't among them before the moment of sending.
  const RequestFields& fields() const { return m_fields; }
  const ClientInfoPtr& session() const { return m_session; }

  // The receiver hears exactly once, from the event loop, also when nothing went out: while trading is locked, while
  // the session isn't logged in, or when a value has a character that GBK lacks. Nothing is ever sent again by itself.
  // A receiver that must tell the outcome even when its screen has gone is given as a std::shared_ptr.
  void send(int functionNo, const TradeReply& receiver, const ParseOptions& options = {}) const;
  // For the steps of a login, which a lock doesn't stop.
  void sendDuringLogin(int functionNo, const TradeReply& receiver) const { submit(functionNo, receiver, {}); }

 private:
  void submit(int functionNo, const TradeReply& receiver, const ParseOptions& options) const;
  void keepBack(const TradeReply& receiver, const QString& reason) const;

  Weak<VyrJyCoreV2> m_core;
  ClientInfoPtr m_session;
  RequestFields m_fields;
};
