// Packages on this machine: the downloaded files, their installation below `updates`, and a record for each module in
// the section "Upgrade" of datacache.json.
//
//   "AlreadyDownLen", "FileLen", "Hash"                       of the download, after every chunk
//   "FileName", "URLType", "DownCPLTime", "CurMD5"            of what is installed
//   "CurFrameworkVer"                                         of a single package
//
// Texts are GBK, paths on the disk UTF-8. One thread at a time.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "foundation/config/json/json_value.h"
#include "sessions/core.h"

namespace packages {

inline constexpr int kMandatory = 1, kSecondPart = 2;  // "UpType"
inline constexpr int kOverHttp = 2;                    // "URLType"

enum class Installation { keep = 0, unzip = 1, copy = 2 };  // other numbers keep, too

struct Package {
  std::string module;
  std::string path;  // its name at the server, or its address
  std::string unzipPath{};
  std::string md5{};   // what the file must have; empty while nobody has said
  std::string hash{};  // tells one version's bytes from another's: the digest, or the entity tag
  std::uint32_t size = 0;
  int updateType = kMandatory;
  int urlType = 0;
  Installation installation = Installation::keep;
};

class PackageStore {
 public:
  explicit PackageStore(vyr::mobile::IAppCore& core) : core_(core) {}

  // --- downloading ---

  // Empty for a name that is none of a file.
  std::string fileOf(const std::string& path) const;
  // How much of this very version is here. What is of another one is deleted.
  std::uint32_t heldBytes(const Package& package);
  // Whatever the file held from `offset` on is gone.
  [[nodiscard]] bool write(const Package& package, std::uint32_t offset, std::string_view bytes);
  bool hasItsDigest(const Package& package) const;
  void discard(const Package& package);

  // --- installing ---

  // On a failure the module keeps its former digest, and is offered again. The first package with web pages brings the
  // shipped pages to `updates` too.
  [[nodiscard]] bool install(const Package& package);
  void noteSinglePackage(const Package& package);

  // --- what is installed ---

  // "module,digest;" for each. Only the 30 latest records are kept.
  std::string moduleList();
  std::string frameworkVersion();
  // What the downloaded upgrade.json has and this machine lacks, the mandatory ones first. Nothing when it names no
  // module for this device.
  std::optional<std::vector<Package>> dueOfList();

 private:
  std::vector<JsonHandle> latestRecords();
  bool place(const Package& package);
  void noteInstalled(const Package& package);

  vyr::mobile::IAppCore& core_;
};

bool isMd5Text(std::string_view text);
bool namesArchive(std::string_view name);

}  // namespace packages
