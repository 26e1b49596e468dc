// The dialog "自选数据同步", for an edition that offers one in place of the menu of "同步". No screen opens it, and its
// buttons are the owner's to connect.
#pragma once

#include <QPushButton>

#include "ui/shell/dialogs/dialog_form.h"
#include "ui/widgets/windows/window_host.h"

class VyrZxgSyncViewController : public DialogForm, public VyrWndDelegate {
 public:
  VyrZxgSyncViewController();

  void ShowView();  // in the shared window

  QPushButton* const m_zxg_merginbt = addButton("合 并", {});
  QPushButton* const m_zxg_upbt = addButton("上 传", {});
  QPushButton* const m_zxg_downbt = addButton("下 载", {});
};
