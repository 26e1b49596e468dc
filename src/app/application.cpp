#include "app/application.h"

#include <QGuiApplication>
#include <QScreen>
#include <QVersionNumber>

#include "bridge/session_bridge.h"
#include "platform/alert.h"
#include "platform/xml_nodes.h"
#include "sessions/core/app_core.h"
#include "settings/home_paths.h"
#include "settings/user_settings.h"
#include "ui/theme/skin_images.h"
#include "ui/theme/ui_colours.h"
#include "ui/widgets/scheme_palette.h"
#include "ui/widgets/windows/status_bar.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

// "7.5.1" is 7.05 for the core and its servers.
QString coreVersion(const QString& version) {
  const QVersionNumber number = QVersionNumber::fromString(version);
  return number.segmentCount() < 2 ? QStringLiteral("1.00")
                                   : QString::asprintf("%d.%02d", number.majorVersion(), number.minorVersion());
}

QList<VyrColorCfg> shippedSchemes() {
  const XmlDocument layout = XmlDocument::read(homeFile("syscfg/UIConfig.xml"));
  QList<VyrColorCfg> schemes;
  for (const XmlNode& item : layout.root().select("UI/Skin/Item"))
    schemes.append({item.GetAttributeStringValue("ID"), item.GetAttributeStringValue("Title"),
                    item.GetAttributeStringValue("webcolor"), item.GetAttrbuteIntValue("vyrcore")});
  return schemes;
}

}  // namespace

VyrAppDelegate::VyrAppDelegate(const ProgramVersion& version)
    : m_version(version),
      m_steps({
          {"home tree", [this] { return unpackHomeTree(); }},
          {"core", [this] { return startCore(); }, [this] { stopCore(); }},
          {"quote connection", [this] { return connectQuotes(); }},
          {"colours", [this] { return loadColors(); }},
          {"main window", [this] { return openMainWindow(); }, [this] { m_pMainWindow.reset(); }},
      }) {
  setAppServices(this);
}

VyrAppDelegate::~VyrAppDelegate() {
  applicationWillTerminate();
  setAppServices(nullptr);
}

// --- the start, step by step ---

bool VyrAppDelegate::unpackHomeTree() {
  switch (prepareHomeTree(foundation::appDirectories(), m_version)) {
    case HomeTreeState::missing: runAlert({.text = "程序资源不完整,请重新安装。"}); return false;
    case HomeTreeState::keptOld: m_notices << "程序资源未能更新，继续使用原来的版本。"; break;
    case HomeTreeState::ready:
    case HomeTreeState::renewed: break;
  }
  m_custom = std::make_unique<CustomSetting>();
  return true;
}

// Without a core there are no quotes, but the user still gets a window that says so.
bool VyrAppDelegate::startCore() {
  m_sessions = std::make_unique<SessionMgr>(std::make_unique<CAppCore>());
  m_sessionmgrPro = std::make_unique<SessionMgrBridge>(*m_sessions);
  if (!m_sessionmgrPro->Init(coreVersion(m_version.text))) m_notices << "网络服务未能启动，无法连接服务器。";
  return true;
}

void VyrAppDelegate::stopCore() {
  m_sessionmgrPro->shutdown();
  m_sessionmgrPro.reset();
  m_sessions.reset();
}

bool VyrAppDelegate::connectQuotes() {
  if (m_sessions->isRunning() && m_sessionmgrPro->GetMachFlag2() < 2)
    m_sessionmgrPro->ConnectSession(SessionType::quotes, ConnectedCallback(this, &VyrAppDelegate::OnConnectedHQTP));
  return true;
}

bool VyrAppDelegate::loadColors() {
  VyrUtil::SetSkinCfg(shippedSchemes());
  VyrUtil::SetSkinScheme(VyrUtil::GetSkinCfg(m_custom->m_nscheme) ? m_custom->m_nscheme : 0);
  applySchemePalette();
  const VyrColorCfg* scheme = VyrUtil::GetSkinCfg(VyrUtil::GetSkinScheme());
  m_colors = std::make_unique<ColourInfo>(scheme ? scheme->folderName : m_custom->skin_foldername);
  return true;
}

bool VyrAppDelegate::openMainWindow() {
  m_pMainWindow = std::make_unique<Calmoth>();
  m_pMainWindow->setTitleBarHeight(36);
  m_pMainWindow->setBottomBarHeight(19);
  m_pMainWindow->SetWindowTitle(m_connectionNotice);
  m_pMainWindow->setGeometry(QGuiApplication::primaryScreen()->availableGeometry());
  m_pMainWindow->show();
  if (!m_notices.isEmpty()) showAlert({.text = m_notices.join('\n')});
  return true;
}

// --- afterwards ---

void VyrAppDelegate::showMainWindow() {
  if (!m_pMainWindow) return;
  m_pMainWindow->setWindowState(m_pMainWindow->windowState() & ~Qt::WindowMinimized);
  m_pMainWindow->show();
  m_pMainWindow->raise();
  m_pMainWindow->activateWindow();
}

void VyrAppDelegate::OnConnectedHQTP(const QString& result) {
  m_connectionNotice = result.isNull() ? QString() : QStringLiteral("行情连接中断，正在重新连接");
  if (!m_pMainWindow) return;
  m_pMainWindow->SetWindowTitle(m_connectionNotice);
  if (result.isNull()) m_pMainWindow->statusBar()->indexes()->OnRefZsHq();
}
