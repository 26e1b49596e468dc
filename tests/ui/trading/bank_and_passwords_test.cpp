// The forms that move money and change passwords.
#include <gtest/gtest.h>

#include "platform/base/notifications.h"
#include "support/alerts.h"
#include "support/fakes/fake_login.h"
#include "support/screen_fixture.h"
#include "trading/login_notices.h"
#include "ui/trading/account/password_view.h"
#include "ui/trading/bank/capital_numerals.h"
#include "ui/trading/bank/transfer_view.h"
#include "ui/trading/screens/bank_screen.h"

namespace {

// Fixture for the transfer form, which is driven through its controls while a fake login's centre
// collects the requests. A request stays open until the test calls answer, refuse or timeOut, so a
// test can change the form, the current account or the screen while one is pending.
struct BankForm : testing::Test, ScreenFixture {
  using enum TransferTag;

  // Three accounts at one bank; the third asks for both passwords.
  void open(TransferKind kind, const QString& broker = "VYR") {
    // The broker code is set before the form is built, so that its constructor and its first
    // requests see the same code.
    settings.m_qsjc = broker;
    form.emplace(kind, HostType::ordinary);
    form->setFrame({0, 0, 900, 400});
    showAndSettle(*form);
    form->viewDidAppear();
    // The first row has 1 in field 132, which the form shows as 美元; the other two have 0, 人民币.
    // That is why the form starts with the account ending 0002 and not with the first row.
    account.centre.answer({1101, 1102, 1103, 132, 1120, 1121, 1123},
                          {{"8001", "示范银行", "62220001", "1", "0", "0", "0"},
                           {"8001", "示范银行", "62220002", "0", "0", "0", "0"},
                           {"8001", "示范银行", "62220003", "0", "3", "3", "3"}});
    settle();
  }
  // The tag must belong to the kind of form that is open. A control of another class makes the
  // reference cast throw std::bad_cast.
  template <class Control = TicketEntry>
  Control& at(TransferTag tag) {
    return dynamic_cast<Control&>(*form->viewWithTag(int(tag)));
  }
  // For the bank and target lists the index is the row in the answer given by open(): 2 chooses
  // the account ending 0003.
  void choose(TransferTag tag, int index) { at<TicketChoice>(tag).onChoice(index); }
  // As the window system gives it.
  void type(const QString& digits) {
    // The keys go to the window and not to an entry, so the form's own focus handling decides
    // where they land. The cast to Qt::Key holds for digits, whose key codes equal their character
    // codes. Only presses are sent.
    for (const QChar digit : digits) {
      QKeyEvent press(QEvent::KeyPress, Qt::Key(digit.unicode()), Qt::NoModifier, digit);
      QCoreApplication::sendEvent(form->windowHandle(), &press);
    }
  }
  // Presses the button, confirms the alert that follows, and gives its text.
  QString click(TransferTag button = done) {
    at<TicketButton>(button).click();
    return answerAlert();
  }
  // Gives the function number of the last request and then the values, parted by single spaces. An
  // empty field therefore shows as two spaces in a row.
  QString sent(const QList<int>& fields) {
    QStringList values{QString::number(account.centre.last().functionNo)};
    for (const int field : fields) values << account.centre.last().value(field);
    return values.join(' ');
  }

  // Declared before the form, so it outlives it: members are destroyed in reverse order.
  FakeLogin account{fake, trading, "10001"};
  // Optional, so that a test can build the form after its settings, replace it, or destroy it
  // while a transfer is still unanswered.
  std::optional<ETradeBankView> form;
};

// The login is a member before the form, so the form is built with a session in place. The
// constructor's body shows it once both exist.
struct PasswordForm : testing::Test, ScreenFixture {
  PasswordForm() { showAndSettle(form); }
  // Fills in the old password, the new one and its repetition, then answers the question with the
  // given button. Only the part after the first bar is returned, so the expected texts have no
  // title.
  QString change(const QStringList& typed, const QString& button = "确定") {
    for (int at = 0; at < 3; ++at) entry(at).setText(typed[at]);
    form.doneButtonClick();
    return answerAlert(button).section('|', 1);
  }
  TicketEntry& entry(int at) { return dynamic_cast<TicketEntry&>(*form.viewWithTag(ETradePasswordView::oldTag + at)); }

  FakeLogin account{fake, trading, "10001"};
  ETradePasswordView form{HostType::ordinary, {}};
};

}  // namespace

