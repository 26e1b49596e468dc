#include "sessions/packages/protected_files.h"

#include <algorithm>
#include <filesystem>

#include "crypto/cipher/blowfish.h"
#include "foundation/config/json/json_parser.h"
#include "foundation/config/keys.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/safe_path.h"
#include "foundation/text/fields.h"

using namespace vyr::mobile;

namespace {

constexpr int kUtf8Page = 65001;

// In UTF-8, without the empty ones; none when there are more than 15.
std::vector<std::string> commaList(std::string_view gbk) {
  std::vector<std::string> entries;
  for (const TClibStr& entry : clibSplitString(gbk, ',', {.most = 15}).value_or(std::vector<TClibStr>()))
    if (!entry.view().empty()) entries.push_back(clibMultiByteToUtf8(entry));
  return entries;
}

std::optional<std::string> readTreeFile(const std::string& path) {
  const auto found = foundation::homeFile(path);
  return found ? foundation::readFile(*found) : std::nullopt;
}

std::string resourceKey(IAppCore& core) {
  const std::string name = clibMultiByteToUtf8(core.GetSystemCfg()->GetString("Public", "PkgSignPubKeyName"));
  const std::string key = name.empty() ? "" : readTreeFile(name).value_or("");
  return key.empty() ? foundation::Keys().find("ResourceFileKey").value_or("") : key;
}

std::vector<std::string> rulesOfManifest(const std::optional<std::string>& manifest) {
  const JsonHandle root = clibJsonParseText(manifest.value_or(""));
  return commaList(clibJsonGetString(clibJsonGetChild(clibJsonGetChild(root, "Public"), "DecryptRule")));
}

// "PREFIX*.EXTENSION"; either may be missing.
bool fitsRule(std::string_view rule, std::string_view path) {
  const std::size_t star = std::min(rule.find('*'), rule.size());
  std::string_view extension = rule.substr(std::min(star + 1, rule.size()));
  extension = extension.substr(0, extension.find('*'));
  return path.starts_with(rule.substr(0, star)) &&
         (extension.empty() || equalsIgnoringCase(std::filesystem::path(path).extension().native(), extension));
}

// Without an anchor, dots and doubled slashes; empty for a path that doesn't begin with the root. A ".." never leaves
// it.
std::string pathInTree(std::string_view root, std::string_view given) {
  std::string path(given.substr(0, given.find('#')));
  std::ranges::replace(path, '\\', '/');
  if (!path.starts_with(root)) return {};
  path.erase(0, root.size());
  return std::filesystem::path("/" + path).lexically_normal().relative_path();
}

// `folder` ends with "/", or is empty.
std::optional<std::string> packageOfFolder(const std::string& folder) {
  std::string name = std::filesystem::path(folder).parent_path().filename().native() + ".zip";
  if (const auto setting = readTreeFile(folder + "loadsetting.json"))
    name =
        clibMultiByteToUtf8(clibJsonGetString(clibJsonGetChild(clibJsonParseText(*setting, kUtf8Page), "CurUseName")));
  return foundation::isSafeName(name) ? foundation::homeFile(folder + name) : std::nullopt;
}

}  // namespace

CFileSecurityMagSvc::CFileSecurityMagSvc(const std::shared_ptr<IMBClient>& client, IAppCore& core)
    : CDataServiceBase(client, core, "FileSecurityMagSvc", 0),
      secureRoots_(commaList(core.GetSystemCfg()->GetString("Public", "FileSecurityList"))),
      packageRoots_(commaList(core.GetSystemCfg()->GetString("Public", "ZipPackageList"))),
      key_(resourceKey(core)) {}

vyr::Values CFileSecurityMagSvc::Get(std::string_view key, const vyr::Values& arguments) {
  auto content = key == "GetFile" ? GetFile(vyr::textAt(arguments, 0)) : std::nullopt;
  return content ? vyr::Values{std::move(*content)} : vyr::Values{};
}

std::optional<std::string> CFileSecurityMagSvc::GetFile(std::string_view fullPath) {
  std::string path = pathInTree(core().GetHomePath(), fullPath);
  if (path.empty()) path = pathInTree(foundation::appDirectories().updates() + '/', fullPath);
  const auto holdsPath = [&](const std::string& root) { return path.starts_with(root); };
  if (std::ranges::any_of(packageRoots_, holdsPath))
    for (std::size_t slash = path.rfind('/'); slash != path.npos && slash > 0; slash = path.rfind('/', slash - 1))
      if (const auto archive = packageOfFolder(path.substr(0, slash + 1)))
        return fromPackage(*archive, path.substr(slash + 1));
  const auto root = std::ranges::find_if(secureRoots_, holdsPath);
  return root == secureRoots_.end() ? std::nullopt : fromFolder(*root, path);
}

std::optional<std::string> CFileSecurityMagSvc::fromPackage(const std::string& archive, const std::string& entry) {
  const std::lock_guard held(filesLock_);
  Package& package = packages_[archive];
  if (package.archive.IsClosed()) {
    if (!package.archive.Open(archive)) return std::nullopt;
    package.rules = rulesOfManifest(package.archive.ReadFile("manifest.json"));
  }
  return inClear(package.archive.ReadFile(entry), package.rules, entry);
}

std::optional<std::string> CFileSecurityMagSvc::fromFolder(const std::string& folder, const std::string& path) {
  std::unique_lock held(filesLock_);
  if (!folderRules_.contains(folder))
    folderRules_[folder] = rulesOfManifest(readTreeFile(std::filesystem::path(folder) / "manifest.json"));
  const Texts rules = folderRules_[folder];
  held.unlock();
  std::string_view below = std::string_view(path).substr(folder.size());
  if (below.starts_with('/')) below.remove_prefix(1);
  return inClear(readTreeFile(path), rules, below);
}

std::optional<std::string> CFileSecurityMagSvc::inClear(std::optional<std::string> stored, const Texts& rules,
                                                        std::string_view path) const {
  if (!stored || std::ranges::none_of(rules, [&](const std::string& rule) { return fitsRule(rule, path); }))
    return stored;
  std::string blocks = stored->substr(0, stored->size() / 8 * 8);
  if (!CBlowfish(key_).Decrypt(blocks)) return std::nullopt;
  return stored->replace(0, blocks.size(), blocks);
}
