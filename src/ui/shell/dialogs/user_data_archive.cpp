#include "ui/shell/dialogs/user_data_archive.h"

#include <QDir>
#include <QTemporaryDir>
#include <cstdio>
#include <map>

#include "formula/engine/formula_files.h"
#include "foundation/archive/zip_reader.h"
#include "foundation/archive/zip_writer.h"
#include "foundation/system/replace_file.h"

namespace {

using ArchivedFiles = std::map<QString, std::string>;

constexpr std::size_t kMostArchivedFiles = 10'000, kMostArchivedBytes = 256 << 20;

RestoreResult readBackup(const QString& archive, bool (*isWanted)(const QString&), ArchivedFiles& files) {
  CUnzipFileEx zip;
  if (!zip.Open(archive.toStdString()) || zip.Entries().size() > kMostArchivedFiles) return RestoreResult::damaged;
  std::size_t room = kMostArchivedBytes;
  for (const ZipEntry& entry : zip.Entries()) {
    const QString name = QString::fromStdString(entry.name).replace(u'\\', u'/');
    if (name.startsWith(u'/') || name.split(u'/').contains("..") || name.contains(u'\0')) return RestoreResult::damaged;
    if (name.contains(u'/') || !isWanted(name)) continue;
    auto content = zip.ReadFile(entry.name, room);
    if (!content) return RestoreResult::damaged;
    room -= content->size();
    files[name] = std::move(*content);
  }
  return files.empty() ? RestoreResult::nothingInIt : RestoreResult::done;
}

// All that can fail for lack of room happens before the first file is replaced.
RestoreResult putInPlace(const ArchivedFiles& files, const QDir& folder) {
  const QTemporaryDir beside(folder.filePath("restoring-XXXXXX"));
  if (!beside.isValid()) return RestoreResult::cannotWrite;
  for (const auto& [name, content] : files)
    if (QFileInfo(folder, name).isDir() ||
        foundation::replaceFile(beside.filePath(name).toStdString(), content) != foundation::ReplaceResult::done)
      return RestoreResult::cannotWrite;
  for (const auto& [name, content] : files)
    if (std::rename(beside.filePath(name).toUtf8(), folder.filePath(name).toUtf8()) != 0)
      return RestoreResult::cannotWrite;
  return RestoreResult::done;
}

}  // namespace

bool isListFileName(const QString& name) {
  const auto endsFirstWith = [&](QLatin1String end) {
    return name.endsWith(end) && name.indexOf(end) == name.size() - end.size();
  };
  return name == "blocknew.cfg" || endsFirstWith(QLatin1String(".blk")) || endsFirstWith(QLatin1String(".blkdict"));
}

QStringList listFilesIn(const QString& folder) {
  QStringList names = QDir(folder).entryList(QDir::Files | QDir::Hidden);
  names.removeIf([](const QString& name) { return !isListFileName(name); });
  return names;
}

BackupResult backUpFiles(const QString& archive, const QString& folder, const QStringList& names) {
  const QFileInfo target(archive), place(target.absolutePath());
  if (target.isDir() || !place.isDir() || !place.isWritable()) return BackupResult::cannotCreate;
  foundation::ZipWriter zip(archive.toStdString());
  for (const QString& name : names) {
    QFile file(QDir(folder).filePath(name));
    const QByteArray content = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    if (file.error() != QFile::NoError || !zip.add(name.toStdString(), content.toStdString()))
      return BackupResult::cannotAdd;
  }
  return zip.finish() ? BackupResult::done : BackupResult::cannotAdd;
}

RestoreResult restoreStockLists(const QString& archive, const QString& folder) {
  ArchivedFiles files;
  RestoreResult result = readBackup(archive, isListFileName, files);
  if (result == RestoreResult::done) result = putInPlace(files, folder);
  if (result != RestoreResult::done) return result;
  for (const QString& name : listFilesIn(folder))
    if (!files.contains(name) && !QDir(folder).remove(name)) result = RestoreResult::cannotWrite;
  return result;
}

RestoreResult restoreFormulas(const QString& archive, const QString& folder) {
  ArchivedFiles files;
  const RestoreResult result = readBackup(
      archive, [](const QString& name) { return name == kUserFormulaFile; }, files);
  if (result != RestoreResult::done) return result;
  const auto formulas = formula::readFormulas(files[kUserFormulaFile]);
  return formulas && formulas->isComplete ? putInPlace(files, folder) : RestoreResult::damaged;
}
