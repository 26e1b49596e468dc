/*
 * Packs list or formula files into a zip archive and puts such an archive back into their folder.
 * `remainsIfDamaged` serves both directions: a backup stores the usable part of a damaged file,
 * while `readBackup` refuses an archive that holds one. A restore first collects the wanted files
 * in memory and checks them, and only then does `putInPlace` hand the set over for writing, so a
 * refused archive changes nothing in the folder.
 */
#include "ui/shell/dialogs/user_data_archive.h"

#include <QDir>

#include "formula/engine/storage/formula_store.h"
#include "foundation/archive/zip_reader.h"
#include "foundation/archive/zip_writer.h"
#include "foundation/system/replace_file_set.h"
#include "platform/base/property_list.h"
#include "sessions/watchlists/group_index.h"
#include "sessions/watchlists/list_text.h"

namespace {

constexpr std::size_t kMostArchivedFiles = 10'000, kMostArchivedBytes = 16 << 20;

bool isPriceFileName(const QString& name) { return name.endsWith(".blkdict"); }

// Longer files would freeze the window at every start, and longer formulas wouldn't be read there.
std::size_t longestOf(const QString& name) {
  // The index may have 1,000 * 120 = 120,000 bytes, a list 1 MiB, and other files the whole budget
  // of 16 MiB.
  constexpr std::size_t kMostGroups = 1'000, kGroupSize = 120;
  if (name.toStdString() == watchlists::kIndexFile) return kMostGroups * kGroupSize;
  return name.endsWith(".blk") ? 1 << 20 : kMostArchivedBytes;
}

// The usable part of a damaged file; nothing when the file is undamaged.
std::optional<std::string> remainsIfDamaged(const QString& name, const std::string& content) {
  // Formulas are passed over here; `restoreFormulas` checks them itself.
  if (name == kUserFormulaFile) return std::nullopt;
  if (isPriceFileName(name)) {
    if (PropertyList::parse(QByteArray::fromStdString(content)).isValid()) return std::nullopt;
    return PropertyList::toXml(QVariantMap()).toStdString();
  }
  if (name.toStdString() == watchlists::kIndexFile) {
    const watchlists::ParsedIndex index = watchlists::parseIndex(content);
    return index.isDamaged ? std::optional(watchlists::indexBytes(index.groups)) : std::nullopt;
  }
  const watchlists::ParsedList list = watchlists::parseList(content);
  return list.isDamaged ? std::optional(watchlists::listText(list.entries)) : std::nullopt;
}

RestoreResult readBackup(const QString& archive, bool (*isWanted)(const QString&), foundation::FileSet& files) {
  CUnzipFileEx zip;
  if (!zip.Open(archive.toStdString()) || zip.Entries().size() > kMostArchivedFiles) return RestoreResult::damaged;
  // One budget for all files: once 15.5 MiB have been read, a list may have only 0.5 MiB instead
  // of its own 1 MiB.
  std::size_t room = kMostArchivedBytes;
  bool hasData = false;  // an archive of added prices alone would only empty every list
  for (const ZipEntry& entry : zip.Entries()) {
    const QString name = QString::fromStdString(entry.name).replace(u'\\', u'/');
    // An absolute path, a ".." or a null character condemns the whole archive, while subfolders
    // and unwanted names are merely skipped. What gets past both lines is a plain file name, as
    // backslashes were turned into slashes before.
    if (name.startsWith(u'/') || name.split(u'/').contains("..") || name.contains(u'\0')) return RestoreResult::damaged;
    if (name.contains(u'/') || !isWanted(name)) continue;
    auto content = zip.ReadFile(entry.name, std::min(room, longestOf(name)));
    if (!content || remainsIfDamaged(name, *content)) return RestoreResult::damaged;
    room -= content->size();
    hasData |= !isPriceFileName(name);
    files[entry.name] = std::move(content);
  }
  return hasData ? RestoreResult::done : RestoreResult::nothingInIt;
}

RestoreResult putInPlace(const foundation::FileSet& files, const QString& folder) {
  return foundation::replaceFileSet(folder.toStdString(), files) ? RestoreResult::done : RestoreResult::cannotWrite;
}

}  // namespace

bool isListFileName(const QString& name) {
  const auto endsFirstWith = [&](QLatin1String end) {
    // The ending may occur just once: "a.blk" passes, but in "a.blk.blk" it is first found at 1
    // and not at 9 - 4 = 5.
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
    const std::string content = file.open(QIODevice::ReadOnly) ? file.readAll().toStdString() : std::string();
    // A file that can't be opened or read leaves an error behind and stops the backup; otherwise
    // its empty content would be stored as if the list were empty.
    if (file.error() != QFile::NoError ||
        !zip.add(name.toStdString(), remainsIfDamaged(name, content).value_or(content)))
      return BackupResult::cannotAdd;
  }
  return zip.finish() ? BackupResult::done : BackupResult::cannotAdd;
}

RestoreResult restoreStockLists(const QString& archive, const QString& folder) {
  foundation::FileSet files;
  const RestoreResult result = readBackup(archive, isListFileName, files);
  if (result != RestoreResult::done) return result;
  // List files that the archive lacks join the set without content, which removes them;
  // `try_emplace` leaves those from the archive alone. With a.blk in the archive, and a.blk and
  // b.blk in the folder, only b.blk is added here.
  for (const QString& name : listFilesIn(folder)) files.try_emplace(name.toStdString(), std::nullopt);
  return putInPlace(files, folder);
}

RestoreResult restoreFormulas(const QString& archive, const QString& folder) {
  foundation::FileSet files;
  const RestoreResult result = readBackup(
      archive, [](const QString& name) { return name == kUserFormulaFile; }, files);
  if (result != RestoreResult::done) return result;
  // The set has exactly one file here: `readBackup` was told to want no other name, and `done`
  // means that it was found.
  const auto formulas = formula::readFormulas(*files.begin()->second);
  const bool isSound =
      formulas && formulas->isComplete && formulas->formulas.size() <= CMainCalcInterface::kMostUserFormulas;
  return isSound ? putInPlace(files, folder) : RestoreResult::damaged;
}
