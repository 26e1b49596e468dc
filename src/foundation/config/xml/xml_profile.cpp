#include "foundation/config/xml/xml_profile.h"

#include <algorithm>

#include "foundation/diagnostics/report.h"
#include "foundation/system/clock.h"
#include "foundation/system/path_texts.h"
#include "foundation/text/fields.h"
#include "foundation/text/gbk.h"
#include "foundation/text/gbk_steps.h"
#include "foundation/text/numbers.h"

// --- profile ---

CXMLProfile::CXMLProfile(CXML& document, Mode mode, DefaultMark mark)
    : document_(&document), root_(document.GetRootElement()), mode_(mode), mark_(mark) {}

CXMLProfile::CXMLProfile(std::string_view rootName, int codePage, Mode mode, DefaultMark mark)
    : owned_(std::make_unique<CXML>(rootName, codePage)),
      document_(owned_.get()),
      root_(document_->GetRootElement()),
      mode_(mode),
      mark_(mark) {}

// --- section ---

namespace {

// The node at the end of `path` below `start`, made when the flags or the profile's mode ask for it.
CXMLProfileSection openSection(CXMLProfile& profile, XMLNODE* start, std::string_view path, unsigned flags) {
  if (!start) return {profile, nullptr};
  const bool onlyFind = profile.IsLoading() && !(flags & CXMLProfileSection::kCreate);
  CXML& document = profile.document();
  return {profile, onlyFind ? document.FindPathFrom(start, path)
                            : document.CreatePathFrom(start, path, XmlKind::element, flags)};
}

}  // namespace

CXMLProfileSection CXMLProfileSection::ByName(CXMLProfile& profile, std::string_view name, unsigned flags) {
  return CXMLProfileSection(profile).Child(name, flags);
}

CXMLProfileSection CXMLProfileSection::ByPath(CXMLProfile& profile, std::string_view path, unsigned flags) {
  return openSection(profile, profile.root(), path, flags);
}

CXMLProfileSection CXMLProfileSection::Child(std::string_view name, unsigned flags) const {
  return openSection(*profile_, node_, name, flags);
}

std::optional<TClibStr> CXMLProfileSection::Find(std::string_view key) const {
  const TClibStr* value = profile_->document().GetAttribute(node_, key);
  if (!value) return std::nullopt;
  if (profile_->defaultMark() == CXMLProfile::DefaultMark::isMissing && equalsIgnoringCase(*value, "[default]"))
    return std::nullopt;
  return *value;
}

TClibStr CXMLProfileSection::GetString(std::string_view key, std::string_view otherwise) const {
  return Find(key).value_or(TClibStr(otherwise));
}

int CXMLProfileSection::GetInt(std::string_view key, int otherwise) const {
  const auto value = Find(key);
  return value ? int(clibAtol(*value)) : otherwise;
}

namespace {

// Looking never makes the child, not even while writing.
std::optional<TClibStr> findVal(const CXMLProfileSection& section, std::string_view child, std::string_view key) {
  CXMLProfile& profile = section.profile();
  return CXMLProfileSection(profile, section.node() ? profile.document().FindChild(section.node(), child) : nullptr)
      .Find(key);
}

}  // namespace

TClibStr CXMLProfileSection::GetStringVal(std::string_view child, std::string_view key,
                                          std::string_view otherwise) const {
  return findVal(*this, child, key).value_or(TClibStr(otherwise));
}

int CXMLProfileSection::GetIntVal(std::string_view child, std::string_view key, int otherwise) const {
  const auto value = findVal(*this, child, key);
  return value ? int(clibAtol(*value)) : otherwise;
}

std::uint32_t CXMLProfileSection::GetUIntVal(std::string_view child, std::string_view key,
                                             std::uint32_t otherwise) const {
  const auto value = findVal(*this, child, key);
  return value ? std::uint32_t(clibStrToInt(*value)) : otherwise;
}

std::uint16_t CXMLProfileSection::GetWordVal(std::string_view child, std::string_view key,
                                             std::uint16_t otherwise) const {
  return std::uint16_t(GetUIntVal(child, key, otherwise));
}

bool CXMLProfileSection::GetBoolVal(std::string_view child, std::string_view key, bool otherwise) const {
  const auto value = findVal(*this, child, key);
  return value ? clibStrToBool(*value) : otherwise;
}

