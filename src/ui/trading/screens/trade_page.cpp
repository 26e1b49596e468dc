/*
 * Keeps the account selector, the trading screens and the lock screen of one trading tab in step
 * with the sessions. FillZhInfo rebuilds the entries after logins and logouts, and choose changes
 * the session first and then posts a login notice, so a choice takes the same path back as a
 * login. m_blockflag decides in layOut whether the screens or the lock get the room. The login
 * timer runs only between appearing and its first tick, and a lock, a logout or disappearing stops
 * it earlier.
 */
#include "ui/trading/screens/trade_page.h"

#include "platform/base/values.h"
#include "platform/canvas.h"
#include "settings/screen_texts.h"
#include "trading/login_notices.h"
#include "trading/trading_core.h"
#include "ui/services/app_services.h"
#include "ui/shell/containers/tab_page.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/colour_set.h"
#include "ui/trading/screens/lock_screen.h"
#include "ui/widgets/choice_menu.h"
#include "ui/widgets/label.h"

VyrJyComboController::VyrJyComboController(const VyrItemInfo& item, const QVariantMap& param)
    : TradeScreen(item, param), m_nhosttype(item.itemID == "XYJYCOMBO" ? HostType::credit : HostType::ordinary) {}

// --- building ---

void VyrJyComboController::viewDidLoad() {
  const PositionInfo& sizes = VyrCore::sharedInstance().GetPosInfo();
  m_tabvc = addPart(std::make_unique<VyrTabViewController>(m_item));
  m_tabvc->vcdelegate = this;

  m_loginzhComboLabel = new NSLabelEx;
  m_loginzhComboLabel->setTag(191);
  m_loginzhComboLabel->setTfont(systemFont(sizes.TradeBar_TxtFont, sizes.TradeBar_TxtFontBold != 0));
  m_loginzhComboLabel->textholder = VyrUtil::F("点击登录交易");
  m_loginzhComboLabel->SetLeftSpan(10);
  m_loginzhComboLabel->setUserInteractionEnabled(true);
  m_loginzhComboLabel->setAction(this, &VyrJyComboController::OnLoginComboLabelClick);
  view()->addSubview(m_loginzhComboLabel);
  colourSelector();

  NotificationCenter& notices = NotificationCenter::shared();
  notices.observe(this, notice::kTradeLocked, &VyrJyComboController::OnLockJy);
  notices.observe(this, notice::kTradeUnlocked, &VyrJyComboController::OnHideLockView);
  notices.observe(this, notice::kUnlockQuit, &VyrJyComboController::OnHideLockView);
  FillZhInfo();
  // A lock that began before the observers above were registered sends this page no notice, so the
  // state is asked for once.
  if (VyrJyCoreV2::sharedInstance().isLocked()) OnLockJy();
  layOutAgain();
}

void VyrJyComboController::layOut(const QSizeF& size) {
  // The label is made after m_tabvc, so once it exists the tabs do too.
  if (!m_loginzhComboLabel) return;
  constexpr double width = VyrTabViewController::kRoomForAccounts - 1;
  // While locked, the screens get an empty rectangle and the lock screen takes the whole size.
  place(m_tabvc, m_blockflag ? QRectF() : QRectF({}, size));
  if (m_lockview) {
    m_lockview->setFrame({{}, size});
    m_lockview->setVisible(m_blockflag);
  }
  m_loginzhComboLabel->SetRightImage3(m_blockflag ? QString() : QStringLiteral("tripdown"), 8);
  m_loginzhComboLabel->setFrame({size.width() - width, 0, width, m_tabvc->tabbarHeight()});
  // The label overlaps the tabs, and the lock screen is added later and would lie above it.
  m_loginzhComboLabel->raise();
  colourSelector();  // the lock has no bar around it
}

QColor VyrJyComboController::background() const {
  return VyrColorSet::sharedInstance().GetColor("SCGrid", "BackColor");
}

void VyrJyComboController::colourSelector() {
  m_loginzhComboLabel->setBackgroundColor(m_blockflag ? background()
                                                      : VyrCore::sharedInstance().GetColorInfo().GGBAR_BtnbackColor);
  m_loginzhComboLabel->setTextColor(VyrColorSet::sharedInstance().GetColor("TradeBar", "MainComboTxtColor"));
}

void VyrJyComboController::changeScheme() {
  TradeScreen::changeScheme();
  if (m_loginzhComboLabel) colourSelector();
  if (m_lockview) m_lockview->changeScheme();
}

// --- appearing ---

void VyrJyComboController::viewWillAppear() {
  appServices().setM_fGgtitlex(0);
  postPageTitle(m_nhosttype == HostType::credit ? "信用交易" : "普通交易");
}

void VyrJyComboController::viewDidAppear() {
  // The timer would repeat, but OnPopTradeLogin drops it at its first tick, so each appearance
  // asks for a login at most once in this way.
  if (!m_blockflag) m_loginTimer = every(0.5, this, &VyrJyComboController::OnPopTradeLogin);
}

void VyrJyComboController::OnPopTradeLogin() {
  m_loginTimer = {};
  m_loginzharr.empty() ? appServices().PopTradeLoginWindow2(m_nhosttype) : appServices().PopTradeLoginWindow();
}

// --- the accounts ---

