// A trading tab of the main window: the segments of its trading screens, and beside them the choice of the account.
// It asks for a login when it is shown without one, and hides its screens behind a lock screen while trading is locked.
//
// The selector always names the account that the next order goes to: its entries are made anew from the sessions
// whenever those change.
#pragma once

#include "platform/base/timers.h"
#include "trading/trading_session.h"
#include "ui/trading/screens/trade_screen.h"

class LockScreen;
class NSLabelEx;

class VyrJyComboController : public TradeScreen {
 public:
  explicit VyrJyComboController(const VyrItemInfo& item = {}, const QVariantMap& param = {});

  QStringList accountTitles() const;
  QString shownAccount() const;
  void OnLoginComboLabelClick();
  void OnSelSubMenu_LoginZh(int entry);

  // Null until the view is made; the second also until the first lock.
  VyrTabViewController* screens() const { return m_tabvc; }
  LockScreen* lockScreen() const { return m_lockview; }
  bool isLocked() const { return m_blockflag; }

  void OnPopTradeLogin();
  void changeScheme() override;

 protected:
  void viewDidLoad() override;
  void viewWillAppear() override;
  void viewDidAppear() override;
  void viewDidDisappear() override { m_loginTimer = {}; }
  void layOut(const QSizeF& size) override;
  QColor background() const override;
  void OnLoginSuc(const Notice& /*notice*/) override { FillZhInfo(); }
  void OnQuitJy(const Notice& notice) override;

 private:
  struct Entry {
    ClientInfoPtr session;
    QString account, title;
  };

  void FillZhInfo(const ClientInfoPtr& leaving = {});
  void choose(const Entry& entry);
  void makeCurrent(const Entry& entry);
  void OnLockJy();
  void OnHideLockView();
  void colourSelector();

  const HostType m_nhosttype;
  std::vector<Entry> m_loginzharr;
  int m_nzhindex = 0;
  bool m_blockflag = false;
  VyrTabViewController* m_tabvc = nullptr;
  NSLabelEx* m_loginzhComboLabel = nullptr;
  LockScreen* m_lockview = nullptr;
  Timer m_loginTimer;
};
