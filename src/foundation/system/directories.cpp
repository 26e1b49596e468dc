#include "foundation/system/directories.h"

#include <strings.h>

#include <atomic>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <mutex>
#include <vector>

#include "foundation/system/files.h"
#include "foundation/system/safe_path.h"

namespace fs = std::filesystem;

namespace foundation {
namespace {

std::string variable(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

// The standard ignores relative paths in these variables.
std::string baseFolder(const char* name, const char* usual) {
  const std::string value = variable(name);
  return value.starts_with('/') ? value : variable("HOME") + usual;
}

// Beside an installed program; without an installation the build folder, which the program lies in.
std::string resourcesOfProgram() {
  std::error_code error;
  const fs::path program = fs::path(GetModuleFileName()).parent_path();
  const fs::path installed = program.parent_path() / "share/vyr";
  if (fs::exists(installed / "home.zip", error)) return installed;
  for (fs::path folder = program; folder.has_relative_path(); folder = folder.parent_path())
    if (fs::exists(folder / "CMakeCache.txt", error)) return folder;
  return installed;
}

// The path below `folder` as it is spelled on the disk, whatever the letter case of `path`.
std::optional<std::string> spelledOnDisk(const std::string& folder, std::string_view path) {
  const std::size_t slash = path.find('/');
  const std::string name(path.substr(0, slash));
  std::error_code error;
  for (const fs::directory_entry& entry : fs::directory_iterator(folder, error)) {
    const std::string found = entry.path().filename();
    if (strcasecmp(found.c_str(), name.c_str()) != 0) continue;
    if (slash == std::string_view::npos) return found;
    if (const auto rest = spelledOnDisk(entry.path(), path.substr(slash + 1))) return found + "/" + *rest;
  }
  return std::nullopt;
}

std::optional<std::string> existingBelow(const std::string& folder, std::string_view path) {
  std::error_code error;
  auto file = pathBelow(folder, path);
  return file && fs::exists(*file, error) ? file : std::nullopt;
}

struct CurrentDirectories {
  std::mutex lock;
  // Older ones stay: somebody may still hold them.
  std::vector<std::unique_ptr<const AppDirectories>> all;
  std::atomic<const AppDirectories*> current = nullptr;

  const AppDirectories& set(AppDirectories directories) {
    all.push_back(std::make_unique<const AppDirectories>(std::move(directories)));
    current = all.back().get();
    return *all.back();
  }
};

CurrentDirectories& currentDirectories() {
  static CurrentDirectories directories;
  return directories;
}

}  // namespace

AppDirectories AppDirectories::fromEnvironment() {
  const std::string resources = variable("VYR_RESOURCES");
  if (const std::string root = variable("VYR_ROOT"); !root.empty()) return below(fs::absolute(root), resources);

  AppDirectories result;
  const std::string data = baseFolder("XDG_DATA_HOME", "/.local/share") + "/vyr";
  result.home_ = data + "/home";
  result.user_ = data + "/user";
  result.updates_ = data + "/updates";
  result.config_ = baseFolder("XDG_CONFIG_HOME", "/.config") + "/vyr";
  result.cache_ = baseFolder("XDG_CACHE_HOME", "/.cache") + "/vyr";
  result.log_ = baseFolder("XDG_STATE_HOME", "/.local/state") + "/vyr/log";
  result.resources_ = resources.empty() ? resourcesOfProgram() : resources;
  return result;
}

AppDirectories AppDirectories::below(const std::string& root, const std::string& resources) {
  AppDirectories result;
  result.home_ = root + "/data/home";
  result.user_ = root + "/data/user";
  result.updates_ = root + "/data/updates";
  result.config_ = root + "/config";
  result.cache_ = root + "/cache";
  result.log_ = root + "/log";
  result.resources_ = resources.empty() ? resourcesOfProgram() : resources;
  return result;
}

std::string AppDirectories::place(const std::string& folder, std::string_view file) {
  clibCreateDirectories(folder, 0700);
  return file.empty() ? folder : folder + "/" + std::string(file);
}

std::optional<std::string> AppDirectories::homeFile(std::string_view path) const {
  for (const std::string& tree : {updates_, home_})
    if (auto exact = existingBelow(tree, path)) return exact;
  for (const std::string& tree : {updates_, home_})
    if (const auto spelled = spelledOnDisk(tree, path)) return existingBelow(tree, *spelled);
  return std::nullopt;
}

const AppDirectories& appDirectories() {
  CurrentDirectories& directories = currentDirectories();
  if (const AppDirectories* current = directories.current) return *current;
  const std::lock_guard hold(directories.lock);
  if (const AppDirectories* current = directories.current) return *current;
  return directories.set(AppDirectories::fromEnvironment());
}

void setAppDirectories(AppDirectories directories) {
  CurrentDirectories& current = currentDirectories();
  const std::lock_guard hold(current.lock);
  current.set(std::move(directories));
}

}  // namespace foundation
