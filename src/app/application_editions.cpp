// What the application offers to the menus and plug-ins of brokers' editions.
#include <QDesktopServices>
#include <QFileDialog>
#include <QPixmap>

#include "app/application.h"
#include "settings/broker_config.h"
#include "settings/controller_settings.h"
#include "settings/screen_texts.h"
#include "settings/view_states.h"
#include "ui/shell/core/core_object.h"
#include "ui/theme/skin_images.h"
#include "ui/widgets/windows/title_bar_window.h"

namespace {

// A host without a scheme is asked over HTTPS.
void openBrokerPage(const QString& hostKey, const QString& path) {
  // The key is looked up in the "Web" section of the edition's configuration. When it has no
  // value, the address below has no host, and nothing opens.
  const QString host = VyrQsCfg::sharedInstance().GetValue("Web", hostKey);
  QUrl page(host.contains("://") ? host : "https://" + host);
  page.setPath(path);
  // Other schemes are refused, because `openUrl` would hand them to whichever program the system
  // has for them.
  if (!page.host().isEmpty() && (page.scheme() == "https" || page.scheme() == "http")) QDesktopServices::openUrl(page);
}

}  // namespace

void VyrAppDelegate::OnMzsm() { openBrokerPage("InfoHost", "/public/common/html/mzsm.html"); }
void VyrAppDelegate::OnFfFfWz() { openBrokerPage("InfoHost", "/public/common/html/ffffwz.html"); }
void VyrAppDelegate::OnMmAqts() { openBrokerPage("InfoHost", "/public/common/html/mmts.html"); }
void VyrAppDelegate::OnKestYszc() { openBrokerPage("AccountHost", "/about.html"); }

void VyrAppDelegate::OnViewHome() {
  // `open` returns at once, so the dialog lives on the heap and deletes itself when closed.
  auto* dialog = new QFileDialog(GetMainWindow(), VyrUtil::F("请设置测试日志保存路径"), QDir::homePath());
  dialog->setAttribute(Qt::WA_DeleteOnClose);
  dialog->setFileMode(QFileDialog::Directory);
  dialog->setLabelText(QFileDialog::Accept, VyrUtil::F("确 定"));
  // `m_core` is the context object, so the connection ends with it and the function can't run on a
  // null `m_core`. Cancelling emits no signal and leaves the path as it was.
  QObject::connect(dialog, &QFileDialog::fileSelected, m_core.get(),
                   [this](const QString& path) { m_core->GetCustomSetting().m_sellogpath = path; });
  dialog->open();
}

bool VyrAppDelegate::GetL2Hqflag() const {
  // The user's switch wins over the core's answer, and without a core the answer is false.
  return m_core && !ControllerCustomSetting::sharedInstance().bL2OffFlag && m_core->GetL2Hqflag();
}

bool VyrAppDelegate::IsHsSBSc(int setcode) {
  using namespace securities;
  return setcode == kShenzhen || setcode == kShanghai || setcode == kEquitiesExchange;
}

QPixmap VyrAppDelegate::GetVyrSkinImg(const QString& name) { return VyrUtil::GetVyrSkinImg2({}, name); }

// Unlike `GetL2Hqflag`, this needs `m_core` to exist: call it only between `loadScreens` and
// `unloadScreens`.
VyrPLOMIRUserInfo& VyrAppDelegate::GetVyrPLOMIRUserInfo() { return m_core->part<VyrPLOMIRUserInfo>(); }

QString VyrAppDelegate::GetBindPhone() { return ControllerCustomSetting::sharedInstance().bindphone; }
