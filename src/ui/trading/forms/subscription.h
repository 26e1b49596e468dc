// New shares and bonds: the price and the limits of an issue, from its row in the list below the ticket.
#pragma once

#include "trading/ordering/ticket_kind.h"
#include "trading/trading_session.h"
#include "ui/trading/forms/sub_form.h"

// What a row says, as the ticket shows it.
struct IssueTerms {
  QString price{}, highestPrice{};  // where the user names the price, `price` is the lowest
  QString leastQuantity{}, mostQuantity{};
  QString state{}, date{}, firstDay{}, lastDay{};
  bool isListed = false;
};

// Also gives `security` its name, market, price, unit and quota. A row without texts gives nothing. The profile tells
// in what the branch counts bonds.
IssueTerms readIssue(const TicketKind& kind, const DateSave& row, EnteredSecurity& security,
                     const BranchProfile& profile = {});

class Subscription : public SubForm {
 public:
  using SubForm::SubForm;

  void takeRow(const DateSave& row, EnteredSecurity& security) override;
  void showState() override;
  void addTo(OrderDraft& order) override;

 private:
  IssueTerms m_terms;
};
