#include "foundation/config/keys.h"

#include "foundation/config/ini/ini_cache.h"
#include "foundation/system/directories.h"

namespace foundation {

Keys::Keys() {
  // Never from `updates`: no package may bring keys, under whatever name.
  file_ = readIni(appDirectories().home() + "/syscfg/keys.ini");
}

std::optional<std::string> Keys::find(std::string_view name) const { return find("Keys", name); }

std::optional<std::string> Keys::find(std::string_view section, std::string_view name) const {
  auto value = file_->rawValue(section, name);  // a quotation mark belongs to the key
  return value && !value->empty() ? value : std::nullopt;
}

}  // namespace foundation