TEST(CapitalNumerals, AmountsReadAsOnACheque) {
  // One 零 stands for a gap inside the number, even for a whole empty group as in 100000001, while
  // zeros at the end of the yuan are silent: 10010000.5 gives 壹仟零壹万元伍角. Zero and a number of 17
  // digits both give an empty text.
  const std::pair<QString, QString> cases[] = {{"100.05", "(壹佰元零伍分)"},
                                               {"0.5", "(伍角)"},
                                               {"0012.", "(壹拾贰元)"},
                                               {"1010", "(壹仟零壹拾元)"},
                                               {"100100", "(壹拾万零壹佰元)"},
                                               {"10010000.5", "(壹仟零壹万元伍角)"},
                                               {"100000001", "(壹亿零壹元)"},
                                               {"1234567.89", "(壹佰贰拾叁万肆仟伍佰陆拾柒元捌角玖分)"},
                                               {"0.00", ""},
                                               {"12345678901234567", ""}};
  for (const auto& [amount, capitals] : cases) EXPECT_EQ(GetHanMoney(amount, 0), capitals);
  // The second argument chooses the currency: 0 reads as 元 and 1 as 美元. A third decimal is read as
  // 厘.
  EXPECT_EQ(GetHanMoney(u"12.345", 1), "(壹拾贰美元叁角肆美分伍厘)");
}

TEST_F(BankForm, TheChosenLinkIsAskedAboutAndSentOnce) {
  open(TransferKind::in);
  EXPECT_EQ(at<TicketChoice>(bank).text(), "8001  示范银行  尾号0002 人民币");
  choose(bank, 2);
  // A click names just the first thing that is missing, in the order bank password, funds
  // password, amount. An amount of 0.00 counts as missing.
  EXPECT_EQ(click(), "提示|请输入银行密码");
  at(bankPassword).setText("222222");
  EXPECT_EQ(click(), "提示|请输入资金密码");
  at(fundsPassword).setText("111111");
  at(amount).setText("0.00");
  EXPECT_EQ(click(), "提示|请输入转账金额");
  at(amount).setText("100.50");
  EXPECT_EQ(form->echo(), "元 (壹佰元伍角)");
  EXPECT_TRUE(click().endsWith("资金账号:   10001\n银行:   示范银行  尾号0003\n转入金额:   100.50 元"));
  // The funds password travels in 135 and the bank password in 1104. Field 1108 is 0 for this
  // direction and 1 for a transfer out.
  EXPECT_EQ(sent({1103, 1107, 1108, 132, 135, 1104}), "900 62220003 100.50 0 0 111111 222222");

  form->viewDidDisappear();
  form->setFrame({0, 0, 700, 300});
  form->viewDidAppear();
  // The transfer is still unanswered, so the click brings up no question, although the form was
  // left, resized and shown again in between.
  EXPECT_EQ(click(), "");
  account.centre.timeOut();
  EXPECT_EQ(nextAlert(), "提示|银行转证券 100.50元 示范银行:\n" + kOutcomeUnknownText.toString());
  EXPECT_EQ(at(amount).text(), "") << "or the next click would send it again";
  // The two requests are the list of banks and the one transfer. Neither the return to the form
  // nor the second click added another.
  EXPECT_EQ(account.centre.count(), 2u);
}

TEST_F(BankForm, ARefusalEmptiesThePasswordsAndKeepsTheAmount) {
  open(TransferKind::in);
  choose(bank, 2);
  at(fundsPassword).setText("111111");
  at(bankPassword).setText("222222");
  at(amount).setText("100.50");
  click();
  account.centre.refuse(-1, "资金密码错误");
  nextAlert();
  // Joining the three texts checks them at once: the result is 100.50 only if both passwords are
  // empty. After a timeout the amount goes too, because then the transfer may have been carried
  // out.
  EXPECT_EQ(at(fundsPassword).text() + at(bankPassword).text() + at(amount).text(), "100.50");
}

