// The window "系统设置". Every showing fills it from the settings anew.
#pragma once

#include "ui/shell/dialogs/settings_pane.h"
#include "ui/widgets/windows/window_host.h"

class SysConfigWindowController : public Receiver {
 public:
  void RunFeModal();  // beside the main window; Escape closes it
  void RunModal();    // for the login window; returns when it has closed
  void CloseWindow() { m_host.CloseWindow(); }

 private:
  void prepare();

  EUSysConfig m_pane{Callback<>(this, &SysConfigWindowController::CloseWindow)};
  VyrWindowController m_host;  // destroyed first, which releases the pane
};
