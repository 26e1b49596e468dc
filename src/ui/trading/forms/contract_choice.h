// "启用指定合约": a repayment or a return of securities is meant for one credit contract, which the user picks in a
// window. The box is ticked only while that window is open or a contract is chosen.
#pragma once

#include "trading/ordering/order_draft.h"
#include "ui/shell/page/page.h"
#include "ui/trading/forms/sub_form.h"
#include "ui/widgets/windows/window_host.h"

class ContractChoice : public SubForm, public VyrVCProtocol, public VyrWndDelegate {
 public:
  static bool isOffered(const TicketKind& kind);

  explicit ContractChoice(OrderTicketBase& ticket);
  ~ContractChoice() override;

  // Money, or the shares to return. Empty without a contract, or when its list doesn't tell.
  QString owed() const { return m_contract ? m_owed : QString(); }

  void OnAppear() override;
  void OnDisappear() override { closeWindow(); }
  void OnAccountsChanged() override { closeWindow(); }
  void takeRow(const DateSave& row, EnteredSecurity& security) override;
  void OnCleared() override { m_contract.reset(); }
  void showState() override;
  bool asksInWindow() const override { return m_bzdhyviewflag; }
  bool takesOrderButton() override;
  void addTo(OrderDraft& order) override;
  void OnOrderReported(TradeOutcome outcome) override;

  void OnPushVC(const PageMessage& message) override;
  void OnCloseWindowController() override;

 private:
  void OnUseZdhy(bool isTicked);
  void OnOrderSent();
  void cleanzdhyinfo();
  void forgetWholeDebt();
  void closeWindow();

  std::unique_ptr<Page> m_xyzdhyVc;
  bool m_bzdhyviewflag = false;  // its window is open
  std::optional<ChosenContract> m_contract;
  bool m_isOrdered = false;    // it was chosen for the last order, not for the next one
  QString m_owed, m_owedCode;  // of the chosen contract
};
