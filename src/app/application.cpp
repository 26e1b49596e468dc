/*
 * Brings the program up and down in fixed steps: resources on disk, core, server list, quote
 * connection, pages, login window. A step that meets a fault mostly notes it in `m_notices` and
 * returns true, so the start goes on and the main window shows the collected texts once it is
 * made; only missing resources make a step return false. The steps share the session bridge and
 * `m_core`, so what refers to them must be gone before they are. The second half shows the main
 * window and keeps one line in its title bar that tells why quotes stand still.
 */
#include "app/application.h"

#include <QFileInfo>
#include <QGuiApplication>
#include <QIcon>
#include <QProcess>
#include <QStorageInfo>
#include <QVersionNumber>

#include "app/main_menu.h"
#include "app/message_windows.h"
#include "app/quick_search_window.h"
#include "app/quote_site_choice.h"
#include "app/settings_windows.h"
#include "app/tool_windows.h"
#include "app/trading_logout.h"
#include "bridge/session_bridge.h"
#include "foundation/diagnostics/log_file.h"
#include "platform/alert.h"
#include "platform/base/xml_nodes.h"
#include "sessions/core/app_core.h"
#include "sessions/services/core_services.h"
#include "settings/home_paths.h"
#include "ui/charts/formulas/formula_editor.h"
#include "ui/quotes/stockpage/page_registrar.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/frame/frame_config.h"
#include "ui/shell/frame/page_registry.h"
#include "ui/shell/shell_notices.h"
#include "ui/shell/window/main_window.h"
#include "ui/theme/skin_images.h"
#include "ui/trading/login/list_broker.h"
#include "ui/trading/login/login_window.h"
#include "ui/trading/screens/flash_orders.h"
#include "ui/trading/screens/registered_screens.h"
#include "ui/widgets/scheme_palette.h"
#include "ui/widgets/windows/status_bar.h"

namespace {

constexpr QLatin1String kQuoteCluster("100"), kCloudCluster("501");
constexpr int kWithoutQuotes = 2;           // from this machine flag on, no quote session is opened at the start
constexpr double kUrgentNoticeDelay = 1.0;  // seconds

// "7.5.1" is 7.05 for the core and its servers.
QString coreVersion(const QString& version) {
  // Only the first two numbers count, and the second is padded to two digits: "7.12.3" gives
  // "7.12". A text with fewer than two numbers, such as "7", gives "1.00".
  const QVersionNumber number = QVersionNumber::fromString(version);
  return number.segmentCount() < 2 ? QStringLiteral("1.00")
                                   : QString::asprintf("%d.%02d", number.majorVersion(), number.minorVersion());
}

// The core then uses the shipped list, without the administrator's settings.
bool isOwnServerListDamaged() {
  // A missing file is not damage: only one that exists and yields no cluster group counts.
  const QString path = configFile("ulmex.xml");
  return QFile::exists(path) && XmlDocument::read(path).root().select("/Optional/TAEngine/ClusterGroup").empty();
}

// In that case reinstalling the program wouldn't help.
QString diskHint() {
  // 8 << 20 is 8,388,608 bytes, or 8 MiB. With less than that free, the hint is added; a disk that
  // can't be queried gives no hint.
  constexpr qint64 roomForTree = 8 << 20;
  const QStorageInfo disk(userFile({}));
  return disk.isValid() && disk.bytesAvailable() < roomForTree ? QString("\n磁盘空间不足，请先清理磁盘。") : QString();
}

// Why there is no home tree.
QString missingTreeText() {
  // `path()` drops the last part, so this is the folder that holds the home tree. It is checked
  // first, because a new installation wouldn't cure a lack of permission.
  const QString folder = QFileInfo(QString::fromStdString(foundation::appDirectories().home())).path();
  if (!QFileInfo(folder).isWritable()) return "无法写入目录 " + folder + "，请检查它的权限。";
  return "程序资源不完整,请重新安装。" + diskHint();
}

}  // namespace

// The steps are only recorded here; `applicationDidFinishLaunching` runs them. Each relies on
// those before it: the server list needs the bridge from the core step, and the connection needs
// the list. The two steps with a second function own objects that must be taken down again.
VyrAppDelegate::VyrAppDelegate(const ProgramVersion& version)
    : m_version(version),
      m_steps({
          {"home tree", [this] { return unpackHomeTree(); }},
          {"core", [this] { return startCore(); }, [this] { stopCore(); }},
          {"server list", [this] { return loadServerList(); }},
          {"quote connection", [this] { return connectQuotes(); }},
          {"settings and pages", [this] { return loadScreens(); }, [this] { unloadScreens(); }},
          {"first window", [this] { return openFirstWindow(); }},
      }) {
  setAppServices(this);
}

// The end may have come already, so `applicationWillTerminate` runs a second time here. The
// services pointer is cleared after it, since screens may still ask for services while they are
// taken down.
VyrAppDelegate::~VyrAppDelegate() {
  applicationWillTerminate();
  setAppServices(nullptr);
}

