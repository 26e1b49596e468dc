// Cash back to the broker: what a credit account owes, for its debt or for the fees of its short sales, and the amount
// to pay. Where a ticket that sells to repay shows the debt, it only fills those rows.
#pragma once

#include "trading/trade_request.h"
#include "ui/trading/forms/sub_form.h"

class CashRepayment : public SubForm {
 public:
  explicit CashRepayment(OrderTicketBase& ticket);

  void OnAppear() override { getXJHKData(); }
  void OnAccountsChanged() override;
  void addTo(OrderDraft& order) override;
  void OnOrderReported(TradeOutcome outcome) override;

 private:
  void getXJHKData();
  void OnRecvXyXjHkCx(const TradeResult& result, int round);
  void xjhkAllMoneyButton();
  void chooseCurrency(int index);
  bool paysFees() const;

  int m_currency = 0;
  int m_round = 0;  // only the answer to the latest request counts
};
