// Securities between the ordinary and the credit account: the direction, and the ordinary side.
//
// That side comes from the screen's unlock panel. It is remembered, in memory only, for each credit account and as long
// as its session lasts.
#pragma once

#include "trading/ordering/order_draft.h"
#include "ui/trading/forms/sub_form.h"

class CollateralTransfer : public SubForm {
 public:
  explicit CollateralTransfer(OrderTicketBase& ticket);

  void unlock(const UnlockedAccount& ordinary);
  TransferAccount account() const;
  // Tells the list the ordinary account; for a list that was attached after the account was known.
  void tellList() const;

  void OnAccountsChanged() override;
  void takeRow(const DateSave& row, EnteredSecurity& security) override;
  void showState() override;
  void addTo(OrderDraft& order) override { order.transfer = account(); }

 private:
  struct Remembered {
    ClientInfoPtr session;
    QString creditAccount;
    UnlockedAccount ordinary;
  };

  const UnlockedAccount* unlocked() const;
  QList<GDInfo> offered() const;
  std::optional<GDInfo> chosen() const;
  void OnSelSubMenu_PTGddm(int index);
  void OnSelSubMenu_Hzfx(int index);
  void HZFXChange() const;

  std::vector<Remembered> m_dbpcachedict;
  std::optional<GDInfo> m_picked;  // by the user or by a list's row, for the present security
  bool m_isOutward = false;
};
