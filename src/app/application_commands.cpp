// What screens, menus and notices ask of the application. Most of it goes on to the main window.
#include "app/application.h"

#include <QJsonDocument>
#include <QJsonObject>

#include "app/main_menu.h"
#include "app/message_windows.h"
#include "app/notices_for_user.h"
#include "app/quick_search_window.h"
#include "app/settings_windows.h"
#include "app/tool_windows.h"
#include "bridge/notices/popup_notice.h"
#include "settings/screen_texts.h"
#include "ui/charts/formulas/formula_choices.h"
#include "ui/charts/formulas/indicator_picker.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/user_formulas.h"
#include "ui/shell/dialogs/user_data_archive.h"
#include "ui/shell/groups/group_notices.h"
#include "ui/shell/shell_notices.h"
#include "ui/shell/window/main_window.h"
#include "ui/theme/skin_images.h"
#include "ui/trading/login/login_window.h"
#include "ui/widgets/scheme_palette.h"
#include "ui/widgets/windows/window_notices.h"

using MainWindow = VyrAppMainWindowController;

// Null until `ShowMainWindow` has made the window and again after `unloadScreens`. The calls below
// go through this with `send`, so they need no check of their own.
Weak<MainWindow> VyrAppDelegate::mainWindow() const { return m_mainWindow.get(); }

// Null before the pages are loaded and after they are unloaded, so callers have to check it.
const ColourInfo* VyrAppDelegate::GetColorInfo() { return m_core ? &m_core->GetColorInfo() : nullptr; }

// --- notices and menus ---

void VyrAppDelegate::observeNotices() {
  // The table must be static: each observer below keeps a reference to its row and uses it long
  // after this method has returned.
  static const std::pair<QLatin1String, void (MainWindow::*)()> switches[] = {
      {notice::kActionF5, &MainWindow::SWitchGg_F5},
      {notice::kActionF6, &MainWindow::SWitchZxg},
      {notice::kActionF9, &MainWindow::SWitchGg_F9},
      {notice::kActionF10, &MainWindow::SWitchGg_F10},
      {notice::kUnlockCancelled, &MainWindow::SwitchHq}};
  NotificationCenter& notices = NotificationCenter::shared();
  // The window is looked up when the notice arrives, since none exists yet when `loadScreens`
  // calls this.
  for (const auto& row : switches) notices.observe(this, row.first, [this, &row] { send(mainWindow(), row.second); });
  notices.observe(this, notice::kSystemStatus, &VyrAppDelegate::OnXtZt);
  notices.observe(this, notice::kRefreshingSwitched, &VyrAppDelegate::showQuoteNotice);
}

// Needs the main window, whose tabs decide which page commands are set; a command without its tab
// stays unset. `dealTradeMenu` keeps this rule by returning early while `m_menuBar` is null, as
// that is set only after the window is made.
MenuCommands VyrAppDelegate::menuCommands() {
  constexpr int dark = 0, light = 1;
  MenuCommands commands;
  if (m_mainWindow->hasTab("HQCOMBO")) commands.quotes = [this] { SwitchHq(); };
  if (m_mainWindow->hasSelfSelectedTab()) commands.selfSelected = [this] { SWitchZxg(); };
  if (m_mainWindow->hasTab("GGCOMBO")) commands.stockPage = [this] { m_mainWindow->SWitchGg2(); };
  if (m_mainWindow->hasTab("ZXCOMBO")) commands.news = [this] { SwitchInfo(); };
  addTradingCommands(commands);
  // These functions reach the dialogs, messages and tools through `this` when they are chosen, so
  // they are valid only until `unloadScreens`.
  commands.settings = [this] { m_dialogs->settings().RunFeModal(); };
  commands.importFormulas = [this] { m_dialogs->OnImportQV7Gs(); };
  commands.dataTool = [this] { m_dialogs->showDataTool(); };
  commands.messageCentre = [this] { m_messages->centre.ShowNotify(); };
  commands.drawingTools = [this] { m_tools->OnDrawTool(); };
  commands.canDraw = &ToolWindows::canDraw;
  commands.mainFormulas = [] { EVyrSelFxtZb::sharedInstance().openForManaging(true); };
  commands.lowerFormulas = [] { EVyrSelFxtZb::sharedInstance().openForManaging(false); };
  commands.periods = [this] { m_tools->OnPeriodSettings(); };
  commands.speedTest = [this] { m_tools->OnServerTest(); };
  commands.status = [this] { OnXtZt(); };
  // The choice between schemes is offered only when there is a light one; otherwise both commands
  // stay unset.
  if (VyrUtil::GetSkinCfg(light)) {
    commands.darkScheme = [this] { changeScheme(dark); };
    commands.lightScheme = [this] { changeScheme(light); };
  }
  return commands;
}

