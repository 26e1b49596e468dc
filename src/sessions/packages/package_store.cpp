#include "sessions/packages/package_store.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>

#include "crypto/digest/md5.h"
#include "crypto/hex.h"
#include "foundation/archive/zip_extract.h"
#include "foundation/archive/zip_reader.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/system/safe_path.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "sessions/messages/json_object.h"
#include "sessions/service_jobs.h"

namespace packages {
namespace {

namespace fs = std::filesystem;
using vyr::mobile::ILocalCfg;

constexpr std::size_t kMostRecords = 30, kLongestModuleList = 8191;
constexpr std::int64_t kRecentSeconds = 17999;

// A slash would make it a section inside another one.
std::string sectionOf(std::string module) {
  std::ranges::replace(module, '/', '|');
  return "Upgrade/" + module;
}

std::int64_t numberOf(const JsonHandle& object, std::string_view key) { return clibAtol(clibJsonGetText(object, key)); }

std::string digestOfFile(const std::string& path) {
  const auto content = foundation::readFile(path);
  return content ? MD5HexOfString(*content) : "";
}

// Relative to the tree; empty for its top.
std::string folderInTree(const std::string& unzipPath) {
  std::string below = clibMultiByteToUtf8(unzipPath);
  std::ranges::replace(below, '\\', '/');
  below = fs::path(below).relative_path().lexically_normal();
  if (below.ends_with('/')) below.pop_back();
  return below == "." ? "" : below;
}

// Empty when it would lie outside.
std::string targetFolder(const std::string& unzipPath) {
  const std::string root = foundation::appDirectories().updates(), below = folderInTree(unzipPath);
  return below.empty() ? root : foundation::pathBelow(root, below).value_or("");
}

// What an installation of this downloaded file writes, relative to the tree.
std::vector<std::string> pathsInTree(const Package& package, const std::string& file) {
  const fs::path folder = folderInTree(package.unzipPath);
  if (package.installation == Installation::copy) return {folder / fs::path(file).filename()};
  std::vector<std::string> paths;
  if (CUnzipFileEx archive; archive.Open(file))
    for (const ZipEntry& entry : archive.Entries()) paths.push_back((folder / entry.name).lexically_normal());
  return paths;
}

bool isOfPages(const std::string& path) { return path.starts_with("webApp/"); }

// Pages name their scripts and styles by relative addresses, so new ones need all the shipped ones beside them. The
// folder appears whole or not at all.
bool copyShippedPages() {
  const foundation::AppDirectories& folders = foundation::appDirectories();
  const std::string pages = folders.updates("webApp"), unfinished = folders.updates(".webApp");
  std::error_code error;
  if (fs::exists(pages, error)) return true;
  fs::remove_all(unfinished, error);
  fs::copy(folders.home() + "/webApp", unfinished, fs::copy_options::recursive, error);
  if (!error) fs::rename(unfinished, pages, error);
  return !error;
}

// The user's proxy stands only in the memory of the server list, which a package may replace.
class KeptProxy {
 public:
  explicit KeptProxy(ILocalCfg& list) {
    if (list.GetInt(kElement, "Type") == 0) return;
    for (const char* key : {"Type", "Server", "Port", "Authorization", "Username", "Password"})
      attributes_.emplace_back(key, list.GetString(kElement, key));
  }
  void putInto(ILocalCfg& list) const {
    for (const auto& [key, value] : attributes_) list.SetString(kElement, key, value);
  }

