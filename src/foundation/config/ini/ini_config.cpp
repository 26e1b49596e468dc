#include "foundation/config/ini/ini_config.h"

#include "foundation/config/ini/ini_cache.h"
#include "foundation/config/stored_text.h"
#include "foundation/text/encoding.h"

using foundation::IniFile;

// Enciphered files stay out of the cache, which knows only plain ones.
std::shared_ptr<const IniFile> CCfgINI::file() const {
  if (!options().enciphered) return CProfileAccess::shared().GetProfile(GetPath());
  return std::make_shared<IniFile>(foundation::readStoredText(GetPath(), true).text);
}

std::optional<TClibStr> CCfgINI::find(const Place& place) {
  const auto value = file()->value(clibMultiByteToUtf8(place.section), clibMultiByteToUtf8(place.key));
  if (!value) return std::nullopt;
  return clibUtf8ToMultiByte(*value);
}

bool CCfgINI::assign(const Place& place, std::string_view value, ValueKind) {
  if (options().readOnly) return false;
  const auto set = [&](IniFile& ini) {
    return ini.set(clibMultiByteToUtf8(place.section), clibMultiByteToUtf8(place.key), clibMultiByteToUtf8(value));
  };
  if (!options().enciphered) return CProfileAccess::shared().change(GetPath(), set);
  const foundation::StoredText stored = foundation::readStoredText(GetPath(), true);
  IniFile ini(stored.text);
  return !stored.isDamaged && set(ini) && foundation::writeStoredText(GetPath(), ini.content(), true);
}

int CCfgINI::addItem(const Place& place) {
  assign(place, {}, ValueKind::text);
  return 0;
}

std::string CCfgINI::content(foundation::CodePage encoding) {
  const std::string text = foundation::readStoredText(GetPath(), options().enciphered).text;
  return clibConvertText(text, foundation::encodingOf(text), encoding).value_or(text);
}

bool CCfgINI::replaceContent(std::string_view gbk) {
  return !options().readOnly && foundation::writeStoredText(GetPath(), clibMultiByteToUtf8(gbk), options().enciphered);
}
