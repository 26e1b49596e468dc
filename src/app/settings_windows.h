// The dialogs in which the user looks after settings and data. Each is made when it is first asked for, and kept.
#pragma once

#include <optional>

#include "ui/charts/formulas/formula_choices.h"
#include "ui/charts/formulas/formula_import_dialog.h"
#include "ui/shell/dialogs/backup_window.h"
#include "ui/shell/dialogs/settings_window.h"

class SettingsWindows : public Receiver {
 public:
  SysConfigWindowController& settings() { return m_settings ? *m_settings : m_settings.emplace(); }
  void closeSysConfig() {
    if (m_settings) m_settings->CloseWindow();
  }
  void showDataTool() {
    if (!m_dataTool) m_dataTool.emplace(Callback<>(this, announceChangedFormulas));
    m_dataTool->ShowDatatoolView();
  }
  void OnImportQV7Gs() { (m_import ? *m_import : m_import.emplace()).ShowView(); }

 private:
  std::optional<SysConfigWindowController> m_settings;
  std::optional<CDataToolViewController> m_dataTool;
  std::optional<VyrImportQV7ViewController> m_import;
};
