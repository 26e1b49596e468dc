// What the rules of ordering need from outside: the user, the ticket that they work for, and the broker.
#pragma once

#include <QStringList>
#include <optional>

#include "bridge/trading/trade_outcome.h"
#include "platform/base/alert_text.h"
#include "platform/base/callback.h"
#include "trading/ordering/ticket_kind.h"
#include "trading/trade_report.h"
#include "trading/trade_request.h"

struct OrderDraft;
struct TicketSecurity;

struct TicketQuestion {
  QString title = QStringLiteral("提示");
  AlertText text{};
  // Closing the question counts as the last button, so the last button must never send anything.
  QStringList buttons{QStringLiteral("确定")};
  std::optional<bool> buys{};  // the side of the order that its first button goes on with
  bool isTrade = true;         // else money or securities just move, and neither side's colour fits
  std::optional<int> press{};  // the user's press that it belongs to: see `Alert::press`
  bool mustBeRead = false;     // `Alert::mustBeRead`
};

// A notice of the broker that the investor must read and answer.
struct RiskNotice {
  static constexpr int kClosed = -1;

  QString title{};
  QString linkText{}, linkAddress{};
  QString content{};  // plain, but for "<br>"
  QStringList buttons{};
};

// Shared by a ticket and its orders, since an outcome must be told even when the ticket has gone. Questions come one at
// a time, in the order of asking, and each is answered exactly once with the number of a button. When trading is locked
// those that offer a choice are closed; a mere message stays until it is read.
class TicketServices {
 public:
  virtual ~TicketServices() = default;

  virtual void ask(const TicketQuestion& question, Callback<int> answer) = 0;
  virtual void showRiskNotice(const RiskNotice& notice, Callback<int> answer) = 0;
  // What has become of an order. The user may be typing the next one: until he pauses and has answered what is asked,
  // such reports wait, and then they are told together.
  virtual void report(TradeReport outcome) = 0;
  virtual void addToWatchList(const TicketSecurity& security) = 0;

  // What stands in the way of an order: quick keys don't close it unread.
  void tell(const QString& text, Callback<int> closed = {}) {
    ask({.text = text, .mustBeRead = true}, std::move(closed));
  }
};

enum class TicketField { code, price, quantity, partQuantity, amount, agreement };

// The ticket as its orders see it. It is held weakly.
struct OrderForm {
  // The code that was looked up; empty when there is none.
  virtual QString shownCode() const = 0;
  // It was emptied or filled anew, or the user has changed a field, since its last order was started.
  virtual bool hasNewInput() const { return false; }
  // The most that can be ordered, once the broker has told it.
  virtual std::optional<qint64> maximum() const { return std::nullopt; }
  virtual void focusField(TicketField) {}
  virtual void cleanscreen() {}
  // `OrderFlow::isBusy` has changed.
  virtual void OnBusyChanged() {}
  // The broker took the order, or nobody knows, and the ticket still shows it: time to clear it, or to close a flash
  // ticket. What stayed there would soon be ordered again.
  virtual void OnOrderSent(const OrderDraft&) {}
  // The outcome is known, whatever it is. Comes before `OnOrderSent`.
  virtual void OnOrderReported(const OrderDraft&, TradeOutcome) {}
  // A risk agreement was signed: the security information is to be asked for again.
  virtual void OnAgreementSigned() {}

 protected:
  ~OrderForm() = default;
};

// Whether the session is the one that trades on the ticket's side now.
bool IsCurClient(const TicketKind& kind, const ClientInfoPtr& session);
// The beginning of a request for this shareholder account; nothing unless `IsCurClient`.
std::optional<TradeRequest> ticketRequest(const TicketKind& kind, const ClientInfoPtr& session,
                                          const std::optional<GDInfo>& shareholder);