TEST_F(BankForm, EveryOutcomeIsToldAlsoForAnAccountThatWasLeft) {
  open(TransferKind::out, "VERU");
  choose(currency, 2);
  EXPECT_EQ(click(), "提示|没有对应币种的银行信息");
  choose(currency, 1);
  EXPECT_EQ(at<TicketChoice>(bank).text(), "8001  示范银行  尾号0001 美元");
  at(amount).setText("12.345");
  EXPECT_TRUE(click().endsWith("12.345 美元"));
  EXPECT_EQ(sent({1103, 1108, 132}), "900 62220001 1 1");
  account.centre.refuse(-1, "可取资金不足");
  EXPECT_EQ(nextAlert(), "提示|证券转银行 12.345美元 示范银行:\n转账请求失败,证券系统返回的原因:\n可取资金不足");

  // The amount survived the refusal, so this click sends the same transfer again. The second login
  // then takes over before the answer, and the message has to name account 10001.
  click();
  FakeLogin other(fake, trading, "40001");
  form->OnUserLogin();
  account.centre.refuse(-1, "可取资金不足");
  const QString transfer = "提示|资金账号10001:\n证券转银行 12.345美元 示范银行:\n";
  EXPECT_EQ(nextAlert(), transfer + "转账请求失败,证券系统返回的原因:\n可取资金不足");

  trading.AddClientInfo(account.session, HostType::ordinary);
  open(TransferKind::out, "VERU");
  choose(currency, 1);
  at(amount).setText("12.345");
  click();
  trading.AddClientInfo(other.session, HostType::ordinary);
  // With the form destroyed and another account current, the answer must still lead to a message
  // about the transfer, with its account and serial number.
  form.reset();
  account.centre.answer({1106}, {{"77"}});
  EXPECT_EQ(nextAlert(), transfer + "转账请求已提交,请在转账查询中查看转账结果!流水号:77");
}

TEST_F(BankForm, TheFirstPasswordHasTheFocusAndAFailedListOfBanksSaysSo) {
  form.emplace(TransferKind::in, HostType::ordinary);
  showAndSettle(*form);
  form->viewDidAppear();
  account.centre.refuse(-1, "忙");
  settle();
  EXPECT_EQ(at<TicketChoice>(bank).text(), "查询银行信息失败");
  EXPECT_EQ(click(), "提示|查询银行信息失败");
  // After a failed list, showing the form again asks for the banks once more. With the banks
  // known, as in the first test, it does not.
  form->viewDidAppear();
  account.centre.answer({1101, 1102, 1120}, {{"8001", "示范银行", "3"}});
  settle();
  EXPECT_EQ(form->focusWidget(), &at(fundsPassword));
}

TEST_F(BankForm, WhatIsTypedBeforeTheBanksAreKnownWaitsForThem) {
  const struct {
    TransferKind kind;
    QString passwords;  // that the bank asks for
    TransferTag entry;
  } cases[] = {{TransferKind::betweenAccounts, "0", amount},
               {TransferKind::in, "0", amount},
               {TransferKind::in, "3", fundsPassword},
               {TransferKind::balance, "3", fundsPassword}};
  for (const auto& [kind, passwords, entry] : cases) {
    form.emplace(kind, HostType::ordinary);
    showAndSettle(*form);
    form->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&*form));
    form->viewDidAppear();
    // Puts the focus on the form itself, so that no entry takes the keys directly.
    form->setFocus();
    type("12");
    EXPECT_EQ(form->echo() + at(amount).text(), "");
    account.centre.answer({1101, 1102, 1103, 132, 1120, 1123},
                          {{"8001", "示范银行", "62220001", "0", passwords, passwords}});
    settle();
    type("500");
    // The early 12 is held back until the banks are known and is then put before the 500. Where a
    // password is asked for, the digits belong there, and the next check makes sure that none
    // shows up in the amount.
    EXPECT_EQ(at(entry).text(), "12500");
    EXPECT_EQ(at(amount).text(), entry == amount ? QString("12500") : "");
  }
}

TEST_F(BankForm, MoneyMovesBetweenTwoAccounts) {
  open(TransferKind::betweenAccounts);
  // Both lists start with the account ending 0002, so the target has to be changed first.
  EXPECT_EQ(click(), "提示|转入账号不要与转出账号相同!");
  choose(target, 2);
  EXPECT_EQ(click(), "提示|请输入转账金额");
  EXPECT_TRUE(click(sweep).startsWith("资金归集提示"));
  // The leading 132 is the function number here, not the currency field. The sweep goes out
  // although no amount was typed.
  EXPECT_EQ(sent({228, 229, 1108}), "132 62220002 62220003 1");
  account.centre.refuse(-1, "没有可归集的资金");
  EXPECT_TRUE(nextAlert().endsWith(":\n资金归集失败,证券系统返回的原因:\n没有可归集的资金"));
}

