#include "sessions/packages/package_store.h"

#include <algorithm>
#include <ctime>
#include <filesystem>
#include <fstream>

#include "crypto/digest/md5.h"
#include "crypto/hex.h"
#include "foundation/archive/zip_extract.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/system/safe_path.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"
#include "sessions/cloud/sync_messages.h"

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

std::string textOf(const JsonHandle& object, std::string_view key) {
  return std::string(clibJsonGetString(clibJsonGetChild(object, key)).view());
}
std::int64_t numberOf(const JsonHandle& object, std::string_view key) { return clibAtol(textOf(object, key)); }

std::string digestOfFile(const std::string& path) {
  const auto content = foundation::readFile(path);
  return content ? MD5HexOfString(*content) : "";
}

// Empty when it would lie outside.
std::string targetFolder(const std::string& unzipPath) {
  const std::string root = foundation::appDirectories().updates();
  std::string below = clibMultiByteToUtf8(unzipPath);
  std::ranges::replace(below, '\\', '/');
  below = fs::path(below).relative_path().lexically_normal();
  if (below.ends_with('/')) below.pop_back();
  return below.empty() || below == "." ? root : foundation::pathBelow(root, below).value_or("");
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
  if (folder.empty() || !clibCreateDirectories(folder + '/')) return false;
  if (package.installation == Installation::unzip) {
    if (!clibUnzipToDirectory(file, folder)) return false;
    if (namesServerList(package.module)) {
      core_.GetUlmexCfg()->Reload();
      core_.ReloadServerList();
    }
    return true;
  }
  const fs::path name = fs::path(file).filename();
  if (!CopyFile(file, folder / name, false)) return false;
  if (!equalsIgnoringCase(name.extension().native(), ".zip")) return true;
  const cloud::JsonObject setting{{"CurUseName", vyr::mobile::gbkOf(name.native())}};
  return foundation::replaceFile(folder + "/loadsetting.json", clibMultiByteToUtf8(setting.json())) ==
         foundation::ReplaceResult::done;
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

// Others write to the same file at any time, so a record is emptied in its place, and an empty one is none.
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
    std::string digest = textOf(record, "CurMD5");
    const bool isRecent = std::time(nullptr) - numberOf(record, "DownCPLTime") <= kRecentSeconds;
    if (isRecent && !clibFileExists(fileOf(textOf(record, "FileName")))) {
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
                            .path = textOf(module, "FName"),
                            .unzipPath = textOf(module, "UnZipPath"),
                            .md5 = textOf(module, "MD5"),
                            .updateType = type,
                            .installation = Installation::unzip};
      if (!equalsIgnoringCase(records->GetString(sectionOf(package.module), "CurMD5"), package.md5))
        due.push_back(package);
    }
  return due;
}

}  // namespace packages
