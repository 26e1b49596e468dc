/*
 * Explains the three ways of syncing the self-selected list on a dialog page and shows that page
 * in the shared window.
 */
#include "ui/quotes/selfselected/sync_dialog.h"

#include <QGridLayout>
#include <QLabel>

#include "settings/screen_texts.h"

VyrZxgSyncViewController::VyrZxgSyncViewController() {
  page().addWidget(
      new QLabel(VyrUtil::F("合并：保留本地和服务器上的全部自选股。\n\n"
                            "上传：用本地自选股覆盖服务器上的。\n\n"
                            "下载：用服务器上的自选股覆盖本地的。")));
  changeScheme();
}

void VyrZxgSyncViewController::ShowView() {
  VyrWindowController& host = VyrWindowController::sharedInstance();
  // The window is shared, so its title, frame and delegate are set at each showing.
  host.SetWindowTitle(VyrUtil::F("自选数据同步"));
  host.SetWindowFrame({0, 0, 480, 300});
  host.setM_delegate(this);
  host.RunFeModal(this);
}
