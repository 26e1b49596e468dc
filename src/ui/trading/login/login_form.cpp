/*
 * Takes what is typed on the login form, checks it, and hands it on as one LoginInput through the
 * logIn command. Keys pass the event filter first, so that a character typed on a list or a box
 * still ends up in a field. Way, branch and account hang together: a change of way refills the
 * branches and may replace the account, and an account from the history brings its way and branch
 * along. Return walks through the empty fields and submits when no other is left.
 */
#include "ui/trading/login/login_form.h"

#include <QCheckBox>
#include <QCoreApplication>
#include <QFormLayout>
#include <QKeyEvent>
#include <QLabel>
#include <QPushButton>
#include <QToolButton>

#include "foundation/text/gbk.h"
#include "ui/trading/login/account_menu.h"
#include "ui/trading/login/consent_row.h"
#include "ui/trading/trade_alerts.h"
#include "ui/widgets/code_check.h"

// The login request has room for 63 bytes: a password that was cut would count as a wrong one.
static bool fitsLoginRequest(const QString& text) {
  constexpr std::size_t longest = 63;
  // The conversion gives nothing for text that GBK can't hold, so that is refused as well. The
  // limit counts bytes, not characters: 31 Chinese characters take 62 bytes and fit, 32 take 64
  // and don't.
  const auto gbk = foundation::utf8ToGbkExactly(text.toStdString());
  return gbk && gbk->view().size() <= longest;
}

bool LoginForm::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::MouseButtonPress || event->type() == QEvent::KeyPress) m_core.UpdateOperTime();
  if (event->type() != QEvent::KeyPress || qobject_cast<QLineEdit*>(watched)) return false;
  auto& key = static_cast<QKeyEvent&>(*event);
  const bool isReturn = key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter;
  // Tag 0 lies below the tags of the text fields, which begin with 3, so Return on a check box
  // leads to the first empty field, or submits when none is empty.
  if (isReturn && qobject_cast<QCheckBox*>(watched)) return getEnter(0), true;
  return takesFromControl(key);
}

// The lists and boxes have no use for it, and if it were lost, Return would lead the password into the account's field.
bool LoginForm::takesFromControl(QKeyEvent& character) {
  const QString text = character.text();
  // A space stays with the control, where it toggles a box or presses a button.
  const bool isTyped = !text.isEmpty() && text[0].isPrint() && !text[0].isSpace();
  if (!isTyped || character.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier)) return false;
  if (!m_entries->isEnabled()) return false;
  // With no field empty this picks the password, and selectAll() below then lets the character
  // replace the old one instead of being added to it.
  focusFirstEmptyField();
  auto* field = qobject_cast<QLineEdit*>(window()->focusWidget());
  if (!field) return false;
  field->selectAll();
  // The event passes this filter once more, but a line edit is let through there, so it doesn't go
  // round in circles.
  return QCoreApplication::sendEvent(field, &character);
}

// --- way, branch and account ---

const LoginMode& LoginForm::chosenMode() const { return m_broker.loginmodes[std::max(m_mode->currentIndex(), 0)]; }

void LoginForm::listBranches() {
  const QVariant former = m_branch->currentData();
  m_branch->clear();
  for (const Yybs& branch : m_broker.branchesFor(chosenMode().hosttype))
    m_branch->addItem(VyrUtil::F(branch.yybname), branch.yybid);
  // The former branch stays chosen if the new way has it too. Otherwise findData() gives -1, and
  // the first branch is taken.
  m_branch->setCurrentIndex(std::max(m_branch->findData(former), 0));
  m_rows->setRowVisible(m_branch, m_branch->count() > 1);
}

static int indexOfLoginMode(const JYQSInfo& broker, const HistoryAccount& entry) {
  const auto mode = std::ranges::find_if(broker.loginmodes, [&](const LoginMode& each) {
    return each.zhlx == entry.accounttype && each.hosttype == entry.hosttype;
  });
  return mode == broker.loginmodes.end() ? -1 : int(mode - broker.loginmodes.begin());
}

// The last account used on this side, in this way if one is given. Whoever is logged in already has come for another
// account.
std::optional<HistoryAccount> LoginForm::proposal(HostType side, std::optional<int> mode) const {
  if (!m_core.settings().m_bsavejyzh) return std::nullopt;
  for (const HistoryAccount& entry : m_core.GetHistAccounts(m_broker.qsid)) {
    const bool isLoggedIn = std::ranges::any_of(m_core.GetAllClientInfo(), [&](const ClientInfoPtr& session) {
      return session->inputsave.account == entry.account;
    });
    if (isLoggedIn || !fitsHostType(entry.hosttype, side)) continue;
    // An entry whose way the broker doesn't list has the index -1: it matches no chosen way, but
    // can still be proposed when none is asked for.
    if (!mode || mode == indexOfLoginMode(m_broker, entry)) return entry;
  }
  return std::nullopt;
}

// An account that has only been used in another way goes with it; one that is new stays, for the way may be corrected
// after it was typed.
void LoginForm::OnModeChosen() {
  const int mode = m_mode->currentIndex();
  const QString account = m_account->text().trimmed();
  QList<HistoryAccount> uses = m_core.GetHistAccounts(m_broker.qsid);
  uses.removeIf([&](const HistoryAccount& entry) { return entry.account != account; });
  const auto isInMode = [&](const HistoryAccount& entry) { return indexOfLoginMode(m_broker, entry) == mode; };
  // An account used before only in the second way has one entry with index 1. If the first way (0)
  // is chosen, no entry matches, so the account goes, and its passwords with it. Had it been used
  // in both ways, it would stay.
  if (!account.isEmpty() && (uses.isEmpty() || std::ranges::any_of(uses, isInMode))) return;
  if (!account.isEmpty()) forgetSecrets();
  m_account->setText({});
  if (const auto next = proposal(HostType::both, mode)) takeAccount(*next);
}

