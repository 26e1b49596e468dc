#include "ui/trading/screens/collateral_unlock.h"

#include "platform/base/activity.h"
#include "platform/base/values.h"
#include "platform/presses.h"
#include "settings/broker_codes.h"
#include "settings/user_settings.h"
#include "trading/trade_fields.h"
#include "trading/trading_core.h"
#include "ui/trading/trade_alerts.h"

namespace {

constexpr int kAccountQuery = 140;
constexpr int kUnlockKindField = 113, kOrdinaryAccountField = 298, kOrdinaryAccountFieldOfVetu = 243,
              kOrdinaryPasswordField = 158, kUnlockFeatureField = 362;
constexpr double kUnlockRow = 36, kUnlockEntryHeight = 26, kUnlockCaptionWidth = 104;

const QString& unlockBroker() { return VyrJyCoreV2::sharedInstance().settings().m_qsjc; }
ClientInfoPtr activeCreditSession() { return VyrJyCoreV2::sharedInstance().GetActiveClientInfo(HostType::credit); }

bool IsMustZhmmQs() {
  return isOneOf(unlockBroker(), {edition::VOBE, edition::VIBU, edition::VUKA, edition::VUMO, edition::VOSU});
}

// The ordinary accounts for A shares.
QList<GDInfo> transferShareholders(const ParseRecv& table) {
  QList<GDInfo> found;
  for (int row = 0; row < table.nrownum(); ++row) {
    const auto cell = [&](int field) { return table.getFieldData(row, field); };
    const int category = intOf(cell(TradeField::category));
    if (category != AccountCategory::shenzhenA && category != AccountCategory::shanghaiA) continue;
    if (intOf(cell(TradeField::creditFlag)) != 0) continue;
    found << GDInfo{.gddm = cell(TradeField::shareholder),
                    .zjzh = cell(TradeField::fundsAccount),
                    .xwdm = cell(TradeField::seat),
                    .zhlb = category};
  }
  return found;
}

}  // namespace

DBPHZLockScreen::DBPHZLockScreen() : m_pclient(activeCreditSession()) {
  passwordText->setEchoMode(QLineEdit::Password);
  doneButton->setText(VyrUtil::F("确定"));
  doneButton->setTone(TicketTone::sell);
  int tag = accountTag;
  for (Element* control : std::initializer_list<Element*>{ptGDDMText, passwordText, doneButton}) {
    control->setTag(tag++);
    addSubview(control);
  }
  ptGDDMText->setFocusDelegate(this);
  passwordText->setFocusDelegate(this);
  doneButton->setFocusDelegate(this);
  connect(doneButton, &QAbstractButton::clicked, this, &DBPHZLockScreen::doneButtonClick);
  NotificationCenter::shared().observe(this, notice::kTradeLoggedOut, &DBPHZLockScreen::OnQuitJy);
  changeScheme();
}

// --- look ---

void DBPHZLockScreen::setFrame(const QRectF& frame) {
  View::setFrame(frame);
  const double width = std::clamp(frame.width() - kUnlockCaptionWidth - 30, 60.0, 160.0);
  const double left = std::floor((frame.width() - width + kUnlockCaptionWidth) / 2);
  const double top = std::floor(frame.height() / 4);
  ptGDDMText->setFrame({left, top, width, kUnlockEntryHeight});
  passwordText->setFrame({left, top + kUnlockRow, width, kUnlockEntryHeight});
  doneButton->setFrame({left, top + 2 * kUnlockRow + 4, width, kUnlockEntryHeight + 2});
}

void DBPHZLockScreen::draw(Canvas& canvas) {
  const TicketColours colours = TicketColours::now();
  const auto caption = [&](const QString& text, const Element& entry) {
    const QRectF place(entry.frame().topLeft() - QPointF(kUnlockCaptionWidth, 0),
                       QSizeF(kUnlockCaptionWidth, kUnlockEntryHeight));
    drawFittedText(canvas.painter(), VyrUtil::F(text), place, ticketCaptionFont(), colours.caption);
  };
  caption("普通资金账号: ", *ptGDDMText);
  caption("普通账号密码: ", *passwordText);
  if (needsAccount()) return;
  const QRectF done = doneButton->frame();
  canvas.text(VyrUtil::F("可以无需输入账号和密码，直接点击确定进入下一步操作"),
              QRectF(done.bottomLeft() + QPointF(-kUnlockCaptionWidth, 16), done.bottomRight() + QPointF(0, 76)),
              systemFont(12), colours.caption, Qt::AlignLeft | Qt::AlignTop | Qt::TextWordWrap);
}

void DBPHZLockScreen::changeScheme() {
  setBackground(TicketColours::now().background);
  ptGDDMText->changeScheme();
  passwordText->changeScheme();
  redraw();
}

// --- input ---

void DBPHZLockScreen::focusFirstEntry() { (ptGDDMText->text().isEmpty() ? ptGDDMText : passwordText)->takeKeys(); }

// Clear the password, so that it doesn't stay typed in behind another tab or the lock screen.
void DBPHZLockScreen::hideEvent(QHideEvent* event) {
  View::hideEvent(event);
  passwordText->setText({});
}

// Gives no field while the broker is asked.
QWidget* DBPHZLockScreen::fieldForDigit() {
  focusFirstEntry();
  return m_isAsking ? nullptr : focusWidget();
}

