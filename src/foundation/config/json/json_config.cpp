#include "foundation/config/json/json_config.h"

#include "foundation/diagnostics/diagnostic_log.h"
#include "foundation/text/fields.h"
#include "foundation/text/numbers.h"

using vyr::mobile::CfgKind;

namespace {

constexpr std::size_t kMostSteps = 10;

// Looking into a null value would turn it into a container.
bool isMissing(const JsonHandle& value) { return clibJsonGetType(value) == JT_NULL; }

JsonHandle newContainer(JsonType type) { return clibJsonNewChild(nullptr, {}, type); }

}  // namespace

CCfgJson::CCfgJson(CfgKind kind, const std::string& path, vyr::mobile::CfgOptions options)
    : CLocalCfgBase(kind, path, options) {
  reload();
}

CCfgJson::~CCfgJson() {
  if (!save()) clibSafeVCRTLog("%s: changes couldn't be saved\n", GetPath().c_str());
}

JsonHandle CCfgJson::sectionAt(std::string_view section, bool create) {
  JsonHandle value = document_.root;
  const auto steps = clibSplitString(section, '/', {.most = kMostSteps});
  if (section == "/" || !steps) return value;
  for (const TClibStr& name : *steps) {
    if (!create && isMissing(value)) return nullptr;
    value = clibJsonGetChild(value, name, create);
  }
  return value;
}

JsonHandle CCfgJson::valueAt(const Place& place, bool create) {
  const JsonHandle section = sectionAt(place.section, create);
  if (!create && isMissing(section)) return nullptr;
  if (place.index == kNoIndex) return clibJsonGetChild(section, place.key, create);
  const JsonHandle row = clibJsonGetItem(section, place.index, create);
  return !create && isMissing(row) ? nullptr : clibJsonGetItem(row, int(clibAtol(place.key)), create);
}

std::optional<TClibStr> CCfgJson::find(const Place& place) {
  const JsonHandle value = valueAt(place);
  if (isMissing(value)) return std::nullopt;
  const TClibStr text = clibJsonGetString(value);
  return text == "null" || text == "<null>" ? TClibStr() : text;
}

bool CCfgJson::assign(const Place& place, std::string_view value, ValueKind kind) {
  const JsonHandle source = clibJsonNewString(TClibStr(value));
  if (kind == ValueKind::number) source->type = JT_NUMBER;
  return markModified(clibJsonAssign(valueAt(place, true), source));
}

int CCfgJson::countItems(const Place& place) { return clibJsonGetCount(valueAt(place)); }

int CCfgJson::addItem(const Place& place) {
  const JsonHandle section = sectionAt(place.section, true);
  markModified(clibJsonSetChild(section, place.key, newContainer(JT_OBJECT)));
  return clibJsonGetCount(section);
}

int CCfgJson::addArrayItem(const Place& place) {
  JsonHandle rows = sectionAt(place.section, true);
  if (clibJsonGetType(rows) != JT_ARRAY) {
    rows = clibJsonGetChild(rows, place.key, true);
    clibJsonAssign(rows, newContainer(JT_ARRAY));
  }
  markModified(clibJsonAddChild(rows, newContainer(JT_ARRAY)));
  return std::max(clibJsonGetCount(rows) - 1, 0);
}

bool CCfgJson::removeItem(const Place& place) {
  const JsonHandle value = valueAt(place);
  return value && markModified(clibJsonAssign(value, newContainer(place.index == kNoIndex ? JT_OBJECT : JT_ARRAY)));
}

std::string CCfgJson::content(foundation::CodePage encoding) {
  return document_.Write(JsonLayout::compact, encoding).value();
}

bool CCfgJson::parse(std::string_view text, foundation::CodePage encoding) {
  CJson document(JT_OBJECT);
  if (!text.empty() && text != "null") {
    if (!document.Parse(text, encoding)) return false;
    if (const JsonType type = clibJsonGetType(document.root); type != JT_OBJECT && type != JT_ARRAY) return false;
  }
  document_ = std::move(document);
  return true;
}

bool CCfgJson::reload() { return GetKind() == CfgKind::jsonInMemory || CLocalCfgBase::reload(); }

bool CCfgJson::save() { return GetKind() == CfgKind::jsonInMemory || CLocalCfgBase::save(); }

bool CCfgJson::clear() {
  if (!save()) return false;
  document_ = CJson(JT_OBJECT);
  return true;
}
