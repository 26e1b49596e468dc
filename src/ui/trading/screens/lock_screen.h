// Covers a trade page while trading is locked, and asks for the password. It sends nothing to the broker; what the user
// chooses is told by `notice::kTradeUnlocked`, `kUnlockCancelled` and `kUnlockQuit`.
#pragma once

#include "ui/trading/forms/ticket_keys.h"
#include "ui/widgets/form_parts.h"
#include "ui/widgets/text_fields.h"

class LockScreen : public View, public DigitForm, public getFocusDelegate {
 public:
  LockScreen();

  void doneButtonClick();     // 确定: unlock
  void cancelButtonClick();   // 取消: to the quotes; trading stays locked
  void closelkButtonClick();  // 退出: give up all accounts

  void changeScheme();
  void setFrame(const QRectF& frame) override;
  void getEnter(int /*tag*/) override { doneButtonClick(); }
  void getNext(int /*tag*/) override { doneButtonClick(); }
  QWidget* fieldForDigit() override;
  bool takesLetters() const override { return true; }

  CustomSecureTextField* const passwordText = new CustomSecureTextField;

 protected:
  void showEvent(QShowEvent* event) override;
  void hideEvent(QHideEvent* event) override;

 private:
  void takeKeys();
  void askAgain(const QString& text);
  void endTrading(const QString& text);

  NSLabelEx* tipsLabel;
  std::array<FormButton*, 3> m_buttons;
};
