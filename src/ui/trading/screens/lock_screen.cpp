/*
 * Takes a password over the trade page and lets the trading core judge it. A wrong one leads to
 * another try; having no account or no tries left ends in kUnlockQuit once the alert is answered.
 * Meanwhile takeKeys works to keep the keyboard with this window, and the field is emptied as soon
 * as it has been read or the screen is hidden.
 */
#include "ui/trading/screens/lock_screen.h"

#include <QApplication>
#include <QWindow>

#include "platform/base/notifications.h"
#include "platform/canvas.h"
#include "platform/type_ahead.h"
#include "trading/trading_core.h"
#include "ui/services/app_services.h"
#include "ui/shell/shell_notices.h"
#include "ui/theme/colour_set.h"
#include "ui/trading/trade_alerts.h"
#include "ui/widgets/label.h"

LockScreen::LockScreen() : tipsLabel(new NSLabelEx) {
  tipsLabel->setTfont(systemFont(16));
  tipsLabel->setTalignment(LabelAlign::center);
  tipsLabel->setText(VyrUtil::F("交易界面已锁定，请输入交易密码解锁。"));
  addSubview(tipsLabel);
  passwordText->setFocusDelegate(this);
  addSubview(passwordText);
  m_buttons = {formButton(VyrUtil::F("确定"), Action(this, &LockScreen::doneButtonClick), ButtonRole::main),
               formButton(VyrUtil::F("取消"), Action(this, &LockScreen::cancelButtonClick)),
               formButton(VyrUtil::F("退出"), Action(this, &LockScreen::closelkButtonClick))};
  for (FormButton* button : m_buttons) addSubview(button);
  changeScheme();
}

void LockScreen::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  // The password field is 260 wide and centred. The buttons fill the same width: 80 wide at steps
  // of 90, the third ends at 2 * 90 + 80 = 260.
  const double top = frame.height() * 0.4 - 30, left = frame.width() / 2 - 130;
  tipsLabel->setFrame({0, top - 6, frame.width(), 30});
  passwordText->setFrame({left, top + 30, 260, 30});
  for (std::size_t i = 0; i < m_buttons.size(); ++i)
    m_buttons[i]->setFrame({left + 90.0 * double(i), top + 72, 80, 28});
}

void LockScreen::changeScheme() {
  const VyrColorSet& colours = VyrColorSet::sharedInstance();
  setBackground(colours.GetColor("SCGrid", "BackColor"));
  tipsLabel->setTextColor(colours.GetColor("GGBAR", "BtnTxtColor"));
}

// The quick search would show the password, and ask a server for it.
void LockScreen::showEvent(QShowEvent* event) {
  View::showEvent(event);
  passwordText->setFocus();
  appServices().CloseKeyGuy();
  takeKeys();
}

// A field of another window would show the password, too. An alert gives the keys back to that window when it closes.
void LockScreen::takeKeys() {
  // Each wait ends in a new call of this method, which decides afresh: a modal widget must be
  // gone, then a window must have the keys, and only a lock screen that is still visible takes
  // them.
  if (const QWidget* modal = QApplication::activeModalWidget()) {
    connect(modal, &QObject::destroyed, this, &LockScreen::takeKeys);
  } else if (!typingWindow()) {  // a dialog has just closed, or another program has the keys
    connect(qApp, &QGuiApplication::focusWindowChanged, this, &LockScreen::takeKeys, Qt::SingleShotConnection);
  } else if (isVisible()) {
    holdKeysFor(*window());
    window()->activateWindow();
  }
}

void LockScreen::hideEvent(QHideEvent* event) {
  View::hideEvent(event);
  passwordText->setText({});
}

QWidget* LockScreen::fieldForDigit() {
  passwordText->setFocus();
  // With all of it selected, what is typed next replaces a half-entered password.
  passwordText->selectAll();
  takeKeys();
  return passwordText;
}

void LockScreen::doneButtonClick() {
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  const Password typed(passwordText->text());
  // Emptied before the checks, so no way out of this method leaves the password in the field.
  passwordText->setText({});
  if (typed.isEmpty()) return askAgain("请输入交易密码解锁!");
  if (core.GetAllClientInfo().isEmpty()) return endTrading("交易账户已全部退出,请重新登录!");
  if (core.tryUnlock(typed)) return;
  // Asked after the attempt: 0 ends trading, while 2, say, goes into the text of the next
  // question.
  if (core.unlockTriesLeft() == 0) return endTrading("您输入交易密码的错误次数超过5次,请重新登录!");
  askAgain(QString("交易密码输入错误,请重新输入(您还有%1次尝试机会)!").arg(core.unlockTriesLeft()));
}

void LockScreen::askAgain(const QString& text) {
  // The field gets the focus in the answer, when the alert no longer needs it.
  showAlert(tradeFault(text, this), this, [this] { passwordText->setFocus(); });
}

void LockScreen::endTrading(const QString& text) {
  showAlert(tradeFault(text, this), this, [] { NotificationCenter::shared().post(notice::kUnlockQuit); });
}

void LockScreen::cancelButtonClick() { NotificationCenter::shared().post(notice::kUnlockCancelled); }

void LockScreen::closelkButtonClick() {
  Alert question = tradeAlert("你确定要退出交易系统吗？", this);
  // The cancel button is appended, so button 0 is the confirming one; other answers post nothing.
  question.buttons << "取消";
  showAlert(question, this, [](int button) {
    if (button == 0) NotificationCenter::shared().post(notice::kUnlockQuit);
  });
}
