// Filling in the login window as a user does.
#pragma once

#include <QAbstractButton>

#include "support/screens.h"
#include "ui/trading/login/login_form.h"
#include "ui/trading/login/login_window.h"
#include "ui/widgets/code_check.h"
#include "ui/widgets/windows/title_bar_window.h"

struct LoginTyping {
  VyrTradeLoginWindowController& login;

  // Null when the form has none.
  template <class Field = CustonTextField>
  Field* field(LoginForm::Tag tag) const {
    return dynamic_cast<Field*>(login.window().content()->viewWithTag(tag));
  }
  QString code() const { return field<CustomCellBackground>(LoginForm::codePictureTag)->yzmstr(); }

  // False when no such button or check box can be used.
  bool click(const QString& title) const {
    for (QAbstractButton* button : login.window().findChildren<QAbstractButton*>())
      if (button->text() == title && button->isVisible() && button->isEnabled()) return button->click(), true;
    return false;
  }
  void fill(const QString& account, const QString& password, const QString& way = "普通资金账号") const {
    field<CustonComboBox>(LoginForm::modeTag)->setCurrentText(way);
    field(LoginForm::accountTag)->setText(account);
    field(LoginForm::passwordTag)->setText(password);
    field(LoginForm::codeTag)->setText(code());
  }
  void logIn(const QString& account, const QString& password = "123456", const QString& way = "普通资金账号") const {
    fill(account, password, way);
    click("登录");
  }
};
