/*
 * Builds the lookup tables between GBK and Unicode and decodes four-byte codes. The included rows
 * are the single source: the UTF-8 rows and the reverse table are computed from them at compile
 * time, so a change to the rows reaches all three. Four-byte codes are turned into a running
 * number and found by range instead.
 */
#include "foundation/text/gbk_table.h"

#include <algorithm>

#include "foundation/text/ascii.h"
#include "foundation/text/gbk_steps.h"

namespace foundation {
namespace {

constexpr std::array<GbkRow, kLastGbkLead - kFirstGbkLead + 1> kRows{{
#include "foundation/text/gbk_rows.inc"
}};

constexpr Utf8Character utf8Of(char16_t unit) {
  if (unit < 0x80) return {{char(unit)}, 1};
  const char last = char(0x80 | (unit & 0x3F));
  if (unit < 0x800) return {{char(0xC0 | unit >> 6), last}, 2};
  return {{char(0xE0 | unit >> 12), char(0x80 | (unit >> 6 & 0x3F)), last}, 3};
}

consteval std::array<Utf8Row, kRows.size()> utf8RowsOf(const std::array<GbkRow, kRows.size()>& rows) {
  std::array<Utf8Row, kRows.size()> result{};
  for (std::size_t lead = 0; lead < rows.size(); ++lead)
    for (std::size_t trail = 0; trail < result[lead].size(); ++trail)
      result[lead][trail] = utf8Of(rows[lead].units[trail]);
  return result;
}

// Turns the rows around: the pair 96 7C is stored as 967C under its character. Entries that no
// pair fills stay 0, which means no code.
consteval std::array<uint16_t, 0x10000> codesOf(const std::array<GbkRow, kRows.size()>& rows) {
  std::array<uint16_t, 0x10000> codes{};
  for (int lead = kFirstGbkLead; lead <= kLastGbkLead; ++lead)
    for (int trail = kFirstGbkTrail; trail <= kLastGbkTrail; ++trail)
      codes[rows[lead - kFirstGbkLead].units[trail - kFirstGbkTrail]] = uint16_t(lead << 8 | trail);
  codes[u'?'] = 0;  // stands for the trail byte 7F
  return codes;
}

struct FourByteRun {
  std::uint16_t number;
  char16_t first;
};
// Must be sorted by `number` and begin with 0, because the lookup takes the last run that starts
// at or before a number.
constexpr FourByteRun kFourByteRuns[] = {
#include "foundation/text/gb18030_runs.inc"
};

}  // namespace

// Initialised at compile time, so initialisers of other static objects can already use these
// tables.
constinit const std::array<GbkRow, kLastGbkLead - kFirstGbkLead + 1> kGbkRows = kRows;
constinit const std::array<Utf8Row, kLastGbkLead - kFirstGbkLead + 1> kGbkRowsInUtf8 = utf8RowsOf(kRows);
constinit const std::array<uint16_t, 0x10000> kGbkCodes = codesOf(kRows);

std::optional<char32_t> fourByteCharacter(std::string_view text) {
  if (text.size() < 4 || !isGbkLead(text[0]) || !ascii::isDigit(text[1]) || !isGbkLead(text[2]) ||
      !ascii::isDigit(text[3]))
    return std::nullopt;
  const auto lead = [](char byte) { return static_cast<unsigned char>(byte) - kFirstGbkLead; };
  // Counts with digits of base 126, 10, 126 and 10: 81 30 81 30 is 0, and 90 30 81 30 is 15 * 10 *
  // 126 * 10 = 189000, which gives U+10000.
  const int number = ((lead(text[0]) * 10 + text[1] - '0') * 126 + lead(text[2])) * 10 + text[3] - '0';

  constexpr int kBasicCodes = 39420, kFirstSupplementary = 189000, kSupplementaryCodes = 0x100000;
  if (number >= kFirstSupplementary && number < kFirstSupplementary + kSupplementaryCodes)
    return char32_t(0x10000 + number - kFirstSupplementary);
  if (number >= kBasicCodes) return std::nullopt;
  const FourByteRun& run = *std::prev(std::ranges::upper_bound(kFourByteRuns, number, {}, &FourByteRun::number));
  // Within a run numbers and characters rise together, so the distance from its start is added to
  // `first`.
  return char32_t(run.first + number - run.number);
}

}  // namespace foundation
