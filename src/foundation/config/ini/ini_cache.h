// INI files on the disk, kept parsed: the ten files used last, read again when the disk changed.
//
// A relative name means a file of the program's `config` folder, and for reading a shipped one when there is none.
// All texts are UTF-8. Every operation may be called from any thread.
#pragma once

#include <functional>
#include <list>
#include <memory>
#include <mutex>
#include <string>

#include "foundation/config/ini/ini_file.h"

class CProfileAccess {
 public:
  // The cache of the process.
  static CProfileAccess& shared();

  // What the file holds now; empty when there is no such file. The result never changes.
  std::shared_ptr<const foundation::IniFile> GetProfile(const std::string& file);

  // Lets `change` work on the file's present content and replaces the file whole when something changed. The first
  // change of a shipped file makes a copy in `config`. False when `change` says so or the file can't be written.
  // `change` runs under the cache's lock: it looks at nothing but its argument.
  bool change(const std::string& file, const std::function<bool(foundation::IniFile&)>& change);

 private:
  struct Stamp {
    std::int64_t time = 0;  // nanoseconds
    std::int64_t size = 0;
    std::uint64_t node = 0;
    bool operator==(const Stamp&) const = default;
  };
  struct Profile {
    std::string path;
    Stamp stamp;
    std::shared_ptr<const foundation::IniFile> content;
  };
  static bool stampOf(const std::string& path, Stamp& stamp);
  std::shared_ptr<const foundation::IniFile> load(const std::string& path);

  std::mutex lock_;
  std::list<Profile> profiles_;  // the last used first
};

namespace foundation {

inline std::shared_ptr<const IniFile> readIni(const std::string& file) {
  return CProfileAccess::shared().GetProfile(file);
}

}  // namespace foundation

// Copies a value without its quotes, or `fallback` without the blanks at its end, cut to `size` - 1 bytes without
// splitting a character, and gives its length. Without a key it lists the names of the section's keys, without a
// section those of all sections: each ends with a zero byte and the list with another; what doesn't fit is cut, and
// the result is then `size` - 2.
int GetPrivateProfileString(const char* section, const char* key, const char* fallback, char* buffer, unsigned size,
                            const char* file);
// The digits at the value's start; 0 when it begins otherwise, `fallback` when there is none.
int GetPrivateProfileInt(const char* section, const char* key, int fallback, const char* file);
// Without a value it removes the key, without a key the whole section. The file is replaced before this returns.
bool WritePrivateProfileString(const char* section, const char* key, const char* value, const char* file);
bool WritePrivateProfileInt(const char* section, const char* key, int value, const char* file);