void DBPHZLockScreen::keyPressEvent(QKeyEvent* event) {
  const int key = event->key();
  const bool isOfForm = key == Qt::Key_Escape || key == Qt::Key_Return || key == Qt::Key_Enter;
  if (!isOfForm) View::keyPressEvent(event);
}

// A password that is typed once more, because the broker is slow, goes nowhere.
void DBPHZLockScreen::setAsking(bool isAsking) {
  m_isAsking = isAsking;
  m_press = lastPress();
  if (isAsking && isAncestorOf(focusWidget())) setFocus();
  for (QWidget* control : std::initializer_list<QWidget*>{ptGDDMText, passwordText, doneButton})
    control->setEnabled(!isAsking);
}

void DBPHZLockScreen::getEnter(int tag) { tag == accountTag ? getNext(tag) : doneButtonClick(); }

void DBPHZLockScreen::getNext(int tag) {
  if (tag == accountTag) passwordText->takeKeys();
}

void DBPHZLockScreen::complain(const QString& text, Tag focus) {
  showAlert(tradeFault(text, this), this, [this, focus] {
    if (isVisible()) (focus == accountTag ? ptGDDMText : passwordText)->takeKeys();
  });
}

bool DBPHZLockScreen::needsAccount() const { return m_hasAskedInVain || IsMustZhmmQs(); }

void DBPHZLockScreen::doneButtonClick() {
  if (m_isAsking) return;
  if (needsAccount() && ptGDDMText->text().isEmpty()) return complain("请输入普通资金账号!", accountTag);
  if (needsAccount() && passwordText->text().isEmpty()) return complain("请输入普通账号密码!", passwordTag);
  askShareholders({.account = ptGDDMText->text(), .password = Password(passwordText->text())});
  passwordText->setText({});
}

void DBPHZLockScreen::doneButtonClick2() {
  OnUserLogin();
  if (m_isAsking) return;
  if (unlockBroker() != edition::VOBE) return askShareholders({});
  if (auto query = request()) {
    query->set(kUnlockKindField, 5);
    if (!menuFeatureID.isEmpty()) query->set(kUnlockFeatureField, menuFeatureID);
    query->send(kAccountQuery, {this, &DBPHZLockScreen::OnOrdinaryAccount});
  }
}

// --- the broker ---

std::optional<TradeRequest> DBPHZLockScreen::request() {
  if (!m_pclient || m_pclient != activeCreditSession()) return {};
  auto request = VyrJyCoreV2::sharedInstance().Create5XCommon2(m_pclient->sessionid, HostType::credit);
  setAsking(request.has_value());
  return request;
}

void DBPHZLockScreen::OnOrdinaryAccount(const TradeResult& result) {
  if (result.session == m_pclient) askShareholders({.account = result.field(TradeField::message).section(u',', 0, 0)});
}

void DBPHZLockScreen::askShareholders(const UnlockedAccount& typed) {
  auto query = request();
  if (!query) return;
  query->set(kUnlockKindField, 1).set(TradeField::orderMethod, 7);
  query->set(unlockBroker() == edition::VETU ? kOrdinaryAccountFieldOfVetu : kOrdinaryAccountField, typed.account);
  query->set(kOrdinaryPasswordField, typed.password.reveal(), true);
  if (!menuFeatureID.isEmpty()) query->set(kUnlockFeatureField, menuFeatureID);
  query->send(TradeFunction::shareholders, {this, &DBPHZLockScreen::OnShareholders, typed});
}

void DBPHZLockScreen::OnShareholders(const TradeResult& result, UnlockedAccount typed) {
  if (result.session != m_pclient) return;
  typed.shareholders = transferShareholders(result.table);
  if (result.isDone() && result.table.nrownum() > 0)
    return afterTyping(isVisible() ? m_press : lastPress(), {this, &DBPHZLockScreen::handOver, result.session, typed});
  setAsking(false);
  if (result.outcome == TradeOutcome::refused && typed.account.isEmpty() && isVisible()) {
    m_hasAskedInVain = true;
    redraw();
    return complain("请输入普通资金账号和密码!", accountTag);
  }
  if (!result.isDone()) return complain("查询普通账号失败:\n" + result.reason, passwordTag);
  complain(QString("没有查到对应的股东代码") + (isVisible() ? QString(",请重新输入账户和密码") : QString()),
           accountTag);
}

// Only after a pause, or the ticket that takes this panel's place would show the end of a password.
void DBPHZLockScreen::handOver(const ClientInfoPtr& session, const UnlockedAccount& ordinary) {
  if (session != m_pclient) return;
  setAsking(false);
  send(tradeDelegate, &DbpTradeDelegate::tradeDBPHZunlockscreen, ordinary);
}

// --- sessions ---

void DBPHZLockScreen::OnUserLogin() {
  const ClientInfoPtr active = activeCreditSession();
  if (active != m_pclient) cleanscreen3();
  m_pclient = active;
}

void DBPHZLockScreen::OnQuitJy(const Notice& notice) {
  if (notice.object.toString() == notice::kAllAccountsQuit) cleanscreen3();
}

void DBPHZLockScreen::cleanscreen3() {
  ptGDDMText->setText({});
  passwordText->setText({});
  m_pclient.reset();
  m_hasAskedInVain = false;
  setAsking(false);
}
