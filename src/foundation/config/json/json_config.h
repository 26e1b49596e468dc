// Configuration in a JSON file: sections are objects below the root, "a/b", keys their members. "/" is the root itself,
// and so is a section of more than ten steps.
#pragma once

#include "foundation/config/config_file.h"
#include "foundation/config/json/json_parser.h"

class CCfgJson : public CLocalCfgBase {
 public:
  CCfgJson(vyr::mobile::CfgKind kind, const std::string& path, vyr::mobile::CfgOptions options);
  // Writes what was changed and not yet saved.
  ~CCfgJson() override;

 private:
  std::optional<TClibStr> find(const Place& place) override;
  bool assign(const Place& place, std::string_view value, ValueKind kind) override;
  int countItems(const Place& place) override;
  int addItem(const Place& place) override;
  int addArrayItem(const Place& place) override;
  bool removeItem(const Place& place) override;
  std::string content(foundation::CodePage encoding) override;
  bool parse(std::string_view text, foundation::CodePage encoding) override;
  // An empty file is an empty object, an empty text is none.
  bool replaceContent(std::string_view gbk) override { return !gbk.empty() && CLocalCfgBase::replaceContent(gbk); }
  bool reload() override;
  bool save() override;
  bool clear() override;

  JsonHandle sectionAt(std::string_view section, bool create = false);
  JsonHandle valueAt(const Place& place, bool create = false);

  CJson document_{JT_OBJECT};
};
