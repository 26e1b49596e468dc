// An INI file in memory. What isn't changed is written back as it was read: comments, blank lines, unknown lines.
//
//   [section]       the name reaches to the line's last "]"
//   key = value     blanks around both don't belong to them; a line without "=" is a key without value
//   ;comment        at the start of a line only
//
// Names match whatever their ASCII letter case, and the first match holds. A header without "]" ends the reading:
// what follows is kept but not seen. Texts are UTF-8; a file in GBK is read as well and becomes UTF-8 when written.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace foundation {

class IniFile {
 public:
  IniFile() = default;
  explicit IniFile(std::string_view content);
  std::string content() const;

  // The value as it stands, with its quotes; nothing for a missing key and for one without value.
  std::optional<std::string> rawValue(std::string_view section, std::string_view key) const;
  // The value without the quotes around it.
  std::optional<std::string> value(std::string_view section, std::string_view key) const;

  std::vector<std::string> sections() const;
  // Keys with a value, without those that were commented out.
  std::vector<std::string> keys(std::string_view section) const;

  // Adds what is missing at the end. Control characters in the value become blanks. False for what couldn't be read
  // back: empty names, names with a line break, keys with "=" or a "[" at the start, and texts that aren't UTF-8.
  bool set(std::string_view section, std::string_view key, std::string_view value);
  // These two say whether there was anything to remove.
  bool removeKey(std::string_view section, std::string_view key);
  bool removeSection(std::string_view section);

 private:
  struct Line {
    std::string text;
    std::string name;
    std::optional<std::string> value;
  };
  struct Section {
    std::string header;  // empty for what stands before the first one
    std::string name;
    std::vector<Line> lines;
  };
  const Line* find(std::string_view section, std::string_view key) const;

  std::vector<Section> sections_{1};
  std::string unread_;
  std::string lineEnd_ = "\r\n";
};

// `text` without the quotes around it, when it begins and ends with the same one.
std::string_view withoutQuotes(std::string_view text);

}  // namespace foundation
