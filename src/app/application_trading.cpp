// The application's side of trading: the login window, the menu 交易, and the logout.
#include <QCoreApplication>

#include "app/application.h"
#include "app/main_menu.h"
#include "app/quote_site_choice.h"
#include "app/settings_windows.h"
#include "app/tool_windows.h"
#include "app/trading_logout.h"
#include "platform/base/activity.h"
#include "platform/base/notifications.h"
#include "trading/login_notices.h"
#include "ui/charts/formulas/formula_editor.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/window/main_window.h"
#include "ui/trading/login/list_broker.h"
#include "ui/trading/login/login_alert.h"
#include "ui/trading/login/login_window.h"
#include "ui/trading/screens/flash_orders.h"
#include "ui/trading/trade_alerts.h"

using LoginMoment = VyrTradeLoginWindowController::Mode;

// Needs `m_core` and the bridge. The trading core is made first because the four objects after it
// are each given a reference to it.
void VyrAppDelegate::startTrading() {
  m_vyrjycorev2 = std::make_unique<VyrJyCoreV2>(m_core->GetCustomSetting(), *m_sessionmgrPro);
  m_listBroker = std::make_unique<TradingListBroker>(*m_vyrjycorev2);
  m_flashOrders = std::make_unique<FlashOrders>(*m_vyrjycorev2);
  // Runs when no account is left: the login flag is reset, the menu loses its accounts, and the
  // quotes page replaces the trading page.
  const Callback<> allLeft(this, [this] {
    m_login->ResetLoginflag();
    dealTradeMenu();
    SwitchHq();
  });
  m_logout = std::make_unique<TradingLogout>(*m_vyrjycorev2,
                                             TradingLogout::Aftermath{{this, &VyrAppDelegate::dealTradeMenu}, allLeft});
  m_login = std::make_unique<VyrTradeLoginWindowController>(*m_vyrjycorev2, loginHost());
  NotificationCenter::shared().observe(this, notice::kTradeLoggedIn, &VyrAppDelegate::dealTradeMenu);
}

// Takes down in the reverse order of `startTrading`, so that the trading core outlives what refers
// to it.
void VyrAppDelegate::stopTrading() {
  m_quoteSites.reset();
  m_login.reset();
  m_logout.reset();
  m_flashOrders.reset();
  m_listBroker.reset();
  m_vyrjycorev2.reset();
}

// The question doesn't block, so the first call returns false and the answer comes later. Button 0
// sets `m_acceptsLosses` and closes the window, and the next call returns true without asking. Any
// other button leaves the flag false, so the next attempt asks again.
bool VyrAppDelegate::mayEnd() {
  QString losses;
  if (m_vyrjycorev2 && m_vyrjycorev2->awaitsOutcome())
    losses += "有委托、撤单或转账尚未收到回复,现在退出将无法得知其结果。\n";
  if (hasUnsavedFormula()) losses += "有公式尚未保存,现在退出将丢失修改。\n";
  if (losses.isEmpty() || m_acceptsLosses) return true;
  showAlert(loginQuestion(losses + "确定要退出吗?", GetMainWindow()), this, [this](int button) {
    m_acceptsLosses = button == 0;
    if (m_acceptsLosses) GetMainWindow()->close();
  });
  return false;
}

// The functions look up the dialogs, the tools and the logout only when called. That matters
// because `startTrading` calls this before the dialogs and tools are made.
LoginHost VyrAppDelegate::loginHost() {
  LoginHost host;
  host.settings = [this] { m_dialogs->settings().RunModal(); };
  host.showMainWindow = [this] { ShowMainWindow(); };
  host.endProgram = [this](bool restarts) {
    // The flag is only noted here; `applicationWillTerminate` reads it and starts the new copy.
    // The exit is put off, so the login window's code that called this can return first.
    m_brestartflag = restarts;
    after(0, this, [] { QCoreApplication::exit(0); });
  };
  host.quitAccount = [this](int sessionId) { m_logout->OnQuitJy2(sessionId); };
  host.speedTest = [this] { m_tools->OnServerTest(); };
  return host;
}

