// The application: it owns what lives as long as the program, and answers what the screens ask of it.
//
//   VyrAppDelegate application({"1.02.3", 10203});
//   if (application.applicationDidFinishLaunching()) QApplication::exec();
//
// A start that fails has told the user why; a good one shows the login window, which leads to the main window. The end
// comes with the object, or before: nothing runs afterwards. Closing the main window ends the event loop. Before that
// window is there, what screens ask of it does nothing.
//
// application.cpp has the start and the end, application_commands.cpp what screens, menus and notices ask for,
// application_trading.cpp the login and the logout.
#pragma once

#include <QStringList>
#include <chrono>
#include <memory>
#include <optional>

#include "app/home_tree.h"
#include "app/key_dispatcher.h"
#include "app/start_steps.h"
#include "bridge/notices/notice_targets.h"
#include "bridge/servers/server_clusters.h"
#include "ui/services/app_services.h"

class Calmoth;
class MainMenuBar;
class QPixmap;
class QuickSearchWindow;
class QuoteSiteChoice;
class SessionMgr;
class SettingsWindows;
class ToolWindows;
class FlashOrders;
class TradingListBroker;
class TradingLogout;
class VyrAppMainWindowController;
class VyrCore;
class VyrJyCoreV2;
class VyrTradeLoginWindowController;
struct LoginHost;
struct MenuCommands;
struct MessageWindows;
struct VyrPLOMIRUserInfo;

class VyrAppDelegate final : public VYRCoreSDKDelegate, public IOCtrlNotifyProtocol {
 public:
  explicit VyrAppDelegate(const ProgramVersion& version);
  ~VyrAppDelegate() override;

  bool applicationDidFinishLaunching() { return m_steps.begin(); }
  void applicationWillTerminate();
  const StartSteps& steps() const { return m_steps; }
  bool m_brestartflag = false;  // the program starts again after its end

  // Makes the main window with its menus, once, and shows it.
  void ShowMainWindow();
  // Brings it to the front, also when minimised; raises the login window while that is the only window.
  void raiseMainWindow();
  // These are null before `ShowMainWindow` and after shutdown.
  VyrAppMainWindowController* appMainWindowController() const { return m_mainWindow.get(); }
  Calmoth* GetMainWindow() const;
  MainMenuBar* menuBar() const { return m_menuBar; }

  // The login window; its `leave` skips the login. Valid between start and shutdown.
  VyrTradeLoginWindowController& tradeLogin() const { return *m_login; }
  // Builds the menus anew, for the accounts that are logged in.
  void dealTradeMenu();

  // Switches to the scheme with this number, everywhere and for the next start.
  void changeScheme(int index);

  SessionMgr& sessions() { return *m_sessions; }  // between the start and the end

  QuoteSiteChoice& quoteSites();  // made on first use, between the start and the end
  QString m_strcloudTp;           // "address:port" of the cloud server, for the addresses of web pages

  // --- for editions and plug-ins; no shipped menu or screen asks (application_editions.cpp) ---
  void OnViewHome();  // the user chooses the folder of the test log
  // The broker's pages in the user's browser; nothing when the edition names no such host.
  void OnMzsm();                                      // disclaimer
  void OnFfFfWz();                                    // warning of illegal web sites
  void OnMmAqts();                                    // how to keep passwords safe
  void OnKestYszc();                                  // privacy
  bool GetL2Hqflag() const;                           // the core's, unless the user has switched level 2 off
  static bool IsHsSBSc(int setcode);                  // Shenzhen, Shanghai or the equities exchange
  static QPixmap GetVyrSkinImg(const QString& name);  // at the top of the scheme's folder; null when there is none
  VyrPLOMIRUserInfo& GetVyrPLOMIRUserInfo();
  static QString GetBindPhone();

  // --- what screens ask ---
  SessionMgrBridge* GetSessionMgr() override { return m_sessionmgrPro.get(); }
  const ColourInfo* GetColorInfo() override;

