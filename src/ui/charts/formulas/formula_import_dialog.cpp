/*
 * Asks for the path of an export file, hands it to the importer and lets the rest of the program
 * know about the result.
 */
#include "ui/charts/formulas/formula_import_dialog.h"

#include <QFileInfo>
#include <QLineEdit>

#include "settings/screen_texts.h"
#include "ui/charts/formulas/formula_choices.h"
#include "ui/shell/core/user_formulas.h"

VyrImportQV7ViewController::VyrImportQV7ViewController()
    : m_qv7_filepath(addPathRow(0, "PC版导出的公式文件（.qv7）", {"请选择要导入的PC版QV7公式文件", "qv7"})) {
  addButton("导 入", {this, &VyrImportQV7ViewController::OnImportQV7}, true);
  addButton("取 消", {this, &VyrImportQV7ViewController::CloseWindow});
}

void VyrImportQV7ViewController::ShowView() {
  changeScheme();
  m_qv7_filepath->clear();
  VyrWindowController& host = VyrWindowController::sharedInstance();
  host.setM_delegate(this);
  host.SetWindowTitle(VyrUtil::F("导入PC版QV7公式"));
  host.SetWindowFrame({0, 0, 417, 200});
  host.RunFeModal(this);
}

void VyrImportQV7ViewController::OnImportQV7() {
  const QString path = m_qv7_filepath->text(), request = "请选择要导入的PC版QV7文件!";
  if (!QFileInfo(path).isFile()) return AlertInfo(path.isEmpty() ? request : request + u'\r' + path);
  // The dialog may be destroyed during that wait, so no member may be touched until this has been
  // asked.
  const Life life(this);  // asking for the password blocks
  const bool isImported = UserFormulas::ImportGsByQV7File(path);
  if (!life.lasts()) return;
  // Runs after a failed import too; only success closes the dialog.
  announceChangedFormulas();
  if (isImported) CloseWindow();
}

void VyrImportQV7ViewController::CloseWindow() {
  // The picker uses the same window host, so without this check a hidden dialog could close
  // another view's window.
  if (isVisible()) VyrWindowController::sharedInstance().CloseWindow();
}