bool CXMLProfileSection::SetString(std::string_view key, std::string_view value) {
  return profile_->document().SetAttribute(node_, key, value);
}

bool CXMLProfileSection::SetInt(std::string_view key, std::int64_t value) {
  return SetString(key, std::to_string(value));
}

bool CXMLProfileSection::SetTime(std::string_view key, std::time_t value) {
  return SetString(key, clibFormatDateTime(value));
}

// --- INI text ---

namespace {

constexpr std::string_view kProfileBlanks = " \t";

// The name in "[name]"; nothing for a line that is no complete header.
std::optional<std::string_view> headerName(std::string_view line) {
  line = foundation::trimLeft(line.substr(1), kProfileBlanks);
  const std::size_t end = std::min(foundation::findGbk(line, ']'), line.find_first_of(kProfileBlanks));
  if (end == line.npos || !foundation::trimLeft(line.substr(end), kProfileBlanks).starts_with(']')) return std::nullopt;
  return line.substr(0, end);
}

struct KeyValue {
  std::string_view key;
  std::string_view value;
};

std::optional<KeyValue> keyValue(std::string_view line) {
  const std::size_t end = line.find_first_of(" \t=");
  if (end == line.npos) return std::nullopt;
  const std::string_view rest = foundation::trimLeft(line.substr(end), kProfileBlanks);
  if (!rest.starts_with('=')) return std::nullopt;
  return KeyValue{line.substr(0, end), foundation::trimLeft(rest.substr(1), kProfileBlanks)};
}

}  // namespace

bool CXMLProfileSection::ImportIniText(std::string_view text, int codePage) {
  if (!node_ || text.empty()) return false;
  const std::string converted = clibConvertText(text, codePage, foundation::kGbkPage).value_or(std::string(text));
  CXML& document = profile_->document();
  XMLNODE* section = nullptr;
  for (std::string_view rest = converted; !rest.empty();) {
    const std::size_t end = std::min(rest.find_first_of("\r\n"), rest.size());
    const std::string_view line = foundation::trimLeft(rest.substr(0, end), kProfileBlanks);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    if (line.empty() || std::string_view(";#\\").find(line.front()) != line.npos) continue;
    if (line.front() == '[') {
      if (const auto name = headerName(line)) section = document.FindOrCreateChild(node_, *name);
    } else if (const auto entry = keyValue(line); entry && section) {
      std::string value(entry->value);
      std::ranges::replace(value, '"', '\'');
      document.SetAttribute(document.FindOrCreateChild(section, entry->key, XmlKind::emptyElement), "Val", value);
    }
  }
  return true;
}

// --- enumerator ---

CXMLProfileEnumerator::CXMLProfileEnumerator(const CXMLProfileSection& section, std::string_view name, int count)
    : profile_(&section.profile()),
      parent_(section.node()),
      pattern_(name),
      isPattern_(name.find_first_of("*?") != name.npos) {
  if (profile_->IsLoading()) return;
  if (isPattern_) clibVerifyFailed("", 0, "m_pPX->IsLoading()||!m_bLikeCompare");
  if (count < 0 || !parent_) return;
  CXML& document = profile_->document();
  document.DeleteChildren(parent_, name);
  for (; count > 0; --count) document.FindOrCreateChild(parent_, name, XmlKind::element, CXMLCore::kAlwaysNew);
}

XMLNODE* CXMLProfileEnumerator::matchFrom(XMLNODE* node) const {
  const auto matches = [this](const XMLNODE& child) {
    if (!child.isNamed()) return false;
    if (pattern_.IsEmpty()) return true;
    return isPattern_ ? clibMatchWildcard(child.text, pattern_.c_str()) : equalsIgnoringCase(child.text, pattern_);
  };
  while (node && !matches(*node)) node = node->next;
  return node;
}

int CXMLProfileEnumerator::GetCount() const {
  int count = 0;
  for (const XMLNODE* at = GetHeadPosition(); at; at = matchFrom(at->next)) ++count;
  return count;
}

CXMLProfileSection CXMLProfileEnumerator::GetNext(XMLNODE*& position) const {
  const CXMLProfileSection section(*profile_, position);
  if (position) position = matchFrom(position->next);
  return section;
}
