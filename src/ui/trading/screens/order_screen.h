// The page that carries an order ticket. It makes the ticket from its run tag, and passes on to it what the user picks
// elsewhere: securities from lists, prices from order books.
//
// A flash order has the price cage below its ticket; a collateral transfer has the unlock panel before it.
#pragma once

#include "trading/ordering/ticket_kind.h"
#include "ui/trading/forms/ticket_delegates.h"
#include "ui/trading/screens/ticket_screen.h"

class DBPHZLockScreen;
class OrderTicketBase;
class VyrMmpViewController;

class OrderScreen : public TicketScreen, public DbpTradeDelegate {
 public:
  using TicketScreen::TicketScreen;

  OrderTicketBase& ticket();  // makes the view
  bool IsSdmmFlag() const;
  VyrMmpViewController* GetMMpVcID();  // null but for a flash order that has a price cage

  void InitWithGGInfos(const SecurityInfo& security) override;
  void OnPushVC(const PageMessage& message) override;
  void changeScheme() override;
  void cleanscreen();
  void UpdateHostType(HostType side);

  QSizeF neededSize() const override;
  void SetQueryDelegate(View* queryList) override;
  void ChangeWtPrice(const SecurityInfo& quoted, const QString& price) override;
  void UpdateBhxj(const PageMessage& protectivePrices) override;

  void tradeDBPHZunlockscreen(const UnlockedAccount& ordinary) override;
  void SwitchDbpLockScreen() override;
  void SwitchDbpLockScreen2() override;

 protected:
  // What the two generations do in their own ways. The ticket belongs to the view.
  virtual TicketGeneration generation() const = 0;
  virtual OrderTicketBase* makeTicket(const TicketKind& kind, const QSizeF& size) = 0;

  void viewDidLoad() override;
  void viewDidAppear() override;
  void viewDidDisappear() override;
  void layOut(const QSizeF& size) override;
  void OnLoginSuc(const Notice& notice) override;

 private:
  TicketKind ticketKind() const;
  bool hasDepthPanel() const;
  bool unlocksByItself() const;
  void OnNotifyChangeZqdm(const Notice& notice);
  void OnHoldingPicked(const Notice& notice);

  OrderTicketBase* m_wtview = nullptr;
  DBPHZLockScreen* m_dbphzlockview = nullptr;
  VyrMmpViewController* m_xjmmpview = nullptr;
  bool m_bappearflag = false;
};

class VyrTradeController : public OrderScreen {
 public:
  using OrderScreen::OrderScreen;

 private:
  TicketGeneration generation() const override { return TicketGeneration::older; }
  OrderTicketBase* makeTicket(const TicketKind& kind, const QSizeF& size) override;
};

class VyrTradeController2022 : public OrderScreen {
 public:
  using OrderScreen::OrderScreen;

 private:
  TicketGeneration generation() const override { return TicketGeneration::newer; }
  OrderTicketBase* makeTicket(const TicketKind& kind, const QSizeF& size) override;
};