void VyrAppDelegate::changeScheme(int index) {
  // Choosing the present scheme, or one without a configuration, changes nothing and closes no
  // windows.
  if (index == VyrUtil::GetSkinScheme() || !VyrUtil::GetSkinCfg(index)) return;
  CloseOtherWindow();
  // The core and the palette change before the windows are told. The menu bar and the search
  // window are checked because they come with the main window; the tools, the login and the
  // messages exist from `loadScreens` on.
  m_core->ChangeScheme(index);
  applySchemePalette();
  if (m_menuBar) m_menuBar->changeScheme();
  send(mainWindow(), &MainWindow::OnChangeScheme);
  m_tools->ChangeFastVcScheme();
  m_login->changeScheme();
  m_messages->changeScheme();
  if (m_search) m_search->ChangeKeyGuyScheme();
  // Stored last, once the scheme is in use. If writing fails, the new scheme stays for this run
  // and the user is told that the next start brings back the old one.
  m_core->GetCustomSetting().m_nscheme = index;
  if (!m_core->GetCustomSetting().flush()) popAlertInfo("界面风格未能保存，下次启动时将恢复原来的风格。");
}

// --- what the user is told ---

void VyrAppDelegate::popAlertInfo(const QString& text) {
  // A text that comes before the pages are loaded, or during their teardown once the messages are
  // gone, is dropped.
  if (m_messages) m_messages->alerts.ShowModal(VyrUtil::F(text));
}

// The synchronisation has changed files of the user.
void VyrAppDelegate::OnIOCtrlNotify(int /*kind*/, const QString& text) {
  // Text that isn't valid JSON, or has no "FileName", gives an empty name here and no error.
  const QString file = QJsonDocument::fromJson(text.toUtf8()).object()["FileName"].toString();
  // Every name other than that of the formula file is announced as a change of the groups.
  if (file != kUserFormulaFile) return NotificationCenter::shared().post(GroupNotice::changed);
  // The formulas are read again before the announcement, so whoever reacts to it finds the new
  // ones.
  UserFormulas::ReloadGs();
  announceChangedFormulas();
}

void VyrAppDelegate::OnShowToast(const QString& text) { NotificationCenter::shared().post(kPopupInfo, text); }

// Those from before the main window, and what the edition's server has to say of this version.
void VyrAppDelegate::showWaitingMessages() {
  // The flag is set even when there is no address to ask, so the return below must stay after it.
  m_messages->centre.setM_bmainframeflag(true);
  // A copy, because `replace` changes the string in place and the setting must keep its
  // placeholder. With version "1.02.3", "v=##mainexe_ver##" becomes "v=1.02.3".
  QString address = m_core->GetCustomSetting().m_strupdateurl;
  if (address.isEmpty()) return;
  NotificationCenter::shared().post(kPopupInfo, address.replace("##mainexe_ver##", m_version.text),
                                    {{"MSGTYPE", kFetchedMessage}});
}

void VyrAppDelegate::PopDetailWebView(const QVariantMap& request) {
  // No page opens once the end has begun, as it would come up in the middle of the teardown.
  if (m_messages && !isEnding()) m_messages->details.PopDetailWebView(request);
}

void VyrAppDelegate::OnXtZt() { NotificationCenter::shared().post(kPopupInfo, systemStatusText(*m_vyrjycorev2)); }

