// Every folder of the program. Nobody else asks the environment for a place.
//
//   home       the shipped tree, unpacked; never written after the unpacking
//   user       all that the user made: must survive everything
//   updates    installed packages, with the same relative paths as in `home`
//   config     what belongs to this machine: keys, identifiers, proxy, window places
//   cache      what can be fetched again; may be emptied at any time
//   log        logs
//   resources  home.zip
//
// home, user and updates lie in $XDG_DATA_HOME/vyr, config in $XDG_CONFIG_HOME/vyr, cache in $XDG_CACHE_HOME/vyr,
// log in $XDG_STATE_HOME/vyr/log. VYR_ROOT=/dir puts them into data/, config/, cache/ and log/ below that folder;
// VYR_RESOURCES=/dir names the last one.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace foundation {

class AppDirectories {
 public:
  static AppDirectories fromEnvironment();
  // As with VYR_ROOT.
  static AppDirectories below(const std::string& root, const std::string& resources = {});

  // Each gives the folder, or the path of a file in it, and makes the folder with mode 0700 when it is missing.
  std::string user(std::string_view file = {}) const { return place(user_, file); }
  std::string updates(std::string_view file = {}) const { return place(updates_, file); }
  std::string config(std::string_view file = {}) const { return place(config_, file); }
  std::string cache(std::string_view file = {}) const { return place(cache_, file); }
  std::string log(std::string_view file = {}) const { return place(log_, file); }

  // These are made by the unpacking and by the installation.
  const std::string& home() const { return home_; }
  const std::string& resources() const { return resources_; }

  // Finds a shipped file by its path in the tree, such as "config/mgrule.xml": an updated one first, and one whose
  // name differs only in letter case when there is no exact one. Nothing for a path that leads out of the tree.
  std::optional<std::string> homeFile(std::string_view path) const;

 private:
  static std::string place(const std::string& folder, std::string_view file);

  std::string home_, user_, updates_, config_, cache_, log_, resources_;
};

// The folders of this process: from the environment, unless others were set at the start.
const AppDirectories& appDirectories();
// For the start of the program and of a test, before anybody works with files.
void setAppDirectories(AppDirectories directories);

inline std::optional<std::string> homeFile(std::string_view path) { return appDirectories().homeFile(path); }

}  // namespace foundation

// The folders of identifier records and registry files, ending with "/": all of them lie in `config`.
inline std::string clibGetRootDir() { return foundation::appDirectories().config() + "/"; }
inline std::string clibGetSharedDir() { return clibGetRootDir(); }