void VyrAppDelegate::applicationWillTerminate() {
  // Set before the steps are undone, so `isEnding` is already true for whatever asks during the
  // teardown.
  m_bwillexitflag = true;
  m_steps.end();
  // Taking the flag and clearing it in one go keeps the second call, from the destructor, from
  // starting another copy. `mid(1)` drops the program's own path, which is passed separately.
  if (std::exchange(m_brestartflag, false))
    QProcess::startDetached(QCoreApplication::applicationFilePath(), QCoreApplication::arguments().mid(1));
}

// --- the start, step by step ---

bool VyrAppDelegate::unpackHomeTree() {
  switch (prepareHomeTree(foundation::appDirectories(), m_version)) {
    // This text can't wait in `m_notices`: the start ends here, so no main window will come to
    // show it.
    case HomeTreeState::missing: runAlert({.text = missingTreeText()}); return false;
    case HomeTreeState::keptOld: m_notices << "程序资源未能更新，继续使用原来的版本。" + diskHint(); break;
    case HomeTreeState::ready:
    case HomeTreeState::renewed: break;
  }
  // A folder that is absent or read-only doesn't stop the start; the user is told that changes
  // won't last.
  QStringList locked;
  for (const std::string& folder : {foundation::appDirectories().user(), foundation::appDirectories().config()})
    if (const QFileInfo info(QString::fromStdString(folder)); !info.isDir() || !info.isWritable())
      locked << info.filePath();
  if (!locked.isEmpty()) m_notices << "新的设置和自选股不会保存，请检查目录的权限：\n" + locked.join('\n');
  return true;
}

// Without a core there are no quotes, but the user still gets a window that says so.
bool VyrAppDelegate::startCore() {
  // The services are registered while the core is still held here, because `SessionMgr` takes it
  // over. The bridge then gets a reference to that manager, which fixes the order in `stopCore`.
  auto core = std::make_unique<CAppCore>();
  vyr::mobile::registerGlobalServices(*core);
  m_sessions = std::make_unique<SessionMgr>(std::move(core));
  m_sessionmgrPro = std::make_unique<SessionMgrBridge>(*m_sessions);
  m_sessionmgrPro->SetIOCtrlNotify(this);
  if (!m_sessionmgrPro->Init(coreVersion(m_version.text))) m_notices << "网络服务未能启动，无法连接服务器。";
  return true;
}

void VyrAppDelegate::stopCore() {
  // The bridge refers to the session manager, so it is shut down and destroyed first.
  m_sessionmgrPro->shutdown();
  m_sessionmgrPro.reset();
  m_sessions.reset();
}

bool VyrAppDelegate::loadServerList() {
  // The saved proxy is applied here, before `connectQuotes` opens a session. When the core isn't
  // running, the cluster table stays empty, and `connectQuotes` ends in its notice.
  if (m_sessions->isRunning() && !useSavedProxy(*m_sessionmgrPro)) m_notices << "代理设置已损坏，本次不使用代理。";
  if (m_sessions->isRunning())
    m_dicClusterGroup = LoadUlMEXXml(m_sessionmgrPro->GetUlmexXML(), m_sessionmgrPro->GetUlmexSetJson());
  setM_strcloudTp(m_dicClusterGroup.value(kCloudCluster).defaultAddress());
  if (isOwnServerListDamaged()) m_notices << "本机的服务器列表已损坏，改用程序自带的列表。";
  return true;
}

// Web pages read it from the object centre.
void VyrAppDelegate::setM_strcloudTp(const QString& address) {
  m_strcloudTp = address;
  CenterSetObject(address, kCloudAddress);
}

bool VyrAppDelegate::connectQuotes() {
  // With flag 2 or more the step is done without a connection and without a notice. A core that
  // isn't running doesn't take this way out, so the user learns of it below.
  if (m_sessions->isRunning() && m_sessionmgrPro->GetMachFlag2() >= kWithoutQuotes) return true;
  const ConnectedCallback connected(this, &VyrAppDelegate::OnConnectedHQTP);
  if (!m_dicClusterGroup.value(kQuoteCluster).hosts.isEmpty() &&
      m_sessionmgrPro->ConnectSession(SessionType::quotes, connected, kQuoteCluster))
    return true;
  XLog::shared().write(1, "no quote connection: there is no usable server list");
  m_notices << "没有可用的行情服务器，请检查服务器列表或重新安装。";
  // There is no main window yet, so this only stores the text; `ShowMainWindow` puts it in the
  // title bar later.
  showConnectionNotice("没有可用的行情服务器");
  return true;
}

// `m_core` comes first because `startTrading` passes its settings on. The login window is made
// before the dialogs and tools that its callbacks use, which works because it is presented only in
// the next step.
bool VyrAppDelegate::loadScreens() {
  m_core = std::make_unique<VyrCore>();
  applySchemePalette();
  QGuiApplication::setWindowIcon(VyrUtil::GetVyrSkinImg2("VyrController_Resource", "qslogo"));
  if (FrameConfigInfo::sharedInstance().frameItems.empty()) m_notices << "界面配置缺失或已损坏，请重新安装。";
  startTrading();
  VyrMacCore_Init(PageRegistry::sharedInstance());
  VyrMacGG_Init(PageRegistry::sharedInstance());
  VyrMacTradePluginPlus_Init(PageRegistry::sharedInstance());
  registerWebPages(PageRegistry::sharedInstance());
  setFormulaEditor(openFormulaEditor);
  m_dialogs = std::make_unique<SettingsWindows>();
  m_messages = std::make_unique<MessageWindows>();
  m_tools = std::make_unique<ToolWindows>();
  observeNotices();
  return true;
}