TEST_F(BankForm, ATransferBetweenAccountsHasNoFeatureId) {
  VyrBankController page({.runTag = "3,0", .menuFeatureID = "Stock.zjdb"});
  showAndSettle(*page.view());
  ASSERT_EQ(account.centre.unanswered(), 1u);
  // Field 362 holds the feature id in the requests that carry one. Here it must stay empty even
  // though the menu entry has an id.
  EXPECT_EQ(account.centre.last().value(362), "");
}

TEST_F(BankForm, ASlowBankIsAskedThirtyTimesAtMost) {
  open(TransferKind::balance, "VOLK");
  form->pollingPause = 0;
  const auto answerStep = [&](const QString& step) {
    // A step of 1 in field 113 means that the bank is still working, and 0 that the balance in
    // 1109 is final.
    account.centre.answer({113, 1106, 1109}, {{step, "55", "500.00"}});
    settle();
  };
  click();
  answerStep("1");
  account.centre.timeOut();
  settle();
  EXPECT_EQ(form->waitText(), "正在查询，请稍候58秒!");
  // The timeout did not end the polling: the next request repeats step 1 and the serial number 55
  // from the answer.
  EXPECT_EQ(sent({113, 1106}), "904 1 55");
  answerStep("0");
  EXPECT_EQ(at<TicketValue>(balance).text(), "500.00");

  click();
  // One answer more than kPolls, since the first one belongs to the request made by the click
  // itself.
  for (int answers = 0; answers <= BalancePolling::kPolls; ++answers) answerStep("1");
  EXPECT_EQ(answerAlert(), "提示|银行余额查询超时");
  EXPECT_TRUE(form->IsCanQueryOther());
  EXPECT_EQ(account.centre.unanswered(), 0u);
}

TEST_F(BankForm, ABalanceIsFetchedAfterItsMessageAndGoesWithTheNextTransfer) {
  open(TransferKind::balance, "VUTE");
  choose(bank, 2);
  at(fundsPassword).setText("111111");
  at(bankPassword).setText("222222");
  click();
  // The doubled backslashes put the characters \r\n into the answer as text. The alert has to turn
  // them into a real line break.
  account.centre.answer({149}, {{"已受理\\r\\n请稍候"}});
  EXPECT_EQ(nextAlert(), "提示|已受理\n请稍候");
  EXPECT_EQ(sent({135, 1104, 1103, 113}), "948 111111 222222  1");
  account.centre.answer({5549}, {{"7.00"}});
  settle();
  EXPECT_EQ(at<TicketValue>(balance).text(), "7.00");
  // A transfer makes the displayed balance out of date, so the notice empties it.
  NotificationCenter::shared().post(notice::kTransferSent);
  EXPECT_EQ(at<TicketValue>(balance).text(), "");
}

TEST_F(BankForm, ATabLeadsToTheDirectionThatItNames) {
  open(TransferKind::in);
  choose(direction, 1);
  EXPECT_TRUE(at<TicketChoice>(direction).text().endsWith("(转出)"));
  at(amount).setText("100");
  form->viewDidDisappear();
  form->viewDidAppear();
  EXPECT_EQ(at<TicketChoice>(direction).text() + at(amount).text(), "银行转证券(转入)");

  choose(direction, 1);
  at(fundsPassword).setText("111111");
  at(amount).setText("100");
  click();
  form->viewDidDisappear();
  form->viewDidAppear();
  // The refusal arrives when the form is back at 转入. The message must describe the transfer as it
  // was sent, 证券转银行.
  account.centre.refuse(-1, "可取资金不足");
  EXPECT_TRUE(nextAlert().startsWith("提示|证券转银行 100元")) << "the form has the other direction by now";
}

TEST_F(BankForm, TheMaximumIsThatOfTheChosenCurrency) {
  open(TransferKind::out, "VAKE");
  choose(currency, 1);
  EXPECT_EQ(sent({132}), "104 -1");
  // Two queries are answered, both with the figures of both currencies. The form has to pick the
  // row with 132 equal to 1, so 8.00 and not 900.00.
  for (int asked = 0; asked < 2; ++asked) account.centre.answer({132, 302}, {{"0", "900.00"}, {"1", "8.00"}});
  settle();
  EXPECT_EQ(at<TicketValue>(maximum).text(), "8.00");
}

