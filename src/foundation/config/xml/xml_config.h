// Configuration in an XML file: sections are elements below the root element, keys their attributes.
#pragma once

#include <memory>

#include "foundation/config/config_file.h"
#include "foundation/config/xml/xml_path.h"

class CCfgXML : public CLocalCfgBase {
 public:
  CCfgXML(const std::string& path, vyr::mobile::CfgOptions options);

 private:
  std::optional<TClibStr> find(const Place& place) override;
  bool assign(const Place& place, std::string_view value, ValueKind kind) override;
  // For items the key names child elements of the section, not an attribute.
  int countItems(const Place& place) override;
  int addItem(const Place& place) override;
  bool removeItem(const Place& place) override;
  std::string content(foundation::CodePage encoding) override;
  bool parse(std::string_view text, foundation::CodePage encoding) override;
  bool clear() override;

  // Without `create` a missing element gives a reference that tests as false.
  CXMLItemRef element(const Place& place, bool create = false);

  // Not null once constructed; parse() exchanges it as a whole, which voids references into the
  // old tree.
  std::unique_ptr<CXMLPro> document_;
};