void VyrAppDelegate::unloadScreens() {
  // Open windows are closed while their owners still exist, and the notices are dropped before the
  // objects their handlers use. Trading goes before `m_core`, whose settings it was given.
  CloseOtherWindow();
  NotificationCenter::shared().forget(this);
  m_search.reset();
  m_tools.reset();
  m_messages.reset();
  m_dialogs.reset();
  m_menuBar = nullptr;
  m_mainWindow.reset();
  stopTrading();
  m_core.reset();
}

// --- the main window ---

void VyrAppDelegate::ShowMainWindow() {
  // Runs at every call, also when the window exists and is only raised.
  m_tools->testCloudServers();
  if (m_mainWindow) return raiseMainWindow();
  // The quit is put off with a delay of zero, so the window's closing isn't cut short by the end
  // of the event loop.
  const Callback<> closed(this, [this] { after(0, this, QCoreApplication::quit); });
  const JYQSInfo* broker = m_vyrjycorev2->GetCurrentQSInfo();
  // Without a current broker, both kinds of trading are offered.
  m_mainWindow =
      std::make_unique<VyrAppMainWindowController>(broker ? TradingOffer(broker->njyflag) : TradingOffer::both, closed);
  m_search = std::make_unique<QuickSearchWindow>(GetMainWindow());
  CalmothTitlebarView& titleBar = GetMainWindow()->mainTitleBar();
  // `m_menuBar` must be set before `dealTradeMenu`, which does nothing without it.
  titleBar.setMenus(m_menuBar = new MainMenuBar);
  dealTradeMenu();
  showQuoteNotice();
  GetMainWindow()->statusBar()->indexes()->onQuotes = {this, &VyrAppDelegate::OnQuotes};
  raiseMainWindow();
  if (!m_notices.isEmpty()) showAlert({.text = std::exchange(m_notices, {}).join('\n'), .window = GetMainWindow()});
  showWaitingMessages();
  after(kUrgentNoticeDelay, this, &VyrAppDelegate::OnPopUrgent);
}

void VyrAppDelegate::raiseMainWindow() {
  if (Calmoth* window = GetMainWindow()) {
    window->bringToFront();
  } else if (m_login) {
    m_login->present(VyrTradeLoginWindowController::Mode::atStart);
  }
}

Calmoth* VyrAppDelegate::GetMainWindow() const { return m_mainWindow ? &m_mainWindow->myWindow() : nullptr; }

// --- the quote connection ---

void VyrAppDelegate::OnConnectedHQTP(const QString& result) {
  // Null means connected. An empty text that isn't null is still a failure.
  const bool isConnected = result.isNull();
  // Only changes are logged: the same reason twice in a row gives one entry, and a first success
  // gives none. The first comparison is needed because `!=` treats a null and an empty string as
  // equal.
  if (isConnected != m_connectionFailure.isNull() || result != m_connectionFailure)
    XLog::shared().write(
        1, isConnected ? "the quote connection is restored" : "no quote connection: " + result.toStdString());
  m_connectionFailure = result;
  if (!isConnected) return showConnectionNotice(QStringLiteral("行情连接中断，正在重新连接"));
  CustomSetting& settings = m_core->GetCustomSetting();
  const QString address = m_sessionmgrPro->adoptInternetAddress(SessionType::quotes, settings.m_qsjc);
  // An empty answer leaves the address known so far in place.
  if (!address.isEmpty()) settings.strinternetip = address;
  if (m_mainWindow) GetMainWindow()->statusBar()->indexes()->OnRefZsHq();
  NotificationCenter::shared().post(notice::kQuotesConnected);
}

// A server may take the connection and still have no quotes, so the notice stands until some have come.
void VyrAppDelegate::OnQuotes() {
  // Quotes may arrive often; the title bar is touched only when there is a notice to clear.
  if (!m_connectionNotice.isEmpty()) showConnectionNotice({});
}

void VyrAppDelegate::showConnectionNotice(const QString& text) {
  m_connectionNotice = text;
  showQuoteNotice();
}

// Why the quotes stand still.
void VyrAppDelegate::showQuoteNotice() {
  if (!m_mainWindow) return;
  // A connection notice takes precedence over the hint that refreshing is off. If both are absent,
  // the empty text clears the line.
  const bool isSwitchedOff = m_connectionNotice.isEmpty() && !m_core->GetCustomSetting().bautoRefHq;
  GetMainWindow()->mainTitleBar().setNotice(isSwitchedOff ? "自动刷新行情已关闭" : m_connectionNotice);
}
