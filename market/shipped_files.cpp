#include "market/shipped_files.h"

#include <filesystem>
#include <memory>
#include <optional>
#include <stdexcept>

#include "foundation/archive/zip_reader.h"
#include "foundation/config/ini/ini_file.h"
#include "foundation/config/keys.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"

namespace market {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kLongestFile = 1 << 20;

std::optional<std::string> inCheckout(std::string_view path) {
  std::error_code error;
  for (fs::path folder = fs::read_symlink("/proc/self/exe", error); folder.has_relative_path();) {
    folder = folder.parent_path();
    if (const fs::path file = folder / "resources/home" / path; fs::exists(file, error)) return file;
  }
  return std::nullopt;
}

std::optional<std::string> inInstalledArchive(std::string_view path) {
  CUnzipFile archive;
  if (!archive.Open(foundation::appDirectories().resources() + "/home.zip")) return std::nullopt;
  return archive.ReadFile("home/" + std::string(path), kLongestFile);
}

}  // namespace

std::string shippedFile(std::string_view path) {
  std::optional<std::string> file = foundation::homeFile(path);
  if (!file) file = inCheckout(path);
  const auto content = file ? foundation::readFile(*file, kLongestFile) : inInstalledArchive(path);
  if (!content) throw std::runtime_error("there is no shipped file " + std::string(path));
  return *content;
}

std::string shippedKey(std::string_view name) {
  const foundation::Keys keys(std::make_shared<const foundation::IniFile>(shippedFile("syscfg/keys.ini")));
  const auto key = keys.find(name);
  if (!key) throw std::runtime_error("syscfg/keys.ini has no " + std::string(name));
  return *key;
}

}  // namespace market
