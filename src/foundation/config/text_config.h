// A file as one text, which may be enciphered. It has no values: all of them read as empty, and none can be set.
#pragma once

#include "foundation/config/ini/ini_config.h"

class CCfgOther : public CCfgINI {
 public:
  CCfgOther(const std::string& path, vyr::mobile::CfgOptions options)
      : CCfgINI(vyr::mobile::CfgKind::other, path, options) {}

 private:
  std::optional<TClibStr> find(const Place&) override { return TClibStr(); }
  bool assign(const Place&, std::string_view, ValueKind) override { return false; }
};
