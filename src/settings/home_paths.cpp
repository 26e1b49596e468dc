/*
 * Gives the program's folders and files as QString paths, built on the directory lookups of
 * `foundation`, and also creates folders and clears the cache and log folders.
 */
#include "settings/home_paths.h"

#include <QDirIterator>
#include <QFile>
#include <QFileInfo>

#include "foundation/system/directories.h"
#include "foundation/system/files.h"

using foundation::appDirectories;

QString homeFile(const QString& path) {
  // Empty when the lookup finds no such file, so callers can test for that.
  return QString::fromStdString(foundation::homeFile(path.toStdString()).value_or(std::string()));
}

QString userFile(const QString& name) { return QString::fromStdString(appDirectories().user(name.toStdString())); }
QString configFile(const QString& name) { return QString::fromStdString(appDirectories().config(name.toStdString())); }

namespace VyrUtil {

// This path and the next end in a slash; those of pages and skins don't.
QString GetHomePath() { return QString::fromStdString(appDirectories().home()) + '/'; }
QString GetUnZipPath() { return userFile({}) + '/'; }
// Once a package has installed pages, all pages are in that folder.
QString GetWebPath() {
  const QString installed = QString::fromStdString(appDirectories().updates("webApp/app"));
  return QFileInfo(installed).isDir() ? installed : GetHomePath() + "webApp/app";
}
QString GetSkinPath() { return GetHomePath() + "skin"; }

bool CreatePath(const QString& path) {
  // True only when the folder was made just now: an existing path gives false too. Mode 0700
  // admits the owner alone.
  return !path.isEmpty() && !QFileInfo::exists(path) && clibCreateDirectories(path.toStdString(), 0700);
}

void deleteCache() {
  for (const std::string& folder : {appDirectories().cache(), appDirectories().log()}) {
    QDirIterator files(QString::fromStdString(folder), QDir::Files | QDir::Hidden | QDir::System,
                       QDirIterator::Subdirectories);
    while (files.hasNext()) {
      files.next();
      // Keeps names with ".db" anywhere in them, so "a.db-wal" stays beside "a.db". Folders stay
      // as well.
      if (!files.fileName().contains(".db")) QFile::remove(files.filePath());
    }
  }
}

}  // namespace VyrUtil
