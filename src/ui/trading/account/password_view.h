// `ETradePasswordView`: changes the trading password or the funds password of the active account of one side.
//
// The session that was asked gets the new trading password, whichever is active by then. When it isn't known whether
// the broker took it, the account is logged out: with the wrong one of the two every request would count as a failed
// login.
#pragma once

#include "trading/trade_request.h"
#include "ui/trading/account/captioned_form.h"

class ETradePasswordView : public CaptionedForm {
 public:
  enum Tag { oldTag = 1, newTag, repeatTag, kindTag, doneTag };

  ETradePasswordView(HostType side, const QString& featureId);

  void cleanscreen() override;
  void doneButtonClick();
  bool IsCanQueryOther() const { return !m_bbusy; }

 private:
  struct Change;

  QString kindName() const;
  void showForm();
  void chooseKind(int index);
  void submitByKey() override { doneButtonClick(); }
  void complain(const QString& text, TicketEntry* entry);
  void sendTradePasswordData(int button, const std::shared_ptr<Change>& change);
  void OnAnswered(bool isDone);
  void setBusy(bool isBusy);

  const HostType m_nhostype;
  const QString m_menuFeatureID;
  bool m_isFundsPassword = false;
  bool m_bbusy = false;

  TicketChoice* m_kind = nullptr;
  TicketEntry *m_old = nullptr, *m_new = nullptr, *m_repeat = nullptr;
  TicketButton* m_doneButton = nullptr;
};
