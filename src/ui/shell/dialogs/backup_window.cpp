/*
 * A dialog with one page for backing up and one for restoring, each for the stock lists and the
 * user's formulas. What differs between the two is kept in a `Rows` record and in the small
 * handlers, which supply folder and files; backUp, writeBackup and restore are shared. After a
 * restore the handlers load the data in memory anew and tell those who show it. A failure leaves
 * the chosen path in its row, and success clears it.
 */
#include "ui/shell/dialogs/backup_window.h"

#include <QDateTime>
#include <QDir>
#include <QFileInfo>
#include <QLineEdit>

#include "bridge/session_bridge.h"
#include "platform/alert.h"
#include "settings/home_paths.h"
#include "settings/screen_texts.h"
#include "ui/services/app_services.h"
#include "ui/shell/core/user_formulas.h"
#include "ui/shell/groups/stock_groups.h"

namespace {

// The order must match the page titles that the constructor passes on.
enum DataToolPage { kBackupPage, kRestorePage };

// The time runs from year to second, so backups of one kind sort by age in a folder.
QString backupNameFor(const QString& prefix) {
  return prefix + QDateTime::currentDateTime().toString("yyyy_MMdd_HHmmss") + ".zip";
}
QString listBackupName() { return backupNameFor("vyrzxg_"); }
QString formulaBackupName() { return backupNameFor("vyrusergs_"); }

QString stockListFolder() { return appServices().GetSessionMgr()->GetZxgPath(); }
QString formulaFolder() { return QFileInfo(userFile(kUserFormulaFile)).path(); }

// Meant for failures only. A failed write has a text of its own; the other two share their ending.
QString reasonOf(RestoreResult failure) {
  if (failure == RestoreResult::cannotWrite) return "无法写入数据目录，现有数据未作改动。请检查磁盘空间和权限。";
  const QString reason =
      failure == RestoreResult::damaged ? QString("备份文件已损坏") : QString("文件中没有可恢复的数据");
  return reason + "，现有数据未作改动。";
}

}  // namespace

CDataToolViewController::CDataToolViewController(Callback<> formulasRestored)
    : DialogForm({"数据备份", "数据恢复"}),
      m_formulasRestored(std::move(formulasRestored)),
      m_lists{"自选股", listBackupName},
      m_formulas{"用户公式", formulaBackupName} {
  using Tool = CDataToolViewController;
  m_lists.backupPath = addPathRow(kBackupPage, "自选股备份路径", {"请选择自选股备份路径", {}, listBackupName}, "备 份",
                                  {this, &Tool::OnZxgBackUp});
  m_formulas.backupPath = addPathRow(kBackupPage, "用户公式备份路径", {"请选择用户公式备份路径", {}, formulaBackupName},
                                     "备 份", {this, &Tool::OnusergsBackUp});
  m_lists.restorePath = addPathRow(kRestorePage, "自选股备份文件（将替换现有的全部分组）",
                                   {"请选择要恢复的自选股备份", "zip"}, "恢 复", {this, &Tool::OnZxgRestore});
  m_formulas.restorePath = addPathRow(kRestorePage, "用户公式备份文件（将替换现有的全部用户公式）",
                                      {"请选择要恢复的用户公式股备份", "zip"}, "恢 复", {this, &Tool::OnusergsRestore});
  addButton("退 出", {this, &Tool::OnCancel});
}

void CDataToolViewController::ShowDatatoolView() {
  changeScheme();
  VyrWindowController& host = VyrWindowController::sharedInstance();
  host.setM_delegate(this);
  host.SetWindowTitle(VyrUtil::F("数据维护"));
  host.SetWindowFrame({0, 0, 510, 340});
  host.RunFeModal(this);
}

void CDataToolViewController::OnCancel() {
  // Both pages are emptied, so no path is left in the rows after closing.
  for (const Rows* rows : {&m_lists, &m_formulas}) {
    rows->backupPath->clear();
    rows->restorePath->clear();
  }
  VyrWindowController::sharedInstance().CloseWindow();
}

// --- backup ---

void CDataToolViewController::OnZxgBackUp() { backUp(m_lists, stockListFolder(), listFilesIn(stockListFolder())); }

