// Backups of the user's stock lists and formulas: zip archives of plain file names.
#pragma once

#include <QStringList>

inline constexpr QLatin1String kUserFormulaFile("PriGS.dat");

// True for "blocknew.cfg", and for names that end with their first ".blk" or ".blkdict".
bool isListFileName(const QString& name);
QStringList listFilesIn(const QString& folder);

enum class BackupResult { done, cannotCreate, cannotAdd };
// After a failure an older archive of that name is untouched, and nothing stays behind. Of a damaged list the sound
// lines are taken, so that the archive can be restored.
BackupResult backUpFiles(const QString& archive, const QString& folder, const QStringList& names);

enum class RestoreResult {
  done,
  damaged,  // also one with a name that leads out of the folder, or a file that isn't what its name says
  nothingInIt,
  cannotWrite,
};
// All files change together, or none does. Other entries are passed over. List files that the archive lacks are
// removed.
RestoreResult restoreStockLists(const QString& archive, const QString& folder);
RestoreResult restoreFormulas(const QString& archive, const QString& folder);
