#include "foundation/text/gbk_table.h"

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

consteval std::array<uint16_t, 0x10000> codesOf(const std::array<GbkRow, kRows.size()>& rows) {
  std::array<uint16_t, 0x10000> codes{};
  for (int lead = kFirstGbkLead; lead <= kLastGbkLead; ++lead)
    for (int trail = kFirstGbkTrail; trail <= kLastGbkTrail; ++trail)
      codes[rows[lead - kFirstGbkLead].units[trail - kFirstGbkTrail]] = uint16_t(lead << 8 | trail);
  codes[u'?'] = 0;  // stands for codes without a character
  return codes;
}

}  // namespace

constinit const std::array<GbkRow, kLastGbkLead - kFirstGbkLead + 1> kGbkRows = kRows;
constinit const std::array<Utf8Row, kLastGbkLead - kFirstGbkLead + 1> kGbkRowsInUtf8 = utf8RowsOf(kRows);
constinit const std::array<uint16_t, 0x10000> kGbkCodes = codesOf(kRows);

}  // namespace foundation