QStringList VyrJyComboController::accountTitles() const {
  QStringList titles;
  for (const Entry& entry : m_loginzharr) titles << entry.title;
  return titles;
}

// With no entries the index 0 is out of range and value() gives an empty text, which leaves the
// label to its placeholder.
QString VyrJyComboController::shownAccount() const { return accountTitles().value(m_nzhindex); }

// The active session stands first, so its accounts do.
void VyrJyComboController::FillZhInfo(const ClientInfoPtr& leaving) {
  const VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  m_loginzharr.clear();
  m_nzhindex = 0;
  for (const ClientInfoPtr& session : core.GetAllClientInfo(m_nhosttype)) {
    // The session that is logging out can still be among the core's sessions when the notice
    // comes, so it is left out by hand. After a login `leaving` is null and nothing is skipped.
    if (session == leaving) continue;
    // Read before the session's accounts are added. If the first session has no account for this
    // page, the next one that has counts as active.
    const bool isActive = m_loginzharr.empty();
    for (const ZHInfo& account : session->fundsAccounts()) {
      const auto isSame = [&](const Entry& entry) {
        return entry.session == session && entry.account == account.account;
      };
      // Leaves out accounts of the other side, those with qqflag set, and repeats within a
      // session. The same account number in two sessions gives two entries.
      if (!account.isFor(m_nhosttype) || account.qqflag != 0 || std::ranges::any_of(m_loginzharr, isSame)) continue;
      // The size before the push is the index of the new entry: with accounts A, B and C, of which
      // B is current, the index becomes 1. Without a match it stays 0.
      if (isActive && account.account == session->GetCurZjzh(m_nhosttype)) m_nzhindex = int(m_loginzharr.size());
      m_loginzharr.push_back({session, account.account, session->GetFormatComboZjzh(core.settings().m_qsjc, account)});
    }
  }
  // Written back to the session, so that when the index fell back to 0 the session's current
  // account still agrees with the label.
  if (!m_loginzharr.empty()) makeCurrent(m_loginzharr[std::size_t(m_nzhindex)]);
  m_loginzhComboLabel->setText(shownAccount());
}

// Each session holds one current account per side, so a choice on the credit page leaves the
// ordinary account alone. The index and label change only in FillZhInfo.
void VyrJyComboController::makeCurrent(const Entry& entry) {
  (m_nhosttype == HostType::credit ? entry.session->curxyzjzh : entry.session->curptzjzh) = entry.account;
}

// The entries go with the menu: an account may end while it is open.
void VyrJyComboController::OnLoginComboLabelClick() {
  // m_blockflag is set only in OnLockJy, which also makes the lock screen, so m_lockview is not
  // null here.
  if (m_blockflag) return m_lockview->passwordText->setFocus();
  if (m_loginzharr.empty()) return OnPopTradeLogin();
  auto* menu = new ChoiceMenu(view());
  menu->setAttribute(Qt::WA_DeleteOnClose);
  menu->setRowWidth(m_loginzhComboLabel->width());
  for (int index = 0; const Entry& entry : m_loginzharr)
    menu->addChoice(entry.title, Callback<>(this, [this, entry] { choose(entry); }), index++ == m_nzhindex);
  menu->popup(m_loginzhComboLabel->mapToGlobal(QPoint(0, m_loginzhComboLabel->height())));
}

void VyrJyComboController::OnSelSubMenu_LoginZh(int entry) {
  // Passes a copy: choose posts a notice that leads to FillZhInfo, which clears m_loginzharr and
  // would leave a reference into it dangling.
  if (entry >= 0 && entry < int(m_loginzharr.size())) choose(Entry(m_loginzharr[std::size_t(entry)]));
}

void VyrJyComboController::choose(const Entry& entry) {
  VyrJyCoreV2& core = VyrJyCoreV2::sharedInstance();
  // The menu can outlive a session or stay open into a lock; such a choice is dropped and the
  // label keeps its text.
  if (entry.session->hasEnded || core.isLocked()) return;
  core.UpdateOperTime();
  // The account and the session must be set before the notice is posted, because FillZhInfo reads
  // both to find the entry to show.
  makeCurrent(entry);
  core.AddClientInfo(entry.session, m_nhosttype);
  NotificationCenter::shared().post(notice::kTradeLoggedIn, nullptr, loginInformation(*entry.session));
}

void VyrJyComboController::OnQuitJy(const Notice& notice) {
  const bool isAll = notice.object.toString() == notice::kAllAccountsQuit;
  m_loginTimer = {};  // else the login window would cover the alert that says why the account was logged out
  if (isAll) OnHideLockView();
  // Looks up the one session that is leaving, by the number in the notice. When all quit, there is
  // none to single out.
  FillZhInfo(isAll ? nullptr : VyrJyCoreV2::sharedInstance().GetClientInfo(intOf(notice.userInfo.value("SessionID"))));
}

// --- the lock ---

void VyrJyComboController::OnLockJy() {
  // A second lock notice changes nothing, and neither does one that follows the call in
  // viewDidLoad.
  if (std::exchange(m_blockflag, true)) return;
  m_loginTimer = {};
  // Made at the first lock and kept; later unlocks only hide it through layOut.
  if (!m_lockview) view()->addSubview(m_lockview = new LockScreen);
  layOutAgain();
}

void VyrJyComboController::OnHideLockView() {
  if (std::exchange(m_blockflag, false)) layOutAgain();
}
