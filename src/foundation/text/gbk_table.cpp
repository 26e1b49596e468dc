#include "foundation/text/gbk_table.h"

namespace foundation {
namespace {

constexpr std::array<GbkRow, kLastGbkLead - kFirstGbkLead + 1> kRows{{
#include "foundation/text/gbk_rows.inc"
}};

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
constinit const std::array<uint16_t, 0x10000> kGbkCodes = codesOf(kRows);

}  // namespace foundation
