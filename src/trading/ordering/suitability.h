// The broker decides whether a product suits the investor. The conversation (function 198) is led by the server: the
// risk flag of each answer says whether to ask again, to show a notice, to go on to the order or to stop.
#pragma once

#include <functional>
#include <memory>

#include "trading/ordering/order_draft.h"
#include "trading/ordering/ticket_services.h"

// Seven pieces, each closed by "{T}": unused, link text, link address, content, number of buttons, their names between
// commas, title. Pieces that are missing are empty.
RiskNotice parseRiskNotice(const QString& text);

// Before an order. `ended` hears exactly once whether the order may go on to its confirmation; at once when the broker
// wants no check for this function. The text is what the user has yet to be told of a refusal. The check stops as soon
// as the order isn't wanted any more.
void checkSuitability(const OrderDraft& draft, std::shared_ptr<TicketServices> services, Weak<OrderForm> form,
                      std::function<bool()> isWanted, Callback<bool, QString> ended);

// What the broker has to say when a code is entered. Of a draft it reads kind, session, security, shareholder account
// and price type; answers for a code that the ticket no longer shows are dropped.
class SecurityRiskTalk : public Receiver {
 public:
  SecurityRiskTalk(std::shared_ptr<TicketServices> services, Weak<OrderForm> form);

  // The fields 149, 1223 and 1284 of the security information, once a code. True when the user is asked.
  bool OnWtSdx(const OrderDraft& shown, const QString& text, int riskFlag, const QString& messageTitle);
  // The market information asked for this check with `remark` (its field 1217).
  void checkProduct(const OrderDraft& shown, const QString& remark);
  // "实时维持担保比例: …" of a credit account; nothing comes when the broker doesn't tell.
  void OnGetWcdbbl(const OrderDraft& shown, Callback<const QString&> receiver);

 private:
  void signAgreement(const OrderDraft& shown, const QString& messageTitle);
  bool stillShows(const OrderDraft& shown) const;

  std::shared_ptr<TicketServices> m_services;
  Weak<OrderForm> m_form;
};
