/*
 * Turns a word behind an output line into a change of that line's style, colour or thickness.
 * applyAttribute tries the sorts in turn, and a helper answers with nothing when the word isn't
 * its own, which passes it on to the next. Words are compared in upper case, so the tables must
 * hold upper-case names.
 */
#include "formula/engine/line_attributes.h"

#include <optional>

#include "formula/engine/syntax.h"
#include "foundation/text/ascii.h"

namespace formula {
namespace {

struct NamedNumber {
  std::string_view name;
  int number;
};

constexpr NamedNumber styles[] = {{"VOLSTICK", 1},  {"COLORSTICK", 2}, {"STICK", 4},
                                  {"LINESTICK", 5}, {"CIRCLEDOT", 6},  {"CROSSDOT", 7},
                                  {"POINTDOT", 8},  {"DOTLINE", 9},    {"NODRAW", 255}};

// Red is the lowest byte and blue the highest: COLORRED is 0x0000FF.
constexpr NamedNumber colours[] = {
    {"COLORBLACK", 0x000000},  {"COLORBLUE", 0xFF0000},      {"COLORGREEN", 0x00FF00},   {"COLORCYAN", 0xFFFF00},
    {"COLORRED", 0x0000FF},    {"COLORMAGENTA", 0xFF00FF},   {"COLORBROWN", 0x2A2AA5},   {"COLORGRAY", 0x808080},
    {"COLORLIGRAY", 0xC0C0C0}, {"COLORLIBLUE", 0xFF8080},    {"COLORLIGREEN", 0x80FF80}, {"COLORLICYAN", 0xFFFF80},
    {"COLORLIRED", 0x8080FF},  {"COLORLIMAGENTA", 0xFF80FF}, {"COLORYELLOW", 0x00FFFF},  {"COLORWHITE", 0xFFFFFF}};

template <std::size_t count>
std::optional<int> find(const NamedNumber (&table)[count], std::string_view word) {
  for (const NamedNumber& entry : table)
    if (entry.name == word) return entry.number;
  return std::nullopt;
}

// The number after a word's beginning: at most `digits` of them, without a sign.
std::optional<int> numberBehind(std::string_view word, std::string_view beginning, int base, std::size_t digits) {
  // A bare beginning is refused as well as too many digits, so neither LINETHICK nor LINETHICK12
  // is an attribute.
  if (!word.starts_with(beginning) || word.size() == beginning.size() || word.size() > beginning.size() + digits)
    return std::nullopt;
  return ascii::number<unsigned>(word.substr(beginning.size()), base);
}

std::optional<int> styleOf(std::string_view word) {
  // Sounds 1 to 20 become styles 21 to 40: PLAYSOUND5 gives 25.
  if (const auto sound = numberBehind(word, "PLAYSOUND", 10, 2); sound && *sound >= 1 && *sound <= 20)
    return 20 + *sound;
  return find(styles, word);
}

std::optional<int> colourOf(std::string_view word) {
  const auto isSixDigits = [&](std::string_view beginning) { return word.size() == beginning.size() + 6; };
  // Six digits or none: any other word goes on to the names, as COLORRED does.
  if (const auto colour = numberBehind(word, "COLOR", 16, 6); colour && isSixDigits("COLOR")) return colour;
  // RGBX has red first and is turned round: RGBXFF8000 becomes 0x0080FF.
  if (const auto rgb = numberBehind(word, "RGBX", 16, 6); rgb && isSixDigits("RGBX"))
    return (*rgb & 0xFF) << 16 | (*rgb & 0xFF00) | *rgb >> 16;
  return find(colours, word);
}

}  // namespace

bool applyAttribute(tag_LineInfo& line, std::string_view text) {
  const std::string word = upperCase(text);
  if (const auto style = styleOf(word)) {
    line.nStyle = *style;
  } else if (const auto colour = colourOf(word)) {
    line.nColor = *colour;
  } else if (const auto thickness = numberBehind(word, "LINETHICK", 10, 1)) {
    line.nThick = *thickness;
  } else if (word == "DRAWABOVE" || word == "NOFRAME") {
    // Only thickness 1 gives way to 9; after LINETHICK2 the word is accepted but changes nothing.
    if (line.nThick == 1) line.nThick = 9;
  } else {
    return false;
  }
  return true;
}

}  // namespace formula