void LoginForm::takeAccount(const HistoryAccount& entry) {
  m_account->setText(entry.account);
  // The way has to come before the branch: changing it refills the branch list, and the search
  // below must run in the new list.
  if (const int mode = indexOfLoginMode(m_broker, entry); mode >= 0) m_mode->setCurrentIndex(mode);
  if (const int branch = m_branch->findData(entry.branchid); branch >= 0) m_branch->setCurrentIndex(branch);
}

void LoginForm::showHistory() {
  const QList<HistoryAccount> history = m_core.GetHistAccounts(m_broker.qsid);
  QStringList titles;
  for (const HistoryAccount& entry : history) {
    const QString mode = m_mode->count() > 1 ? m_mode->itemText(indexOfLoginMode(m_broker, entry)) : QString();
    titles << (entry.account + "  " + mode).trimmed();
  }
  const Callback<int> chosen(this, [this, history](int at) {
    if (history[at].account != m_account->text()) forgetSecrets();
    takeAccount(history[at]);
    focusFirstEmptyField();
  });
  const Callback<int> deleted(this, [this, history](int at) {
    m_core.RemoveHistAccount(history[at]);
    // The captured list still counts the deleted entry, so a size of 1 means that none is left and
    // the button goes.
    m_historyButton->setVisible(history.size() > 1);
  });
  auto* menu = new AccountMenu(titles, chosen, deleted, window());
  menu->setMinimumWidth(m_historyButton->geometry().right() + 1 - m_account->x());
  menu->popup(m_account->mapToGlobal(QPoint(0, m_account->height() + 1)));
}

// --- typing ---

QList<CustonTextField*> LoginForm::textFields() const {
  QList<CustonTextField*> fields{m_account, m_password, m_secondPassword, m_code};
  fields.removeAll(nullptr);
  return fields;
}

void LoginForm::focusFirstEmptyField() {
  const QList<CustonTextField*> fields = textFields();
  const auto empty = std::ranges::find_if(fields, [](const QLineEdit* field) { return field->text().isEmpty(); });
  (empty == fields.end() ? m_password : *empty)->setFocus();
}

// The field that Return was pressed in is passed over even if it is empty. With the password (4)
// and the code (6) empty, Return in the code finds no higher tag and wraps round to the password.
// If only the field itself is empty, submit() runs and its complaint leads back there.
void LoginForm::getEnter(int tag) {
  QList<CustonTextField*> empty = textFields();
  empty.removeIf([tag](CustonTextField* field) { return field->tag() == tag || !field->text().isEmpty(); });
  if (empty.isEmpty()) return submit();
  const auto next = std::ranges::find_if(empty, [tag](CustonTextField* field) { return field->tag() > tag; });
  (next == empty.end() ? empty.first() : *next)->setFocus();
}

void LoginForm::renewCode() {
  m_code->setText({});
  m_codePicture->GenYzm();
}

void LoginForm::forgetSecrets() {
  m_password->setText({});
  if (m_secondPassword) m_secondPassword->setText({});
  renewCode();
}

void LoginForm::setProgress(const QString& text) {
  if (!text.isEmpty()) setFocus();  // else the focus would move to the button that leaves
  m_progress->setText(VyrUtil::F(text));
  m_entries->setEnabled(text.isEmpty());
  m_logIn->setEnabled(text.isEmpty());
}

// --- 登录 ---

std::optional<LoginForm::Complaint> LoginForm::firstComplaint() {
  if (!m_core.GetCurrentQSInfo()) return Complaint{"没有可用的券商配置,无法登录交易!", m_account};
  if (m_account->text().trimmed().isEmpty()) return Complaint{"请输入账号!", m_account};
  if (m_password->text().isEmpty()) return Complaint{"请输入交易密码!", m_password};
  if (m_secondPassword && m_secondPassword->text().isEmpty())
    return Complaint{"请输入" + m_broker.txpwdname + u'!', m_secondPassword};
  // Stands after the checks for empty fields, so that a form sent too early keeps its code; only a
  // wrong one is replaced.
  if (!m_codePicture->IsValidYzm(m_code->text())) {
    renewCode();
    return Complaint{"验证码错误,请重新输入!", m_code};
  }
  for (const ConsentRow* consent : std::as_const(m_consents))
    if (!consent->box()->isChecked()) return Complaint{"请先阅读并同意" + consent->name() + u'!', consent->box()};
  for (CustonTextField* field : textFields())
    if (!fitsLoginRequest(field == m_account ? field->text().trimmed() : field->text()))
      return Complaint{"账号或密码含有不支持的字符或过长!", field};
  return std::nullopt;
}

void LoginForm::submit() {
  if (const auto complaint = firstComplaint()) {
    complaint->field->setFocus();  // the focus returns there when the alert has closed
    return showAlert(tradeFault(complaint->text, this));
  }
  // Only the account is trimmed. The passwords go out as typed, spaces included.
  m_commands.logIn({.broker = m_broker,
                    .mode = chosenMode(),
                    .branchId = m_branch->count() > 1 ? m_branch->currentData().toString() : QString(),
                    .account = m_account->text().trimmed(),
                    .password = Password(m_password->text()),
                    .secondPassword = Password(m_secondPassword ? m_secondPassword->text() : QString())});
}