TEST_F(BankForm, ReturnOnRefreshAsksForTheCreditFiguresAndMovesNoMoney) {
  FakeLogin credit(fake, trading, "20001", HostType::credit);
  settings.m_qsjc = "VOBE";
  form.emplace(TransferKind::out, HostType::credit);
  form->setFrame({0, 0, 900, 400});
  showAndSettle(*form);
  QFocusEvent focus(QEvent::FocusIn, Qt::TabFocusReason);
  // The focus event is handed to the button directly, so the test does not depend on the window
  // being active.
  QApplication::sendEvent(&at<TicketButton>(creditRefresh), &focus);
  QTest::keyClick(&at<TicketButton>(creditRefresh), Qt::Key_Return);
  ASSERT_EQ(credit.centre.unanswered(), 2u);
  credit.centre.answer({1172, 1173}, {{"250%", "4.00"}});
  credit.centre.answer({302, 301}, {{"2.00", "3.00"}});
  EXPECT_EQ(answerAlert(), "");
  // The four figures are put together from two answers: 250% and 4.00 come from the first, 2.00
  // and 3.00 from the second.
  EXPECT_EQ(form->creditFigures().join(' '), "250% 2.00 3.00 4.00");
}

TEST_F(BankForm, AnAlertLeavesNoPartOfAnAmountThatWaitsForItsField) {
  form.emplace(TransferKind::in, HostType::ordinary);
  showAndSettle(*form);
  const auto activate = [&] {
    form->activateWindow();
    return QTest::qWaitForWindowActive(&*form);
  };
  ASSERT_TRUE(activate());
  form->viewDidAppear();
  form->setFocus();
  type("12");
  showAlert({.text = "..."});
  settle();
  answerAlert();
  // The alert took the activation away, so the form's window has to get it back before more keys
  // are typed.
  ASSERT_TRUE(activate());
  settle();
  type("500");
  account.centre.answer({1101, 1102, 1103, 132, 1120, 1123}, {{"8001", "示范银行", "62220001", "0", "0", "0"}});
  settle();
  // The 12 typed before the alert is dropped. Had it been kept, the field would read 12500, an
  // amount that the user did not mean.
  EXPECT_EQ(at(amount).text(), "500");
}

TEST_F(PasswordForm, TheSessionThatAskedGetsTheNewPassword) {
  EXPECT_EQ(change({"111111", "654321", "654321"}), "当前交易密码输入错误,请重新输入!");
  EXPECT_EQ(change({"123456", "654321", "654320"}), "两次输入的交易密码不一致，请重新输入!");
  for (const QString& wanted : QStringList{"12ab34", "1234567"})
    EXPECT_TRUE(change({"123456", wanted, wanted}).startsWith("您最多可以设置6位新密码")) << "and it isn't cut";
  EXPECT_EQ(change({"123456", "654321", "654321"}, "取消"), "你确定要修改交易密码吗?");
  // A wrong old password, unequal repetitions, an unfit new password and a declined question are
  // all settled in the form, without a request.
  EXPECT_EQ(account.centre.count(), 0u);

  change({"123456", "654321", "654321"});
  EXPECT_EQ(account.centre.last().value(136), "654321");
  FakeLogin other(fake, trading, "40001");
  form.cleanscreen();
  account.centre.answer({149}, {{""}});
  EXPECT_TRUE(nextAlert().endsWith("请记住新交易密码!\n其他已登录账户的密码如随之更改,请退出后用新密码重新登录!"));
  // The answer changes the stored password of the session that sent the request, though another
  // account is current and the form was cleared meanwhile. The second session keeps 123456.
  EXPECT_EQ(account.session->inputsave.password.reveal() + other.session->inputsave.password.reveal(), "654321123456");

  dynamic_cast<TicketChoice&>(*form.viewWithTag(ETradePasswordView::kindTag)).onChoice(1);
  // The old funds password is not compared in the form, unlike the trading password: 999999 goes
  // out in 135 and it is the centre that refuses it.
  change({"999999", "222222", "222222"});
  EXPECT_EQ(other.centre.last().functionNo, 108);
  EXPECT_EQ(other.centre.last().value(135) + other.centre.last().value(137), "999999222222");
  other.centre.refuse(-2, "资金密码错误");
  EXPECT_EQ(nextAlert(), "提示|资金账号40001:\n修改资金密码失败!\n错误信息:-2,资金密码错误");
  EXPECT_TRUE(form.IsCanQueryOther());
}
