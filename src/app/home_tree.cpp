#include "app/home_tree.h"

#include <array>
#include <filesystem>

#include "crypto/digest/md5.h"
#include "foundation/archive/zip_extract.h"
#include "foundation/diagnostics/diagnostic_log.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/system/replace_file_set.h"
#include "platform/base/property_list.h"

namespace fs = std::filesystem;

namespace {

constexpr std::array<std::pair<QLatin1String, const char*>, 4> kCheckedFiles = {{
    {QLatin1String("md5_hqconfig"), "syscfg/UIConfig.xml"},
    {QLatin1String("md5_domain2"), "config/domaincol2.xml"},
    {QLatin1String("md5_hqzone2"), "config/hqzoneinfo2.xml"},
    {QLatin1String("md5_syscfg"), "syscfg.json"},
}};

constexpr QLatin1String kVersionText("CFBundleShortVersionString"), kBuild("CFBundleVersion");
constexpr QLatin1String kArchiveDigest("md5_archive");

QString digestOf(const fs::path& file) {
  const auto content = foundation::readFile(file);
  return content ? QString::fromStdString(MD5HexOfString(*content)) : QString();
}

QVariantMap recordOf(const fs::path& tree, const ProgramVersion& version) {
  QVariantMap record{{kVersionText, version.text}, {kBuild, version.build}};
  for (const auto& [key, file] : kCheckedFiles) record[key] = digestOf(tree / file);
  return record;
}

fs::path versionFile(const fs::path& tree) { return tree / "syscfg/version.plist"; }

QVariantMap storedRecordOf(const fs::path& tree) {
  return PropertyList::parse(QByteArray::fromStdString(foundation::readFile(versionFile(tree)).value_or(""))).toMap();
}

bool isOfSameVersion(const fs::path& tree, const fs::path& other) {
  const QVariantMap a = storedRecordOf(tree), b = storedRecordOf(other);
  return a[kVersionText] == b[kVersionText] && a[kBuild] == b[kBuild];
}

// Two builds of one version may ship different trees. Without an archive, the existing tree is accepted.
bool comesFrom(const fs::path& tree, const std::string& archive) {
  const QString digest = digestOf(archive);
  return digest.isEmpty() || storedRecordOf(tree).value(kArchiveDigest).toString() == digest;
}

// A tree is valid only if its version record matches and the files named there are present.
bool isComplete(const fs::path& tree, const ProgramVersion& version) {
  const QVariantMap found = storedRecordOf(tree);
  const QVariantMap expected = recordOf(tree, version);
  for (const auto& [key, value] : expected.asKeyValueRange())
    if (value.toString().isEmpty() || found.value(key).toString() != value.toString()) return false;
  return true;
}

// Unpacks into `fresh`, with its record; false when the archive, the disk or a file that must be there fails.
bool unpack(const std::string& archive, const fs::path& fresh, const ProgramVersion& version) {
  const fs::path tree = fresh / "home";
  if (foundation::unzipToNewFolder(archive, fresh) != foundation::UnzipResult::done) return false;
  std::error_code error;
  fs::permissions(tree / "syscfg/keys.ini", fs::perms::owner_read | fs::perms::owner_write, error);
  if (!error) fs::permissions(tree, fs::perms::owner_all, error);
  // The version record marks the tree as complete, so it must not reach the disk before the files.
  if (error || !foundation::flushFilesBelow(tree)) return false;
  QVariantMap record = recordOf(tree, version);
  record[kArchiveDigest] = digestOf(archive);
  if (!PropertyList::write(QString::fromStdString(versionFile(tree)), record)) return false;
  return isComplete(tree, version);
}

// The only moment without a tree lies between the two renames; the next start then finds `fresh` and finishes.
bool putIntoPlace(const fs::path& fresh, const foundation::AppDirectories& directories) {
  const fs::path home = directories.home(), old = home.string() + ".old";
  std::error_code error;
  // What was installed for another version may not fit this one.
  if (!isOfSameVersion(home, fresh / "home")) clibEmptyDirectory(directories.updates());
  fs::remove_all(old, error);
  if (fs::exists(fs::symlink_status(home))) {
    fs::rename(home, old, error);
    if (error) return false;
  }
  fs::rename(fresh / "home", home, error);
  if (error) {
    std::error_code ignored;
    fs::rename(old, home, ignored);
    return false;
  }
  fs::remove_all(old, error);
  fs::remove_all(fresh, error);
  return true;
}

}  // namespace

HomeTreeState prepareHomeTree(const foundation::AppDirectories& directories, const ProgramVersion& version) {
  const fs::path home = directories.home();
  const fs::path fresh = home.string() + ".new";
  std::error_code error;

  fs::create_directories(home.parent_path(), error);
  fs::permissions(home.parent_path(), fs::perms::owner_all, error);
  for (const std::string& folder : {directories.user(), directories.config(), directories.cache()})
    foundation::removeUnfinishedFiles(folder);
  foundation::undoUnfinishedFileSets(directories.user());

  if (!fs::exists(home) && isComplete(fresh / "home", version) && putIntoPlace(fresh, directories))
    return HomeTreeState::renewed;
  fs::remove_all(fresh, error);
  if (fs::exists(home)) fs::remove_all(home.string() + ".old", error);

  const std::string archive = directories.resources() + "/home.zip";
  if (isComplete(home, version) && comesFrom(home, archive)) return HomeTreeState::ready;
  if (unpack(archive, fresh, version) && putIntoPlace(fresh, directories)) return HomeTreeState::renewed;
  fs::remove_all(fresh, error);
  clibSafeVCRTLog("The program's files could not be unpacked from %s\n", archive.c_str());
  return fs::exists(home / kCheckedFiles[0].second) ? HomeTreeState::keptOld : HomeTreeState::missing;
}