void VyrAppDelegate::OnPopUrgent() {
  // This runs a second after the main window was shown, and the window may be gone by then.
  if (!m_mainWindow) return;
  if (const auto request = urgentNotice(m_core->GetCustomSetting(), QDate::currentDate())) PopDetailWebView(*request);
}

// --- pages ---

void VyrAppDelegate::SWitchGg(const QString& code, int setcode, const QString& name) {
  send(mainWindow(), &MainWindow::SWitchGg, code, setcode, name);
}

void VyrAppDelegate::SWitchGg2(const QString& code, int setcode, const QString& name, const QVariantList& relations) {
  send(mainWindow(), &MainWindow::SWitchGg3, code, setcode, name, relations);
}

void VyrAppDelegate::SWitchGgToZst(const QString& code, int setcode, const QString& name) {
  // The stock is chosen first; the second call names none and works on the page that the first has
  // brought up.
  SWitchGg(code, setcode, name);
  send(mainWindow(), &MainWindow::SWitchGg_Zst);
}

void VyrAppDelegate::SwitchHq() { send(mainWindow(), &MainWindow::SwitchHq); }
void VyrAppDelegate::SwitchHq_Zfb(const QString& zoneId) { send(mainWindow(), &MainWindow::SwitchHq_Zfb, zoneId); }
void VyrAppDelegate::SWitchZxg() { send(mainWindow(), &MainWindow::SWitchZxg); }
void VyrAppDelegate::SwitchInfo() { send(mainWindow(), &MainWindow::SwitchInfo); }
void VyrAppDelegate::SwitchToLastTabBar() { send(mainWindow(), &MainWindow::SwitchToLastTabBar); }
bool VyrAppDelegate::IsJyGnTab() const { return send(mainWindow(), &MainWindow::IsJyGnTab); }
bool VyrAppDelegate::IsGgGnTab() const { return send(mainWindow(), &MainWindow::IsGgGnTab); }

// --- windows and keys ---

void VyrAppDelegate::PopKeyGuy(bool adds, const QString& group, const QString& characters) {
  // The search window is made together with the main window, so before that a key press opens
  // nothing.
  if (m_search) m_search->PopKeyGuy(adds, group, characters);
}

void VyrAppDelegate::SetKeyGuyGroup(const QString& group) {
  if (m_search) m_search->SetKeyGuyGroup(group);
}

void VyrAppDelegate::CloseKeyGuy() {
  if (m_search) m_search->CloseKeyGuy();
}

// Called from `changeScheme` and at the start of `unloadScreens`, where the main window may never
// have been made, so each part is checked on its own. Of the messages, only the detail pages are
// closed; alerts and the message centre stay.
void VyrAppDelegate::CloseOtherWindow() {
  if (m_dialogs) m_dialogs->closeSysConfig();
  send(mainWindow(), &MainWindow::CloseOtherWindow);
  CloseKeyGuy();
  if (m_messages) m_messages->details.closeAll();
}

double VyrAppDelegate::GetGgTitlex() {
  // The window is asked to update first and the member is read afterwards, because the value comes
  // back through `setM_fGgtitlex`. Without a window the last value is returned, which is 0 at
  // first.
  send(mainWindow(), &MainWindow::UpdateGgTitlex);
  return m_fGgtitlex;
}

QRectF VyrAppDelegate::GetMainViewFrame() const { return send(mainWindow(), &MainWindow::GetMainViewFrame); }

// 0 stands in while there are no tools, before `loadScreens` and after `unloadScreens`.
int VyrAppDelegate::drawingTool() const { return m_tools ? m_tools->drawingTool() : 0; }

void VyrAppDelegate::ProcesskeyDown(QKeyEvent* event, int flag, QWidget* view) {
  // Keys count only while the main window exists; the login window before it gets nothing from
  // here. `flag` must be a valid `KeyDispatcher::Source`, as the cast doesn't check it.
  if (m_mainWindow) m_keys.ProcesskeyDown(*event, KeyDispatcher::Source(flag), view);
}
