/*
 * Changes the trading or the funds password of an account, from the typed fields to the broker's
 * answer. doneButtonClick checks the fields and puts the session, the kind and both passwords into
 * a Change; the confirmation hands that to sendTradePasswordData, whose request reports to
 * Change::OnReceiveData. There the session's saved password is brought up to date, the form is
 * released through OnAnswered, and the user is told the outcome. From sending until that answer
 * m_bbusy turns away the button and a change of kind.
 */
#include "ui/trading/account/password_view.h"

#include "bridge/session_bridge.h"
#include "platform/base/notifications.h"
#include "settings/broker_codes.h"
#include "settings/user_settings.h"
#include "trading/request_fields.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/grid/submission_run.h"
#include "ui/trading/trade_alerts.h"

namespace {

QString passwordBroker() { return VyrJyCoreV2::sharedInstance().settings().m_qsjc; }

// Judges the new password when the button is pressed and words the hint. The entries themselves
// run on a looser rule, so a password that is too long is reported and not cut short.
InputRule passwordRuleOf(const QString& broker) {
  if (broker == edition::VEPU) return {.maxLength = 15, .showAll = true};
  return {.maxLength = broker == edition::VOGE ? 8 : 6};
}

QString describe(const InputRule& newPassword) {
  return QString("您最多可以设置%1位新密码,").arg(newPassword.maxLength) +
         (newPassword.showAll ? QString("可以输入数字、字母或字符。") : "建议使用6位新密码，只允许输入0－9");
}

}  // namespace

// The change as the user confirmed it. It lives until the broker has answered.
struct ETradePasswordView::Change {
  // Fixed when the button is pressed, so that another active account or other text in the fields
  // can't alter what was confirmed.
  ClientInfoPtr session;
  HostType side;
  bool isFundsPassword;
  Password current, wanted;
  Callback<bool> onAnswered;

  void OnReceiveData(const TradeResult& result) const;
  // Perhaps it was theirs, too: then each of their requests counts as a failed login.
  bool othersHadThisPassword() const {
    // The session itself is left out, since its own password is dealt with in OnReceiveData.
    return std::ranges::any_of(VyrJyCoreV2::sharedInstance().GetAllClientInfo(), [this](const ClientInfoPtr& other) {
      return other != session && other->inputsave.password == current;
    });
  }
};

ETradePasswordView::ETradePasswordView(HostType side, const QString& featureId)
    : CaptionedForm(125, 180), m_nhostype(side), m_menuFeatureID(featureId) {
  using namespace edition;
  TicketNote* hint = add(new TicketNote);
  hint->isWarning = false;
  hint->setText(VyrUtil::F(describe(passwordRuleOf(passwordBroker()))));
  hint->setFrame({kLeft, 24, 500, kFieldHeight});

  m_kind = add(new TicketChoice, kindTag);
  m_kind->onChoice = {this, &ETradePasswordView::chooseKind};
  // Where the choice is disabled, m_isFundsPassword keeps its initial false and the form changes
  // the trading password.
  m_kind->setEnabled(!isOneOf(passwordBroker(), {VEPU, VUGE, VOLK}));
  // Nobody sees what a field of dots refuses, and the rest would become his password.
  const InputRule rule{.showAll = true};
  m_old = addEntry(oldTag, rule, true);
  m_new = addEntry(newTag, rule, true);
  m_repeat = addEntry(repeatTag, rule, true);
  m_doneButton = addButton(doneTag, "确定更改", {this, &ETradePasswordView::doneButtonClick});
  showForm();
}

QString ETradePasswordView::kindName() const { return m_isFundsPassword ? QString("资金密码") : "交易密码"; }

// Runs again after each change of kind, because the captions carry the kind's name. The controls
// stay the same. It needs all of them, so the constructor calls it last.
void ETradePasswordView::showForm() {
  m_kind->setChoices({VyrUtil::F("交易密码"), VyrUtil::F("资金密码")}, VyrUtil::F(kindName()));
  const QRectF below = showRows({{"选择密码类型:", m_kind},
                                 {"当前" + kindName() + ":", m_old},
                                 {"新" + kindName() + ":", m_new},
                                 {"确认新" + kindName() + ":", m_repeat}},
                                60);
  m_doneButton->setFrame(below.adjusted(0, 6, 0, 10));
}

void ETradePasswordView::chooseKind(int index) {
  if (m_bbusy) return;
  m_isFundsPassword = index == 1;
  // What was typed belongs to the other kind of password.
  cleanscreen();
  showForm();
  focusFirstEntry();
}

void ETradePasswordView::cleanscreen() {
  for (TicketEntry* entry : {m_old, m_new, m_repeat}) entry->setText({});
}

void ETradePasswordView::setBusy(bool isBusy) {
  m_bbusy = isBusy;
  for (QWidget* control : std::array<QWidget*, 4>{m_doneButton, m_old, m_new, m_repeat}) control->setEnabled(!isBusy);
}

void ETradePasswordView::complain(const QString& text, TicketEntry* entry) {
  // The cursor goes to the entry once the alert is answered.
  showAlert(tradeFault(text, window()), entry, [entry] { entry->takeKeys(); });
}

