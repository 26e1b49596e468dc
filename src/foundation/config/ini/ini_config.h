// Configuration in an INI file. Nothing is kept in memory: every access reads the file as it is, every change is
// written at once. A change of a read-only file fails.
#pragma once

#include <functional>
#include <memory>

#include "foundation/config/config_file.h"

namespace foundation {
class IniFile;
}

class CCfgINI : public vyr::mobile::ILocalCfg {
 public:
  CCfgINI(const std::string& path, vyr::mobile::CfgOptions options)
      : CCfgINI(vyr::mobile::CfgKind::ini, path, options) {}

 protected:
  CCfgINI(vyr::mobile::CfgKind kind, const std::string& path, vyr::mobile::CfgOptions options)
      : ILocalCfg(kind, path, options) {}

  std::optional<TClibStr> find(const Place& place) override;
  bool assign(const Place& place, std::string_view value, ValueKind kind) override;
  int countItems(const Place&) override { return 0; }
  int addItem(const Place& place) override;
  bool removeItem(const Place&) override { return false; }
  std::string content(foundation::CodePage encoding) override;
  bool replaceContent(std::string_view gbk) override;
  bool reload() override { return true; }
  bool save() override { return true; }
  bool clear() override { return false; }

 private:
  std::shared_ptr<const foundation::IniFile> file() const;
};
