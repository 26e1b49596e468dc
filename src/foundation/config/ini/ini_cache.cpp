#include "foundation/config/ini/ini_cache.h"

#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>

#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/path_texts.h"
#include "foundation/system/replace_file.h"

using foundation::IniFile;

namespace {

constexpr std::size_t kKeptFiles = 10;

// Where a file is written.
std::string ownPath(const std::string& file) {
  return file.starts_with('/') ? file : foundation::appDirectories().config(file);
}

// Where a file is read: the shipped one stands in for one that nobody has changed yet.
std::string readPath(const std::string& file) {
  const std::string own = ownPath(file);
  if (file.starts_with('/') || clibFileExists(own)) return own;
  return foundation::homeFile(file).value_or(own);
}

std::string nameOf(const char* file) { return file ? file : "win.ini"; }

int copyText(std::string_view text, char* buffer, unsigned size) {
  std::size_t count = std::min<std::size_t>(text.size(), size - 1);
  const auto isInsideCharacter = [&] { return count < text.size() && (text[count] & 0xC0) == 0x80; };
  while (count > 0 && isInsideCharacter()) --count;
  std::memcpy(buffer, text.data(), count);
  buffer[count] = '\0';
  return static_cast<int>(count);
}

int copyNames(const std::vector<std::string>& names, char* buffer, unsigned size) {
  if (size == 1) return copyText("", buffer, size);
  std::string list;
  for (const std::string& name : names) list.append(name).push_back('\0');
  if (list.size() + 1 > size) list.resize(size - 2);
  std::memcpy(buffer, list.data(), list.size());
  std::memset(buffer + list.size(), 0, std::min<std::size_t>(size - list.size(), 2));
  return static_cast<int>(list.size());
}

std::string_view withoutBlanksAtEnd(std::string_view text) {
  while (text.size() > 1 && text.back() == ' ') text.remove_suffix(1);
  return text;
}

// Old editors end a file with 0x1A.
bool isNoText(std::string_view content) {
  return std::ranges::any_of(content, [](unsigned char byte) { return byte < '\t' || (byte > '\r' && byte < 0x1A); });
}

// What a damaged file still tells.
std::string linesOfText(std::string_view content) {
  std::string text;
  while (!content.empty()) {
    const std::string_view line = content.substr(0, std::min(content.find('\n'), content.size() - 1) + 1);
    if (!isNoText(line)) text += line;
    content.remove_prefix(line.size());
  }
  return text;
}

}  // namespace

CProfileAccess& CProfileAccess::shared() {
  static CProfileAccess cache;
  return cache;
}

bool CProfileAccess::stampOf(const std::string& path, Stamp& stamp) {
  struct stat state {};
  if (stat(path.c_str(), &state) != 0) return false;
  stamp = {state.st_mtim.tv_sec * 1'000'000'000 + state.st_mtim.tv_nsec, state.st_size, state.st_ino};
  return true;
}

std::shared_ptr<const IniFile> CProfileAccess::GetProfile(const std::string& file) {
  const std::string path = readPath(file);
  const std::lock_guard hold(lock_);
  const auto content = load(path);
  return content ? content : std::make_shared<const IniFile>();
}

// Null when the file can't be read.
std::shared_ptr<const IniFile> CProfileAccess::load(const std::string& path) {
  const auto known = std::find_if(profiles_.begin(), profiles_.end(), [&](const Profile& p) { return p.path == path; });
  Stamp stamp;
  const bool exists = stampOf(path, stamp);
  if (known != profiles_.end()) {
    if (exists && known->stamp == stamp) {
      profiles_.splice(profiles_.begin(), profiles_, known);
      return known->content;
    }
    profiles_.erase(known);
  }
  const auto text = exists ? foundation::readFile(path) : std::nullopt;
  if (!text) return nullptr;
  profiles_.push_front({path, stamp, std::make_shared<const IniFile>(*text)});
  if (profiles_.size() > kKeptFiles) profiles_.pop_back();
  return profiles_.front().content;
}

bool CProfileAccess::change(const std::string& file, const std::function<bool(IniFile&)>& change) {
  const std::string source = readPath(file);
  const std::string target = ownPath(file);
  const std::lock_guard hold(lock_);
  const auto before = load(source);
  if (!before && clibFileExists(source)) return false;  // never overwrite what can't be read

  const bool isDamaged = before && source == target && isNoText(before->content());
  IniFile content = isDamaged ? IniFile(linesOfText(before->content())) : before ? *before : IniFile();
  if (!change(content)) return false;
  const std::string text = content.content();
  if (text == (before ? before->content() : "")) return true;
  if (isDamaged && !foundation::setDamagedFileAside(target)) return false;
  clibCreateDirectories(clibGetParentDir(target), 0700);
  return foundation::replaceFile(target, text) == foundation::ReplaceResult::done;
}

int GetPrivateProfileString(const char* section, const char* key, const char* fallback, char* buffer, unsigned size,
                            const char* file) {
  if (!buffer || size == 0) return 0;
  const auto profile = foundation::readIni(nameOf(file));
  const std::string_view usual = fallback ? withoutBlanksAtEnd(fallback) : "";
  if (!section) return copyNames(profile->sections(), buffer, size);
  if (!key) {
    const auto keys = profile->keys(section);
    if (!keys.empty() || !*section) return copyNames(keys, buffer, size);
  }
  const auto value = key ? profile->value(section, key) : std::nullopt;
  return copyText(value ? *value : foundation::withoutQuotes(usual), buffer, size);
}

int GetPrivateProfileInt(const char* section, const char* key, int fallback, const char* file) {
  if (!section || !key) return fallback;
  const auto value = foundation::readIni(nameOf(file))->value(section, key);
  return value && !value->empty() ? std::atoi(value->c_str()) : fallback;
}

bool WritePrivateProfileString(const char* section, const char* key, const char* value, const char* file) {
  if (!section) return false;
  return CProfileAccess::shared().change(nameOf(file), [&](IniFile& profile) {
    if (key && value) return profile.set(section, key, value);
    if (key) profile.removeKey(section, key);
    if (!key) profile.removeSection(section);
    return true;
  });
}

bool WritePrivateProfileInt(const char* section, const char* key, int value, const char* file) {
  return WritePrivateProfileString(section, key, std::to_string(value).c_str(), file);
}
