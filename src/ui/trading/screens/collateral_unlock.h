// `DBPHZLockScreen`: what stands before a collateral transfer. The credit session doesn't know the shareholder accounts
// of the ordinary side, so the panel asks for that account and its password, has the broker list them, and hands all
// three to its screen.
#pragma once

#include "platform/base/notifications.h"
#include "trading/trade_request.h"
#include "ui/trading/forms/ticket_delegates.h"
#include "ui/trading/forms/ticket_keys.h"

class DBPHZLockScreen : public View, public DigitForm, public getFocusDelegate {
 public:
  enum Tag { accountTag = 1, passwordTag, doneTag };

  DBPHZLockScreen();

  Weak<DbpTradeDelegate> tradeDelegate;
  QString menuFeatureID;

  void doneButtonClick();
  // In place of being shown, at brokers who know the ordinary account themselves.
  void doneButtonClick2();
  // Another credit account may be active: what was typed for the former one goes.
  void OnUserLogin();
  void focusFirstEntry();
  QWidget* fieldForDigit() override;
  bool takesLetters() const override { return true; }
  void changeScheme();
  void setFrame(const QRectF& frame) override;

 protected:
  void draw(Canvas& canvas) override;
  void hideEvent(QHideEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void getEnter(int tag) override;
  void getNext(int tag) override;
  void OnQuitJy(const Notice& notice);
  void cleanscreen3();
  std::optional<TradeRequest> request();
  void askShareholders(const UnlockedAccount& typed);
  void OnOrdinaryAccount(const TradeResult& result);
  void OnShareholders(const TradeResult& result, UnlockedAccount typed);
  void handOver(const ClientInfoPtr& session, const UnlockedAccount& ordinary);
  void complain(const QString& text, Tag focus);
  bool needsAccount() const;
  void setAsking(bool isAsking);

  TicketEntry* const ptGDDMText = new TicketEntry;
  TicketEntry* const passwordText = new TicketEntry;
  TicketButton* const doneButton = new TicketButton;
  ClientInfoPtr m_pclient;
  bool m_isAsking = false;
  int m_press = 0;                // that asked the broker
  bool m_hasAskedInVain = false;  // without an account, which the broker then refused
};