 private:
  static constexpr std::string_view kElement = "TAEngine/Proxy";
  std::vector<std::pair<const char*, TClibStr>> attributes_;
};

bool copyPackage(const std::string& file, const std::string& folder) {
  const fs::path name = fs::path(file).filename();
  if (!CopyFile(file, folder / name, false)) return false;
  if (!equalsIgnoringCase(name.extension().native(), ".zip")) return true;
  const messages::JsonObject setting{{"CurUseName", vyr::mobile::gbkOf(name.native())}};
  return foundation::replaceFile(folder + "/loadsetting.json", clibMultiByteToUtf8(setting.json())) ==
         foundation::ReplaceResult::done;
}

bool namesServerList(std::string_view module) {
  constexpr std::string_view kWord = "ulmex";
  for (; module.size() >= kWord.size(); module.remove_prefix(1))
    if (equalsIgnoringCase(module.substr(0, kWord.size()), kWord)) return true;
  return false;
}

}  // namespace

bool isMd5Text(std::string_view text) { return text.size() == 32 && crypto::bytesFromHex(text); }
bool namesArchive(std::string_view name) { return name.find(".zip") != name.npos || name.find(".ZIP") != name.npos; }

// --- downloading ---

std::string PackageStore::fileOf(const std::string& path) const {
  const std::string name = clibMultiByteToUtf8(path.substr(path.rfind('/') + 1));
  return foundation::isSafeName(name) ? core_.GetAppInfo().GetDownloadPath() + name : "";
}

std::uint32_t PackageStore::heldBytes(const Package& package) {
  const auto records = core_.GetDataCacheCfg();
  const std::string section = sectionOf(package.module);
  const auto held = std::uint32_t(records->GetInt(section, "AlreadyDownLen"));
  std::error_code missing;
  const std::uintmax_t size = fs::file_size(fileOf(package.path), missing);
  const bool isSame = !package.hash.empty() && equalsIgnoringCase(records->GetString(section, "Hash"), package.hash) &&
                      std::uint32_t(records->GetInt(section, "FileLen")) == package.size;
  if (isSame && !missing && held <= package.size && (held == package.size ? size == held : size >= held)) return held;
  discard(package);
  return 0;
}

bool PackageStore::write(const Package& package, std::uint32_t offset, std::string_view bytes) {
  const std::string path = fileOf(package.path);
  std::error_code error;
  if (offset > 0) fs::resize_file(path, offset, error);
  std::ofstream file(path, std::ios::binary | (offset > 0 ? std::ios::app : std::ios::trunc));
  if (error || !file.write(bytes.data(), std::streamsize(bytes.size())).flush()) return false;
  const auto records = core_.GetDataCacheCfg();
  const std::string section = sectionOf(package.module);
  records->SetInt(section, "AlreadyDownLen", int(offset + bytes.size()));
  records->SetInt(section, "FileLen", int(package.size));
  records->SetString(section, "Hash", package.hash, ILocalCfg::kNoIndex, true);
  return true;
}

bool PackageStore::hasItsDigest(const Package& package) const {
  return equalsIgnoringCase(digestOfFile(fileOf(package.path)), package.md5);
}

void PackageStore::discard(const Package& package) {
  std::error_code ignored;
  fs::remove(fileOf(package.path), ignored);
  const auto records = core_.GetDataCacheCfg();
  const std::string section = sectionOf(package.module);
  if (records->GetInt(section, "AlreadyDownLen") == 0) return;
  records->SetInt(section, "AlreadyDownLen", 0);
  records->SetString(section, "Hash", "", ILocalCfg::kNoIndex, true);
}

// --- installing ---

bool PackageStore::install(const Package& package) {
  const auto records = core_.GetDataCacheCfg();
  records->SetString(sectionOf(package.module), "FileName", package.path);
  records->SetInt(sectionOf(package.module), "URLType", package.urlType);
  if (!place(package)) return false;
  noteInstalled(package);
  return true;
}

bool PackageStore::place(const Package& package) {
  if (package.installation != Installation::unzip && package.installation != Installation::copy) return true;
  const std::string file = fileOf(package.path), folder = targetFolder(package.unzipPath);
  if (folder.empty()) return false;
  // Before the folder is made, which may be one of the pages.
  if (isOfPages(folderInTree(package.unzipPath) + '/') || std::ranges::any_of(pathsInTree(package, file), isOfPages))
    if (!copyShippedPages()) return false;
  if (!clibCreateDirectories(folder + '/')) return false;

  const KeptProxy proxy(*core_.GetUlmexCfg());
  const bool isArchive = package.installation == Installation::unzip;
  const bool isPlaced = isArchive ? clibUnzipToDirectory(file, folder) : copyPackage(file, folder);
  const bool bringsServers = isPlaced && isArchive && namesServerList(package.module);
  if (bringsServers) core_.GetUlmexCfg()->Reload();
  proxy.putInto(*core_.GetUlmexCfg());
  if (bringsServers) core_.ReloadServerList();
  return isPlaced;
}

void PackageStore::noteSinglePackage(const Package& package) {
  core_.GetDataCacheCfg()->SetString(sectionOf(package.module), "CurFrameworkVer", package.hash);
  noteInstalled(package);
}

void PackageStore::noteInstalled(const Package& package) {
  const auto records = core_.GetDataCacheCfg();
  const std::string section = sectionOf(package.module);
  records->SetString(section, "DownCPLTime", std::to_string(std::time(nullptr)));
  records->SetString(section, "CurMD5", package.md5.empty() ? package.hash : package.md5, ILocalCfg::kNoIndex, true);
}

// --- what is installed ---

// Others write to the same file at any time, so a record is emptied in place; an empty one counts as missing.
std::vector<JsonHandle> PackageStore::latestRecords() {
  const auto file = core_.GetDataCacheCfg();
  const JsonHandle section = clibJsonGetChild(clibJsonParseText(file->GetText()), "Upgrade");
  std::vector<JsonHandle> records;
  std::ranges::copy_if(clibJsonChildren(section), std::back_inserter(records), clibJsonGetCount);
  if (records.size() <= kMostRecords) return records;

  std::ranges::reverse(records);
  std::ranges::stable_sort(records, std::greater(), [](const JsonHandle& one) { return numberOf(one, "DownCPLTime"); });
  std::vector<JsonHandle> kept;
  for (const JsonHandle& record : records) {
    const bool isFetchedArchive =
        namesArchive(clibJsonGetKey(record)) && numberOf(record, "FileLen") == numberOf(record, "AlreadyDownLen");
    if (kept.size() < kMostRecords && !isFetchedArchive)
      kept.push_back(record);
    else
      file->RemoveItem("Upgrade", clibJsonGetKey(record));
  }
  file->Save();
  return kept;
}

std::string PackageStore::moduleList() {
  std::string list;
  for (const JsonHandle& record : latestRecords()) {
    const std::string module(clibJsonGetKey(record).view());
    if (module == core_.GetDeviceName()) continue;
    std::string digest = clibJsonGetText(record, "CurMD5");
    const bool isRecent = std::time(nullptr) - numberOf(record, "DownCPLTime") <= kRecentSeconds;
    if (isRecent && !clibFileExists(fileOf(clibJsonGetText(record, "FileName")))) {
      digest.clear();
      core_.GetDataCacheCfg()->SetString(sectionOf(module), "CurMD5", "");
    }
    if (const std::string entry = module + ',' + digest + ';'; list.size() + entry.size() <= kLongestModuleList)
      list += entry;
  }
  return list;
}

std::string PackageStore::frameworkVersion() {
  const TClibStr version = core_.GetDataCacheCfg()->GetString(sectionOf(core_.GetDeviceName()), "CurFrameworkVer");
  return std::string(foundation::leftGbk(version, 15));
}

std::optional<std::vector<Package>> PackageStore::dueOfList() {
  const JsonHandle list = clibJsonParseText(foundation::readFile(fileOf("upgrade.json")).value_or(""));
  const JsonHandle modules = clibJsonGetChild(clibJsonGetChild(list, core_.GetDeviceName()), "SubMM");
  if (clibJsonGetCount(modules) == 0) return std::nullopt;
  const auto records = core_.GetDataCacheCfg();
  std::vector<Package> due;
  for (const int type : {kMandatory, kSecondPart})
    for (const JsonHandle& module : clibJsonChildren(modules)) {
      if (numberOf(module, "UPType") != type) continue;
      const Package package{.module = std::string(clibJsonGetKey(module).view()),
                            .path = clibJsonGetText(module, "FName"),
                            .unzipPath = clibJsonGetText(module, "UnZipPath"),
                            .md5 = clibJsonGetText(module, "MD5"),
                            .updateType = type,
                            .installation = Installation::unzip};
      const TClibStr installed = records->GetString(sectionOf(package.module), "CurMD5");
      if (installed.view().empty() || !equalsIgnoringCase(installed, package.md5)) due.push_back(package);
    }
  return due;
}

}  // namespace packages