// The checks follow the order of the fields, and the first that fails ends the attempt with the
// cursor where the correction is due. Nothing is sent from here.
void ETradePasswordView::doneButtonClick() {
  VyrJyCoreV2::UpdateOperTime();
  if (m_bbusy) return;
  const QString name = kindName();
  const auto change = std::make_shared<Change>(
      Change{VyrJyCoreV2::sharedInstance().GetActiveClientInfo(m_nhostype), m_nhostype, m_isFundsPassword,
             Password(m_old->text()), Password(m_new->text()), Callback<bool>(this, &ETradePasswordView::OnAnswered)});
  if (!change->session) return complain("请登录交易系统!", m_old);
  if (change->current.isEmpty()) return complain("请输入当前" + name, m_old);
  // A wrong trading password is caught here, against the one saved in the session, without a
  // request. For the funds password there is no such comparison, so the broker has to judge it.
  if (!m_isFundsPassword && change->current != change->session->inputsave.password) {
    m_old->setText({});
    return complain("当前交易密码输入错误,请重新输入!", m_old);
  }
  if (change->wanted.isEmpty()) return complain("请输入新" + name, m_new);
  if (const InputRule rule = passwordRuleOf(passwordBroker()); !rule.allows(m_new->text())) {
    m_new->setText({});
    // The repetition goes too, as it would have to match a password that is gone.
    m_repeat->setText({});
    return complain(describe(rule), m_new);
  }
  if (m_repeat->text().isEmpty()) return complain("请确认新" + name, m_repeat);
  if (Password(m_repeat->text()) != change->wanted) {
    m_new->setText({});
    m_repeat->setText({});
    return complain("两次输入的" + name + "不一致，请重新输入!", m_new);
  }
  showAlert(tradeQuestion("你确定要修改" + name + "吗?", window()), this, &ETradePasswordView::sendTradePasswordData,
            change);
}

void ETradePasswordView::sendTradePasswordData(int button, const std::shared_ptr<Change>& change) {
  constexpr int kChangeTradingPassword = 106, kChangeFundsPassword = 108;
  constexpr int kFundsPassword = 135, kNewPassword = 136, kNewFundsPassword = 137, kFeature = 362, kOldPassword = 1227;
  // Any button but the first leaves the form as it was.
  if (button != 0) return;
  std::optional<TradeRequest> request =
      VyrJyCoreV2::sharedInstance().Create5XCommon(change->session->sessionid, m_nhostype);
  // The session may have ended or been replaced while the question stood open. Comparing the
  // pointers makes sure that the request belongs to the session whose password was checked.
  if (!request || request->session() != change->session) return complain("请登录交易系统!", m_old);

  const QString broker = passwordBroker();
  RequestFields secrets;
  // A funds password goes out as fields 135 and 137. A trading password goes out as 136 alone, and
  // with the old one in 1227 for one broker.
  if (change->isFundsPassword || broker == edition::VOBE)
    secrets.append({change->isFundsPassword ? kFundsPassword : kOldPassword, change->current.reveal()});
  secrets.append({change->isFundsPassword ? kNewFundsPassword : kNewPassword, change->wanted.reveal()});
  request->set(TradeField::orderMethod, broker == edition::VUGE   ? QString("7")
                                        : broker == edition::VEPU ? QString("E")
                                                                  : QString("0"));
  request->set(secrets);
  if (!m_menuFeatureID.isEmpty()) request->set(kFeature, m_menuFeatureID);
  // Comes before sending, so that the answer is what frees the form, however soon it arrives.
  setBusy(true);
  request->send(change->isFundsPassword ? kChangeFundsPassword : kChangeTradingPassword,
                {change, &Change::OnReceiveData});
  request.reset();
  wipeRequestFields(secrets);
}

void ETradePasswordView::Change::OnReceiveData(const TradeResult& result) const {
  const QString name = isFundsPassword ? QString("资金密码") : "交易密码";
  // Later comparisons in doneButtonClick use this password, so it changes only once the broker has
  // confirmed. A funds password isn't kept in the session.
  if (result.isDone() && !isFundsPassword && !session->hasEnded) session->inputsave.password = wanted;
  // An unknown outcome counts as not done here: the form is released, but keeps what was typed.
  onAnswered(result.isDone());

  const QString number = result.table.psErrorNum.isEmpty() ? QString() : result.table.psErrorNum + ",";
  QString text = "修改" + name + "失败!\n错误信息:" + number + result.reason;
  if (result.isDone()) text = name + "已经更改,请记住新" + name + "!";
  if (result.isDone() && !isFundsPassword && othersHadThisPassword())
    text += "\n其他已登录账户的密码如随之更改,请退出后用新密码重新登录!";
  if (result.outcome == TradeOutcome::unknown)
    text = "请求超时,无法确认" + name + "是否已经更改。\n请先用新" + name + ";如提示密码错误,请用原" + name + "。";
  // What remains below is a trading password of a live session with an unknown outcome. In the
  // other cases a message is enough.
  if (result.outcome != TradeOutcome::unknown || isFundsPassword || session->hasEnded) {
    const QString told = outcomeOfAccount(text, session->GetCurZjzh(side));
    return showAlert(result.isDone() ? tradeAlert(told) : tradeFault(told));
  }
  text = "请求超时,无法确认交易密码是否已经更改。\n账户" + session->inputsave.account +
         "已退出,请用新交易密码重新登录;如提示密码错误,请用原交易密码。";
  // The text travels with the notification in place of an alert from here.
  NotificationCenter::shared().post(notice::kTradeKickedOut, nullptr,
                                    {{notice::kKickedOutSessionKey, session->sessionid}, {"ERR_INFO", text}});
}

void ETradePasswordView::OnAnswered(bool isDone) {
  setBusy(false);
  if (isDone) cleanscreen();
  // A hidden form must not take the cursor from the page that is shown.
  if (isVisible()) focusFirstEntry();
}