void CDataToolViewController::OnusergsBackUp() {
  // Without the file the list is empty, and backUp asks the user to add formulas first.
  const bool exists = QFileInfo(userFile(kUserFormulaFile)).isFile();
  backUp(m_formulas, formulaFolder(), exists ? QStringList{kUserFormulaFile} : QStringList());
}

void CDataToolViewController::backUp(const Rows& rows, const QString& folder, const QStringList& files) {
  if (rows.backupPath->text().isEmpty()) return AlertInfo("请选择" + rows.name + "备份目录!");
  if (files.isEmpty()) return AlertInfo("请先添加" + rows.name + "再备份!");
  // A relative path counts from the home folder; an absolute one stays as it is.
  QString path = QDir::home().absoluteFilePath(rows.backupPath->text());
  // For a folder the generated name is added. This comes before the test of the ending, so a
  // folder doesn't get ".zip" itself.
  if (QFileInfo(path).isDir()) path = QDir(path).filePath(rows.fileName());
  if (!path.endsWith(".zip", Qt::CaseInsensitive)) path += ".zip";  // the choice of a backup shows no others
  // The completed path goes back into the row, so the user sees where the file will be.
  rows.backupPath->setText(path);
  // Tested on the completed path, so the question is about the file that would really be replaced.
  if (!QFileInfo::exists(path)) return writeBackup(rows, path, folder, files);
  const Alert question{.title = "提示",
                       .text = "文件已存在，要替换它吗？",
                       .detail = path,
                       .buttons = {"替换", "取消"},
                       .window = window()};
  // The answer may come after this function has returned, so path, folder and files are copied.
  // `rows` can stay a reference because the callers pass members of this dialog.
  showAlert(question, this, [=, this, &rows](int button) {
    if (button == 0) writeBackup(rows, path, folder, files);
  });
}

void CDataToolViewController::writeBackup(const Rows& rows, const QString& path, const QString& folder,
                                          const QStringList& files) {
  switch (backUpFiles(path, folder, files)) {
    case BackupResult::cannotCreate:
      // Whether the folder exists decides which cause the user is told.
      return AlertInfo(
          rows.name + "备份失败1!\r" + path +
          (QFileInfo(path).dir().exists() ? QString("\r该目录不能写入，请检查权限。") : "\r该目录不存在。"));
    case BackupResult::cannotAdd: return AlertInfo(rows.name + "备份失败2!\r" + path + "\r请检查磁盘空间和权限。");
    case BackupResult::done: rows.backupPath->clear(); return AlertInfo(rows.name + "备份成功!\r" + path);
  }
}

// --- restore ---

void CDataToolViewController::OnZxgRestore() {
  if (!restore(m_lists, stockListFolder(), restoreStockLists)) return;
  // The groups are loaded before the notices go out, so those who react to them find the restored
  // ones.
  VyrZXGManager::reloadGroups();  // needed even when no page shows them
  NotificationCenter::shared().post(GroupNotice::restored);
  NotificationCenter::shared().post(GroupNotice::changed);
}

void CDataToolViewController::OnusergsRestore() {
  if (!restore(m_formulas, formulaFolder(), restoreFormulas)) return;
  // The store must be read anew before the callback, or whoever it tells would still find the old
  // formulas.
  UserFormulas::ReloadGs();
  m_formulasRestored();
}

// True tells the caller to reload. On false the user already knows the reason, and the data is as
// before.
bool CDataToolViewController::restore(const Rows& rows, const QString& folder,
                                      RestoreResult (*restoreFiles)(const QString&, const QString&)) {
  const QString path = rows.restorePath->text(), request = "请选择要恢复的" + rows.name + "备份文件!";
  // An empty row gets only the request; a path that is no file is shown below it.
  if (!QFileInfo(path).isFile()) return AlertInfo(path.isEmpty() ? request : request + u'\r' + path), false;
  if (const RestoreResult result = restoreFiles(path, folder); result != RestoreResult::done)
    return AlertInfo(rows.name + "恢复失败!\r" + path + u'\r' + reasonOf(result)), false;
  // `path` is a copy, so the message can still show it after the row is cleared.
  rows.restorePath->clear();
  AlertInfo(rows.name + "恢复成功!\r" + path);
  return true;
}