// --- the login window ---

bool VyrAppDelegate::openFirstWindow() {
  m_login->present(LoginMoment::atStart);
  return true;
}

// True in both cases: either someone is logged in already, or the login window has been asked for.
// The result doesn't say that a login took place.
bool VyrAppDelegate::PopTradeLoginWindow() { return (m_login && m_login->IsJyLogin()) || PopTradeLoginWindow2(); }

bool VyrAppDelegate::PopTradeLoginWindow2(HostType side) {
  // Before the main window exists nothing is presented, since the login window of the start is
  // still in use; the result is true all the same.
  if (m_mainWindow) m_login->present(LoginMoment::later, GetMainWindow(), side);
  return true;
}

QuoteSiteChoice& VyrAppDelegate::quoteSites() {
  if (!m_quoteSites) m_quoteSites = std::make_unique<QuoteSiteChoice>(*m_sessionmgrPro);
  return *m_quoteSites;
}

void VyrAppDelegate::PopSfHqLoginWindow() {
  constexpr std::chrono::minutes pause(5);
  if (!m_mainWindow || m_login->window().isVisible()) return;
  // If the window came up at 600 s, a request at 899 s is dropped and one at 900 s goes through.
  // Dropped requests don't prolong the pause, because the time is stored only below this line.
  if (m_lastPopsfTime && activityClock() - *m_lastPopsfTime < pause) return;
  m_lastPopsfTime = activityClock();
  quoteSites().m_bfindbestflag = true;
  m_login->LoginSfHq(GetMainWindow());
}

// --- the menu ---

void VyrAppDelegate::addTradingCommands(MenuCommands& commands) {
  commands.logIn = [this] {
    // With trading locked, a new login is refused with an alert until the user has unlocked it.
    if (m_login->IsJyLogin() && m_vyrjycorev2->isLocked()) return showAlert(tradeAlert(kTradingLockedText.toString()));
    PopTradeLoginWindow2();
  };
  commands.quitTrading = [this] { m_logout->askQuitAll(); };
  commands.quitAccount = [this](int sessionId) { m_logout->OnQuitJyZh(sessionId); };
  // Only a trading page can unlock.
  if (!m_mainWindow->hasTab("PTJYCOMBO") && !m_mainWindow->hasTab("XYJYCOMBO")) return;
  // Stays unset in an edition without either trading page. The state is checked again when the
  // command is chosen, since the menu may be older than the last logout or lock.
  commands.lockTrading = [this] {
    if (m_login->IsJyLogin() && !m_vyrjycorev2->isLocked()) m_vyrjycorev2->LockTrade();
  };
}

// Builds the whole menu from the sessions that exist now, so it can be called at any time and as
// often as needed. It runs after logins and logouts, and whenever the user goes to a trading page.
void VyrAppDelegate::dealTradeMenu() {
  if (!m_menuBar) return;
  std::vector<MenuAccount> accounts;
  for (const ClientInfoPtr& session : m_vyrjycorev2->GetAllClientInfo())
    accounts.push_back({session->sessionid,
                        session->GetFormatComboZjzh(m_core->GetCustomSetting().m_qsjc, session->mainzjzh),
                        session->mainzjzh.isFor(HostType::credit)});
  m_menuBar->setMenus(initFuncMenu(menuCommands(), accounts));
}

void VyrAppDelegate::SwitchJy() {
  dealTradeMenu();
  // 港股通 trades on the ordinary account too: who logs in there stays there.
  const auto* shown = m_mainWindow ? m_mainWindow->currentPage() : nullptr;
  // The menu has been renewed by now, so only the change of page is skipped.
  if (shown && shown->GetItem().itemID == "GGTJYCOMBO") return;
  send(mainWindow(), &VyrAppMainWindowController::SwitchJy);
}

void VyrAppDelegate::SwitchXyJy() {
  dealTradeMenu();
  send(mainWindow(), &VyrAppMainWindowController::SwitchXyJy);
}
