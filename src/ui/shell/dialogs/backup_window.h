// "数据维护": backs up the user's stock lists and formulas, and restores them (user_data_archive.h).
#pragma once

#include "ui/shell/dialogs/dialog_form.h"
#include "ui/shell/dialogs/user_data_archive.h"
#include "ui/widgets/windows/window_host.h"

class CDataToolViewController : public DialogForm, public VyrWndDelegate {
 public:
  // `formulasRestored` is told when the engine has taken them.
  explicit CDataToolViewController(Callback<> formulasRestored);

  void ShowDatatoolView();

  void OnZxgBackUp();
  void OnusergsBackUp();
  void OnZxgRestore();
  void OnusergsRestore();
  void OnCancel();

 private:
  // One of the two kinds of data.
  struct Rows {
    QString name;           // in messages
    QString (*fileName)();  // of a new backup
    QLineEdit *backupPath = nullptr, *restorePath = nullptr;
  };

  // Asks before it replaces a file.
  void backUp(const Rows& rows, const QString& folder, const QStringList& files);
  void writeBackup(const Rows& rows, const QString& path, const QString& folder, const QStringList& files);
  bool restore(const Rows& rows, const QString& folder, RestoreResult (*restoreFiles)(const QString&, const QString&));

  const Callback<> m_formulasRestored;
  Rows m_lists, m_formulas;
};
