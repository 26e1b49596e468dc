// "FileSecurityMagSvc": files of the shipped tree and of installed packages that may be stored enciphered.
//
//   "Public"/"FileSecurityList"   folders whose files lie on the disk
//   "Public"/"ZipPackageList"     folders whose files lie in FOLDER/FOLDER.zip, or in the archive that loadsetting.json
//                                 names as "CurUseName"
//
// The manifest.json of a folder or an archive says which files are enciphered: {"Public": {"DecryptRule": "js/*.js"}}.
// Their whole blocks of 8 bytes are under Blowfish, with the content of the file "Public"/"PkgSignPubKeyName" as key,
// or else `ResourceFileKey`. Any thread may ask.
//
//   Get "GetFile"  a path below the home folder  -> the content; nothing when it isn't served
#pragma once

#include <map>
#include <vector>

#include "foundation/archive/zip_reader.h"
#include "sessions/core.h"

class CFileSecurityMagSvc final : public CDataServiceBase {
 public:
  CFileSecurityMagSvc(const std::shared_ptr<vyr::mobile::IMBClient>& client, vyr::mobile::IAppCore& core);

  std::optional<std::string> GetFile(std::string_view path);
  vyr::Values Get(std::string_view key, const vyr::Values& arguments = {}) override;

 private:
  using Texts = std::vector<std::string>;
  struct Package {
    CUnzipFileEx archive;
    Texts rules;
  };

  std::optional<std::string> fromPackage(const std::string& archive, const std::string& entry);
  std::optional<std::string> fromFolder(const std::string& folder, const std::string& path);
  std::optional<std::string> inClear(std::optional<std::string> stored, const Texts& rules,
                                     std::string_view path) const;

  const Texts secureRoots_, packageRoots_;
  const std::string key_;
  std::mutex filesLock_;  // guards all below
  std::map<std::string, Package> packages_;
  std::map<std::string, Texts> folderRules_;
};
