// `ETradeBankView`: the form that moves money between a bank and the funds account, or between funds accounts, and that
// asks a bank for its balance. It works for the active account of its side.
//
// From the confirmation to the broker's answer the form is disabled, whatever else happens, so a transfer goes out
// once; and for who types on, until he pauses. Its outcome is shown even when the form is gone by then.
#pragma once

#include "platform/type_ahead.h"
#include "ui/trading/account/captioned_form.h"
#include "ui/trading/bank/balance_polling.h"

class ETradeBankView : public CaptionedForm {
 public:
  ETradeBankView(TransferKind kind, HostType side);

  QString menuFeatureID, menuFeatureID2;  // for money in and the balance; for money out and between accounts
  double pollingPause = BalancePolling::kSecondsBetween;

  void viewDidAppear();
  void viewDidDisappear();  // clears the passwords
  void OnUserLogin();

  double tallest() const;  // the height that it may come to need
  bool IsCanQueryOther() const { return !m_bbusy; }
  const QString& echo() const { return m_echo; }
  const QString& waitText() const { return m_waitText; }
  const QStringList& creditFigures() const { return m_creditFigures; }

 protected:
  void draw(Canvas& canvas) override;
  QWidget* fieldForDigit() override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  struct Sent;

  // The form.
  TicketChoice* addChoice(TransferTag tag);
  double formTop() const;
  void dealOutLook();
  void showEcho();
  void cleanscreen() override;
  void ResetYhmm();
  void setBusy(bool isBusy);
  void OnChoice(int index, TransferTag tag);
  void chooseLink(int index);
  TransferOrder enteredOrder() const;
  QString featureId() const;

  // Transfers and balances.
  void submitByKey() override { doYzzz(false); }
  void doYzzz(bool isSweep);
  void send(int button, const TransferOrder& order);
  void OnTransferred(TradeOutcome outcome);
  void OnBalance(const TradeResult& result, const TransferOrder& order, int account);
  void OnFetchedBalance(const TradeResult& result, int account);
  void OnWait(int seconds);
  void OnPolled(const std::optional<QString>& balance);
  void OnCancelYecx();

  // What the form shows of the account.
  void askForAccount();
  std::optional<TradeRequest> commonRequest(bool withFeature) const;
  void OnLinks(const TradeResult& result, int account);
  void QueryZdkz();
  void OnMaximum(const TradeResult& result, int account);
  void QueryOtherZjInfo();
  void OnCreditFigures(const TradeResult& result, int function, int account);

  const TransferKind m_pageKind;
  TransferKind m_nzztype;  // on the pages of both directions the user may choose the other one
  const HostType m_nhostype;
  const QString m_broker;
  const BankProfile m_profile;

  ClientInfoPtr m_pclient;
  QString m_curzjzh;
  int m_account = 0;  // counts the changes of the account
  QList<Yhxxmx> m_yhxxarr;
  QString m_whyNoLinks;  // stands in their choice when there are none
  bool m_bqueryyhflag = false, m_isAskingLinks = false;
  EarlyKeys m_earlyKeys{*this};
  int m_link = -1, m_target = -1, m_currency = 0;  // chosen

  bool m_bbusy = false;
  std::unique_ptr<BalancePolling> m_polling;
  QString m_echo, m_waitText;
  QStringList m_creditFigures;

  TicketChoice *m_directionChoice, *m_bankChoice, *m_sourceChoice, *m_targetChoice, *m_currencyChoice;
  TicketEntry *m_zjmmText, *m_yhmmText, *m_zzjeText;
  TicketValue *m_yhyeText, *m_zdkzValue;
  TicketButton *m_doneButton, *m_sweepButton, *m_cancelButton;
};
