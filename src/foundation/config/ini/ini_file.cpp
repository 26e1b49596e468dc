#include "foundation/config/ini/ini_file.h"

#include <algorithm>

#include "foundation/text/ascii.h"
#include "foundation/text/encoding.h"

namespace foundation {
namespace {

constexpr std::string_view kBlanks = " \t\n\v\f\r\x1A";
constexpr std::string_view kLineBreaks = "\r\n";
constexpr std::string_view kMark = "\xEF\xBB\xBF";

std::string_view trimmedLeft(std::string_view text) {
  return text.substr(std::min(text.find_first_not_of(kBlanks), text.size()));
}

std::string_view trimmedRight(std::string_view text) { return text.substr(0, text.find_last_not_of(kBlanks) + 1); }

std::string_view trimmed(std::string_view text) { return trimmedLeft(trimmedRight(text)); }

// In UTF-8, unlike GBK, a byte that looks like an ASCII letter always is one.
bool sameName(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](char x, char y) { return ascii::toLower(x) == ascii::toLower(y); });
}

// The first section or line with this name; the nameless ones are never found.
template <typename Items>
auto* findNamed(Items& items, std::string_view name) {
  const auto found =
      std::find_if(items.begin(), items.end(), [&](const auto& item) { return sameName(item.name, name); });
  return found == items.end() || name.empty() ? nullptr : &*found;
}

bool hasLineBreak(std::string_view text) { return text.find_first_of(kLineBreaks) != std::string_view::npos; }

// Takes the next line with its end off `text`.
std::string_view takeLine(std::string_view& text) {
  std::size_t end = text.find('\n');
  if (end == std::string_view::npos) end = text.find('\r');
  const std::string_view line = text.substr(0, end == std::string_view::npos ? end : end + 1);
  text.remove_prefix(line.size());
  return line;
}

}  // namespace

std::string_view withoutQuotes(std::string_view text) {
  const bool quoted = text.size() >= 2 && text.front() == text.back() && (text.front() == '"' || text.front() == '\'');
  return quoted ? text.substr(1, text.size() - 2) : text;
}

IniFile::IniFile(std::string_view content) {
  const std::string utf8 = readAsUtf8(content);
  std::string_view left = utf8;
  while (left.starts_with(kMark)) left.remove_prefix(kMark.size());
  const std::size_t firstEnd = left.find('\n');
  if (firstEnd != std::string_view::npos && (firstEnd == 0 || left[firstEnd - 1] != '\r')) lineEnd_ = "\n";

  while (!left.empty()) {
    const std::string_view before = left;
    const std::string_view whole = takeLine(left);
    const std::string text(whole.substr(0, whole.find_last_not_of(kLineBreaks) + 1));
    const std::string_view line = trimmed(text);
    if (line.starts_with('[')) {
      const std::size_t end = line.rfind(']');
      if (end == std::string_view::npos) {
        unread_ = before;
        return;
      }
      sections_.push_back({text, std::string(line.substr(1, end - 1)), {}});
      continue;
    }
    const std::size_t sign = line.find('=');
    Line entry{text, std::string(trimmedRight(line.substr(0, sign))), std::nullopt};
    if (sign != std::string_view::npos) entry.value = trimmedLeft(line.substr(sign + 1));
    sections_.back().lines.push_back(std::move(entry));
  }
}

std::string IniFile::content() const {
  std::string result;
  for (const Section& section : sections_) {
    if (&section != &sections_.front()) result += section.header + lineEnd_;
    for (const Line& line : section.lines) result += line.text + lineEnd_;
  }
  return result + unread_;
}

const IniFile::Line* IniFile::find(std::string_view section, std::string_view key) const {
  const Section* place = findNamed(sections_, trimmed(section));
  return place ? findNamed(place->lines, trimmed(key)) : nullptr;
}

std::optional<std::string> IniFile::rawValue(std::string_view section, std::string_view key) const {
  const Line* line = find(section, key);
  return line ? line->value : std::nullopt;
}

std::optional<std::string> IniFile::value(std::string_view section, std::string_view key) const {
  const Line* line = find(section, key);
  if (!line || !line->value) return std::nullopt;
  return std::string(withoutQuotes(*line->value));
}

std::vector<std::string> IniFile::sections() const {
  std::vector<std::string> names;
  for (const Section& section : sections_)
    if (!section.name.empty()) names.push_back(section.name);
  return names;
}

std::vector<std::string> IniFile::keys(std::string_view section) const {
  std::vector<std::string> names;
  if (const Section* place = findNamed(sections_, trimmed(section)))
    for (const Line& line : place->lines)
      if (line.value && !line.name.empty() && !line.name.starts_with(';')) names.push_back(line.name);
  return names;
}

bool IniFile::set(std::string_view section, std::string_view key, std::string_view value) {
  const std::string sectionName(trimmed(section));
  const std::string keyName(trimmed(key));
  if (sectionName.empty() || keyName.empty() || hasLineBreak(sectionName) || hasLineBreak(keyName)) return false;
  if (!isUtf8(sectionName) || !isUtf8(keyName) || !isUtf8(value)) return false;
  if (keyName.starts_with('[') || keyName.find('=') != std::string::npos) return false;

  std::string kept(value);
  std::replace_if(
      kept.begin(), kept.end(), [](unsigned char c) { return c < ' ' && c != '\t'; }, ' ');
  kept = trimmed(kept);
  Section* place = findNamed(sections_, sectionName);
  if (!place) place = &sections_.emplace_back(Section{"[" + sectionName + "]", sectionName, {}});
  auto& lines = place->lines;
  if (Line* line = findNamed(lines, keyName)) {
    if (line->value != kept) *line = {line->name + "=" + kept, line->name, kept};
    return true;
  }
  // Blank lines at the end of a section separate it from the next one.
  auto end = lines.end();
  while (end != lines.begin() && trimmed(std::prev(end)->text).empty()) --end;
  lines.insert(end, {keyName + "=" + kept, keyName, kept});
  return true;
}

bool IniFile::removeKey(std::string_view section, std::string_view key) {
  for (Section& place : sections_) {
    if (place.name.empty() || !sameName(place.name, trimmed(section))) continue;
    if (const Line* line = findNamed(place.lines, trimmed(key))) {
      place.lines.erase(place.lines.begin() + (line - place.lines.data()));
      return true;
    }
  }
  return false;
}

bool IniFile::removeSection(std::string_view section) {
  const Section* place = findNamed(sections_, trimmed(section));
  if (place) sections_.erase(sections_.begin() + (place - sections_.data()));
  return place != nullptr;
}

}  // namespace foundation
