/*
 * Opens the settings window in one of two modal ways, after `prepare` has set its title and size
 * and refilled the pane.
 */
#include "ui/shell/dialogs/settings_window.h"

#include "settings/screen_texts.h"

void SysConfigWindowController::prepare() {
  m_host.SetWindowTitle(VyrUtil::F("系统设置"));
  m_host.SetWindowFrame({0, 0, 500, 350});
  m_pane.showInfo();
}

void SysConfigWindowController::RunFeModal() {
  prepare();
  m_host.RunFeModal(&m_pane);
}

void SysConfigWindowController::RunModal() {
  prepare();
  m_host.RunModal(&m_pane);
}
