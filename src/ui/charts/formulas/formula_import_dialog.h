// "导入PC版QV7公式": asks for an export file of the desktop edition and adds its formulas to the user's.
#pragma once

#include "ui/shell/dialogs/dialog_form.h"
#include "ui/widgets/windows/window_host.h"

class VyrImportQV7ViewController : public DialogForm, public VyrWndDelegate {
 public:
  VyrImportQV7ViewController();

  void ShowView();
  void OnImportQV7();  // after a failure the dialog stays
  void CloseWindow();

 private:
  QLineEdit* const m_qv7_filepath;
};
