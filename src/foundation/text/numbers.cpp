#include "foundation/text/numbers.h"

#include <charconv>
#include <limits>

#include "foundation/text/fields.h"

namespace {

std::string_view fromFirstSign(std::string_view text) {
  text = foundation::trimLeft(text, " \t\n\v\f\r");
  if (text.size() > 1 && text[0] == '+' && text[1] != '-') text.remove_prefix(1);  // from_chars takes no plus
  return text;
}

bool takeHexMark(std::string_view& text) {
  if (!text.starts_with("0x") && !text.starts_with("0X")) return false;
  text.remove_prefix(2);
  return true;
}

uint64_t readHex(std::string_view digits) {
  uint64_t value = 0;
  std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  return value;
}

template <class Number>
TClibStr decimal(Number value, bool plus = false) {
  char digits[24];
  const auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
  const TClibStr text(digits, size_t(end - digits));
  return plus && value >= 0 ? "+" + text : text;
}

}  // namespace

int64_t clibAtol(std::string_view text) {
  text = fromFirstSign(text);
  int64_t value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  using Limits = std::numeric_limits<int64_t>;
  if (error == std::errc::result_out_of_range) return text[0] == '-' ? Limits::min() : Limits::max();
  return value;
}

double clibAtof(std::string_view text) {
  text = fromFirstSign(text);
  double value = 0;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}

int clibStrToInt(std::string_view text) {
  text = clibTrim(text);
  return takeHexMark(text) ? int(readHex(text)) : int(clibAtol(text));
}

int64_t clibStrToLong(std::string_view text) {
  text = clibTrim(text);
  if (takeHexMark(text)) return int64_t(readHex(text));
  uint64_t value = 0;
  bool isNegative = false;
  for (const char character : text) {
    if (character == '-')
      isNegative = !isNegative;
    else if (character >= '0' && character <= '9')
      value = value * 10 + uint64_t(character - '0');
    else if (character != '+')
      break;
  }
  return int64_t(isNegative ? -value : value);
}

TClibStr clibIntToString(int value, bool plus) { return decimal(value, plus); }
TClibStr clibInt64ToString(int64_t value, bool plus) { return decimal(value, plus); }
TClibStr clibUInt64ToString(uint64_t value) { return decimal(value); }

bool clibStrToBool(std::string_view text) {
  return text == "1" || equalsIgnoringCase(text, "YES") || equalsIgnoringCase(text, "TRUE");
}

uint16_t clibParseVersion(std::string_view text, uint16_t* build) {
  const auto parts = clibSplitString(text, '.', {.most = 3}).value_or(std::vector<TClibStr>{});
  const auto numberAt = [&](size_t i) { return i < parts.size() ? clibAtol(parts[i]) : 0; };
  const bool isTenths = parts.size() > 1 && parts[1].GetLength() == 1;
  if (build) *build = uint16_t(numberAt(2));
  return uint16_t((numberAt(0) & 0xFF) << 8 | (numberAt(1) * (isTenths ? 10 : 1) & 0xFF));
}

uint32_t clibParseVersionDword(std::string_view text) {
  uint16_t build = 0;
  const uint16_t version = clibParseVersion(text, &build);
  return uint32_t(build) << 16 | version;
}

uint16_t clibVersionFromFloat(float version) {
  if (!(version >= 0 && version < 255.99f)) return 0;
  const int hundredths = int(double(version) * 100 + 0.5);
  return uint16_t(hundredths / 100 << 8 | hundredths % 100);
}

TClibStr clibFormatVersion(uint16_t version, int build) {
  return TClibStr(STRPLH(), "%d.%02d.%d", version / 256, version % 256, build);
}

TClibStr clibFormatVersionDword(uint32_t version) { return clibFormatVersion(uint16_t(version), int(version >> 16)); }