  void SWitchGg(const QString& code, int setcode, const QString& name) override;
  void SWitchGg2(const QString& code, int setcode, const QString& name, const QVariantList& relations) override;
  void SWitchGgToZst(const QString& code, int setcode, const QString& name) override;
  void SwitchHq() override;
  void SwitchHq_Zfb(const QString& zoneId) override;
  void SWitchZxg() override;
  void SwitchInfo() override;
  void SwitchJy() override;
  void SwitchXyJy() override;
  void SwitchToLastTabBar() override;
  bool IsJyGnTab() const override;
  bool IsGgGnTab() const override;

  bool PopTradeLoginWindow() override;
  bool PopTradeLoginWindow2(HostType side = HostType::both) override;
  void PopSfHqLoginWindow() override;  // at most once in five minutes
  void PopDetailWebView(const QVariantMap& request) override;
  void popAlertInfo(const QString& text) override;
  void PopKeyGuy(bool adds, const QString& group, const QString& characters) override;
  void SetKeyGuyGroup(const QString& group) override;
  void CloseKeyGuy() override;
  void CloseOtherWindow() override;

  double GetGgTitlex() override;
  void setM_fGgtitlex(double x) override { m_fGgtitlex = x; }
  QRectF GetMainViewFrame() const override;
  int drawingTool() const override;
  void setM_strcloudTp(const QString& address) override;
  bool isEnding() const override { return m_bwillexitflag; }
  bool mayEnd() override;

  void ProcesskeyDown(QKeyEvent* event, int flag, QWidget* view) override;
  void setM_ggfxtDelegate(Weak<GgFxtDelegate> kline) override { m_keys.m_ggfxtDelegate = kline; }
  void setM_ggzstDelegate(Weak<GgZstDelegate> trend) override { m_keys.m_ggzstDelegate = trend; }

 private:
  bool unpackHomeTree();
  bool startCore();
  void stopCore();
  bool loadServerList();
  bool connectQuotes();
  bool loadScreens();
  void unloadScreens();
  bool openFirstWindow();

  void startTrading();
  void stopTrading();
  LoginHost loginHost();
  void addTradingCommands(MenuCommands& commands);

  // The state of the quote connection: null when it is established.
  void OnConnectedHQTP(const QString& result);
  void OnQuotes();
  void showConnectionNotice(const QString& text);
  void showQuoteNotice();

  void observeNotices();
  MenuCommands menuCommands();
  void OnXtZt();
  void showWaitingMessages();
  void OnPopUrgent();
  void OnIOCtrlNotify(int kind, const QString& text) override;
  void OnShowToast(const QString& text) override;
  // The main window for as long as it exists.
  Weak<VyrAppMainWindowController> mainWindow() const;

  const ProgramVersion m_version;
  QStringList m_notices;        // what the start has to tell the user, once there is a window
  QString m_connectionNotice;   // empty while quotes come
  QString m_connectionFailure;  // the reason that was logged last
  QHash<QString, ServerCluster> m_dicClusterGroup;
  double m_fGgtitlex = 0;
  bool m_bwillexitflag = false;
  bool m_acceptsLosses = false;  // the user has been told what he won't learn or keep when the program ends now
  std::optional<std::chrono::seconds> m_lastPopsfTime;  // by `activityClock`

  std::unique_ptr<SessionMgr> m_sessions;
  std::unique_ptr<SessionMgrBridge> m_sessionmgrPro;
  std::unique_ptr<VyrCore> m_core;
  std::unique_ptr<VyrJyCoreV2> m_vyrjycorev2;
  std::unique_ptr<TradingListBroker> m_listBroker;
  std::unique_ptr<FlashOrders> m_flashOrders;
  std::unique_ptr<TradingLogout> m_logout;
  std::unique_ptr<VyrTradeLoginWindowController> m_login;
  std::unique_ptr<QuoteSiteChoice> m_quoteSites;
  KeyDispatcher m_keys{*this};
  std::unique_ptr<ToolWindows> m_tools;
  std::unique_ptr<MessageWindows> m_messages;
  std::unique_ptr<SettingsWindows> m_dialogs;
  std::unique_ptr<VyrAppMainWindowController> m_mainWindow;
  MainMenuBar* m_menuBar = nullptr;  // in that window
  std::unique_ptr<QuickSearchWindow> m_search;
  StartSteps m_steps;  // destroyed first
};
