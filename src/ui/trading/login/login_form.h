// The fields of the login, their checks, and the accounts used before. It knows no server: the window around it
// (login_window.h) runs the login.
#pragma once

#include <functional>
#include <optional>

#include "platform/view.h"
#include "ui/trading/login/login_chain.h"
#include "ui/widgets/text_fields.h"

class ConsentRow;
class CustomCellBackground;
class QCheckBox;
class QFormLayout;
class QLabel;
class QPushButton;
class QToolButton;

class LoginForm : public View, public getFocusDelegate {
 public:
  // The tags of its fields, for `viewWithTag`.
  enum Tag { modeTag = 1, branchTag, accountTag, passwordTag, secondPasswordTag, codeTag, codePictureTag };

  // A button without a command isn't shown.
  struct Commands {
    std::function<void(const LoginInput&)> logIn{};  // the values have passed the checks
    std::function<void()> leave{}, chooseBroker{}, settings{}, speedTest{};
  };

  // For the current broker. It proposes the last account of this side of trading that isn't logged in, or else only a
  // way for that side. `leaveTitle` is that of the button beside 登录.
  LoginForm(VyrJyCoreV2& core, HostType side, const QString& leaveTitle, Commands commands);

  // While a text is shown, only the button that leaves is enabled. An empty text enables the form again.
  void setProgress(const QString& text);
  // Empties the passwords, and makes a new code.
  void forgetSecrets();
  void focusFirstEmptyField();
  void changeScheme();

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  struct Complaint {
    QString text;
    QWidget* field;
  };

  void addBrokerRows();
  void addEntryRows();
  void addCheckRows();
  QLayout* makeButtons(const QString& leaveTitle);
  QLayout* makeFooter();
  QPushButton* makeButton(const QString& title, std::function<void()> command, bool isLink = false);
  template <class Field>
  Field* makeField(Tag tag);
  QLabel* makeLabel(const QString& text);

  const LoginMode& chosenMode() const;
  void listBranches();
  std::optional<HistoryAccount> proposal(HostType side, std::optional<int> mode = {}) const;
  void takeAccount(const HistoryAccount& entry);
  void OnModeChosen();
  void showHistory();
  void renewCode();

  // What is typed on a list, a box or a button goes to the first empty field. False when no field can have it.
  bool takesFromControl(QKeyEvent& character);
  QList<CustonTextField*> textFields() const;
  void getEnter(int tag) override;
  void getNext(int) override { focusNextChild(); }
  void getPrev(int) override { focusPreviousChild(); }
  std::optional<Complaint> firstComplaint();
  void submit();

  VyrJyCoreV2& m_core;
  const Commands m_commands;
  const JYQSInfo m_broker;  // without an id and with one unnamed way when none is listed

  QWidget* m_entries;  // the controls that are disabled while a login runs
  QFormLayout* m_rows;
  CustonComboBox *m_mode = nullptr, *m_branch = nullptr;
  CustonTextField *m_account = nullptr, *m_password = nullptr, *m_secondPassword = nullptr, *m_code = nullptr;
  CustomCellBackground* m_codePicture = nullptr;
  QToolButton* m_historyButton = nullptr;
  QList<ConsentRow*> m_consents;
  QLabel* m_progress = nullptr;
  QPushButton* m_logIn = nullptr;
};
